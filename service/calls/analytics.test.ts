/*
 * Runs sales, stock, batch and statement calls through the client of a small shop and compares the
 * answers with sums worked out by hand. Every test starts from a fresh shop, writes its documents
 * through calls and then reads the tables that follow from them. The expected figures also rest on
 * the shop's opening stock, such as 20 cups worth 200. Rows are cut down to tuples of the chosen
 * fields, in the order of the keys.
 */
import { beforeEach, expect, test } from 'vitest'
import { smallShop, type SmallShop } from '../testing'

/**
 * Indexing gives number & string, which is never, so a picked value fits wherever it is used.
 */
type Row = Record<string, number> & Record<string, string>

let shop: SmallShop
beforeEach(async () => void (shop = await smallShop()))

const read = (path: string, keys: string[], values: Record<string, unknown> = {}) =>
  shop.client
    .get(`/tenant/${path}`, values)
    .then(({ list }) => list.map((row: Row) => keys.map((key) => row[key])))

/**
 * An item's own warehouseId wins over the shop's because it is spread later; fields in `more` win
 * over the shared ones in the same way.
 */
function save(path: string, items: object[], more: object = {}) {
  const { customerId, storeId, warehouseId } = shop
  const lines = items.map((item) => ({ warehouseId, ...item }))
  return shop.client.post(`/tenant/sales/sales/${path}/add`, { customerId, storeId, items: lines, ...more })
}

test('a box counts as its pieces, and what came back comes off', async () => {
  const { cup, spoon, tea, boxId } = shop
  await save('sale-order', [{ ...tea, unitId: boxId, quantity: 1, price: 240 }])
  const lines = [
    { ...cup, quantity: 5, price: 30 },
    { ...spoon, quantity: 6, price: 1 },
  ]
  // Comes to 5 × 30 + 6 × 1 − 10 + 7 = 153. With the box at 240 and 30 for the returned cup that
  // makes 363, for 12 + 11 − 1 = 22 pieces.
  await save('sale-order', lines, { discountType: 1, discountMoney: 10, freight: 7 })
  await save('sale-return', [{ ...cup, quantity: 1, price: 30 }], { discountAmount: 30 })

  const sales = 'analytics/sales'
  expect(await read(`${sales}/sales-stat/by-customer`, ['saleQty', 'saleAmount', 'debtAmount'])).toEqual([
    [22, 363, 363],
  ])
  expect(await read(`${sales}/staff-perf/list`, ['saleAmount', 'discountAmount', 'freight'])).toEqual([
    [363, 10, 7],
  ])
  // By pieces, though the cups brought in more than the spoons.
  expect(await read(`${sales}/hot/list`, ['rank', 'goodsName', 'saleQty'])).toEqual([
    [1, '茶叶', 12],
    [2, '勺子', 6],
    [3, '杯子', 4],
  ])
  // A box of 12 sold at 240 is a price of 20 for each piece.
  const asked = { type: 'by-goods', refId: tea.goodsId }
  expect(await read(`${sales}/sales-stat/detail`, ['price'], asked)).toEqual([[20]])
  const keys = ['quantity', 'totalCost', 'balanceQty', 'balanceCost']
  expect(await read('analytics/stock/stock-stat/flow', keys, cup)).toEqual([
    [1, 10, 16, 160],
    [5, 50, 15, 150],
    [20, 200, 20, 200],
  ])
})

test('batches move by the piece, lie where they were moved, and are gone when nothing was counted', async () => {
  const { client, tea, boxId, warehouseId, backId } = shop
  // Half a box is 6 pieces: the sale takes A from 12 to 6, and the transfer moves 6 of the 8 in B.
  const box = { ...tea, unitId: boxId }
  await save('sale-order', [
    { ...box, quantity: 0.5, price: 100, batches: [{ batchNo: 'A', quantity: 0.5 }] },
  ])
  await client.post('/tenant/inventory/stock/transfer/add', {
    fromWarehouseId: warehouseId,
    toWarehouseId: backId,
    items: [{ ...box, qty: 0.5, mainQty: 6, batches: [{ batchNo: 'B', qty: 0.5 }] }],
  })
  const batches = async (place: number) => {
    const asked = { skuId: tea.skuId, warehouseId: place }
    return Object.fromEntries(await read('inventory/query/batch/optional', ['batchNo', 'qty'], asked))
  }
  expect([await batches(warehouseId), await batches(backId)]).toEqual([
    { A: 6, B: 2 },
    { A: 0, B: 6 },
  ])
  // A confirmed count of 0 empties both batches here and leaves the other warehouse as it was.
  const items = [{ ...tea, actualStock: 0 }]
  const { id } = await client.post('/tenant/inventory/stock/check/add', { warehouseId, items })
  await client.post('/tenant/inventory/stock/check/confirm', { id })
  expect([await batches(warehouseId), await batches(backId)]).toEqual([
    { A: 0, B: 0 },
    { A: 0, B: 6 },
  ])
})

test('a statement parts what was owed before its first day from what came since', async () => {
  const { cup, customerId, day } = shop
  for (const [date, price] of [
    ['2026-03-08', 100],
    ['2026-03-09', 20],
    ['2026-03-10', 3],
  ] as const) {
    await save('sale-order', [{ ...cup, quantity: 1, price }], { bizDate: day(date) })
  }
  const period = { startDate: day('2026-03-09'), endDate: day('2026-03-10') }
  const rows = await read(
    'funds/reconciliation/customer-recon/list',
    ['id', 'openDebt', 'periodDebt', 'totalDebt'],
    period,
  )
  // 100 was owed before 9 March; 20 + 3 came within the period.
  expect(rows).toContainEqual([customerId, 100, 23, 123])
})
