/*
 * Fills the sale editor, and the return editor beside it, in a browser and compares what is saved
 * with the books of the service. Goods come in either through the picker or through scan, which
 * puts a cart made by scanned into the storage and has the editor take it over. The smaller
 * helpers book an order or a quote in the background, to start from a known sum. Faults and delays
 * hit single requests, and their order counts: they are set before the step that sends the
 * request, and used up by it.
 */
import type { ScanCartLine } from '../src/pages/common/scan-hand-off'
import { expect, OWNER, test, type Phone } from './fixtures'

const EDITOR = 'pages/sales/sale-order-add'

/**
 * Asked anew at each call and in the order of the books: after a save at(-1) is the new order, and
 * the length tells whether one was added at all.
 */
const ordersOf = ({ service }: Phone) => service.books.trades.all().filter(({ kind }) => kind === 'saleOrder')
const returnsOf = ({ service }: Phone) =>
  service.books.trades.all().filter(({ kind }) => kind === 'saleReturn')

/** Goods that are counted by nothing but their quantity. */
const plainGoods = ({ service }: Phone) =>
  service.books.goods
    .all()
    .filter((goods) => !goods.enableSerial && !goods.enableBatch && !goods.enableShelfLife && goods.status)

/** As if they had been scanned: the editor takes them when it is shown again. */
async function scan(phone: Phone, lines: Array<Partial<ScanCartLine>>) {
  await phone.page.evaluate((cart) => localStorage.setItem('scan_cart_sale', cart), JSON.stringify(lines))
  // Going to the choice of a customer and back without choosing changes nothing in the sale, and
  // gets the editor shown again.
  await phone.top.locator('.head-choice').click()
  await phone.expectPage('pages/common/party-select')
  await phone.back()
  await phone.expectPage(EDITOR)
}

/**
 * Makes a cart line from the plain goods at the given place. What stands in more is spread last
 * and wins, but the key is made before: a docType of return gives a key that starts with
 * return_sku_, while another skuId in more leaves it as it was.
 */
function scanned(phone: Phone, at: number, more: Partial<ScanCartLine> = {}): Partial<ScanCartLine> {
  const goods = plainGoods(phone)[at]!
  const skuId = goods.skus[0]!.id
  const { docType = 'sale' } = more
  const key = `${docType}_sku_${skuId}_${goods.unitId}`
  const warehouseId = phone.service.books.warehouses.all()[0]!.id
  const line = {
    goodsId: goods.id,
    skuId,
    unitId: goods.unitId,
    unitName: '件',
    name: goods.name,
    warehouseId,
  }
  return { key, docType, ...line, qty: 1, price: 10, ...more }
}

/** A new sale, ready for its goods. What is in stock matters to one test alone. */
async function openEditor(phone: Phone) {
  phone.service.books.settings.allowNegativeStock = 1
  await phone.openAs(OWNER, EDITOR)
  // The customer is filled in by the editor itself. Waiting for him keeps the tests from working
  // on a half-loaded form.
  await expect(phone.top.getByText('零散客户')).toBeVisible()
}

