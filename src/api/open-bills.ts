import { roundToCents } from '@/utils/numbers'
import {
  fetchBill,
  loadCustomerPendingBills,
  loadCustomerPurchasePendingBills,
  isSameBill,
  loadSupplierPendingBills,
  type PendingBillRow,
} from './pending-bills'

/** The open bills that a receipt or payment offers for a party of `partyKind`: 0 customer, 1 supplier. */
export function loadOpenBills(
  kind: 'receipt' | 'payment',
  partyKind: number,
  partyId: number,
  storeId: number,
): Promise<PendingBillRow[]> {
  if (partyKind === 1) return loadSupplierPendingBills(partyId, storeId)
  return kind === 'receipt'
    ? loadCustomerPendingBills(partyId, storeId)
    : loadCustomerPurchasePendingBills(partyId, storeId)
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
