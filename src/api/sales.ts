import { get, post } from './call'
import { cachedView } from './documents'
import type {
  PagedList,
  PriceSummary,
  PriceSummaryQuery,
  SaleOrder,
  SaleOrderQuery,
  SalePreorder,
  SaleQuote,
  SaleReturn,
  SaleReturnBody,
  SaleReturnQuery,
  TransferItem,
} from './records'

const SALES = '/tenant/sales/sales'

export const fetchSaleOrderView = cachedView<SaleOrder>('sale:detail:', `${SALES}/sale-order/view`)
export const fetchSalePreorderView = cachedView<SalePreorder>(
  'sale:preorder:detail:',
  `${SALES}/preorder/view`,
)
export const fetchSaleReturnView = cachedView<SaleReturn>('sale:return:detail:', `${SALES}/sale-return/view`)
export const fetchSaleQuoteView = cachedView<SaleQuote>('sale:quote:detail:', `${SALES}/quote/view`)

export const fetchSaleOrderList = (params: SaleOrderQuery) =>
  get<PagedList<SaleOrder> | null>(`${SALES}/sale-order/list`, params)

export const fetchSaleOrderPriceSummary = (params: PriceSummaryQuery) =>
  get<PriceSummary | null>(`${SALES}/sale-order/price-summary`, params)

/** Notes on a preorder what an order took over. */
export const updateSalePreorderStatus = (preorderId: number, transferItems: TransferItem[]) =>
  post(`${SALES}/preorder/status`, { id: preorderId, status: 1, transferItems })

export const fetchSaleReturnList = (params: SaleReturnQuery) =>
  get<PagedList<SaleReturn> | null>(`${SALES}/sale-return/list`, params)

export const addSaleReturn = (body: SaleReturnBody) =>
  post<{ id: number } | null>(`${SALES}/sale-return/add`, body)
