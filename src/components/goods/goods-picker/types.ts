import type { PriceLevel, SkuRow, TierPrices } from '@/api/records'

/** The kind of document that goods are picked for; "sale_return" and an empty text count as "sale". */
export type PickerBizType =
  | 'sale'
  | 'sale_return'
  | ''
  | 'purchase'
  | 'transfer'
  | 'stocktake'
  | 'assembly'
  | 'disassembly'
  | 'bom'
  | 'package'

/** What the document holds: one for each line and each pending pick, in the host's order. */
export interface PickerViewItem {
  goodsId?: number
  skuId?: number
  /** 1 for a package line. */
  isPackage?: number
  packageId?: number
  /** In the line's own unit. */
  quantity?: number
  unitName?: string
}

/** A SKU as the service lists it, handed on unchanged. */
export type GoodsSkuRow = SkuRow

/** Stock in base units by SKU id. A SKU that is missing has no known stock: one without stock says 0. */
export type PickerStockMap = Record<string, number>

interface CardFields {
  name: string
  image: string
  specText: string
  priceText: string
  /** Empty while the stock isn't known. */
  stockLabel: string
  /** Nothing left to take out. */
  isSoldOut: boolean
  /** What the document holds of it. */
  addedCount: number
  /** The text of the stepper's box; empty on cards without one. */
  qtyDisplay: string
  /** 1 when the quantity is set on the card itself. */
  canStepper: 0 | 1
}

/** All loaded SKUs of one goods. */
export interface GoodsCard extends CardFields {
  isPkg: 0
  goodsId: number
  multiSku: boolean
  tagSerial: boolean
  tagShelf: boolean
  tagBatch: boolean
  /** Places of its SKUs in the rows that `sku-loaded` gave last. */
  skuIndexes: number[]
  firstSkuIndex: number
  firstSkuId: number
}

export interface PackageCard extends CardFields {
  isPkg: 1
  goodsId: 0
  pkgId: number
  unitId: number
  unitName: string
  tierPrices: TierPrices
  retailPrice: number
  wholesalePrice: number
  /** Where the package is to come from, when the user has chosen that. */
  addWarehouseId?: number
}

export type GoodsPickerCard = GoodsCard | PackageCard

export interface GoodsPickerProps {
  visible?: boolean
  bizType?: PickerBizType
  /** The document's party and its price level; 0 for none. */
  customerId?: number
  levelId?: number
  /** Whose stock is shown; 0 shows none. */
  warehouseId?: number
  storeId?: number
  viewItems?: readonly PickerViewItem[]
  footerAmount?: string
  footerQty?: number
  footerKinds?: number
  /** A change counts the cards anew, for hosts whose items aren't reactive. */
  refreshTick?: number
  /** An offer: goods with serials, batches or a shelf life get a plain stepper, and none has to be in stock. */
  plainQty?: boolean
  /** A package's warehouse can be chosen. */
  pkgWarehouse?: boolean
}

/**
 * The host owns its lines and hides the picker. After each event it shows the outcome in `viewItems`;
 * the cards follow.
 */
export interface GoodsPickerEvents {
  close: []
  confirm: []
  /** One more of goods that the document doesn't hold yet. */
  'quick-add': [sku: GoodsSkuRow]
  /** A tap beside the controls: the first SKU of the card. */
  'card-tap': [sku: GoodsSkuRow]
  /**
   * The new quantity of the line with the card's `firstSkuId` or `pkgId`: that in the main unit, else the first. 0 or
   * less removes it.
   */
  'step-qty': [card: GoodsPickerCard, quantity: number]
  /** One more of the package, from `addWarehouseId` when that is set. */
  'pkg-add': [card: PackageCard]
  'select-sku': [card: GoodsCard]
  'select-sn': [sku: GoodsSkuRow]
  'select-batch': [sku: GoodsSkuRow]
  /** Every SKU of the present list so far, after each page. */
  'sku-loaded': [skus: GoodsSkuRow[]]
  'meta-levels': [levels: PriceLevel[]]
  'stock-map': [stocks: PickerStockMap]
}
