import type { TradeKind } from '../books/documents'
import type { PartyKind } from '../books/parties'

/** What tells the seven trade documents apart. */
export interface TradeSpec {
  /** The kind of party that it is usually made with; `customerType` 1 is the other. */
  side: PartyKind
  /** 1 brings goods in, -1 takes them out, 0 moves none. */
  stock: 1 | 0 | -1
  /** 1 when money comes in for it, -1 when it goes out, 0 when nothing is owed. */
  money: 1 | 0 | -1
  isReturn?: boolean
  /** Books its deposit and nothing else. */
  isPreorder?: boolean
  prefix: string
  name: string
  /** The key of its number, its date and the money that went with it in requests and replies. */
  numberKey: string
  dateKey: string
  paidKey: string
  accountKey: string
  salesmanKey: string
  /** What moved stock. */
  sourceType: number
  sourceName: string
  /** In the fund flow, and on the statements of a customer and a supplier. */
  flowType: string
  billTypes: Record<PartyKind, number>
}

const usual = {
  paidKey: 'paidAmount',
  accountKey: 'receiveAccountId',
  salesmanKey: 'salesmanId',
  dateKey: 'bizDate',
  numberKey: 'orderNo',
}
const drawn = { ...usual, dateKey: 'billDate', numberKey: 'billNo', paidKey: 'depositPaid' }

export const tradeSpecs: Record<TradeKind, TradeSpec> = {
  saleOrder: {
    ...usual,
    side: 'customer',
    stock: -1,
    money: 1,
    prefix: 'XS',
    name: '销售开单',
    sourceType: 4,
    sourceName: '销售单',
    flowType: 'sale_order',
    billTypes: { customer: 1, supplier: 6 },
  },
  saleReturn: {
    ...usual,
    side: 'customer',
    stock: 1,
    money: -1,
    isReturn: true,
    prefix: 'XT',
    name: '销售退货',
    numberKey: 'returnNo',
    dateKey: 'returnDate',
    paidKey: 'refundAmount',
    accountKey: 'refundAccountId',
    sourceType: 5,
    sourceName: '销售退货单',
    flowType: 'sale_return',
    billTypes: { customer: 2, supplier: 7 },
  },
  salePreorder: {
    ...drawn,
    side: 'customer',
    stock: 0,
    money: 1,
    isPreorder: true,
    prefix: 'XY',
    name: '销售预订',
    salesmanKey: 'saleUserId',
    sourceType: 0,
    sourceName: '',
    flowType: 'preorder',
    billTypes: { customer: 10, supplier: 0 },
  },
  saleQuote: {
    ...drawn,
    side: 'customer',
    stock: 0,
    money: 0,
    prefix: 'BJ',
    name: '销售报价',
    salesmanKey: 'saleUserId',
    sourceType: 0,
    sourceName: '',
    flowType: '',
    billTypes: { customer: 0, supplier: 0 },
  },
  purchaseOrder: {
    ...usual,
    side: 'supplier',
    stock: 1,
    money: -1,
    prefix: 'JH',
    name: '进货开单',
    sourceType: 2,
    sourceName: '进货单',
    flowType: 'purchase_order',
    billTypes: { customer: 5, supplier: 1 },
  },
  purchaseReturn: {
    ...usual,
    side: 'supplier',
    stock: -1,
    money: 1,
    isReturn: true,
    prefix: 'JT',
    name: '进货退货',
    numberKey: 'returnNo',
    paidKey: 'paidRefund',
    sourceType: 3,
    sourceName: '进货退货单',
    flowType: 'purchase_return',
    billTypes: { customer: 6, supplier: 3 },
  },
  purchasePreorder: {
    ...drawn,
    side: 'supplier',
    stock: 0,
    money: -1,
    isPreorder: true,
    prefix: 'JY',
    name: '进货预订',
    sourceType: 0,
    sourceName: '',
    flowType: 'purchase_preorder',
    billTypes: { customer: 0, supplier: 11 },
  },
}
