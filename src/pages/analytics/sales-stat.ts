import type { SalesStatRow, SalesSummary } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import type { Figure } from './parts/report-summary.vue'
import { rateText } from './report'

const settlements: Record<number, { text: string; state: 'part' | 'done' }> = {
  1: { text: '未结清', state: 'part' },
  2: { text: '已结清', state: 'done' },
}

export function toSaleRow(item: Partial<SalesStatRow>) {
  const { profitAmount = 0, payStatus = 0 } = item
  const isReturn = item.docType === 'return'
  const unpaid = { text: isReturn ? '未退款' : '未收款', state: 'none' } as const
  return {
    id: item.id ?? 0,
    isReturn,
    orderNo: item.orderNo ?? '',
    customerName: item.customerName ?? '散客',
    dateText: formatDateFromSeconds(item.bizDate),
    amountText: formatMoneyText(item.totalAmount ?? 0),
    profitText: formatMoneyText(profitAmount),
    isLoss: profitAmount < 0,
    rate: item.profitRate ?? 0,
    rateText: rateText(item.profitRate),
    settlement: settlements[payStatus] ?? unpaid,
    isVoid: item.isVoid === 1,
  }
}

export type SaleRow = ReturnType<typeof toSaleRow>

/** The four totals of a period, as two report screens show them. */
export function salesTotals(summary?: Partial<SalesSummary>): { figures: Figure[]; share: number } {
  const { saleAmount = 0, orderCnt = 0, profitAmount = 0, profitRate = 0 } = summary ?? {}
  return {
    figures: [
      { label: '销售额（元）', text: formatMoneyText(saleAmount) },
      { label: '订单数（单）', text: formatQtyText(orderCnt) },
      { label: '利润（元）', text: formatMoneyText(profitAmount), isNegative: profitAmount < 0 },
      { label: '利润率（%）', text: summary ? rateText(profitRate) : '0' },
    ],
    share: profitRate,
  }
}
