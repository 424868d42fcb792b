/*
 * Reads sale orders, preorders, returns and quotes, along with price summaries and returnable
 * amounts. Single documents come through readers built by `cachedView`; lists and summaries go
 * through `get`, whose result types admit null, so callers must cope with an absent reply. Nothing
 * here changes a document.
 */
import { get, type Extra } from './call'
import { cachedView } from './documents'
import type {
  BillQuery,
  PagedList,
  PriceSummary,
  PriceSummaryQuery,
  Returnable,
  SaleOrder,
  SaleOrderQuery,
  SalePreorder,
  SaleQuote,
  SaleReturn,
  SaleReturnQuery,
} from './records'

/**
 * The doubled `sales` belongs to the path: quotes are listed at `/tenant/sales/sales/quote/list`.
 */
const SALES = '/tenant/sales/sales'

/**
 * Each of the four views has a prefix of its own, so an order and a quote with the same id don't
 * meet under one key.
 */
export const fetchSaleOrderView = cachedView<SaleOrder>('sale:detail:', `${SALES}/sale-order/view`)
export const fetchSalePreorderView = cachedView<SalePreorder>(
  'sale:preorder:detail:',
  `${SALES}/preorder/view`,
)
export const fetchSaleReturnView = cachedView<SaleReturn>('sale:return:detail:', `${SALES}/sale-return/view`)
export const fetchSaleQuoteView = cachedView<SaleQuote>('sale:quote:detail:', `${SALES}/quote/view`)

export const fetchSaleOrderList = (params: SaleOrderQuery, extra?: Extra) =>
  get<PagedList<SaleOrder> | null>(`${SALES}/sale-order/list`, params, extra)

export const fetchSaleOrderPriceSummary = (params: PriceSummaryQuery) =>
  get<PriceSummary | null>(`${SALES}/sale-order/price-summary`, params)

export const fetchSaleReturnList = (params: SaleReturnQuery, extra?: Extra) =>
  get<PagedList<SaleReturn> | null>(`${SALES}/sale-return/list`, params, extra)

/** What a return against the order can still take back. */
export const fetchReturnable = (orderId: number) =>
  get<Returnable | null>(`${SALES}/sale-return/returnable`, { orderId })

export const fetchSalePreorderList = (params: BillQuery, extra?: Extra) =>
  get<PagedList<SalePreorder> | null>(`${SALES}/preorder/list`, params, extra)

export const fetchSaleQuoteList = (params: BillQuery, extra?: Extra) =>
  get<PagedList<SaleQuote> | null>(`${SALES}/quote/list`, params, extra)
