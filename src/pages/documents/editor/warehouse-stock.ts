import { readStockFigures } from '@/components/goods/goods-picker/stocks'
import { tidyQty } from '@/utils/numbers'
import type { DocumentLine } from './document-line'
import { allLines, type Editor } from './editor-state'
import { takesGoodsOut } from './editor-kinds'
import { findPoolSkuUnit } from './prices'

/** Asks for the figures that are missing, of these goods alone. */
export async function loadWarehouseStock(editor: Editor, warehouseId: number, skuIds: readonly number[]) {
  const isMissing = (id: number) => id > 0 && editor.warehouseStockMaps[warehouseId]?.[id] === undefined
  if (warehouseId <= 0) return
  await readStockFigures({
    tag: `${editor.kind.tag} wh stock`,
    warehouseId,
    ids: skuIds.filter(isMissing),
    take: (stocks) => applyStockMap(editor, warehouseId, stocks),
  })
}

export function applyStockMap(editor: Editor, warehouseId: number, stocks: Readonly<Record<string, number>>) {
  editor.warehouseStockMaps[warehouseId] = { ...editor.warehouseStockMaps[warehouseId], ...stocks }
}

/** Base units in one of the line's. */
export const getBaseRate = (editor: Editor, { skuId, unitId, rate }: DocumentLine): number =>
  findPoolSkuUnit(editor, skuId, unitId)?.rate ?? rate

/** In base units: pieces and boxes of the same goods count together. */
function sumBaseUnits(editor: Editor, lines: readonly DocumentLine[], skuId: number, warehouseId: number) {
  return lines
    .filter((line) => line.skuId === skuId && line.warehouseId === warehouseId)
    .reduce((sum, line) => sum + line.quantity * getBaseRate(editor, line), 0)
}

/** In base units, with what this very document had taken out when it was opened; undefined until it is known. */
export function getSkuStock(editor: Editor, warehouseId: number, skuId: number): number | undefined {
  const stock = editor.warehouseStockMaps[warehouseId]?.[skuId]
  if (stock === undefined || !takesGoodsOut(editor.kind)) return stock
  return stock + sumBaseUnits(editor, editor.bookedLines, skuId, warehouseId)
}

/**
 * Whether so many base units more are too many, beside all other lines; `replaced` is the line that they take the
 * place of. What isn't known yet holds nobody up: it is asked for.
 */
export function exceedsStock(
  editor: Editor,
  { skuId, warehouseId, quantity }: { skuId: number; warehouseId: number; quantity: number },
  replaced?: DocumentLine,
): boolean {
  const { kind, settings } = editor
  // What goes back to a supplier is judged by the service.
  if (!takesGoodsOut(kind) || kind.side === 'purchase' || settings.allowNegativeStock) return false
  const stock = getSkuStock(editor, warehouseId, skuId)
  if (stock === undefined) {
    void loadWarehouseStock(editor, warehouseId, [skuId])
    return false
  }
  const others = allLines(editor).filter((line) => line !== replaced)
  return tidyQty(quantity + sumBaseUnits(editor, others, skuId, warehouseId) - stock) > 0
}

export const STOCK_EXCEEDED = '库存不足，请先在系统设置开启「允许负库存」'
