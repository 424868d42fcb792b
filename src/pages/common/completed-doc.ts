import { fetchPurchasePreorderView, fetchPurchaseReturnView, fetchPurchaseView } from '@/api/purchase'
import {
  fetchSaleOrderView,
  fetchSalePreorderView,
  fetchSaleQuoteView,
  fetchSaleReturnView,
} from '@/api/sales'
import type { DocPrintItem, PrintedDoc } from '@/components/printing/receipts'
import { formatDateFromSeconds } from '@/utils/dates'
import { pickNumber, pickText, readFigure, type Fields } from '@/utils/fields'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import type { Route } from '@/routes'

/** What is known of a document type before the document has come. */
export interface DocProfile {
  /** Names the document in shares. */
  key: string
  /** Names it for printing, where that differs. */
  printKey?: string
  docTitle: string
  totalLabel: string
  paidLabel: string
  /** Where back, again and detail lead. */
  list: Route
  listTab?: number
  again: Route
  detail: Route
  canShare: boolean
  load(id: number): Promise<unknown>
  /** The first that the document has. */
  number: string[]
  party: readonly string[]
  partyFallback: string
  total(doc: Fields): number
  paid?: string
}

const sales = {
  party: ['customerName'],
  partyFallback: '散客',
  canShare: true,
  list: 'pages/sales/sale-order',
} as const
const purchases = {
  party: ['supplierName', 'customerName'],
  partyFallback: '供应商',
  list: 'pages/purchase/order',
} as const

/** What was agreed counts, be it 0; only a document without it is told by its goods. */
const actualTotal = (doc: Fields) => readFigure(doc.actualAmount ?? doc.totalAmount)
const discountedTotal = (doc: Fields) => readFigure(doc.discountAmount ?? doc.totalAmount)

const profiles: DocProfile[] = [
  {
    ...sales,
    key: 'sale_order',
    docTitle: '销售单',
    totalLabel: '合计金额',
    paidLabel: '本单实收',
    again: 'pages/sales/sale-order-add',
    detail: 'pages/sales/sale-order-detail',
    load: fetchSaleOrderView,
    number: ['orderNo'],
    total: actualTotal,
    paid: 'paidAmount',
  },
  {
    ...sales,
    key: 'sale_order_reserve',
    docTitle: '销售预订',
    totalLabel: '合计金额',
    paidLabel: '已收订金',
    again: 'pages/sales/preorder-add',
    detail: 'pages/sales/preorder-detail',
    load: fetchSalePreorderView,
    number: ['billNo'],
    total: discountedTotal,
    paid: 'depositPaid',
  },
  {
    ...sales,
    key: 'sale_return',
    docTitle: '销售退货',
    totalLabel: '应退金额',
    paidLabel: '已退金额',
    again: 'pages/sales/sale-return-add',
    detail: 'pages/sales/sale-return-detail',
    load: fetchSaleReturnView,
    number: ['returnNo'],
    total: (doc) =>
      roundToCents(
        discountedTotal(doc) -
          readFigure(doc.freight) -
          readFigure(doc.wipeAmount) -
          readFigure(doc.collectionDiscount),
      ),
    paid: 'refundAmount',
  },
  {
    ...sales,
    key: 'sale_quote',
    printKey: 'quotation',
    docTitle: '销售报价',
    totalLabel: '报价金额',
    paidLabel: '',
    list: 'pages/sales/sale-quote',
    again: 'pages/sales/sale-quote-add',
    detail: 'pages/sales/sale-quote-detail',
    load: fetchSaleQuoteView,
    number: ['billNo'],
    // Nobody quotes nothing.
    total: (doc) =>
      roundToCents(pickNumber(doc, ['discountAmount', 'totalAmount']) + readFigure(doc.freight)),
  },
  {
    ...purchases,
    key: 'purchase_order',
    docTitle: '进货单',
    totalLabel: '合计金额',
    paidLabel: '本次付款',
    again: 'pages/purchase/order-add',
    detail: 'pages/purchase/order-detail',
    canShare: false,
    load: fetchPurchaseView,
    number: ['orderNo'],
    total: actualTotal,
    paid: 'paidAmount',
  },
  {
    ...purchases,
    key: 'purchase_order_reserve',
    docTitle: '进货预订',
    totalLabel: '合计金额',
    paidLabel: '已付订金',
    again: 'pages/purchase/purchase-preorder-add',
    detail: 'pages/purchase/purchase-preorder-detail',
    canShare: true,
    load: fetchPurchasePreorderView,
    number: ['billNo'],
    total: discountedTotal,
    paid: 'depositPaid',
  },
  {
    ...purchases,
    key: 'purchase_return',
    docTitle: '进货退货',
    totalLabel: '实退金额',
    paidLabel: '已退金额',
    listTab: 2,
    again: 'pages/purchase/purchase-return-add',
    detail: 'pages/purchase/purchase-return-detail',
    canShare: false,
    load: fetchPurchaseReturnView,
    number: ['returnNo'],
    total: actualTotal,
    paid: 'paidAmount',
  },
]

/** Any other key is a sale order's. */
export const findProfile = (docType: string | undefined): DocProfile =>
  profiles.find(({ key }) => key === docType) ?? profiles[0]!

const toPrintItem = (line: Fields): DocPrintItem => ({
  name: pickText(line, ['goodsName', 'name']),
  spec: pickText(line, ['goodsSpec', 'spec']),
  qty: pickNumber(line, ['quantity', 'qty', 'mainQty']),
  unit: pickText(line, ['unitName', 'unit']),
  price: readFigure(line.price),
  amount: readFigure(line.amount),
})

const listOf = (value: unknown) => (Array.isArray(value) ? (value as Fields[]) : [])

/** The saved document as its slip and its prints show it. */
export function readCompletedDocument(profile: DocProfile, view: object): PrintedDoc {
  const reply = view as Fields
  const doc = (reply.item ?? reply) as Fields
  const lines = listOf(reply.items).length ? listOf(reply.items) : listOf(doc.items)
  return {
    docType: profile.printKey ?? profile.key,
    docTitle: profile.docTitle,
    orderNo: pickText(doc, profile.number),
    partyName: pickText(doc, profile.party, profile.partyFallback),
    docDateText:
      pickText(doc, ['billDate']) || formatDateFromSeconds(pickNumber(doc, ['bizDate', 'returnDate']), ''),
    totalLabel: profile.totalLabel,
    totalText: formatMoneyText(profile.total(doc)),
    paidLabel: profile.paidLabel,
    paidText: formatMoneyText(profile.paid ? readFigure(doc[profile.paid]) : 0),
    remark: pickText(doc, ['remark']),
    printItems: lines.map(toPrintItem),
  }
}
