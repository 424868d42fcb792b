/*
 * Checks how bills are settled without a network: the list and view calls are mocked, and the real
 * code runs on their answers. The first tests follow a bill from the lists, through the part that
 * a document itself settled, to what is left when others settled it meanwhile. The later ones
 * cover the checks before saving, reading a saved document, the hand-over of picked bills and the
 * list query. Each test starts from empty lists and sets only the answers it needs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  leftOfBills,
  loadOpenBills,
  readWhatIsLeft,
  sumOfBills,
  wholeDebt,
  withOwnBills,
  type PendingBillRow,
} from '@/api/open-bills'
import { fetchPurchaseList, fetchPurchaseReturnList } from '@/api/purchase'
import { fetchSaleOrderList, fetchSaleOrderView, fetchSaleReturnList } from '@/api/sales'
import { putPendingBillPick, takePendingBillPick } from '@/store/select-pending'
import { findProblem, newDocument, ownBills, readDocument, type SettlementDocument } from './document'
import { paymentKind, receiptKind } from './kinds'
import { isFilterOn, newFilter, toQuery } from './rows'

vi.mock('@/api/sales', () => ({
  fetchSaleOrderList: vi.fn(),
  fetchSaleOrderView: vi.fn(),
  fetchSaleReturnList: vi.fn(),
}))
vi.mock('@/api/purchase', () => ({ fetchPurchaseList: vi.fn(), fetchPurchaseReturnList: vi.fn() }))

const answer = (list: object[]) => Promise.resolve({ list, total: list.length }) as never

beforeEach(() => {
  // fetchSaleOrderView isn't reset here: the one test that needs it sets its own answer.
  for (const list of [fetchSaleOrderList, fetchSaleReturnList, fetchPurchaseList, fetchPurchaseReturnList])
    vi.mocked(list).mockReset().mockReturnValue(answer([]))
})
afterEach(() => vi.useRealTimers())

const bill = (id: number, debt: number, more: Partial<PendingBillRow> = {}): PendingBillRow => ({
  id,
  sourceType: 1,
  sourceId: id,
  orderNo: `XS${id}`,
  billType: '销售开单',
  bizDate: 0,
  amount: 100,
  paid: 0,
  debt,
  remark: '',
  salesmanName: '',
  sign: 1,
  ...more,
})

test('a customer has open sales, asked for by what is paid on them, and refunds to come', async () => {
  // Only sale 1 should remain of these: 2 has another status although it shows a debt, and 3 owes
  // nothing.
  const open = [
    { id: 1, payStatus: 0, debtAmount: 120, bizDate: 5 },
    { id: 2, payStatus: 2, debtAmount: 3 },
    { id: 3, payStatus: 0, debtAmount: 0 },
  ]
  vi.mocked(fetchSaleOrderList).mockImplementation((query) =>
    answer(query.payStatus === 0 ? open : [{ id: 4, payStatus: 1, debtAmount: 7, bizDate: 9 }]),
  )
  // Return 5 has 30 - 10 = 20 to come, whatever its debtAmount says. Return 6 has no receivable,
  // so it is worked out: 50 - 5 - 0.5 - 1 = 43.5. Return 7 has a debt of 0 and drops out.
  vi.mocked(fetchSaleReturnList).mockReturnValue(
    answer([
      { id: 5, payStatus: 0, receivableAmount: 30, refundAmount: 10, debtAmount: -1 },
      { id: 6, payStatus: 0, discountAmount: 50, freight: 5, wipeAmount: 0.5, collectionDiscount: 1 },
      { id: 7, payStatus: 1, receivableAmount: 30, debtAmount: 0 },
    ]),
  )
  const bills = await loadOpenBills('receipt', 0, 12, 3)
  expect(bills.map((row) => [row.sourceType, row.sourceId, wholeDebt(row)])).toEqual([
    [1, 4, 7],
    [1, 1, 120],
    [2, 5, -20],
    [2, 6, -43.5],
  ])
  expect(fetchSaleReturnList).toHaveBeenCalledWith({
    customerId: 12,
    hideVoid: 1,
    storeId: 3,
    page: 1,
    pageSize: 100,
  })
  expect(await loadOpenBills('receipt', 0, 0, 3)).toEqual([])
})

test('a purchase return that was refunded too much is not offered; a failed list fails the whole load', async () => {
  // The first still has 10 - 4 = 6 to come back, shown as -6. The second's debt of -4 means that
  // too much was refunded.
  vi.mocked(fetchPurchaseReturnList).mockReturnValue(
    answer([
      { id: 1, payStatus: 0, actualAmount: 10, paidAmount: 4 },
      { id: 2, payStatus: 0, debtAmount: -4 },
    ]),
  )
  expect((await loadOpenBills('payment', 1, 1, 0)).map(wholeDebt)).toEqual([-6])
  // One failed list must not pass for a party without open bills.
  vi.mocked(fetchPurchaseReturnList).mockRejectedValue(new Error('offline'))
  await expect(loadOpenBills('payment', 1, 1, 0)).rejects.toThrow('offline')
})

test('a bill is open to the document that settles it: what others left, and its own part', async () => {
  const settled = (id: number) => bill(id, 100, { collectionAmount: 100 })
  const own = [
    bill(1, 100, { collectionAmount: 40 }),
    ...[2, 5, 6, 7].map(settled),
    bill(3, 30, { sourceType: 2, sign: -1, collectionAmount: -10.1 }),
  ]
  const open = [bill(1, 60), bill(3, 0.2, { sourceType: 2, sign: -1 }), bill(4, 5)]
  // Settled; void; paid twice; and partly by others.
  const left: Record<number, object> = { 2: { debtAmount: 0 }, 5: { isVoid: 1, debtAmount: 0 } }
  Object.assign(left, { 6: { debtAmount: -100 }, 7: { debtAmount: -60 } })
  vi.mocked(fetchSaleOrderView).mockImplementation((id) =>
    Promise.resolve({ id, actualAmount: 100, ...left[id] } as never),
  )
  const bills = await withOwnBills('receipt', open, own)
  // What is left now plus the own part: bill 1 has 60 + 40 = 100, refund 3 has 0.2 + 10.1 = 10.3,
  // bill 7 has -60 + 100 = 40. Bill 6 comes to -100 + 100 = 0 and bill 5 is void, so neither is
  // offered. Bill 4 has no own part and stays at 5.
  expect(bills.map(({ id, debt, paid }) => [id, debt, paid])).toEqual([
    [1, 100, 0],
    [3, 10.3, 89.7],
    [4, 5, 0],
    [2, 100, 0],
    [7, 40, 60],
  ])

  // Saved again as they are; another amount needs an open bill.
  const document = { kind: 'receipt', partyKind: 0, partyId: 1, storeId: 1, own } as const
  expect(await readWhatIsLeft({ ...document, bills: own })).toEqual(own)
  // Bill 5 is void, so its changed amount can't be kept. Bill 6 has nothing left either, yet
  // stays, as its amount is the same.
  const changed = own.map((one) => ({ ...one, collectionAmount: one.id === 5 ? 90 : one.collectionAmount }))
  const kept = await readWhatIsLeft({ ...document, bills: changed })
  expect(kept.map(({ id }) => id)).toEqual([1, 2, 6, 7, 3])
})

test('a bill that others settled meanwhile is settled as far as it is still open', () => {
  const refund = { sourceType: 2, sign: -1 } as const
  // Against what is open now, bill 1 is cut from 100 to 40, bill 3 is gone and refund 4 shrinks
  // from -10 to -6. The 30 on bill 2 still fits into 40. Bill 5 keeps its 12, more than its debt
  // of 10, which is the same as before.
  const chosen = [
    bill(1, 100, { collectionAmount: 100 }),
    bill(2, 100, { collectionAmount: 30 }),
    bill(3, 100, { collectionAmount: 100 }),
    bill(4, 10, { ...refund, collectionAmount: -10 }),
    bill(5, 10, { collectionAmount: 12 }),
    // Booked on the refund's own page: a payment doesn't list it.
    bill(6, 10, { ...refund, sign: 1, collectionAmount: 10 }),
  ]
  const open = [bill(1, 40), bill(2, 40), bill(4, 6, refund), bill(5, 10)]
  const left = leftOfBills(chosen, open)
  expect(left.map(({ id, collectionAmount }) => [id, collectionAmount])).toEqual([
    [1, 40],
    [2, 30],
    [4, -6],
    [5, 12],
    [6, 10],
  ])
  // Rows whose amount stands are the same objects, not copies; only 1 and 4 were rewritten.
  expect(left.filter((one) => chosen.includes(one)).map(({ id }) => id)).toEqual([2, 5, 6])
})

test('sums are cents', () => {
  const sum = (...amounts: number[]) =>
    sumOfBills(amounts.map((amount, id) => bill(id, 1, { collectionAmount: amount })))
  // Adding these as floats leaves a tiny remainder, and toBe forgives none.
  expect(sum(0.1, 0.2, -0.3)).toBe(0)
  expect(sum(1.1, 2.2)).toBe(3.3)
})

const filled: Partial<SettlementDocument> = {
  partyId: 1,
  accountId: 1,
  storeId: 1,
  bills: [bill(1, 5, { collectionAmount: 5 })],
}
const twoBills = (one: number, other: number) => [
  bill(1, 5, { collectionAmount: one }),
  bill(2, 5, { collectionAmount: other }),
]

// Each row holds the receipt's message, the change, and the payment's message where it differs.
// The row with partyKind 1 needs an explicit '' because only a missing third value takes the
// first. Bills of 5 and -5 add up to 0 and are refused, while 0 and -5 make -5, which passes.
test.each<[string, Partial<SettlementDocument>, payment?: string]>([
  ['', {}],
  ['请选择客户', { partyId: 0 }, '请选择供应商或客户'],
  ['请选择客户', { partyKind: 1 }, ''],
  ['请选择单据日期', { date: '2026-02-31' }],
  ['请选择收款账户', { accountId: 0 }, '请选择付款账户'],
  ['收款金额不能为 0', { bills: twoBills(5, -5) }, '付款金额不能为 0'],
  ['', { bills: twoBills(0, -5) }],
  ['请选择门店', { storeId: 0 }],
])('saving says "%s" for %o', (problem, change, payment = problem) => {
  const make = (kind: typeof receiptKind) => ({ ...newDocument(kind), ...filled, ...change })
  expect(findProblem(receiptKind, make(receiptKind))).toBe(problem)
  expect(findProblem(paymentKind, make(paymentKind))).toBe(payment)
})

test('a payment to a customer is his when it is edited', () => {
  // supplierId 0 makes the party a customer, though the name still stands in supplierName.
  const saved = { id: 9, supplierId: 0, customerType: 1, customerId: 7, supplierName: '启明小学' }
  expect(readDocument(paymentKind, saved)).toMatchObject({
    partyKind: 0,
    partyId: 7,
    partyName: '启明小学',
  })
})

test('the bills of a saved document are open to it for the same party and store alone', () => {
  const items = [{ sourceId: 5, collectionAmount: 10 }]
  const edited = readDocument(receiptKind, { id: 9, customerId: 7, storeId: 2, items })
  const count = (change: Partial<SettlementDocument>) => ownBills({ ...edited, ...change }).length
  expect([count({}), count({ partyId: 8 }), count({ storeId: 3 })]).toEqual([1, 0, 0])
})

test('what was picked is taken once; the copy on the device is good for a minute', () => {
  vi.useFakeTimers()
  const picked = [bill(1, 5)]
  putPendingBillPick(picked)
  expect(takePendingBillPick()).toEqual(picked)
  expect(takePendingBillPick()).toBeNull()

  const leaveCopy = (copy: string) => localStorage.setItem('pendingPickRows', copy)
  // The clock is frozen, so the age is exactly 60000 ms, the last that counts. An empty pick comes
  // back as [], unlike null for none.
  leaveCopy(JSON.stringify({ ts: Date.now() - 60000, rows: [] }))
  expect(takePendingBillPick()).toEqual([])
  vi.spyOn(console, 'warn').mockReturnValue()
  // One millisecond too old, without a time, not an object, and not JSON: each gives null and is
  // removed from storage.
  for (const copy of [JSON.stringify({ ts: Date.now() - 60001, rows: picked }), '{"rows":[]}', 'null', '{']) {
    leaveCopy(copy)
    expect(takePendingBillPick()).toBeNull()
    expect(localStorage.getItem('pendingPickRows')).toBeNull()
  }
})

test('a list is asked for whole days, and only for what was chosen', () => {
  const request = { page: 1, pageSize: 8, keyword: '' }
  expect(toQuery(receiptKind, newFilter(), request)).toEqual({ ...request, hideVoid: 1 })
  const filter = {
    ...newFilter(),
    startDate: '2024-03-05',
    endDate: '2024-03-05',
    partyId: 4,
    hideVoid: false,
  }
  // The same day at both ends spans 00:00:00 to 23:59:59 at +08:00, and a payment sends its party
  // as supplierId.
  expect(toQuery(paymentKind, filter, request)).toEqual({
    ...request,
    hideVoid: 0,
    startDate: Date.parse('2024-03-05T00:00:00+08:00') / 1000,
    endDate: Date.parse('2024-03-05T23:59:59+08:00') / 1000,
    supplierId: 4,
  })
  expect([isFilterOn(newFilter()), isFilterOn(filter)]).toEqual([false, true])
})
