import { fetchSkuAll } from '@/api/goods'
import type { PricedUnit, SkuRow } from '@/api/records'
import { leavePicks } from '@/components/goods/goods-picker/leave-picks'
import type { GoodsPickerCard } from '@/components/goods/goods-picker/types'
import { showToast } from '@/platform/feedback'
import { findMainUnit } from '@/utils/units'
import { lineFromSku, mergeDocumentLine, newLine, type DocumentLine } from './document-line'
import { allLines, hasWarehouses, isTrackedLine, type Editor } from './editor-state'
import {
  findPoolSkuUnit,
  getPackagePrice,
  getReferencePrice,
  setPriceLevels,
  type PackageChoice,
} from './prices'
import { refreshTotals } from './totals'
import { exceedsStock, STOCK_EXCEEDED } from './warehouse-stock'

// --- Finding, adding, removing ---

/** The first line of the SKU, whatever its warehouse; in this unit when one is given. */
export const findAnyLineBySku = (editor: Editor, skuId: number, unitId?: number): DocumentLine | undefined =>
  skuId > 0
    ? allLines(editor).find(
        (line) => line.skuId === skuId && (unitId === undefined || line.unitId === unitId),
      )
    : undefined

const findPackageLine = (editor: Editor, packageId: number, warehouseId?: number) =>
  allLines(editor).find(
    (line) =>
      line.isPackage === 1 &&
      line.packageId === packageId &&
      (warehouseId === undefined || line.warehouseId === warehouseId),
  )

export function addLineOrPending(editor: Editor, line: DocumentLine): DocumentLine {
  const list = editor.pickMode ? editor.pendingPicks : editor.lines
  list.push(line)
  return list.at(-1)!
}

export function removeLine(editor: Editor, line: DocumentLine) {
  for (const list of [editor.lines, editor.pendingPicks, editor.returnLines]) {
    const at = list.indexOf(line)
    if (at >= 0) list.splice(at, 1)
  }
  if (editor.editedLine === line) editor.skuDrawerVisible = false
  refreshTotals(editor)
}

export function setLineQuantity(editor: Editor, line: DocumentLine, quantity: number) {
  if (quantity <= 0) return removeLine(editor, line)
  line.quantity = quantity
  refreshTotals(editor)
}

// --- The pool of goods met so far ---

/** Lines of documents and carts learn what their units hold and cost. */
function completeLines(editor: Editor) {
  for (const line of allLines(editor)) {
    const unit = findPoolSkuUnit(editor, line.skuId, line.unitId)
    if (!unit) continue
    const { rate = 1, purchasePrice = 0 } = unit
    if (line.rate !== rate || line.purchasePrice !== purchasePrice)
      Object.assign(line, { rate, purchasePrice })
  }
}

export function mergeSkuPool(editor: Editor, skus: readonly SkuRow[]) {
  const fresh = skus.filter(({ skuId }) => skuId > 0 && !editor.skuPool.has(skuId))
  if (!fresh.length) return
  for (const sku of fresh) editor.skuPool.set(sku.skuId, sku)
  completeLines(editor)
}

/** All variants of one goods, or every SKU: documents hold goods that are no longer sold, too. */
export async function fetchSkus(editor: Editor, goodsId = 0): Promise<SkuRow[]> {
  const reply = await fetchSkuAll(goodsId ? { goodsId } : { name: '', includeDisabled: 1 })
  setPriceLevels(editor, reply?.priceLevels)
  const skus = (reply?.list ?? []).filter((sku) => !goodsId || sku.goodsId === goodsId)
  mergeSkuPool(editor, skus)
  return skus
}

