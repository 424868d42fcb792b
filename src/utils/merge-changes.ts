const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

/**
 * What was changed here, together with what somebody else has changed since `before` was read. Where both changed
 * the same figure, it is as it was changed here. `keyOf` tells the entries of a list apart.
 */
export function mergeChanges<T>(before: T, mine: T, theirs: T, keyOf: (entry: unknown) => string): T {
  const entriesOf = (value: unknown): Map<string, unknown> => {
    if (Array.isArray(value)) return new Map(value.map((entry) => [keyOf(entry), entry]))
    return new Map(isObject(value) ? Object.entries(value) : [])
  }
  /** What one of them lacks is undefined there: added or taken away, it is a change like any other. */
  const merge = (was: unknown, own: unknown, other: unknown): unknown => {
    if (isSame(was, own)) return other
    if (isSame(was, other) || !isObject(own) || !isObject(other)) return own
    const [old, ours, others] = [entriesOf(was), entriesOf(own), entriesOf(other)]
    const merged = [...new Set([...ours.keys(), ...others.keys()])]
      .map((key) => [key, merge(old.get(key), ours.get(key), others.get(key))] as const)
      .filter(([, value]) => value !== undefined)
    return Array.isArray(own) ? merged.map(([, value]) => value) : Object.fromEntries(merged)
  }
  return merge(before, mine, theirs) as T
}
