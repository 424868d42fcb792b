import type { PricedUnit, SkuRow } from '@/api/records'
import { findMainUnit } from '@/utils/units'
import { unitOfLine } from './prices'
import { completeLine, splitSpecTags, type PackageForm, type PackageLine } from './record'

/** The lines, what was picked for them, and the goods they are chosen from. */
export interface LineEntry {
  form: PackageForm
  picker: {
    isOpen: boolean
    /** New lines that wait for the picker to be confirmed. */
    picks: PackageLine[]
  }
  /** Every SKU met so far, by its id. */
  pool: Map<number, SkuRow>
}

/** The prices follow when something that counts has changed. */
function change({ form }: LineEntry, act: () => void) {
  const tell = () =>
    JSON.stringify(
      form.lines.map(({ skuId, unitId, qty, purchasePrice }) => [skuId, unitId, qty, purchasePrice]),
    )
  const before = tell()
  act()
  if (tell() === before) return
  form.pricedLevels = []
  form.arePricesDue = true
}

// --- The pool ---

export function mergeSkuPool(entry: LineEntry, skus: readonly SkuRow[]) {
  for (const sku of skus) if (sku.skuId > 0 && !entry.pool.has(sku.skuId)) entry.pool.set(sku.skuId, sku)
  fillLines(entry)
}

/** Old packages may name the goods alone: then it is the SKU of that text, else the first, as for the service. */
function findSku(known: SkuRow[], { skuId, goodsId, goodsSpec }: PackageLine): SkuRow | undefined {
  if (skuId > 0) return known.find((sku) => sku.skuId === skuId)
  const skus = known.filter((sku) => sku.goodsId === goodsId)
  return skus.find(({ skuKey }) => skuKey === goodsSpec) ?? skus[0]
}

const pictureOf = ({ skuImage, image }: SkuRow) => skuImage || (image ?? '').split(',')[0]!
const tagsOf = ({ skuKey, spec }: SkuRow) => splitSpecTags(skuKey || spec || '')

/** Goods of lines that nothing is known of yet. */
export const unknownGoods = ({ form }: LineEntry): number[] => [
  ...new Set(form.lines.filter(({ units }) => !units.length).map(({ goodsId }) => goodsId)),
]

/** Stored lines learn what their SKU looks like and costs. One that isn't among these stays as it is. */
export function fillLines({ form, pool }: LineEntry, known = [...pool.values()]) {
  for (const line of form.lines) {
    const sku = line.units.length ? undefined : findSku(known, line)
    if (!sku) continue
    line.skuId = sku.skuId
    line.units = sku.units ?? []
    line.image ||= pictureOf(sku)
    if (sku.skuKey) line.specTags = tagsOf(sku)
    completeLine(line)
  }
}

/** The first SKU, and its unit, with exactly this barcode. */
export function findByBarcode({ pool }: LineEntry, code: string): { sku: SkuRow; unit: PricedUnit } | null {
  for (const sku of pool.values()) {
    const unit = (sku.units ?? []).find(({ barcode }) => barcode === code)
    if (unit) return { sku, unit }
  }
  return null
}

// --- Lines ---

const inUnit = (unit: PricedUnit | undefined) => ({
  unitId: unit?.unitId ?? 0,
  unitName: unit?.unitName ?? '',
  goodsCode: unit?.code ?? '',
  goodsBarcode: unit?.barcode ?? '',
  purchasePrice: unit?.purchasePrice ?? 0,
})

export const buildPackageLine = (sku: SkuRow, unit: PricedUnit | undefined, qty: number): PackageLine => ({
  ...{ goodsId: sku.goodsId, skuId: sku.skuId, goodsName: sku.name ?? '', goodsSpec: sku.spec ?? '' },
  ...inUnit(unit),
  qty,
  remark: '',
  image: pictureOf(sku),
  specTags: tagsOf(sku),
  units: sku.units ?? [],
})

