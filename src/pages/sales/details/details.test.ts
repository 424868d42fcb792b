import { expect, test } from 'vitest'
import type { DocLine, OrderReturn, SaleOrder } from '@/api/records'
import { checkPayment } from '@/pages/documents/detail/payment'
import { sumQuantity } from '@/pages/documents/detail/shown'
import { showPreorder } from '@/pages/documents/preorders'
import { showQuote } from './offers'
import { collecting, refuseOrderVoid, showOrder } from './sale-order'
import { refunding, showReturn } from './sale-return'

const line = (fields: Partial<DocLine>) => ({ quantity: 1, ...fields }) as DocLine
const back = (fields: Partial<OrderReturn>) =>
  ({ isVoid: 0, items: [line({ quantity: 1 })], ...fields }) as OrderReturn

test('a sale order tells its amounts, less what came back alive', () => {
  const order = showOrder({
    ...{ actualAmount: 3536, paidAmount: 2000, debtAmount: 1436, depositDeduct: 100, payStatus: 1 },
    ...{ discountType: 1, discountMoney: 12, returnOrders: [] },
    items: [line({ goodsSpec: '红色- XL -', quantity: 1.5, unitName: '箱', price: 1234.5, amount: 1851.75 })],
  })
  expect(order).toMatchObject({
    lead: { label: '待收', amountText: '1,436.00' },
    money: { debt: 1436, deposit: 100 },
    lines: [
      {
        specTags: ['红色', 'XL'],
        qtyText: '1.5箱',
        priceText: '¥1234.50',
        amountText: '1,851.75',
        note: '--',
      },
    ],
  })
  expect(order.sums[0]).toEqual(['优惠金额：', '-¥ 12.00'])

  const returnOrders = [back({ discountAmount: 168 }), back({ discountAmount: 900, isVoid: 1 })]
  const less = showOrder({ actualAmount: 100, returnOrders })
  expect(less.returned).toMatchObject({ lines: [{}, {}], totalText: '168.00' })
  expect(less.due).toEqual(['应收：', '-68.00'])
  expect(less.money?.sums.total).toBe(100)
  // 60 of it are owed to the customer; freight that came back with other goods changes nothing about them.
  const unrefunded = [
    back({ discountAmount: 68, refundAmount: 8 }),
    back({ discountAmount: 20, refundAmount: 30 }),
  ]
  expect(showOrder({ debtAmount: 100, returnOrders: unrefunded }).money).toMatchObject({ returned: 60 })
})

test.each<[Partial<SaleOrder>, boolean]>([
  [{ payStatus: 0, debtAmount: 0.004 }, false],
  [{ payStatus: 0, debtAmount: 0.006 }, true],
  [{ payStatus: 2, debtAmount: 5 }, false],
  [{ isVoid: 1, debtAmount: 5 }, false],
])('%o can be collected on: %s', (order, isPayable) => {
  expect((showOrder(order).money?.debt ?? 0) > 0).toBe(isPayable)
})

test.each<[string, Partial<SaleOrder>, boolean]>([
  ['open', {}, true],
  ['paid', { paidAmount: 1 }, false],
  ['void', { isVoid: 1 }, false],
  ['with goods that came back', { returnOrders: [back({})] }, false],
  ['whose return is void', { returnOrders: [back({ isVoid: 1 })] }, true],
])('an order that is %s may be voided or not', (_, order, may) => {
  expect(refuseOrderVoid(order) === '').toBe(may)
})

test('a return works out what is still to be refunded', () => {
  const sums = { discountAmount: 100, freight: 10, wipeAmount: 0.5, collectionDiscount: 2, refundAmount: 50 }
  expect(showReturn(sums)).toMatchObject({
    lead: { label: '待退', amountText: '37.50' },
    due: ['应退：', '87.50'],
    money: { debt: 37.5 },
  })
  expect(showReturn({ ...sums, payStatus: 2 }).money?.debt).toBe(0)
  // The order's freight comes back with its goods.
  expect(showReturn({ freight: -10 }).sums).toContainEqual(['加 运费：', '10.00'])
  const items = [line({ rowType: 2 }), line({ goodsSpec: '', skuKey: '大-红', quantity: 1.25 })]
  const shown = showReturn({ items })
  expect(shown.lines).toMatchObject([{ specTags: ['大', '红'] }])
  expect(sumQuantity(shown.lines)).toBe('1.25')
})

test('a preorder offers what is left of its lines, to four decimals', () => {
  const lines = [5, 4.9999, 4.99999, 6].map((transferredQuantity) =>
    line({ quantity: 5, transferredQuantity, unitName: '箱' }),
  )
  const { lines: shown, ...preorder } = showPreorder({ status: 1, discountType: 0, items: lines })
  expect(shown.map(({ leftText }) => leftText)).toEqual(['', '0.0001箱', '', ''])
  expect(preorder.sums).toEqual([['整单折扣', '100.00%']])
  expect(showPreorder({ statusName: '未转销售' }).state).toEqual({ state: 'off', stateText: '已作废' })
})

test('a quote adds its freight and marks packages', () => {
  const items = [line({ rowType: 1, packageId: 9, quantity: 1.23456, price: 12.5 }), line({ rowType: 2 })]
  expect(showQuote({ discountAmount: 200, freight: 15, items })).toMatchObject({
    lead: { amountText: '215.00' },
    lines: [{ isPackage: true, qtyText: '1.2346', priceText: '¥12.50' }],
    isVoid: false,
  })
  expect([0, 1, 2].map((status) => showQuote({ status }).state?.stateText)).toEqual([
    '已作废',
    undefined,
    undefined,
  ])
})

const terms = { 收款: collecting, 退款: refunding }
test.each<[keyof typeof terms, number, number, number, string]>([
  ['收款', 0, 0, 1, collecting.nothing],
  ['收款', -5, 0, 1, collecting.nothing],
  ['收款', 0, 5, 0, ''],
  ['收款', 120.5, 0, 0, ''],
  ['收款', 120.51, 0, 0, collecting.tooMuch],
  // Would pay out more than is owed.
  ['收款', 125.5, -5, 1, '金额不能小于 0'],
  ['退款', 0, 5, 1, refunding.nothing],
  ['退款', 5, 0, 0, '请选择退款账户'],
  ['退款', 100, 20.5, 1, ''],
])('%s of %d with %d let off, account %d: "%s"', (title, amount, discount, accountId, refusal) => {
  expect(checkPayment({ amount, discount, accountId }, 120.5, terms[title])).toBe(refusal)
})
