import { toRaw } from 'vue'

const keys = new WeakMap<object, number>()
let last = 0

/**
 * Tells rows apart that have no id, wherever they stand. With their places as keys the row after a removed one would
 * take over its button, and a double tap would remove both.
 */
export function rowKey(row: object): number {
  const raw = toRaw(row)
  const key = keys.get(raw) ?? ++last
  keys.set(raw, key)
  return key
}
