import type { SaleLineBody, SaleOrderBody, SaleReturnBody, TransferItem } from '@/api/records'
import { readDocument } from '@/api/documents'
import { fetchSaleOrderView, fetchSalePreorderView, fetchSaleQuoteView } from '@/api/sales'
import type { SaleOrderData } from '@/api/saves/sale-order'
import { showToast } from '@/platform/feedback'
import { dayStartSeconds } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'
import { stampSecond } from '@/utils/saves/second'
import { discountedPrice, normalizeLineDiscount, toRequestBatches, type DocumentLine } from './document-line'
import type { Delivery } from './delivery'
import { isExchange, isOn, type Editor } from './editor-state'
import {
  loadNamed,
  splitPaths,
  takeDate,
  takeDiscount,
  takeLines,
  takeParty,
  takeSalesman,
  toLines,
} from './source'
import {
  computeDepositDeduct,
  discountReturns,
  normalizeOrderDiscount,
  refreshTotals,
  usedDiscountMoney,
} from './totals'

/** What the sale order takes from its source beside the common parts. */
export interface SaleSource {
  preorderId: number
  /** Ids of the preorder's lines to take, joined by ","; empty for all. */
  preorderItemIds: string
  quoteId: number
  /** The preorder's lines as they were read: how much of each had been taken into orders. */
  transferred: Map<number, number>
}

const FRESH = { fresh: true }

export function loadSaleOrder(editor: Editor, delivery: Delivery, id: number, asCopy: boolean) {
  return loadNamed(editor, '销售单', async () => {
    const order = readDocument(await fetchSaleOrderView(id, FRESH))
    if (!order) return false
    takeParty(editor, order)
    Object.assign(editor, { salesmanId: order.salesmanId ?? 0, salesmanName: order.salesmanName ?? '' })
    takeDate(editor, order.bizDate)
    takeDiscount(editor, order)
    Object.assign(editor, {
      remark: order.remark ?? '',
      freight: order.freight ?? 0,
      wipeAmount: order.wipeAmount ?? 0,
      // None is booked for a copy.
      collectionDiscount: asCopy ? 0 : (order.collectionDiscount ?? 0),
      paidInput: order.paidAmount ?? 0,
      paidTyped: asCopy ? (order.paidAmount ?? 0) > 0 : true,
      attachments: splitPaths(order.attachments),
      accountId: order.receiveAccountId ?? 0,
      accountChosen: (order.receiveAccountId ?? 0) > 0,
    })
    delivery.take(order, asCopy)
    if (!asCopy) {
      const { sourceType = 0, sourceId = 0, sourceNo = '', depositDeduct = 0 } = order
      Object.assign(editor, {
        sourceType,
        sourceId,
        sourceNo,
        depositDeduct,
        availableDeposit: depositDeduct,
      })
      if (sourceType === 2 && sourceId > 0) void loadDeposit(editor, sourceId)
    }
    const lines = toLines(editor, order.items)
    for (const line of lines) line.quantity ||= 1
    if (!lines.length) showToast('该销售单没有可编辑的商品')
    await takeLines(editor, lines, order.storeId)
    return true
  })
}

/** What this order has used of the deposit is its own to use again. */
async function loadDeposit(editor: Editor, preorderId: number) {
  try {
    const preorder = readDocument(await fetchSalePreorderView(preorderId, FRESH))
    if (preorder)
      editor.availableDeposit = roundToCents((preorder.depositAvailable ?? 0) + editor.depositDeduct)
    refreshTotals(editor)
  } catch (error) {
    console.warn('[sale-add edit preorder]', error)
  }
}

export function loadPreorder(editor: Editor, source: SaleSource) {
  return loadNamed(editor, '预订单', async () => {
    const preorder = readDocument(await fetchSalePreorderView(source.preorderId, FRESH))
    if (!preorder) return false
    takeParty(editor, preorder)
    takeDate(editor, preorder.billDate)
    takeSalesman(editor, preorder.saleUserId, preorder.saleUserName)
    const { billNo = '', remark = '', depositAvailable = 0 } = preorder
    Object.assign(editor, { sourceType: 2, sourceId: source.preorderId, sourceNo: billNo, remark })

    const picked = new Set(splitPaths(source.preorderItemIds).map(Number))
    const lines = toLines(
      editor,
      (preorder.items ?? []).map((item) => ({
        ...item,
        quantity: Math.floor((item.quantity ?? 0) - (item.transferredQuantity ?? 0)),
      })),
    )
    const items = (preorder.items ?? []).filter(({ rowType }) => rowType !== 2)
    const taken: DocumentLine[] = []
    for (const [at, item] of items.entries()) {
      const line = lines[at]!
      if (line.quantity <= 0 || (picked.size && !picked.has(item.id))) continue
      Object.assign(line, { poItemId: item.id, poRemain: line.quantity })
      source.transferred.set(item.id, item.transferredQuantity ?? 0)
      taken.push(line)
    }
    const worth = (rows: Array<{ price: number; quantity: number }>) =>
      rows.reduce((sum, { price, quantity }) => sum + (price ?? 0) * (quantity ?? 0), 0)
    const all = worth(items)
    const part =
      all > 0
        ? worth(
            taken.map(({ price, discount, quantity }) => ({
              price: discountedPrice(price, discount),
              quantity,
            })),
          ) / all
        : 1
    takeDiscount(editor, preorder, Math.min(1, part))
    if (!taken.length) showToast('该预订单已全部转销售')
    editor.availableDeposit = depositAvailable
    await takeLines(editor, taken, preorder.storeId)
    editor.depositDeduct = Math.min(depositAvailable, editor.receivable)
    refreshTotals(editor)
    return true
  })
}

