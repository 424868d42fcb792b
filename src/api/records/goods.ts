import type { Flag, Named, Paging } from './common'
import type { PriceLevel } from './parties'

/** Prices by price level id; a missing level counts as 0. */
export type TierPrices = Record<string, number>

/** One unit of a goods or SKU record. */
export interface GoodsUnit {
  unitId?: number
  unitName?: string
  /** Base units in one of this unit; absent counts as 1. */
  rate?: number
  isMain?: Flag
  code?: string
  barcode?: string
}

export interface PricedUnit extends GoodsUnit {
  purchasePrice?: number
  tierPrices?: TierPrices
}

export interface UnitLink {
  unitId: number
  rate: number
  sort: number
}

export interface SkuPrice {
  unitId: number
  purchasePrice: number
  code: string
  barcode: string
  tierPrices: TierPrices
}

export interface SkuStock {
  warehouseId: number
  stock: number
  /** Opening unit cost there. */
  cost: number
  minStock: number
  safetyStock: number
  maxStock: number
}

export interface Sku {
  id: number
  /** Value names joined by "-"; without variants the goods' own text. */
  skuKey: string
  specValueIds: number[]
  status: Flag
  prices: SkuPrice[]
  stockRows: SkuStock[]
}

export interface GoodsAttr {
  attrId: number
  attrName: string
  attrValue: string
}

export interface GoodsSpec {
  specId: number
  valueIds: number[]
  hasImage: Flag
  specImages: Record<string, string>
}

export interface GoodsBatch {
  skuId: number
  warehouseId: number
  batchNo: string
  productionDate: number
  expiryDate: number
  qty: number
}

interface GoodsFields {
  name: string
  status: Flag
  categoryId: number
  supplierId: number
  image: string
  remark: string
  spec: string
  brand: string
  unitId: number
  enableMultiUnit: Flag
  saleUnitId: number
  purchaseUnitId: number
  unitLinks: UnitLink[]
  enableMultiSpec: Flag
  enableBatch: Flag
  enableSerial: Flag
  enableShelfLife: Flag
  enableStockWarning: Flag
  shelfLifeDays: number
  expiryWarnDays: number
  attrs: GoodsAttr[]
  specs: GoodsSpec[]
}

export interface Goods extends GoodsFields {
  id: number
  units: GoodsUnit[]
  skus: Sku[]
  batchData: GoodsBatch[]
}

/** What the goods form saves; `id` only when editing. */
export interface GoodsBody extends GoodsFields {
  id?: number
  skus: Array<Omit<Sku, 'id'>>
  stock: number
  stockRows: SkuStock[]
  snDrafts: Array<{ warehouseId: number; skuKey: string; sns: string[] }>
  batchData: Array<Omit<GoodsBatch, 'skuId'> & { skuKey: string }>
}

export interface GoodsRow extends Named {
  image: string
  status: Flag
  enableMultiSpec: Flag
  unitName: string
  spec: string
  specNames: string
  mainCodes: string
  retailPrice: number
  wholesalePrice: number
  retailPriceMin: number
  retailPriceMax: number
  wholesalePriceMin: number
  wholesalePriceMax: number
  stock: number
  warehouseStock: number
}

export interface SkuRow {
  skuId: number
  goodsId: number
  name: string
  status: Flag
  skuKey: string
  spec: string
  specText: string
  image: string
  skuImage: string
  code: string
  goodsCode: string
  barcode: string
  specValueIds: number[]
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
  isSerial: Flag
  isBatch: Flag
  isShelf: Flag
  unitId: number
  unitName: string
  rate: number
  mainUnitId: number
  mainUnitName: string
  mainRate: number
  retailPrice: number
  priceText: string
  units: PricedUnit[]
}

export interface SkuList {
  list: SkuRow[]
  total: number
  priceLevels?: PriceLevel[]
}

export interface GoodsQuery extends Paging {
  name?: string
  /** Or all of them in one text, joined by ",". */
  categoryIds?: number[] | string
  /** 0 all, 1 disabled, 2 enabled. */
  status?: number
  brand?: string
  supplierId?: number
  hideNoStock?: Flag
  hideDisabled?: Flag
  warehouseId?: number
  sortField?: string
  sortOrder?: string
}

export interface SkuQuery extends Paging {
  name?: string
  goodsId?: number
  barcode?: string
  categoryId?: number
  categoryIds?: number[]
  orderBy?: 'lastSale' | 'saleQty' | 'newest'
  customerId?: number
  storeId?: number
  hideSoldout?: Flag
  excludeManaged?: Flag
  includeDisabled?: Flag
  brand?: string
  origin?: string
  supplierId?: number
}

export interface GoodsSnRow {
  sn: string
  status: number
  skuKey: string
  warehouseId: number
}

export interface Attribute extends Named {
  /** 1 is a choice among `values`, else free text. */
  type: number
  values: string
  sort: number
  status: Flag
}

export interface SpecGroup extends Named {
  values: Array<Named & { value: string }>
}

/** Public facts about a barcode; every text empty when it is unknown. */
export interface BarcodeFacts {
  goodsName: string
  goodsType: string
  trademark: string
  spec: string
  manuName: string
  manuAddress: string
  image: string
  price?: number
}

export interface PackageRow extends Named {
  barcode: string
  image: string
  status: Flag
  unitId: number
  unitName: string
  tierPrices: TierPrices
  retailPrice: number
  wholesalePrice: number
  categoryName: string
  itemsDesc: string
  soldCount: number
}

export interface PackageItem {
  goodsId: number
  skuId: number
  goodsName: string
  goodsSpec: string
  goodsCode: string
  goodsBarcode: string
  unitId: number
  unitName: string
  quantity: number
  purchasePrice: number
  remark: string
  sort: number
}

export interface PackageView extends Named {
  barcode: string
  image: string
  remark: string
  status: Flag
  categoryId: number
  unitId: number
  tierPrices: TierPrices
  items: PackageItem[]
}

export interface PackageQuery {
  id?: number
  keyword?: string
  /** 0 or -1 all, 1 disabled, 2 enabled. */
  status?: number
  categoryIds?: number[]
  page?: number
  size?: number
}

/** `id` and `status` only when editing; the SKU of an item is found by its text. */
export type PackageBody = Omit<PackageView, 'id' | 'status' | 'items'> & {
  id?: number
  status?: Flag
  items: Array<Omit<PackageItem, 'skuId'>>
}

/** Whole packages that the scarcest component allows. */
export interface PackageStock {
  packageId: number
  stock: number
}

export interface StockLevels {
  minStock?: number
  safetyStock?: number
  maxStock?: number
}

/** The warning levels that many goods have in common, for all warehouses and for each. */
export interface SharedWarnings extends StockLevels {
  list?: Array<StockLevels & { warehouseId: number }>
}

/** What is left out sets no limit. */
export type WarningsBody = { ids: number[] } & (
  ({ allSame: 1 } & StockLevels) | { allSame: 0; warehouses: Array<StockLevels & { warehouseId: number }> }
)
