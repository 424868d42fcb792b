import { fetchSaleOrderPriceSummary } from '@/api/sales'
import { showToast } from '@/platform/feedback'
import { roundToCents } from '@/utils/numbers'
import { computeLineAmount, isTrackedLine, type DocumentLine } from './document-line'
import type { EditorKind } from './editor-kinds'
import { allLines, isExchange, isOn, type Editor } from './editor-state'

/** Sales may go above 100 %, purchases may not; nothing is no discount in the one, all of it in the other. */
export function normalizeOrderDiscount({ side, role }: EditorKind, percent: number): number {
  if (side === 'purchase' && role !== 'preorder') return Math.min(100, Math.max(0, roundToCents(percent)))
  return percent > 0 ? roundToCents(percent) : 100
}

const hasWipe = ({ kind }: Editor) => kind.role === 'order' || kind.role === 'return'

/** Written only when it changed: just the rows that did are drawn again. */
function write<Key extends 'quantity' | 'amount'>(line: DocumentLine, key: Key, value: number) {
  if (line[key] !== value) line[key] = value
}

/** Adds the document up. Plain arithmetic: every change of lines, party or amounts ends with it. */
export function computeOrderTotals(editor: Editor) {
  const { kind, settings } = editor
  const hasDiscount = isOn(settings.enableUnitDiscount)
  const showsProfit = isOn(settings.showGrossProfit)
  let goods = 0
  let quantity = 0
  let profit = 0
  let isWaiting = false
  for (const line of allLines(editor)) {
    const least = isTrackedLine(kind, line) ? 0 : 1
    write(line, 'quantity', Math.max(least, Math.floor(line.quantity) || 0))
    write(line, 'amount', computeLineAmount(kind, line, hasDiscount))
    goods += line.amount
    quantity += line.quantity
    if (!showsProfit) continue
    if (line.costPrice === null && line.costLoading) isWaiting = true
    profit += line.amount - (line.costPrice ?? 0) * line.quantity
  }
  editor.goodsTotal = roundToCents(goods)
  editor.totalQuantity = quantity
  editor.refreshTick++
  editor.grossProfit = isWaiting ? null : roundToCents(profit)

  let returned = 0
  let returnQuantity = 0
  for (const line of editor.returnLines) {
    write(line, 'amount', roundToCents(line.price * line.quantity))
    returned += line.amount
    returnQuantity += line.quantity
  }
  editor.returnTotal = roundToCents(returned)
  editor.returnQuantity = returnQuantity

  const discounted = discountGoods(editor, editor.goodsTotal)
  editor.discountedTotal = roundToCents(discounted - discountReturns(editor))

  const sign = kind.role === 'return' ? -1 : 1
  const charged = hasWipe(editor) || kind.role === 'quote' ? sign * editor.freight : 0
  const before = roundToCents(editor.discountedTotal + charged - editor.collectionDiscount)
  if (editor.wipeOn) editor.wipeAmount = roundToCents(before - Math.floor(before))
  const wipe = hasWipe(editor) && editor.wipeAmount > 0 ? editor.wipeAmount : 0
  const total = roundToCents(before - wipe)
  // Goods that come back may cost more than those sold, and a return less than was taken off.
  const mayBeNegative = editor.returnLines.length > 0 || kind.role === 'return'
  editor.receivable = mayBeNegative ? total : Math.max(0, total)
  editor.saleDue = roundToCents(discounted + charged - editor.collectionDiscount - wipe)
  editor.due = Math.max(0, roundToCents(editor.receivable - computeDepositDeduct(editor)))
  editor.paid = isExchange(editor) ? total : computePaid(editor)
}

function discountGoods(editor: Editor, goods: number): number {
  if (editor.orderShare !== null) return roundToCents(goods * editor.orderShare)
  if (editor.discountType === 1) return roundToCents(goods - usedDiscountMoney(editor))
  return roundToCents((goods * normalizeOrderDiscount(editor.kind, editor.orderDiscount)) / 100)
}

/** A percentage holds for goods that come back too, money doesn't. */
export function discountReturns(editor: Editor): number {
  const percent = editor.discountType === 0 ? normalizeOrderDiscount(editor.kind, editor.orderDiscount) : 100
  return roundToCents((editor.returnTotal * percent) / 100)
}

/** No more than the goods cost. */
export const usedDiscountMoney = ({ discountMoney, goodsTotal }: Editor): number =>
  roundToCents(Math.min(goodsTotal, Math.max(0, discountMoney)))

export function computeDepositDeduct({ availableDeposit, depositDeduct, receivable }: Editor): number {
  return roundToCents(Math.max(0, Math.min(depositDeduct, availableDeposit, receivable)))
}

