import { deviceStorage } from '@/platform/storage'

/** The stored text; empty for a missing key and for any failure of the store. */
export function readStorage(key: string): string {
  try {
    const value = deviceStorage.get(key)
    if (value === null || value === undefined) return ''
    return typeof value === 'string' ? value : (JSON.stringify(value) ?? '')
  } catch {
    return ''
  }
}

let dropCopies = () => {}
/** Names what a full store gives up for what exists nowhere else. */
export const setUpCopies = (drop: () => void) => void (dropCopies = drop)

export function writeStorage(key: string, value: string) {
  try {
    try {
      deviceStorage.set(key, value)
    } catch {
      dropCopies()
      deviceStorage.set(key, value)
    }
  } catch {
    console.warn('[storage] set fail:', key)
  }
}

export function removeStorageKey(key: string) {
  try {
    deviceStorage.remove(key)
  } catch {
    console.warn('[storage] remove fail:', key)
  }
}

/** What is stored as JSON, or null when it is missing or cannot be read. */
export function readStoredJson<T>(key: string): T | null {
  try {
    return JSON.parse(readStorage(key) || 'null') as T | null
  } catch {
    return null
  }
}
