import { toRaw } from 'vue'
import { fetchSaleOrderPriceSummary } from '@/api/sales'
import { showToast } from '@/platform/feedback'
import { formatNumber, roundToCents } from '@/utils/numbers'
import { computeLineAmount, type DocumentLine } from './document-line'
import { movesStock, type EditorKind } from './editor-kinds'
import {
  allLines,
  hasFixedGoods,
  isEditing,
  isExchange,
  isTrackedLine,
  partyKey,
  type Editor,
} from './editor-state'

/**
 * Nothing or less counts as no discount; more than 100 percent is a surcharge. Goods that a purchase brings may come
 * for nothing, and never cost more.
 */
export function normalizeOrderDiscount(percent: number, kind?: EditorKind): number {
  if (kind?.side === 'purchase' && movesStock(kind)) return Math.min(100, Math.max(0, roundToCents(percent)))
  return percent > 0 ? roundToCents(percent) : 100
}

/** Of so many lines only those that changed are written: whoever shows the others needn't look. */
function sumLines(lines: DocumentLine[], read: (line: DocumentLine) => { quantity: number; amount: number }) {
  let amounts = 0
  let quantities = 0
  for (const [at, line] of toRaw(lines).entries()) {
    const { quantity, amount } = read(toRaw(line))
    if (line.quantity !== quantity || line.amount !== amount) Object.assign(lines[at]!, { quantity, amount })
    amounts += amount
    quantities += quantity
  }
  return { amount: roundToCents(amounts), quantity: quantities }
}

function readSold(editor: Editor) {
  const { enableUnitDiscount } = editor.settings
  const isPurchase = editor.kind.side === 'purchase' && movesStock(editor.kind)
  return (line: DocumentLine) => {
    const { price, discount } = line
    const quantity = line.quantity > 0 ? line.quantity : isTrackedLine(editor, line) ? 0 : 1
    // Purchases are booked batch by batch, each to the cent.
    const booked = isPurchase && line.batches.length ? line.batches : [{ quantity }]
    const amounts = booked.map((part) =>
      computeLineAmount({ price, discount, quantity: part.quantity }, enableUnitDiscount),
    )
    return { quantity, amount: roundToCents(amounts.reduce((sum, amount) => sum + amount, 0)) }
  }
}

const readReturned = ({ price, quantity }: DocumentLine) => ({
  quantity,
  amount: roundToCents(price * quantity),
})

function computeGrossProfit(editor: Editor): number | null {
  let profit = 0
  for (const { amount, costPrice, costWh, warehouseId, quantity } of allLines(toRaw(editor))) {
    if (costPrice === null || costWh !== warehouseId) return null
    profit += amount - costPrice * quantity
  }
  return roundToCents(profit)
}

/** What stays for the orders to come is rounded as they will find it: together they get all of the discount. */
function discountOrdered({ lines }: Editor, { goods, money }: { goods: number; money: number }): number {
  const taken = lines.reduce((sum, { poItems, amount }) => sum + (poItems.length ? amount : 0), 0)
  const left = Math.max(0, roundToCents(goods - taken))
  return roundToCents(roundToCents(money) - roundToCents((money * left) / goods))
}

/** After the order's discount. A percentage reduces what comes back too, money the sold goods alone. */
function discountGoods(editor: Editor, isSettled: boolean) {
  const { goodsTotal, returnTotal, keptShare } = editor
  if (keptShare) {
    const { goods, discounted, before } = keptShare
    // Rounded over all that has gone back so far: several returns come to what one would.
    const shareOf = (part: number) => (goods > 0 ? roundToCents((part * discounted) / goods) : part)
    const sold = roundToCents(shareOf(before + goodsTotal) - shareOf(before))
    editor.discountMoneyValue = Math.max(0, roundToCents(goodsTotal - sold))
    return { sold, returned: returnTotal }
  }
  if (editor.discountType === 1) {
    if (editor.orderedDiscount) editor.discountMoneyValue = discountOrdered(editor, editor.orderedDiscount)
    const money = Math.min(editor.discountMoneyValue, goodsTotal)
    if (isSettled) editor.discountMoneyValue = money
    return { sold: roundToCents(goodsTotal - money), returned: returnTotal }
  }
  const percent = normalizeOrderDiscount(editor.orderDiscountValue, editor.kind)
  if (isSettled) editor.orderDiscountValue = percent
  return {
    sold: roundToCents((goodsTotal * percent) / 100),
    returned: roundToCents((returnTotal * percent) / 100),
  }
}

/** So much was left of the goods, of which those that aren't here went back before; less of them, and the same part is. */
export function keepShare(editor: Editor, goods: number, discounted: number) {
  editor.keptShare = { goods, discounted, before: roundToCents(goods - editor.goodsTotal) }
  refreshTotals(editor)
}

/** The part above the next lower whole yuan. */
const fractionOf = (amount: number) => roundToCents(amount - Math.floor(amount))

/**
 * The totals pass: plain arithmetic over the whole document, run after every change. While a box is typed in, limits
 * apply to what is shown and sent, not to what was entered: on the way to 95 the discount is 9 for a moment.
 */
