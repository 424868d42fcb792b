/*
 * Runs stocktakes, transfers, assemblies and recipes through the service's calls and checks what
 * they leave in stock, batches, serials and the account. Each test starts from a fresh small shop,
 * posts a document, reads it back and then edits, confirms, voids or deletes it. Stock is compared
 * as rows of quantity, unit cost and value, and cup and spoon both begin with 20 at 10. The order
 * of calls within a test matters, since later figures build on what earlier calls booked.
 */
import { beforeEach, expect, test } from 'vitest'
import { smallShop, type SmallShop } from '../testing'

let shop: SmallShop
// void drops the assigned value, because vitest takes a function returned from this hook for a
// teardown.
beforeEach(async () => void (shop = await smallShop()))

const STOCK = '/tenant/inventory/stock'
const post = (path: string, body: object) => shop.client.post(`${STOCK}/${path}`, body as never)
const view = (path: string, id: number) => shop.client.get(`${STOCK}/${path}/view`, { id })

const sell = (goods: object, quantity: number, more: object = {}) =>
  shop.client.post('/tenant/sales/sales/sale-order/add', {
    customerId: shop.customerId,
    storeId: shop.storeId,
    items: [{ ...goods, warehouseId: shop.warehouseId, quantity, price: 30, ...more }],
  })

test('a count keeps the books it was taken against, and adds its difference to what is there by then', async () => {
  const { cup, spoon, warehouseId } = shop
  // The spoon comes without actualStock and counts as 0, which gives its difference of -20.
  const body = { warehouseId, items: [{ ...cup, actualStock: 17 }, spoon] }
  const { id } = await post('check/add', body)
  // Sold between the count and its confirmation: 16 are left while the count was taken against 20.
  await sell(cup, 4)
  const [line, gone] = (await view('check', id)).items
  expect([line.bookStock, line.diffQty, gone.bookStock, gone.diffQty]).toEqual([20, -3, 20, -20])
  // Counted again after the sale: the first line keeps its books, the new one takes today's.
  await post('check/edit', {
    id,
    warehouseId,
    items: [
      { ...line, actualStock: 18 },
      { ...cup, id: 0, actualStock: 16 },
    ],
  })
  const edited = await view('check', id)
  expect(edited.items.map((item: { bookStock: number }) => item.bookStock)).toEqual([20, 16])
  // The lines differ by 18 - 20 = -2 and 16 - 16 = 0.
  expect(edited.totalProfitLoss).toBe(-2)
  // Neither saving nor editing a count moves stock; the 16 come from the sale alone.
  expect(await shop.stock(cup)).toEqual([[16, 10, 160]])
  // Only the first line is reported, as its books say 20 while 16 are there. The second line's 16
  // still agree.
  expect(await post('check/confirm', { id })).toEqual({
    changedCount: 1,
    changedItems: [{ goodsName: '杯子', bookStock: 20, currentStock: 16 }],
  })
  // The 16 that are there plus the difference of -2, not the 18 that were counted.
  expect(await shop.stock(cup)).toEqual([[14, 10, 140]])
  for (const step of ['confirm', 'void', 'edit'])
    await expect(post(`check/${step}`, { ...body, id })).rejects.toThrow('已完成')
})

test('batches that a count leaves out count 0, also when they were named only later', async () => {
  const { tea, warehouseId } = shop
  const count = (batches: object[], actualStock: number, more = {}) => ({
    warehouseId,
    items: [{ ...tea, actualStock, batches, ...more }],
  })
  // The first save names no batches, and its total of 20 agrees with the books.
  const { id } = await post('check/add', count([], 20))
  const [line] = (await view('check', id)).items
  // Sending the line's id keeps the books of the first save. Batch B is not named here, yet the
  // view shows its 8 booked pieces as counted 0.
  await post('check/edit', { id, ...count([{ batchNo: 'A', actualQty: 13 }], 13, { id: line.id }) })
  const [{ batches }] = (await view('check', id)).items
  const figures = batches.map((row: Record<string, unknown>) => [
    row.batchNo,
    row.bookQty,
    row.actualQty,
    row.diffQty,
  ])
  expect(figures).toEqual([
    ['A', 12, 13, 1],
    ['B', 8, 0, -8],
  ])
  await post('check/confirm', { id })
  const { list } = await shop.client.get('/tenant/inventory/query/batch/list')
  // A goes from 12 to 13; B has come down to 0 and is no longer listed.
  expect(list.map((row: Record<string, unknown>) => [row.batchNo, row.qty])).toEqual([['A', 13]])
})

