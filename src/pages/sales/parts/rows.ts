/*
 * Maps partial sales, return and quote records to the rows of the document list, filling in what
 * is missing: id 0, an empty number, the walk-in name for a customer. Orders and returns share
 * payState for their payment state; quotes carry none.
 */
import type { SaleOrder, SaleQuote, SaleReturn } from '@/api/records'
import type { DocumentRow } from '@/pages/documents/list/kinds'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'

/** How far money has come in for a sale, or gone back for a return. */
export function payState(payStatus = 0, none = '未收款'): Pick<DocumentRow, 'state' | 'stateText'> {
  if (payStatus === 2) return { state: 'done', stateText: '已结清' }
  if (payStatus === 1) return { state: 'part', stateText: '未结清' }
  // Any status but 1 and 2 ends here, a missing one included. Returns pass their own text, as
  // money goes the other way.
  return { state: 'none', stateText: none }
}

const WALK_IN = '散客'

export const toOrderRow = (order: Partial<SaleOrder>): DocumentRow => ({
  id: order.id ?? 0,
  no: order.orderNo ?? '',
  name: order.customerName ?? WALK_IN,
  dateText: formatDateFromSeconds(order.bizDate),
  amountText: formatMoneyText(order.actualAmount ?? 0),
  isVoid: order.isVoid === 1,
  ...payState(order.payStatus),
})

export const toReturnRow = (record: Partial<SaleReturn>): DocumentRow => ({
  id: record.id ?? 0,
  no: record.returnNo ?? '',
  name: record.customerName ?? WALK_IN,
  dateText: formatDateFromSeconds(record.returnDate),
  amountText: formatMoneyText(record.receivableAmount ?? 0),
  isVoid: record.isVoid === 1,
  ...payState(record.payStatus, '未退款'),
})

export function toQuoteRow(quote: Partial<SaleQuote>): DocumentRow {
  // The main amount leaves freight out and the second figure adds it: 90 with a freight of 10
  // shows 90 and then 100. A quote without a status counts as 1, so it isn't shown as void.
  const { discountAmount = 0, freight = 0, quantity = 0 } = quote
  return {
    id: quote.id ?? 0,
    no: quote.billNo ?? '',
    name: quote.customerName ?? WALK_IN,
    storeName: quote.storeName ?? '',
    dateText: quote.billDate ?? '--',
    amountText: formatMoneyText(discountAmount),
    figures: [`共 ${quantity} 件`, `含运费 ${formatMoneyText(discountAmount + freight)}`],
    isVoid: (quote.status ?? 1) === 0,
    ...{ state: 'none', stateText: '' },
  }
}