export function computeOrderTotals(editor: Editor) {
  const isSettled = !editor.editingAmountKey
  const lines = sumLines(editor.lines, readSold(editor))
  const picks = sumLines(editor.pendingPicks, readSold(editor))
  const returns = sumLines(editor.returnLines, readReturned)
  editor.goodsTotal = roundToCents(lines.amount + picks.amount)
  editor.totalQuantity = lines.quantity + picks.quantity
  editor.returnTotal = returns.amount
  editor.returnQuantity = returns.quantity
  if (editor.settings.showGrossProfit) editor.grossProfit = computeGrossProfit(editor)

  const { sold, returned } = discountGoods(editor, isSettled)
  editor.discountedGoods = sold
  editor.discountedTotal = roundToCents(sold - returned)
  const isReturn = editor.kind.role === 'return'
  // What was typed beside the goods waits while there are none; only a quote shows its freight before them.
  const hasGoods = allLines(editor).length > 0
  const isCounted = hasGoods || editor.kind.role === 'quote'
  const { freightValue, collectionDiscount } = isCounted ? editor : { freightValue: 0, collectionDiscount: 0 }
  // Freight is added to an order and taken off a refund.
  const beforeWipe = roundToCents(sold + (isReturn ? -freightValue : freightValue) - collectionDiscount)
  // With an order that is booked its wipe is, too, though its exchange is still to be mended.
  if (editor.wipeOn && !editor.booked.order)
    editor.wipeAmountValue = fractionOf(roundToCents(beforeWipe - returned))
  // No more than the sold goods come to: what comes back for them is refunded in full. Off a return goes all of what was
  // wiped off its order.
  const most = isReturn && hasGoods ? Infinity : Math.max(0, beforeWipe)
  editor.wipeAmount = Math.max(0, Math.min(editor.wipeAmountValue, most))
  editor.saleDue = roundToCents(beforeWipe - editor.wipeAmount)
  const rest = roundToCents(editor.saleDue - returned)
  editor.receivable = isReturn || editor.returnLines.length ? rest : Math.max(0, rest)
  computePaid(editor, isSettled)
}

function computePaid(editor: Editor, isSettled: boolean) {
  if (!movesStock(editor.kind)) {
    // A deposit is no part of the sum and has no limit; of a quote nothing is paid.
    editor.paidDisplay = editor.kind.role === 'quote' ? editor.receivable : Math.max(0, editor.paidValue)
    return
  }
  if (isExchange(editor)) {
    editor.paidDisplay = roundToCents(editor.receivable - computeDepositDeduct(editor))
    return
  }
  const most = roundToCents(computeDueAmount(editor) + editor.overpaid)
  const { settings, isWalkInParty, isPaidBack, paidTyped } = editor
  const follows = isWalkInParty || ((settings.saleFullPayment || isPaidBack) && !paidTyped)
  const paid = follows ? most : Math.max(0, Math.min(editor.paidValue, most))
  editor.paidDisplay = paid
  // What follows the sum is nobody's word: the next customer may pay later. And money that is booked isn't gone while
  // goods are taken off and others put in their place.
  if (isSettled && !follows && !isEditing(editor)) editor.paidValue = paid
}

/** What is refunded at once is still to be told. */
export const isRefundComing = ({ isPaidBack, paidTyped, settings }: Editor): boolean =>
  isPaidBack === null && !paidTyped && !settings.saleFullPayment

/** What there is of a preorder's deposit: it pays for the goods of nobody but who paid it. */
export const usableDeposit = (editor: Editor): number =>
  editor.depositParty === partyKey(editor) ? editor.availableDeposit : 0

/** What of it really comes off. */
export const computeDepositDeduct = (editor: Editor): number =>
  Math.max(0, roundToCents(Math.min(editor.depositDeductValue, usableDeposit(editor), editor.receivable)))

/** What is still to be paid. */
export const computeDueAmount = (editor: Editor): number =>
  Math.max(0, roundToCents(editor.receivable - computeDepositDeduct(editor)))

/** After a change of lines: their costs may be missing. */
export function refreshTotals(editor: Editor) {
  if (editor.settings.showGrossProfit) void loadLineCosts(editor)
  computeOrderTotals(editor)
}

/** One after the other, so that what the user waits for isn't held up behind hundreds. */
async function loadLineCosts(editor: Editor) {
  if (editor.isLoadingCosts) return
  editor.isLoadingCosts = true
  const failed = new Set<DocumentLine>()
  const isMissing = (line: DocumentLine) =>
    (line.skuId > 0 || line.packageId > 0) && line.costWh !== line.warehouseId && !failed.has(line)
  for (let line = allLines(editor).find(isMissing); line; line = allLines(editor).find(isMissing)) {
    if (!(await loadLineCost(editor, line))) failed.add(line)
    if (editor.isClosed) return
  }
  editor.isLoadingCosts = false
}

