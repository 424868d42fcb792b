/*
 * Plays one long sale through the phone: a quote, a preorder made of it, an order made of that,
 * and two returns. Each document is saved in the browser and then read back through a client
 * signed in to the same service, so the sums on screen and the booked ones can be compared. The
 * steps share one customer, whose debt is noted at the start and checked again along the way.
 * Their order matters, since every later document is reached from the one before it or by the
 * order's id.
 */
import { Client } from '../service/testing'
import { expect, OWNER, test, type Phone } from './fixtures'

const SALES = '/tenant/sales/sales'

/** As if goods had been scanned for the editor on top. */
async function scan(phone: Phone, editor: string, lines: object[]) {
  const route = await phone.top.getAttribute('data-route')
  await phone.page.evaluate(
    ([waiting, cart]) => {
      localStorage.setItem('scan_draft_pending', waiting!)
      localStorage.setItem('scan_cart_sale', cart!)
    },
    [editor, JSON.stringify(lines)],
  )
  // A page gets no storage event for its own writes, so the editor is left and shown again to take
  // in the cart. Its route was read before, as another page is on top by now.
  await phone.top.locator('.head-choice').click()
  await phone.expectPage('pages/common/party-select')
  await phone.back()
  await phone.expectPage(route!)
}

/** Saves the document on top and answers what the service holds of it. */
async function save(phone: Phone, client: Client, path: string) {
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/doc-success')
  // The id comes from the last trade in the books. Without the wait for the completion page this
  // could still be the document before.
  const { id } = phone.service.books.trades.all().at(-1)!
  return client.get(`${SALES}/${path}/view`, { id })
}

/** From the completion page by way of the document itself. */
async function goOn(phone: Phone, button: string, route: string) {
  await phone.top.getByRole('button', { name: '查看详情' }).click()
  const more = phone.top.getByRole('button', { name: '更多' })
  await more.waitFor()
  // count() doesn't wait, so 更多 has to be in sight first. Otherwise a main button not yet drawn
  // would be looked for in the menu.
  const isMain = await phone.top.getByRole('button', { name: button, exact: true }).count()
  if (!isMain) await more.click()
  await phone.page.getByRole('button', { name: button, exact: true }).click()
  await phone.expectPage(route)
}

const lineOf = ({ top }: Phone, name: string) => top.locator('.line-row').filter({ hasText: name })

async function setQuantity(phone: Phone, name: string, quantity: number) {
  await lineOf(phone, name).locator('.open').click()
  const drawer = phone.page.locator('.sku-drawer')
  await drawer.locator('.qty-stepper input').fill(String(quantity))
  await drawer.getByRole('button', { name: '确定' }).click()
  // The drawer is handed back for a caller whose quantity is refused and who has to correct it
  // there.
  return drawer
}

