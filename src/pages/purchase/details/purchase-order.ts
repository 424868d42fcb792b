import { fetchPurchaseView, fetchReturnsOf } from '@/api/purchase'
import type { PurchaseOrder } from '@/api/records'
import { splitPictures } from '@/components/attachment-strip/pictures'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import { discountRow, isOpenAmount, toShownLine, type ShownDocument } from '@/pages/documents/detail/shown'
import { formatDottedDate, formatDottedTime } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'
import { NO_SUPPLIER, payState } from '../parts/rows'

/** What doesn't depend on other documents. */
export const isVoidable = ({ isVoid, paidAmount = 0 }: Partial<PurchaseOrder>): boolean =>
  isVoid !== 1 && paidAmount <= 0

async function refuseVoid(order: PurchaseOrder): Promise<string> {
  if (order.isVoid === 1) return '单据已作废'
  if (!isVoidable(order)) return '已付款的进货单不能作废'
  // The goods would leave the stock twice.
  return (await fetchReturnsOf(order)).length ? '已有退货的进货单不能作废' : ''
}

export function showOrder(
  order: Partial<PurchaseOrder>,
  warehouseName: (id: number) => string = () => '--',
): ShownDocument {
  const { paidAmount = 0, debtAmount = 0, depositDeduct = 0, items = [], salesmanName = '' } = order
  const isVoid = order.isVoid === 1
  const dueText = formatMoneyText(order.actualAmount ?? 0)
  const isPayable = !isVoid && order.payStatus !== 2 && isOpenAmount(debtAmount)
  const accountName = (order.receiveAccountId ?? 0) > 0 ? order.receiveAccountName : '现金'

  return {
    id: order.id ?? 0,
    no: order.orderNo ?? '',
    name: order.supplierName ?? NO_SUPPLIER,
    facts: [
      formatDottedDate(order.bizDate, ''),
      order.orderNo ?? '',
      order.sourceNo ? `来源 ${order.sourceNo}` : '',
    ],
    tag: order.invoiceStatus === 1 ? '已开票' : '未开票',
    state: isVoid ? { state: 'off', stateText: '已作废' } : payState(order.payStatus),
    lead: isPayable
      ? { label: '待付', swatch: 'open', amountText: formatMoneyText(debtAmount) }
      : { label: '应付', amountText: dueText },
    bar: isVoid
      ? undefined
      : [
          { kind: 'paid', amount: paidAmount },
          { kind: 'deposit', amount: depositDeduct },
          { kind: 'open', amount: debtAmount },
        ],
    legend: [
      { swatch: 'paid', label: '已付', amountText: formatMoneyText(paidAmount), note: accountName },
      ...(depositDeduct > 0
        ? [{ swatch: 'deposit', label: '订金抵扣', amountText: formatMoneyText(depositDeduct) }]
        : []),
    ],
    lines: items.map((line) =>
      toShownLine(line, {
        spec: line.goodsSpec || line.skuKey,
        warehouseName: warehouseName(line.warehouseId),
      }),
    ),
    totalText: formatMoneyText(order.totalAmount ?? 0),
    sums: [
      discountRow(order),
      ['优惠后金额：', formatMoneyText(order.discountAmount ?? 0)],
      ['加 运费：', formatMoneyText(order.freight ?? 0)],
      ['减 抹零：', formatMoneyText(order.wipeAmount ?? 0)],
    ],
    due: ['应付：', dueText],
    remark: order.remark ?? '',
    pictures: splitPictures(order.attachments),
    about: [
      `${order.storeName || '--'} · 业务员 ${salesmanName || '--'}`,
      `${order.createdByName || '--'} 制单于 ${formatDottedTime(order.createTime)}`,
    ],
    isVoid,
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
    call: 'void',
    refusal: refuseVoid,
  },
}

export const paying: PaymentTerms = {
  of: 'purchaseOrder',
  title: '付款',
  amount: '实付',
  open: '待付',
  confirm: '确认付款',
  done: '付款成功',
  hasSalesman: true,
  nothing: '本次实付金额必须大于 0',
  tooMuch: '本次实付金额不能超过待付金额',
  records: { title: '付款记录', total: '应付', paid: '已付' },
}
