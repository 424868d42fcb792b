import { readDocument } from '@/api/documents'
import type { DocLine, SaleOrder } from '@/api/records'
import { fetchSaleReturnView } from '@/api/sales'

/** What live returns have brought back of an order; not the one that is edited. */
export async function fetchReturned({ returnOrders = [] }: SaleOrder, editedId = 0): Promise<DocLine[]> {
  const live = returnOrders.filter(({ id, isVoid }) => !isVoid && id !== editedId)
  const views = await Promise.all(live.map(({ id }) => fetchSaleReturnView(id, { fresh: true })))
  return views.flatMap((view) => readDocument(view)?.items ?? [])
}
