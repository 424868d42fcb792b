import { readUserInfo } from '@/utils/session'
import { fetchAllPages } from '../lists'
import { get } from '../call'
import { readDocument } from '../documents'
import type { DocView, PagedList, Paging } from '../records'

const QUIET = { quiet: true }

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
): Promise<Row[]> => fetchOwn(list, { startDate: second, endDate: second })

/** `day`: the first and last day, as the list wants them. */
const fetchOwn = <Row, Query extends Paging>(
  list: (query: Query) => Promise<PagedList<Row> | null>,
  day: object,
): Promise<Row[]> =>
  fetchAllPages<Row, Query>(list, { ...day, creatorId: readUserInfo()?.userId ?? 0 } as unknown as Query)

/** What the editors of trade documents send, as far as it tells one document from another. */
export interface SentTrade {
  id?: number
  /** The second of the tap stands in one of these, for a picked day too: same second, same save. */
  bizDate?: number
  returnDate?: number
  /** Preorders and quotes have a day alone. */
  billDate?: string
  customerId: number
  supplierId?: number
  storeId: number
  items: Array<{ skuId: number; packageId?: number; quantity: number; price: number }>
}

/**
 * The document that was sent, among those that this user made on its day. No list holds lines: where the second
 * doesn't settle it, what fits is opened, past all caches.
 */
export async function findTrade(
  path: string,
  { bizDate, returnDate, billDate, customerId, supplierId = 0, storeId, items }: SentTrade,
  isKnown: (id: number) => boolean,
): Promise<number | null> {
  type Row = Partial<SentTrade> & { id: number }
  const second = bizDate ?? returnDate ?? 0
  const day = second ? { startDate: second, endDate: second } : { billDate, endDate: billDate }
  const rows = await fetchOwn<Row, Paging>(
    (query) => get<PagedList<Row> | null>(`${path}/list`, query, QUIET),
    day,
  )
  const parties = [0, customerId, supplierId]
  const lines = items.map(({ skuId, packageId, quantity, price }) => ({ skuId, packageId, quantity, price }))
  const fitting = rows.filter(
    (row) =>
      // Known ones count out even then: a clock that was set back gives a second twice.
      !isKnown(row.id) &&
      (!second || (row.bizDate ?? row.returnDate) === second) &&
      parties.includes(row.customerId ?? 0) &&
      parties.includes(row.supplierId ?? 0),
  )
  // Only a second device of the same user could make two in one second.
  if (second && fitting.length === 1) return fitting[0]!.id
  return findEqual(fitting, async (id) =>
    holdsAll(readDocument(await get<DocView<Row> | null>(`${path}/view`, { id }, QUIET)), {
      storeId,
      items: lines,
    }),
  )
}
