import type { SaveKind } from '@/utils/saves/saves'
import { fetchPayments, NO_NAME, payables, type PayableType } from '../payments'
import { documentPage } from './document-change'

export interface DocumentPayment {
  of: PayableType
  id: number
  amount: number
  discount: number
  accountId: number
  /** Payments tell the account by it. Saves of an earlier version lack it. */
  accountName?: string
  /** Refunds have none. */
  salesmanId?: number
  remark: string
  /** What was booked before the tap: a payment of the same amount that isn't among them is this one. */
  known: string[]
}

export const documentPayment: SaveKind<DocumentPayment> = {
  name: 'document-payment',
  noun: '收付款',
  verb: () => '入账',
  // One step of them is taken: the one of its document.
  steps: Object.entries(payables).map(([type, { noun, save, amountKey }]) => ({
    name: type,
    noun,
    path: () => save,
    body: ({ of, known: _, accountName: _name, amount, ...body }) =>
      of === type ? { ...body, [amountKey]: amount } : null,
    async find({ of, id, amount, discount, remark, accountName = '', known }) {
      const payments = await fetchPayments(of, id, { quiet: true })
      const isIt = payments?.list.some(
        (payment) =>
          !known.includes(payment.no) &&
          Math.abs(payment.amount - amount) < 0.005 &&
          Math.abs(payment.discount - discount) < 0.005 &&
          (payment.remark ?? remark).trim() === remark.trim() &&
          (!accountName || [accountName, NO_NAME].includes(payment.accountName)),
      )
      return isIt ? id : null
    },
  })),
  pageOf: documentPage,
}
