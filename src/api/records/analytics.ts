/*
 * Describes the queries and replies of the sales, staff, trend and stock reports. These are types
 * alone, so nothing is checked or converted at run time. Paged reports extend the shared
 * `PagedList` with totals beside the rows, and the two stock ledgers build on one common row.
 */
import type { Paging, PagedList } from './common'

/**
 * Either end may be left out. `TimeRange` names its ends `startDate` and `endDate`, so a range has
 * to be renamed to pass from one to the other.
 */
export interface Period {
  /** Epoch seconds. */
  dateFrom?: number
  dateTo?: number
}

export interface SalesSummary {
  saleAmount: number
  orderCnt: number
  profitAmount: number
  profitRate: number
}

/**
 * Sales and returns share one list; `docType` tells which kind of document `id` belongs to.
 */
export interface SalesStatRow {
  id: number
  docType: 'sale' | 'return'
  orderNo: string
  bizDate: number
  customerName: string
  totalAmount: number
  profitAmount: number
  profitRate: number
  payStatus: number
  isVoid: number
}

/**
 * The totals are nested in `summary` here, while `HotGoodsList` and `StockStatList` hold theirs
 * directly on the reply.
 */
export interface SalesStatList extends PagedList<SalesStatRow> {
  summary: SalesSummary
}

export interface SalesStatQuery extends Paging {
  type: 'by-order' | 'by-goods'
  refId: number
  customerId?: number
  skuId?: number
}

/** A goods line of an order ("by-order") or one sale of a SKU ("by-goods"). */
export interface SalesRecord {
  goodsName?: string
  goodsSpec?: string
  unitName?: string
  quantity?: number
  /**
   * The only field that both kinds of record must have; check the others for undefined.
   */
  price: number
  amount?: number
  orderNo?: string
  bizDate?: number
  storeName?: string
}

export interface SalesByCustomer {
  customerName: string
  categoryName: string
  saleQty: number
  saleAmount: number
  orderCnt: number
  debtAmount: number
  profitAmount: number
  profitRate: number
}

export interface SalesByGoods {
  goodsName: string
  goodsSpec: string
  skuKey: string
  categoryName: string
  unitName: string
  saleQty: number
  orderCnt: number
  saleAmount: number
  profitAmount: number
  profitRate: number
}

export interface StaffPerformance {
  staffName: string
  orderCnt: number
  saleAmount: number
  receivedAmount: number
  discountAmount: number
  freight: number
  grossProfit: number
  /** A fraction: 0.1234 is 12.34 percent. */
  grossProfitRate: number
}

export interface HotGoods {
  goodsId: number
  rank: number
  goodsName: string
  goodsSpec: string
  categoryName: string
  unitName: string
  stock: number
  saleQty: number
  saleAmount: number
}

export interface HotGoodsList extends PagedList<HotGoods> {
  totalQty: number
  totalAmount: number
}

export interface TrendPoint {
  /** YYYY-MM-DD. */
  date: string
  profit: number
}

export interface StockStatRow {
  goodsId: number
  skuId: number
  name: string
  spec: string
  barcode: string
  unitName: string
  categoryName: string
  beginQty: number
  beginAmount: number
  inQty: number
  inAmount: number
  outQty: number
  outAmount: number
  endQty: number
  endAmount: number
}

/**
 * Each of a row's eight figures has its total here, as `beginQty` has `totalBeginQty`; a figure
 * added to the rows needs its counterpart.
 */
export interface StockStatList extends PagedList<StockStatRow> {
  totalBeginQty: number
  totalBeginAmount: number
  totalInQty: number
  totalInAmount: number
  totalOutQty: number
  totalOutAmount: number
  totalEndQty: number
  totalEndAmount: number
}

interface LedgerRow {
  id: number
  sourceType: number
  sourceName: string
  sourceNo: string
  sourceId: number
  bizDate: number
  skuKey: string
  balanceQty: number
}

/**
 * One `quantity` serves both directions, so read it together with `changeType`.
 */
export interface StockFlowRow extends LedgerRow {
  warehouseName: string
  /** 1 in, 2 out. */
  changeType: number
  changeText?: string
  quantity: number
  unitCost: number
  totalCost: number
  balanceCost: number
}

/**
 * Has separate columns for in and out, so it needs no `changeType`.
 */
export interface StockCostRow extends LedgerRow {
  inQty: number
  inUnitCost: number
  inTotalCost: number
  outQty: number
  outUnitCost: number
  outTotalCost: number
  balanceUnitCost: number
  balanceTotalCost: number
}

export interface StockLedgerQuery extends Period, Paging {
  goodsId?: number
  skuId?: number
  warehouseId?: number
  storeIds?: number[]
  sourceType?: number
}
