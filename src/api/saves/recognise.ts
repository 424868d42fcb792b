import { endOfDaySeconds, startOfDay, toSeconds } from '@/utils/dates'
import { ChangedSince } from '@/utils/saves/saves'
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

/** Names, codes and pictures are looked up by the service, flags are set beside an edit. A receiver has but a name. */
const isLookedUp = (key: string) =>
  /(Name|Image|Status)$|^(image|goods(Code|Barcode|Spec))$/.test(key) && key !== 'receiverName'

/** How a document stands in the service, to be compared with how it stands later. */
export const describeDocument = (saved: object) =>
  JSON.stringify(saved, (key, value: unknown) => (isLookedUp(key) ? undefined : value))

export const toDay = (second: number) => dayOf(second).startDate
/** Times that may come back as their day alone. */
const DATES = ['bizDate', 'returnDate', 'transferDate']

/**
 * What a document says, whether it was sent or is viewed: without what the service looks up or numbers itself.
 * `aside` names what else only one of the two has.
 */
export const factsOfDocument = (document: object, aside?: RegExp) =>
  JSON.parse(
    JSON.stringify(document, (key, value: unknown) => {
      if (isLookedUp(key) || /^(id|sort|expiryDate)$/.test(key) || aside?.test(key)) return undefined
      return DATES.includes(key) && typeof value === 'number' ? toDay(value) : value
    }),
  ) as Record<string, unknown>

/**
 * What became of an edit that nobody answered, from the facts that it `sent`, that its form `read` and that stand there
 * `now`: the id if it is booked, null if it may go out again.
 */
export function judgeEdit(id: number, sent: object, read: object | null, now: object | null): number | null {
  // What is gone refuses it.
  if (!now || (read && JSON.stringify(read) === JSON.stringify(now))) return null
  if (holdsAll(now, sent)) return id
  if (read) throw new ChangedSince(id)
  return null
}

/** The same for one that replaces only what it names. */
export function judgePatch(id: number, sent: object, read: object | null, now: object | null): number | null {
  const factsOf = (record: object) =>
    Object.fromEntries(Object.entries(record).filter(([key]) => key in sent))
  return judgeEdit(id, sent, read && factsOf(read), now && factsOf(now))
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
