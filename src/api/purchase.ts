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

const MONTH = 30 * 86_400

/**
 * The returns against an order, void ones too. It names none, and may be from another party by now: they are looked for
 * among all of its time. The day of a return can be set back by hand.
 */
export async function fetchReturnsOf({
  id,
  bizDate,
  createTime,
}: Pick<PurchaseOrder, 'id' | 'bizDate' | 'createTime'>): Promise<PurchaseReturn[]> {
  const startDate = Math.min(bizDate, createTime) - MONTH
  // Those of an old order are the last of many.
  const returns = await fetchAllPages(fetchPurchaseReturnList, { startDate }, 100, Infinity)
  return returns.filter(({ sourceOrderId }) => sourceOrderId === id)
}
