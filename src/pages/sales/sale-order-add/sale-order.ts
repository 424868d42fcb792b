import { readDocument } from '@/api/documents'
import type { SaleOrder, SaleOrderBody } from '@/api/records'
import { fetchSaleOrderView, fetchSalePreorderView, fetchSaleQuoteView } from '@/api/sales'
import { saleOrderSave, type SaleOrderData } from '@/api/saves/sale-order'
import { splitPictures } from '@/components/attachment-strip/pictures'
import { roundToCents } from '@/utils/numbers'
import { readForEdit } from '@/utils/saves/saves'
import { stampSecond } from '@/utils/saves/second'
import { allocatedQuantity, isOwnRow, type DocumentLine } from '../document-editor/document-line'
import { editorKinds } from '../document-editor/editor-kinds'
import { isEditing, type Editor, type EditorSetup } from '../document-editor/editor-state'
import { buildLineBody, partyBody } from '../document-editor/sale-body'
import {
  readSource,
  takeDate,
  takeDiscount,
  takeLines,
  takeParty,
  takeSeller,
  takeStore,
  toEditedLine,
  toLine,
} from '../document-editor/source'
import { computeDepositDeduct, normalizeOrderDiscount, refreshTotals } from '../document-editor/totals'
import { followParty, readDelivery, sendDelivery } from './delivery'
import { buildExchange, describeSaved, findExchangeProblem, tellExchangeRefusal } from './exchange'

const FROM_PREORDER = 2
const FROM_QUOTE = 3
const FRESH = { fresh: true }

// --- Documents that it is made from ---

const loadSource: EditorSetup['loadSource'] = (editor) => {
  const { by, id } = editor.opened
  if (by === 'preorderId') return loadPreorder(editor, id)
  if (by === 'quoteId') return loadQuote(editor, id)
  return loadOrder(editor, id, by === 'copyId')
}

async function loadOrder(editor: Editor, id: number, asCopy: boolean): Promise<boolean> {
  const view = readForEdit(saleOrderSave, (orderId) => fetchSaleOrderView(orderId, FRESH))
  const order = await readSource('销售单数据加载失败', async () => readDocument(await view(id)))
  if (!order) return false
  const { paidAmount = 0, receiveAccountId = 0, wipeAmount = 0, freight = 0 } = order
  takeParty(editor, order)
  takeDate(editor, order.bizDate)
  takeDiscount(editor, order)
  takeStore(editor, order.storeId)
  Object.assign(editor, {
    salesmanId: order.salesmanId ?? 0,
    salesmanName: order.salesmanName ?? '',
    remark: order.remark ?? '',
    attachments: splitPictures(order.attachments),
    freightValue: freight,
    wipeAmountValue: wipeAmount,
    paidValue: paidAmount,
    // What is owed on an order stays owed when it is edited.
    paidTyped: !asCopy || paidAmount > 0,
    overpaid: asCopy ? 0 : Math.min(paidAmount, Math.max(0, -(order.debtAmount ?? 0))),
    receiveAccountId,
    accountChosen: receiveAccountId > 0,
    // Nothing was let off on the copy.
    collectionDiscount: asCopy ? 0 : (order.collectionDiscount ?? 0),
    ...readDelivery(order, asCopy),
  })
  if (!asCopy) takeOrigin(editor, order)
  const lines = (order.items ?? []).filter(isOwnRow).map((item) => toEditedLine(editor, item))
  if (!asCopy) editor.bookedLines = lines.map((line) => ({ ...line }))
  takeLines(editor, lines, editor.kind.texts.nothingToEdit)
  return true
}

/** The deposit that the order has used is its own to use again. */
function takeOrigin(editor: Editor, order: SaleOrder) {
  const { sourceType = 0, sourceId = 0, sourceNo = '', depositDeduct = 0 } = order
  Object.assign(editor, { sourceType, sourceId, sourceNo })
  if (sourceType !== FROM_PREORDER || !sourceId) return
  editor.availableDeposit = depositDeduct
  editor.depositDeductValue = depositDeduct
  void loadDeposit(editor, sourceId, depositDeduct)
}

async function loadDeposit(editor: Editor, preorderId: number, used: number) {
  try {
    const preorder = readDocument(await fetchSalePreorderView(preorderId, FRESH))
    if (!preorder) return
    editor.availableDeposit = roundToCents((preorder.depositAvailable ?? 0) + used)
    refreshTotals(editor)
  } catch (error) {
    console.warn('[sale-add edit preorder]', error)
  }
}

