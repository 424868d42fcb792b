/** The text form of any value; nothing is an empty text. */
export const toText = (value: unknown): string =>
  value === null || value === undefined
    ? ''
    : typeof value === 'object'
      ? ''
      : String(value as string | number)

/** What an input or blur event carries. */
export const readInputText = (event: Event): string =>
  toText((event.target as HTMLInputElement | null)?.value)

/** Reads the number that a text begins with; anything else is 0. */
export function parseNumber(value: string | number | null | undefined): number {
  const match = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/i.exec(toText(value).trim())
  return match ? Number(match[0]) : 0
}

/**
 * Reads a typed or pasted number the way people write it: "1,125.79", "￥12", "１２。５". Null for what is
 * none: "12,5" could be 125 or 12.5, and nobody may guess with money.
 */
export function readTypedNumber(text: string): number | null {
  const plain = text.normalize('NFKC').replace(/^\s*¥/, '').replace('。', '.').replace('−', '-').trim()
  const match = /^([+-]?)(\d{1,3}(?:,\d{3})+|\d*)(\.\d*)?$/.exec(plain)
  return match && /\d/.test(plain) ? Number(plain.replaceAll(',', '')) : null
}

/** Sums of quantities that may be fractions: 0.1 and 0.2 are 0.3. */
export const tidyQty = (sum: number): number => Number(sum.toFixed(6))

/** So many decimals; with none, a number keeps those it has. */
export const formatNumber = (value: number, decimals: number): string =>
  decimals > 0 ? value.toFixed(decimals) : String(value)

/** Up to two decimals, none that say nothing, no separators: 2.5, 12. */
export const formatShortNumber = (value: number): string => String(Number(value.toFixed(2)))

/** What a number box hints at while it is typed in: its present value. */
export function formatNumberHint(
  text: string | number | null | undefined,
  decimals: number,
  fallback: string,
): string {
  const value = parseNumber(text)
  return value === 0 ? fallback : formatNumber(value, decimals)
}

/** What a number box shows while nobody types in it. */
export const formatNumberText = (
  text: string | number | null | undefined,
  decimals: number,
  fallback: string,
): string => (toText(text).trim() ? formatNumber(parseNumber(text), decimals) : fallback)

/** Money is rounded with this at each step of a computation; halves go up. */
export function roundToCents(value: number): number {
  // Adding 0 turns a negative zero into a plain one.
  return Math.round(value * 100) / 100 + 0
}

const group = (digits: string) => digits.replace(/\B(?=(\d{3})+(?!\d))/g, ',')

function grouped(value: number, text: string): string {
  const [whole = '0', fraction] = text.split('.')
  return `${value < 0 ? '-' : ''}${group(whole)}${fraction ? `.${fraction}` : ''}`
}

export const formatMoneyText = (value: number): string => grouped(value, formatNumber(Math.abs(value), 2))

/** Up to three decimals, none that say nothing. */
export const formatQtyText = (value: number): string =>
  grouped(value, String(Number((Math.round(Math.abs(value) * 1000) / 1000).toFixed(3))))
