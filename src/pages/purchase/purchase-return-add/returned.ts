import { readDocument } from '@/api/documents'
import { fetchPurchaseReturnView } from '@/api/purchase'
import type { DocLine, PurchaseReturn } from '@/api/records'

/** What went back with the live ones of these returns; not with the one that is edited. */
export async function fetchReturned(returns: PurchaseReturn[], editedId = 0): Promise<DocLine[]> {
  const returned: DocLine[] = []
  for (const { id } of returns.filter((one) => !one.isVoid && one.id !== editedId)) {
    returned.push(...(readDocument(await fetchPurchaseReturnView(id, { fresh: true }))?.items ?? []))
  }
  return returned
}

/** How surely goods that went back are those of this row. */
const likeness = (row: DocLine, back: DocLine): number =>
  (back.snList?.some((serial) => row.snList?.includes(serial)) ? 8 : 0) +
  (row.batchNo === back.batchNo && row.productionDate === back.productionDate ? 4 : 0) +
  (row.unitId === back.unitId ? 2 : 0) +
  (row.warehouseId === back.warehouseId ? 1 : 0)

/** The rows of an order without what went back, counted in base units. */
export function subtractReturned(
  rows: readonly DocLine[],
  returned: readonly DocLine[],
  rateOf: (skuId: number, unitId: number) => number,
  countLeft: (row: DocLine, left: number) => Pick<DocLine, 'quantity'> & Partial<DocLine>,
): DocLine[] {
  const gone = new Set(returned.flatMap(({ snList = [] }) => snList))
  const left = rows.map((row) => ({ row, rate: rateOf(row.skuId, row.unitId), taken: 0 }))
  for (const back of returned) {
    let rest = back.quantity * rateOf(back.skuId, back.unitId)
    const same = left
      .filter(({ row }) => row.skuId === back.skuId)
      .toSorted((a, b) => likeness(b.row, back) - likeness(a.row, back))
    for (const entry of same) {
      const taken = Math.min(rest, entry.row.quantity * entry.rate - entry.taken)
      entry.taken += taken
      rest -= taken
    }
  }
  return left.flatMap(({ row, rate, taken }) => {
    if (!taken) return [row]
    const counted = countLeft(row, row.quantity - taken / rate)
    const { quantity } = counted
    const serials = row.snList?.filter((serial) => !gone.has(serial)) ?? []
    // Others of the same goods went back: which of these are still meant is for the user to say.
    const snList = serials.length === quantity ? serials : []
    const batches = row.batches?.length === 1 ? [{ ...row.batches[0]!, quantity }] : row.batches
    return quantity > 0 ? [{ ...row, ...counted, snList, batches }] : []
  })
}
