import type { PricedUnit, SkuRow } from '@/api/records'
import { roundToCents } from '@/utils/numbers'
import { filterNamedUnits, findMainUnit, sortUnitsByRate } from '@/utils/units'
import {
  applySheetRowToLine,
  buildPackageLine,
  findHeldLine,
  heldLines,
  rateOf,
  type LineEntry,
} from './lines'
import { unitOfLine } from './prices'

/** One SKU of the goods. */
export interface SheetRow {
  sku: SkuRow
  skuId: number
  specText: string
  qty: number
  purchasePrice: number
  isPriceEdited: boolean
  /** Somebody has set its quantity, price or unit. What nobody touched leaves its line alone. */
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

/** What the package holds of it, counted in the unit of the sheet: 2 boxes are 24 bottles. */
function startRow(entry: LineEntry, unitId: number, sku: SkuRow): SheetRow {
  const unit = unitOf(sku, unitId)
  const line = findHeldLine(entry, sku.skuId)
  const own = (line && unitOfLine(line)) ?? unit
  const isOwn = line && own?.unitId === unit?.unitId
  const rate = own && unit ? rateOf(own) / rateOf(unit) : 1
  return {
    sku,
    skuId: sku.skuId,
    specText: sku.skuKey || sku.spec || '',
    qty: Number(((line?.qty ?? 0) * rate).toFixed(6)),
    purchasePrice: (isOwn ? line.purchasePrice : unit?.purchasePrice) ?? 0,
    isPriceEdited: false,
    isTouched: false,
  }
}

/** The unit in which the package has these goods, or the main one. */
function startUnit(entry: LineEntry, goodsId: number, units: PricedUnit[], main: number): number {
  const lines = heldLines(entry).filter((line) => line.goodsId === goodsId)
  const [held, ...others] = new Set(lines.map((line) => unitOfLine(line)?.unitId ?? 0))
  return held && !others.length && units.some(({ unitId }) => unitId === held) ? held : main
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
  const main = (first.units.find(({ isMain }) => isMain === 1) ?? units[0])?.unitId ?? 0
  const unitId = startUnit(entry, goodsId, units, main)
  const rows = skus.map((sku) => startRow(entry, unitId, sku))
  return { goodsId, name, image, units, unitId, remark: '', rows }
}

/** All quantities stay and are of this unit from now on, at its price. */
export function chooseSheetUnit(sheet: SkuSheet, unitId: number) {
  if (unitId === sheet.unitId) return
  sheet.unitId = unitId
  for (const row of sheet.rows) {
    row.purchasePrice = unitOf(row.sku, unitId)?.purchasePrice ?? 0
    row.isPriceEdited = false
    row.isTouched = true
  }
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
