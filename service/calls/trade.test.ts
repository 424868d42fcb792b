import { beforeEach, expect, test } from 'vitest'
import { smallShop, type SmallShop } from '../testing'

let shop: SmallShop
beforeEach(async () => void (shop = await smallShop()))

const SALES = '/tenant/sales/sales'

function save(path: string, items: object[], more: object = {}) {
  const { customerId, storeId, accountId, warehouseId } = shop
  const head = { customerId, storeId, receiveAccountId: accountId, refundAccountId: accountId }
  const lines = items.map((item) => ({ warehouseId, ...item }))
  return shop.client.post(`${SALES}/${path}`, { ...head, items: lines, ...more })
}
const view = (path: string, id: number) => shop.client.get(`${SALES}/${path}/view`, { id })

test.each([
  // Half a cent as binary fractions have it: the client's 1.00, not 1.01.
  ['0.5 × 2.01', [[0.5, 2.01]], {}, [1, 1, 1]],
  [
    'three lines, each rounded',
    [
      [3, 0.335],
      [1, 10],
      [2.5, 1.99],
    ],
    {},
    [15.99, 15.99, 15.99],
  ],
  ['a percentage', [[3, 33.33]], { discount: 87.5 }, [99.99, 87.49, 87.49]],
  [
    'money off, freight, small change',
    [[1, 100]],
    { discountType: 1, discountMoney: 20, freight: 8.5, wipeAmount: 0.5 },
    [100, 80, 88],
  ],
  [
    'what the body claims besides',
    [[2, 10]],
    { totalAmount: 1, discountAmount: 1, actualAmount: 1 },
    [20, 20, 20],
  ],
  ['never below 0', [[1, 10]], { wipeAmount: 12 }, [10, 10, 0]],
] as [string, [number, number][], object, number[]][])(
  'a sale order comes to what its lines say: %s',
  async (_, lines, more, [total, discounted, due]) => {
    const items = lines.map(([quantity, price]) => ({ ...shop.cup, quantity, price }))
    const { id } = await save('sale-order/add', items, { ...more, paidAmount: due })
    expect(await view('sale-order', id)).toMatchObject({
      totalAmount: total,
      discountAmount: discounted,
      actualAmount: due,
      debtAmount: 0,
      payStatus: 2,
    })
  },
)

test('an order gives back what live returns have left of each line, batches and serials too', async () => {
  const { cup, tea, watch, boxId } = shop
  const order = await save('sale-order/add', [
    { ...cup, quantity: 5, price: 10 },
    { ...cup, unitId: boxId, quantity: 1, price: 100 },
    {
      ...tea,
      quantity: 6,
      price: 8,
      batches: [
        { batchNo: 'A', quantity: 4 },
        { batchNo: 'B', quantity: 2 },
      ],
    },
    { ...watch, quantity: 2, price: 90, snList: ['S1', 'S2'] },
  ])
  type Left = {
    orderItemId: number
    availableQuantity: number
    snList: string[]
    batches: { batchNo: string; availableQty: number }[]
  }
  const left = async (): Promise<Left[]> =>
    (await shop.client.get(`${SALES}/sale-return/returnable`, { orderId: order.id })).items
  const [cups, , teas, watches] = await left()
  const give = (items: object[]) => save('sale-return/add', items, { orderId: order.id })
  await give([
    { ...cup, quantity: 2, price: 10, orderItemId: cups!.orderItemId },
    {
      ...tea,
      quantity: 3,
      price: 8,
      orderItemId: teas!.orderItemId,
      batches: [{ batchNo: 'A', quantity: 3 }],
    },
    { ...watch, quantity: 1, price: 90, orderItemId: watches!.orderItemId, snList: ['S2'] },
  ])
  const second = await give([{ ...cup, quantity: 3, price: 10, orderItemId: cups!.orderItemId }])
  const quantities = async () => (await left()).map((item) => item.availableQuantity)
  expect(await quantities()).toEqual([0, 1, 3, 1])
  await shop.client.post(`${SALES}/sale-return/void`, { id: second.id })
  expect(await quantities()).toEqual([3, 1, 3, 1])
  const [, , teaLeft, watchLeft] = await left()
  expect(teaLeft!.batches.map(({ batchNo, availableQty }) => [batchNo, availableQty])).toEqual([
    ['A', 1],
    ['B', 2],
  ])
  expect(watchLeft!.snList).toEqual(['S1'])
  // The order itself lists both returns and keeps its own amounts.
  const { returnOrders, actualAmount } = await view('sale-order', order.id)
  expect([returnOrders.map((entry: { isVoid: number }) => entry.isVoid), actualAmount]).toEqual([[0, 1], 378])
})