function computePaid(editor: Editor): number {
  const { kind, settings, due } = editor
  const fullPayment = kind.side === 'sale' ? settings.saleFullPayment : settings.purchaseFullPayment
  const followsDue = editor.isWalkIn || (isOn(fullPayment) && !editor.paidTyped)
  return followsDue ? due : roundToCents(Math.max(0, Math.min(editor.paidInput, due)))
}

// --- Costs ---

/** Asked for once for each line and warehouse. */
export async function loadLineCost(editor: Editor, line: DocumentLine) {
  const { skuId, packageId, goodsId, unitId, warehouseId } = line
  if (!isOn(editor.settings.showGrossProfit) || (!skuId && !packageId) || line.costLoading) return
  if (line.costPrice !== null && line.costWarehouseId === warehouseId) return
  line.costLoading = true
  try {
    const customerId = editor.partyKind === 'customer' ? editor.partyId : 0
    const reply = await fetchSaleOrderPriceSummary({
      skuId,
      goodsId,
      unitId,
      warehouseId,
      customerId,
      packageId,
    })
    if (reply) {
      line.costPrice = reply.costPrice ?? 0
      line.costWarehouseId = warehouseId
    }
  } catch (error) {
    console.warn(`[${editor.kind.tag} row cost]`, error)
  }
  line.costLoading = false
  computeOrderTotals(editor)
}

/** After every change of lines, party, discount or freight. */
export function refreshTotals(editor: Editor) {
  if (isOn(editor.settings.showGrossProfit)) {
    for (const line of allLines(editor))
      if (line.costPrice === null || line.costWarehouseId !== line.warehouseId)
        void loadLineCost(editor, line)
  }
  computeOrderTotals(editor)
}

// --- What is typed into the amounts ---

type Typed = 'orderDiscount' | 'discountMoney' | 'freight' | 'depositDeduct'

export function typeAmount(editor: Editor, key: Typed, value: number | null) {
  editor[key] = value ?? 0
  if (key === 'orderDiscount' || key === 'discountMoney') editor.orderShare = null
  computeOrderTotals(editor)
}

export function typePaid(editor: Editor, value: number | null) {
  editor.paidTyped = true
  editor.paidInput = value ?? 0
  computeOrderTotals(editor)
}

/** The other way to say the same discount: the discounted total stays. */
export function switchDiscountType(editor: Editor, type: number) {
  // Goods that come back have a price of their own.
  const sold = roundToCents(editor.discountedTotal + discountReturns(editor))
  editor.discountType = type
  applyDiscount(editor, sold)
}

/** A typed total is worked back into the discount. */
export function applyDiscountedTotal(editor: Editor, total: number | null) {
  applyDiscount(editor, total ?? 0)
}

function applyDiscount(editor: Editor, total: number) {
  const { goodsTotal } = editor
  if (goodsTotal <= 0) return
  editor.orderShare = null
  if (editor.discountType === 1)
    editor.discountMoney = roundToCents(Math.min(goodsTotal, Math.max(0, goodsTotal - total)))
  else
    editor.orderDiscount = total > 0 ? normalizeOrderDiscount(editor.kind, (total / goodsTotal) * 100) : 100
  computeOrderTotals(editor)
}

/**
 * On leaving the box: where no percentage of two decimals gives the typed total to the cent, the discount becomes
 * money.
 */
export function settleDiscountedTotal(editor: Editor, total: number) {
  if (editor.discountType === 1 || total <= 0 || total > editor.goodsTotal) return
  if (editor.discountedTotal === roundToCents(total)) return
  editor.discountType = 1
  applyDiscount(editor, total)
}

export function toggleWipeZero(editor: Editor) {
  if (editor.wipeOn) {
    clearWipeZero(editor)
    return showToast('已取消抹零')
  }
  editor.wipeOn = true
  computeOrderTotals(editor)
  const { wipeAmount } = editor
  showToast(wipeAmount > 0 ? `已抹零 ¥ ${wipeAmount.toFixed(2)}` : '金额已是整数，抹零 0.00')
}

export function clearWipeZero(editor: Editor) {
  editor.wipeOn = false
  editor.wipeAmount = 0
  computeOrderTotals(editor)
}

export function fillPaidInFull(editor: Editor) {
  if (!editor.isWalkIn && !isExchange(editor)) typePaid(editor, editor.due)
}

/** On leaving the box: what can't be taken off is told, and comes down to what can. */
export function clampDepositDeduct(editor: Editor) {
  const used = computeDepositDeduct(editor)
  if (editor.depositDeduct <= used) return
  showToast(`本次抵扣不能超过可用订金 ¥ ${editor.availableDeposit.toFixed(2)}`)
  typeAmount(editor, 'depositDeduct', used)
}
