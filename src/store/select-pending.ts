import { readStorage, removeStorageKey, writeStorage } from '@/utils/storage'
import { handOff } from './hand-off'

/** An open document that a receipt or payment may settle. Money is positive, whichever way it goes. */
export interface PendingBillRow {
  id: number
  /** 1 an order, 2 a sale return, 3 a purchase return. */
  sourceType: number
  sourceId: number
  orderNo: string
  /** "销售开单" */
  billType: string
  /** Epoch seconds. */
  bizDate: number
  amount: number
  paid: number
  debt: number
  remark: string
  salesmanName: string
  /** -1 when its money goes the other way than that of the receipt or payment, as with returns. */
  sign: 1 | -1
  /** What is settled now, with that sign unless another was typed. */
  collectionAmount?: number
  sort?: number
}

/** What an editor holds when its bills are chosen. */
export interface PendingBillPreselection {
  lines: PendingBillRow[]
  /** What the saved document settles: open to the document itself. */
  own: PendingBillRow[]
}

export const isSameBill = (one: PendingBillRow, other: PendingBillRow): boolean =>
  one.sourceType === other.sourceType && one.sourceId === other.sourceId

const KEY = 'pendingPickRows'
/** How long the copy on the device stands in for the one in memory. */
const COPY_GOOD_FOR = 60000

const preselection = handOff<PendingBillPreselection>()
const pick = handOff<PendingBillRow[]>()

/** The editor's bills, for the screen that it opens next. */
export const setPendingBillPreselection = (lines: PendingBillRow[], own: PendingBillRow[] = []) =>
  preselection.put({ lines, own })
export const takePendingBillPreselection = (): PendingBillPreselection =>
  preselection.take() ?? { lines: [], own: [] }

export function putPendingBillPick(rows: PendingBillRow[]) {
  pick.put(rows)
  writeStorage(KEY, JSON.stringify({ ts: Date.now(), rows }))
}

/** What was confirmed, once. Null means that nothing was: the bills stay; an empty list takes them all away. */
export function takePendingBillPick(): PendingBillRow[] | null {
  const rows = pick.take()
  const copy = readStorage(KEY)
  if (copy) removeStorageKey(KEY)
  if (rows || !copy) return rows
  try {
    const kept = JSON.parse(copy) as { ts?: number; rows?: PendingBillRow[] } | null
    const age = Date.now() - (kept?.ts ?? 0)
    return age <= COPY_GOOD_FOR ? (kept?.rows ?? null) : null
  } catch (error) {
    console.warn('[pending pick parse]', error)
    return null
  }
}