test('serials: found ones come in, missing ones go out once as many are listed as counted', async () => {
  const { watch, warehouseId } = shop
  const status = async () => {
    const { list } = await shop.client.get('/tenant/inventory/query/sn/list')
    return Object.fromEntries(list.map((row: { sn: string; status: number }) => [row.sn, row.status]))
  }
  const count = async (actualStock: number) => {
    // Both counts list the same two serials and leave out S2; only the counted number differs.
    const items = [{ ...watch, actualStock, snList: ['S1', 'S3'] }]
    const { id } = await post('check/add', { warehouseId, items })
    return id as number
  }
  const [partly, fully] = [await count(20), await count(2)]
  await post('check/confirm', { id: partly })
  // Two serials listed for 20 counted pieces do not prove that S2 is gone, so it stays at 0, in
  // stock.
  expect(await status()).toEqual({ S1: 0, S2: 0, S3: 0 })
  await post('check/confirm', { id: fully })
  // Now two are listed and two counted, so the unlisted S2 is taken out and gets status 1.
  expect(await status()).toEqual({ S1: 0, S2: 1, S3: 0 })
})

test('a transfer moves main units at what they cost, and back when it is void', async () => {
  const { cup, warehouseId, backId, boxId } = shop
  // One box of 12 pieces: stock moves by mainQty, so 8 stay behind and 12 arrive.
  const items = [{ ...cup, unitId: boxId, qty: 1, mainQty: 12 }]
  const body = { fromWarehouseId: warehouseId, toWarehouseId: backId, items }
  const { id } = await post('transfer/add', body)
  expect([await shop.stock(cup, warehouseId), await shop.stock(cup, backId)]).toEqual([
    [[8, 10, 80]],
    [[12, 10, 120]],
  ])
  // The same transfer needs 12 again where only 8 are left.
  await expect(post('transfer/add', body)).rejects.toThrow('杯子库存不足')
  const [line] = (await view('transfer', id)).items
  expect(line).toMatchObject({ goodsName: '杯子', qty: 1, mainQty: 12 })
  const { list, total } = await shop.client.get(`${STOCK}/transfer/list`, {
    keyword: '杯',
    toWarehouseId: backId,
  })
  // The total of 1 also shows that the refused transfer left no document behind.
  expect([total, list[0]]).toEqual([
    1,
    expect.objectContaining({ id, toWarehouseName: '后仓', totalQty: 1, status: 1 }),
  ])
  await post('transfer/void', { id })
  expect(await shop.stock(cup, warehouseId)).toEqual([[20, 10, 200]])
  // A void transfer can still be viewed, and its status tells that it is void.
  expect((await view('transfer', id)).status).toBe(2)
  await expect(post('transfer/void', { id })).rejects.toThrow('作废')
})

