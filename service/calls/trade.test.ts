/*
 * Drives the trade calls through a client and checks what they do to amounts, stock, deposits,
 * accounts and statistics. Each test gets a small shop of its own; save posts a document with the
 * shop's usual customer, store, account and warehouse, and view reads one back. Within a test the
 * steps build on each other, since stock and money carry over from one request to the next. Where
 * no request is wanted for a change, a test sets it in shop.books directly. The expected figures
 * rest on the shop's opening stock and costs, such as 20 cups that cost 10 each and come 12 to a
 * box.
 */
import { beforeEach, expect, test } from 'vitest'
import { smallShop, type SmallShop } from '../testing'

let shop: SmallShop
// A new shop per test, because the tests sell stock, void documents and switch settings. The void
// keeps the hook from returning the shop; Vitest gives a meaning to what a hook returns.
beforeEach(async () => void (shop = await smallShop()))

const SALES = '/tenant/sales/sales'

/**
 * The account goes out under both names, so one head serves orders and returns. Whatever is in
 * more comes last and wins over the defaults, and an item can likewise name another warehouse.
 */
function save(path: string, items: object[], more: object = {}) {
  const { customerId, storeId, accountId, warehouseId } = shop
  const head = { customerId, storeId, receiveAccountId: accountId, refundAccountId: accountId }
  const lines = items.map((item) => ({ warehouseId, ...item }))
  return shop.client.post(`${SALES}/${path}`, { ...head, items: lines, ...more })
}
const view = (path: string, id: number) => shop.client.get(`${SALES}/${path}/view`, { id })

// Each case expects the total, the sum after discount, and what is due. Rounding line by line
// gives 1.01 + 10 + 4.98 = 15.99, where the bare products would add up to 15.98. 87.5 percent of
// 99.99 is 87.49. Money off leaves 100 - 20 = 80, and freight and small change make it 80 + 8.5 -
// 0.5 = 88. Amounts claimed in the body change nothing, and 10 - 12 ends at 0.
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
    // Paying exactly what is due must leave no debt and payStatus 2, also in the case where
    // nothing is due.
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
  // Comes to 50 + 100 + 48 + 180 = 378. Cups are sold twice, by the piece and by the box, so that
  // the returns must tell two lines of one SKU apart.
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
  // Asks again at each call, so it shows the state after the latest return or void.
  const left = async (): Promise<Left[]> =>
    (await shop.client.get(`${SALES}/sale-return/returnable`, { orderId: order.id })).items
  // The order of the items is that of the order's lines; the box in second place is left out here.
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
  // Cups 5 - 2 - 3 = 0, the box untouched, tea 6 - 3 = 3, watches 2 - 1 = 1.
  expect(await quantities()).toEqual([0, 1, 3, 1])
  await shop.client.post(`${SALES}/sale-return/void`, { id: second.id })
  // Voiding the second return frees its 3 cups again and leaves the first return's effect alone.
  expect(await quantities()).toEqual([3, 1, 3, 1])
  const [, , teaLeft, watchLeft] = await left()
  // The 3 came out of A, so A has 4 - 3 = 1 left and B keeps its 2.
  expect(teaLeft!.batches.map(({ batchNo, availableQty }) => [batchNo, availableQty])).toEqual([
    ['A', 1],
    ['B', 2],
  ])
  expect(watchLeft!.snList).toEqual(['S1'])
  // The order itself lists both returns and keeps its own amounts.
  const { returnOrders, actualAmount } = await view('sale-order', order.id)
  expect([returnOrders.map((entry: { isVoid: number }) => entry.isVoid), actualAmount]).toEqual([[0, 1], 378])
  // Half of a box can come back by the piece.
  await give([{ ...cup, quantity: 6, price: 8, orderItemId: (await left())[1]!.orderItemId }])
  // A box holds 12, so 6 pieces leave 0.5 of it. The line of single cups stays at 3, because the
  // return named the box's line.
  expect(await quantities()).toEqual([3, 0.5, 3, 1])
})

