import type { Extra } from '@/api/call'
import { readStockFigures } from '@/components/goods/goods-picker/stocks'
import type { GoodsPickerCard, PickerStockMap } from '@/components/goods/goods-picker/types'
import { openScanPage, takeScanCart } from '@/pages/common/scan-hand-off'
import { showToast } from '@/platform/feedback'
import { isTrackedGoods } from '@/utils/tracking'
import { findLine, removeLine, stockOf, type GoodsEntry, type SkuSheetRow } from './entry'

/** All goods lie in the document's warehouse: it comes first. */
export function hasWarehouse({ rules, warehouseId }: GoodsEntry): boolean {
  if (!warehouseId) showToast(rules.noWarehouse)
  return warehouseId > 0
}

export function openGoodsPicker(entry: GoodsEntry) {
  entry.isPicking = hasWarehouse(entry)
}

export const pickerViewItems = ({ lines, rules }: GoodsEntry) =>
  lines.map((line) => ({
    goodsId: line.goodsId,
    skuId: line.skuId,
    isPackage: 0,
    packageId: 0,
    quantity: rules.readLineQty(line),
    unitName: line.unitName,
  }))

/** Nobody has changed what the sheet offers of it. */
export const isAsOffered = (entry: GoodsEntry, row: SkuSheetRow) =>
  !row.isTouched && !isTrackedGoods(row) && !findLine(entry, row)

/** What the sheet offers follows a stock that comes late, whoever has asked for it. */
export function applyPickerStockMap(entry: GoodsEntry, stocks: PickerStockMap) {
  const { rules, sheet } = entry
  const late = sheet.rows.filter((row) => stockOf(entry, row.skuId) === undefined && isAsOffered(entry, row))
  entry.stocks = { ...entry.stocks, ...stocks }
  for (const row of late) row.qty = rules.startQty(stockOf(entry, row.skuId) ?? 0, sheet.rows.length === 1)
}

/** The picker asks for what it lists; lines may hold other goods. Figures that are known aren't asked for again. */
export const loadStocks = (entry: GoodsEntry, skuIds: readonly number[]) =>
  readStocks(
    entry,
    skuIds.filter((skuId) => stockOf(entry, skuId) === undefined),
  )

/** What can't be read stays as it was known. */
export async function readStocks(entry: GoodsEntry, skuIds: readonly number[], extra?: Extra) {
  const { warehouseId, rules } = entry
  if (!warehouseId) return
  await readStockFigures({
    ...{ tag: `${rules.tag} stock`, warehouseId, ids: skuIds, extra },
    isWanted: () => entry.warehouseId === warehouseId,
    take: (stocks) => applyPickerStockMap(entry, stocks),
  })
}

export function setLineQtyFromPicker(entry: GoodsEntry, card: GoodsPickerCard, qty: number) {
  const line = card.isPkg ? undefined : findLine(entry, { goodsId: card.goodsId, skuId: card.firstSkuId })
  if (!line) return
  const { keepsZero } = entry.rules
  if (isTrackedGoods(line) && !keepsZero) return
  if (qty <= 0 && !keepsZero) removeLine(entry, line)
  else line.qty = qty
}

// --- Scanning ---

export function scanGoods(entry: GoodsEntry) {
  const { rules, warehouseId } = entry
  if (hasWarehouse(entry)) void openScanPage(rules.scanEditor, { warehouseId })
}

/** With every show: what was scanned meanwhile. Packages lie nowhere themselves: only the goods in them do. */
export function takeScanCartLines(entry: GoodsEntry) {
  const { rules } = entry
  const cart = takeScanCart(rules.scanEditor) ?? []
  if (cart.some(({ isPackage }) => isPackage)) showToast('套餐不能加入，请扫描其中的商品', { duration: 3000 })
  for (const scanned of cart) {
    if (scanned.isPackage) continue
    const { goodsId, skuId, name, specText, image, unitId, unitName, rate } = scanned
    const { enableSerial, enableBatch, enableShelfLife } = scanned
    let line = findLine(entry, scanned)
    if (!line) {
      const row = {
        ...{ goodsId, skuId, name, specText, image, unitId, unitName, rate: rate > 0 ? rate : 1 },
        mainUnitName: rate === 1 ? unitName : '',
        ...{ enableSerial, enableBatch, enableShelfLife, qty: 0, snList: [], batches: [] },
        sku: undefined,
        isTouched: true,
      }
      entry.lines.push(rules.newLine(entry, row))
      line = entry.lines.at(-1)!
      rules.addScanned(entry, line, scanned)
      rules.afterAdd?.(entry, line)
    } else rules.addScanned(entry, line, scanned)
  }
}
