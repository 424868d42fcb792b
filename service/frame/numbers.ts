import { roundToCents } from '@/utils/numbers'

/** Money, rounded as the client rounds it: both sides come to the same cent. */
export const cents = roundToCents

/** Quantities and unit costs: the noise goes, real decimals stay. */
export const tidy = (value: number) => Math.round(value * 1e6 + 1e-4) / 1e6 + 0

export function sum<T>(rows: Iterable<T>, pick: (row: T) => number) {
  let total = 0
  for (const row of rows) total += pick(row)
  return total
}

export const sumCents = <T>(rows: Iterable<T>, pick: (row: T) => number) => cents(sum(rows, pick))
export const sumTidy = <T>(rows: Iterable<T>, pick: (row: T) => number) => tidy(sum(rows, pick))
