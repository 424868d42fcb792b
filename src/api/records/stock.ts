/*
 * Describes the documents that move, count, assemble and take apart stock, along with recipes.
 * Each full record is the source from which list rows and most save bodies are derived with `Pick`
 * and `Omit`, so renaming a field there breaks the derived types at compile time instead of
 * letting them drift. Assembly and disassembly share one head and differ in the names of their
 * number and fee. Recipes are the exception: their body is built from `RecipeGoods`, not from
 * `Recipe`.
 */
import type { Flag, Paging, TimeRange } from './common'

export interface StockItemBatch {
  batchNo: string
  productionDate: number
  expiryDate: number
  qty: number
}

/**
 * Flags on transfer and stocktake lines. Neither save body sends them: the transfer body drops
 * `keyof Tracked`, so a flag added here stays out of it without further edits.
 */
interface Tracked {
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
}

export interface TransferItemRow extends Tracked {
  id: number
  goodsId: number
  skuId: number
  unitId: number
  unitName: string
  goodsImage: string
  goodsCode: string
  goodsBarcode: string
  goodsName: string
  goodsSpec: string
  skuKey: string
  fromStock: number
  qty: number
  mainQty: number
  snList: string[]
  batches: StockItemBatch[]
  remark: string
  sort: number
}

export interface StockTransfer {
  id: number
  transferNo: string
  bizDate: number
  fromWarehouseId: number
  fromWarehouseName: string
  toWarehouseId: number
  toWarehouseName: string
  operatorName: string
  remark: string
  totalQty: number
  /** 0 to be confirmed, 1 done, 2 void. */
  status: number
  createdBy: number
  createTime: number
  attachments: string
  items: TransferItemRow[]
}

export interface StocktakeItem extends Tracked {
  id: number
  goodsId: number
  skuId: number
  goodsName: string
  goodsSpec: string
  skuKey: string
  image: string
  goodsCode: string
  goodsBarcode: string
  unitName: string
  bookStock: number
  actualStock: number
  diffQty: number
  batches: Array<{
    batchNo: string
    productionDate: number
    expiryDate: number
    bookQty: number
    actualQty: number
    diffQty: number
    remark: string
  }>
  snList: string[]
  remark: string
  sort: number
}

export interface Stocktake {
  id: number
  checkNo: string
  bizDate: number
  warehouseId: number
  warehouseName: string
  salesmanId: number
  salesmanName: string
  remark: string
  totalProfitLoss: number
  /** 0 to be counted, 1 done, 2 void. */
  status: number
  attachments: string
  items: StocktakeItem[]
}

interface AssemblyGoods {
  goodsId: number
  skuId: number
  unitId: number
  goodsName: string
  goodsSpec: string
  goodsCode: string
  goodsBarcode: string
  image: string
  unitName: string
  warehouseId: number
  warehouseName: string
  qty: number
  unitCost: number
  totalCost: number
  remark: string
}

/**
 * The head is itself a goods line with its own quantity and cost, and `items` holds the other
 * goods in the same shape. A field added to `AssemblyGoods` therefore appears on both levels.
 */
interface AssemblyHead extends AssemblyGoods {
  id: number
  bizDate: number
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  operatorId: number
  operatorName: string
  /** 0 waiting, 1 done, 2 void. */
  status: number
  createdBy: number
  items: Array<AssemblyGoods & { id: number; sort: number }>
}

export interface AssemblyOrder extends AssemblyHead {
  assemblyNo: string
  assemblyFee: number
}

export interface DisassemblyOrder extends AssemblyHead {
  disassemblyNo: string
  disassemblyFee: number
}

interface RecipeGoods {
  goodsId: number
  skuId: number
  goodsName: string
  goodsSpec: string
  goodsCode: string
  goodsBarcode: string
  unitName: string
  qty: number
}

/** What goods are made of. */
export interface Recipe extends RecipeGoods {
  id: number
  remark: string
  createTime: number
  itemCount: number
  subItemsText: string
  image: string
  unitId: number
  items: Array<
    RecipeGoods & {
      id: number
      sort: number
      image: string
      unitId: number
      skuKey: string
      unitCost: number
    }
  >
}