test('what comes back of an order is what was sold, whatever the package and the box hold by now', async () => {
  const { client, cup, spoon, boxId, books, stock } = shop
  const bundle = { name: '礼盒', unitId: cup.unitId, tierPrices: {} }
  const items = [{ ...spoon, quantity: 3 }]
  const { id: packageId } = await client.post('/tenant/goods/goods/package/add', { ...bundle, items })
  const { id: orderId } = await save('sale-order/add', [
    { rowType: 1, packageId, unitId: cup.unitId, quantity: 2, price: 30 },
    { ...cup, unitId: boxId, quantity: 1, price: 100 },
  ])
  const left = async () => (await client.get(`${SALES}/sale-return/returnable`, { orderId })).items
  const pieces = async () => [(await stock(spoon))[0]![0], (await stock(cup))[0]![0]]
  // Two packages of 3 spoons take 6 of 20, and the box takes 12 of 20 cups.
  expect(await pieces()).toEqual([14, 8])
  const changed = { ...bundle, id: packageId, items: [{ ...spoon, quantity: 1 }] }
  await client.post('/tenant/goods/goods/package/edit', changed)
  // Package and box are changed after the sale, the box directly in the books, so that old and new
  // contents give different results below.
  books.goods.get(cup.goodsId)!.unitLinks.find(({ unitId }) => unitId === boxId)!.rate = 10
  const back = (await left()).map((item: object) => ({ ...item, quantity: 1, price: 10 }))
  await save('sale-return/add', back, { orderId })
  // One package brings back 3 spoons and the box 12 cups, as sold. By the new contents it would be
  // 15 and 18.
  expect(await pieces()).toEqual([17, 20])
  expect((await left()).map((item: { availableQuantity: number }) => item.availableQuantity)).toEqual([1, 0])
})

test('a preorder notes what orders take, is done when nothing is left, and open again after an edit', async () => {
  const { cup, spoon, customerId, accountId } = shop
  const items = [
    { ...cup, quantity: 5, price: 10 },
    { ...spoon, quantity: 2, price: 4 },
  ]
  const { id } = await save('preorder/add', items, { billDate: '2026-03-10', depositPaid: 30 })
  const lines = (await view('preorder', id)).items as { id: number }[]
  // Notes quantities against the preorder's lines by position: take(2, 2) is 2 of the first line
  // and 2 of the second.
  const take = (...quantities: number[]) => {
    const transferItems = quantities.map((quantity, index) => ({ itemId: lines[index]!.id, quantity }))
    return shop.client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems })
  }
  const state = async () => {
    const { status, statusName, transferredQuantity, depositRemain } = await view('preorder', id)
    return [status, statusName, transferredQuantity, depositRemain]
  }
  await take(3)
  // Names the preorder as the order's source and draws 18 of its deposit of 30.
  const source = { sourceType: 2, sourceId: id, depositDeduct: 18 }
  const order = await save('sale-order/add', [{ ...cup, quantity: 3, price: 10 }], source)
  // The 3 were noted by take, and the 12 is the deposit less the order's 18. The order itself,
  // worth 30, still has 30 - 18 = 12 open.
  expect(await state()).toEqual([1, '未转销售', 3, 12])
  expect(await view('sale-order', order.id)).toMatchObject({
    depositDeduct: 18,
    debtAmount: 12,
    payStatus: 1,
  })
  await take(2, 2)
  // 3 + 2 cups and 2 spoons cover both lines. The deposit stays at 12, since no further order drew
  // on it.
  expect(await state()).toEqual([2, '已转销售', 7, 12])
  await save('preorder/edit', [{ ...cup, quantity: 6, price: 10 }, items[1]!], {
    id,
    billDate: '2026-03-10',
    depositPaid: 30,
  })
  // One cup more than before is asked for, 6 against 5 taken, so the preorder is open again while
  // the 7 noted so far are kept.
  expect(await state()).toEqual([1, '未转销售', 7, 12])
  // The deposit is money taken in; the order uses it without another payment.
  const { balance } = await shop.client.get('/tenant/funds/account/account-overview/view', { id: accountId })
  const { advanceAmount, debtAmount } = await shop.client.get('/tenant/customer/customer/mgr/view', {
    id: customerId,
  })
  // The account got the 30 once. Of these 12 are still the customer's advance, and the 12 of debt
  // are the order's open rest.
  expect([balance, advanceAmount, debtAmount]).toEqual([30, 12, 12])
  await shop.client.post(`${SALES}/sale-order/void`, { id: order.id })
  // Voiding the order returns its share of the deposit but does not undo the quantities that were
  // noted.
  expect(await state()).toEqual([1, '未转销售', 7, 30])
  // Status 0 voids the preorder, after which nothing more can be taken from it.
  await shop.client.post(`${SALES}/preorder/status`, { id, status: 0 })
  await expect(take(1)).rejects.toThrow('作废')
})

