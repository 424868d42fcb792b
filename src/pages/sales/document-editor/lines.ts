import type { PricedUnit, SkuRow } from '@/api/records'
import { fetchSkuAll } from '@/api/goods'
import type { GoodsPickerCard, PackageCard, PickerViewItem } from '@/components/goods-picker/types'
import { confirm, showToast } from '@/platform/feedback'
import { findMainUnit } from '@/utils/units'
import {
  hasAllocation,
  isTracked,
  lineFromSku,
  mergeDocumentLine,
  newLine,
  type DocumentLine,
} from './document-line'
import { movesStock } from './editor-kinds'
import { allLines, type Editor } from './editor-state'
import { getPackagePrice, getReferencePrice } from './prices'
import { refreshTotals } from './totals'
import { exceedsStock, OUT_OF_STOCK, sumSkuQuantity } from './warehouse-stock'

export const findLineBySku = (editor: Editor, skuId: number): DocumentLine | undefined =>
  skuId > 0 ? allLines(editor).find((line) => line.skuId === skuId) : undefined

const findPackageLine = (editor: Editor, packageId: number, warehouseId?: number) =>
  packageId > 0
    ? allLines(editor).find(
        (line) =>
          line.packageId === packageId && (warehouseId === undefined || line.warehouseId === warehouseId),
      )
    : undefined

export function addLineOrPending(editor: Editor, line: DocumentLine): DocumentLine {
  const list = editor.pickMode ? editor.pendingPicks : editor.lines
  list.push(line)
  // The list's own, which the screen follows.
  return list.at(-1)!
}

export function removeLine(editor: Editor, line: DocumentLine) {
  editor.lines = editor.lines.filter(({ key }) => key !== line.key)
  editor.pendingPicks = editor.pendingPicks.filter(({ key }) => key !== line.key)
  refreshTotals(editor)
}

// --- SKUs that the editor has met ---

export function mergeSkuPool(editor: Editor, rows: readonly SkuRow[]) {
  for (const row of rows) if (row.skuId && !editor.skuPool.has(row.skuId)) editor.skuPool.set(row.skuId, row)
}

export const findUnit = (editor: Editor, skuId: number, unitId: number): PricedUnit | undefined =>
  editor.skuPool.get(skuId)?.units?.find((unit) => unit.unitId === unitId)

/** Loaded lines lack rates and purchase prices until their SKUs are known. */
export function completeLines(editor: Editor) {
  for (const line of allLines(editor)) {
    const unit = findUnit(editor, line.skuId, line.unitId)
    if (!unit) continue
    line.rate = unit.rate || 1
    line.purchasePrice ||= unit.purchasePrice ?? 0
  }
}

/** The SKUs of a loaded document's goods. */
export async function loadSkuPool(editor: Editor) {
  const missing = editor.lines.some(({ skuId }) => skuId > 0 && !editor.skuPool.has(skuId))
  if (!missing) return completeLines(editor)
  try {
    mergeSkuPool(editor, (await fetchSkuAll({ name: '' }))?.list ?? [])
    completeLines(editor)
    refreshTotals(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} skuPool]`, error)
  }
}

// --- The goods picker ---

export const viewItems = (editor: Editor): PickerViewItem[] =>
  allLines(editor).map(({ goodsId, skuId, packageId, quantity }) => ({
    ...{ goodsId, skuId, packageId, quantity },
    isPackage: packageId > 0 ? 1 : 0,
  }))

export function beginPickMode(editor: Editor) {
  editor.pendingPicks = []
  editor.pickMode = true
}

export function commitPendingLines(editor: Editor) {
  for (const pick of editor.pendingPicks) {
    const line = editor.lines.find((one) =>
      pick.packageId > 0
        ? one.packageId === pick.packageId && one.warehouseId === pick.warehouseId
        : one.skuId === pick.skuId && one.unitId === pick.unitId && one.warehouseId === pick.warehouseId,
    )
    if (line) mergeDocumentLine(line, pick)
    else editor.lines.push(pick)
  }
  endPickMode(editor)
}

function endPickMode(editor: Editor) {
  editor.pendingPicks = []
  editor.pickMode = false
  refreshTotals(editor)
}

export async function closeGoodsPicker(editor: Editor) {
  const count = editor.pendingPicks.length
  if (count) {
    const isSure = await confirm({
      title: '放弃本次选择',
      content: `本次新选的 ${count} 行商品尚未确认，放弃后不会加入明细。`,
      confirmText: '放弃',
      cancelText: '继续选择',
    })
    if (!isSure) return
  }
  endPickMode(editor)
}

const ALLOCATED = '该行已分配批次/序列号，数量按分配合计，请点明细行调整'

export function quickAddSku(editor: Editor, sku: SkuRow) {
  const unit = findMainUnit(sku)
  if (!unit) return
  const wanted = sumSkuQuantity(editor, sku.skuId, editor.warehouseId) + (unit.rate || 1)
  if (exceedsStock(editor, sku.skuId, wanted, editor.warehouseId)) return showToast(OUT_OF_STOCK)
  addSkuLine(editor, sku, unit)
}

/** One more of it, or a line of its own. Tracked goods wait for their serials or batches. */
export function addSkuLine(editor: Editor, sku: SkuRow, unit: PricedUnit): DocumentLine {
  const isCounted = movesStock(editor.kind) && isTracked(sku)
  let line = allLines(editor).find((one) => one.skuId === sku.skuId && one.unitId === unit.unitId)
  if (!line) {
    const { warehouseId } = editor
    const price = getReferencePrice(editor, unit)
    line = addLineOrPending(
      editor,
      lineFromSku(sku, unit, { warehouseId, price, quantity: isCounted ? 0 : 1 }),
    )
  } else if (hasAllocation(line) && !movesStock(editor.kind)) showToast(ALLOCATED)
  else if (!isCounted) line.quantity++
  refreshTotals(editor)
  return line
}

/** Where from, when the dialog asked; and what it costs there. */
export type PackageChoice = Pick<PackageCard, 'pkgId' | 'name' | 'unitId' | 'unitName' | 'tierPrices'> &
  Partial<Pick<PackageCard, 'retailPrice' | 'wholesalePrice' | 'addWarehouseId'>>

export function addPackageLine(editor: Editor, card: PackageChoice) {
  if (card.pkgId <= 0) return
  const warehouseId = card.addWarehouseId || editor.warehouseId
  const price = getPackagePrice(editor, card)
  const line = findPackageLine(editor, card.pkgId, movesStock(editor.kind) ? warehouseId : undefined)
  if (line) {
    line.quantity++
    line.tierPrices = card.tierPrices
    if (price > 0 && !line.priceEdited) line.price = price
  } else {
    const { pkgId: packageId, name, unitId, unitName, tierPrices } = card
    const known = { packageId, name, unitId, unitName, tierPrices, warehouseId, price, quantity: 1 }
    addLineOrPending(editor, newLine(known))
  }
  refreshTotals(editor)
}

/** A tap on a package's own line: one more of it, where it comes from, at what it costs. */
export function addToPackageLine(editor: Editor, line: DocumentLine) {
  line.quantity++
  refreshTotals(editor)
}

export function setCardLineQuantity(editor: Editor, card: GoodsPickerCard, quantity: number) {
  const line = card.isPkg ? findPackageLine(editor, card.pkgId) : findLineBySku(editor, card.firstSkuId)
  if (!line) return
  if (!movesStock(editor.kind) && hasAllocation(line)) return showToast(ALLOCATED)
  if (quantity <= 0) return removeLine(editor, line)
  line.quantity = quantity
  refreshTotals(editor)
}