test('a sale of two goods takes six taps', async ({ phone }) => {
  phone.service.books.settings.allowNegativeStock = 1
  await phone.openAs(OWNER)
  // Counted before the taps, to see at the end that just one order was added.
  const { length } = ordersOf(phone)
  const { page } = phone
  // The six taps are this one, the one that opens the picker, two on plus, one to leave the picker
  // and one to save. A question in between would stop the test here.
  await page.getByRole('button', { name: '销售开单' }).first().click()
  await page.getByRole('button', { name: '选择商品' }).click()
  const plus = page.locator('.goods-picker').getByLabel('增加')
  await plus.nth(0).click()
  await plus.nth(1).click()
  await page.getByRole('button', { name: '选好了' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  const orders = ordersOf(phone)
  expect(orders).toHaveLength(length + 1)
  const { lines, paid, discountAmount } = orders.at(-1)!
  // Nobody typed an amount, so the sale must count as paid in full: paid equals what it comes to
  // after the discount.
  expect([lines.length, paid]).toEqual([2, discountAmount])
})

for (const [tab, name] of [
  ['index/index', 'home'],
  ['analytics/analytics', 'analysis'],
]) {
  test(`a sale that had to wait for the line counts at once on the ${name} tab in sight`, async ({
    phone,
  }) => {
    phone.service.books.settings.allowNegativeStock = 1
    await phone.openAs(OWNER, `pages/${tab}`)
    const { page, top } = phone
    const figures = top.locator('.figures').first()
    // Waits for a digit, as a text read before the figures have come would differ from the later
    // one without any sale.
    await expect(figures).toContainText(/\d/)
    const before = await figures.innerText()
    if (name !== 'home') await page.getByRole('button', { name: '首页', exact: true }).click()
    await page.getByRole('button', { name: '销售开单' }).first().click()
    await page.getByRole('button', { name: '选择商品' }).click()
    await page.locator('.goods-picker').getByLabel('增加').first().click()
    await page.getByRole('button', { name: '选好了' }).click()
    // The money needs an account to go to.
    await expect(top.getByRole('radio', { checked: true })).toBeVisible()
    // Cut off just for the save: the goods and the accounts had to be loaded while there was still
    // a line.
    await page.context().setOffline(true)
    await page.getByRole('button', { name: '保存' }).click()
    await expect(phone.notice).toContainText('连上后自动继续')
    await phone.back()
    await phone.expectPage('pages/index/index')
    if (name !== 'home') await page.getByRole('button', { name: '分析', exact: true }).click()
    await phone.expectPage(`pages/${tab}`)
    // What the tab asks for as it is shown again has failed by then.
    await page.waitForTimeout(1000)
    await page.context().setOffline(false)
    // Nothing is tapped once the line is back, so the waiting sale must go out and refresh the tab
    // by itself. The text is compared as innerText because it was read that way before;
    // textContent could differ in its white space alone and pass too early.
    await expect(figures).not.toHaveText(before, { useInnerText: true })
  })
}

test('on a slow line a new sale asks for nothing that comes by itself', async ({ phone }) => {
  const { top, service } = phone
  await phone.openAs(OWNER)
  // The pattern fits any path, so up to a hundred requests are held for 300 ms each. This
  // stretches the time in which the head is not complete.
  service.faults.add(/./, { delay: 300 }, 100)
  await top.getByRole('button', { name: '销售开单' }).click()
  await phone.expectPage(EDITOR)
  const head = top.locator('.editor-head')
  // Makes sure that something is still coming. Otherwise the loop below would end at once and
  // prove nothing.
  await expect(head.locator('.is-coming')).not.toHaveCount(0)
  // Runs inside the page and looks at the head once per frame, since a prompt that shows for a
  // moment would slip past checks from outside. The set keeps each text once, however many frames
  // it stood there.
  const asked = await head.evaluate(async (element) => {
    const texts = new Set<string>()
    while (element.querySelector('.is-coming')) {
      for (const { textContent } of element.querySelectorAll('.is-empty:not(.is-coming)'))
        texts.add(textContent)
      await new Promise(requestAnimationFrame)
    }
    return [...texts]
  })
  // An empty field that is not marked as coming asks the cashier to fill it. None may do so while
  // its value is on the way.
  expect(asked).toEqual([])
  await expect(head).toContainText('零散客户')
})

for (const [title, isConfirmed, booked] of [
  ['the first sale of the morning is not booked on the evening before', false, '2026-12-24'],
  ['a sale whose day was confirmed in the evening keeps it in the morning', true, '2026-12-23'],
] as const) {
  test(title, async ({ phone }) => {
    const { page, top } = phone
    // Installed before the page of the editor is opened, so that its first date is already taken
    // from this clock.
    await page.clock.install({ time: new Date('2026-12-23T22:00:00+08:00') })
    await openEditor(phone)
    await expect(top.getByLabel('单据日期')).toContainText('2026-12-23')
    if (isConfirmed) {
      await top.getByLabel('单据日期').click()
      // Picks the day that is there anyway. The date stays the same, but from now on it is one
      // that somebody chose.
      await page.getByRole('button', { name: '今天' }).click()
    }
    // Ten hours after 22:00 it is 08:00 on 2026-12-24. A date that was merely proposed has to move
    // on, and one that was confirmed has to stay on the 23rd.
    await page.clock.fastForward('10:00:00')
    await page.getByRole('button', { name: '选择商品' }).click()
    await page.locator('.goods-picker').getByLabel('增加').first().click()
    await page.getByRole('button', { name: '选好了' }).click()
    await page.getByRole('button', { name: '保存' }).click()
    await phone.expectPage('pages/common/doc-success')
    expect(phone.service.world.days.text(ordersOf(phone).at(-1)!.date)).toBe(booked)
  })
}

test('goods that come back are saved after the order, and again alone when they were refused', async ({
  phone,
}) => {
  await openEditor(phone)
  // 5 pieces at 4 come back for 20, while 3 new ones at 10 make 30, so the customer owes the
  // difference of 10.00.
  const returned = scanned(phone, 1, { docType: 'return', price: 4, qty: 5 })
  await scan(phone, [scanned(phone, 0, { qty: 3 }), returned])
  const [before, back] = [ordersOf(phone).length, returnsOf(phone).length]
  await expect(phone.top.locator('.save-bar')).toContainText('应收:¥10.00')

  // Strikes the return alone. The order goes first and is booked, and this leaves the sale half
  // saved.
  phone.service.faults.add('sale-return/add', { refuse: '退货期已过' })
  await phone.page.getByRole('button', { name: '保存' }).click()
  const dialog = phone.page.getByRole('dialog').filter({ hasText: '退货单保存失败' })
  await expect(dialog).toBeVisible()
  // Taken from the books, to check that the dialog names the order that was really made.
  const { id } = ordersOf(phone).at(-1)!
  await expect(dialog).toContainText(`销售单已保存（ID ${id}），退货单保存失败：退货期已过`)
  await dialog.getByRole('button').click()
  // What is booked can't be changed any more.
  await expect(phone.top.locator('.goods')).toHaveAttribute('inert')
  await expect(phone.top.locator('[inert]').getByLabel('运费')).toBeVisible()
  // Who leaves it so is reminded of the rest, however often.
  for (let times = 0; times < 2; times += 1) {
    await phone.back()
    await expect(phone.notice).toContainText('退货单「零散客户」没有保存')
    await phone.notice.getByRole('button', { name: '返回修改' }).click()
    await phone.expectPage(EDITOR)
    await expect(phone.top.locator('.goods')).toHaveAttribute('inert')
  }
  await phone.page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  // One more of each, after two saves: the second one must not have booked the order again.
  expect([ordersOf(phone).length, returnsOf(phone).length]).toEqual([before + 1, back + 1])
  // The return is tied to the order that was saved in the first try, and its 5 times 4 are paid
  // out in full.
  expect(returnsOf(phone).at(-1)).toMatchObject({ linkOrderId: id, discountAmount: 20, paid: 20 })
  // 30 for the new goods, 20 for the old ones.
  await expect(phone.top.locator('.total')).toContainText('应收客户¥ 10.00')
})

test('an order that did not arrive is not overwritten', async ({ phone }) => {
  // More than one line is asked for, so that a line lost on the way through the editor would be
  // noticed.
  const order = ordersOf(phone).find(({ isVoid, lines }) => !isVoid && lines.length > 1)!
  // A copy, because the record in the books may be changed in place and would then be compared
  // with itself.
  const before = structuredClone(order)
  await phone.openAs(OWNER)
  phone.service.faults.add('sale-order/view', { status: 500 })
  await phone.openWith(`${EDITOR}?id=${order.id}`)
  await expect(phone.toast).toContainText('销售单数据加载失败')
  // With the order unread the form would be empty, and saving it would replace the order with
  // nothing. So there must be no button for it.
  await expect(phone.top.getByRole('button', { name: '保存' })).toHaveCount(0)
  await phone.top.getByRole('button', { name: '重新加载' }).click()
  await expect(phone.top.locator('.line-row')).toHaveCount(order.lines.length)
  await expect(phone.top.getByRole('heading', { name: '编辑销售单' })).toBeVisible()
  await phone.top.getByPlaceholder('在这里输入备注...').fill('改过的')
  await phone.page.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toContainText('保存成功')
  await phone.expectPage('pages/index/index')
  const after = phone.service.books.trades.live(order.id)!
  // The pictures of the lines are left out of the comparison by blanking them on both sides.
  for (const line of [...before.lines, ...after.lines]) line.image = ''
  // The whole order is compared: a field which the editor drops or rounds fails here, even if
  // nobody thought of it.
  expect(after).toEqual({ ...before, remark: '改过的' })
})

/** Two pieces, at 25 and at 75, of which 30 are paid. */
async function sellInPart(phone: Phone) {
  const { goodsId, skuId, unitId, warehouseId } = scanned(phone, 0)
  const { customers, stores, wallets } = phone.service.books
  const accountId = wallets.all()[0]!.id
  // The customer must not be the nameless one, whose source is 1. The two pieces come to 100, of
  // which 30 are paid, so 70 are still owed.
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/add', {
    customerId: customers.all().find(({ source }) => source !== 1)!.id,
    storeId: stores.all()[0]!.id,
    ...{ paidAmount: 30, receiveAccountId: accountId },
    items: [25, 75].map((price) => ({ goodsId, skuId, unitId, warehouseId, quantity: 1, price })),
  })
  return { id: ordersOf(phone).at(-1)!.id, accountId }
}

