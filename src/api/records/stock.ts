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

export interface StockItemBatch {
  batchNo: string
  productionDate: number
  expiryDate: number
  qty: number
}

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
