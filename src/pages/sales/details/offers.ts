import type { SalePreorder, SaleQuote } from '@/api/records'
import { fetchSalePreorderView, fetchSaleQuoteView } from '@/api/sales'
import { splitPictures } from '@/components/attachment-strip/pictures'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import { offerDiscountRow, roundQuantity, type ShownDocument } from '@/pages/documents/detail/shown'
import { showOffer, showOfferLine, showPreorder } from '@/pages/documents/preorders'
import { formatMoneyText, roundToCents } from '@/utils/numbers'

// What was agreed on and isn't sold yet.

const printPage = 'pages/sales/sale-order-print'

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
