import { parseNumber, readTypedNumber } from '@/utils/numbers'

export const MOST_SERIALS = 1000

/** How many serials a typed text asks for. */
export function readSerialCount(text: string): number {
  const count = Math.trunc(readTypedNumber(text) ?? parseNumber(text))
  return Math.min(MOST_SERIALS, Math.max(0, count))
}

/** Counts on from the number at the end of the first serial; none when it doesn't end with one. */
export function buildSerialRun(start: string, count: number): string[] {
  const [digits] = /[0-9]+$/.exec(start.trim()) ?? []
  if (!digits) return []
  const prefix = start.trim().slice(0, -digits.length)
  // Numbers of this length are beyond what a plain number holds exactly.
  const first = BigInt(digits)
  return Array.from({ length: count }, (_, at) => {
    const next = String(first + BigInt(at))
    return prefix + next.padStart(digits.length, '0')
  })
}
