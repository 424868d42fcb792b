/*
 * Checks the draft of an income or expense from reading to saving, and the periods its list is
 * narrowed by. The draft helper gives an expense that can be saved, and each case changes only
 * what it is about. Times are written with +08:00, while days are formatted in the zone that the
 * tests run in.
 */
import { expect, test } from 'vitest'
import { buildOther, changeStore, findProblem, newDraft, readDraft, type OtherDraft } from './document'
import { periodRange } from './periods'

const line = (accountId: number, amount: number | null) => ({ accountId, accountName: '', amount })
const draft = (change: Partial<OtherDraft> = {}): OtherDraft => ({
  ...newDraft('expense'),
  type: '房租',
  storeId: 1,
  lines: [line(1, 5)],
  ...change,
})

// An amount of 0.004 rounds to no cents, so its row counts as unfilled. A row with neither account
// nor amount is passed over, as long as another has an amount.
test.each<[string, Partial<OtherDraft>]>([
  ['', {}],
  ['请选择类型', { type: '' }],
  ['请选择单据日期', { date: '2026-02-31' }],
  ['请选择门店', { storeId: 0 }],
  ['第 2 行请填写金额', { lines: [line(1, 5), line(2, 0.004)] }],
  ['第 2 行请选择账户', { lines: [line(1, 5), line(0, 3)] }],
  ['', { lines: [line(0, null), line(1, 5)] }],
  ['请输入金额', { lines: [line(0, null)] }],
])('saving says "%s" for %o', (problem, change) => {
  expect(findProblem(draft(change))).toBe(problem)
})

test('amounts are cents, and rows without one are left out', () => {
  const lines = [line(0, null), line(1, 33.333), line(2, 33.333), line(3, 33.333)]
  const { amount, accountId, items } = buildOther(draft({ lines }))
  // Each 33.333 is rounded before adding, so the sum is 99.99; rounding only the sum of 99.999
  // would give 100. The blank row is gone before account and sort are taken.
  expect([amount, accountId]).toEqual([99.99, 1])
  expect(items.map(({ amount: part, sort }) => [part, sort])).toEqual([
    [33.33, 0],
    [33.33, 1],
    [33.33, 2],
  ])
})

test('an edited document keeps its second, unless it gets another day', () => {
  const bizDate = Date.parse('2024-03-05T09:30:05+08:00') / 1000
  const saved = readDraft('expense', { id: 9, bizDate, supplierId: 4, supplierName: '西溪农场' })
  expect(saved).toMatchObject({ date: '2024-03-05', partyKind: 1, partyId: 4, partyName: '西溪农场' })
  expect(buildOther(saved)).toMatchObject({ id: 9, bizDate, customerId: 0, supplierId: 4 })
  // 09:30:05 is 34,205 seconds into its day, so any moment of the day before lies more than 30,000
  // earlier.
  expect(buildOther({ ...saved, date: '2024-03-04' }).bizDate).toBeLessThan(bizDate - 30_000)
})

test('another store takes the accounts away, not the amounts', () => {
  const edited = draft({ lines: [line(1, 5), line(2, 7)] })
  changeStore(edited, 1, '总店')
  expect(edited.lines).toEqual([line(1, 5), line(2, 7)])
  changeStore(edited, 2, '滨江店')
  expect(edited.lines).toEqual([line(0, 5), line(0, 7)])
})

test('periods end today; a day that the month before lacks runs on', () => {
  const now = new Date('2023-03-31T09:30:00+08:00')
  const startOf = (period: number) =>
    new Date((periodRange(period, now).startDate ?? 0) * 1000).toLocaleDateString('sv')
  expect(periodRange(0, now)).toEqual({})
  // The fourth period goes back a month: February 31 runs on to March 3. The second and third
  // count today in, as 7 and 30 days.
  expect([1, 2, 3, 4].map(startOf)).toEqual(['2023-03-31', '2023-03-25', '2023-03-02', '2023-03-03'])
  expect(periodRange(1, now).endDate).toBe(Date.parse('2023-03-31T23:59:59+08:00') / 1000)
})