test('prices are told for the unit asked for', async () => {
  const { cup, boxId, customerId } = shop
  // Dated back so that the sale by the box is the latest one.
  await save('sale-order/add', [{ ...cup, quantity: 1, price: 14 }], { bizDate: shop.day('2026-03-08') })
  await save('sale-order/add', [{ ...cup, unitId: boxId, quantity: 1, price: 132 }])
  const ask = (unitId: number) =>
    shop.client.get(`${SALES}/sale-order/price-summary`, { ...cup, unitId, customerId })
  // The box at 132 is 11 a piece. Asked by the box, the same sales read 11 × 12 = 132 and 14 × 12
  // = 168, and the cost 10 × 12 = 120.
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
  // The discount lowers what is due, 100 - 2 = 98, and does not count as paid: 40 + 50 = 90 leaves
  // 8.
  expect(sums).toEqual({ totalAmount: 98, paidAmount: 90, debtAmount: 8 })
  // The first row is the money that came with the order, the second the receipt made by pay.
  expect(list.map((row: Record<string, number>) => [row.collectionAmount, row.discount])).toEqual([
    [40, 0],
    [50, 2],
  ])
  const receipts = () => shop.client.get('/tenant/funds/income/receipt/list', { customerId, hideVoid: 1 })
  const [receipt] = (await receipts()).list
  // A receipt's id is not accepted by the call for payments, though both lie under the same path.
  await expect(shop.client.post('/tenant/funds/income/payment/void', { id: receipt.id })).rejects.toThrow(
    '不存在',
  )
  await shop.client.post('/tenant/funds/income/receipt/void', { id: receipt.id })
  // The void takes back the 50 and the discount of 2 together, so the order is due in full again.
  expect(await view('sale-order', id)).toMatchObject({ actualAmount: 100, paidAmount: 40, debtAmount: 60 })
  expect((await receipts()).total).toBe(0)
})

test('a new store has cash of its own, which leaves with it unless it holds money', async () => {
  const { client, cup } = shop
  const cashOf = async (name: string) => {
    const { list } = await client.get('/tenant/funds/account/account-overview/list')
    const rows = list as { id: number; name: string; storeName: string; balance: number }[]
    return rows.find((row) => row.storeName === name && row.name === '现金')
  }
  const stores = '/tenant/settings/shop/store'
  // The last column is the balance expected after the store is deleted; undefined means that the
  // account is gone.
  for (const [name, paidAmount, left] of [
    ['甲店', 30, 30],
    ['乙店', 0, undefined],
  ] as const) {
    await client.post(`${stores}/add`, { name })
    // The store just added is the last one in the books.
    const storeId = shop.books.stores.all().at(-1)!.id
    const receiveAccountId = (await cashOf(name))!.id
    await save('sale-order/add', [{ ...cup, quantity: 3, price: 10 }], {
      storeId,
      receiveAccountId,
      paidAmount,
    })
    expect((await cashOf(name))?.balance).toBe(paidAmount)
    await client.post(`${stores}/delete`, { id: storeId })
    expect((await cashOf(name))?.balance).toBe(left)
  }
})

