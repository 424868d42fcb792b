/*
 * Holds the words, codes and fetchers in which receipts and payments differ, so that lists and
 * details can be written once and handed a kind. The functions at the end turn a document's
 * numeric codes into text for that kind.
 */
import type { Extra } from '@/api/call'
import { fetchPaymentList, fetchPaymentView, fetchReceiptList, fetchReceiptView } from '@/api/funds'
import type { MoneyDocQuery, PagedList, Payment, PaymentView, Receipt, ReceiptView } from '@/api/records'

/** What lists and details of receipts and payments say differently. */
export interface SettlementKind {
  name: 'receipt' | 'payment'
  /** "收款" */
  noun: string
  party: '客户' | '供应商'
  /**
   * Also builds field names: rows.ts reads customerName and sends customerId from it.
   */
  partyKind: 'customer' | 'supplier'
  /** Shown for a document without a party. */
  noParty: string
  /** By the document's `type`. */
  types: { 1: string; 2: string }
  /** By the document's `paymentType`. */
  ways: readonly string[]
  /** The kind of bill behind `sourceType` 1. */
  order: string
  fetchList(query: MoneyDocQuery): Promise<PagedList<Receipt | Payment> | null>
  fetchView(id: number, extra?: Extra): Promise<ReceiptView | PaymentView | null>
}

export const receiptKind: SettlementKind = {
  name: 'receipt',
  noun: '收款',
  party: '客户',
  partyKind: 'customer',
  noParty: '散客',
  types: { 1: '收欠款', 2: '预收款' },
  ways: ['现金', '银行转账', '微信', '支付宝'],
  order: '销售开单',
  fetchList: fetchReceiptList,
  fetchView: fetchReceiptView,
}

export const paymentKind: SettlementKind = {
  name: 'payment',
  noun: '付款',
  party: '供应商',
  partyKind: 'supplier',
  noParty: '',
  types: { 1: '付欠款', 2: '预付款' },
  ways: ['现金', '银行转账', '微信', '支付宝', '承兑'],
  order: '进货开单',
  fetchList: fetchPaymentList,
  fetchView: fetchPaymentView,
}

export const settlementKinds = [receiptKind, paymentKind] as const

/**
 * Anything but 2, a missing type too, reads as 1.
 */
export const typeText = (kind: SettlementKind, type = 1): string => kind.types[type === 2 ? 2 : 1]

/**
 * Codes count from 1: 5 is 承兑 for a payment but 其他 for a receipt, which has four ways.
 */
export const wayText = (kind: SettlementKind, paymentType = 1): string => kind.ways[paymentType - 1] ?? '其他'

/**
 * Returns are named alike for both kinds; any other code falls to the kind's own order.
 */
export const billText = (kind: SettlementKind, sourceType = 1): string =>
  sourceType === 2 ? '销售退货' : sourceType === 3 ? '进货退货' : kind.order