/** Once for each line and warehouse; after a failure the next change of the lines asks again. */
async function loadLineCost(editor: Editor, line: DocumentLine): Promise<boolean> {
  const { skuId, goodsId, unitId, packageId, warehouseId } = line
  const { customerId } = editor
  try {
    const query = { skuId, goodsId, unitId, warehouseId, customerId, packageId }
    const summary = await fetchSaleOrderPriceSummary(query)
    if (!summary) return false
    if (line.unitId !== unitId || line.warehouseId !== warehouseId) return true
    line.costWh = warehouseId
    line.costPrice = summary.costPrice ?? 0
    computeOrderTotals(editor)
    return true
  } catch (error) {
    console.warn(`[${editor.kind.tag} row cost]`, error)
    return false
  }
}

// --- The amount boxes ---

export function switchDiscountType(editor: Editor, type: number) {
  const { goodsTotal, discountedGoods } = editor
  editor.discountType = type
  editor.orderedDiscount = null
  discountTo(editor, goodsTotal, discountedGoods)
  computeOrderTotals(editor)
}

function discountTo(editor: Editor, from: number, to: number) {
  if (editor.discountType === 1) {
    editor.discountMoneyValue = roundToCents(Math.min(from, Math.max(0, from - to)))
  } else {
    editor.orderDiscountValue = from > 0 ? normalizeOrderDiscount((to / from) * 100, editor.kind) : 100
  }
}

export function typeDiscount(
  editor: Editor,
  key: 'orderDiscountValue' | 'discountMoneyValue',
  value: number,
) {
  editor[key] = value
  editor.keptShare = editor.orderedDiscount = null
  computeOrderTotals(editor)
}

export function typeFreight(editor: Editor, freight: number) {
  editor.freightValue = freight
  computeOrderTotals(editor)
}

/** The discount follows from the total that is typed. */
export function applyDiscountedTotal(editor: Editor, total: number) {
  if (editor.goodsTotal <= 0) return
  const { kind, sourceId, goodsTotal: goods } = editor
  const discounted = roundToCents(total)
  // A supplier may refund more than an order's goods cost: no discount of a purchase tells that.
  const isMore = kind.side === 'purchase' && kind.role === 'return' && sourceId > 0 && discounted > goods
  editor.typedTotal = discounted
  editor.keptShare = isMore ? { goods, discounted, before: 0 } : null
  editor.orderedDiscount = null
  discountTo(editor, goods, total)
  computeOrderTotals(editor)
}

export function enterAmountBox(editor: Editor, key: string) {
  editor.editingAmountKey = key
  const { discountType, orderDiscountValue, discountMoneyValue, keptShare, orderedDiscount } = editor
  const { paidValue, paidTyped, overpaid } = editor
  editor.beforeTyping = {
    ...{ discountType, orderDiscountValue, discountMoneyValue, keptShare, orderedDiscount },
    ...{ paidValue, paidTyped, overpaid },
  }
}

/** The typing was deleted. */
export function undoAmount(editor: Editor) {
  Object.assign(editor, editor.beforeTyping, { typedTotal: null })
  computeOrderTotals(editor)
}

/** What was typed is complete: limits become final. Also asked for by a save, which may come before the box is left. */
export function leaveAmountBox(editor: Editor) {
  const { typedTotal, goodsTotal, discountedGoods } = editor
  editor.editingAmountKey = ''
  editor.typedTotal = null
  // No percentage of two decimals gives this very total: money does. 0 percent is no discount, though what an order's
  // goods are refunded with may be nothing.
  const isMeant = typedTotal !== null && (typedTotal > 0 || hasFixedGoods(editor))
  if (isMeant && typedTotal < goodsTotal && typedTotal !== discountedGoods) {
    editor.discountType = 1
    discountTo(editor, goodsTotal, typedTotal)
  }
  computeOrderTotals(editor)
}

export const isWiped = ({ wipeOn, wipeAmountValue }: Editor): boolean => wipeOn || wipeAmountValue > 0

export function toggleWipeZero(editor: Editor) {
  editor.wipeOn = !isWiped(editor)
  editor.wipeAmountValue = 0
  computeOrderTotals(editor)
  const { wipeOn, wipeAmount } = editor
  if (!wipeOn) return showToast('已取消抹零')
  showToast(wipeAmount > 0 ? `已抹零 ¥ ${formatNumber(wipeAmount, 2)}` : '金额已是整数，抹零 0.00')
}

export function typePaid(editor: Editor, paid: number) {
  editor.paidValue = paid
  editor.paidTyped = true
  editor.overpaid = 0
  computeOrderTotals(editor)
}

export const fillPaidInFull = (editor: Editor) => typePaid(editor, computeDueAmount(editor))

export function typeDepositDeduct(editor: Editor, deduct: number) {
  const available = usableDeposit(editor)
  const most = Math.max(0, Math.min(available, editor.receivable))
  editor.depositDeductValue = Math.min(deduct, most)
  if (deduct > most) showToast(`本次抵扣不能超过可用订金 ¥ ${formatNumber(available, 2)}`)
  computeOrderTotals(editor)
}
