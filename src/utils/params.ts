/** A text stays, numbers and flags become their text, anything else is empty. */
export function toParamText(value: unknown): string {
  if (typeof value === 'string') return value
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : ''
}

function toPairs(params: object | null | undefined, keepNullItems: boolean): string[] {
  return Object.entries(params ?? {}).flatMap(([key, value]: [string, unknown]) => {
    const name = encodeURIComponent(key)
    if (value == null) return []
    if (!Array.isArray(value)) return [`${name}=${encodeURIComponent(toParamText(value))}`]
    return (value as unknown[])
      .filter((item) => keepNullItems || item != null)
      .map((item) => `${name}%5B%5D=${encodeURIComponent(toParamText(item))}`)
  })
}

export const encodeFormBody = (params: object | null | undefined): string => toPairs(params, true).join('&')

/** The address of a GET: lists go into it as repeated `key[]`. */
export function buildQueryUrl(url: string, params: object | null | undefined): string {
  const pairs = toPairs(params, false)
  return pairs.length ? `${url}?${pairs.join('&')}` : url
}
