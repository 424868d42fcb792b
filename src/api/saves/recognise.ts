import { endOfDaySeconds, startOfDay, toSeconds } from '@/utils/dates'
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
 * Whether a record of the service holds everything that was sent. Numbers agree to the cent, with half a one rounded
 * either way, and what the service leaves out counts as blank.
 */
export function holdsAll(record: unknown, sent: unknown): boolean {
  // The same as left out.
  if (sent === undefined) return true
  if (isBlank(sent)) return isBlank(record)
  if (Array.isArray(sent)) {
    const rows = Array.isArray(record) ? (record as unknown[]) : []
    return rows.length === sent.length && sent.every((row, index) => holdsAll(rows[index], row))
  }
  if (typeof sent === 'object') {
    const fields = (record ?? {}) as Record<string, unknown>
    return Object.entries(sent as object).every(([key, value]) => holdsAll(fields[key], value))
  }
  if (typeof sent === 'number') return Math.abs(Number(record ?? 0) - sent) < 0.005001
  return String(record ?? '').trim() === String(sent).trim()
}

/** Its first and last second: a document may stand at its own, or at the day's first. */
export function dayOf(second: number) {
  const date = new Date(second * 1000)
  return { startDate: toSeconds(startOfDay(date)), endDate: endOfDaySeconds(date) }
}

/**
 * What this user has made on the day of a document that was sent. Lists go by document date, not by the time of
 * saving, so its own day is asked for.
 */
export const fetchOwnOfDay = <Row, Query extends Paging>(
  list: (query: Query) => Promise<PagedList<Row> | null>,
  second: number,
): Promise<Row[]> => fetchOwn(list, dayOf(second))

/** `day`: the first and last day, as the list wants them. */
export const fetchOwn = <Row, Query extends Paging>(
  list: (query: Query) => Promise<PagedList<Row> | null>,
  day: object,
): Promise<Row[]> =>
  fetchAllPages<Row, Query>(list, { ...day, creatorId: readUserInfo()?.userId ?? 0 } as unknown as Query)
