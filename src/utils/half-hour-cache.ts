import { STORAGE_KEYS } from '@/config'
import { readInstant } from './app-cache'
import { readStorage, readStoredJson, removeStorageKey, setUpCopies, writeStorage } from './storage'
import { today } from './dates'

const PREFIX = 'mebo:c30:'
const INDEX = `${PREFIX}idx`
const LIFETIME = 1800000
const LONGEST_VALUE = 102400

interface HalfHourMemoryEntry {
  at: number
  data: string
}

const memory = new Map<string, HalfHourMemoryEntry>()

const NEVER_BY_START = ['funds', 'fund:', 'home', 'sale:list', 'purchase:list']
const NEVER_BY_PART = [
  'account',
  'flow',
  'recon',
  'receipt',
  'payment',
  'transfer',
  'income',
  'expense',
  'customer',
  'supplier',
  'party',
  'cate',
  'unit',
  'spec',
  'attribute',
  'pricelevel',
  'price:level',
]

/** Lists, money, parties and dictionaries are always asked for anew. */
export function isNeverCachedName(name: string): boolean {
  const lower = name.toLowerCase()
  return (
    NEVER_BY_START.some((start) => lower.startsWith(start)) ||
    NEVER_BY_PART.some((part) => lower.includes(part))
  )
}

function userScope(): string {
  const user = readStoredJson<{ tenantId?: number; userId?: number }>(STORAGE_KEYS.userInfo)
  return `${PREFIX}v1:${user?.tenantId ?? 0}:${user?.userId ?? 0}:`
}

const scopedKey = (name: string) => `${userScope()}${readStorage(STORAGE_KEYS.curStoreId) || '0'}:${name}`

const readIndex = () => readStorage(INDEX).split(',').filter(Boolean)

function dropStored(key: string) {
  for (const part of [':v', ':t', ':d']) removeStorageKey(key + part)
}

/** Drops what the test names, in memory and in storage. */
function dropWhere(isObsolete: (key: string) => boolean) {
  for (const key of memory.keys()) if (isObsolete(key)) memory.delete(key)
  const index = readIndex()
  const kept = index.filter((key) => !isObsolete(key))
  if (kept.length === index.length) return
  for (const key of index) if (isObsolete(key)) dropStored(key)
  writeStorage(INDEX, kept.join(','))
}

/** What lies ahead was kept before the phone's clock was set back. */
const isFresh = (at: number) => Math.abs(Date.now() - at) < LIFETIME

function isStoredFresh(key: string): boolean {
  const at = readInstant(`${key}:t`)
  return readStorage(`${key}:d`) === today() && at > 0 && isFresh(at)
}

function readMemory(key: string): string {
  for (const [held, entry] of memory) if (!isFresh(entry.at)) memory.delete(held)
  return memory.get(key)?.data ?? ''
}

export function isHalfHourCacheStale(name: string): boolean {
  if (isNeverCachedName(name)) return true
  const key = scopedKey(name)
  return !readMemory(key) && !isStoredFresh(key)
}

export function readHalfHourCache(name: string): string {
  if (isNeverCachedName(name)) return ''
  const key = scopedKey(name)
  const held = readMemory(key)
  if (held || !isStoredFresh(key)) return held
  const data = readStorage(`${key}:v`)
  if (data) memory.set(key, { at: Date.now(), data })
  return data
}

export function writeHalfHourCache(name: string, data: string) {
  if (!data || data.length > LONGEST_VALUE || isNeverCachedName(name)) return
  const key = scopedKey(name)
  memory.set(key, { at: Date.now(), data })
  writeStorage(`${key}:v`, data)
  writeStorage(`${key}:t`, String(Date.now()))
  writeStorage(`${key}:d`, today())
  const index = readIndex()
  if (!index.includes(key)) writeStorage(INDEX, [...index, key].join(','))
  const expired = new Set(readIndex().filter((listed) => !isStoredFresh(listed)))
  // A value that could not be stored still serves from memory.
  expired.delete(key)
  if (expired.size) dropWhere((listed) => expired.has(listed))
}

/** Drops a domain's entries of this user, whichever store they were read under. */
export function clearHalfHourCacheDomain(domain: string) {
  const scope = userScope()
  dropWhere((key) => {
    if (!key.startsWith(scope)) return false
    const name = key.slice(key.indexOf(':', scope.length) + 1)
    return name.startsWith(`${domain}:`)
  })
}

/** What is held in memory takes no room there. */
function clearStored() {
  for (const key of readIndex()) dropStored(key)
  removeStorageKey(INDEX)
}
setUpCopies(clearStored)

export function clearHalfHourCache() {
  memory.clear()
  clearStored()
}