test('money that comes in while an edit asks what was given back stays on the order', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER)
  const { id, accountId } = await sellInPart(phone)
  await phone.openWith(`${EDITOR}?id=${id}`)
  // Takes away the piece at 75. The other costs 25, which is 5 less than the 30 already paid, so
  // the editor has to ask whether these were given back.
  await top.getByRole('button', { name: '移除' }).last().click()
  await page.getByRole('button', { name: '保存' }).click()
  const given = page.getByRole('dialog').getByRole('button', { name: '已退，保存' })
  await expect(given).toBeVisible()
  const money = { id, accountId, actualAmount: 40, discount: 0, remark: '' }
  // Paid while the question is on the screen. The answer rests on the old 30, and saving with it
  // would lose sight of the 40 that came in.
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/save-payment', money)
  await given.click()
  await expect(phone.toast).toContainText('该单据已有变动')
  // Both pieces are still on the order, so the edit was refused as a whole.
  expect(ordersOf(phone).at(-1)!.lines).toHaveLength(2)
})

test('nobody is asked what he gave back for an edit that is refused', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER)
  const { id } = await sellInPart(phone)
  // The return is saved as it is proposed, with the goods of the order in it. The piece that is
  // removed afterwards has thus been returned already.
  await phone.openWith(`pages/sales/sale-return-add?orderId=${id}`)
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  await phone.openWith(`${EDITOR}?id=${id}`)
  await top.getByRole('button', { name: '移除' }).last().click()
  await page.getByRole('button', { name: '保存' }).click()
  // The removed piece would leave less on the order than came back. This has to be told first, as
  // a question about money makes no sense for an edit that can't be saved.
  await expect(phone.toast).toContainText('不能少于已退数量')
})

