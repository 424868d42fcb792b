/*
 * Fills the purchase order editor, checks it before saving and builds what is sent. loadSource
 * picks a loader by how the editor was opened, and the loader writes the seller, store and lines
 * into the editor object. The later steps read that same object: beforeSend runs three checks on
 * it, and buildPurchaseOrder turns it into the order body. An order newly made from a preorder
 * also carries a transfer, which says how much of each preorder row was taken.
 */
import { readDocument, sourceTypes } from '@/api/documents'
import { fetchPurchasePreorderView, fetchPurchaseView, fetchReturnsOf } from '@/api/purchase'
import type { DocLine, PurchaseOrder, PurchaseOrderBody } from '@/api/records'
import { fetchSaleOrderView } from '@/api/sales'
import { purchaseOrderSave } from '@/api/saves/trade-documents'
import type { Transfer } from '@/api/saves/trade-steps'
import { addQuantity, lineFromItem, type DocumentLine } from '@/pages/documents/editor/document-line'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import { isEditing, type Editor, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { fetchSkus } from '@/pages/documents/editor/lines'
import { buildTransfer, checkPreorder, loadPreorder, takeOrigin } from '@/pages/documents/editor/preorder'
import { findPoolSkuUnit, getReferencePrice } from '@/pages/documents/editor/prices'
import {
  buildPurchase,
  findPurchaseProblem,
  takePurchase,
  takePurchaseLines,
} from '@/pages/documents/editor/purchase'
import { keepsReturned } from '@/pages/documents/editor/returned-goods'
import {
  readOwn,
  readSource,
  takeLines,
  takeSeller,
  takeStore,
  tellPackagesSkipped,
} from '@/pages/documents/editor/source'
import { computeDepositDeduct } from '@/pages/documents/editor/totals'
import { fetchReturned } from '../purchase-return-add/returned'
import { confirmNewSerials } from './serial-check'

const FRESH = { fresh: true }

// --- Documents that it is made from ---

const loadSource: EditorSetup['loadSource'] = (editor) => {
  // Whatever is neither a preorder nor a sale ends in loadOrder, where just copyId makes a copy;
  // an order opened by id is edited in place.
  const { by, id } = editor.opened
  if (by === 'preorderId') return loadPreorder(editor, fetchPurchasePreorderView, '该预订单已全部转进货')
  if (by === 'fromSaleId') return loadSaleOrder(editor, id)
  return loadOrder(editor, by === 'copyId')
}

/**
 * A copy keeps no tie to the preorder behind the order, so it skips takeOrigin, and its lines come
 * without serials, since those belong to goods already received.
 */
async function loadOrder(editor: Editor, asCopy: boolean): Promise<boolean> {
  const order = await readOwn<PurchaseOrder>(editor)
  if (!order) return false
  takePurchase(editor, order)
  if (!asCopy) takeOrigin(editor, order, fetchPurchasePreorderView)
  takePurchaseLines(editor, order.items, asCopy)
  return true
}

/**
 * The goods of a sale, to be bought again. The customer has its serials, and its prices are the shop's own: those of
 * the purchase come with the catalogue. Only where that has none they stand in.
 */
async function loadSaleOrder(editor: Editor, id: number): Promise<boolean> {
  const order = await readSource('来源销售单数据加载失败', async () =>
    readDocument(await fetchSaleOrderView(id, FRESH)),
  )
  // A failed first read leaves order falsy and skips this one, so the single test of skus below
  // covers both. The price lookup in buySold comes after it.
  const skus = order && (await readSource('来源销售单数据加载失败', () => fetchSkus(editor)))
  if (!skus) return false
  takeSeller(editor, order)
  takeStore(editor, order.storeId)
  editor.pendingWarehouseFix = true
  const lines: DocumentLine[] = []
  for (const item of order.items ?? []) {
    if (!(item.skuId > 0)) continue
    const line = buySold(editor, item)
    // Lines with batches are never merged. The price isn't compared: where the catalogue has one,
    // both lines have it anyway. Cups sold as 0.1 at 15 and 0.2 at 14 become one line of 0.3.
    const same = lines.find((other) => isSameGoods(other, line) && !other.batches.length)
    if (same && !line.batches.length) addQuantity(same, line)
    else lines.push(line)
  }
  if (takeLines(editor, lines, '来源销售单没有可带入的商品'))
    tellPackagesSkipped(editor, (order.items ?? []).filter(({ rowType }) => rowType === 1).length)
  return true
}

const isSameGoods = (a: DocumentLine, b: DocumentLine) =>
  a.skuId === b.skuId && a.unitId === b.unitId && a.warehouseId === b.warehouseId

/**
 * A catalogue price of 0 counts as none. A spoon sold at 4.5 without a purchase price keeps 4.5
 * and is marked priceEdited; a cup sold at 15 takes its usual 9 and isn't. A missing or zero
 * quantity becomes 1.
 */
function buySold(editor: Editor, item: DocLine): DocumentLine {
  const usual = getReferencePrice(editor, findPoolSkuUnit(editor, item.skuId, item.unitId))
  const price = usual || item.price
  const line = lineFromItem({ ...item, price, snList: [], remark: '' }, item.quantity || 1, false)
  return { ...line, priceEdited: price !== usual }
}

/** It has just been compared with the copy that the editor stands on. */
async function fetchBack(id: number) {
  const order = readDocument(await fetchPurchaseView(id))
  return order ? fetchReturned(await fetchReturnsOf(order)) : []
}

// --- What is saved ---

export function buildPurchaseOrder(editor: Editor): { order: PurchaseOrderBody; transfer?: Transfer } {
  const { sourceType, sourceId, sourceNo, paidDisplay: paidAmount } = editor
  // Without a source the three fields are left out of the body altogether, not sent as zeros.
  const hasSource = sourceType > 0 && sourceId > 0
  // The deposit is sent on every saving of such an order, but the transfer just on the first: an
  // edit would note the same goods as taken again.
  const isFromPreorder = hasSource && sourceType === sourceTypes.preorder
  return {
    order: {
      ...buildPurchase(editor),
      paidAmount,
      ...(hasSource ? { sourceType, sourceId, sourceNo } : {}),
      ...(isFromPreorder ? { depositDeduct: computeDepositDeduct(editor) } : {}),
    },
    ...(isFromPreorder && !isEditing(editor) ? { transfer: buildTransfer(editor) } : {}),
  }
}

export const purchaseOrderEditor: EditorSetup<{ order: PurchaseOrderBody; transfer?: Transfer }> = {
  ...editorKinds.purchaseOrder,
  loadSource,
  fetchOwn: fetchPurchaseView,
  saveKind: purchaseOrderSave,
  findLineProblem: (line) => findPurchaseProblem(line, '入库'),
  // The first check that fails stops the rest, so the serials are not asked about while the
  // preorder or the returns already refuse the order.
  beforeSend: async (editor) =>
    (await checkPreorder(editor, fetchPurchasePreorderView)) &&
    (await keepsReturned(editor, () => fetchBack(editor.opened.id))) &&
    confirmNewSerials(editor),
  buildData: buildPurchaseOrder,
}