test('a quote becomes a preorder, an order and two returns; deposit, quantities and money agree all the way', async ({
  phone,
}) => {
  const { top, service } = phone
  const { books } = service
  books.settings.allowNegativeStock = 1
  const client = new Client(service)
  await client.signIn()
  const customer = books.customers.all().find(({ name }) => name === '阳光超市（城西店）')!
  customer.discount = 95
  const owed = async () => {
    const { debtAmount } = await client.get('/tenant/customer/customer/mgr/view', { id: customer.id })
    // Whole cents, so that debts can be compared and added without rounding errors.
    return Math.round(debtAmount * 100)
  }
  const before = await owed()
  const isPlain = ({ enableSerial, enableBatch, enableShelfLife, status }: (typeof all)[0]) =>
    status && !enableSerial && !enableBatch && !enableShelfLife
  const all = books.goods.all()
  const [cup, pen] = all.filter(isPlain)
  const pack = books.packages.all()[0]!
  const goods = ({ id, skus, unitId, name }: (typeof all)[0], qty: number, price: number) => {
    const skuId = skus[0]!.id
    return { goodsId: id, skuId, unitId, unitName: '件', name, qty, price }
  }
  const packages = { isPackage: 1, packageId: pack.id, unitId: pack.unitId, unitName: '套', name: pack.name }

  await phone.openAs(OWNER)
  await phone.openWith(`pages/sales/sale-quote-add?customerId=${customer.id}`)
  await expect(top.locator('.head-choice')).toContainText(customer.name)
  const freight = top.getByLabel('运费')
  // It would pass as a discount.
  await freight.fill('-12')
  await freight.blur()
  await expect(freight).toHaveValue('0.00')
  await freight.fill('12')
  await expect(top.locator('.freight-card')).toContainText('含运费总计¥12.00')
  await scan(phone, 'quote', [goods(cup!, 3, 33.33), goods(pen!, 5, 10), { ...packages, qty: 3, price: 20 }])
  // 99.99 + 50 + 60 is 209.99, and 95 percent of that is 199.4905, shown as 199.49. Freight isn't
  // discounted: 211.49 with the 12.
  await expect(top.locator('.save-bar')).toContainText('¥199.49')
  await expect(top.locator('.save-bar')).toContainText('211.49')
  const quote = await save(phone, client, 'quote')
  expect(quote).toMatchObject({ totalAmount: 209.99, discountAmount: 199.49, freight: 12 })

  await goOn(phone, '转销售预订', 'pages/sales/preorder-add')
  await expect(top.getByText(`关联报价单：${quote.billNo}`)).toBeVisible()
  await top.getByLabel('订金').fill('50')
  const preorder = await save(phone, client, 'preorder')
  expect(preorder).toMatchObject({ discountAmount: 199.49, depositPaid: 50, depositAvailable: 50 })
  // A deposit alone leaves the debt as it was; it counts once an order uses it.
  expect(await owed()).toBe(before)

  await goOn(phone, '转销售', 'pages/sales/sale-order-add')
  await setQuantity(phone, pen!.name, 2)
  await top.getByLabel('运费').fill('6')
  await top.getByLabel('运费').blur()
  const order = await save(phone, client, 'sale-order')
  // With two pens instead of five the goods come to 179.99, less the discount 170.99, and 176.99
  // with the new freight of 6.
  expect(order).toMatchObject({ discountAmount: 170.99, actualAmount: 176.99, depositDeduct: 50 })
  // 176.99 less the deposit of 50 leaves 126.99 to owe.
  expect(await owed()).toBe(before + 12699)

  // Noted after the order is booked.
  const readRest = async () => {
    const { items, depositAvailable } = await client.get(`${SALES}/preorder/view`, { id: preorder.id })
    const taken = items.map((item: { transferredQuantity: number }) => item.transferredQuantity)
    return [...taken, depositAvailable]
  }
  await expect.poll(readRest).toEqual([3, 2, 3, 0])

  // One of three packages, with its part of the discount and all of the freight.
  await goOn(phone, '退货', 'pages/sales/sale-return-add')
  for (const { name } of [cup!, pen!]) await lineOf(phone, name).getByLabel('移除').click()
  const drawer = await setQuantity(phone, pack.name, 4)
  await expect(phone.toast).toContainText('最多可退 3')
  await drawer.locator('.qty-stepper input').fill('1')
  await drawer.getByRole('button', { name: '确定' }).click()
  const first = await save(phone, client, 'sale-return')
  // One package is 20 at 95 percent, so 19, and the freight of 6 makes it 25.
  expect(first).toMatchObject({ discountAmount: 19, freight: -6, receivableAmount: 25 })

  await phone.openWith(`pages/sales/sale-return-add?orderId=${order.id}`)
  await expect(lineOf(phone, pack.name)).toContainText('×2')
  const second = await save(phone, client, 'sale-return')
  // What is left of the order's goods: 170.99 - 19. The freight went back with the first return.
  expect(second).toMatchObject({ discountAmount: 151.99, freight: 0, receivableAmount: 151.99 })
  // 126.99 - 25 - 151.99 is -50: the goods are all back, and the deposit used for them is now to
  // the customer's credit.
  expect(await owed()).toBe(before - 5000)

  await phone.openWith(`pages/sales/sale-return-add?orderId=${order.id}`)
  await expect(phone.toast).toContainText('该销售单没有可退的商品')
})
