import { roundToCents } from '@/utils/numbers'
import {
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
 * What a saved document settles is open to the document itself: the service tells what the others left. Bills that
 * it settles to the end aren't listed any more, and come from the document.
 */
export function withOwnBills(open: PendingBillRow[], own: PendingBillRow[]): PendingBillRow[] {
  const settledBy = (bill: PendingBillRow) =>
    own
      .filter((one) => isSameBill(one, bill))
      .reduce((sum, { collectionAmount = 0, sign }) => sum + collectionAmount * sign, 0)
  const reopen = (bill: PendingBillRow, debt: number): PendingBillRow => ({
    ...bill,
    debt,
    paid: roundToCents(bill.amount - debt),
  })
  const isNew = (bill: PendingBillRow, at: number) =>
    !open.some((one) => isSameBill(one, bill)) && own.findIndex((one) => isSameBill(one, bill)) === at
  return [
    ...open.map((bill) => {
      const settled = settledBy(bill)
      return settled ? reopen(bill, roundToCents(bill.debt + settled)) : bill
    }),
    ...own.filter(isNew).map((bill) => reopen(bill, roundToCents(settledBy(bill)))),
  ]
}

/** What the editors offer. A refund that was booked on its own page isn't offered, and not listed as open either. */
const isOffered = ({ sourceType, sign }: PendingBillRow) => sourceType === 1 || sign < 0

/**
 * The chosen bills, as far as they are still open. Where less is open than when a bill was chosen, and less than is to
 * be settled, it takes on what is left: somebody else has settled it meanwhile.
 */
export const leftOfBills = (bills: PendingBillRow[], open: PendingBillRow[]): PendingBillRow[] =>
  bills.flatMap((bill) => {
    if (!isOffered(bill)) return [bill]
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
  if (partyId <= 0 || !bills.length) return bills
  const open = await loadOpenBills(kind, partyKind, partyId, storeId)
  return leftOfBills(bills, withOwnBills(open, own))
}