/** What was allocated for all of it says nothing about a part. */
function dropForeignAllocation(line: DocumentLine): DocumentLine {
  const allocated = allocatedQuantity(line)
  return allocated === null || allocated === line.quantity ? line : { ...line, snList: [], batches: [] }
}

const worthOf = (rows: ReadonlyArray<{ price: number; quantity: number }>) =>
  rows.reduce((sum, { price, quantity }) => sum + roundToCents(price * quantity), 0)

async function loadPreorder(editor: Editor, id: number): Promise<boolean> {
  const preorder = await readSource('预订单数据加载失败', async () =>
    readDocument(await fetchSalePreorderView(id, FRESH)),
  )
  if (!preorder) return false
  const { itemIds } = editor.opened
  const items = (preorder.items ?? []).filter(isOwnRow)
  const taken = items.flatMap((item) => {
    const left = Math.floor((item.quantity ?? 0) - (item.transferredQuantity ?? 0))
    return left > 0 && (!itemIds.length || itemIds.includes(item.id)) ? [{ ...item, quantity: left }] : []
  })
  const lines = taken.map((item) => ({
    ...dropForeignAllocation(toLine(editor, item, item.quantity)),
    poItemId: item.id,
    poRemain: item.quantity,
  }))
  takeParty(editor, preorder)
  takeDiscount(editor, preorder, worthOf(taken) / (worthOf(items) || 1))
  takeDate(editor, preorder.billDate)
  takeSeller(editor, preorder)
  takeStore(editor, preorder.storeId)
  const { billNo: sourceNo = '', remark = '', depositAvailable = 0 } = preorder
  Object.assign(editor, { sourceType: FROM_PREORDER, sourceId: id, sourceNo, remark })
  editor.transferredBefore = Object.fromEntries(items.map((item) => [item.id, item.transferredQuantity ?? 0]))
  if (!takeLines(editor, lines, '该预订单已全部转销售')) return true
  editor.availableDeposit = depositAvailable
  editor.depositDeductValue = Math.max(0, Math.min(depositAvailable, editor.receivable))
  refreshTotals(editor)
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
  Object.assign(editor, { sourceType: FROM_QUOTE, sourceId: id, sourceNo, remark, freightValue })
  const items = (quote.items ?? []).filter(isOwnRow)
  const lines = items.map((item) => toLine(editor, item, Math.floor(item.quantity ?? 0)))
  takeLines(editor, lines, '该报价单没有可转销售的商品')
  return true
}

// --- What is saved ---

function buildOrder(editor: Editor): SaleOrderBody {
  const { discountType, sourceType, sourceId, sourceNo, returnLines } = editor
  const deduct = computeDepositDeduct(editor)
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
    wipeAmount: Math.max(0, editor.wipeAmountValue),
    paidAmount: returnLines.length ? roundToCents(editor.saleDue - deduct) : editor.paidDisplay,
    remark: editor.remark,
    forceNegative: 0,
    items: editor.lines.map((line) => buildLineBody(editor, line)),
    ...(hasSource ? { sourceType, sourceId, sourceNo } : {}),
    ...(hasSource && sourceType === FROM_PREORDER ? { depositDeduct: deduct } : {}),
    ...(isEditing(editor) ? { id: editor.opened.id } : {}),
  }
}

/** What the preorder has handed over with this order. */
function buildTransfer({ lines, sourceId, transferredBefore }: Editor): SaleOrderData['transfer'] {
  const quantities = new Map<number, number>()
  for (const { poItemId, quantity } of lines) {
    if (poItemId && quantity > 0) quantities.set(poItemId, (quantities.get(poItemId) ?? 0) + quantity)
  }
  const items = [...quantities].map(([itemId, quantity]) => ({ itemId, quantity }))
  return { preorderId: sourceId, items, before: items.map(({ itemId }) => transferredBefore[itemId] ?? 0) }
}

export function buildSaleOrder(editor: Editor): SaleOrderData {
  const hasLines = editor.lines.length > 0
  const isTransfer = hasLines && editor.sourceType === FROM_PREORDER && !isEditing(editor)
  return {
    order: hasLines ? buildOrder(editor) : null,
    ...(editor.returnLines.length ? { exchange: buildExchange(editor) } : {}),
    ...(isTransfer ? { transfer: buildTransfer(editor) } : {}),
  }
}

export const saleOrderEditor: EditorSetup<SaleOrderData> = {
  ...editorKinds.saleOrder,
  loadSource,
  saveKind: saleOrderSave,
  findProblem: findExchangeProblem,
  buildData: buildSaleOrder,
  tellRefusal: tellExchangeRefusal,
  describeSaved,
  afterParty: followParty,
}
