import type { Page } from '@playwright/test'
import { placeKey, stockOf } from '../service/ledgers/stock'
import { expect, OWNER, test, type Phone } from './fixtures'

const EDITOR = 'pages/inventory/transfer-add'

const stockAt = ({ service: { books } }: Phone, skuId: number, warehouseId: number) =>
  stockOf(books).places.get(placeKey(skuId, warehouseId))?.qty ?? 0

const sheet = (page: Page) => page.locator('.bottom-sheet:visible').last()

async function searchGoods(page: Page, name: string) {
  await page.getByPlaceholder('名称/条形码/编号货号/简拼').fill(name)
  await expect(page.locator('.picker-card')).toHaveText([new RegExp(name)])
}

async function chooseWarehouse({ page, top }: Phone, side: '调出' | '调入', name: string) {
  await top.locator('.ticket button').filter({ hasText: side }).click()
  await sheet(page).getByRole('option', { name }).click()
}

test('goods leave one warehouse and arrive in the other', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  const [from, to] = books.warehouses.all()
  const plenty = (wanted: (goods: ReturnType<typeof books.goods.all>[number]) => boolean) =>
    books.goods.all().find((goods) => wanted(goods) && stockAt(phone, goods.skus[0]!.id, from!.id) > 1)!
  const plain = plenty(
    ({ enableSerial, enableBatch, enableShelfLife, skus }) =>
      !enableSerial && !enableBatch && !enableShelfLife && skus.length === 1,
  )
  const batched = plenty(({ enableBatch, skus }) => enableBatch === 1 && skus.length === 1)
  const stocks = () =>
    [plain, batched].map(({ skus }) => [from!, to!].map(({ id }) => stockAt(phone, skus[0]!.id, id)))
  const before = stocks()

  await phone.openAs(OWNER, EDITOR)
  await chooseWarehouse(phone, '调出', from!.name)
  await chooseWarehouse(phone, '调入', to!.name)
  await page.getByRole('button', { name: '选择商品' }).click()
  await searchGoods(page, plain.name)
  await page.locator('.picker-card').getByLabel('增加').click()
  await sheet(page).getByLabel('增加').click()
  await sheet(page).getByRole('button', { name: '确定' }).click()
  await searchGoods(page, batched.name)
  await page.locator('.picker-card .choose button').click()
  await sheet(page).getByLabel('增加').first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '选好了' }).click()
  await expect(top.locator('.move-line')).toHaveCount(2)
  await page.getByRole('button', { name: '完成' }).click()
  await expect(phone.toast).toContainText('已保存')
  await phone.expectPage('pages/inventory/transfer')

  const [[a, b], [c, d]] = before as [[number, number], [number, number]]
  expect(stocks()).toEqual([
    [a - 2, b + 2],
    [c - 1, d + 1],
  ])

  // Void, the goods are back; the list that is returned to knows it.
  await top.locator('.transfers button').first().click()
  await page.getByRole('button', { name: '作废' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toContainText('已作废')
  expect(stocks()).toEqual(before)
  await expect(top.locator('.foot-bar')).toHaveCount(0)
  const { number } = books.stockTransfers.all().at(-1)!
  await phone.back()
  await expect(top.locator('.transfers')).not.toContainText(number)
  await top.getByRole('searchbox').fill(number)
  await expect(top).toContainText('没有符合条件的调拨单')
})

test('a saved transfer, or count, is changed in nothing but what was changed', async ({ phone }) => {
  const { page, top, service } = phone
  const { stockTransfers, stocktakes } = service.books
  const transfer = stockTransfers
    .all()
    .find(({ isVoid, items }) => !isVoid && items.some(({ qty, mainQty }) => mainQty > qty))!
  const count = stocktakes
    .all()
    .find(({ isVoid, status, items }) => !isVoid && !status && items.some(({ batches }) => batches.length))!
  transfer.items[0]!.remark = '轻放'
  const before = structuredClone([transfer, count])
  await phone.openAs(OWNER)

  service.faults.add('transfer/view', { status: 500 })
  await phone.openWith(`${EDITOR}?id=${transfer.id}`)
  await expect(page.getByRole('button', { name: '完成' })).toHaveCount(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.locator('.move-line')).toHaveCount(transfer.items.length)
  await page.getByRole('button', { name: '添加备注' }).click()
  await page.getByRole('textbox', { name: '备注' }).fill('改过的')
  await sheet(page).getByRole('button', { name: '保存' }).click()
  await page.getByRole('button', { name: '完成' }).click()
  await phone.expectPage('pages/inventory/transfer')

  await phone.openWith(`pages/inventory/stocktake-add?id=${count.id}`)
  await expect(top.locator('.count-line')).toHaveCount(count.items.length)
  await top.getByRole('textbox', { name: '备注' }).fill('改过的')
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/inventory/stocktake')

  const after = [stockTransfers.live(transfer.id)!, stocktakes.live(count.id)!]
  // The lines of a transfer are written anew; pictures come from the catalogue, the stock is that of the day.
  const told = (records: typeof before) =>
    records.map((record) => ({
      ...record,
      remark: '改过的',
      items: record.items.map((item) => ({ ...item, id: 0, image: '', fromStock: 0 })),
    }))
  expect(after.map(({ remark }) => remark)).toEqual(['改过的', '改过的'])
  expect(told(after)).toEqual(told(before))
})

