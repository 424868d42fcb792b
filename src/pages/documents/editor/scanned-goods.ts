import { takeReturnEdit, takeScanCart, type ScanCartLine } from '@/pages/common/scan-hand-off'
import { addQuantity, allocatedQuantity, copyBatches, newLine, type DocumentLine } from './document-line'
import { movesStock } from './editor-kinds'
import type { Editor } from './editor-state'
import { loadSkuPool } from './lines'
import { tellPackagesSkipped } from './source'
import { fixLineWarehouses } from './stores'
import { refreshTotals } from './totals'

/** Back from the scan cart. */
export function lineFromCart(scanned: ScanCartLine): DocumentLine {
  const { goodsId, skuId, isPackage, packageId, name, specText, image, unitId, unitName, rate } = scanned
  const { purchasePrice, enableSerial, enableBatch, enableShelfLife, warehouseId, remark } = scanned
  const { price, priceEdited, tierPrices } = scanned
  return newLine({
    ...{ goodsId, skuId, isPackage, packageId, name, specText, image, unitId, unitName, rate },
    ...{ purchasePrice, enableSerial, enableBatch, enableShelfLife, warehouseId, remark },
    ...{ price, priceEdited, tierPrices },
    quantity: scanned.qty,
    snList: [...scanned.snList],
    batches: copyBatches(scanned.batches),
  })
}

/**
 * Scanned goods join the line of the same unit, which keeps its price. Serials, batches and packages belong to a
 * warehouse: they join only a line of the same. In an offer packages lie nowhere yet.
 */
export function mergeCartLine(lines: DocumentLine[], scanned: DocumentLine, isOffer = false) {
  const staysApart = (scanned.isPackage === 1 && !isOffer) || allocatedQuantity(scanned) !== null
  const same = lines.find((line) => {
    if (staysApart && line.warehouseId !== scanned.warehouseId) return false
    return scanned.isPackage
      ? line.isPackage === 1 && line.packageId === scanned.packageId
      : !line.isPackage && line.skuId === scanned.skuId && line.unitId === scanned.unitId
  })
  if (same) addQuantity(same, scanned)
  else lines.push(scanned)
}

/** What was scanned for this editor meanwhile, once. */
export function takeCart(editor: Editor) {
  // The cart was opened to change what comes back: it holds all of that.
  if (editor.kind.scanEditor === 'sale' && takeReturnEdit()) {
    editor.returnLines = []
    refreshTotals(editor)
  }
  const cart = takeScanCart(editor.kind.scanEditor)
  if (!cart) return
  const isOffer = !movesStock(editor.kind)
  const goods = editor.kind.side === 'purchase' ? cart.filter(({ isPackage }) => !isPackage) : cart
  tellPackagesSkipped(editor, cart.length - goods.length)
  for (const scanned of goods) {
    const line = lineFromCart(scanned)
    // Serials and batches can wait until the goods leave.
    if (isOffer && line.quantity <= 0) line.quantity = 1
    const comesBack = editor.kind.scanEditor === 'sale' && scanned.docType === 'return'
    mergeCartLine(comesBack ? editor.returnLines : editor.lines, line, isOffer)
  }
  // Another party changes the prices of goods that are known.
  void loadSkuPool(editor)
  fixLineWarehouses(editor)
  refreshTotals(editor)
}
