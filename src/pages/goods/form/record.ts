import type { Flag, Goods, GoodsAttr, Named, PriceLevel, SpecGroup, Attribute } from '@/api/records'

/** What a goods has in one warehouse. Null is not set. */
export interface WarehouseFigures {
  stock: number | null
  /** Opening cost of one main unit. */
  cost: number | null
  minStock: number | null
  safetyStock: number | null
  maxStock: number | null
}

export interface OpeningBatch {
  warehouseId: number
  batchNo: string
  /** YYYY-MM-DD, or empty. */
  productionDay: string
  qty: number | null
}

/** Prices by level id. A level that no box shows keeps its price. */
export type LevelPrices = Record<string, number | null>

/** One SKU with all that belongs to it. */
export interface FormSku {
  /** One value of each group, in their order; none for goods without variants. */
  valueIds: number[]
  /** The same for all its units. */
  code: string
  /** Barcode and prices are those of the main unit. */
  barcode: string
  purchasePrice: number | null
  tierPrices: LevelPrices
  /** By warehouse id. */
  warehouses: Record<string, WarehouseFigures>
  /** The purchase price that opening costs were taken from: they follow it. */
  followedCost: number | null
  batches: OpeningBatch[]
  /** By warehouse id. */
  serials: Record<string, string[]>
}

export interface SubUnit {
  /** 0 is not chosen yet. */
  unitId: number
  /** So many of the unit before it make one. */
  rate: number | null
}

/** A further unit's own barcode and prices; only goods without variants have them. */
export interface UnitPrices {
  unitId: number
  barcode: string
  purchasePrice: number | null
  tierPrices: LevelPrices
  /** Those that the form has worked out from the main unit's, the purchase price as level 0: they follow it. */
  followed: LevelPrices
}

/** One of up to three lists of values that are combined into SKUs. */
export interface VariantGroup {
  /** 0 is not chosen yet. */
  specId: number
  valueIds: number[]
  /** This group's values have pictures; one group at most. */
  hasImage: boolean
  /** By value id. */
  images: Record<string, string>
}

export interface GoodsForm {
  /** 0 for a new one. */
  id: number
  name: string
  status: Flag
  categoryId: number
  supplierId: number
  supplierName: string
  pictures: string[]
  remark: string
  /** Size or model of goods without variants. */
  spec: string
  unitId: number
  enableMultiUnit: boolean
  subUnits: SubUnit[]
  /** 0 is the main unit. */
  saleUnitId: number
  purchaseUnitId: number
  unitPrices: UnitPrices[]
  enableMultiSpec: boolean
  groups: VariantGroup[]
  /** Kept beside the variants: switching them off again brings it back, and the other way round. */
  single: FormSku
  variants: FormSku[]
  enableSerial: boolean
  enableBatch: boolean
  enableShelfLife: boolean
  shelfLifeDays: number | null
  expiryWarnEnabled: boolean
  expiryWarnDays: number | null
  enableStockWarning: boolean
  /** Attribute values, those of disabled attributes included. */
  attrs: GoodsAttr[]
  /** As it was read: what the form doesn't show is sent back from here, and what was changed shows against it. */
  stored: Goods | null
}

/** What the form chooses from. */
export interface GoodsLists {
  units: Named[]
  levels: PriceLevel[]
  warehouses: Named[]
  attributes: Attribute[]
  specs: SpecGroup[]
}

export const newFigures = (): WarehouseFigures => ({
  stock: null,
  cost: null,
  minStock: null,
  safetyStock: null,
  maxStock: null,
})

export const newSku = (valueIds: number[] = []): FormSku => ({
  valueIds,
  code: '',
  barcode: '',
  purchasePrice: null,
  tierPrices: {},
  warehouses: {},
  followedCost: null,
  batches: [],
  serials: {},
})

export const newGroup = (): VariantGroup => ({ specId: 0, valueIds: [], hasImage: false, images: {} })

export const newGoodsForm = (): GoodsForm => ({
  id: 0,
  name: '',
  status: 1,
  categoryId: 0,
  supplierId: 0,
  supplierName: '',
  pictures: [],
  remark: '',
  spec: '',
  unitId: 0,
  enableMultiUnit: false,
  subUnits: [],
  saleUnitId: 0,
  purchaseUnitId: 0,
  unitPrices: [],
  enableMultiSpec: false,
  groups: [],
  single: newSku(),
  variants: [],
  enableSerial: false,
  enableBatch: false,
  enableShelfLife: false,
  shelfLifeDays: null,
  expiryWarnEnabled: false,
  expiryWarnDays: null,
  enableStockWarning: false,
  attrs: [],
  stored: null,
})

/** The SKUs that the goods has as it stands. */
export const skusOf = (form: GoodsForm): FormSku[] => (form.enableMultiSpec ? form.variants : [form.single])

export const nameOf = (list: readonly Named[], id: number): string =>
  list.find((entry) => entry.id === id)?.name ?? ''

/** A stored 0 is a price or quantity that was never set. */
export const orUnset = (value: number | null | undefined): number | null => value || null
