import type { PendingBillRow } from '@/api/open-bills'
import { readStorage, removeStorageKey, writeStorage } from '@/utils/storage'
import { handOff } from './hand-off'

/** What an editor holds when its bills are chosen. */
export interface PendingBillPreselection {
  lines: PendingBillRow[]
  /** What the saved document settles: open to the document itself. */
  own: PendingBillRow[]
}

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
