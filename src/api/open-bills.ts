import { roundToCents } from '@/utils/numbers'
import { readDocument } from './documents'
import { fetchAllPages } from './lists'
import {
  fetchPurchaseList,
  fetchPurchaseReturnList,
  fetchPurchaseReturnView,
  fetchPurchaseView,
} from './purchase'
import type {
  DocView,
  PagedList,
  Paging,
  PurchaseOrder,
  PurchaseReturn,
  SaleOrder,
  SaleReturn,
} from './records'
import { fetchSaleOrderList, fetchSaleOrderView, fetchSaleReturnList, fetchSaleReturnView } from './sales'

/** An open document that a receipt or payment may settle. Money is positive, whichever way it goes. */
export interface PendingBillRow {
  id: number
  /** 1 an order, 2 a sale return, 3 a purchase return. */
  sourceType: number
  sourceId: number
  orderNo: string
  /** "销售开单" */
  billType: string
  /** Epoch seconds. */
  bizDate: number
  amount: number
  paid: number
  debt: number
  remark: string
  salesmanName: string
  /** -1 when its money goes the other way than that of the receipt or payment, as with returns. */
  sign: 1 | -1
  /** What is settled now, with that sign unless another was typed. */
  collectionAmount?: number
  sort?: number
}

export const isSameBill = (one: PendingBillRow, other: PendingBillRow): boolean =>
  one.sourceType === other.sourceType && one.sourceId === other.sourceId

type Filter = { hideVoid: 1; storeId?: number } & Record<string, number>

const filterBy = (party: Record<string, number>, storeId: number): Filter => ({
  ...party,
  hideVoid: 1,
  ...(storeId > 0 ? { storeId } : {}),
})

const SETTLED = 2

/**
 * Orders with something left to pay, newest first. Settled ones aren't asked for: a list is read up to its 2000th
 * row, and the oldest debts would fall out behind them.
 */
async function fetchOpenOrders<Order extends SaleOrder | PurchaseOrder>(
  fetchList: (query: Paging) => Promise<PagedList<Order> | null>,
  filter: Filter,
  billType: string,
): Promise<PendingBillRow[]> {
  const untouched = await fetchAllPages(fetchList, { ...filter, payStatus: 0 } as Paging)
  const begun = await fetchAllPages(fetchList, { ...filter, payStatus: 1 } as Paging)
  const byId = new Map([...untouched, ...begun].map((order) => [order.id, order]))
  return [...byId.values()]
    .filter(({ payStatus, debtAmount = 0 }) => payStatus !== SETTLED && debtAmount > 0)
    .toSorted((one, other) => (other.bizDate ?? 0) - (one.bizDate ?? 0))
    .map((order) => readOrder(order, billType))
}

const readOrder = (order: SaleOrder | PurchaseOrder, billType: string): PendingBillRow => ({
  id: order.id,
  sourceType: 1,
  sourceId: order.id,
  orderNo: order.orderNo ?? '',
  billType,
  bizDate: order.bizDate ?? 0,
  amount: order.actualAmount ?? 0,
  paid: order.paidAmount ?? 0,
  debt: order.debtAmount ?? 0,
  remark: order.remark ?? '',
  salesmanName: order.salesmanName ?? '',
  sign: 1,
})

/** Older returns come without the sum that is to be refunded, or without what is left of it. */
function readSaleReturn(row: Partial<SaleReturn>): PendingBillRow {
  const { id = 0, receivableAmount = 0, refundAmount: paid = 0, debtAmount = -1 } = row
  const { discountAmount = 0, freight = 0, wipeAmount = 0, collectionDiscount = 0 } = row
  const amount =
    receivableAmount > 0
      ? receivableAmount
      : roundToCents(discountAmount - freight - wipeAmount - collectionDiscount)
  return {
    id,
    sourceType: 2,
    sourceId: id,
    orderNo: row.returnNo ?? '',
    billType: '销售退货',
    bizDate: row.returnDate ?? 0,
    amount,
    paid,
    debt: debtAmount >= 0 ? debtAmount : roundToCents(amount - paid),
    remark: row.remark ?? '',
    salesmanName: '',
    sign: -1,
  }
}

function readPurchaseReturn(row: PurchaseReturn): PendingBillRow {
  const { id, actualAmount: amount = 0, paidAmount: paid = 0 } = row
  return {
    id,
    sourceType: 3,
    sourceId: id,
    orderNo: row.returnNo ?? '',
    billType: '进货退货',
    bizDate: row.bizDate ?? 0,
    amount,
    paid,
    debt: row.debtAmount ?? roundToCents(amount - paid),
    remark: row.remark ?? '',
    salesmanName: row.salesmanName ?? '',
    sign: -1,
  }
}

/** A customer's open sales, then what is still to be refunded. */
async function loadOpenSales(customerId: number, storeId: number): Promise<PendingBillRow[]> {
  const filter = filterBy({ customerId }, storeId)
  const orders = await fetchOpenOrders<SaleOrder>(fetchSaleOrderList, filter, '销售开单')
  const returns = await fetchAllPages(fetchSaleReturnList, filter)
  const open = returns.filter(({ payStatus }) => payStatus !== SETTLED).map(readSaleReturn)
  return [...orders, ...open.filter(({ debt }) => debt > 0)]
}

/** What is open on purchases from a party, who may be a customer too. */
async function loadOpenPurchases(party: Record<string, number>, storeId: number): Promise<PendingBillRow[]> {
  const filter = filterBy(party, storeId)
  const orders = await fetchOpenOrders<PurchaseOrder>(fetchPurchaseList, filter, '进货开单')
  const returns = await fetchAllPages(fetchPurchaseReturnList, filter)
  const open = returns.filter(({ payStatus }) => payStatus !== SETTLED).map(readPurchaseReturn)
  return [...orders, ...open.filter(({ debt }) => debt > 0)]
}

