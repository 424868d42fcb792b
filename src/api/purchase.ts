import { get } from './call'
import { cachedView } from './documents'
import { fetchAllPages } from './lists'
import type {
  BillQuery,
  PagedList,
  PurchaseOrder,
  PurchasePreorder,
  PurchaseQuery,
  PurchaseReturn,
} from './records'

const PURCHASE = '/tenant/purchase/purchase'

export const fetchPurchaseView = cachedView<PurchaseOrder>('purchase:detail:', `${PURCHASE}/purchase/view`)
export const fetchPurchasePreorderView = cachedView<PurchasePreorder>(
  'purchase:preorder:detail:',
  `${PURCHASE}/preorder/view`,
)
export const fetchPurchaseReturnView = cachedView<PurchaseReturn>(
  'purchase:return:detail:',
  `${PURCHASE}/return/view`,
)

export const fetchPurchaseList = (params: PurchaseQuery) =>
  get<PagedList<PurchaseOrder> | null>(`${PURCHASE}/purchase/list`, params)

export const fetchPurchasePreorderList = (params: BillQuery) =>
  get<PagedList<PurchasePreorder> | null>(`${PURCHASE}/preorder/list`, params)

export const fetchPurchaseReturnList = (params: PurchaseQuery) =>
  get<PagedList<PurchaseReturn> | null>(`${PURCHASE}/return/list`, params)

/** The returns against an order. It names none: they are looked for among those of its party. */
export async function fetchReturnsOf({
  id,
  customerId,
  supplierId,
}: Pick<PurchaseOrder, 'id' | 'customerId' | 'supplierId'>): Promise<PurchaseReturn[]> {
  const party = customerId ? { customerId } : { supplierId }
  const returns = await fetchAllPages(fetchPurchaseReturnList, { ...party, hideVoid: 1 as const })
  return returns.filter(({ sourceOrderId }) => sourceOrderId === id)
}
