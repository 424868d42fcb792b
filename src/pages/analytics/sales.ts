import { fetchSalesByCustomer, fetchSalesByGoods, fetchSalesByStaff } from '@/api/analytics'
import type { SalesByCustomer, SalesByGoods, StaffPerformance } from '@/api/records'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import { formatOneLine } from '@/utils/text'
import { rateText } from './report'

type Item = Partial<SalesByCustomer & SalesByGoods & StaffPerformance>

const joined = (...parts: Array<string | undefined>) => parts.filter(Boolean).join(' · ')
/** The sign and its amount stay on one line. */
const money = (value = 0) => `¥\u00a0${formatMoneyText(value)}`
const sold = ({ saleQty = 0 }: Item) => `销量 ${formatQtyText(saleQty)}`

function row(name: string, subText: string, metaText: string, item: Item, profit = 0, rate?: number) {
  return {
    name: formatOneLine(name),
    subText,
    metaText,
    amount: item.saleAmount ?? 0,
    amountText: formatMoneyText(item.saleAmount ?? 0),
    profit,
    profitText: formatMoneyText(profit),
    rate: rate ?? 0,
    rateText: rateText(rate),
  }
}

export type AnalysisRow = ReturnType<typeof row>

/** Three ways to break down the same sales. */
export const breakdowns = [
  {
    label: '客户',
    load: fetchSalesByCustomer,
    toRow: (item: Item) =>
      row(
        item.customerName ?? '散客',
        joined(item.categoryName, sold(item), `应收 ${money(item.saleAmount)}`),
        `笔数 ${item.orderCnt ?? 0} · 欠款 ${money(item.debtAmount)}`,
        item,
        item.profitAmount,
        item.profitRate,
      ),
  },
  {
    label: '商品',
    load: fetchSalesByGoods,
    toRow: (item: Item) =>
      row(
        item.goodsName ?? '',
        joined(item.goodsSpec || item.skuKey, item.categoryName, sold(item) + (item.unitName ?? '')),
        `笔数 ${item.orderCnt ?? 0}`,
        item,
        item.profitAmount,
        item.profitRate,
      ),
  },
  {
    label: '员工',
    load: fetchSalesByStaff,
    toRow: (item: Item) =>
      row(
        item.staffName ?? '',
        joined(`单数 ${item.orderCnt ?? 0}`, `应收 ${money(item.receivedAmount)}`),
        `折扣 ${money(item.discountAmount)} · 运费 ${money(item.freight)}`,
        item,
        item.grossProfit,
        // A fraction here, percent in the other two.
        (item.grossProfitRate ?? 0) * 100,
      ),
  },
]
