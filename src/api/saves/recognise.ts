import { readUserInfo } from '@/utils/session'
import { fetchAllPages } from '../lists'
import type { PagedList, Paging } from '../records'

const isBlank = (value: unknown) =>
  value === undefined ||
  value === null ||
  value === '' ||
  value === 0 ||
  (Array.isArray(value) && !value.length)

/**
 * Whether a record of the service holds everything that was sent. Numbers agree to the cent, and what the service
 * leaves out counts as blank.
 */
export function holdsAll(record: unknown, sent: unknown): boolean {
  if (isBlank(sent)) return isBlank(record)
  if (Array.isArray(sent)) {
    const rows = Array.isArray(record) ? (record as unknown[]) : []
    return rows.length === sent.length && sent.every((row, index) => holdsAll(rows[index], row))
  }
  if (typeof sent === 'object') {
    const fields = (record ?? {}) as Record<string, unknown>
    return Object.entries(sent as object).every(([key, value]) => holdsAll(fields[key], value))
  }
  if (typeof sent === 'number') return Math.abs(Number(record) - sent) < 0.005
  return String(record ?? '').trim() === String(sent).trim()
}

/** The first of the rows that turns out to be it, opened one after the other. */
export async function findEqual<Row extends { id: number }>(
  rows: Row[],
  isTheOne: (id: number) => Promise<boolean>,
): Promise<number | null> {
  for (const { id } of rows) if (await isTheOne(id)) return id
  return null
}

/**
 * What this user has made on the day of a document that was sent. Lists go by document date, not by the time of
 * saving, so its own day is asked for.
 */
export const fetchOwnOfDay = <Row, Query extends Paging>(
  list: (query: Query) => Promise<PagedList<Row> | null>,
  second: number,
): Promise<Row[]> =>
  fetchAllPages<Row, Query>(list, {
    creatorId: readUserInfo()?.userId ?? 0,
    startDate: second,
    endDate: second,
  } as unknown as Query)
