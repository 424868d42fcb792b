/*
 * Turns a purchase return into what the shared detail page shows, with the money running the other
 * way: the supplier owes it and it is received. purchaseReturnDetail ties loading, display and
 * voiding together, and receiving holds the texts for taking the money in. Whether a return can be
 * voided is read from the record itself, with no further request.
 */
import { fetchPurchaseReturnView } from '@/api/purchase'
import type { PurchaseReturn } from '@/api/records'
import { showBooked } from '@/pages/documents/detail/booked'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import { discountRow, returnFreightRow, type ShownDocument } from '@/pages/documents/detail/shown'
import { formatDottedDate } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'
import { NO_SUPPLIER, refundState } from '../parts/rows'

export function showReturn(
  record: Partial<PurchaseReturn>,
  warehouseName?: (id: number) => string,
): ShownDocument {
  const { actualAmount: due = 0, paidAmount: paid = 0, debtAmount: open = 0, items = [] } = record
  const { receiveAccountId: accountId, receiveAccountName: accountName } = record
  const words = { due: '应退', paid: '已收', open: '待收' }
  // Rows of rowType 2 are left out of what is shown; rows without a rowType stay. The filter works
  // on a copy, so the record keeps all its items, and the amounts come from the record's own
  // fields, not from the rows that remain.
  const shown = { ...record, items: items.filter(({ rowType }) => rowType !== 2) }
  return {
    ...showBooked(shown, { due, paid, open, accountId, accountName }, words, warehouseName),
    no: record.returnNo ?? '',
    name: record.supplierName ?? NO_SUPPLIER,
    facts: [
      formatDottedDate(record.bizDate, ''),
      record.returnNo ?? '',
      record.sourceOrderNo ? `原单 ${record.sourceOrderNo}` : '',
    ],
    state: refundState(record),
    sums: [
      discountRow(record),
      ['优惠后金额：', formatMoneyText(record.discountAmount ?? 0)],
      returnFreightRow(record.freight),
      ['减 抹零：', formatMoneyText(record.wipeAmount ?? 0)],
    ],
  }
}

export const purchaseReturnDetail: DocumentDetailKind<PurchaseReturn> = {
  type: 'purchaseReturn',
  title: '退货单详情',
  noun: '退货单',
  tag: 'purchase-return-detail',
  domains: ['purchase'],
  fetch: fetchPurchaseReturnView,
  show: showReturn,
  print: { page: 'pages/purchase/order-print', query: { docType: 'purchase_return' } },
  editor: 'pages/purchase/purchase-return-add',
  voiding: {
    title: '作废退货单',
    content: '作废后单据不可恢复，退货回补的库存会回滚，确认作废？',
    call: 'void',
    // Only isVoid 1 refuses; a missing value counts as not void.
    refusal: ({ isVoid }) => (isVoid === 1 ? '单据已作废' : ''),
  },
}

/**
 * Unlike the terms for paying an order, these bring no lookup of returns, and they have a text of
 * their own for a missing account.
 */
export const receiving: PaymentTerms = {
  of: 'purchaseReturn',
  title: '收款',
  amount: '实收',
  open: '待收',
  confirm: '确认收款',
  done: '收款成功',
  noAccount: '请选择收款账户',
  nothing: '本次实收金额必须大于 0',
  tooMuch: '本次实收金额不能超过待收金额',
  records: { title: '收款记录', total: '应退', paid: '已收' },
}
