/** Two decimals, halves up, without the noise of binary fractions; never -0. */
export const cents = (value: number) => Math.round(value * 100 + 1e-7) / 100 + 0

/** Quantities and unit costs: the noise goes, real decimals stay. */
export const tidy = (value: number) => Math.round(value * 1e6 + 1e-4) / 1e6 + 0

export function sum<T>(rows: Iterable<T>, pick: (row: T) => number) {
  let total = 0
  for (const row of rows) total += pick(row)
  return total
}

export const sumCents = <T>(rows: Iterable<T>, pick: (row: T) => number) => cents(sum(rows, pick))
export const sumTidy = <T>(rows: Iterable<T>, pick: (row: T) => number) => tidy(sum(rows, pick))
