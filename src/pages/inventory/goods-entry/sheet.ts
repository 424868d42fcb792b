import type { SkuRow } from '@/api/records'
import type { GoodsCard } from '@/components/goods/goods-picker/types'
import { isTrackedGoods } from '@/utils/tracking'
import { findMainUnit } from '@/utils/units'
import { isAsOffered, loadStocks, readStocks } from './picking'
import {
  copyBatches,
  findLine,
  removeLine,
  stockOf,
  sumBatches,
  type EntryBatch,
  type EntryLine,
  type GoodsEntry,
  type SkuSheetRow,
} from './entry'

/** What the document holds of the goods, else what it is offered with. */
export function rowOfSku(entry: GoodsEntry, sku: SkuRow, isAlone: boolean): SkuSheetRow {
  const line = findLine(entry, sku)
  const specText = sku.skuKey || sku.specText || sku.spec || ''
  if (line) return { ...rowOfLine(entry, line), sku, specText }
  const { goodsId, skuId, name, enableSerial, enableBatch, enableShelfLife } = sku
  const unit = findMainUnit(sku)
  const qty = isTrackedGoods(sku) ? 0 : entry.rules.startQty(stockOf(entry, skuId) ?? 0, isAlone)
  return {
    ...{ sku, goodsId, skuId, name, specText, enableSerial, enableBatch, enableShelfLife, qty },
    image: sku.skuImage || sku.image || '',
    unitId: unit?.unitId ?? 0,
    unitName: unit?.unitName ?? '',
    rate: unit?.rate && unit.rate > 0 ? unit.rate : 1,
    mainUnitName: unit?.unitName ?? '',
    snList: [],
    batches: [],
    isTouched: false,
  }
}

/** A line keeps its unit, also one that its goods no longer have. */
export function rowOfLine(entry: GoodsEntry, line: EntryLine): SkuSheetRow {
  const { goodsId, skuId, name, spec, image, unitId, unitName, rate } = line
  const { mainUnitName, enableSerial, enableBatch, enableShelfLife } = line
  return {
    mainUnitName,
    ...{ goodsId, skuId, name, image, unitId, unitName, rate, enableSerial, enableBatch, enableShelfLife },
    sku: undefined,
    specText: spec,
    qty: entry.rules.readLineQty(line),
    snList: [...line.snList],
    batches: copyBatches(line.batches),
    isTouched: false,
  }
}

// --- Opening ---

export function openSkuSheet(entry: GoodsEntry, title: string, skus: readonly SkuRow[]) {
  if (!skus.length) return
  const rows = skus.map((sku) => rowOfSku(entry, sku, skus.length === 1))
  entry.sheet = { isOpen: true, title, rows, edited: null }
}

export const openSkuSheetForSku = (entry: GoodsEntry, sku: SkuRow) => openSkuSheet(entry, sku.name, [sku])

export const openSkuSheetForCard = (entry: GoodsEntry, { name, skuIndexes }: GoodsCard) =>
  openSkuSheet(
    entry,
    name,
    skuIndexes.flatMap((at) => entry.skuPool[at] ?? []),
  )

export function editLineInSheet(entry: GoodsEntry, line: EntryLine) {
  entry.sheet = { isOpen: true, title: line.name, rows: [rowOfLine(entry, line)], edited: line }
}

const hasStock = (entry: GoodsEntry, { skuId }: SkuSheetRow) => stockOf(entry, skuId) !== undefined

/** A count begins with what the books say: until that is known, goods that nobody has counted would be left out. */
export const lacksStock = (entry: GoodsEntry): boolean =>
  entry.rules.keepsZero && entry.sheet.rows.some((row) => !hasStock(entry, row) && isAsOffered(entry, row))

/** Other counters go on selling. A count keeps the stock that it shows: the save looks for what has moved. */
export function loadSheetStocks(entry: GoodsEntry) {
  const read = entry.rules.keepsZero ? loadStocks : readStocks
  return read(
    entry,
    entry.sheet.rows.map(({ skuId }) => skuId),
  )
}

// --- Setting quantities ---

export function setRowQty(row: SkuSheetRow, qty: number) {
  row.qty = qty
  row.isTouched = true
}

export const holdsAllocation = ({ snList, batches }: Pick<EntryLine, 'snList' | 'batches'>): boolean =>
  snList.length > 0 || batches.length > 0

/** Back to what its goods are offered with before anybody looked. */
export function clearRow(entry: GoodsEntry, row: SkuSheetRow) {
  row.snList = []
  row.batches = []
  setRowQty(row, entry.rules.startQty(stockOf(entry, row.skuId) ?? 0, false))
}

export function setRowSerials(entry: GoodsEntry, row: SkuSheetRow, serials: string[], before: number) {
  row.snList = serials
  setRowQty(row, entry.rules.countSerials(serials.length, before))
}

export function setRowBatches(row: SkuSheetRow, batches: EntryBatch[]) {
  row.batches = batches
  setRowQty(row, sumBatches(batches))
}

// --- Into the document ---

/** `isLive`: its drawer is open still, so that the line stays at 0. */
export function writeRow(entry: GoodsEntry, row: SkuSheetRow, isLive = false) {
  const { rules } = entry
  const line = findLine(entry, row)
  if (!line) {
    if (row.qty === 0 && !(rules.keepsZero && row.isTouched)) return
    const added = entry.lines.push(rules.newLine(entry, row))
    return rules.afterAdd?.(entry, entry.lines[added - 1]!)
  }
  if (row.qty === 0 && !rules.keepsZero && !isLive) return removeLine(entry, line)
  line.qty = row.qty
  line.snList = [...row.snList]
  line.batches = copyBatches(row.batches)
}

/** Rows that the chips hide are written too. */
export function confirmSkuSheet(entry: GoodsEntry) {
  for (const row of entry.sheet.rows) writeRow(entry, row)
  entry.sheet.isOpen = false
}

export function removeEditedLine(entry: GoodsEntry) {
  const { edited } = entry.sheet
  if (edited) removeLine(entry, edited)
  entry.sheet.isOpen = false
}
