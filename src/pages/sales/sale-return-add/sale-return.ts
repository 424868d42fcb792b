import { readDocument, sourceTypes } from '@/api/documents'
import type {
  DocLine,
  OrderReturn,
  ReturnableLine,
  SaleOrder,
  SaleReturn,
  SaleReturnBody,
  SaleReturnLineBody,
} from '@/api/records'
import { fetchReturnable, fetchSaleOrderList, fetchSaleOrderView, fetchSaleReturnView } from '@/api/sales'
import { saleReturnSave } from '@/api/saves/trade-documents'
import { showToast } from '@/platform/feedback'
import { tidyQty } from '@/utils/numbers'
import { stampSecond } from '@/utils/saves/second'
import { isOwnRow, lineFromItem, type DocumentLine } from '@/pages/documents/editor/document-line'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import { isEditing, type Editor, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { fetchSkus } from '@/pages/documents/editor/lines'
import { countLeft, countParts, countWhole } from '@/pages/documents/editor/prices'
import { staysReturnable, type Traded } from '@/pages/documents/editor/returned-goods'
import { buildLineBody, partyBody } from '@/pages/documents/editor/sale-body'
import { exceedsOrder } from '@/pages/documents/editor/sku-drawer'
import {
  readOwn,
  readSource,
  takeBackOnce,
  takeBooked,
  takeDiscount,
  takeLines,
  takeParty,
  toSavedLine,
} from '@/pages/documents/editor/source'
import { selectStore } from '@/pages/documents/editor/stores'
import { keepShare, normalizeOrderDiscount, refreshTotals } from '@/pages/documents/editor/totals'
import { fetchReturned } from './returned'

const FRESH = { fresh: true }

const loadSource: EditorSetup['loadSource'] = (editor) => {
  const { by, id } = editor.opened
  return by === 'orderId' ? loadReturnableOrder(editor, id) : loadReturn(editor, by === 'copyId')
}

/** Returns name unit and price otherwise than orders do. */
const readItem = (item: Partial<DocLine>): Partial<DocLine> => ({
  ...item,
  price: item.unitPrice ?? item.price,
  unitName: item.goodsUnit ?? item.unitName,
})

async function loadReturn(editor: Editor, asCopy: boolean): Promise<boolean> {
  const { texts } = editor.kind
  const saved = await readOwn<SaleReturn>(editor)
  if (!saved) return false
  if (!asCopy) {
    const { sourceType = 0, sourceId = 0, sourceNo = '', reason: returnReason = '' } = saved
    Object.assign(editor, { sourceType, sourceId, sourceNo, returnReason })
  }
  takeParty(editor, saved)
  takeBooked(editor, saved, {
    date: saved.returnDate,
    paid: saved.refundAmount,
    accountId: saved.refundAccountId,
    accountName: saved.refundAccountName,
  })
  const lines = (saved.items ?? []).filter(isOwnRow).map((item) => toSavedLine(editor, readItem(item)))
  if (!asCopy) editor.bookedLines = lines.map((line) => ({ ...line }))
  if (!takeLines(editor, lines, texts.nothingToEdit)) return true
  // What was taken off an order belongs to its goods: fewer of them bring less of it.
  const { discountAmount = 0 } = saved
  if (saved.sourceType === sourceTypes.order || editor.discountedTotal !== discountAmount) {
    keepShare(editor, editor.goodsTotal, discountAmount)
  }
  return true
}

// --- Against a sale order ---

/** What goes back once: the service books the collecting discount with the first of the live returns. */
async function readDueOnce(order: SaleOrder): Promise<Editor['dueOnce']> {
  const { returnOrders = [], freight, wipeAmount, collectionDiscount = 0 } = order
  const live = returnOrders.filter(({ isVoid }) => !isVoid)
  // Which of them had it is told by the returns themselves.
  const isUnclear = live.length > 0 && live.length < returnOrders.length && !!(freight || wipeAmount)
  const returns = isUnclear ? await Promise.all(returnOrders.map(readReturn)) : returnOrders
  return { ...takeBackOnce(order, returns), collectionDiscount: live.length ? 0 : collectionDiscount }
}

const readReturn = async (back: OrderReturn) =>
  readDocument(await fetchSaleReturnView(back.id, FRESH)) ?? back

async function loadReturnableOrder(editor: Editor, id: number): Promise<boolean> {
  const order = await readSource('原销售单数据加载失败', async () =>
    readDocument(await fetchSaleOrderView(id, FRESH)),
  )
  const left = order && (await readSource('原单可退明细加载失败', () => fetchReturnable(id)))
  const dueOnce = left && (await readSource('原销售单数据加载失败', () => readDueOnce(order)))
  if (!dueOnce) return false
  const { totalAmount = 0, discountAmount = 0, debtAmount = 0 } = order
  const { customerId = order.customerId, customerName = order.customerName, storeId = order.storeId } = left
  Object.assign(editor, {
    dueOnce,
    ...dueOnce,
    sourceType: sourceTypes.order,
    sourceNo: order.orderNo,
    salesmanId: order.salesmanId ?? 0,
    salesmanName: order.salesmanName ?? '',
    remark: order.remark ?? '',
  })
  const party = order.customerType === 1 ? order : { ...order, customerId, customerName }
  takeParty(editor, party, debtAmount <= 0)
  takeDiscount(editor, order)
  // Its goods go back to where they came from, whatever the store has today.
  if (editor.stores.some((store) => store.id === storeId)) selectStore(editor, storeId, false)
  const isParted = left.items?.some(({ availableQuantity }) => !Number.isInteger(availableQuantity))
  if (isParted && !(await readSource('原单可退明细加载失败', () => fetchSkus(editor)))) return false
  const ordered = new Map(order.items?.map((item) => [item.id, item]))
  // Perhaps at another counter, after its page was opened here: its goods are back already.
  const isVoid = order.isVoid === 1
  const items = isVoid ? [] : (left.items ?? [])
  const lines = items.flatMap((item) => toReturnedLine(editor, item, ordered.get(item.orderItemId)))
  takeLines(editor, lines, isVoid ? '该销售单已作废' : '该销售单没有可退的商品')
  keepShare(editor, totalAmount, discountAmount)
  return true
}

const countReturnable = (editor: Editor, item: ReturnableLine): DocumentLine['returnable'] => {
  const { skuId, unitId, goodsUnit: unitName } = item
  return countWhole(editor, { skuId, unitId, unitName }, item.availableQuantity)
}

/**
 * Whole ones of each batch. Where that is too little, as some was weighed, one after the other until it is enough. Some of
 * the goods may have come back as another batch: these still have them.
 */
function takeBatches({ batches = [] }: ReturnableLine, quantity: number, part: number) {
  let missing = 0
  function take(count: (left: number) => number) {
    missing = quantity
    const taken = batches.map((batch) => {
      const held = Math.max(0, Math.min(missing, count(countParts(batch.availableQty, part))))
      missing = tidyQty(missing - held)
      return { ...batch, quantity: held }
    })
    return taken.filter((batch) => batch.quantity > 0)
  }
  const whole = take(Math.floor)
  return missing ? take((left) => left) : whole
}

/** What is left tells neither picture nor how much there was: the order has them. */
function toReturnedLine(editor: Editor, item: ReturnableLine, ordered?: DocLine): DocumentLine[] {
  const { skuId, goodsUnit, unitPrice, orderItemId, availableQuantity } = item
  const { image = '', quantity: sold = 0 } = ordered ?? {}
  const goods = { skuId, unitId: item.unitId, unitName: goodsUnit, price: unitPrice, quantity: sold }
  const { quantity, part, ...unit } = countLeft(editor, goods, availableQuantity)
  if (quantity <= 0) return []
  const batches = takeBatches(item, quantity, part)
  const warehouseId = item.warehouseId || batches.find((batch) => batch.warehouseId > 0)?.warehouseId || 0
  const line = lineFromItem({ ...item, ...unit, image, warehouseId, batches }, quantity, false)
  return [{ ...line, orderItemId, returnable: countReturnable(editor, item) }]
}

/**
 * What goes back once may have gone with another return meanwhile, or more of it was let off as money came in: the user
 * sees the new sum first. What he has typed stays.
 */
async function keepsDueOnce(editor: Editor, order: SaleOrder): Promise<boolean> {
  const before = editor.dueOnce
  const due = await readDueOnce(order)
  editor.dueOnce = due
  const keys = Object.keys(due) as Array<keyof typeof due>
  const changed = keys.filter((key) => due[key] !== before[key] && editor[key] === before[key])
  if (!changed.length) return true
  for (const key of changed) editor[key] = due[key]
  refreshTotals(editor)
  showToast('该单的运费或优惠刚有变动，请核对金额后再保存', { duration: 3000 })
  return false
}

const readTraded = async (order: SaleOrder, editedId = 0): Promise<Traded> => ({
  ordered: order.items,
  back: await fetchReturned(order, editedId),
})

/** A saved return names its order by number alone. */
async function fetchTraded({ opened, sourceNo }: Editor): Promise<Traded> {
  const failed = '原销售单数据加载失败'
  const order = await readSource(failed, async () => {
    const orders = await fetchSaleOrderList({ keyword: sourceNo, page: 1, pageSize: 100 })
    const found = orders?.list.find(({ orderNo }) => orderNo === sourceNo)
    return found ? readDocument(await fetchSaleOrderView(found.id, FRESH)) : null
  })
  if (!order) throw new Error(failed)
  return readTraded(order, opened.id)
}

/** Another counter may have taken goods back or voided the order meanwhile: they would come into stock twice. */
async function checkLeft(editor: Editor): Promise<boolean> {
  const { opened, lines, kind } = editor
  if (isEditing(editor) && editor.sourceType === sourceTypes.order) {
    return staysReturnable(editor, () => fetchTraded(editor))
  }
  if (opened.by !== 'orderId') return true
  try {
    const order = readDocument(await fetchSaleOrderView(opened.id, FRESH))
    if (order?.isVoid === 1) {
      showToast('该销售单已作废，不能退货', { duration: 3000 })
      return false
    }
    if (order && !(await keepsDueOnce(editor, order))) return false
    const left = await fetchReturnable(opened.id)
    for (const line of lines) {
      const item = left?.items.find(({ orderItemId }) => orderItemId === line.orderItemId)
      if (line.returnable) {
        line.returnable = item ? countReturnable(editor, item) : { ...line.returnable, quantity: 0 }
      }
    }
    // A line whose unit was changed may be a new one there, of which nothing has come back.
    if (order && !(await staysReturnable(editor, () => readTraded(order)))) return false
  } catch (error) {
    console.warn(`[${kind.tag} returnable]`, error)
    return false
  }
  const tooMany = lines.find((line) =>
    exceedsOrder(editor, { skuId: line.skuId, line, qty: line.quantity, unit: line }),
  )
  if (!tooMany?.returnable) return true
  const { quantity, unitName } = tooMany.returnable
  showToast(`「${tooMany.name}」最多可退 ${quantity}${unitName}`, { duration: 3000 })
  return false
}

// --- What is saved ---

function buildItem(editor: Editor, line: DocumentLine): SaleReturnLineBody {
  const { batches, ...body } = buildLineBody(editor, line)
  const { warehouseId } = body
  return {
    orderItemId: line.orderItemId,
    ...body,
    ...(batches ? { batches: batches.map((batch) => ({ ...batch, warehouseId })) } : {}),
  }
}

export function buildSaleReturn(editor: Editor): SaleReturnBody {
  const { opened, discountType, sourceType, sourceId, sourceNo } = editor
  const { receiveAccountId, paidDisplay } = editor
  return {
    orderId: opened.by === 'orderId' ? opened.id : 0,
    // The second tells this save from all others.
    returnDate: isEditing(editor) ? editor.bizDate : stampSecond(editor.bizDate),
    // Given with an exchange; shown nowhere here.
    reason: editor.returnReason,
    ...partyBody(editor),
    storeId: editor.storeId,
    salesmanId: editor.salesmanId,
    receiveAccountId,
    discountAmount: editor.discountedTotal,
    refundAccountId: receiveAccountId,
    refundAmount: paidDisplay,
    attachments: editor.attachments.join(','),
    discount: discountType === 1 ? 100 : normalizeOrderDiscount(editor.orderDiscountValue),
    discountType,
    discountMoney: discountType === 1 ? editor.discountMoneyValue : 0,
    freight: editor.freightValue,
    wipeAmount: editor.wipeAmount,
    paidAmount: paidDisplay,
    remark: editor.remark,
    forceNegative: 0,
    items: editor.lines.map((line) => buildItem(editor, line)),
    ...(sourceType > 0 && sourceId > 0 ? { sourceType, sourceId, sourceNo } : {}),
    ...(isEditing(editor) ? { id: opened.id } : {}),
  }
}

export const saleReturnEditor: EditorSetup<SaleReturnBody> = {
  ...editorKinds.saleReturn,
  loadSource,
  fetchOwn: fetchSaleReturnView,
  saveKind: saleReturnSave,
  beforeSend: checkLeft,
  buildData: buildSaleReturn,
}
