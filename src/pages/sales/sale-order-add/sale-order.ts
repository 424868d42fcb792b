/*
 * Loads and saves a sale order in the shared editor. It can start from a saved order, a copy of
 * one, a quote or a preorder, and the chosen loader fills in party, terms, origin and lines.
 * Before sending, the preorder and the goods already returned are checked; then buildSaleOrder
 * splits the editor into up to three parts: the order itself, a return for goods handed back, and
 * what is taken from the preorder.
 */
import { readDocument, sourceTypes } from '@/api/documents'
import type { SaleOrder, SaleOrderBody } from '@/api/records'
import { fetchSaleOrderView, fetchSalePreorderView, fetchSaleQuoteView } from '@/api/sales'
import { saleOrderSave, type SaleOrderData } from '@/api/saves/sale-order'
import { roundToCents } from '@/utils/numbers'
import { stampSecond } from '@/utils/saves/second'
import { isOwnRow } from '@/pages/documents/editor/document-line'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import { isEditing, type Editor, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { buildTransfer, checkPreorder, loadPreorder, takeOrigin } from '@/pages/documents/editor/preorder'
import { keepsReturned } from '@/pages/documents/editor/returned-goods'
import { buildLineBody, partyBody } from '@/pages/documents/editor/sale-body'
import {
  readOwn,
  readSource,
  takeBooked,
  takeDate,
  takeDiscount,
  takeLines,
  takeParty,
  takeSeller,
  takeStore,
  toSavedLine,
} from '@/pages/documents/editor/source'
import { computeDepositDeduct, normalizeOrderDiscount } from '@/pages/documents/editor/totals'
import { fetchReturned } from '../sale-return-add/returned'
import { followParty, readDelivery, sendDelivery } from './delivery'
import { buildExchange, describeSaved, findExchangeProblem, tellExchangeRefusal } from './exchange'

const FRESH = { fresh: true }

// --- Documents that it is made from ---

const loadSource: EditorSetup['loadSource'] = (editor) => {
  // What is neither a preorder nor a quote is read as an order, and only copyId makes a copy of
  // it.
  const { by, id } = editor.opened
  if (by === 'preorderId') return loadPreorder(editor, fetchSalePreorderView, '该预订单已全部转销售')
  if (by === 'quoteId') return loadQuote(editor, id)
  return loadOrder(editor, by === 'copyId')
}

async function loadOrder(editor: Editor, asCopy: boolean): Promise<boolean> {
  const order = await readOwn<SaleOrder>(editor)
  if (!order) return false
  takeParty(editor, order)
  takeBooked(editor, order, {
    date: order.bizDate,
    paid: order.paidAmount,
    accountId: order.receiveAccountId,
    accountName: order.receiveAccountName,
  })
  // A copy keeps the receiver and the way of delivery but not the parcel's number and company.
  Object.assign(editor, readDelivery(order, asCopy))
  // A copy has no origin, so it claims neither the preorder nor its deposit.
  if (!asCopy) takeOrigin(editor, order, fetchSalePreorderView)
  const lines = (order.items ?? []).filter(isOwnRow).map((item) => toSavedLine(editor, item))
  // Each line is copied, so changing a field in the editor leaves the booked one as it was. The
  // copy is shallow: arrays inside a line, such as serials, are shared and must be replaced rather
  // than changed in place.
  if (!asCopy) editor.bookedLines = lines.map((line) => ({ ...line }))
  takeLines(editor, lines, editor.kind.texts.nothingToEdit)
  return true
}

async function loadQuote(editor: Editor, id: number): Promise<boolean> {
  const quote = await readSource('报价单数据加载失败', async () =>
    readDocument(await fetchSaleQuoteView(id, FRESH)),
  )
  if (!quote) return false
  takeParty(editor, quote)
  takeDiscount(editor, quote)
  takeDate(editor, quote.billDate)
  takeSeller(editor, quote)
  takeStore(editor, quote.storeId)
  const { billNo: sourceNo = '', remark = '', freight: freightValue = 0 } = quote
  // The origin is set before the lines are looked at, and stays even if the quote is void or has
  // none to sell.
  Object.assign(editor, { sourceType: sourceTypes.quote, sourceId: id, sourceNo, remark, freightValue })
  const isVoid = quote.status === 0
  const items = isVoid ? [] : (quote.items ?? []).filter(isOwnRow)
  const lines = items.map((item) => toSavedLine(editor, item))
  takeLines(editor, lines, isVoid ? '该报价单已作废' : '该报价单没有可转销售的商品')
  return true
}

/** It has just been compared with the copy that the editor stands on. */
async function fetchBack(id: number) {
  const order = readDocument(await fetchSaleOrderView(id))
  // An order that can't be read counts as one with nothing returned.
  return order ? fetchReturned(order) : []
}

// --- What is saved ---

function buildOrder(editor: Editor): SaleOrderBody {
  const { discountType, sourceType, sourceId, sourceNo, returnLines } = editor
  // Besides going out as depositDeduct, it lowers what is paid when goods come back: 200 due with
  // 50 of deposit is sent as 150 paid, because the refund is booked on the return. Without return
  // lines the amount box is sent as it stands.
  const deduct = computeDepositDeduct(editor)
  // Both are needed. Otherwise the source fields are left out of the body altogether, not sent as
  // zeros.
  const hasSource = sourceType > 0 && sourceId > 0
  return {
    // The second tells this save from all others.
    bizDate: isEditing(editor) ? editor.bizDate : stampSecond(editor.bizDate),
    ...partyBody(editor),
    storeId: editor.storeId,
    salesmanId: editor.salesmanId,
    receiveAccountId: editor.receiveAccountId,
    ...sendDelivery(editor),
    attachments: editor.attachments.join(','),
    discount: discountType === 1 ? 100 : normalizeOrderDiscount(editor.orderDiscountValue),
    discountType,
    discountMoney: discountType === 1 ? editor.discountMoneyValue : 0,
    freight: editor.freightValue,
    wipeAmount: editor.wipeAmount,
    paidAmount: returnLines.length ? roundToCents(editor.saleDue - deduct) : editor.paidDisplay,
    remark: editor.remark,
    forceNegative: 0,
    items: editor.lines.map((line) => buildLineBody(editor, line)),
    ...(hasSource ? { sourceType, sourceId, sourceNo } : {}),
    ...(hasSource && sourceType === sourceTypes.preorder ? { depositDeduct: deduct } : {}),
    ...(isEditing(editor) ? { id: editor.opened.id } : {}),
  }
}

export function buildSaleOrder(editor: Editor): SaleOrderData {
  const hasLines = editor.lines.length > 0
  // Only a new order takes goods from the preorder; an edited one has done so already. With return
  // lines alone the order is null and the exchange is saved by itself.
  const isTransfer = hasLines && editor.sourceType === sourceTypes.preorder && !isEditing(editor)
  return {
    order: hasLines ? buildOrder(editor) : null,
    ...(editor.returnLines.length ? { exchange: buildExchange(editor) } : {}),
    ...(isTransfer ? { transfer: buildTransfer(editor) } : {}),
  }
}

export const saleOrderEditor: EditorSetup<SaleOrderData> = {
  ...editorKinds.saleOrder,
  loadSource,
  fetchOwn: fetchSaleOrderView,
  saveKind: saleOrderSave,
  findProblem: findExchangeProblem,
  // The checks run in this order, and the second is skipped when the first refuses. The returned
  // goods are passed as a function, so they are fetched only if keepsReturned asks for them.
  beforeSend: async (editor) =>
    (await checkPreorder(editor, fetchSalePreorderView)) &&
    keepsReturned(editor, () => fetchBack(editor.opened.id)),
  buildData: buildSaleOrder,
  tellRefusal: tellExchangeRefusal,
  describeSaved,
  afterParty: followParty,
}
