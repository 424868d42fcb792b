import type { PendingBillRow } from '@/api/open-bills'
import type { PaymentItem, PaymentView, ReceiptItem, ReceiptView } from '@/api/records'
import { billText, type SettlementKind } from './kinds'

/** A receipt or a payment: each has its own names for the same things. */
export type SavedSettlement = Partial<Omit<ReceiptView & PaymentView, 'items'>> & {
  items?: Array<Partial<ReceiptItem & PaymentItem>>
}

/** The bills that a saved document settles, as they were when it was made. */
export const readSettledBills = (kind: SettlementKind, { items }: SavedSettlement): PendingBillRow[] =>
  (items ?? []).map((item, sort) => {
    const { sourceType = 1, sourceId = 0 } = item
    return {
      id: sourceId,
      sourceType,
      sourceId,
      orderNo: item.sourceNo || item.saleOrderNo || item.purchaseNo || '',
      billType: billText(kind, sourceType),
      bizDate: item.saleBizDate ?? item.purchaseDate ?? 0,
      amount: item.saleAmount ?? item.purchaseAmount ?? 0,
      paid: item.salePaid ?? item.purchasePaid ?? 0,
      debt: item.saleDebt ?? item.debt ?? item.purchaseDebt ?? 0,
      remark: '',
      salesmanName: '',
      // A receipt gives back for what its customer returned; a payment gets money for what it sent back.
      sign: sourceType === (kind.name === 'receipt' ? 2 : 3) ? -1 : 1,
      collectionAmount: item.collectionAmount ?? item.paymentAmount ?? 0,
      sort,
    }
  })
