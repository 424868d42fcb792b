/*
 * Keeps two stored entries for a namespace, an instant and a local day, and calls it stale once
 * either has run out. The data that the mark speaks for is not held here.
 */
import { deviceStorage } from '@/platform/storage'
import { readStorage, removeStorageKey, writeStorage } from './storage'
import { today } from './dates'

const PREFIX = 'mebo:appcache:'
const HOUR = 3600000

const keys = (namespace: string) => ({ at: `${PREFIX}${namespace}:t`, day: `${PREFIX}${namespace}:d` })

/** A positive whole number stored as text, else 0. */
export const readInstant = (key: string): number => {
  const text = readStorage(key)
  return /^\d+$/.test(text) ? Number(text) : 0
}

/** True when the namespace was never marked fresh, not today, or too many hours ago. */
export function isAppCacheStale(namespace: string, hours = 12): boolean {
  const { at, day } = keys(namespace)
  const marked = readInstant(at)
  // By default a mark of 08:00 is stale from 20:00, one of 23:00 already at midnight. Zero or
  // negative hours count as 12.
  return readStorage(day) !== today() || marked <= 0 || Date.now() - marked >= (hours > 0 ? hours : 12) * HOUR
}

export function markAppCacheFresh(namespace: string) {
  const { at, day } = keys(namespace)
  writeStorage(at, String(Date.now()))
  writeStorage(day, today())
}

export function clearAppCacheMark(namespace: string) {
  const { at, day } = keys(namespace)
  removeStorageKey(at)
  removeStorageKey(day)
}

export function clearAllCache() {
  try {
    for (const key of deviceStorage.keys()) if (key.startsWith(PREFIX)) removeStorageKey(key)
  } catch {
    console.warn('[app-cache] clearAllCache fail')
  }
}