test('a serial that another counter has moved meanwhile is not moved unasked', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  const goods = books.goods.all().find(({ name }) => name === '移动电源')!
  const [shop, main, cold] = ['总店', '主仓库', '冷藏仓'].map((name) =>
    books.warehouses.all().find((place) => place.name === name),
  )
  await phone.openAs(OWNER, EDITOR)
  await chooseWarehouse(phone, '调出', main!.name)
  await chooseWarehouse(phone, '调入', cold!.name)
  await page.getByRole('button', { name: '选择商品' }).click()
  await searchGoods(page, goods.name)
  await page.locator('.picker-card .choose button').click()
  // The last one has never been registered, and may go.
  for (const serial of ['SN434010', 'SN434011', 'NEU-1']) {
    await page.getByPlaceholder('输入序列号').fill(serial)
    await page.getByRole('button', { name: '添加', exact: true }).click()
    await expect(page.getByRole('button', { name: `移除 ${serial}` })).toBeVisible()
  }
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '选好了' }).click()
  const item = { skuId: goods.skus[0]!.id, unitId: goods.unitId, qty: 1, snList: ['SN434011'] }
  const body = { fromWarehouseId: main!.id, toWarehouseId: shop!.id, items: [item] }
  await phone.sendElsewhere('/tenant/inventory/stock/transfer/add', body)
  const made = books.stockTransfers.all().length
  await page.getByRole('button', { name: '完成' }).click()
  await expect(page.getByText('SN434011 已出库或已调走。')).toBeVisible()
  await page.getByRole('button', { name: '返回修改' }).click()
  expect(books.stockTransfers.all()).toHaveLength(made)

  await top.locator('.move-line').click()
  await sheet(page).locator('.allocate').click()
  await page.getByRole('button', { name: '移除 SN434011' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await sheet(page).getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '完成' }).click()
  await phone.expectPage('pages/inventory/transfer')
  expect(books.stockTransfers.all().at(-1)!.items).toMatchObject([{ qty: 2, snList: ['SN434010', 'NEU-1'] }])

  // What it has moved itself is no obstacle to its next edit.
  await phone.openWith(`${EDITOR}?id=${books.stockTransfers.all().at(-1)!.id}`)
  await page.getByRole('button', { name: '完成' }).click()
  await phone.expectPage('pages/inventory/transfer')
})

test('variants in cartons and in bags are told apart where they get their quantities', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  const goods = books.goods.all().find(({ name }) => name === '手切薯片')!
  const [from, to] = ['主仓库', '冷藏仓'].map((name) =>
    books.warehouses.all().find((place) => place.name === name),
  )
  const carton = books.units.all().find(({ name }) => name === '箱')!
  const item = { skuId: goods.skus[0]!.id, unitId: carton.id, qty: 1, mainQty: 24 }
  const body = { fromWarehouseId: from!.id, toWarehouseId: to!.id, items: [item] }
  await phone.openAs(OWNER)
  await phone.sendElsewhere('/tenant/inventory/stock/transfer/add', body)
  await phone.openWith(`${EDITOR}?id=${books.stockTransfers.all().at(-1)!.id}`)
  await expect(top.locator('.move-line')).toContainText('1箱')
  await page.getByRole('button', { name: '选择商品' }).click()
  await searchGoods(page, goods.name)
  await expect(page.locator('.picker-card')).toContainText(/库存 ?-?\d/)
  // They are there before their stock has been read anew.
  const answer = service.faults.hold('/query/stock/list')
  await page.locator('.picker-card .choose button').click()
  await expect(sheet(page).locator('li').first()).toContainText('按箱计')
  answer()
  await expect(sheet(page).locator('.sheet-total')).toContainText('1箱')
  await sheet(page).getByLabel('增加').nth(1).click()
  await expect(sheet(page).locator('.sheet-total p')).toHaveText('2')
})

