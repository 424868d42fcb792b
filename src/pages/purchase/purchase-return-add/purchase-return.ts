import { readDocument, sourceTypes } from '@/api/documents'
import { fetchPurchaseReturnView, fetchPurchaseView, fetchReturnsOf } from '@/api/purchase'
import type { PurchaseOrder, PurchaseReturn, PurchaseReturnBody } from '@/api/records'
import { describeDocument } from '@/api/saves/recognise'
import { purchaseReturnSave } from '@/api/saves/trade-documents'
import { isOwnRow, joinBatchRows } from '@/pages/documents/editor/document-line'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import { isEditing, type Editor, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { fetchSkus } from '@/pages/documents/editor/lines'
import { countLeft, findPoolSkuUnit } from '@/pages/documents/editor/prices'
import {
  buildPurchase,
  findPurchaseProblem,
  takePurchase,
  takePurchaseLines,
} from '@/pages/documents/editor/purchase'
import { staysReturnable, type Traded } from '@/pages/documents/editor/returned-goods'
import {
  readOwn,
  readSource,
  takeBackOnce,
  takeDiscount,
  takeLines,
  takeParty,
  takeSeller,
  takeStore,
  toSavedLine,
} from '@/pages/documents/editor/source'
import { keepShare } from '@/pages/documents/editor/totals'
import { showToast } from '@/platform/feedback'
import { fetchReturned, subtractReturned } from './returned'

const FRESH = { fresh: true }

const loadSource: EditorSetup['loadSource'] = (editor) => {
  const { by, id } = editor.opened
  return by === 'orderId' ? loadOrder(editor, id) : loadReturn(editor, by === 'copyId')
}

async function loadReturn(editor: Editor, asCopy: boolean): Promise<boolean> {
  const saved = await readOwn<PurchaseReturn>(editor)
  if (!saved) return false
  const { sourceOrderId = 0, sourceOrderNo = '', discountAmount = 0, items } = saved
  takePurchase(editor, saved)
  if (!asCopy && sourceOrderId) linkOrder(editor, sourceOrderId, sourceOrderNo)
  if (!takePurchaseLines(editor, items, asCopy)) return true
  // What was taken off an order belongs to its goods: fewer of them bring less of it.
  if (!asCopy && (sourceOrderId || editor.discountedTotal !== discountAmount)) {
    keepShare(editor, editor.goodsTotal, discountAmount)
  }
  return true
}

const linkOrder = (editor: Editor, sourceId: number, sourceNo: string) =>
  Object.assign(editor, { sourceType: sourceTypes.order, sourceId, sourceNo })

const isLive = ({ isVoid }: PurchaseReturn) => !isVoid

/** The goods and money of an order, and what has gone back of them. */
const describeOrder = (order: PurchaseOrder, returns: readonly PurchaseReturn[]) => {
  const { items, totalAmount, discountAmount, freight, wipeAmount } = order
  const back = returns.filter(isLive).map(({ id, discountAmount: refunded }) => [id, refunded])
  return describeDocument({ items, totalAmount, discountAmount, freight, wipeAmount, back })
}

/** What is left of an order can go back, with its share of what was paid for it. */
async function loadOrder(editor: Editor, id: number): Promise<boolean> {
  const failed = '原进货单数据加载失败'
  const order = await readSource(failed, async () => readDocument(await fetchPurchaseView(id, FRESH)))
  const returns = order && (await readSource(failed, () => fetchReturnsOf(order)))
  const returned = returns && (await readSource(failed, () => fetchReturned(returns)))
  if (!returned) return false
  // Other units than the order's have to be compared.
  if (returned.length && !(await readSource(failed, () => fetchSkus(editor)))) return false
  const { totalAmount = 0, discountAmount = 0, remark = '', orderNo } = order
  takeParty(editor, order)
  takeSeller(editor, order)
  takeDiscount(editor, order)
  takeStore(editor, order.storeId)
  linkOrder(editor, id, orderNo)
  Object.assign(editor, {
    sourceReadAs: describeOrder(order, returns),
    remark,
    ...takeBackOnce(order, returns),
    pendingWarehouseFix: true,
  })
  const rateOf = (skuId: number, unitId: number) => findPoolSkuUnit(editor, skuId, unitId)?.rate ?? 1
  // Perhaps at another counter, after its page was opened here: its goods are out already.
  const isVoid = order.isVoid === 1
  const items = isVoid ? [] : (order.items ?? []).filter(isOwnRow)
  const left = subtractReturned(items, returned, rateOf, (row, quantity) => countLeft(editor, row, quantity))
  const lines = joinBatchRows(left.map((item) => toSavedLine(editor, item)))
  takeLines(editor, lines, isVoid ? '该进货单已作废' : '该进货单没有可退货的商品')
  keepShare(editor, totalAmount, discountAmount)
  return true
}

const readTraded = async (
  order: PurchaseOrder,
  returns: PurchaseReturn[],
  editedId = 0,
): Promise<Traded> => ({
  ordered: order.items,
  back: await fetchReturned(returns, editedId),
})

async function fetchTraded(orderId: number, editedId: number): Promise<Traded> {
  const order = await readSource('原进货单数据加载失败', async () =>
    readDocument(await fetchPurchaseView(orderId, FRESH)),
  )
  if (!order) throw new Error('no order')
  return readTraded(order, await fetchReturnsOf(order), editedId)
}

/** Another counter may have sent goods back, changed or voided the order meanwhile: they would be refunded twice. */
async function checkOrder(editor: Editor): Promise<boolean> {
  const { kind, opened, sourceId, sourceReadAs } = editor
  if (isEditing(editor) && sourceId) return staysReturnable(editor, () => fetchTraded(sourceId, opened.id))
  if (opened.by !== 'orderId') return true
  try {
    const order = readDocument(await fetchPurchaseView(opened.id, FRESH))
    if (order?.isVoid === 1) {
      showToast('该进货单已作废，不能退货', { duration: 3000 })
      return false
    }
    const returns = order && (await fetchReturnsOf(order))
    if (returns && describeOrder(order, returns) === sourceReadAs) {
      return await staysReturnable(editor, () => readTraded(order, returns))
    }
    showToast('该进货单已有变动，请返回后重新退货', { duration: 3000 })
  } catch (error) {
    console.warn(`[${kind.tag} returns]`, error)
  }
  return false
}

// --- What is saved ---

export const buildPurchaseReturn = (editor: Editor): PurchaseReturnBody => ({
  ...buildPurchase(editor),
  sourceOrderId: editor.sourceId,
  paidRefund: editor.paidDisplay,
})

export const purchaseReturnEditor: EditorSetup<PurchaseReturnBody> = {
  ...editorKinds.purchaseReturn,
  loadSource,
  fetchOwn: fetchPurchaseReturnView,
  saveKind: purchaseReturnSave,
  findLineProblem: (line) => findPurchaseProblem(line, '出库'),
  beforeSend: checkOrder,
  buildData: buildPurchaseReturn,
}
