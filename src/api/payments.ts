import { get, type Extra } from './call'

const SALES = '/tenant/sales/sales'
const PURCHASE = '/tenant/purchase/purchase'

/** Documents that money is booked on afterwards, and how each names the same things. */
export const payables = {
  saleOrder: {
    noun: '收款',
    list: `${SALES}/sale-order/receipt-list`,
    idKey: 'orderId',
    save: `${SALES}/sale-order/save-payment`,
    amountKey: 'actualAmount',
  },
  saleReturn: {
    noun: '退款',
    list: `${SALES}/sale-return/refund-list`,
    idKey: 'returnId',
    save: `${SALES}/sale-return/save-refund`,
    amountKey: 'amount',
  },
  purchaseOrder: {
    noun: '付款',
    list: `${PURCHASE}/purchase/payment-list`,
    idKey: 'id',
    save: `${PURCHASE}/purchase/save-payment`,
    amountKey: 'actualAmount',
  },
  purchaseReturn: {
    noun: '收款',
    list: `${PURCHASE}/return/receipt-list`,
    idKey: 'returnId',
    save: `${PURCHASE}/return/save-receipt`,
    amountKey: 'amount',
  },
}
export type PayableType = keyof typeof payables

export interface Payment {
  no: string
  amount: number
  /** Let off with it. */
  discount: number
  accountName: string
  typeText: string
  bizDate: number
  /** Undefined where the service tells none. */
  remark: string | undefined
}

export interface Payments {
  total: number
  paid: number
  open: number
  list: Payment[]
}

type Named = Partial<Record<string, string | number>>

const PAYMENT_TYPES = ['其他', '现金', '银行转账', '微信', '支付宝']
/** Suppliers take bills of exchange, too. */
const PURCHASE_TYPES = [...PAYMENT_TYPES, '承兑']

/** Stands for an account that the service doesn't name. */
export const NO_NAME = '--'

const toPayment = (row: Named, types: string[]): Payment => ({
  no: String(row.billNo || row.refundNo || row.receiptNo || row.saleOrderNo || row.returnNo || '--'),
  amount: Number(row.collectionAmount ?? row.amount ?? row.totalAmount ?? 0),
  discount: Number(row.discount ?? 0),
  accountName: String(row.accountName || NO_NAME),
  typeText: String(row.paymentTypeText || types[Number(row.paymentType)] || '其他'),
  bizDate: Number(row.bizDate ?? 0),
  remark: row.remark === undefined ? undefined : String(row.remark),
})

/** What was booked on a document so far, as the service has it now. */
export async function fetchPayments(of: PayableType, id: number, extra?: Extra): Promise<Payments | null> {
  const { list, idKey } = payables[of]
  const types = list.startsWith(PURCHASE) ? PURCHASE_TYPES : PAYMENT_TYPES
  const reply = await get<(Named & { list?: Named[] }) | null>(list, { [idKey]: id }, extra)
  return (
    reply && {
      total: Number(reply.totalAmount ?? reply.receivableAmount ?? 0),
      paid: Number(reply.paidAmount ?? reply.refundAmount ?? reply.receiptAmount ?? 0),
      open: Number(reply.debtAmount ?? 0),
      list: (reply.list ?? []).map((row) => toPayment(row, types)),
    }
  )
}