export function loadQuote(editor: Editor, quoteId: number) {
  return loadNamed(editor, '报价单', async () => {
    const quote = readDocument(await fetchSaleQuoteView(quoteId, FRESH))
    if (!quote) return false
    takeParty(editor, quote)
    takeDiscount(editor, quote)
    takeDate(editor, quote.billDate)
    takeSalesman(editor, quote.saleUserId, quote.saleUserName)
    const { billNo = '', remark = '', freight = 0 } = quote
    Object.assign(editor, { sourceType: 3, sourceId: quoteId, sourceNo: billNo, remark, freight })
    const lines = toLines(editor, quote.items)
    if (!lines.length) showToast('该报价单没有可转销售的商品')
    await takeLines(editor, lines, quote.storeId)
    return true
  })
}

// --- What is saved ---

const toItem = (editor: Editor, line: DocumentLine): SaleLineBody => {
  const discount = isOn(editor.settings.enableUnitDiscount) ? normalizeLineDiscount(line.discount) : 100
  return {
    goodsId: line.goodsId,
    skuId: line.skuId,
    goodsName: line.name,
    goodsSpec: line.specText,
    unitId: line.unitId,
    unitName: line.unitName,
    warehouseId: line.warehouseId || editor.warehouseId,
    quantity: line.quantity,
    price: discountedPrice(line.price, discount),
    discount,
    packageId: line.packageId,
    rowType: line.packageId > 0 ? 1 : 0,
    remark: line.remark,
    image: line.image,
    ...(line.snList.length ? { snList: [...line.snList] } : {}),
    ...(line.batches.length ? { batches: toRequestBatches(line.batches) } : {}),
  }
}

const partyIds = ({ partyKind, partyId }: Editor) => ({
  customerId: partyKind === 'customer' ? partyId : 0,
  supplierId: partyKind === 'supplier' ? partyId : 0,
  customerType: partyKind === 'supplier' ? 1 : 0,
})

function buildOrder(editor: Editor, delivery: Delivery): SaleOrderBody {
  const { sourceType, sourceId, sourceNo, discountType } = editor
  const hasSource = sourceType > 0 && sourceId > 0
  return {
    bizDate: stampSecond(dayStartSeconds(editor.bizDate)),
    ...partyIds(editor),
    storeId: editor.storeId,
    salesmanId: editor.salesmanId,
    receiveAccountId: editor.accountId,
    ...delivery.body(),
    attachments: editor.attachments.join(','),
    discount: discountType === 0 ? normalizeOrderDiscount(editor.kind, editor.orderDiscount) : 100,
    discountType,
    discountMoney: discountType === 1 ? usedDiscountMoney(editor) : 0,
    freight: editor.freight,
    wipeAmount: Math.max(0, editor.wipeAmount),
    paidAmount: isExchange(editor)
      ? roundToCents(editor.saleDue - computeDepositDeduct(editor))
      : editor.paid,
    remark: editor.remark,
    forceNegative: 0,
    items: editor.lines.map((line) => toItem(editor, line)),
    ...(hasSource ? { sourceType, sourceId, sourceNo } : {}),
    ...(hasSource && sourceType === 2 ? { depositDeduct: computeDepositDeduct(editor) } : {}),
    ...(editor.editId ? { id: editor.editId } : {}),
  }
}

/** The goods that come back beside those sold, as a return of their own. */
function buildExchange(editor: Editor): SaleReturnBody {
  const amount = discountReturns(editor)
  return {
    ...partyIds(editor),
    customerName: editor.partyName,
    storeId: editor.storeId,
    salesmanId: editor.salesmanId,
    returnDate: stampSecond(dayStartSeconds(editor.bizDate)),
    reason: editor.returnReason,
    remark: '',
    discountType: 0,
    discount: editor.discountType === 0 ? normalizeOrderDiscount(editor.kind, editor.orderDiscount) : 100,
    discountMoney: 0,
    discountAmount: amount,
    freight: 0,
    wipeAmount: 0,
    refundAmount: amount,
    refundAccountId: editor.refundAccountId || editor.accountId,
    items: editor.returnLines.map((line) => ({ ...toItem(editor, line), price: line.price, discount: 100 })),
  }
}

/** What the order takes over from its preorder, line by line. */
function buildTransfer(
  { lines }: Editor,
  { preorderId, transferred }: SaleSource,
): SaleOrderData['transfer'] {
  const sums = new Map<number, number>()
  for (const { poItemId, quantity } of lines)
    if (poItemId && quantity > 0) sums.set(poItemId, (sums.get(poItemId) ?? 0) + quantity)
  const items: TransferItem[] = [...sums].map(([itemId, quantity]) => ({ itemId, quantity }))
  return { preorderId, items, before: items.map(({ itemId }) => transferred.get(itemId) ?? 0) }
}

export function buildSaleOrder(editor: Editor, delivery: Delivery, source: SaleSource): SaleOrderData {
  const { lines, returnLines, editId } = editor
  return {
    order: lines.length ? buildOrder(editor, delivery) : null,
    ...(returnLines.length ? { exchange: buildExchange(editor) } : {}),
    ...(source.preorderId && lines.length && !editId ? { transfer: buildTransfer(editor, source) } : {}),
  }
}

/** What keeps goods from coming back on a sale order; empty when nothing does. */
export function findReturnProblem(editor: Editor): string {
  const { returnLines, editId, refundAccountId, accountId } = editor
  if (!returnLines.length) return ''
  if (editId) return '编辑单据暂不支持同时保存退货商品'
  if (!refundAccountId && !accountId) return '请选择退款账户'
  for (const { warehouseId, quantity } of returnLines) {
    if (!warehouseId) return '退货商品请选择入库仓库'
    if (quantity <= 0) return '退货商品请先分配批次/序列号'
  }
  return ''
}
