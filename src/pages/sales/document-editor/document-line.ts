import type { DocLine, Flag, LineBatch, PricedUnit, SkuRow, TierPrices } from '@/api/records'
import type { HeldBatch } from '@/components/batch-picker-drawer/batches'
import { dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'
import type { EditorKind } from './editor-kinds'

export type BatchAllocation = HeldBatch

/** One row of a document: sold, bought, or coming back. Quantities are in the line's own unit. */
export interface DocumentLine {
  /** Tells lines apart on the screen. */
  key: number
  goodsId: number
  skuId: number
  /** Above 0 for a package; its goods and SKU are 0. */
  packageId: number
  name: string
  specText: string
  image: string
  goodsCode: string
  goodsBarcode: string
  unitId: number
  unitName: string
  /** Base units in one of the line's unit. */
  rate: number
  /** Of the line's unit. */
  purchasePrice: number
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
  warehouseId: number
  /** Before the line discount. */
  price: number
  /** Percent; 100 is none. */
  discount: number
  quantity: number
  /** Written by the totals pass. */
  amount: number
  remark: string
  /** Typed, or agreed in a document: another party doesn't change it. */
  priceEdited: boolean
  snList: string[]
  batches: BatchAllocation[]
  /** What a package costs at each price level. */
  tierPrices?: TierPrices
  /** The preorder's line it was taken from, and what was left there. */
  poItemId: number
  poRemain: number
  /** The order's line that comes back. */
  orderItemId: number
  /** Null until asked for; it holds for one warehouse. */
  costPrice: number | null
  costWarehouseId: number
  costLoading: boolean
}

let lastKey = 0

export const newLine = (known: Partial<DocumentLine>): DocumentLine => ({
  goodsId: 0,
  skuId: 0,
  packageId: 0,
  name: '',
  specText: '',
  image: '',
  goodsCode: '',
  goodsBarcode: '',
  unitId: 0,
  unitName: '',
  rate: 1,
  purchasePrice: 0,
  enableSerial: 0,
  enableBatch: 0,
  enableShelfLife: 0,
  warehouseId: 0,
  price: 0,
  discount: 100,
  quantity: 0,
  amount: 0,
  remark: '',
  priceEdited: false,
  snList: [],
  batches: [],
  poItemId: 0,
  poRemain: 0,
  orderItemId: 0,
  costPrice: null,
  costWarehouseId: 0,
  costLoading: false,
  ...known,
  key: ++lastKey,
})

type Tracking = Pick<DocumentLine, 'enableSerial' | 'enableBatch' | 'enableShelfLife'>

/** Its quantity comes from serials, batches or production dates. */
export const isTracked = ({ enableSerial, enableBatch, enableShelfLife }: Tracking): boolean =>
  enableSerial === 1 || enableBatch === 1 || enableShelfLife === 1

export const hasAllocation = ({ snList, batches }: Pick<DocumentLine, 'snList' | 'batches'>): boolean =>
  snList.length > 0 || batches.length > 0

/**
 * Whether this editor counts the line by its allocation. What only offers goods takes any quantity, unless a
 * saved document brought serials or batches along.
 */
export function isTrackedLine(kind: EditorKind, line: DocumentLine): boolean {
  return kind.role === 'order' || kind.role === 'return' ? isTracked(line) : hasAllocation(line)
}

export const sumBatches = (batches: readonly BatchAllocation[]): number =>
  batches.reduce((sum, { quantity }) => sum + (quantity || 0), 0)

export const normalizeLineDiscount = (discount: number): number =>
  discount > 0 && discount <= 100 ? discount : 100

/** The unit price after the line discount, as it is saved. */
export const discountedPrice = (price: number, discount: number): number =>
  roundToCents((price * normalizeLineDiscount(discount)) / 100)

export type Priced = Pick<DocumentLine, 'price' | 'discount' | 'quantity' | 'batches'>

/** `hasDiscount`: the shop uses line discounts. A purchase is booked batch by batch, and so are its cents. */
export function computeLineAmount(kind: EditorKind, line: Priced, hasDiscount: boolean): number {
  const price = discountedPrice(line.price, hasDiscount ? line.discount : 100)
  if (kind.side === 'sale' || line.batches.length < 2) return roundToCents(price * line.quantity)
  return roundToCents(
    line.batches.reduce((sum, { quantity }) => sum + roundToCents(price * (quantity || 0)), 0),
  )
}

// --- Making lines ---

type SkuFacts = Pick<
  DocumentLine,
  'goodsId' | 'skuId' | 'name' | 'specText' | 'image' | 'goodsCode' | 'goodsBarcode' | keyof Tracking
>

export const skuFacts = (sku: SkuRow): SkuFacts => ({
  goodsId: sku.goodsId,
  skuId: sku.skuId,
  name: sku.name ?? '',
  specText: sku.skuKey || sku.spec || '',
  image: sku.skuImage || sku.image || '',
  goodsCode: sku.goodsCode || sku.code || '',
  goodsBarcode: sku.barcode ?? '',
  enableSerial: sku.enableSerial ?? 0,
  enableBatch: sku.enableBatch ?? 0,
  enableShelfLife: sku.enableShelfLife ?? 0,
})

export const unitFacts = (unit: PricedUnit | undefined) => ({
  unitId: unit?.unitId ?? 0,
  unitName: unit?.unitName ?? '',
  rate: unit?.rate || 1,
  purchasePrice: unit?.purchasePrice ?? 0,
})

export const lineFromSku = (sku: SkuRow, unit: PricedUnit, known: Partial<DocumentLine>): DocumentLine =>
  newLine({ ...skuFacts(sku), ...unitFacts(unit), ...known })

/**
 * A saved row. Its price is after the line discount: before it, it was the price that gives this one again, so
 * that a document saved twice stays what it was.
 */
export function lineFromItem(item: Partial<DocLine>, hasDiscount: boolean): DocumentLine {
  const isPackage = item.rowType === 1 && (item.packageId ?? 0) > 0
  const discount = hasDiscount ? normalizeLineDiscount(item.discount ?? 100) : 100
  const price = item.price ?? 0
  const quantity = Math.floor(item.quantity ?? 0)
  const isBatched = item.enableBatch === 1 || item.enableShelfLife === 1
  return newLine({
    goodsId: isPackage ? 0 : (item.goodsId ?? 0),
    skuId: isPackage ? 0 : (item.skuId ?? 0),
    packageId: isPackage ? (item.packageId ?? 0) : 0,
    name: item.goodsName ?? '',
    specText: item.goodsSpec ?? '',
    image: item.image ?? '',
    goodsCode: item.goodsCode ?? '',
    goodsBarcode: item.goodsBarcode ?? '',
    unitId: item.unitId ?? 0,
    unitName: item.unitName ?? '',
    enableSerial: item.enableSerial ?? 0,
    enableBatch: item.enableBatch ?? 0,
    enableShelfLife: item.enableShelfLife ?? 0,
    warehouseId: item.warehouseId ?? 0,
    price: discount < 100 ? roundToCents((price * 100) / discount) : price,
    discount,
    quantity,
    remark: item.remark ?? '',
    priceEdited: true,
    snList: [...(item.snList ?? [])],
    batches: isBatched ? readBatches(item, quantity) : [],
  })
}

function readBatches(item: Partial<DocLine>, quantity: number): BatchAllocation[] {
  const batches = toEditorBatches(item.batches ?? [])
  if (batches.length || !item.batchNo) return batches
  const { batchNo, productionDate = 0, expiryDate = 0 } = item
  return toEditorBatches([{ batchNo, quantity, productionDate, expiryDate }])
}

// --- Batches: days here, instants in the service ---

export const toEditorBatches = (batches: readonly LineBatch[]): BatchAllocation[] =>
  batches.map(({ batchNo, quantity, productionDate, expiryDate }) => ({
    batchNo: batchNo ?? '',
    quantity: quantity ?? 0,
    productionDate: formatDateFromSeconds(productionDate, ''),
    expiryDate: formatDateFromSeconds(expiryDate, ''),
  }))

const toInstant = (date: number | string | undefined): number =>
  typeof date === 'number' ? date : dayStartSeconds(date ?? '')

export const toRequestBatches = (batches: readonly BatchAllocation[]): LineBatch[] =>
  batches.map(({ batchNo, quantity, productionDate, expiryDate }) => ({
    batchNo: batchNo ?? '',
    quantity: quantity ?? 0,
    productionDate: toInstant(productionDate),
    expiryDate: toInstant(expiryDate),
  }))

export const copyBatches = (batches: readonly BatchAllocation[]): BatchAllocation[] =>
  batches.map((batch) => ({ ...batch }))

const isSameBatch = (one: BatchAllocation, other: BatchAllocation) =>
  one.batchNo === other.batchNo && (one.productionDate || '') === (other.productionDate || '')

function mergeAllocations(line: DocumentLine, incoming: DocumentLine) {
  for (const batch of incoming.batches) {
    const known = line.batches.find((one) => isSameBatch(one, batch))
    if (known) known.quantity += batch.quantity
    else line.batches.push({ ...batch })
  }
  line.snList = [...new Set([...line.snList, ...incoming.snList])]
}

/** Both lines are one from now on; where serials or batches are listed, they are the quantity. */
function addQuantity(line: DocumentLine, incoming: DocumentLine) {
  mergeAllocations(line, incoming)
  if (line.snList.length) line.quantity = line.snList.length
  else if (line.batches.length) line.quantity = sumBatches(line.batches)
  else line.quantity += incoming.quantity
}

/** A confirmed pick joins its line: what was just agreed for it holds. */
export function mergeDocumentLine(line: DocumentLine, incoming: DocumentLine) {
  addQuantity(line, incoming)
  line.price = incoming.price
  line.discount = incoming.discount
  line.priceEdited ||= incoming.priceEdited
  if (incoming.remark) line.remark = incoming.remark
}

const isSameGoods = (one: DocumentLine, other: DocumentLine) =>
  other.packageId > 0
    ? one.packageId === other.packageId && one.warehouseId === other.warehouseId
    : one.packageId === 0 && one.skuId === other.skuId && one.unitId === other.unitId

/** A scanned line adds its quantity. With serials or batches it joins a line of the same warehouse only. */
export function mergeCartLine(lines: DocumentLine[], incoming: DocumentLine) {
  const isBound = hasAllocation(incoming) || isTracked(incoming)
  const line = lines.find(
    (one) => isSameGoods(one, incoming) && (!isBound || one.warehouseId === incoming.warehouseId),
  )
  if (line) addQuantity(line, incoming)
  else lines.push(incoming)
}
