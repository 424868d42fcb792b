/*
 * Checks the statements from entries to rows, the range of a month, the page behind each code and
 * the category branches. The helpers on top build entries and reduce the result to short texts, so
 * that order, headings and amounts are compared at once.
 */
import { expect, test } from 'vitest'
import { toBranches } from './branches'
import { customerStatements, supplierStatements } from './kinds'
import { monthRange, readStatement, signedMoney, type StatementEntry } from './statement'

/**
 * Reads the text as UTC+8. `monthRange` works in local time, so the month test needs to run in
 * that zone.
 */
const at = (text: string) => Date.parse(`${text}+08:00`) / 1000
/**
 * All orders share id 7, so they stay apart by their number alone.
 */
const order = (no: string, date: string, due: number, paidAmount = 0): StatementEntry => ({
  billType: 1,
  billTypeName: '销售开单',
  no,
  id: 7,
  date: at(date),
  due,
  paidAmount,
})
const rowsOf = (entries: StatementEntry[]) =>
  readStatement({}, '', entries).days.map(({ heading, rows }) => [
    heading,
    ...rows.map(({ name, no, amount }) => `${name} ${no} ${signedMoney(amount)}`),
  ])

// A is 500 - 200, then - 100, which leaves 200. B is 0.1 + 0.2 - 0.3, which floating point leaves
// just above zero; without rounding it would show a plus sign. Both keep the date of their first
// entry, so March 7 and 8 get no heading. D has no date and follows the dated days.
test('a bill is one row with what is open on it; the latest stands first, the debt from before last', () => {
  expect(
    rowsOf([
      { billType: 4, billTypeName: '', openDebt: 30 },
      order('A', '2024-03-05T18:00', 500, 200),
      order('B', '2024-03-05T09:00', 0.1),
      order('C', '2024-03-06T09:00', 0.3, 0.3),
      { ...order('A', '2024-03-07T09:00', 0, 100), billType: 3, billTypeName: '收款单' },
      { ...order('D', '2024-03-05T09:00', 5), date: 0 },
      { ...order('B', '2024-03-08T09:00', 0.2, 0.3) },
    ]),
  ).toEqual([
    ['2024.03.06 星期三', '销售开单 C 0.00'],
    ['2024.03.05 星期二', '销售开单 B 0.00', '销售开单 A +200.00'],
    ['', '销售开单 D +5.00', '期初欠款  +30.00'],
  ])
})

test('a month goes to its last second, the present one up to today', () => {
  const now = new Date('2024-03-05T09:30:00+08:00')
  // The values are compared by position, so `startDate` has to stay before `endDate` in the
  // result.
  const rangeOf = (month: string) => Object.values(monthRange(month, now))
  expect(rangeOf('2024-03')).toEqual([at('2024-03-01T00:00:00'), at('2024-03-05T23:59:59')])
  // February has 29 days in 2024, a leap year.
  expect(rangeOf('2024-02')).toEqual([at('2024-02-01T00:00:00'), at('2024-02-29T23:59:59')])
  // For December the last day is found as day 0 of a thirteenth month, which must not slip into
  // the next year.
  expect(rangeOf('2023-12')).toEqual([at('2023-12-01T00:00:00'), at('2023-12-31T23:59:59')])
})

test('a row leads to its document, by the codes of its kind of statement', () => {
  // The position in the list is the code, from 0 to 13; an empty text means that the code has no
  // page.
  const pagesOf = ({ rowUrl }: typeof customerStatements) =>
    Array.from({ length: 14 }, (_, billType) => rowUrl(billType, 9).replace('/pages/', ''))
  expect(pagesOf(customerStatements)).toEqual([
    '',
    'sales/sale-order-detail?id=9',
    'sales/sale-return-detail?id=9',
    'funds/receipt-detail?id=9',
    '',
    'purchase/order-detail?id=9',
    'purchase/purchase-return-detail?id=9',
    '',
    '',
    '',
    'sales/preorder-detail?id=9',
    '',
    'funds/other-detail?kind=income&id=9',
    'funds/other-detail?kind=expense&id=9',
  ])
  expect(pagesOf(supplierStatements)).toEqual([
    '',
    'purchase/order-detail?id=9',
    'purchase/order-detail?id=9',
    'purchase/purchase-return-detail?id=9',
    '',
    'funds/payment-detail?id=9',
    'sales/sale-order-detail?id=9',
    'sales/sale-return-detail?id=9',
    '',
    '',
    '',
    'purchase/purchase-preorder-detail?id=9',
    'funds/other-detail?kind=income&id=9',
    'funds/other-detail?kind=expense&id=9',
  ])
  // Even a listed code leads nowhere without an id.
  expect(customerStatements.rowUrl(1, 0)).toBe('')
})

test('a category narrows with all that hang below it', () => {
  const leaf = (id: number) => ({ id, name: `类${id}` })
  // Branch 1 holds 2 and 5, and 2 holds 3 and 4. A branch's ids include its own, and each level
  // moves the label in by one wide space.
  const tree = [{ ...leaf(1), children: [{ ...leaf(2), children: [leaf(3), leaf(4)] }, leaf(5)] }, leaf(6)]
  expect(toBranches(tree).map(({ label, ids }) => [label, ids])).toEqual([
    ['类1', [1, 2, 3, 4, 5]],
    ['　└ 类2', [2, 3, 4]],
    ['　　└ 类3', [3]],
    ['　　└ 类4', [4]],
    ['　└ 类5', [5]],
    ['类6', [6]],
  ])
})
