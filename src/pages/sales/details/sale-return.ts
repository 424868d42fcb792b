import type { SaleReturn } from '@/api/records'
import { fetchSaleReturnView } from '@/api/sales'
import { showBooked } from '@/pages/documents/detail/booked'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import { discountRow, returnFreightRow, type ShownDocument } from '@/pages/documents/detail/shown'
import { formatDottedDate, formatDottedTime } from '@/utils/dates'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { payState } from '../parts/rows'

export function showReturn(
  record: Partial<SaleReturn>,
  warehouseName?: (id: number) => string,
): ShownDocument {
  const { discountAmount = 0, freight = 0, wipeAmount = 0, collectionDiscount = 0 } = record
  const { refundAmount: paid = 0, items = [], customerName = '散客' } = record
  const { refundAccountId: accountId, refundAccountName: accountName } = record
  const due = roundToCents(discountAmount - freight - wipeAmount - collectionDiscount)
  const money = { due, paid, open: roundToCents(due - paid), accountId, accountName }
  const words = { due: '应退', paid: '已退', open: '待退' }
  const shown = { ...record, items: items.filter(({ rowType }) => rowType !== 2) }
  const booked = showBooked(shown, money, words, warehouseName)
  return {
    ...booked,
    no: record.returnNo ?? '',
    name: customerName,
    facts: [
      formatDottedDate(record.returnDate, ''),
      record.returnNo ?? '',
      record.orderNo ? `原单 ${record.orderNo}` : '',
      record.linkOrderNo ? `换货单 ${record.linkOrderNo}` : '',
    ],
    reason: record.reason ? `退货原因：${record.reason}` : '',
    state: record.isVoid === 1 ? { state: 'off', stateText: '已作废' } : payState(record.payStatus, '未退款'),
    sums: [
      discountRow(record),
      ['优惠后金额：', formatMoneyText(discountAmount)],
      ...(collectionDiscount > 0 ? ([['减 退款优惠：', formatMoneyText(collectionDiscount)]] as const) : []),
      returnFreightRow(freight),
      ['减 抹零：', formatMoneyText(wipeAmount)],
    ].map(([label = '', value = '']) => [label, value]),
    about: [booked.about[0]!, `开单于 ${formatDottedTime(record.createTime)}`],
    share: { totalText: formatMoneyText(due), partyName: customerName },
  }
}

export const saleReturnDetail: DocumentDetailKind<SaleReturn> = {
  type: 'saleReturn',
  title: '退货单详情',
  noun: '订单',
  tag: 'sale-return-detail',
  domains: ['sale'],
  fetch: fetchSaleReturnView,
  show: showReturn,
  print: { page: 'pages/sales/sale-order-print', query: { docType: 'sale_return' } },
  editor: 'pages/sales/sale-return-add',
  voiding: {
    title: '作废退货单',
    content: '作废后单据不可恢复，退货回补的库存会回滚，确认作废？',
    call: 'void',
    refusal: ({ isVoid }) => (isVoid === 1 ? '单据已作废' : ''),
  },
}

export const refunding: PaymentTerms = {
  of: 'saleReturn',
  title: '退款',
  amount: '实退',
  open: '待退',
  confirm: '确认退款',
  done: '退款成功',
  hasDiscount: true,
  needsAmount: true,
  noAccount: '请选择退款账户',
  nothing: '本次实退金额必须大于 0',
  tooMuch: '本次退款金额（实退 + 优惠）不能超过待退金额',
  records: { title: '退款记录', total: '应退', paid: '已退' },
}