test('the drawer writes what was changed in it, and nothing else', async ({ phone }) => {
  const { page, top, service } = phone
  const shirt = service.books.goods.all().find(({ skus }) => skus.length > 4)!
  // The first and the last unit of the goods, so that the lines differ in unit as well as in kind.
  const [small, big] = [shirt.unitLinks[0]!, shirt.unitLinks.at(-1)!]
  const [one, two, three] = shirt.skus
  // Lays the shirt over a plain cart line. What is passed in more comes last, which lets one line
  // have its own price and another its own warehouse.
  const line = (skuId: number, unitId: number, qty: number, more = {}) => ({
    ...scanned(phone, 0, { goodsId: shirt.id, skuId, unitId, qty, name: shirt.name, ...more }),
    specText: String(skuId),
  })
  const main = service.books.warehouses.all().find(({ name }) => name === '主仓库')!
  await openEditor(phone)
  // Three lines of the same goods, with 1, 3 and 2 pieces. The long price of the first serves the
  // check of the width of its field.
  await scan(phone, [
    line(one!.id, big.unitId, 1, { price: 123456.78 }),
    line(two!.id, small.unitId, 3, { warehouseId: main.id }),
    line(three!.id, small.unitId, 2),
  ])
  await top.getByRole('button', { name: '选择商品' }).click()
  const picker = page.locator('.goods-picker')
  await picker.getByPlaceholder('名称/条形码/编号货号/简拼').fill(shirt.name)
  await picker.getByRole('button', { name: '选规格' }).first().click()
  const drawer = page.locator('.sku-drawer')
  // Each with the stock of the warehouse that it comes from.
  await expect(drawer.locator('.sku-row .label')).toHaveText([/^圆领[1-9]/, /^V领主仓库[1-9]/])
  const price = drawer.getByLabel('单价').first()
  await expect(price).toHaveValue('123456.78')
  // A text wider than its box would have a larger scrollWidth. The price has to be readable to the
  // last digit.
  expect(await price.evaluate((box) => box.scrollWidth <= box.clientWidth)).toBe(true)
  // Raises the first line from 1 to 2. The drawer is then confirmed as a whole, though the rest of
  // it was not touched.
  await drawer.getByLabel('增加').first().click()
  await drawer.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '选好了' }).click()
  const rows = top.locator('.line-row .figures')
  await expect(rows.nth(0)).toContainText('×2')
  await expect(rows.nth(1)).toContainText('×3')
  // The line that the drawer did not show has to stay as well, and none may be doubled or merged.
  await expect(rows).toHaveCount(3)
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  const saved = ordersOf(phone)
    .at(-1)!
    .lines.map(({ unitId, quantity }) => [unitId, quantity])
  // Units and quantities in the order of the cart: just the first quantity differs from what was
  // scanned.
  expect(saved).toEqual([
    [big.unitId, 2],
    [small.unitId, 3],
    [small.unitId, 2],
  ])
})

