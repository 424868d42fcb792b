import type { PricedUnit, SkuRow } from '@/api/records'
import { roundToCents } from '@/utils/numbers'
import { filterNamedUnits, findMainUnit, sortUnitsByRate } from '@/utils/units'
import { applySheetRowToLine, buildPackageLine, findHeldLine, type LineEntry } from './lines'

/** One SKU of the goods. */
export interface SheetRow {
  sku: SkuRow
  skuId: number
  specText: string
  qty: number
  purchasePrice: number
  isPriceEdited: boolean
  /** Somebody has set its quantity or price. What nobody touched leaves its line alone. */
  isTouched: boolean
}

export interface SkuSheet {
  goodsId: number
  name: string
  image: string
  units: PricedUnit[]
  unitId: number
  remark: string
  rows: SheetRow[]
}

const unitOf = (sku: SkuRow, unitId: number) =>
  (sku.units ?? []).find((unit) => unit.unitId === unitId) ?? findMainUnit(sku)

/** What the package holds of it, if that is in the unit of the sheet: 5 boxes are not 5 bottles. */
function startRow(entry: LineEntry, { unitId }: SkuSheet, sku: SkuRow): SheetRow {
  const unit = unitOf(sku, unitId)
  const line = findHeldLine(entry, sku.skuId)
  const held = line?.unitId === unit?.unitId ? line : undefined
  return {
    sku,
    skuId: sku.skuId,
    specText: sku.skuKey || sku.spec || '',
    qty: held?.qty ?? 0,
    purchasePrice: held?.purchasePrice ?? unit?.purchasePrice ?? 0,
    isPriceEdited: false,
    isTouched: false,
  }
}

/** Null for goods that nothing is known of. */
export function openSkuSheet(
  entry: LineEntry,
  { goodsId, name, image }: Pick<SkuSheet, 'goodsId' | 'name' | 'image'>,
): SkuSheet | null {
  const skus = [...entry.pool.values()].filter((sku) => goodsId && sku.goodsId === goodsId)
  const [first] = skus
  if (!first) return null
  const units = sortUnitsByRate(filterNamedUnits(first.units))
  const unitId = (first.units.find(({ isMain }) => isMain === 1) ?? units[0])?.unitId ?? 0
  const sheet: SkuSheet = { goodsId, name, image, units, unitId, remark: '', rows: [] }
  sheet.rows = skus.map((sku) => startRow(entry, sheet, sku))
  return sheet
}

/** All prices are those of the unit; quantities that were set here stay. */
export function chooseSheetUnit(entry: LineEntry, sheet: SkuSheet, unitId: number) {
  if (unitId === sheet.unitId) return
  sheet.unitId = unitId
  sheet.rows = sheet.rows.map((row) => {
    if (!row.isTouched) return startRow(entry, sheet, row.sku)
    const purchasePrice = unitOf(row.sku, unitId)?.purchasePrice ?? 0
    return { ...row, purchasePrice, isPriceEdited: false }
  })
}

export function setSheetQty(row: SheetRow, qty: number) {
  row.qty = qty
  row.isTouched = true
}

export function setSheetPrice(row: SheetRow, price: number | null) {
  row.purchasePrice = price ?? 0
  row.isPriceEdited = row.isTouched = true
}

export const filledRows = ({ rows }: SkuSheet): SheetRow[] => rows.filter(({ qty }) => qty > 0)

export const sumRows = (rows: readonly SheetRow[]): number =>
  roundToCents(rows.reduce((sum, { purchasePrice, qty }) => sum + purchasePrice * qty, 0))

/** False when there is no quantity at all. Rows that the chips hide count too. */
export function confirmSkuSheet(entry: LineEntry, sheet: SkuSheet): boolean {
  const filled = filledRows(sheet)
  for (const { sku, qty, purchasePrice } of filled.filter(({ isTouched }) => isTouched)) {
    const line = buildPackageLine(sku, unitOf(sku, sheet.unitId), qty)
    applySheetRowToLine(entry, { ...line, purchasePrice, remark: sheet.remark.trim() })
  }
  return filled.length > 0
}