export type RecipeRow = Pick<
  Recipe,
  'id' | 'goodsName' | 'goodsSpec' | 'goodsCode' | 'itemCount' | 'qty' | 'subItemsText' | 'createTime'
>

export interface RecipeBody extends RecipeGoods {
  id?: number
  remark: string
  items: Array<RecipeGoods & { id?: number; sort: number }>
}

export interface RecipeQuery extends Paging {
  keyword?: string
}

// --- Rows of the lists ---

export type StockTransferRow = Pick<
  StockTransfer,
  'id' | 'transferNo' | 'fromWarehouseName' | 'toWarehouseName' | 'totalQty' | 'status'
>

export type StocktakeRow = Pick<
  Stocktake,
  'id' | 'checkNo' | 'warehouseName' | 'bizDate' | 'totalProfitLoss' | 'status'
>

/**
 * Keys both orders must have, or one of the two `Pick`s below fails to compile. The document
 * number is added there because its name differs.
 */
type AssemblyRowKeys =
  | 'id'
  | 'goodsName'
  | 'qty'
  | 'warehouseName'
  | 'storeName'
  | 'totalCost'
  | 'operatorName'
  | 'bizDate'
  | 'status'

export type AssemblyRow = Pick<AssemblyOrder, AssemblyRowKeys | 'assemblyNo'>
export type DisassemblyRow = Pick<DisassemblyOrder, AssemblyRowKeys | 'disassemblyNo'>

/** Transfers, stocktakes, assembly and disassembly. */
export interface StockDocQuery extends Paging, TimeRange {
  /**
   * All filters are optional and share one type, so the compiler accepts a transfer filter on a
   * stocktake query.
   */
  keyword?: string
  hideVoid?: Flag
  /** Transfers. */
  fromWarehouseId?: number
  toWarehouseId?: number
  /** Stocktakes. */
  warehouseId?: number
  hideZero?: Flag
  /** Assembly and disassembly. */
  storeId?: number
  operatorId?: number
  creatorId?: number
}

// --- What editors save; `id` only when editing ---

export type StockTransferBody = Pick<
  StockTransfer,
  'bizDate' | 'fromWarehouseId' | 'toWarehouseId' | 'operatorName' | 'remark'
> & {
  id?: number
  /**
   * Built by leaving fields out, so a new field on `TransferItemRow` becomes required here unless
   * it is added to the list.
   */
  items: Array<Omit<TransferItemRow, 'id' | 'goodsName' | 'goodsSpec' | 'skuKey' | keyof Tracked>>
}

export type StocktakeBody = Pick<
  Stocktake,
  'bizDate' | 'warehouseId' | 'salesmanId' | 'salesmanName' | 'remark'
> & {
  id?: number
  /**
   * Built by naming fields, so a new field on `StocktakeItem` stays unsent until it is picked
   * here. The line's `id` is required even though the document's is optional.
   */
  items: Array<
    Pick<StocktakeItem, 'id' | 'goodsId' | 'skuId' | 'actualStock' | 'snList' | 'remark' | 'sort'> & {
      /**
       * Batches send `bookQty` along with `actualQty`, whereas the line itself sends only
       * `actualStock`; differences are left out at both levels.
       */
      batches: Array<Omit<StocktakeItem['batches'][number], 'diffQty'>>
    }
  >
}

/** What confirming a stocktake found changed since the count: the first five of them. */
export interface StocktakeChanges {
  /**
   * Take the total from here, not from the list's length: with 8 changes this is 8 while
   * `changedItems` has 5.
   */
  changedCount: number
  changedItems: Array<{ goodsName: string; bookStock: number; currentStock: number }>
}

/**
 * `id` is omitted first because intersecting a required `id` with an optional one would leave it
 * required. Lines keep theirs required.
 */
type AssemblyBodyHead = Omit<
  AssemblyHead,
  'id' | 'storeName' | 'warehouseName' | 'totalCost' | 'status' | 'createdBy' | 'items'
> & {
  id?: number
  items: Array<Omit<AssemblyHead['items'][number], 'warehouseName' | 'totalCost'>>
}

export type AssemblyBody = AssemblyBodyHead & {
  assemblyFee: number
  /** The recipe itself is saved by a call of its own. */
  saveAsBom: Flag
}

export type DisassemblyBody = AssemblyBodyHead & { disassemblyFee: number }