test('serials stay in the warehouse that a line leaves', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  await openEditor(phone)
  // Goods with serials, as the plain ones that scanned picks by default have none to lose.
  const goods = books.goods.all().find(({ enableSerial, status }) => enableSerial && status)!
  await scan(phone, [
    scanned(phone, 0, {
      ...{ goodsId: goods.id, skuId: goods.skus[0]!.id, unitId: goods.unitId, name: goods.name },
      ...{ enableSerial: 1, snList: ['甲1', '甲2'], qty: 2 },
    }),
  ])
  await top.locator('.line-row .open').click()
  const drawer = page.locator('.sku-drawer')
  await drawer.locator('.warehouse').click()
  // Any warehouse but the present one will do, as the serials lie in the one the line came from.
  await page.getByRole('option', { selected: false }).first().click()
  await expect(phone.toast).toContainText('仓库已切换，1 行的批次/序列号已清空，请重新分配')
  await drawer.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '确定切换' }).click()
  // The quantity of such a line follows its serials: both are taken off, so it falls from 2 to 0.
  await expect(top.locator('.line-row')).toContainText('×0')
  await page.getByRole('button', { name: '保存' }).click()
  // A line without serials must not be saved, and the message names the goods that lack them.
  await expect(phone.toast).toContainText(`「${goods.name}」需分配序列号/批次数量`)
})

test('a serial that another counter has sold meanwhile is not sold again unasked', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  await openEditor(phone)
  const goods = books.goods.all().find(({ name }) => name === '移动电源')!
  const main = books.warehouses.all().find(({ name }) => name === '主仓库')!
  const item = { goodsId: goods.id, skuId: goods.skus[0]!.id, unitId: goods.unitId, warehouseId: main.id }
  const snList = ['SN434010', 'SN434011']
  await scan(phone, [scanned(phone, 0, { ...item, name: goods.name, enableSerial: 1, snList, qty: 2 })])
  const [customerId, storeId] = [books.customers.all()[0]!.id, books.stores.all()[0]!.id]
  const items = [{ ...item, quantity: 1, price: 10, snList: ['SN434011'] }]
  // Sells one of the two serials that the open editor still holds, after the cart was taken over.
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/add', { customerId, storeId, items })
  // Counted after the sale at the other counter, so that it does not pass for one made here.
  const made = ordersOf(phone).length
  const save = page.getByRole('button', { name: '保存', exact: true })
  await save.click()
  await expect(page.getByText('SN434011 已出库或已调走。')).toBeVisible()
  await page.getByRole('button', { name: '返回修改' }).click()
  // The warning comes before anything is booked, and going back leaves the books alone.
  expect(ordersOf(phone)).toHaveLength(made)
  await save.click()
  // The warning is a question and no ban: who insists gets the sale saved.
  await page.getByRole('button', { name: '仍然保存' }).click()
  await phone.expectPage('pages/common/doc-success')

  // Its own serials are gone because of it.
  await phone.openWith(`${EDITOR}?id=${ordersOf(phone).at(-1)!.id}`)
  await expect(top.locator('.line-row')).toContainText('×2')
  await save.click()
  // Saved without another question. The serials left the stock with this very order, and must not
  // be taken for sold to somebody else.
  await expect(phone.toast).toHaveText('保存成功')
})