test('a preorder notes what orders take, is done when nothing is left, and open again after an edit', async () => {
  const { cup, spoon, customerId, accountId } = shop
  const items = [
    { ...cup, quantity: 5, price: 10 },
    { ...spoon, quantity: 2, price: 4 },
  ]
  const { id } = await save('preorder/add', items, { billDate: '2026-03-10', depositPaid: 30 })
  const lines = (await view('preorder', id)).items as { id: number }[]
  const take = (...quantities: number[]) => {
    const transferItems = quantities.map((quantity, index) => ({ itemId: lines[index]!.id, quantity }))
    return shop.client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems })
  }
  const state = async () => {
    const { status, statusName, transferredQuantity, depositRemain } = await view('preorder', id)
    return [status, statusName, transferredQuantity, depositRemain]
  }
  await take(3)
  const source = { sourceType: 2, sourceId: id, depositDeduct: 18 }
  const order = await save('sale-order/add', [{ ...cup, quantity: 3, price: 10 }], source)
  expect(await state()).toEqual([1, '未转销售', 3, 12])
  expect(await view('sale-order', order.id)).toMatchObject({
    depositDeduct: 18,
    debtAmount: 12,
    payStatus: 1,
  })
  await take(2, 2)
  expect(await state()).toEqual([2, '已转销售', 7, 12])
  await save('preorder/edit', [{ ...cup, quantity: 6, price: 10 }, items[1]!], {
    id,
    billDate: '2026-03-10',
    depositPaid: 30,
  })
  expect(await state()).toEqual([1, '未转销售', 7, 12])
  // The deposit is money taken in; the order uses it without another payment.
  const { balance } = await shop.client.get('/tenant/funds/account/account-overview/view', { id: accountId })
  const { advanceAmount, debtAmount } = await shop.client.get('/tenant/customer/customer/mgr/view', {
    id: customerId,
  })
  expect([balance, advanceAmount, debtAmount]).toEqual([30, 12, 12])
  await shop.client.post(`${SALES}/sale-order/void`, { id: order.id })
  expect(await state()).toEqual([1, '未转销售', 7, 30])
  await shop.client.post(`${SALES}/preorder/status`, { id, status: 0 })
  await expect(take(1)).rejects.toThrow('作废')
})

test('prices are told for the unit asked for', async () => {
  const { cup, boxId, customerId } = shop
  await save('sale-order/add', [{ ...cup, quantity: 1, price: 14 }], { bizDate: shop.day('2026-03-08') })
  await save('sale-order/add', [{ ...cup, unitId: boxId, quantity: 1, price: 132 }])
  const ask = (unitId: number) =>
    shop.client.get(`${SALES}/sale-order/price-summary`, { ...cup, unitId, customerId })
  expect(await ask(cup.unitId)).toEqual({ costPrice: 10, latestPrice: 11, historyHigh: 14, historyLow: 11 })
  expect(await ask(boxId)).toEqual({ costPrice: 120, latestPrice: 132, historyHigh: 168, historyLow: 132 })
})

test('money collected on an order shows in the order, its payments, the account and the lists', async () => {
  const { cup, accountId, customerId } = shop
  const { id } = await save('sale-order/add', [{ ...cup, quantity: 10, price: 10 }], { paidAmount: 40 })
  const pay = (actualAmount: number, discount = 0) =>
    shop.client.post(`${SALES}/sale-order/save-payment`, { id, accountId, actualAmount, discount })
  await pay(50, 2)
  const { list, ...sums } = await shop.client.get(`${SALES}/sale-order/receipt-list`, { orderId: id })
  expect(sums).toEqual({ totalAmount: 98, paidAmount: 90, debtAmount: 8 })
  expect(list.map((row: Record<string, number>) => [row.collectionAmount, row.discount])).toEqual([
    [40, 0],
    [50, 2],
  ])
  const receipts = () => shop.client.get('/tenant/funds/income/receipt/list', { customerId, hideVoid: 1 })
  const [receipt] = (await receipts()).list
  await expect(shop.client.post('/tenant/funds/income/payment/void', { id: receipt.id })).rejects.toThrow(
    '不存在',
  )
  await shop.client.post('/tenant/funds/income/receipt/void', { id: receipt.id })
  expect(await view('sale-order', id)).toMatchObject({ actualAmount: 100, paidAmount: 40, debtAmount: 60 })
  expect((await receipts()).total).toBe(0)
})
