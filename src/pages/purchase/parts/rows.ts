/*
 * Turns purchase records into the rows that the lists show. Orders and returns are mapped here
 * directly, with payState and refundState giving the state and its text. Preorders are first
 * renamed by asSalePreorder and then go through the mapper shared with customer preorders. The
 * inputs are partial, so missing fields get defaults.
 */
import type { PurchaseOrder, PurchasePreorder, PurchaseReturn } from '@/api/records'
import type { DocumentRow } from '@/pages/documents/list/kinds'
import { toPreorderRow } from '@/pages/documents/preorders'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'

export const NO_SUPPLIER = '未指定供应商'

/** How far an order is paid. `part` is told otherwise in its list than on its page. */
export function payState(payStatus = 0, part = '未结清'): Pick<DocumentRow, 'state' | 'stateText'> {
  // A missing or unknown status reads as unpaid.
  if (payStatus === 2) return { state: 'done', stateText: '已结清' }
  return payStatus === 1 ? { state: 'part', stateText: part } : { state: 'none', stateText: '未付款' }
}

/** How far a supplier has paid for what went back. */
export function refundState({
  isVoid,
  payStatus,
}: Partial<PurchaseReturn>): Pick<DocumentRow, 'state' | 'stateText'> {
  // Being void outweighs the payment: a voided return that was paid in full still shows 已作废.
  if (isVoid === 1) return { state: 'off', stateText: '已作废' }
  if (payStatus === 2) return { state: 'done', stateText: '已退货' }
  return payStatus === 1 ? { state: 'part', stateText: '部分收款' } : { state: 'wait', stateText: '未收款' }
}

/** As the preorders of customers are told, with what is named otherwise. */
export function asSalePreorder(preorder: Partial<PurchasePreorder>) {
  // The spread comes first in the result, so the renamed fields replace those of the record. A
  // status text that came with the record wins over the one derived from its number.
  const { supplierName, customerName, salesmanName, createdAt, status, statusName } = preorder
  return {
    ...preorder,
    customerName: supplierName || customerName || NO_SUPPLIER,
    saleUserName: salesmanName,
    createTime: createdAt,
    statusName: statusName || (status === 2 ? '已转进货' : '未转进货'),
  }
}

/**
 * A partly paid order has the same state as in payState's default, and just the text changes to
 * 部分付款.
 */
export const toOrderRow = (order: Partial<PurchaseOrder>): DocumentRow => ({
  id: order.id ?? 0,
  no: order.orderNo ?? '',
  name: order.supplierName ?? NO_SUPPLIER,
  dateText: formatDateFromSeconds(order.bizDate),
  amountText: formatMoneyText(order.actualAmount ?? 0),
  isVoid: order.isVoid === 1,
  ...payState(order.payStatus, '部分付款'),
})

export const toPurchasePreorderRow = (preorder: Partial<PurchasePreorder>): DocumentRow =>
  toPreorderRow(asSalePreorder(preorder))

/**
 * A return without a source order number is shown as 独立开单. Voiding shows twice, in isVoid and in
 * the state from refundState.
 */
export const toReturnRow = (record: Partial<PurchaseReturn>): DocumentRow => ({
  id: record.id ?? 0,
  no: record.returnNo ?? '',
  name: record.supplierName ?? NO_SUPPLIER,
  dateText: formatDateFromSeconds(record.bizDate),
  amountText: formatMoneyText(record.actualAmount ?? 0),
  figures: [
    record.sourceOrderNo ? `原单 ${record.sourceOrderNo}` : '独立开单',
    `已收 ${formatMoneyText(record.paidAmount ?? 0)}`,
    `待收 ${formatMoneyText(record.debtAmount ?? 0)}`,
  ],
  isVoid: record.isVoid === 1,
  ...refundState(record),
})