test('a return refunds its goods less freight; the first one takes the order’s collecting discount over', async () => {
  const { cup, accountId } = shop
  const { id } = await save('sale-order/add', [{ ...cup, quantity: 5, price: 10 }])
  // Of the 50 due, 40 are paid and 6 waived. These 6 are what the first return has to take over.
  await shop.client.post(`${SALES}/sale-order/save-payment`, { id, accountId, actualAmount: 40, discount: 6 })
  const give = async (price: number, more: object) => {
    const body = { orderId: id, discountAmount: price, ...more }
    const made = await save('sale-return/add', [{ ...cup, quantity: 1, price }], body)
    const { receivableAmount, collectionDiscount, debtAmount, payStatus } = await view('sale-return', made.id)
    return [receivableAmount, collectionDiscount, debtAmount, payStatus]
  }
  // 10 - 2 freight - 6 discount = 2, of which 1 is refunded.
  expect(await give(10, { freight: 2, refundAmount: 1 })).toEqual([2, 6, 1, 1])
  // A negative freight adds to the refund, 10 + 3 - 0.5 = 12.5, and the discount is not taken off
  // a second time.
  expect(await give(10, { freight: -3, wipeAmount: 0.5, refundAmount: 12.5 })).toEqual([12.5, 0, 0, 2])
  // A small return after dear freight: the customer still owes.
  expect(await give(1, { freight: 4 })).toEqual([-3, 0, -3, 2])
  // What the customer waives when he is paid comes off, too.
  const made = await save('sale-return/add', [{ ...cup, quantity: 1, price: 10 }], { discountAmount: 10 })
  // The return made just above names no order, so it has no discount to take over. Of its 10, 4
  // are paid and 1 is waived, which leaves 5.
  const refund = { id: made.id, accountId, amount: 4, discount: 1 }
  await shop.client.post(`${SALES}/sale-return/save-refund`, refund)
  expect(await view('sale-return', made.id)).toMatchObject({ collectionDiscount: 1, debtAmount: 5 })
  // Refunded in full it stays settled, though it is void.
  await shop.client.post(`${SALES}/sale-return/save-refund`, { ...refund, amount: 5, discount: 0 })
  await shop.client.post(`${SALES}/sale-return/void`, { id: made.id })
  expect(await view('sale-return', made.id)).toMatchObject({ refundAmount: 9, debtAmount: 0, payStatus: 2 })
})

// The columns are money paid, deposit used, the expected status and the open rest of an order of
// 100. One cent open still counts as status 1, and deposit and money together can settle the
// order.
test.each([
  [0, 0, 0, 100],
  [30, 0, 1, 70],
  [0, 20, 1, 80],
  [99.99, 0, 1, 0.01],
  [80, 20, 2, 0],
])(
  'paid %s and %s of a deposit is status %s, %s open',
  async (paidAmount, depositDeduct, payStatus, debtAmount) => {
    const line = { ...shop.cup, quantity: 10, price: 10 }
    const preorder = await save('preorder/add', [line], { billDate: '2026-03-10', depositPaid: 20 })
    const source = { sourceType: 2, sourceId: preorder.id, depositDeduct }
    const { id } = await save('sale-order/add', [line], { ...source, paidAmount })
    expect(await view('sale-order', id)).toMatchObject({ payStatus, debtAmount, paidAmount })
    // The list's filter has to agree with the status in the view. The shop is new, so this order
    // is the only one that it can find.
    const { list } = await shop.client.get(`${SALES}/sale-order/list`, { payStatus })
    expect(list.map((row: { id: number }) => row.id)).toEqual([id])
  },
)

test('an edit keeps the lines that it sends again, whatever their order, and what hangs on them', async () => {
  const { cup, boxId } = shop
  const items = [
    { ...cup, quantity: 3, price: 10 },
    { ...cup, unitId: boxId, quantity: 1, price: 100 },
  ]
  const { id } = await save('sale-order/add', items)
  // Pairs the unit with the line's id, so that a kept id is seen to move along with its goods.
  const ids = async () =>
    (await view('sale-order', id)).items.map((item: { id: number; unitId: number }) => [item.unitId, item.id])
  const before = await ids()
  await save('sale-order/edit', items.toReversed(), { id })
  expect(await ids()).toEqual(before.toReversed())

  const back = [{ ...cup, quantity: 1, price: 10, orderItemId: before[0][1] }]
  const made = await save('sale-return/add', back, { orderId: id })
  // Sends 0 for both links to the order. They must survive the edit, or the order would not show 3
  // - 2 = 1 cup left below.
  await save('sale-return/edit', [{ ...back[0], quantity: 2, orderItemId: 0 }], { id: made.id, orderId: 0 })
  const left = await shop.client.get(`${SALES}/sale-return/returnable`, { orderId: id })
  expect(left.items.map((item: { availableQuantity: number }) => item.availableQuantity)).toEqual([1, 1])
})

