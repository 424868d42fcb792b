import type { Flag, Paging } from './common'

export interface StockRow {
  /** Goods id. */
  id: number
  skuId: number
  image: string
  name: string
  goodsStatus: Flag
  skuStatus: Flag
  skuKey: string
  spec: string
  barcode: string
  unitName: string
  stock: number
  stockTotalValue: number
}

export interface StockDistribution {
  list: Array<{
    warehouseId: number
    warehouseName: string
    stock: number
    cost: number
    stockValue: number
  }>
  totalQty: number
  totalValue: number
}

export interface SerialRow {
  id: number
  sn: string
  goodsId: number
  skuId: number
  name: string
  spec: string
  skuKey: string
  image: string
  warehouseName: string
  /** 0 in stock, 1 gone out. */
  status: number
  createTime: number
}

export interface SnCheck {
  exist: string[]
  used: string[]
}

export interface StockQuery extends Paging {
  warehouseIds?: number[]
  /** Up to 200 ids joined by ",". */
  skuIdsCsv?: string
  keyword?: string
  hideZero?: Flag
  hideOff?: Flag
  negOnly?: Flag
}

export interface StockTotals {
  totalStock: number
  totalStockValue: number
}

export interface WarehouseQty {
  warehouseName: string
  qty: number
}

/** A batch over all warehouses. */
export interface BatchRow {
  goodsId: number
  skuId: number
  batchNo: string
  name: string
  spec: string
  qty: number
  /** Below 0 once past, 0 when there is no expiry. */
  remainingDays: number
  warehouseCount: number
  productionDate: number
  expiryDate: number
}

/** A batch that a document may take from one warehouse. */
export type BatchChoice = Pick<
  BatchRow,
  'batchNo' | 'productionDate' | 'expiryDate' | 'remainingDays' | 'qty'
>

export interface ExpiryRow {
  goodsId: number
  skuId: number
  image: string
  name: string
  goodsStatus: Flag
  unitName: string
  qty: number
  productionDate: number
  expiryDate: number
  remainingDays: number
  expiryWarnDays: number
}

export interface ExpiryQuery extends Paging {
  /** 0 all, 1 expiring soon, 2 expired, 3 normal. */
  expiryStatus?: number
  hideDisabled?: Flag
  keyword?: string
  warehouseIds?: number[]
  sortField?: 'expiry' | 'qty' | 'production'
  sortOrder?: 'asc' | 'desc'
}

/** One change of a serial number. */
export interface SerialRecord {
  /** 0 none, 1 goods added, 2 sale order, 3 sale return, 4 purchase, 5 purchase return, 6 stocktake, 7 transfer. */
  orderType: number
  /** 1 came in first, 2 went out, 3 came in again, 5 transferred. */
  changeType: number
  beforeStatus: number
  afterStatus: number
  /** The document's number. */
  remark: string
  operatorName: string
  createdBy: number
  createTime: number
}

/** Stock outside its limits. */
export interface WarningRow {
  name: string
  spec: string
  warehouseName: string
  currentStock: number
  safetyStock: number
  suggestQty: number
  suggestAmount: number
  /** 1 below safety stock, 2 above the maximum. */
  status: number
}

export interface WarningList {
  list: WarningRow[]
  total: number
  totalQty: number
  totalAmount: number
}

export interface WarningQuery extends Paging {
  status?: number
  categoryIds?: number[]
  warehouseIds?: number[]
}