test('a customer brings prices, discount and address; a low price is asked about', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  // A discount below 100 and an address are needed, or there would be nothing to see of what the
  // customer brings.
  const customer = books.customers
    .all()
    .find(({ addressList, discount, status }) => status && addressList.length && discount < 100)!
  books.settings.lowPriceAlert = 1
  await openEditor(phone)
  // What the goods cost him is asked for once more.
  service.faults.add('sku/all', { status: 500 })
  // Waited for from before the scan, which sets the request off. The test goes on when the failure
  // has happened, so that the prices come from a later try.
  const failed = page.waitForResponse(/sku\/all/)
  await scan(phone, [scanned(phone, 0, { price: 999 })])
  await failed
  await top.locator('.head-choice').click()
  await phone.top.getByPlaceholder('客户名称/联系人/手机号/备注').fill(customer.name)
  await phone.top.getByText(customer.name, { exact: true }).click()
  await phone.expectPage(EDITOR)
  await expect(top.locator('.head-choice')).toContainText(customer.name)
  await expect(top.getByLabel('整单折扣')).toHaveValue(customer.discount.toFixed(2))
  // The 999 came from the scan and not from the cashier, so the price for this customer has to
  // replace it.
  await expect(top.locator('.line-row')).not.toContainText('999')
  await top.locator('.line-row .open').click()
  const drawer = page.locator('.sku-drawer')
  // Typed after the customer was chosen, so it stays, and it is low enough to lie below the cost.
  await drawer.getByLabel('单价').fill('0.01')
  await drawer.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '配送' }).click()
  await expect(top.locator('.receiver')).toContainText(customer.addressList[0]!.receiver)
  await page.getByRole('button', { name: '保存' }).click()
  await page
    .getByRole('dialog')
    .filter({ hasText: '售价低于进货价' })
    .getByRole('button', { name: '取消' })
    .click()
  // After a no the sale must be open for another save, and the button not left as busy.
  await expect(page.getByRole('button', { name: '保存' })).toBeEnabled()
})

test('a photo that is on its way is waited for', async ({ phone }) => {
  const { page, top } = phone
  // As long as a phone takes for a photo of many megabytes.
  await page.addInitScript(() => {
    // Keeps the real function and calls it after 1.5 seconds, so the picture is still read
    // correctly, just late. It is put in before the editor is opened, as an init script takes
    // effect when a page loads.
    const read = window.createImageBitmap
    window.createImageBitmap = async (source: ImageBitmapSource) => {
      await new Promise((resolve) => setTimeout(resolve, 1500))
      return read(source)
    }
  })
  await openEditor(phone)
  await scan(phone, [scanned(phone, 0)])
  const chooser = page.waitForEvent('filechooser')
  await top.getByLabel('添加附件').click()
  await (await chooser).setFiles('public/static/logo.webp')
  const save = page.getByRole('button', { name: '保存' })
  // Tapped while the photo is still being worked on. A sale that went out now would lack it.
  await save.click()
  await expect(phone.toast).toContainText('图片上传中，请稍候')
  await expect(top.locator('.attachment-strip img')).toHaveCount(1)
  await save.click()
  await phone.expectPage('pages/common/doc-success')
  // The order has to hold the photo, not just the screen.
  expect(ordersOf(phone).at(-1)!.attachments).not.toBe('')
})

test('what the service refuses stays on the screen', async ({ phone }) => {
  await openEditor(phone)
  // Turned off after openEditor, which turns it on. The 100,000 pieces then exceed the stock.
  phone.service.books.settings.allowNegativeStock = 0
  await scan(phone, [scanned(phone, 0, { qty: 100_000 })])
  const { length } = ordersOf(phone)
  await phone.page.getByRole('button', { name: '保存' }).click()
  const dialog = phone.page.getByRole('dialog').filter({ hasText: '库存不足' })
  await expect(dialog).toContainText('如需继续，请在系统设置开启「允许负库存出库」后重试')
  await dialog.getByRole('button').click()
  // The line is still there to be corrected, and the books have no new order.
  await expect(phone.top.locator('.line-row')).toHaveCount(1)
  expect(ordersOf(phone)).toHaveLength(length)
})

test('lists that come late, or fail at first, cost no money', async ({ phone }) => {
  const { page, service } = phone
  const { books, faults } = service
  books.settings.allowNegativeStock = 1
  // A customer without a price level of his own, so that the price has to come from the general
  // ones.
  const customer = books.customers.all().find(({ priceLevelId, status }) => !priceLevelId && status)!
  await phone.openAs(OWNER)
  // Each list fails once, at the opening of the editor. What depends on them has to be made good
  // later and without a reload.
  for (const list of ['warehouse/list', 'account-overview/list']) faults.add(list, { status: 500 })
  await phone.openWith(`${EDITOR}?customerId=${customer.id}`)
  await expect(phone.top.getByText('账户加载失败')).toBeVisible()
  // Searched for before the first goods are there: the levels come with these alone.
  faults.add('sku/all', { delay: 700 })
  await page.getByRole('button', { name: '选择商品' }).click()
  const picker = page.locator('.goods-picker')
  const { name } = plainGoods(phone)[0]!
  await picker.getByPlaceholder('名称/条形码/编号货号/简拼').fill(name)
  // Waits until the search has narrowed the picker to one card, so that the next tap can't hit
  // other goods.
  await expect(picker.locator('.picker-card')).toHaveCount(1)
  await picker.getByLabel('增加').click()
  await page.getByRole('button', { name: '选好了' }).click()
  await phone.top.getByRole('button', { name: '全额' }).click()
  // They fail once more: the money would go nowhere.
  faults.add('account-overview/list', { status: 500 })
  await page.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toContainText('账户加载失败，请重试')
  // The second failure was used up by the save before. This one gets the accounts and goes through
  // with the same sale.
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  const { accountId, lines } = ordersOf(phone).at(-1)!
  // An account, a price or a warehouse of 0 would mean that a late list was passed over: the money
  // would be in no account, or the goods would have cost nothing.
  expect(accountId).toBeGreaterThan(0)
  expect(lines[0]!.price).toBeGreaterThan(0)
  expect(lines[0]!.warehouseId).toBeGreaterThan(0)
})

