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
  if (!held || Math.abs(Date.now() - held.at) > LIFETIME) return null
  return JSON.parse(held.text) as unknown
}

/** What is on the wire: who asks for the same meanwhile waits for it. */
const coming = new Map<string, Promise<void>>()
export const dictionaryOnItsWay = (key: string) => coming.get(key)

/** Keeps the reply when it comes, unless something was written meanwhile. */
export function awaitDictionary(key: string, reply: Promise<unknown>) {
  const settle = (data: unknown = null) => {
    if (coming.get(key) !== mine) return
    coming.delete(key)
    if (data !== null) storeDictionary(key, data)
  }
  const mine = reply.then(settle, () => settle())
  coming.set(key, mine)
}

function storeDictionary(key: string, data: unknown) {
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
  coming.clear()
  stores = 0
}