test('assembly: parts out, the product in at their cost and the fee; taken apart, parts in at theirs', async () => {
  const { cup, spoon, warehouseId, storeId, accountId } = shop
  const set = { ...spoon, warehouseId, storeId, accountId, qty: 2 }
  // The unitCost typed here only values the part within the product's cost: the cups leave stock
  // at the 10 at which they are held.
  const part = (unitCost: number) => ({ ...cup, warehouseId, qty: 4, unitCost })
  const { id } = await post('assemble/add', { ...set, assemblyFee: 5, items: [part(7.5)] })
  // 20 at 10 and 2 at (4 × 7.5 + 5) ÷ 2.
  expect([await shop.stock(cup), await shop.stock(spoon)]).toEqual([[[16, 10, 160]], [[22, 10.68, 235]]])
  // The fee is part of the total: 4 × 7.5 + 5 = 35.
  expect(await view('assemble', id)).toMatchObject({
    totalCost: 35,
    assemblyFee: 5,
    status: 1,
    accountName: '现金',
  })
  const balance = async () =>
    (await shop.client.get('/tenant/funds/account/account-overview/list')).list[0].balance
  // The assembly fee has been paid out of the account, which began at 0.
  expect(await balance()).toBe(-5)
  const box = { ...cup, unitId: shop.boxId, warehouseId, qty: 1, unitCost: 180 }
  const apart = await post('disassemble/add', { ...set, qty: 1, disassemblyFee: 3, items: [box] })
  // The box brings 12 cups for 180, so 160 + 180 = 340 over 28 gives 12.14. One spoon leaves at
  // 235 ÷ 22 = 10.68, and the fee of 3 takes the balance from -5 to -8.
  expect([await shop.stock(cup), await shop.stock(spoon), await balance()]).toEqual([
    [[28, 12.14, 340]],
    [[21, 10.68, 224.32]],
    -8,
  ])
  // The id belongs to a disassembly, which the assembly path treats as not there.
  await expect(post('assemble/void', { id: apart.id })).rejects.toThrow('不存在')
  await post('disassemble/void', { id: apart.id })
  await post('assemble/void', { id })
  expect([await shop.stock(cup), await balance()]).toEqual([[[20, 10, 200]], 0])
})

test('what is put together or taken apart by the box is booked by the piece', async () => {
  const { cup, spoon, boxId, warehouseId, storeId, accountId, backId } = shop
  const box = { warehouseId, unitId: boxId, qty: 1 }
  const head = { ...spoon, ...box, storeId, accountId }
  await post('assemble/add', { ...head, assemblyFee: 4, items: [{ ...cup, ...box, unitCost: 120 }] })
  // 20 at 10 and 12 at 124 ÷ 12.
  expect([await shop.stock(cup), await shop.stock(spoon)]).toEqual([[[8, 10, 80]], [[32, 10.13, 324]]])
  // Twelve cups come back for 60, so 80 + 60 = 140 over 20 gives 7, and 12 spoons leave 20 of the
  // 32.
  await post('disassemble/add', { ...head, items: [{ ...cup, ...box, unitCost: 60 }] })
  expect([await shop.stock(cup), (await shop.stock(spoon))[0]![0]]).toEqual([[[20, 7, 140]], 20])
  // Who sends no pieces means those that the box holds.
  const items = [{ ...cup, unitId: boxId, qty: 1 }]
  await post('transfer/add', { fromWarehouseId: warehouseId, toWarehouseId: backId, items })
  expect([await shop.stock(cup, warehouseId), await shop.stock(cup, backId)]).toEqual([
    [[8, 7, 56]],
    [[12, 7, 84]],
  ])
})

test('a recipe tells what its units cost, and the newest of several is the goods’ own', async () => {
  const { cup, spoon } = shop
  const body = { ...cup, unitName: '个', qty: 10, items: [{ ...spoon, unitName: '箱', qty: 2 }] }
  const { id } = await post('bom/add', body)
  // Puts a minute between the recipes, so that one is plainly the newer.
  shop.clock.advance(60_000)
  const later = await post('bom/add', { ...body, qty: 1 })
  const recipe = await view('bom', id)
  expect(recipe).toMatchObject({ goodsName: '杯子', qty: 10, itemCount: 1, subItemsText: '勺子×2' })
  // The item was sent with the unit's name 箱 and comes back with the id of the box.
  expect(recipe.items).toMatchObject([{ unitName: '箱', unitId: shop.boxId, unitCost: 100 }])
  const own = () => shop.client.get(`${STOCK}/bom/byGoods`, cup)
  expect(await own()).toMatchObject({ id: later.id, qty: 1 })
  await post('bom/edit', { ...body, id: later.id, qty: 3 })
  expect(await own()).toMatchObject({ id: later.id, qty: 3 })
  for (const entry of [later.id, id]) await post('bom/delete', { id: entry })
  // With both recipes gone, byGoods answers null instead of refusing.
  expect([await own(), (await shop.client.get(`${STOCK}/bom/list`)).total]).toEqual([null, 0])
})