/** What the picker counts: lines and pending picks. */
export const heldLines = ({ form, picker }: LineEntry): PackageLine[] => [...form.lines, ...picker.picks]

export const findHeldLine = (entry: LineEntry, skuId: number): PackageLine | undefined =>
  heldLines(entry).find((line) => line.skuId === skuId)

const addLine = ({ form, picker }: LineEntry, line: PackageLine) =>
  (picker.isOpen ? picker.picks : form.lines).push(line)

export const rateOf = ({ rate = 1 }: PricedUnit) => rate

/** Adds so many of a unit. Where they don't come out whole in the line's own, the line turns to the main unit. */
function addToLine(line: PackageLine, unit: PricedUnit | undefined, qty: number) {
  const own = unitOfLine(line)
  const main = findMainUnit(line)
  const more = own && unit ? (qty * rateOf(unit)) / rateOf(own) : qty
  if (Number.isInteger(more) || !own || !unit || !main) line.qty += more
  else {
    const pieces = line.qty * rateOf(own) + qty * rateOf(unit)
    Object.assign(line, inUnit(main), { qty: pieces / rateOf(main) })
  }
}

/** One more: of the unit that was scanned, else of the one that the line stands in. */
export function addSkuLine(entry: LineEntry, sku: SkuRow, scanned?: PricedUnit) {
  if (!sku.skuId) return
  change(entry, () => {
    const line = findHeldLine(entry, sku.skuId)
    if (line) addToLine(line, scanned, 1)
    else addLine(entry, buildPackageLine(sku, scanned ?? findMainUnit(sku), 1))
  })
}

export function setLineQtyFromPicker(entry: LineEntry, skuId: number, qty: number) {
  const line = findHeldLine(entry, skuId)
  if (!line) return
  if (qty <= 0) removeLine(entry, line)
  else change(entry, () => (line.qty = qty))
}

export function removeLine(entry: LineEntry, line: PackageLine) {
  change(entry, () => {
    entry.form.lines = entry.form.lines.filter((other) => other !== line)
    entry.picker.picks = entry.picker.picks.filter((other) => other !== line)
  })
}

export function commitPendingLines(entry: LineEntry) {
  const { form, picker } = entry
  change(entry, () => {
    for (const pick of picker.picks) {
      const line = form.lines.find(({ skuId }) => skuId === pick.skuId)
      if (line) addToLine(line, unitOfLine(pick), pick.qty)
      else form.lines.push(pick)
    }
  })
  discardPendingLines(entry)
}

/** Lines that were there before keep what the picker has changed of them. */
export function discardPendingLines({ picker }: LineEntry) {
  Object.assign(picker, { picks: [], isOpen: false })
}

export interface LineEdit {
  qty: number | null
  unitId: number
  purchasePrice: number | null
}

/** Packages hold whole units, one at least. */
export const toWholeQty = (qty: number | null): number => Math.max(1, Math.round(qty ?? 0))

export function applyLineEdit(entry: LineEntry, line: PackageLine, { qty, unitId, purchasePrice }: LineEdit) {
  change(entry, () => {
    const unit = line.units.find((other) => other.unitId === unitId)
    if (unit && unitId !== line.unitId) Object.assign(line, inUnit(unit))
    // A quantity that nobody touched stays, whatever the service holds.
    if (qty !== line.qty) line.qty = toWholeQty(qty)
    line.purchasePrice = purchasePrice ?? 0
  })
}

/** From the sheet of variants: the quantity is replaced, an old line keeps its remark. */
export function applySheetRowToLine(entry: LineEntry, line: PackageLine) {
  change(entry, () => {
    const held = findHeldLine(entry, line.skuId)
    if (!held) return void addLine(entry, line)
    const { qty, unitId, unitName, goodsCode, goodsBarcode, purchasePrice, units } = line
    Object.assign(held, { qty, unitId, unitName, goodsCode, goodsBarcode, purchasePrice, units })
  })
}
