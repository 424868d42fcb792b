import { fetchPurchaseReturnView } from '@/api/purchase'
import type { PurchaseReturn } from '@/api/records'
import { splitPictures } from '@/components/attachment-strip/pictures'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { PaymentTerms } from '@/pages/documents/detail/payment'
import { discountRow, isOpenAmount, toShownLine, type ShownDocument } from '@/pages/documents/detail/shown'
import { formatDottedDate, formatDottedTime } from '@/utils/dates'
import { formatMoneyText } from '@/utils/numbers'
import { NO_SUPPLIER, refundState } from '../parts/rows'

export function showReturn(
  record: Partial<PurchaseReturn>,
  warehouseName: (id: number) => string = () => '--',
): ShownDocument {
  const { paidAmount = 0, debtAmount = 0, items = [] } = record
  const isVoid = record.isVoid === 1
  const dueText = formatMoneyText(record.actualAmount ?? 0)
  const isReceivable = !isVoid && record.payStatus !== 2 && isOpenAmount(debtAmount)
  const accountName = (record.receiveAccountId ?? 0) > 0 ? record.receiveAccountName : '现金'

  return {
    id: record.id ?? 0,
    no: record.returnNo ?? '',
    name: record.supplierName ?? NO_SUPPLIER,
    facts: [
      formatDottedDate(record.bizDate, ''),
      record.returnNo ?? '',
      record.sourceOrderNo ? `原单 ${record.sourceOrderNo}` : '',
    ],
    state: refundState(record),
    lead: isReceivable
      ? { label: '待收', swatch: 'open', amountText: formatMoneyText(debtAmount) }
      : { label: '应退', amountText: dueText },
    bar: isVoid
      ? undefined
      : [
          { kind: 'paid', amount: paidAmount },
          { kind: 'open', amount: debtAmount },
        ],
    legend: [{ swatch: 'paid', label: '已收', amountText: formatMoneyText(paidAmount), note: accountName }],
    lines: items
      .filter(({ rowType }) => rowType !== 2)
      .map((line) =>
        toShownLine(line, {
          spec: line.goodsSpec || line.skuKey,
          warehouseName: warehouseName(line.warehouseId),
        }),
      ),
    totalText: formatMoneyText(record.totalAmount ?? 0),
    sums: [
      discountRow(record),
      ['优惠后金额：', formatMoneyText(record.discountAmount ?? 0)],
      ['减 运费：', formatMoneyText(record.freight ?? 0)],
      ['减 抹零：', formatMoneyText(record.wipeAmount ?? 0)],
    ],
    due: ['应退：', dueText],
    remark: record.remark ?? '',
    pictures: splitPictures(record.attachments),
    about: [
      `${record.storeName || '--'} · 业务员 ${record.salesmanName || '--'}`,
      `${record.createdByName || '--'} 制单于 ${formatDottedTime(record.createTime)}`,
    ],
    isVoid,
    money: {
      debt: isReceivable ? debtAmount : 0,
      paid: paidAmount,
      storeId: record.storeId ?? 0,
      storeName: record.storeName ?? '',
      accountId: record.receiveAccountId ?? 0,
      accountName: record.receiveAccountName ?? '',
    },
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
    refusal: ({ isVoid }) => (isVoid === 1 ? '单据已作废' : ''),
  },
}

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
