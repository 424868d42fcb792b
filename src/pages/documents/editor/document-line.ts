import type { DocLine, Flag, LineBatch, PricedUnit, SkuRow, TierPrices } from '@/api/records'
import { dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { roundToCents, tidyQty } from '@/utils/numbers'
import type { Tracking } from '@/utils/tracking'

/** So much of one batch. */
export interface BatchAllocation {
  batchNo: string
  quantity: number
  /** YYYY-MM-DD, or empty. */
  productionDate: string
  /** Epoch seconds; 0 for none. */
  expiryDate: number
}

/** Goods or a package on a document. */
export interface DocumentLine {
  /** Goods and SKU are 0 on a package's line, the package is 0 on the others. */
  goodsId: number
  skuId: number
  isPackage: Flag
  packageId: number
  name: string
  /** Values joined by "-". */
  specText: string
  image: string
  unitId: number
  unitName: string
  /** As a document has kept them for this unit; empty where the catalogue tells them. */
  goodsCode: string
  goodsBarcode: string
  /** Base units in one of the line's unit. */
  rate: number
  purchasePrice: number
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
  /** 0 until the document has a warehouse. */
  warehouseId: number
  /** Of one unit, before the line's discount. */
  price: number
  /** Typed, or taken from a document: another party doesn't change it. */
  priceEdited: boolean
  /** Percent charged; counts only where lines have discounts. */
  discount: number
  quantity: number
  amount: number
  remark: string
  snList: string[]
  batches: BatchAllocation[]
  /** Packages: what it costs at each level. */
  tierPrices: TierPrices
  /** Taken from this line of a preorder, which still had so much to hand over, counted in its own unit. */
  poItems: Array<{ itemId: number; left: number }>
  poRemain: number
  poUnit: { unitId: number; unitName: string }
  /** Comes back from this line of a sale order, of which so much still can. */
  orderItemId: number
  returnable: { quantity: number; unitId: number; unitName: string } | null
  /** Of one unit, in the warehouse `costWh`; null until it is known. */
  costPrice: number | null
  /** The warehouse that the cost is of, -1 for none. */
  costWh: number
}

export const newLine = (fields: Partial<DocumentLine>): DocumentLine => ({
  goodsId: 0,
  skuId: 0,
  isPackage: 0,
  packageId: 0,
  name: '',
  specText: '',
  image: '',
  unitId: 0,
  unitName: '',
  goodsCode: '',
  goodsBarcode: '',
  rate: 1,
  purchasePrice: 0,
  enableSerial: 0,
  enableBatch: 0,
  enableShelfLife: 0,
  warehouseId: 0,
  price: 0,
  priceEdited: false,
  discount: 100,
  quantity: 1,
  amount: 0,
  remark: '',
  snList: [],
  batches: [],
  tierPrices: {},
  poItems: [],
  poRemain: 0,
  poUnit: { unitId: 0, unitName: '' },
  orderItemId: 0,
  returnable: null,
  costPrice: null,
  costWh: -1,
  ...fields,
})

/** What the goods are tracked by, in a word. */
export const trackingLabel = ({ enableSerial, enableBatch, enableShelfLife }: Tracking): string =>
  enableSerial === 1 ? '序列号' : enableShelfLife === 1 ? '保质期' : enableBatch === 1 ? '批次' : ''

export const splitSpecText = ({ specText }: Pick<DocumentLine, 'specText'>): string[] =>
  specText.trim() ? specText.trim().split('-') : []

// --- Money ---

export const normalizeLineDiscount = (discount: number): number =>
  discount > 0 && discount <= 100 ? discount : 100

/** After the line's discount, which is rounded before it is multiplied. */
export const priceAfterDiscount = (
  { price, discount }: Pick<DocumentLine, 'price' | 'discount'>,
  withDiscounts: boolean,
): number => roundToCents((price * (withDiscounts ? normalizeLineDiscount(discount) : 100)) / 100)

export const computeLineAmount = (
  line: Pick<DocumentLine, 'price' | 'discount' | 'quantity'>,
  withDiscounts: boolean,
): number => roundToCents(priceAfterDiscount(line, withDiscounts) * line.quantity)

// --- Serials and batches ---

export const sumBatches = (batches: readonly Pick<BatchAllocation, 'quantity'>[]): number =>
  tidyQty(batches.reduce((sum, { quantity }) => sum + quantity, 0))

/** What the serials or batches come to; null while there are none. */
export function allocatedQuantity({ snList, batches }: Pick<DocumentLine, 'snList' | 'batches'>) {
  if (snList.length) return snList.length
  return batches.length ? sumBatches(batches) : null
}

/** From the service's form, in which both dates are seconds. */
export const toEditorBatches = (batches: readonly Partial<LineBatch>[] = []): BatchAllocation[] =>
  batches.map(({ batchNo = '', quantity = 0, productionDate = 0, expiryDate = 0 }) => ({
    batchNo,
    quantity,
    productionDate: formatDateFromSeconds(productionDate, ''),
    expiryDate,
  }))

export const toRequestBatches = (batches: readonly BatchAllocation[]): LineBatch[] =>
  batches.map(({ batchNo, quantity, productionDate, expiryDate }) => ({
    batchNo,
    quantity,
    productionDate: dayStartSeconds(productionDate),
    expiryDate,
  }))

export const copyBatches = (batches: readonly BatchAllocation[]): BatchAllocation[] =>
  batches.map(({ batchNo, quantity, productionDate, expiryDate }) => ({
    batchNo,
    quantity,
    productionDate,
    expiryDate,
  }))

function mergeBatches(held: readonly BatchAllocation[], more: readonly BatchAllocation[]) {
  const merged = copyBatches(held)
  for (const batch of copyBatches(more)) {
    const same = merged.find(
      ({ batchNo, productionDate }) => batchNo === batch.batchNo && productionDate === batch.productionDate,
    )
    if (same) same.quantity = tidyQty(same.quantity + batch.quantity)
    else merged.push(batch)
  }
  return merged
}

/** The same goods once more: where there are serials or batches, the quantity follows what both hold. */
export function addQuantity(line: DocumentLine, more: DocumentLine) {
  line.snList = [...new Set([...line.snList, ...more.snList])]
  line.batches = mergeBatches(line.batches, more.batches)
  line.quantity = allocatedQuantity(line) ?? tidyQty(line.quantity + more.quantity)
}

/** What was picked joins its line and brings its price along. */
export function mergeDocumentLine(line: DocumentLine, pick: DocumentLine) {
  addQuantity(line, pick)
  line.price = pick.price
  line.discount = pick.discount
  line.priceEdited ||= pick.priceEdited
  if (pick.remark) line.remark = pick.remark
}

// --- Where lines come from ---

/** Goods of the catalogue, without price and warehouse. */
export function lineFromSku(sku: SkuRow, unit: PricedUnit | undefined): DocumentLine {
  return newLine({
    goodsId: sku.goodsId,
    skuId: sku.skuId,
    name: sku.name,
    specText: sku.skuKey || sku.spec || '',
    image: sku.skuImage || sku.image || '',
    unitId: unit?.unitId ?? 0,
    unitName: unit?.unitName ?? '',
    rate: unit?.rate ?? 1,
    purchasePrice: unit?.purchasePrice ?? 0,
    enableSerial: sku.enableSerial,
    enableBatch: sku.enableBatch,
    enableShelfLife: sku.enableShelfLife,
  })
}

/** Some documents are kept with a row for each batch: they are one line, or its batches would be chosen twice. */
export function joinBatchRows(lines: readonly DocumentLine[]): DocumentLine[] {
  const joined: DocumentLine[] = []
  for (const line of lines) {
    const same = joined.find(
      (other) =>
        other.batches.length > 0 &&
        other.skuId === line.skuId &&
        other.unitId === line.unitId &&
        other.warehouseId === line.warehouseId &&
        other.price === line.price &&
        other.discount === line.discount &&
        other.remark === line.remark,
    )
    if (same && line.batches.length) {
      addQuantity(same, line)
      same.poItems = [...same.poItems, ...line.poItems]
      same.poRemain = tidyQty(same.poRemain + line.poRemain)
    } else joined.push(line)
  }
  return joined
}

/** A row of type 2 belongs to the package above it. */
export const isOwnRow = ({ rowType }: Partial<DocLine>): boolean => rowType !== 2

/**
 * A line of a saved document, `quantity` of it. Its price was saved after the discount; the one before is worked out
 * so that it saves as the same price again.
 */
export function lineFromItem(item: Partial<DocLine>, quantity: number, withDiscounts: boolean): DocumentLine {
  const isPackage = item.rowType === 1 && (item.packageId ?? 0) > 0
  const { price = 0, enableSerial = 0, enableBatch = 0, enableShelfLife = 0 } = item
  const discount = withDiscounts ? normalizeLineDiscount(item.discount ?? 100) : 100
  const hasBatches = enableBatch === 1 || enableShelfLife === 1
  const { batchNo = '', productionDate, expiryDate } = item
  const single = batchNo || productionDate ? [{ batchNo, quantity, productionDate, expiryDate }] : []
  return newLine({
    goodsId: isPackage ? 0 : (item.goodsId ?? 0),
    skuId: isPackage ? 0 : (item.skuId ?? 0),
    isPackage: isPackage ? 1 : 0,
    packageId: isPackage ? item.packageId : 0,
    name: item.goodsName ?? '',
    specText: item.goodsSpec ?? '',
    image: item.image ?? '',
    unitId: item.unitId ?? 0,
    unitName: item.unitName ?? '',
    goodsCode: item.goodsCode ?? '',
    goodsBarcode: item.goodsBarcode ?? '',
    enableSerial,
    enableBatch,
    enableShelfLife,
    warehouseId: item.warehouseId ?? 0,
    price: roundToCents((price * 100) / discount),
    priceEdited: true,
    discount,
    quantity,
    remark: item.remark ?? '',
    snList: [...(item.snList ?? [])],
    batches: hasBatches ? toEditorBatches(item.batches?.length ? item.batches : single) : [],
  })
}
