import { randomBytes } from 'node:crypto'
import type {
  CloudPrinter,
  PrinterBinding,
  PrintTaskBody,
  PrintTemplate,
  PrintTemplateDetail,
} from '@/api/records'
import { cents } from '../frame/numbers'
import { dueOf, standing } from '../ledgers/money'
import { MAIN } from './accounts'
import type { Books } from './books'
import type { TradeKind, TradeRecord } from './documents'
import type { Stored } from './table'

/** What is printed, by its key, with its title. */
export const PRINT_TITLES = {
  sale_order: '销售单',
  sale_order_reserve: '销售预订',
  sale_return: '销售退货',
  quotation: '销售报价',
  purchase_order: '进货单',
  purchase_order_reserve: '进货预订',
  purchase_return: '进货退货',
  transfer_order: '调拨单',
  assembly_order: '组装单',
  disassembly_order: '拆分单',
  receipt_order: '收款单',
  payment_order: '付款单',
  goods_label: '商品标签',
  serial_label: '序列号标签',
} as const

export type PrintKey = keyof typeof PRINT_TITLES

interface DocumentFace {
  /** What it is called in print and in shares. */
  print: PrintKey
  share: string
  totalLabel: string
  /** Empty for one that nobody pays. */
  paidLabel: string
}

/** How each trade document shows itself outside the shop. A quote alone has two names. */
export const documentFaces: Record<TradeKind, DocumentFace> = {
  saleOrder: { print: 'sale_order', share: 'sale_order', totalLabel: '合计金额', paidLabel: '本单实收' },
  salePreorder: {
    print: 'sale_order_reserve',
    share: 'sale_order_reserve',
    totalLabel: '合计金额',
    paidLabel: '已收订金',
  },
  saleReturn: { print: 'sale_return', share: 'sale_return', totalLabel: '应退金额', paidLabel: '已退金额' },
  saleQuote: { print: 'quotation', share: 'sale_quote', totalLabel: '报价金额', paidLabel: '' },
  purchaseOrder: {
    print: 'purchase_order',
    share: 'purchase_order',
    totalLabel: '合计金额',
    paidLabel: '本次付款',
  },
  purchasePreorder: {
    print: 'purchase_order_reserve',
    share: 'purchase_order_reserve',
    totalLabel: '合计金额',
    paidLabel: '已付订金',
  },
  purchaseReturn: {
    print: 'purchase_return',
    share: 'purchase_return',
    totalLabel: '实退金额',
    paidLabel: '已退金额',
  },
}

/** Whoever holds the link to a document, or its paper, learns that it is void: nothing is left to pay. */
export function faceOf({ kind, isVoid }: TradeRecord): DocumentFace {
  const face = documentFaces[kind]
  return isVoid ? { ...face, totalLabel: `${face.totalLabel}（已作废）`, paidLabel: '' } : face
}

export interface TemplateRecord extends Stored, PrintTemplate, PrintTemplateDetail {
  docType: PrintKey
}

/** A device as it stands in the world, bound to this tenant or not. */
export interface PrinterRecord
  extends Stored, Pick<CloudPrinter, 'name' | 'devid' | 'classify' | 'effectPtype' | 'pwidth' | 'pheight'> {
  key: string
  isBound: boolean
  isOnline: boolean
  isDefault: boolean
}

export type BindingRecord = Stored & Pick<PrinterBinding, 'printerType' | 'cloudPrinterId'>

/** Whoever holds it may look, so it can't be guessed. Codes are short: they stand in links that people see. */
export const newSecret = (isCode: boolean) => randomBytes(isCode ? 9 : 24).toString('base64url')

/** A link to a document. A token opens its picture and PDF, a code also its public page. */
export interface ShareRecord extends Stored {
  documentId: number
  secret: string
  isCode: boolean
  createTime: number
  /** 0 has no end. */
  expireAt: number
  isCancelled: boolean
  /** When it was looked at. */
  views: number[]
}

/** A price list sent to a customer, as it was set when it was made. */
export interface GoodsShareRecord extends Stored {
  secret: string
  expireAt: number
  goodsIds: number[]
  levelId: number
  levelName: string
  showPrice: number
  from: string
  customerId: number
  customerName: string
}

/** What was sent to a cloud printer. */
export interface PrintTaskRecord extends Stored, PrintTaskBody {
  createTime: number
  state: number
}

/** What a document shows as its total and as paid. */
export function shownSums(books: Books, record: TradeRecord) {
  const { discountAmount, freight, kind, paid } = record
  switch (kind) {
    case 'salePreorder':
    case 'purchasePreorder':
      return { total: discountAmount, paid }
    case 'saleQuote':
      return { total: cents(discountAmount + freight), paid: 0 }
    default:
      return { total: dueOf(books, record), paid: standing(books, record).paid }
  }
}

/** How the shop names itself to others, and where it is reached. */
export function shopFace(books: Books) {
  const { name, logo, headerPhone, headerRegion, headerAddress } = books.shop
  const owner = books.accounts.find(({ type }) => type === MAIN)
  return {
    name,
    logo,
    phone: headerPhone && headerPhone !== '--' ? headerPhone : (owner?.mobile ?? ''),
    address: `${headerRegion.replaceAll(',', '')}${headerAddress}`,
  }
}
