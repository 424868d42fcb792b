import type { SkuRow } from '@/api/records'
import { findMainUnit } from '@/utils/units'
import { copyBatches, sumBatches, type BatchAllocation, type DocumentLine } from './document-line'
import { takesGoodsOut } from './editor-kinds'
import { allLines, type Editor, type SkuDrawerRow } from './editor-state'
import { addSkuLine, findAnyLineBySku, mergeSkuPool, removeLine } from './lines'
import { setRowAllocation, switchDrawerWarehouse, warehouseOfRow } from './sku-drawer'
import { refreshTotals } from './totals'
import { getBaseRate } from './warehouse-stock'

/** From a row of the SKU drawer. */
export function allocateRow(editor: Editor, row: SkuDrawerRow) {
  editor.trackingDrawer = {
    row,
    goodsId: editor.drawerGoodsId,
    skuId: row.skuId,
    warehouseId: warehouseOfRow(editor, row),
    name: editor.drawerGoodsName,
    specText: row.specText,
    unitName: row.unit.unitName ?? '',
    rate: row.unit.rate ?? 1,
    enableBatch: row.enableBatch === 1,
    enableShelfLife: row.enableShelfLife === 1,
    snList: row.snList,
    batches: row.batches,
  }
  editor.allocating = row.enableSerial === 1 ? 'serials' : 'batches'
}

/** Straight from the goods picker: what the document holds of the goods has the warehouse and the unit of its line. */
export function allocateSku(editor: Editor, sku: SkuRow, allocating: 'serials' | 'batches') {
  mergeSkuPool(editor, [sku])
  const line = findAnyLineBySku(editor, sku.skuId)
  const unit = line ?? findMainUnit(sku)
  editor.trackingDrawer = {
    row: undefined,
    goodsId: sku.goodsId,
    skuId: sku.skuId,
    warehouseId: line?.warehouseId || editor.warehouseId,
    name: sku.name,
    specText: sku.skuKey || sku.spec || '',
    unitName: unit?.unitName ?? '',
    rate: unit?.rate ?? 1,
    enableBatch: sku.enableBatch === 1,
    enableShelfLife: sku.enableShelfLife === 1,
    snList: line?.snList ?? [],
    batches: line?.batches ?? [],
  }
  editor.allocating = allocating
}

/** Purchases and returns name each serial once: those of the other lines are taken. */
export function listTakenSerials(editor: Editor): string[] {
  const { kind, trackingDrawer, drawerRows } = editor
  if ((kind.side === 'sale' && kind.role !== 'return') || !trackingDrawer) return []
  const { row, skuId } = trackingDrawer
  if (!row) {
    const own = findAnyLineBySku(editor, skuId)
    return allLines(editor).flatMap((line) => (line === own ? [] : line.snList))
  }
  // What stands in the drawer takes the place of its lines.
  const isElsewhere = (line: DocumentLine) => drawerRows.every((other) => other.line !== line)
  const others = [...allLines(editor).filter(isElsewhere), ...drawerRows.filter((other) => other !== row)]
  return others.flatMap(({ snList }) => snList)
}

/** Those that the document brought in before it was opened again. */
export const listOwnSerials = (
  { bookedLines }: Editor,
  isOwn: (line: DocumentLine) => boolean = () => true,
): string[] => bookedLines.filter(isOwn).flatMap(({ snList }) => snList)

/** What the document had taken of these goods from this warehouse, in base units. */
export function listOwnBatches(editor: Editor): BatchAllocation[] {
  const { kind, bookedLines, trackingDrawer: context } = editor
  if (!context || !takesGoodsOut(kind)) return []
  return bookedLines
    .filter(({ skuId, warehouseId }) => skuId === context.skuId && warehouseId === context.warehouseId)
    .flatMap((line) => {
      const rate = getBaseRate(editor, line)
      return line.batches.map((batch) => ({ ...batch, quantity: batch.quantity * rate }))
    })
}

export function onDrawerWarehouseChange(editor: Editor, warehouseId: number) {
  const context = editor.trackingDrawer
  if (!context) return
  context.warehouseId = warehouseId
  if (context.row) {
    // The drawer may stand there already: then this row alone moves.
    Object.assign(context.row, { isMoved: true, costPrice: null })
    return switchDrawerWarehouse(editor, warehouseId)
  }
  const line = findAnyLineBySku(editor, context.skuId)
  if (line) line.warehouseId = warehouseId
}

export const applySnSelection = (editor: Editor, serials: string[]) =>
  apply(editor, { snList: [...serials] }, serials.length)

export const applyBatchSelection = (editor: Editor, batches: BatchAllocation[]) =>
  apply(editor, { batches: copyBatches(batches) }, sumBatches(batches))

/** The quantity follows. */
function apply(editor: Editor, held: Partial<Pick<DocumentLine, 'snList' | 'batches'>>, quantity: number) {
  const context = editor.trackingDrawer
  if (!context) return
  if (context.row) return setRowAllocation(editor, context.row, held)
  const { skuId, warehouseId } = context
  const sku = editor.skuPool.get(skuId)
  const unit = findMainUnit(sku)
  let line = findAnyLineBySku(editor, skuId)
  if (!line && quantity > 0 && sku && unit) line = addSkuLine(editor, sku, unit)
  if (!line) return
  // Another serial for the last one keeps the price that was agreed.
  context.emptied = quantity > 0 ? undefined : line
  Object.assign(line, held, { quantity, warehouseId: warehouseId || line.warehouseId })
  refreshTotals(editor)
}

/** Nothing left takes the line away. */
export function closeAllocation(editor: Editor) {
  const { trackingDrawer: context } = editor
  editor.allocating = ''
  if (!context?.emptied) return
  removeLine(editor, context.emptied)
  context.emptied = undefined
}
