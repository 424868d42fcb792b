/** GETs that many screens repeat each time they are shown. */
export const DICTIONARY_PATHS = [
  '/tenant/settings/basic/system-setting',
  '/tenant/settings/shop/warehouse/list',
  '/tenant/settings/shop/store/list',
  '/tenant/settings/shop/store/all',
  '/tenant/settings/shop/store/area',
  '/tenant/settings/shop/staff/list',
  '/tenant/settings/salesman/list',
  '/tenant/goods/goods/category/list',
  '/tenant/goods/goods/unit/list',
  '/tenant/goods/goods/attribute/list',
  '/tenant/goods/goods/spec/list',
  '/tenant/customer/customer/price-level/all',
  '/tenant/customer/customer/category/list',
]

const LIFETIME = 120000
const MOST_STORES = 80

const replies = new Map<string, { at: number; text: string }>()
let stores = 0

export const isDictionaryPath = (url: string): boolean => DICTIONARY_PATHS.some((path) => url.includes(path))

export function dictionaryKey(token: string, url: string, data: unknown): string {
  let text = ''
  try {
    text = data == null ? '' : (JSON.stringify(data) ?? '')
  } catch {
    // Kept apart by its address alone.
  }
  return `${token.slice(-12)}|${url}|${text}`
}

/** A fresh copy of the stored reply, or null. */
export function readDictionary(key: string): unknown {
  const held = replies.get(key)
  if (!held || Date.now() - held.at > LIFETIME) return null
  return JSON.parse(held.text) as unknown
}

export function storeDictionary(key: string, data: unknown) {
  try {
    const text = JSON.stringify(data)
    if (stores >= MOST_STORES) clearDictionaryCache()
    replies.set(key, { at: Date.now(), text })
    stores += 1
  } catch (error) {
    console.warn('[dict cache] set fail', error)
  }
}

export function clearDictionaryCache() {
  replies.clear()
  stores = 0
}
