import { get } from './call'
import { cachedView } from './documents'
import type { PagedList, PurchaseOrder, PurchasePreorder, PurchaseQuery, PurchaseReturn } from './records'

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

export const fetchPurchaseReturnList = (params: PurchaseQuery) =>
  get<PagedList<PurchaseReturn> | null>(`${PURCHASE}/return/list`, params)
