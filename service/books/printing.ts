import type { CloudPrinter, PrinterBinding, PrintTemplate, PrintTemplateDetail } from '@/api/records'
import type { Books } from './books'
import { dueOf } from '../ledgers/money'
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

/** What a trade document is called when it is shared. A quote alone is printed under another key. */
export const shareKeys: Record<TradeKind, string> = {
  saleOrder: 'sale_order',
  salePreorder: 'sale_order_reserve',
  saleReturn: 'sale_return',
  saleQuote: 'sale_quote',
  purchaseOrder: 'purchase_order',
  purchasePreorder: 'purchase_order_reserve',
  purchaseReturn: 'purchase_return',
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

export interface ShareRecord extends Stored {
  documentId: number
  token: string
  createTime: number
  /** 0 has no end. */
  expireAt: number
  isCancelled: boolean
  /** When it was looked at. */
  views: number[]
}

/** What a shared document says it comes to. */
export function shareTotal(books: Books, record: TradeRecord): number {
  switch (record.kind) {
    case 'salePreorder':
    case 'purchasePreorder':
      return record.discountAmount
    case 'saleQuote':
      return record.discountAmount + record.freight
    default:
      return dueOf(books, record)
  }
}
