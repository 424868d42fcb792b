import type { DocLine, SalePreorder, SaleQuote } from '@/api/records'
import { fetchSalePreorderView, fetchSaleQuoteView } from '@/api/sales'
import { splitPictures } from '@/components/attachment-strip/pictures'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import {
  offerDiscountRow,
  roundQuantity,
  toShownLine,
  withUnit,
  type ShownDocument,
  type ShownLine,
} from '@/pages/documents/detail/shown'
import { formatDottedTime } from '@/utils/dates'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { preorderState } from '../parts/rows'

// What was agreed on and isn't sold yet.

const printPage = 'pages/sales/sale-order-print'

const showOfferLine = (line: DocLine, price: string): ShownLine => ({
  ...toShownLine(line),
  priceText: `${price}${formatMoneyText(line.price ?? 0)}`,
  specTags: [],
  note: line.goodsSpec || line.goodsCode || '',
})

/** What preorders and quotes tell alike. */
const showOffer = (offer: Partial<SalePreorder | SaleQuote>, createTime?: number) => ({
  id: offer.id ?? 0,
  no: offer.billNo ?? '',
  name: offer.customerName || '散客',
  facts: [(offer.billDate ?? '--').replaceAll(/(?<=\d)-/g, '.'), offer.billNo ?? ''],
  totalText: formatMoneyText(offer.totalAmount ?? 0),
  remark: offer.remark ?? '',
  about: [
    `${offer.storeName || '--'} · 业务员 ${offer.saleUserName || '--'}`,
    `${offer.createdByName || '--'} 制单于 ${formatDottedTime(createTime)}`,
  ],
})

export function showPreorder(preorder: Partial<SalePreorder>): ShownDocument {
  const { status = 0, depositPaid = 0, depositRemain = 0, discountAmount = 0, items = [] } = preorder
  const totalText = formatMoneyText(discountAmount)
  const isVoid = status !== 1 && status !== 2
  return {
    ...showOffer(preorder, preorder.createTime),
    state: preorderState(preorder),
    lead: { label: '合计金额', amountText: totalText },
    bar: isVoid
      ? undefined
      : [
          { kind: 'paid', amount: roundToCents(depositPaid - depositRemain) },
          { kind: 'deposit', amount: depositRemain },
          { kind: 'rest', amount: roundToCents(discountAmount - depositPaid) },
        ],
    legend: [
      { swatch: 'paid-deposit', label: '已付订金', amountText: formatMoneyText(depositPaid) },
      { swatch: 'deposit', label: '剩余订金', amountText: formatMoneyText(depositRemain) },
    ],
    lines: items.map((line) => {
      const { quantity = 0, transferredQuantity: gone = 0, unitName } = line
      const left = Math.max(0, roundQuantity(quantity - gone))
      return {
        ...showOfferLine({ ...line, image: line.goodsImage || line.image }, '¥ '),
        ...{ gone, left, leftText: left > 0 ? withUnit(left, unitName) : '' },
      }
    }),
    sums: [offerDiscountRow(preorder)],
    due: ['合计金额', totalText],
    pictures: [],
    isVoid,
    share: { totalText, partyName: preorder.customerName ?? '' },
  }
}

export function showQuote(quote: Partial<SaleQuote>): ShownDocument {
  const { discountAmount = 0, freight = 0, items = [], status = 1 } = quote
  const totalText = formatMoneyText(roundToCents(discountAmount + freight))
  return {
    ...showOffer(quote, quote.createdAt),
    state: status === 0 ? { state: 'off', stateText: '已作废' } : undefined,
    lead: { label: '报价金额', amountText: totalText },
    lines: items
      .filter(({ rowType }) => rowType !== 2)
      .map((line) => ({
        ...showOfferLine({ ...line, quantity: roundQuantity(line.quantity ?? 0) }, '¥'),
        isPackage: line.packageId > 0 && line.rowType === 1,
      })),
    sums: [
      offerDiscountRow(quote),
      ['优惠后金额', formatMoneyText(discountAmount)],
      ['运费', formatMoneyText(freight)],
    ],
    due: ['报价金额', totalText],
    pictures: splitPictures(quote.attachments),
    isVoid: status !== 1,
    share: { totalText, partyName: quote.customerName ?? '' },
  }
}

export const preorderDetail: DocumentDetailKind<SalePreorder> = {
  type: 'salePreorder',
  title: '预订详情',
  noun: '预订',
  tag: 'preorder detail',
  domains: ['sale'],
  fetch: fetchSalePreorderView,
  show: showPreorder,
  print: { page: printPage, query: { docType: 'sale_order_reserve' } },
  editor: 'pages/sales/preorder-add',
  voiding: {
    title: '作废预订单',
    content: '作废后该预订单不可恢复，确认作废？',
    call: 'status',
    refusal: ({ status }) => {
      if (status === 1) return ''
      return status === 2 ? '已转销售的预订单不能作废' : '单据已作废'
    },
  },
}

export const quoteDetail: DocumentDetailKind<SaleQuote> = {
  type: 'saleQuote',
  title: '报价详情',
  noun: '报价',
  tag: 'sale-quote-detail',
  domains: ['sale'],
  fetch: fetchSaleQuoteView,
  show: showQuote,
  print: { page: printPage, query: { docType: 'quotation' } },
  editor: 'pages/sales/sale-quote-add',
  voiding: {
    title: '作废报价单',
    content: '作废后该报价单不可恢复，确认作废？',
    call: 'status',
    refusal: ({ status = 1 }) => (status === 1 ? '' : '单据已作废'),
  },
}