/** For a document that was loaded: what its units hold, and what they cost at purchase. */
export async function loadSkuPool(editor: Editor) {
  if (editor.lines.every(({ skuId }) => !skuId || editor.skuPool.has(skuId))) return completeLines(editor)
  try {
    await fetchSkus(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} skuPool]`, error)
  }
}

// --- The goods picker ---

export function beginPickMode(editor: Editor) {
  editor.pendingPicks = []
  editor.pickMode = true
}

function endPickMode(editor: Editor) {
  editor.pendingPicks = []
  editor.pickMode = false
  refreshTotals(editor)
}

export function commitPendingLines(editor: Editor) {
  for (const pick of editor.pendingPicks) {
    const same = editor.lines.find(
      (line) =>
        line.isPackage === pick.isPackage &&
        line.packageId === pick.packageId &&
        line.skuId === pick.skuId &&
        line.unitId === pick.unitId &&
        (line.warehouseId === pick.warehouseId || (pick.isPackage === 1 && !hasWarehouses(editor))),
    )
    if (same) mergeDocumentLine(same, pick)
    else editor.lines.push(pick)
  }
  endPickMode(editor)
}

/** What was picked isn't thrown away unasked; changes of lines that were there before stay. */
export async function closeGoodsPicker(editor: Editor) {
  if (await leavePicks(editor.pendingPicks.length)) endPickMode(editor)
}

/** In an offer other goods of the kind are counted one by one: it must be said why these are not. */
const tellAllocated = () =>
  showToast('该行已分配批次/序列号，数量按分配合计，请点明细行调整', { duration: 3000 })

/** One more, in this unit. Tracked goods get their quantity from serials and batches. */
export function addSkuLine(editor: Editor, sku: SkuRow, unit: PricedUnit): DocumentLine {
  let line = findAnyLineBySku(editor, sku.skuId, unit.unitId)
  if (!line) {
    const price = getReferencePrice(editor, unit)
    const fresh = { ...lineFromSku(sku, unit), price, warehouseId: editor.warehouseId }
    line = addLineOrPending(editor, { ...fresh, quantity: isTrackedLine(editor, fresh) ? 0 : 1 })
  } else if (!isTrackedLine(editor, line)) {
    line.quantity += 1
  } else if (!hasWarehouses(editor)) {
    tellAllocated()
  }
  refreshTotals(editor)
  return line
}

export function quickAddSku(editor: Editor, sku: SkuRow) {
  const unit = findMainUnit(sku)
  if (!unit) return
  mergeSkuPool(editor, [sku])
  const { skuId } = sku
  const { warehouseId = 0 } = findAnyLineBySku(editor, skuId, unit.unitId) ?? editor
  if (exceedsStock(editor, { skuId, warehouseId, quantity: unit.rate ?? 1 })) return showToast(STOCK_EXCEEDED)
  addSkuLine(editor, sku, unit)
}

/** The line that a card's stepper sets: of goods that stand there by the box and by the piece, one more is a piece. */
const findCardLine = (editor: Editor, skuId: number) =>
  findAnyLineBySku(editor, skuId, findMainUnit(editor.skuPool.get(skuId))?.unitId ?? 0) ??
  findAnyLineBySku(editor, skuId)

export function setCardLineQuantity(editor: Editor, card: GoodsPickerCard, quantity: number) {
  const line = card.isPkg ? findPackageLine(editor, card.pkgId) : findCardLine(editor, card.firstSkuId)
  if (!line) return
  if (quantity > 0 && !hasWarehouses(editor) && isTrackedLine(editor, line)) return tellAllocated()
  setLineQuantity(editor, line, quantity)
}

// --- Packages ---

export function addPackageLine(editor: Editor, card: PackageChoice) {
  const { pkgId: packageId, name, image, unitId, unitName, tierPrices, addWarehouseId = 0 } = card
  if (packageId <= 0) return
  const warehouseId = addWarehouseId > 0 ? addWarehouseId : editor.warehouseId
  const price = getPackagePrice(editor, card)
  const line = findPackageLine(editor, packageId, hasWarehouses(editor) ? warehouseId : undefined)
  if (line) Object.assign(line, { quantity: line.quantity + 1, price, tierPrices })
  else {
    const fields = { packageId, name, image, unitId, unitName, warehouseId, price, tierPrices }
    addLineOrPending(editor, newLine({ ...fields, isPackage: 1 }))
  }
  refreshTotals(editor)
}

/** One more of a package that stands on the document. */
export function addToPackageLine(editor: Editor, line: DocumentLine) {
  line.quantity += 1
  if (!line.priceEdited) line.price = getPackagePrice(editor, line) || line.price
  refreshTotals(editor)
}
