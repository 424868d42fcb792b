/*
 * Turns a purchase order into what the shared detail page shows, and states the terms on which it
 * is voided and paid. purchaseOrderDetail ties loading, display and the refusal of voiding
 * together, while paying carries the texts and the lookup of returns for payments. Both ask the
 * service for the order's returns, one to refuse voiding, the other to sum them up.
 */
import { fetchPurchaseView, fetchReturnsOf } from '@/api/purchase'
import type { PurchaseOrder } from '@/api/records'
import { showBooked, sumUnrefunded, tellPreorderKept } from '@/pages/documents/detail/booked'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import { discountRow, type ShownDocument } from '@/pages/documents/detail/shown'
import { formatDottedDate } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'
import { NO_SUPPLIER, payState } from '../parts/rows'

/** What doesn't depend on other documents. */
export const isVoidable = ({ isVoid, paidAmount = 0 }: Partial<PurchaseOrder>): boolean =>
  isVoid !== 1 && paidAmount <= 0

/**
 * Gives the reason against voiding, or an empty text when there is none. The void check must come
 * first: isVoidable is false for void orders too, so they would otherwise be reported as paid.
 * Returns are fetched only when the order itself raises no objection, and a single one that isn't
 * void is enough to refuse.
 */
async function refuseVoid(order: PurchaseOrder): Promise<string> {
  if (order.isVoid === 1) return '单据已作废'
  if (!isVoidable(order)) return '已付款的进货单不能作废'
  // The goods would leave the stock twice.
  return (await fetchReturnsOf(order)).some((back) => !back.isVoid) ? '已有退货的进货单不能作废' : ''
}

export function showOrder(
  order: Partial<PurchaseOrder>,
  warehouseName?: (id: number) => string,
): ShownDocument {
  const { actualAmount: due = 0, paidAmount: paid = 0, debtAmount: open = 0 } = order
  const { depositDeduct: deposit, receiveAccountId: accountId, receiveAccountName: accountName } = order
  const money = { due, paid, open, deposit, accountId, accountName }
  const words = { due: '应付', paid: '已付', open: '待付' }
  // The fields after the spread win over those of the same name from showBooked, so it has to stay
  // first.
  return {
    ...showBooked(order, money, words, warehouseName),
    no: order.orderNo ?? '',
    name: order.supplierName ?? NO_SUPPLIER,
    facts: [
      formatDottedDate(order.bizDate, ''),
      order.orderNo ?? '',
      order.sourceNo ? `来源 ${order.sourceNo}` : '',
    ],
    tag: order.invoiceStatus === 1 ? '已开票' : '未开票',
    state: order.isVoid === 1 ? { state: 'off', stateText: '已作废' } : payState(order.payStatus),
    sums: [
      discountRow(order),
      ['优惠后金额：', formatMoneyText(order.discountAmount ?? 0)],
      ['加 运费：', formatMoneyText(order.freight ?? 0)],
      ['减 抹零：', formatMoneyText(order.wipeAmount ?? 0)],
    ],
  }
}

export const purchaseOrderDetail: DocumentDetailKind<PurchaseOrder> = {
  type: 'purchaseOrder',
  title: '进货单详情',
  noun: '单据',
  tag: 'purchase-detail',
  domains: ['purchase'],
  fetch: fetchPurchaseView,
  show: showOrder,
  print: { page: 'pages/purchase/order-print' },
  editor: 'pages/purchase/order-add',
  voiding: {
    title: '作废进货单',
    content: '作废后单据不可恢复，且库存会回冲、应付欠款会回收，确认作废？',
    note: (order) => tellPreorderKept(order, '已转进货'),
    call: 'void',
    refusal: refuseVoid,
  },
}

async function fetchReturned(order: PurchaseOrder): Promise<number> {
  const returns = await fetchReturnsOf(order)
  // The amount paid on a return is handed over as refundAmount: one with paidAmount 30 goes into
  // the sum with refundAmount 30, whatever it held there before.
  return sumUnrefunded(returns.map((back) => ({ ...back, refundAmount: back.paidAmount })))
}

export const paying: PaymentTerms<PurchaseOrder> = {
  of: 'purchaseOrder',
  title: '付款',
  amount: '实付',
  open: '待付',
  confirm: '确认付款',
  done: '付款成功',
  hasSalesman: true,
  fetchReturned,
  nothing: '本次实付金额必须大于 0',
  tooMuch: '本次实付金额不能超过待付金额',
  records: { title: '付款记录', total: '应付', paid: '已付' },
}
