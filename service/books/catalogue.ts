import type {
  Attribute,
  GoodsAttr,
  GoodsSpec,
  PackageItem,
  PriceLevel,
  SkuPrice,
  TierPrices,
  UnitLink,
} from '@/api/records'
import { tidy } from '../frame/numbers'
import type { Books } from './books'
import type { Stored } from './table'

/** A node of a category tree; 0 is the top. */
export interface CategoryRecord extends Stored {
  name: string
  parentId: number
  status: number
}

export interface SpecGroupRecord extends Stored {
  name: string
  values: { id: number; name: string }[]
}

export type AttributeRecord = Attribute & Stored
export type PriceLevelRecord = PriceLevel & Stored
export type UnitRecord = { name: string } & Stored

/** Opening stock of a SKU in a warehouse, with its warning levels. */
export interface SkuStockRecord {
  warehouseId: number
  stock: number
  cost: number
  minStock: number
  safetyStock: number
  maxStock: number
  batches: { batchNo: string; productionDate: number; qty: number }[]
  sns: string[]
}

export interface SkuRecord {
  id: number
  deleted?: boolean
  skuKey: string
  specValueIds: number[]
  prices: SkuPrice[]
  stockRows: SkuStockRecord[]
}

export interface GoodsRecord extends Stored {
  name: string
  createTime: number
  status: number
  categoryId: number
  supplierId: number
  image: string
  remark: string
  spec: string
  brand: string
  unitId: number
  enableMultiUnit: number
  saleUnitId: number
  purchaseUnitId: number
  unitLinks: UnitLink[]
  enableMultiSpec: number
  enableBatch: number
  enableSerial: number
  enableShelfLife: number
  enableStockWarning: number
  shelfLifeDays: number
  expiryWarnDays: number
  attrs: GoodsAttr[]
  specs: GoodsSpec[]
  skus: SkuRecord[]
}

export interface PackageRecord extends Stored {
  name: string
  barcode: string
  image: string
  remark: string
  status: number
  categoryId: number
  unitId: number
  tierPrices: TierPrices
  items: PackageItem[]
}

/** A goods and one of its SKUs, deleted ones included. */
export interface SkuPlace {
  goods: GoodsRecord
  sku: SkuRecord
}

const indexSkus = (books: Books) =>
  new Map(books.goods.everything().flatMap((goods) => goods.skus.map((sku) => [sku.id, { goods, sku }])))

/** Every SKU by its id. */
export const skuPlaces = (books: Books): Map<number, SkuPlace> =>
  books.derive(indexSkus, books.goods.revision)

export const liveSkus = (goods: GoodsRecord) => goods.skus.filter((sku) => !sku.deleted)

/** The variant groups with their values: "颜色：红,蓝|尺码：S,M". */
export function specNames(books: Books, goods: GoodsRecord) {
  return goods.specs
    .map(({ specId, valueIds }) => {
      const group = books.specGroups.get(specId)
      const values = valueIds
        .map((id) => group?.values.find((value) => value.id === id)?.name)
        .filter(Boolean)
      return `${group?.name ?? ''}：${values.join(',')}`
    })
    .join('|')
}

export const rateOf = (goods: GoodsRecord, unitId: number) =>
  goods.unitLinks.find((link) => link.unitId === unitId)?.rate || 1

/** What one package holds now, in main units. */
export const packageParts = (books: Books, packageId: number) =>
  (books.packages.get(packageId)?.items ?? []).flatMap(({ skuId, unitId, quantity }) => {
    const place = skuPlaces(books).get(skuId)
    return place && quantity > 0 ? [{ skuId, qty: tidy(quantity * rateOf(place.goods, unitId)) }] : []
  })

export const priceLevels = (books: Books): PriceLevelRecord[] =>
  books.priceLevels.all().toSorted((a, b) => a.sort - b.sort || a.id - b.id)

/** The system levels that stand for wholesale and retail, as keys of tier prices. */
export function usualLevels(books: Books) {
  const system = priceLevels(books).filter(({ source }) => source === 1)
  return { wholesale: String(system[0]?.id ?? 0), retail: String(system[1]?.id ?? 0) }
}

export const mainPrice = (sku: SkuRecord): SkuPrice | undefined => sku.prices[0]

/** The SKU's picture: that of its first value that has one. */
export function skuImage({ goods, sku }: SkuPlace) {
  for (const spec of goods.specs) {
    const picture = sku.specValueIds.map((id) => spec.specImages[String(id)]).find(Boolean)
    if (picture) return picture
  }
  return ''
}

/** What a document's line says of its goods, in the catalogue's present words. */
export function skuTexts(books: Books, skuId: number, unitId = 0) {
  const place = skuPlaces(books).get(skuId)
  const price = place?.sku.prices.find((row) => row.unitId === unitId) ?? (place && mainPrice(place.sku))
  return {
    goodsName: place?.goods.name ?? '',
    goodsSpec: place?.sku.skuKey ?? '',
    skuKey: place?.sku.skuKey ?? '',
    goodsCode: price?.code ?? '',
    goodsBarcode: price?.barcode ?? '',
    image: place ? skuImage(place) || place.goods.image : '',
    enableSerial: place?.goods.enableSerial ?? 0,
    enableBatch: place?.goods.enableBatch ?? 0,
    enableShelfLife: place?.goods.enableShelfLife ?? 0,
  }
}

/** The tree of a category table, as dictionaries answer it. */
export function categoryTree(rows: CategoryRecord[], parentId = 0): object[] {
  return rows
    .filter((row) => row.parentId === parentId)
    .map(({ id, name, status }) => ({ id, name, status, children: categoryTree(rows, id) }))
}