test('an edited transfer of a carton moves a carton, also when its view does not tell what that holds', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const { books } = service
  const goods = books.goods.all().find(({ name }) => name === '手切薯片')!
  const [from, to] = ['主仓库', '冷藏仓'].map((name) =>
    books.warehouses.all().find((place) => place.name === name),
  )
  const carton = books.units.all().find(({ name }) => name === '箱')!
  const item = { skuId: goods.skus[0]!.id, unitId: carton.id, qty: 1, mainQty: 24 }
  const body = { fromWarehouseId: from!.id, toWarehouseId: to!.id, items: [item] }
  await phone.openAs(OWNER)
  await phone.sendElsewhere('/tenant/inventory/stock/transfer/add', body)
  const { id } = books.stockTransfers.all().at(-1)!
  // Nor do goods that are no longer sold become pieces.
  goods.status = 0
  await page.route('**/stock/transfer/view*', async (route) => {
    const response = await route.fetch()
    const text = (await response.text()).replace(/"mainQty":\d+,?/g, '')
    await route.fulfill({ response, body: text })
  })
  service.faults.add('/goods/sku/all', { status: 502 })
  await phone.openWith(`${EDITOR}?id=${id}`)
  await expect(page.getByRole('button', { name: '完成' })).toHaveCount(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.locator('.move-line')).toContainText('1箱')
  await page.getByRole('button', { name: '完成' }).click()
  await phone.expectPage('pages/inventory/transfer')
  expect(books.stockTransfers.live(id)!.items).toMatchObject([{ unitId: carton.id, qty: 1, mainQty: 24 }])
})

for (const [editor, save] of [
  ['transfer-add', '完成'],
  ['stocktake-add', '保存'],
] as const) {
  test(`${editor}: left open overnight, it is booked on the new day`, async ({ phone }) => {
    const { page, top, service } = phone
    const { stockTransfers, stocktakes } = service.books
    await page.clock.install({ time: new Date('2026-12-23T22:00:00+08:00') })
    await phone.openAs(OWNER, `pages/inventory/${editor}`)
    await expect(top.getByLabel('单据日期')).toContainText(/2026.12.23/)
    await expect(top).toContainText('总店')
    await page.clock.fastForward('10:00:00')
    if (editor === 'transfer-add') await chooseWarehouse(phone, '调入', '冷藏仓')
    await page.getByRole('button', { name: '选择商品' }).click()
    await searchGoods(page, '快充数据线')
    await page.locator('.picker-card').getByLabel('增加').click()
    await sheet(page).getByRole('button', { name: '确定' }).click()
    await page.getByRole('button', { name: '选好了' }).click()
    await page.getByRole('button', { name: save }).click()
    await expect(phone.toast).toContainText('已保存')
    const made = (editor === 'transfer-add' ? stockTransfers : stocktakes).all().at(-1)!
    expect(service.world.days.text(made.date)).toBe('2026-12-24')
  })
}

test('goods leave from the warehouse that the user has made his default', async ({ phone }) => {
  const { top, service } = phone
  const cold = service.books.warehouses.all().find(({ name }) => name === '冷藏仓')!
  const preference = { enableDefaultWarehouse: 1, defaultWarehouseId: cold.id }
  await phone.sendElsewhere('/tenant/settings/basic/user-preference/update', preference)
  await phone.openAs(OWNER, EDITOR)
  await expect(top.locator('.ticket button').first()).toContainText('冷藏仓')
})

test('who is told that too little is in stock sees how much is left', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  const [from, to] = ['主仓库', '冷藏仓'].map((name) =>
    books.warehouses.all().find((place) => place.name === name)!,
  )
  const goods = books.goods.all().find(({ name }) => name === '经典可乐')!
  const skuId = goods.skus[0]!.id
  await phone.openAs(OWNER, EDITOR)
  await chooseWarehouse(phone, '调出', from!.name)
  await chooseWarehouse(phone, '调入', to!.name)
  await page.getByRole('button', { name: '选择商品' }).click()
  await searchGoods(page, goods.name)
  await page.locator('.picker-card').getByLabel('增加').click()
  await sheet(page).locator('.number-box').fill('10')
  await sheet(page).getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '选好了' }).click()

  const qty = stockAt(phone, skuId, from!.id) - 4
  const moved = { skuId, unitId: goods.unitId, qty, mainQty: qty }
  const body = { fromWarehouseId: from!.id, toWarehouseId: to!.id, items: [moved] }
  await phone.sendElsewhere('/tenant/inventory/stock/transfer/add', body)
  await page.getByRole('button', { name: '完成' }).click()
  await expect(phone.toast).toContainText('库存不足')
  await top.locator('.move-line').click()
  await expect(sheet(page)).toContainText('库存 4罐')
})
