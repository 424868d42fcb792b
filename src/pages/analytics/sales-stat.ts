import type { SalesStatRow, SalesSummary } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import type { Figure } from './parts/figure-columns.vue'
import { rateText } from './report'

export function toSaleRow(item: Partial<SalesStatRow>) {
  const { profitAmount = 0, payStatus = 0 } = item
  const isReturn = item.docType === 'return'
  const unpaid = { text: isReturn ? '未退款' : '未收款', tone: 'is-open' }
  return {
    id: item.id ?? 0,
    isReturn,
    orderNo: item.orderNo ?? '',
    customerName: item.customerName ?? '散客',
    dateText: formatDateFromSeconds(item.bizDate),
    amountText: formatMoneyText(item.totalAmount ?? 0),
    profitText: formatMoneyText(profitAmount),
    isLoss: profitAmount < 0,
    rateText: rateText(item.profitRate),
    settlement:
      { 1: { text: '未结清', tone: 'is-partly' }, 2: { text: '已结清', tone: 'is-settled' } }[payStatus] ??
      unpaid,
    isVoid: item.isVoid === 1,
  }
}

export type SaleRow = ReturnType<typeof toSaleRow>

/** The four totals of a period, as two report screens show them. */
export function summaryFigures(summary?: Partial<SalesSummary>): Figure[] {
  const { saleAmount = 0, orderCnt = 0, profitAmount = 0, profitRate } = summary ?? {}
  return [
    { label: '销售额（元）', lines: [formatMoneyText(saleAmount)] },
    { label: '利润（元）', lines: [formatMoneyText(profitAmount)], isNegative: profitAmount < 0 },
    { label: '订单数（单）', lines: [formatQtyText(orderCnt)] },
    { label: '利润率（%）', lines: [summary ? rateText(profitRate) : '0'] },
  ]
}
