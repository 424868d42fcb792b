import {
  newFigures,
  skusOf,
  type FormSku,
  type GoodsForm,
  type OpeningBatch,
  type WarehouseFigures,
} from './record'

interface Place {
  id: number
}

export const hasBatches = ({ enableBatch, enableShelfLife }: GoodsForm): boolean =>
  enableBatch || enableShelfLife

export const figuresAt = (sku: FormSku, warehouseId: number): WarehouseFigures =>
  sku.warehouses[warehouseId] ?? newFigures()

const sum = (values: Array<number | null>) =>
  Number(values.reduce<number>((total, value) => total + (value ?? 0), 0).toFixed(6))

export const batchesAt = ({ batches }: FormSku, warehouseId: number): OpeningBatch[] =>
  batches.filter((batch) => batch.warehouseId === warehouseId)

/**
 * A tracked goods' stock is what its batches or serials make. Of a stored one at most 500 serials are read, so its
 * own figure may be higher.
 */
export function stockAt(form: GoodsForm, sku: FormSku, warehouseId: number): number {
  const typed = figuresAt(sku, warehouseId).stock ?? 0
  if (hasBatches(form)) return sum(batchesAt(sku, warehouseId).map(({ qty }) => qty))
  if (!form.enableSerial) return typed
  const count = sku.serials[warehouseId]?.length ?? 0
  return form.id ? Math.max(count, typed) : count
}

export const totalStock = (form: GoodsForm, sku: FormSku, places: readonly Place[]): number =>
  sum(places.map(({ id }) => stockAt(form, sku, id)))

const serialCount = (sku: FormSku) =>
  Object.values(sku.serials).reduce((count, { length }) => count + length, 0)

export function stockSummary(form: GoodsForm, sku: FormSku, places: readonly Place[]): string {
  if (form.enableSerial) {
    const count = serialCount(sku)
    return count ? `SN ${count} 个` : ''
  }
  const total = totalStock(form, sku, places)
  if (!hasBatches(form)) return total ? `合计 ${total}` : ''
  return sku.batches.length ? `${sku.batches.length} 批次，合计 ${total}` : ''
}

/** Quantity and opening cost, as in "12(3.50)". */
export function stockCellText(form: GoodsForm, sku: FormSku, places: readonly Place[]): string {
  const quantity = form.enableSerial ? serialCount(sku) : totalStock(form, sku, places)
  const cost = places.map(({ id }) => figuresAt(sku, id).cost ?? 0).find((value) => value > 0) ?? 0
  return `${quantity}(${cost.toFixed(2)})`
}

/** Whether there is more to see than a goods begins with. */
export const hasStock = (form: GoodsForm, places: readonly Place[]): boolean =>
  form.enableSerial ||
  hasBatches(form) ||
  form.enableStockWarning ||
  totalStock(form, form.single, places) > 0

// --- Batches ---

/** A batch in the sheet; `from` is its place in the list that all warehouses share, -1 for a new one. */
export interface BatchRow extends OpeningBatch {
  from: number
}

export const newBatch = (warehouseId: number): BatchRow => ({
  warehouseId,
  batchNo: '',
  productionDay: '',
  qty: null,
  from: -1,
})

/** The batches of a warehouse, or those of the others to begin with, or an empty one. */
export function batchesToEdit(sku: FormSku, warehouseId: number): BatchRow[] {
  const own = batchesAt(sku, warehouseId)
  const others = new Map(
    sku.batches.map((batch) => [
      `${batch.productionDay} ${batch.batchNo}`,
      { ...batch, warehouseId, qty: 0 },
    ]),
  )
  const rows = own.length ? own : [...others.values()]
  return rows.length ? rows.map((batch, from) => ({ ...batch, from })) : [newBatch(warehouseId)]
}

/**
 * All warehouses hold the same batches, each with its own quantity: what another one has of a batch follows its
 * row, whatever became of number and date.
 */
export function saveBatches(
  sku: FormSku,
  warehouseId: number,
  edited: readonly BatchRow[],
  places: readonly Place[],
) {
  // Only a quantity may tell it, and that may lie in another warehouse.
  const isElsewhere = (from: number) =>
    places.some(({ id }) => id !== warehouseId && batchesAt(sku, id)[from]?.qty)
  const kept = edited
    .map((row) => ({ ...row, batchNo: row.batchNo.trim() }))
    .filter(({ batchNo, productionDay, qty, from }) => batchNo || productionDay || qty || isElsewhere(from))
  sku.batches = places.flatMap(({ id }) => {
    const held = batchesAt(sku, id)
    return kept.map(({ batchNo, productionDay, qty, from }) => ({
      warehouseId: id,
      batchNo,
      productionDay,
      qty: id === warehouseId ? qty : (held[from]?.qty ?? 0),
    }))
  })
}

// --- Serials ---

/** The first serial that the goods has twice, in whatever SKU and warehouse. */
export function findRepeatedSerial(form: GoodsForm): string {
  const seen = new Set<string>()
  for (const sku of skusOf(form)) {
    for (const serial of Object.values(sku.serials).flat()) {
      if (seen.has(serial)) return serial
      seen.add(serial)
    }
  }
  return ''
}

// --- Warnings ---

export type WarningLevels = Pick<WarehouseFigures, 'minStock' | 'safetyStock' | 'maxStock'>

export const warnedWarehouses = (sku: FormSku, places: readonly Place[]): number =>
  places.filter(({ id }) => {
    const { minStock, safetyStock, maxStock } = figuresAt(sku, id)
    return [minStock, safetyStock, maxStock].some((level) => (level ?? 0) > 0)
  }).length

export const warningSummary = (sku: FormSku, places: readonly Place[]): string => {
  const count = warnedWarehouses(sku, places)
  return count ? `已设置 ${count} 个仓库` : ''
}
