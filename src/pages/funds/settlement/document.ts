import { sumOfBills, type ChosenBills, type PendingBillRow } from '@/api/open-bills'
import type { PaymentBody, ReceiptBody } from '@/api/records'
import { dayStartSeconds, formatDateFromSeconds, parseDay, today } from '@/utils/dates'
import { stampSecond } from '@/utils/saves/second'
import type { SettlementKind } from './kinds'
import { readSettledBills, type SavedSettlement } from './saved'

/** A receipt or payment while it is made or changed. Its amount is what its bills add up to. */
export interface SettlementDocument {
  /** 0 customer, 1 supplier. */
  partyKind: number
  partyId: number
  partyName: string
  /** Null until it is known. */
  partyDebt: number | null
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  salesmanId: number
  salesmanName: string
  /** "YYYY-MM-DD" */
  date: string
  remark: string
  bills: PendingBillRow[]
  /** All open bills of the party are still to be taken in. */
  isBringing: boolean
  /** What it was when its editing began. */
  saved: SavedFacts | null
}

interface SavedFacts {
  record: SavedSettlement
  id: number
  bizDate: number
  partyKind: number
  partyId: number
  storeId: number
  accountId: number
  accountName: string
  type: number
  paymentType: number
  discount: number
  /** Of an advance, which settles nothing. */
  advance: number | null
  own: PendingBillRow[]
}

export const newDocument = (kind: SettlementKind): SettlementDocument => ({
  partyKind: kind.name === 'receipt' ? 0 : 1,
  partyId: 0,
  partyName: '',
  partyDebt: null,
  storeId: 0,
  storeName: '',
  accountId: 0,
  accountName: '',
  salesmanId: 0,
  salesmanName: '',
  date: today(),
  remark: '',
  bills: [],
  isBringing: false,
  saved: null,
})

/** Money may go to a customer too, and come from a supplier, whom a receipt names without his id. */
function readParty(kind: SettlementKind, { customerId = 0, supplierId = 0, ...document }: SavedSettlement) {
  if (kind.name === 'receipt')
    return {
      partyKind: customerId > 0 ? 0 : 1,
      partyId: customerId,
      partyName: document.customerName ?? '',
    }
  const isSupplier = supplierId > 0
  return {
    partyKind: isSupplier ? 1 : 0,
    partyId: isSupplier ? supplierId : customerId,
    partyName: document.supplierName ?? '',
  }
}

export function readDocument(kind: SettlementKind, document: SavedSettlement): SettlementDocument {
  const { id = 0, bizDate = 0, storeId = 0, storeName = '', accountId = 0, accountName = '' } = document
  const { type = 1, paymentType = 1, discount = 0, amount = 0 } = document
  const bills = readSettledBills(kind, document)
  const party = readParty(kind, document)
  return {
    ...newDocument(kind),
    ...party,
    storeId,
    storeName,
    accountId,
    accountName,
    salesmanId: document.salesmanId ?? 0,
    salesmanName: document.salesmanName ?? '',
    date: formatDateFromSeconds(bizDate, today()),
    remark: document.remark ?? '',
    bills,
    saved: {
      record: document,
      id,
      bizDate,
      partyKind: party.partyKind,
      partyId: party.partyId,
      storeId,
      accountId,
      accountName,
      type,
      paymentType,
      discount,
      advance: bills.length ? null : amount,
      own: bills.map((bill) => ({ ...bill })),
    },
  }
}

export const totalOf = ({ bills, saved }: SettlementDocument): number => saved?.advance ?? sumOfBills(bills)

/** What the saved document settles is open to it, as long as it is for the same party and store. */
export function ownBills({ saved, partyKind, partyId, storeId }: SettlementDocument): PendingBillRow[] {
  const isSame = saved?.partyKind === partyKind && saved.partyId === partyId && saved.storeId === storeId
  return isSame ? saved.own : []
}

export function chosenBills({ name }: SettlementKind, document: SettlementDocument): ChosenBills {
  const { partyKind, partyId, storeId, bills } = document
  return { kind: name, partyKind, partyId, storeId, bills, own: ownBills(document) }
}

