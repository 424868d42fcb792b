import type { Input } from './input'

/** One page of the rows and how many there are; without paging keys all of them. Only the page is built. */
export function paged<T, R>(
  rows: readonly T[],
  input: Input,
  build: (row: T, index: number) => R,
  sizeKey = 'pageSize',
) {
  const size = input.whole(sizeKey)
  const from = size > 0 ? (Math.max(input.whole('page', 1), 1) - 1) * size : 0
  const page = size > 0 ? rows.slice(from, from + size) : rows
  return { list: page.map((row, index) => build(row, from + index)), total: rows.length }
}

export const same = <T>(row: T) => row

/** Whether any of the texts holds the keyword; an empty keyword lets everything through. */
export function holds(keyword: string, ...texts: (string | undefined)[]) {
  const wanted = keyword.trim().toLowerCase()
  return !wanted || texts.some((text) => text?.toLowerCase().includes(wanted))
}

/** An id of 0 lets everything through. */
export const isOrAny = (wanted: number, id: number) => !wanted || wanted === id

/** The records of a list that is filtered by several conditions, each with its own line. */
export const every =
  <T>(...conditions: ((row: T) => boolean)[]) =>
  (row: T) =>
    conditions.every((condition) => condition(row))

/** Documents by date, then by id. */
export const newestFirst = (a: { date: number; id: number }, b: { date: number; id: number }) =>
  b.date - a.date || b.id - a.id
