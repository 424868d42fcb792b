import { get } from './call'
import type {
  PagedList,
  SalesRecord,
  SalesStatList,
  SalesStatQuery,
  StockCostRow,
  StockFlowRow,
  StockLedgerQuery,
  TrendPoint,
} from './records'

const SALES_STAT = '/tenant/analytics/sales/sales-stat'
const STOCK_STAT = '/tenant/analytics/stock/stock-stat'

/** Only the totals of the period are wanted, so one row will do. */
export const fetchSalesStatSummary = (dateFrom: number, dateTo: number) =>
  get<SalesStatList | null>(`${SALES_STAT}/list`, { dateFrom, dateTo, page: 1, pageSize: 1 })

export const fetchSalesStatDetail = (params: SalesStatQuery) =>
  get<PagedList<SalesRecord> | null>(`${SALES_STAT}/detail`, params)

export const fetchAnalyticsTrend = (dateFrom: number, dateTo: number, groupBy: 'day') =>
  get<{ list: TrendPoint[] } | null>('/tenant/analytics/trend', { dateFrom, dateTo, groupBy })

export const fetchStockStatFlow = (params: StockLedgerQuery) =>
  get<PagedList<StockFlowRow> | null>(`${STOCK_STAT}/flow`, params)

export const fetchStockStatCost = (params: StockLedgerQuery) =>
  get<PagedList<StockCostRow> | null>(`${STOCK_STAT}/cost`, params)
