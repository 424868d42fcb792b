/*
 * Checks how purchases, sales and transfers move stock, cost, batches, serials and packages, and
 * what the warning, expiry and account calls answer. Each test gets a fresh small shop, posts
 * documents through its client and compares stock rows or query lists. The figures lean on what
 * the shop starts with: 20 cups and 20 spoons at 10 each, and tea in batches A with 12 and B with
 * 8.
 */
import { beforeEach, expect, test } from 'vitest'
import { smallShop, type SmallShop } from '../testing'

let shop: SmallShop
beforeEach(async () => void (shop = await smallShop()))

const QUERY = '/tenant/inventory/query'

/**
 * more is spread last into the document's head, so it can add an id; with step 'edit' the same
 * helper then changes that order.
 */
const buy = (goods: object, quantity: number, price: number, more: object = {}, step = 'add') =>
  shop.client.post(`/tenant/purchase/purchase/purchase/${step}`, {
    supplierId: shop.supplierId,
    storeId: shop.storeId,
    items: [{ ...goods, warehouseId: shop.warehouseId, quantity, price }],
    ...more,
  })
/**
 * Here more goes into the line, not into the head as in buy.
 */
const sell = (goods: object, quantity: number, more: object = {}) =>
  shop.client.post('/tenant/sales/sales/sale-order/add', {
    customerId: shop.customerId,
    items: [{ ...goods, warehouseId: shop.warehouseId, quantity, price: 30, ...more }],
  })

test('stock below 0 keeps its cost until something lifts it above', async () => {
  const { cup, books } = shop
  books.settings.allowNegativeStock = 1
  await sell(cup, 25)
  // The sale left 20 - 25 = -5. Three bought at 4 make it -2, still valued at the old cost of 10.
  await buy(cup, 3, 4)
  expect(await shop.stock(cup)).toEqual([[-2, 10, -20]])
  // Three more lift stock to 1, and from there the purchase price of 4 is its cost.
  await buy(cup, 3, 4)
  expect(await shop.stock(cup)).toEqual([[1, 4, 4]])
})

test('what a line leaves unnamed belongs to the nameless batch', async () => {
  const { tea } = shop
  // Three of the five come from A, which falls from 12 to 9. The other two are booked on the batch
  // '' and take it to -2, while B keeps its 8.
  await sell(tea, 5, { batches: [{ batchNo: 'A', quantity: 3 }] })
  const { list } = await shop.client.get(`${QUERY}/batch/list`)
  const figures = Object.fromEntries(
    list.map((row: { batchNo: string; qty: number }) => [row.batchNo, row.qty]),
  )
  expect(figures).toEqual({ A: 9, B: 8, '': -2 })
})

test('a package costs and holds what its parts do', async () => {
  const { cup, spoon, boxId, client } = shop
  const { id: packageId } = await client.post('/tenant/goods/goods/package/add', {
    name: '套装',
    items: [
      { ...cup, quantity: 3 },
      { ...spoon, unitId: boxId, quantity: 0.5 },
    ],
  })
  const held = async () =>
    (await client.post('/tenant/goods/goods/package/stock', { packageIds: [packageId] })).list[0].stock
  // Cups would do for 20 ÷ 3, so 6 packages, but half a box is 6 spoons and 20 of them fill only
  // 3. The scarcest part decides.
  expect(await held()).toBe(3)
  const ask = { packageId, skuId: 0 }
  // 3 cups and 6 spoons at 10 each cost 90.
  expect(await client.get('/tenant/sales/sales/sale-order/price-summary', ask)).toMatchObject({
    costPrice: 90,
  })
  await sell({ packageId, rowType: 1 }, 3)
  // Three packages took 9 cups and 18 spoons; the 2 spoons left fill no further package.
  expect([await held(), await shop.stock(cup), await shop.stock(spoon)]).toEqual([
    0,
    [[11, 10, 110]],
    [[2, 10, 20]],
  ])
})