test('a customer who could not be read keeps his place, and comes without changing what was typed', async ({
  phone,
}) => {
  const { page, top, service } = phone
  service.books.settings.allowNegativeStock = 1
  const customer = service.books.customers.all().find(({ source, status }) => source !== 1 && status)!
  // Set to a value of its own, so that the 95 of the customer can be told from the 50 that is
  // typed.
  customer.discount = 95
  await phone.openAs(OWNER)
  service.faults.add('customer/mgr/view', { status: 500 })
  await phone.openWith(`${EDITOR}?customerId=${customer.id}`)
  await page.getByRole('button', { name: '选择商品' }).click()
  await page.locator('.goods-picker').getByLabel('增加').first().click()
  await page.getByRole('button', { name: '选好了' }).click()
  // Typed while the customer is missing. His discount comes later and must not take its place.
  await top.getByLabel('整单折扣').fill('50')
  await page.getByRole('button', { name: '保存' }).click()
  // The sale knows the id of the customer but not who he is, so it is held back instead of going
  // to the nameless one.
  await expect(phone.toast).toContainText('请选择客户')

  await top.locator('.head-choice').click()
  await phone.expectPage('pages/common/party-select')
  // Nobody was chosen. The editor reads the customer again when it is shown, and this time the
  // answer comes.
  await phone.back()
  await expect(top.locator('.head-choice')).toContainText(customer.name)
  await expect(top.getByLabel('整单折扣')).toHaveValue('50.00')
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  // The typed 50 won over the 95. Nothing is paid, as a customer with a name may owe.
  expect(ordersOf(phone).at(-1)).toMatchObject({ party: { id: customer.id }, discount: 50, paid: 0 })
})

/** He paid 50 for two pieces, and brings them back. */
async function openNamelessReturn(phone: Phone) {
  const { books } = phone.service
  const { goodsId, skuId, unitId, warehouseId } = scanned(phone, 0)
  await phone.openAs(OWNER)
  // Two pieces at 25 come to the 50 that are paid, so the return has the whole sum to give back.
  // The customer is the nameless one, with a source of 1.
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/add', {
    customerId: books.customers.all().find(({ source }) => source === 1)!.id,
    storeId: books.stores.all()[0]!.id,
    ...{ paidAmount: 50, receiveAccountId: books.wallets.all()[0]!.id },
    items: [{ goodsId, skuId, unitId, warehouseId, quantity: 2, price: 25 }],
  })
  await phone.openWith(`pages/sales/sale-return-add?orderId=${ordersOf(phone).at(-1)!.id}`)
}

test('what a nameless customer gets back is seen before it is booked', async ({ phone }) => {
  const { page, top, service } = phone
  const before = returnsOf(phone).length
  // Fails twice: at the opening and at the first save. The third read, at the second save,
  // succeeds.
  service.faults.add('customer/mgr/view', { status: 500 }, 2)
  await openNamelessReturn(phone)
  const [bar, save] = [top.locator('.save-bar'), page.getByRole('button', { name: '保存', exact: true })]
  // How much is given back depends on who the customer is, so the sum is shown as still coming and
  // not as 0.
  await expect(bar.locator('.figure-text.is-coming')).toBeVisible()
  await save.click()
  await expect(phone.toast).toContainText('客户资料加载失败，请重试')
  await save.click()
  // The record has come during this save and filled in 50.00. Nobody has seen that sum yet, so the
  // save stops once more.
  await expect(phone.toast).toContainText('已退金额为 50.00，请核对后再保存')
  await expect(bar).toContainText('已退 50.00')
  await expect(top.locator('.is-coming')).toHaveCount(0)
  expect(returnsOf(phone)).toHaveLength(before)
  await save.click()
  await phone.expectPage('pages/common/doc-success')
  // Just the new returns are compared: there is one of them, after three taps on save.
  expect(returnsOf(phone).slice(before)).toMatchObject([{ paid: 50 }])
})