test('what is sold below 0 is refused once it goes lower still', async () => {
  const { cup, spoon, books } = shop
  books.settings.allowNegativeStock = 1
  // Takes 20 cups down to -5. The setting is then turned off with the stock already below 0.
  const { id } = await save('sale-order/add', [{ ...cup, quantity: 25, price: 10 }])
  books.settings.allowNegativeStock = 0
  await expect(save('sale-order/add', [{ ...cup, quantity: 1, price: 10 }])).rejects.toThrow('杯子库存不足')
  await save('sale-order/add', [{ ...spoon, quantity: 1, price: 10 }])
  // An edit to 23 raises the stock from -5 to -3, which is allowed although it stays negative. 24
  // would lower it to -4 and is refused.
  await save('sale-order/edit', [{ ...cup, quantity: 23, price: 10 }], { id })
  await expect(save('sale-order/edit', [{ ...cup, quantity: 24, price: 10 }], { id })).rejects.toThrow(
    '库存不足',
  )
})

test('a batch gives no more than lies in it, unless stock may go below 0', async () => {
  const { tea, books } = shop
  // An id of 0 makes a new order; any other edits that order.
  const sell = (batchNo: string, quantity: number, id = 0) => {
    const items = [{ ...tea, quantity, price: 10, batches: [{ batchNo, quantity }] }]
    return save(id ? 'sale-order/edit' : 'sale-order/add', items, { id })
  }
  await expect(sell('B', 9)).rejects.toThrow('茶叶批次B库存不足')
  const { id } = await sell('B', 8)
  // Selling the same 8 again in an edit passes, because the order's own earlier quantity is not
  // held against it.
  await sell('B', 8, id)
  await expect(sell('C', 1)).rejects.toThrow('批次C库存不足')
  // What names none is bound by the goods' stock alone.
  await save('sale-order/add', [{ ...tea, quantity: 1, price: 10 }])
  books.settings.allowNegativeStock = 1
  // B is empty by now, so this succeeds only through the setting.
  await sell('B', 1)
})

test('what a sale came to is shared out over its goods to the cent', async () => {
  const { cup, spoon, tea } = shop
  const items = [cup, spoon, tea].map((goods) => ({ ...goods, quantity: 1, price: 5 }))
  await save('sale-order/add', items, { discountType: 1, discountMoney: 5 })
  const { list } = await shop.client.get('/tenant/analytics/sales/sales-stat/by-goods')
  const amounts = list.map((row: { saleAmount: number }) => row.saleAmount)
  // 15 less 5 is 10, and a third of it has no exact cents. One line has to carry the odd cent, or
  // the shares would add up to 9.99; which one is left open by sorting.
  expect(amounts.toSorted()).toEqual([3.33, 3.33, 3.34])
})

test('sales by goods add up to the summary less freight, with returns taken off and void ones left out', async () => {
  const { cup, spoon } = shop
  const lines = [
    { ...cup, quantity: 1, price: 33.33 },
    { ...spoon, quantity: 2, price: 20 },
  ]
  await save('sale-order/add', lines, { discount: 90, freight: 5 })
  await save('sale-return/add', [{ ...spoon, quantity: 1, price: 18 }], { discountAmount: 18 })
  // The same lines once more, voided at once: they must leave no trace in the sums.
  const { id } = await save('sale-order/add', lines)
  await shop.client.post(`${SALES}/sale-order/void`, { id })
  const STAT = '/tenant/analytics/sales/sales-stat'
  // Freight counts as sales but not as profit: 66 + 5 - 18 = 53, and 66 - 18 - 20 = 28, which is
  // 52.83 percent of 53.
  const { summary, list } = await shop.client.get(`${STAT}/list`)
  // 66.00 after discount, less 18 returned; 30 of cost less 10 that came back.
  expect(summary).toEqual({ saleAmount: 53, orderCnt: 1, profitAmount: 28, profitRate: 52.83 })
  // Newest first: the void order counts 0, the return takes off 18 - 10 = 8, and the order earns
  // 66 - 30 = 36.
  expect(list.map((row: { profitAmount: number }) => row.profitAmount)).toEqual([0, -8, 36])
  const goods = await shop.client.get(`${STAT}/by-goods`)
  // The discount is spread over the goods: 90 percent of 33.33 is 30.00, and 36 for the spoons
  // less 18 returned is 18. Together they make 48, the summary without its freight of 5.
  expect(
    goods.list.map((row: Record<string, unknown>) => [row.goodsName, row.saleQty, row.saleAmount]),
  ).toEqual([
    ['杯子', 1, 30],
    ['勺子', 1, 18],
  ])
})
