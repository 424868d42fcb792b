import { readDocument } from '@/api/documents'
import type { OrderReturn, SaleOrder } from '@/api/records'
import { fetchSaleOrderView, fetchSaleReturnView } from '@/api/sales'
import { showBooked, sumUnrefunded, tellPreorderKept } from '@/pages/documents/detail/booked'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import { discountRow, splitSpec, toShownLine, type ShownDocument } from '@/pages/documents/detail/shown'
import { formatDottedDate } from '@/utils/dates'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { payState } from '../parts/rows'

const liveReturns = ({ returnOrders = [] }: Partial<SaleOrder>): OrderReturn[] =>
  returnOrders.filter(({ isVoid }) => isVoid !== 1)

/** Why goods and money can't be taken back by voiding the order. */
export function refuseOrderVoid(order: Partial<SaleOrder>): string {
  if (order.isVoid === 1) return '单据已作废'
  if ((order.paidAmount ?? 0) > 0) return '已收款的销售单不能作废'
  // The goods would come into stock twice.
  return liveReturns(order).length ? '已有退货的销售单不能作废' : ''
}

export function showOrder(order: Partial<SaleOrder>, warehouseName?: (id: number) => string): ShownDocument {
  const { paidAmount: paid = 0, debtAmount: open = 0, collectionDiscount: off = 0 } = order
  const { depositDeduct: deposit, receiveAccountId: accountId, receiveAccountName: accountName } = order
  const { returnOrders = [], customerName = '散客', actualAmount: total = 0 } = order
  const back = roundToCents(
    liveReturns(order).reduce((sum, { discountAmount = 0 }) => sum + discountAmount, 0),
  )
  const due = roundToCents(total - back)
  const returnedLines = returnOrders.flatMap(({ returnNo, isVoid, items: lines = [] }) =>
    lines.map((line) => ({
      ...toShownLine(line),
      specTags: splitSpec(line.goodsSpec),
      note: isVoid === 1 ? `${returnNo} · 已作废` : returnNo,
    })),
  )
  const returned = sumUnrefunded(returnOrders)
  const money = { due, total, paid, open, deposit, off, returned, accountId, accountName }
  return {
    ...showBooked(order, money, { due: '应收', paid: '已收', open: '待收' }, warehouseName),
    no: order.orderNo ?? '',
    name: customerName,
    facts: [formatDottedDate(order.bizDate, ''), order.orderNo ?? ''],
    tag: order.invoiceStatus === 1 ? '已开票' : '未开票',
    state: order.isVoid === 1 ? { state: 'off', stateText: '已作废' } : payState(order.payStatus),
    returned: returnedLines.length ? { lines: returnedLines, totalText: formatMoneyText(back) } : undefined,
    sums: [
      discountRow(order),
      ['优惠后金额：', formatMoneyText(order.discountAmount ?? 0)],
      ...(back > 0 ? ([['减 退货：', formatMoneyText(back)]] as const) : []),
      ...(off > 0 ? ([['减 收款优惠：', formatMoneyText(off)]] as const) : []),
      ['加 运费：', formatMoneyText(order.freight ?? 0)],
      ['减 抹零：', formatMoneyText(order.wipeAmount ?? 0)],
    ].map(([label = '', value = '']) => [label, value]),
    share: { totalText: formatMoneyText(due), partyName: customerName },
  }
}

export const saleOrderDetail: DocumentDetailKind<SaleOrder> = {
  type: 'saleOrder',
  title: '销售单详情',
  noun: '订单',
  tag: 'sale-detail',
  domains: ['sale'],
  fetch: fetchSaleOrderView,
  show: showOrder,
  print: { page: 'pages/sales/sale-order-print' },
  editor: 'pages/sales/sale-order-add',
  voiding: {
    title: '作废销售单',
    content: '作废后单据不可恢复，且库存会回滚，确认作废？',
    note: (order) => tellPreorderKept(order, '已转销售'),
    call: 'void',
    refusal: refuseOrderVoid,
  },
}

/** The order names its returns, but not what is open on them. */
async function fetchReturned(order: SaleOrder): Promise<number> {
  const unclear = liveReturns(order).filter((back) => sumUnrefunded([back]) > 0)
  const views = await Promise.all(unclear.map(({ id }) => fetchSaleReturnView(id, { fresh: true })))
  return sumUnrefunded(views.flatMap((view) => readDocument(view) ?? []))
}

export const collecting: PaymentTerms<SaleOrder> = {
  of: 'saleOrder',
  title: '收款',
  amount: '实收',
  open: '待收',
  confirm: '确认收款',
  done: '收款成功',
  hasDiscount: true,
  hasSalesman: true,
  fetchReturned,
  nothing: '本次收款金额必须大于 0',
  tooMuch: '本次收款金额（实收 + 优惠）不能超过待收金额',
  records: { title: '收款记录', total: '应收', paid: '已收' },
}