/** For two pieces at 25. */
async function openQuoted(phone: Phone, customerId: number) {
  const { stores, trades } = phone.service.books
  const { goodsId, skuId, unitId } = scanned(phone, 0)
  const items = [{ goodsId, skuId, unitId, quantity: 2, price: 25 }]
  const quote = { customerId, storeId: stores.all()[0]!.id, items }
  await phone.sendElsewhere('/tenant/sales/sales/quote/add', quote)
  // The quote was added last, so it is the last document in the books, and the editor takes its
  // customer and goods from it.
  await phone.openWith(`${EDITOR}?quoteId=${trades.all().at(-1)!.id}`)
  // Counted as paid in full at first, since both callers bring a customer with the name of the
  // nameless one.
  await expect(phone.top.locator('.save-bar')).toContainText('应收:¥50.00已收 50.00')
}

test('a nameless customer pays what he was quoted, though his record does not come', async ({ phone }) => {
  const { page, service } = phone
  await phone.openAs(OWNER)
  // A hundred failures are more than the test has reads, so the record does not come before the
  // sale is saved.
  service.faults.add('customer/mgr/view', { status: 500 }, 100)
  await openQuoted(phone, service.books.customers.all().find(({ source }) => source === 1)!.id)
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await phone.expectPage('pages/common/doc-success')
  // The 50 were on the screen from the start, so the save may go on without the record.
  expect(ordersOf(phone).at(-1)).toMatchObject({ paid: 50 })
})

test('who has only the name of the nameless customer may pay later', async ({ phone }) => {
  const { page, service } = phone
  const customer = service.books.customers.all().find(({ source, status }) => source !== 1 && status)!
  // The name alone speaks for the nameless customer; his source says otherwise, and this is known
  // when the record is there.
  customer.name = '零散客户'
  await phone.openAs(OWNER)
  // Holds the answer back until the returned function is called, so that the save is tapped while
  // the record is still missing.
  const answer = service.faults.hold('customer/mgr/view')
  await openQuoted(phone, customer.id)
  const before = ordersOf(phone).length
  await page.getByRole('button', { name: '保存', exact: true }).click()
  answer()
  // The record shows a customer who may owe, so the proposed 50 fall to 0.00. The sum has changed
  // since the tap, and the cashier has to look at it before it is booked.
  await expect(phone.toast).toContainText('已收金额为 0.00，请核对后再保存')
  expect(ordersOf(phone)).toHaveLength(before)
})

test('a refund that was typed waits for no record of the customer', async ({ phone }) => {
  const { page, top, service } = phone
  service.faults.add('customer/mgr/view', { status: 500 }, 100)
  // A typed 0 is a decision like any other and must not be taken for an empty field, which would
  // wait for the record or be filled with 50.
  for (const paid of [20, 0]) {
    await openNamelessReturn(phone)
    await top.getByLabel('已退').fill(`${paid}`)
    await page.getByRole('button', { name: '保存', exact: true }).click()
    await phone.expectPage('pages/common/doc-success')
    expect(returnsOf(phone).at(-1)).toMatchObject({ paid })
  }
})

test('who leaves while the save still asks finds his sale again when it was not sent', async ({ phone }) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER)
  const cart = JSON.stringify([scanned(phone, 0)])
  // Put into the storage before the editor is opened, which then takes the cart at its first
  // showing.
  await page.evaluate((lines) => localStorage.setItem('scan_cart_sale', lines), cart)
  service.faults.add('customer/mgr/list', { status: 500 })
  // The save waits two seconds for the accounts, long enough to leave the editor in the meantime.
  service.faults.add('account-overview/list', { delay: 2000 })
  await page.getByRole('button', { name: '销售开单' }).first().click()
  await expect(top.locator('.line-row')).toHaveCount(1)
  await page.getByRole('button', { name: '保存', exact: true }).click()
  await phone.back()
  await phone.expectPage('pages/index/index')
  // There was no customer.
  await phone.notice.getByRole('button', { name: '返回修改' }).click()
  await phone.expectPage(EDITOR)
  // The goods were in the cart just once, so the line can't have been scanned again: it comes from
  // the sale that was kept.
  await expect(top.locator('.line-row')).toHaveCount(1)
})
