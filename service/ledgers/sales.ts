import type { Books } from '../books/books'
import type { TradeLine, TradeRecord } from '../books/documents'
import { newestFirst } from '../frame/lists'
import { cents, sumCents, tidy } from '../frame/numbers'
import { lineAmount } from '../trade/amounts'
import { tradeSpecs } from '../trade/kinds'
import { dueOf } from './money'
import { movementsOf } from './stock'

/** A sale order, or a return that comes off: amounts of returns are negative. */
export interface Sale {
  record: TradeRecord
  amount: number
  /** Of the goods alone, without freight. */
  goodsAmount: number
  cost: number
  profit: number
}

export function saleOf(books: Books, record: TradeRecord): Sale {
  const sign = tradeSpecs[record.kind].money
  const amount = cents(sign * dueOf(books, record))
  const cost = cents(-sumCents(movementsOf(books, record.id), (movement) => movement.value))
  const goodsAmount = cents(amount - record.freight)
  // A void one still tells what it was about; it earned nothing.
  const profit = record.isVoid ? 0 : cents(goodsAmount - cost)
  return { record, amount, goodsAmount, cost, profit }
}

const sortSales = (books: Books) =>
  books.trades
    .all()
    .filter(({ kind }) => kind === 'saleOrder' || kind === 'saleReturn')
    .toSorted(newestFirst)
    .map((record) => saleOf(books, record))

/** Sale orders and returns of a period, newest first; void ones are listed but count nowhere. */
export const salesOf = (books: Books, isInPeriod: (time: number) => boolean): Sale[] =>
  books.derive(sortSales).filter(({ record }) => isInPeriod(record.date))

export const percentOf = (profit: number, amount: number) => (amount ? cents((100 * profit) / amount) : 0)

/** What a set of sales comes to; orders count, returns only come off. */
export function salesFigures(sales: Sale[]) {
  const live = sales.filter(({ record }) => !record.isVoid)
  const saleAmount = sumCents(live, (sale) => sale.amount)
  const profitAmount = sumCents(live, (sale) => sale.profit)
  return {
    saleAmount,
    orderCnt: live.filter(({ record }) => record.kind === 'saleOrder').length,
    profitAmount,
    profitRate: percentOf(profitAmount, saleAmount),
  }
}

/** The share that one line has in a sale. */
export interface SaleShare {
  sale: Sale
  line: TradeLine
  /** In main units; packages count as they are. Returns are negative. */
  qty: number
  amount: number
  profit: number
}

/** Shares a sale out over its lines, to the cent: the last line takes what rounding left over. */
export function shareOut(books: Books, sale: Sale): SaleShare[] {
  const { record } = sale
  const sign = record.kind === 'saleOrder' ? 1 : -1
  const weights = record.lines.map(lineAmount)
  const total = weights.reduce((a, b) => a + b, 0)
  const costs = lineCosts(books, sale)
  let rest = sale.goodsAmount
  return record.lines.map((line, index) => {
    const isLast = index === record.lines.length - 1
    const part = total ? (weights[index] ?? 0) / total : 1 / weights.length
    const amount = isLast ? cents(rest) : cents(sale.goodsAmount * part)
    rest -= amount
    return {
      sale,
      line,
      qty: tidy(sign * line.quantity * line.rate),
      amount,
      profit: cents(amount - (costs[index] ?? 0)),
    }
  })
}

/** The document's movements in the order of its lines, packages taking one for each component. */
function lineCosts(books: Books, { record }: Sale) {
  const movements = [...movementsOf(books, record.id)]
  return record.lines.map((line) => {
    const parts = line.rowType === 1 ? line.parts.length : 1
    return cents(-sumCents(movements.splice(0, parts), (movement) => movement.value))
  })
}

/** What a customer paid for a unit of so many main units, newest first; customer 0 is anybody. */
export const soldPrices = (
  books: Books,
  customerId: number,
  rate: number,
  isWanted: (line: TradeLine) => boolean,
) =>
  salesOf(books, () => true)
    .filter(
      ({ record: { kind, isVoid, party } }) =>
        kind === 'saleOrder' &&
        !isVoid &&
        (!customerId || (party.kind === 'customer' && party.id === customerId)),
    )
    .flatMap(({ record }) => record.lines.filter(isWanted))
    .map((line) => cents((line.price / line.rate) * rate))
