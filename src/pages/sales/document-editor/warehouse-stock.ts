import { fetchStockList } from '@/api/inventory'
import type { PickerStockMap } from '@/components/goods-picker/types'
import { formatMultiUnitQty } from '@/utils/units'
import type { DocumentLine } from './document-line'
import { takesStock } from './editor-kinds'
import { allLines, isOn, type Editor } from './editor-state'

const PAGE = 100
const MOST_PAGES = 50

/** Which load of a warehouse is the newest: replies of older ones are dropped. */
const turns = new WeakMap<Editor['heldStock'], Map<number, number>>()

function beginLoad({ heldStock }: Editor, warehouseId: number) {
  const own = turns.get(heldStock) ?? new Map<number, number>()
  turns.set(heldStock, own)
  const mine = (own.get(warehouseId) ?? 0) + 1
  own.set(warehouseId, mine)
  return () => own.get(warehouseId) === mine
}

export const isStockMapLoaded = ({ stocks }: Editor, warehouseId: number): boolean => warehouseId in stocks

/** Reads a warehouse's whole stock. What was known stays until the new figures are complete. */
export async function loadWarehouseStock(editor: Editor, warehouseId: number) {
  if (warehouseId <= 0) return
  const isLatest = beginLoad(editor, warehouseId)
  const stocks: Record<number, number> = {}
  try {
    for (let page = 1, count = 0; page <= MOST_PAGES; page++) {
      const reply = await fetchStockList(warehouseId, page, PAGE)
      if (!isLatest()) return
      const rows = reply?.list ?? []
      for (const { skuId, stock } of rows) if (skuId > 0) stocks[skuId] = (stocks[skuId] ?? 0) + (stock ?? 0)
      count += rows.length
      const total = reply?.total ?? 0
      if (rows.length < PAGE || (total > 0 && total <= count)) break
    }
    editor.stocks[warehouseId] = stocks
  } catch (error) {
    console.warn(`[${editor.kind.tag} wh stock]`, error)
  }
}

/** The goods picker knows the stock of the cards that it shows. */
export function applyPickerStockMap(editor: Editor, stocks: PickerStockMap) {
  const { warehouseId } = editor
  if (warehouseId > 0 && !isStockMapLoaded(editor, warehouseId))
    pickerStocks.set(editor.heldStock, { warehouseId, stocks })
}
const pickerStocks = new WeakMap<Editor['heldStock'], { warehouseId: number; stocks: PickerStockMap }>()

const heldKey = (warehouseId: number, skuId: number) => `${warehouseId}:${skuId}`

/** A saved document has taken its goods already: while it is edited they count as there. */
export function holdTakenStock(editor: Editor, lines: readonly DocumentLine[]) {
  editor.heldStock.clear()
  if (!takesStock(editor.kind)) return
  for (const { skuId, warehouseId, quantity, rate } of lines) {
    const key = heldKey(warehouseId, skuId)
    if (skuId) editor.heldStock.set(key, (editor.heldStock.get(key) ?? 0) + quantity * rate)
  }
}

/** In base units; null while it isn't known. */
export function getSkuStock(editor: Editor, warehouseId: number, skuId: number): number | null {
  const map = editor.stocks[warehouseId]
  const known = pickerStocks.get(editor.heldStock)
  const fromPicker = known?.warehouseId === warehouseId ? known.stocks[skuId] : undefined
  const stock = map ? (map[skuId] ?? 0) : fromPicker
  return stock === undefined ? null : stock + (editor.heldStock.get(heldKey(warehouseId, skuId)) ?? 0)
}

/** "--" while any of them isn't known. */
export function formatStock(
  editor: Editor,
  warehouseId: number,
  skuIds: readonly number[],
  unitId: number,
): string {
  let sum = 0
  for (const skuId of skuIds) {
    const stock = getSkuStock(editor, warehouseId, skuId)
    if (stock === null) return '--'
    sum += stock
  }
  return formatMultiUnitQty(editor.skuPool.get(skuIds[0] ?? 0)?.units ?? [], sum, unitId)
}

/** What the document takes of a SKU out of one warehouse, in base units. */
export const sumSkuQuantity = (
  editor: Editor,
  skuId: number,
  warehouseId: number,
  except?: readonly DocumentLine[],
): number =>
  allLines(editor)
    .filter((line) => line.skuId === skuId && line.warehouseId === warehouseId && !except?.includes(line))
    .reduce((sum, { quantity, rate }) => sum + quantity * rate, 0)

/** Whether so much, in base units, is more than there is. What isn't known is loaded, and passes until then. */
export function exceedsStock(editor: Editor, skuId: number, quantity: number, warehouseId: number): boolean {
  if (!takesStock(editor.kind) || isOn(editor.settings.allowNegativeStock)) return false
  const stock = getSkuStock(editor, warehouseId, skuId)
  if (stock === null) void loadWarehouseStock(editor, warehouseId)
  return stock !== null && quantity > stock
}

export const OUT_OF_STOCK = '库存不足，请先在系统设置开启「允许负库存」'
