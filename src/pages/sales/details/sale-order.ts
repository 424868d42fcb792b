import type { OrderReturn, SaleOrder } from '@/api/records'
import { fetchSaleOrderView } from '@/api/sales'
import { splitPictures } from '@/components/attachment-strip/pictures'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import {
  discountRow,
  isOpenAmount,
  splitSpec,
  toShownLine,
  type ShownDocument,
} from '@/pages/documents/detail/shown'
import { formatDottedDate, formatDottedTime } from '@/utils/dates'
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

export function showOrder(
  order: Partial<SaleOrder>,
  warehouseName: (id: number) => string = () => '--',
): ShownDocument {
  const { paidAmount = 0, debtAmount = 0, depositDeduct = 0, collectionDiscount = 0 } = order
  const { returnOrders = [], items = [], customerName = '散客', salesmanName = '' } = order
  const isVoid = order.isVoid === 1
  const back = roundToCents(
    liveReturns(order).reduce((sum, { discountAmount = 0 }) => sum + discountAmount, 0),
  )
  const dueText = formatMoneyText(roundToCents((order.actualAmount ?? 0) - back))
  const isPayable = !isVoid && order.payStatus !== 2 && isOpenAmount(debtAmount)
  const accountName = (order.receiveAccountId ?? 0) > 0 ? order.receiveAccountName : '现金'
  const returnedLines = returnOrders.flatMap(({ returnNo, items: lines = [] }) =>
    lines.map((line) => ({
      ...toShownLine(line),
      specTags: splitSpec(line.goodsSpec),
      note: returnNo,
    })),
  )

  return {
    id: order.id ?? 0,
    no: order.orderNo ?? '',
    name: customerName,
    facts: [formatDottedDate(order.bizDate, ''), order.orderNo ?? ''],
    tag: order.invoiceStatus === 1 ? '已开票' : '未开票',
    state: isVoid ? { state: 'off', stateText: '已作废' } : payState(order.payStatus),
    lead: isPayable
      ? { label: '待收', swatch: 'open', amountText: formatMoneyText(debtAmount) }
      : { label: '应收', amountText: dueText },
    bar: isVoid
      ? undefined
      : [
          { kind: 'paid', amount: paidAmount },
          { kind: 'deposit', amount: depositDeduct },
          { kind: 'off', amount: collectionDiscount },
          { kind: 'open', amount: debtAmount },
        ],
    legend: [
      { swatch: 'paid', label: '已收', amountText: formatMoneyText(paidAmount), note: accountName },
      ...(depositDeduct > 0
        ? [{ swatch: 'deposit', label: '订金抵扣', amountText: formatMoneyText(depositDeduct) }]
        : []),
    ],
    lines: items.map((line) => toShownLine(line, { warehouseName: warehouseName(line.warehouseId) })),
    totalText: formatMoneyText(order.totalAmount ?? 0),
    returned: returnedLines.length ? { lines: returnedLines, totalText: formatMoneyText(back) } : undefined,
    sums: [
      discountRow(order),
      ['优惠后金额：', formatMoneyText(order.discountAmount ?? 0)],
      ...(back > 0 ? ([['减 退货：', formatMoneyText(back)]] as const) : []),
      ...(collectionDiscount > 0 ? ([['减 收款优惠：', formatMoneyText(collectionDiscount)]] as const) : []),
      ['加 运费：', formatMoneyText(order.freight ?? 0)],
      ['减 抹零：', formatMoneyText(order.wipeAmount ?? 0)],
    ].map(([label = '', value = '']) => [label, value]),
    due: ['应收：', dueText],
    remark: order.remark ?? '',
    pictures: splitPictures(order.attachments),
    about: [
      `${order.storeName || '--'} · 业务员 ${salesmanName || '--'}`,
      `${order.createdByName || '--'} 制单于 ${formatDottedTime(order.createTime)}`,
    ],
    isVoid,
    share: { totalText: dueText, partyName: customerName },
    money: {
      debt: isPayable ? debtAmount : 0,
      paid: paidAmount,
      deposit: depositDeduct,
      storeId: order.storeId ?? 0,
      storeName: order.storeName ?? '',
      accountId: order.receiveAccountId ?? 0,
      accountName: order.receiveAccountName ?? '',
      salesmanId: order.salesmanId ?? 0,
      salesmanName,
    },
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
    call: 'void',
    refusal: refuseOrderVoid,
  },
}

export const collecting: PaymentTerms = {
  of: 'saleOrder',
  title: '收款',
  amount: '实收',
  open: '待收',
  confirm: '确认收款',
  done: '收款成功',
  hasDiscount: true,
  hasSalesman: true,
  nothing: '本次收款金额必须大于 0',
  tooMuch: '本次收款金额（实收 + 优惠）不能超过待收金额',
  records: { title: '收款记录', total: '应收', paid: '已收' },
}