/**
 * The open bills that a receipt or payment offers for a party of `partyKind`: 0 customer, 1 supplier. `storeId` 0 is
 * every store.
 */
export async function loadOpenBills(
  kind: 'receipt' | 'payment',
  partyKind: number,
  partyId: number,
  storeId: number,
): Promise<PendingBillRow[]> {
  if (partyId <= 0) return []
  if (partyKind === 1) return loadOpenPurchases({ supplierId: partyId }, storeId)
  return kind === 'receipt'
    ? loadOpenSales(partyId, storeId)
    : loadOpenPurchases({ customerId: partyId, customerType: 1 }, storeId)
}

const FRESH = { fresh: true }

/** One that a receipt or payment settles, as it stands now: `debt` is below 0 when it is overpaid. Null once it is void. */
async function fetchBill(
  kind: 'receipt' | 'payment',
  { sourceType, sourceId, sign }: PendingBillRow,
): Promise<PendingBillRow | null> {
  const read = async <T extends { isVoid: number; items?: unknown }>(
    view: Promise<DocView<T> | null>,
    toBill: (record: T) => PendingBillRow,
  ) => {
    const record = readDocument(await view)
    return record && record.isVoid !== 1 ? { ...toBill(record), sign } : null
  }
  if (sourceType === 2) return read(fetchSaleReturnView(sourceId, FRESH), readSaleReturn)
  if (sourceType === 3) return read(fetchPurchaseReturnView(sourceId, FRESH), readPurchaseReturn)
  return kind === 'receipt'
    ? read(fetchSaleOrderView(sourceId, FRESH), (order) => readOrder(order, '销售开单'))
    : read(fetchPurchaseView(sourceId, FRESH), (order) => readOrder(order, '进货开单'))
}

/** All that is open on it. */
export const wholeDebt = ({ debt, sign }: PendingBillRow): number => roundToCents(debt * sign)

export const sumOfBills = (bills: PendingBillRow[]): number =>
  roundToCents(bills.reduce((sum, { collectionAmount = 0 }) => sum + collectionAmount, 0))

/**
 * What a saved document settles is open to the document itself, beside what the service has left of the bill. Those that
 * it doesn't list as open are read afresh: void ones, and what others have paid as well, aren't offered.
 */
export async function withOwnBills(
  kind: 'receipt' | 'payment',
  open: PendingBillRow[],
  own: PendingBillRow[],
): Promise<PendingBillRow[]> {
  const isNew = (bill: PendingBillRow, at: number) =>
    !open.some((one) => isSameBill(one, bill)) && own.findIndex((one) => isSameBill(one, bill)) === at
  const others = await Promise.all(own.filter(isNew).map((bill) => fetchBill(kind, bill)))
  const reopen = (bill: PendingBillRow): PendingBillRow => {
    const mine = own.filter((one) => isSameBill(one, bill))
    if (!mine.length) return bill
    const settled = mine.reduce((sum, { collectionAmount = 0, sign }) => sum + collectionAmount * sign, 0)
    const debt = roundToCents(bill.debt + settled)
    return { ...bill, debt, paid: roundToCents(bill.amount - debt) }
  }
  return [...open, ...others.flatMap((bill) => bill ?? [])].map(reopen).filter(({ debt }) => debt > 0)
}

/** What the editors offer. A refund that was booked on its own page isn't offered, and not listed as open either. */
const isOffered = ({ sourceType, sign }: PendingBillRow) => sourceType === 1 || sign < 0

/** It is booked already, and nobody has changed it: whatever has become of the bill, it stays. */
const isUntouched = (bill: PendingBillRow, own: PendingBillRow[]) =>
  own.some((one) => isSameBill(one, bill) && one.collectionAmount === bill.collectionAmount)

/**
 * The chosen bills, as far as they are still open. Where less is open than when a bill was chosen, and less than is to
 * be settled, it takes on what is left: somebody else has settled it meanwhile.
 */
export const leftOfBills = (
  bills: PendingBillRow[],
  open: PendingBillRow[],
  own: PendingBillRow[] = [],
): PendingBillRow[] =>
  bills.flatMap((bill) => {
    if (!isOffered(bill) || isUntouched(bill, own)) return [bill]
    const now = open.find((one) => isSameBill(one, bill))
    if (!now) return []
    const { collectionAmount = 0, sign, debt } = bill
    if (now.debt >= debt || collectionAmount * sign <= now.debt) return [bill]
    return [{ ...now, collectionAmount: wholeDebt(now), sort: bill.sort }]
  })

/** What a receipt or payment settles. */
export interface ChosenBills {
  kind: 'receipt' | 'payment'
  partyKind: number
  partyId: number
  storeId: number
  bills: PendingBillRow[]
  /** Those that it settles already, as it is saved. */
  own: PendingBillRow[]
}

/** The same bills with what the service has left of them now; those that nothing has happened to are the same objects. */
export async function readWhatIsLeft({ kind, partyKind, partyId, storeId, bills, own }: ChosenBills) {
  const changed = bills.filter((bill) => !isUntouched(bill, own))
  if (partyId <= 0 || !changed.length) return bills
  const open = await loadOpenBills(kind, partyKind, partyId, storeId)
  const mine = own.filter((one) => changed.some((bill) => isSameBill(one, bill)))
  return leftOfBills(bills, await withOwnBills(kind, open, mine), own)
}