/** What was let off with it belongs to the one bill that it settles: with another it would be owed again. */
export const isBound = ({ saved }: SettlementDocument): boolean => saved !== null && saved.discount !== 0

/** Made elsewhere, and more than is made here: its party and store stay. */
export const isFixed = (document: SettlementDocument): boolean =>
  isBound(document) || (document.saved !== null && (document.saved.advance !== null || document.partyId <= 0))

/** What keeps a document from being saved; empty when nothing does. */
export function findProblem(kind: SettlementKind, document: SettlementDocument): string {
  const { partyKind, partyId, date, accountId, storeId, bills, saved } = document
  const { noun } = kind
  const isReceipt = kind.name === 'receipt'
  // A saved one that couldn't be made here isn't held to what is asked of a new one.
  const isOther = saved !== null && (isFixed(document) || saved.type !== 1)
  const hasParty = partyId > 0 && !(isReceipt && partyKind === 1)
  if (!hasParty && !isOther) return isReceipt ? '请选择客户' : '请选择供应商或客户'
  if (!parseDay(date)) return '请选择单据日期'
  if (accountId <= 0 && accountId !== saved?.accountId) return `请选择${noun}账户`
  const mayBeNothing = isOther && (saved.advance !== null || bills.length > 0)
  if (!mayBeNothing && !totalOf(document)) return `${noun}金额不能为 0`
  const isSettling = bills.some(({ sourceId, collectionAmount }) => sourceId > 0 && collectionAmount)
  if (isReceipt && !isOther && !isSettling) return '请选择欠款单据并填写本次收款金额'
  return storeId > 0 || storeId === saved?.storeId ? '' : '请选择门店'
}

/** The day that is shown, with the second of the tap; a saved one keeps its own. */
const readDate = ({ date, saved }: SettlementDocument): number =>
  saved && formatDateFromSeconds(saved.bizDate) === date ? saved.bizDate : stampSecond(dayStartSeconds(date))

/** `more` is what stands beside the amount. */
const readHead = <More extends object>(document: SettlementDocument, more: More) => {
  const { storeId, accountId, salesmanId, remark, saved } = document
  return {
    storeId,
    accountId,
    amount: totalOf(document),
    ...more,
    discount: saved?.discount ?? 0,
    paymentType: saved?.paymentType ?? 1,
    type: saved?.type ?? 1,
    salesmanId,
    remark,
  }
}

const readBills = ({ bills, accountId }: SettlementDocument) =>
  bills
    .filter(({ sourceId }) => sourceId > 0)
    .map(({ sourceType, sourceId, orderNo, ...bill }, sort) => ({
      source: { id: 0, sourceType, sourceId, sourceNo: orderNo },
      place: { accountId, sort },
      orderId: sourceType === 1 ? sourceId : 0,
      orderNo,
      bill,
    }))

const idOf = ({ saved }: SettlementDocument) => (saved ? { id: saved.id } : {})

export const buildReceipt = (document: SettlementDocument): ReceiptBody => ({
  bizDate: readDate(document),
  customerId: document.partyKind === 0 ? document.partyId : 0,
  ...readHead(document, {}),
  items: readBills(document).map(({ source, orderId, orderNo, bill, place }) => ({
    ...source,
    saleOrderId: orderId,
    saleOrderNo: orderNo,
    saleBizDate: bill.bizDate,
    saleAmount: bill.amount,
    salePaid: bill.paid,
    saleDebt: bill.debt,
    collectionAmount: bill.collectionAmount ?? 0,
    ...place,
  })),
  ...idOf(document),
})

export const buildPayment = (document: SettlementDocument): PaymentBody => ({
  bizDate: readDate(document),
  // The party's id, a customer's too: the service knows which from the bills.
  supplierId: document.partyId,
  ...readHead(document, { prepaidDeduct: 0 }),
  items: readBills(document).map(({ source, orderId, orderNo, bill, place }) => ({
    ...source,
    purchaseId: orderId,
    purchaseNo: orderNo,
    purchaseDate: bill.bizDate,
    purchaseAmount: bill.amount,
    purchasePaid: bill.paid,
    purchaseDebt: bill.debt,
    paymentAmount: bill.collectionAmount ?? 0,
    ...place,
  })),
  ...idOf(document),
})
