const ODD = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ')
const invert = (bars: string) => bars.replace(/./g, (bar) => (bar === '1' ? '0' : '1'))
const even = (digit: number) => [...invert(ODD[digit]!)].toReversed().join('')
/** The first of thirteen digits is told by the codes that the next six are written in. */
const PARITIES = 'LLLLLL LLGLGG LLGGLG LLGGGL LGLLGG LGGLLG LGGGLL LGLGLG LGLGGL LGGLGL'.split(' ')

/** The dark and light modules of an EAN-13, EAN-8 or UPC-A; empty for any other code. */
export function encodeEanModules(text: string): string {
  const code = text.trim()
  if (!/^(?:\d{8}|\d{12,13})$/.test(code)) return ''
  const digits = [...(code.length === 12 ? `0${code}` : code)].map(Number)
  const parity = digits.length === 13 ? PARITIES[digits.shift()!]! : 'LLLL'
  const half = digits.length / 2
  const left = digits.slice(0, half).map((digit, at) => (parity[at] === 'L' ? ODD[digit] : even(digit)))
  const right = digits.slice(half).map((digit) => invert(ODD[digit]!))
  return ['101', ...left, '01010', ...right, '101'].join('')
}

/** A run of dark modules: where it begins and how wide it is. */
export interface BarcodeBar {
  l: number
  w: number
}

export const toBarRuns = (modules: string): BarcodeBar[] =>
  [...modules.matchAll(/1+/g)].map(({ index, 0: run }) => ({ l: index, w: run.length }))
