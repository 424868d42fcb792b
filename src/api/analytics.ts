/*
 * Fetches the sales, stock and trend reports, one `get` call per report. The functions hold no
 * state and pass their query on unchanged or build a small one from the period. Each result type
 * admits null, so callers must handle an answer without data as well as an empty list.
 */
import { get } from './call'
import type {
  HotGoodsList,
  PagedList,
  Paging,
  SalesByCustomer,
  SalesByGoods,
  SalesRecord,
  SalesStatList,
  SalesStatQuery,
  StaffPerformance,
  StockCostRow,
  StockFlowRow,
  StockLedgerQuery,
  StockStatList,
  TrendPoint,
} from './records'

/**
 * Shared stems for the paths below; reports that lie elsewhere, such as staff performance, spell
 * out their path in full.
 */
const SALES_STAT = '/tenant/analytics/sales/sales-stat'
const STOCK_STAT = '/tenant/analytics/stock/stock-stat'

/**
 * Paging is part of the query, so a caller who wants all rows has to ask page by page.
 */
export interface ReportQuery extends Paging {
  /** First and last second. */
  dateFrom: number
  dateTo: number
}

export const fetchSalesStatList = (query: ReportQuery) =>
  get<SalesStatList | null>(`${SALES_STAT}/list`, query)

export const fetchSalesByCustomer = (query: ReportQuery) =>
  get<PagedList<SalesByCustomer> | null>(`${SALES_STAT}/by-customer`, query)
export const fetchSalesByGoods = (query: ReportQuery) =>
  get<PagedList<SalesByGoods> | null>(`${SALES_STAT}/by-goods`, query)
export const fetchSalesByStaff = (query: ReportQuery) =>
  get<PagedList<StaffPerformance> | null>('/tenant/analytics/sales/staff-perf/list', query)

export const fetchHotGoods = (query: ReportQuery & { goodsName?: string }) =>
  get<HotGoodsList | null>('/tenant/analytics/sales/hot/list', query)

export const fetchStockStatList = (query: ReportQuery & { keyword?: string }) =>
  get<StockStatList | null>(`${STOCK_STAT}/list`, query)

/** Only the totals of the period are wanted, so one row will do. */
export const fetchSalesStatSummary = (dateFrom: number, dateTo: number) =>
  get<SalesStatList | null>(`${SALES_STAT}/list`, { dateFrom, dateTo, page: 1, pageSize: 1 })

export const fetchSalesStatDetail = (params: SalesStatQuery) =>
  get<PagedList<SalesRecord> | null>(`${SALES_STAT}/detail`, params)

/** What was paid for the goods each time they came in. */
export const fetchPurchaseStatDetail = (params: SalesStatQuery) =>
  get<PagedList<SalesRecord> | null>('/tenant/analytics/stock/purchase-stat/detail', params)

/**
 * The type allows only 'day', so a caller cannot ask for another grouping without widening it
 * here.
 */
export const fetchAnalyticsTrend = (dateFrom: number, dateTo: number, groupBy: 'day') =>
  get<{ list: TrendPoint[] } | null>('/tenant/analytics/trend', { dateFrom, dateTo, groupBy })

/**
 * Flow and cost take the same query, so one set of parameters can serve both views.
 */
export const fetchStockStatFlow = (params: StockLedgerQuery) =>
  get<PagedList<StockFlowRow> | null>(`${STOCK_STAT}/flow`, params)

export const fetchStockStatCost = (params: StockLedgerQuery) =>
  get<PagedList<StockCostRow> | null>(`${STOCK_STAT}/cost`, params)
