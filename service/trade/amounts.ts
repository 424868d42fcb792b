import type { AssemblyRecord, TradeLine, TradeRecord } from '../books/documents'
import { cents, sumCents } from '../frame/numbers'
import { tradeSpecs } from './kinds'

export const lineAmount = ({ price, quantity }: Pick<TradeLine, 'price' | 'quantity'>) =>
  cents(price * quantity)

/** What components come to, with the fee for putting them together or taking them apart. */
export const assemblyCost = ({ items, fee }: Pick<AssemblyRecord, 'items' | 'fee'>) =>
  cents(sumCents(items, (item) => cents(item.qty * item.unitCost)) + fee)

export const goodsTotal = (lines: TradeLine[]) => sumCents(lines, lineAmount)

/** After the order discount: percent charged, or money taken off. */
export const discounted = (
  total: number,
  order: Pick<TradeRecord, 'discountType' | 'discount' | 'discountMoney'>,
) => cents(order.discountType === 1 ? total - order.discountMoney : (total * order.discount) / 100)

/** What the document comes to. Freight is added to an order and taken off a refund. */
export function amountDue(record: TradeRecord, collectingDiscount = 0) {
  const { discountAmount, freight, wipeAmount, takenDiscount } = record
  const { isReturn } = tradeSpecs[record.kind]
  const rest = wipeAmount + takenDiscount + collectingDiscount
  const due = cents(discountAmount + (isReturn ? -freight : freight) - rest)
  return isReturn ? due : Math.max(0, due)
}