test('a serial is where its latest document left it, whatever is edited later', async () => {
  const { watch } = shop
  const bring = { ...watch, snList: ['N1'] }
  const { id } = await buy(bring, 1, 50)
  await sell(watch, 1, { snList: ['N1'] })
  const edit = {
    id,
    supplierId: shop.supplierId,
    items: [{ ...bring, warehouseId: shop.warehouseId, quantity: 1, price: 60 }],
  }
  // Saved after the sale, but it is still the older document, so it must not bring the serial back
  // into stock.
  await shop.client.post('/tenant/purchase/purchase/purchase/edit', edit)
  const { list } = await shop.client.get(`${QUERY}/sn/list`, { sn: 'N1' })
  expect(list[0].status).toBe(1)
  const flow = await shop.client.get(`${QUERY}/sn/flow/list`, { snId: list[0].id })
  // Newest first: the sale left the serial at 1, sold, and the purchase before it at 0, in stock.
  expect(
    flow.list.map((row: Record<string, number>) => [row.orderType, row.changeType, row.afterStatus]),
  ).toEqual([
    [2, 2, 1],
    [4, 1, 0],
  ])
  // N1 is sold and S1 in stock; the unknown X appears in neither list.
  expect(await shop.client.post(`${QUERY}/sn/check`, { sns: ['N1', 'S1', 'X'] })).toEqual({
    exist: ['S1'],
    used: ['N1'],
  })
  await expect(buy({ ...watch, snList: ['S1'] }, 1, 50)).rejects.toThrow('S1')
  // Moved to another warehouse since: the order that brought it can still be changed.
  const late = await buy({ ...watch, snList: ['N2'] }, 1, 50)
  const places = { fromWarehouseId: shop.warehouseId, toWarehouseId: shop.backId }
  const items = [{ ...watch, qty: 1, mainQty: 1, snList: ['N2'] }]
  await shop.client.post('/tenant/inventory/stock/transfer/add', { ...places, items })
  // Needs no expect: a refusal would reject the promise and fail the test.
  await buy({ ...watch, snList: ['N2'] }, 1, 55, { id: late.id }, 'edit')
})

// Each row holds limits, then status, suggested quantity and amount. With 20 in stock, a safety
// stock of 30 asks for 10, or for 30 when maxStock is 50, at 9 apiece. Above maxStock the status
// is 2 with nothing to order. Stock equal to both limits gives no warning, and minStock plays no
// part.
test.each([
  [{ safetyStock: 30 }, [1, 10, 90]],
  [{ safetyStock: 30, maxStock: 50 }, [1, 30, 270]],
  [{ maxStock: 15 }, [2, 0, 0]],
  [{ safetyStock: 20, maxStock: 20, minStock: 99 }, undefined],
])('20 in stock under the limits %j', async (limits, expected) => {
  const { cup, warehouseId, client } = shop
  const warehouses = [{ warehouseId, ...limits }]
  await client.post('/tenant/goods/goods/mgr/batchWarning', { ids: [cup.goodsId], allSame: 0, warehouses })
  const { list } = await client.get(`${QUERY}/warning/list`)
  const rows = list.map((row: Record<string, number>) => [row.status, row.suggestQty, row.suggestAmount])
  expect(rows).toEqual(expected ? [expected] : [])
})

// Soon means fewer days left than the warning days: at age 20 ten are left, which is not under 10
// but is under 11. A warning of 0 behaves like 7, since 6 days left are soon and 7 are not. Day 30
// itself still counts as unexpired.
test.each([
  // Days since production, warning days, status: 1 soon, 2 expired, 3 neither.
  [30, 0, 1],
  [31, 0, 2],
  [24, 0, 1],
  [23, 0, 3],
  [20, 10, 3],
  [20, 11, 1],
])('keeps 30 days: after %s of them, warned %s before the end', async (age, expiryWarnDays, status) => {
  const { client, books, warehouseId, cup } = shop
  // Counts back from now to the start of a day, so the time at which the test runs does not
  // matter.
  const productionDate = books.world.days.start(books.world.now, -age)
  const sku = { prices: [{ unitId: cup.unitId }], stockRows: [{ warehouseId, stock: 2, cost: 1 }] }
  const dates = { enableShelfLife: 1, shelfLifeDays: 30, expiryWarnDays }
  const batchData = [{ warehouseId, skuKey: '', productionDate, qty: 2 }]
  await client.post('/tenant/goods/goods/mgr/add', {
    name: '奶',
    unitId: cup.unitId,
    ...dates,
    skus: [sku],
    batchData,
  })
  const found = await Promise.all(
    [1, 2, 3].map((expiryStatus) => client.get(`${QUERY}/expiry/list`, { expiryStatus })),
  )
  // The batch has to turn up under exactly one status: for 2 the totals are [0, 1, 0].
  expect(found.map(({ total }) => total)).toEqual([1, 2, 3].map((entry) => Number(entry === status)))
})

test('an account’s balance is what was typed, and goes on from there', async () => {
  const { client, accountId, cup } = shop
  const path = '/tenant/funds/account/account-overview'
  const balance = async () => (await client.get(`${path}/view`, { id: accountId })).balance
  const take = (paidAmount: number) =>
    client.post('/tenant/sales/sales/sale-order/add', {
      customerId: shop.customerId,
      receiveAccountId: accountId,
      paidAmount,
      items: [{ ...cup, warehouseId: shop.warehouseId, quantity: 1, price: 30 }],
    })
  await take(30)
  // The typed 100 replaces the 30 just received instead of adding to it; the next sale then makes
  // it 120.
  await client.post(`${path}/edit`, { id: accountId, name: '现金', balance: 100 })
  expect(await balance()).toBe(100)
  await take(20)
  expect(await balance()).toBe(120)
  await expect(client.post(`${path}/delete`, { id: accountId })).rejects.toThrow('现金')
})
