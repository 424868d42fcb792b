/*
 * Plays purchasing through the phone's pages and checks each outcome twice, on the screen and in
 * the service's books. Stock, debts and serials are worked out from those books by the ledger
 * functions, so the tests take figures before a step and compare them afterwards. The long first
 * test is one chain in which a preorder becomes an order and the order a partial return, each step
 * building on the document saved before it. The others cover copying a sale, paying in parts and
 * the notice about goods returned without a refund.
 */
import { debtOf } from '../service/ledgers/money'
import { serialsOf } from '../service/ledgers/serials'
import { stockOf } from '../service/ledgers/stock'
import { expect, OWNER, test, type Phone } from './fixtures'

/**
 * Takes the last record of that kind in the order the books list them, so it is called only once
 * the save is known to be through.
 */
const latest = ({ service }: Phone, kind: string) =>
  service.books.trades
    .all()
    .filter((record) => record.kind === kind)
    .at(-1)!

/**
 * Matches by the start of the name and takes the first hit, so a short name will do as long as no
 * other goods listed earlier begin with it.
 */
const goodsNamed = ({ service }: Phone, name: string) =>
  service.books.goods.all().find((goods) => goods.name.startsWith(name))!

/** What is in stock anywhere, in base units, and of one batch. */
function stockOfGoods(phone: Phone, name: string, batchNo = '') {
  const sku = goodsNamed(phone, name).skus[0]!
  const places = [...stockOf(phone.service.books).places.values()].filter(({ skuId }) => skuId === sku.id)
  // Without a batch number the places are added up, giving 0 when there are none. With one, the
  // first batch bearing that number is taken and not summed over places, and an unknown batch
  // gives undefined.
  if (!batchNo) return places.reduce((sum, { qty }) => sum + qty, 0)
  return places.flatMap(({ batches }) => [...batches.values()]).find((batch) => batch.batchNo === batchNo)
    ?.qty
}

/** 0 in stock, 1 gone, undefined for one that was never here. */
const serialState = ({ service }: Phone, sn: string) =>
  serialsOf(service.books).find((serial) => serial.sn === sn)?.status

/**
 * Searches for each name in turn and taps 增加 once on the first card, so every line starts with a
 * quantity of 1.
 */
async function pick(phone: Phone, ...names: string[]) {
  const picker = phone.page.locator('.goods-picker')
  await phone.top.getByRole('button', { name: '选择商品' }).click()
  for (const name of names) {
    await picker.getByPlaceholder('名称/条形码/编号货号/简拼').fill(name)
    await picker.locator('.picker-card', { hasText: name }).first().getByLabel('增加').click()
  }
  await phone.page.getByRole('button', { name: '选好了' }).click()
}

/** Opens a line in the drawer where it gets its quantity. */
async function openLine({ top, page }: Phone, name: string) {
  await top.getByRole('button', { name, exact: true }).click()
  return page.locator('.sku-drawer')
}

const save = ({ page }: Phone) => page.getByRole('button', { name: '保存' }).click()

test('goods are ordered ahead, come in with their serials and batches, and go back in part', async ({
  phone,
}) => {
  const { top, page, service } = phone
  const { books } = service
  const supplier = books.suppliers.all().find(({ status, source }) => status && source !== 1)!
  const party = { kind: 'supplier' as const, id: supplier.id }
  const debt = debtOf(books, party)
  const [mouse, wine] = [goodsNamed(phone, '无线鼠标').name, goodsNamed(phone, '五年陈黄酒').name]
  // Stock before anything is ordered; the checks after each document compare with these two
  // figures.
  const [mice, bottles] = [stockOfGoods(phone, mouse), stockOfGoods(phone, wine)]

  // Ordered, with a deposit: nothing moves.
  await phone.openAs(OWNER, 'pages/purchase/purchase-preorder-add')
  await top.getByRole('button', { name: '选择商品' }).click()
  await expect(phone.toast).toContainText('请先选择供应商，再添加商品')
  await top.locator('.head-choice').click()
  await phone.top.getByRole('searchbox').fill(supplier.name)
  await phone.top.getByText(supplier.name, { exact: true }).click()
  await phone.expectPage('pages/purchase/purchase-preorder-add')
  await pick(phone, mouse, wine)
  const drawer = await openLine(phone, wine)
  // Raises the wine from 1 to 2, so the two lines differ and a mix-up between them would show.
  await drawer.getByLabel('增加').click()
  await drawer.getByRole('button', { name: '确定' }).click()
  await top.getByLabel('订金').fill('20')
  await save(phone)
  await phone.expectPage('pages/common/doc-success')
  const preorder = latest(phone, 'purchasePreorder')
  expect(preorder).toMatchObject({ party, paid: 20, lines: [{ quantity: 1 }, { quantity: 2 }] })
  // The deposit of 20 is kept on the preorder alone: neither the stock nor the debt to the
  // supplier may change yet.
  expect([stockOfGoods(phone, mouse), debtOf(books, party)]).toEqual([mice, debt])

  // It comes in: each with what tells it apart.
  await top.getByRole('button', { name: '查看详情' }).click()
  await top.getByRole('button', { name: '转进货', exact: true }).click()
  await phone.expectPage('pages/purchase/order-add')
  // Saved too early on purpose: the mouse needs a serial before it can come in, and the refusal
  // has to name it.
  await save(phone)
  await expect(phone.toast).toContainText(`「${mouse}」请录入序列号`)
  await (await openLine(phone, mouse)).locator('.allocate').click()
  const serials = page.getByRole('dialog', { name: '添加序列号' })
  await serials.getByPlaceholder('输入序列号').fill('IN-1')
  await serials.getByPlaceholder('输入序列号').press('Enter')
  // The serial must be in the list before the dialog is confirmed.
  await expect(serials.getByRole('listitem')).toHaveCount(1)
  await serials.getByRole('button', { name: '确认' }).click()
  await drawer.getByRole('button', { name: '确定' }).click()
  await (await openLine(phone, wine)).locator('.allocate').click()
  const batches = page.getByRole('dialog', { name: '选择批次' })
  await batches.getByRole('button', { name: '批次', exact: true }).click()
  await batches.getByPlaceholder('请输入批次号').fill('新窖')
  await batches.locator('.is-made').getByLabel('增加').click()
  await batches.getByRole('button', { name: '确认' }).click()
  await drawer.getByRole('button', { name: '确定' }).click()
  await save(phone)
  await phone.expectPage('pages/common/doc-success')
  const order = latest(phone, 'purchaseOrder')
  const due = order.discountAmount
  // The deposit is deducted from the order, not counted as a payment on it, so paid stays 0.
  expect(order).toMatchObject({ party, sourceId: preorder.id, depositDeduct: 20, paid: 0 })
  // The page doesn't wait for this.
  await expect.poll(() => preorder.lines.map(({ transferred }) => transferred)).toEqual([1, 2])
  expect([stockOfGoods(phone, mouse), stockOfGoods(phone, wine)]).toEqual([mice! + 1, bottles! + 2])
  expect([stockOfGoods(phone, wine, '新窖'), serialState(phone, 'IN-1')]).toEqual([2, 0])
  // The debt grows by the order's amount less the deposit: an order of 100 would add 80. The
  // comparison allows for rounding in the sums.
  expect(debtOf(books, party)).toBeCloseTo(debt + due - 20, 2)

  // The mouse goes back.
  await top.getByRole('button', { name: '查看详情' }).click()
  await top.getByRole('button', { name: '更多' }).click()
  await top.getByRole('button', { name: '退货', exact: true }).click()
  await phone.expectPage('pages/purchase/purchase-return-add')
  // A return made from an order is tied to that order's shop, so tapping the shop must give a
  // refusal.
  await top.getByLabel('门店').click()
  await expect(phone.toast).toContainText('原进货单联动退货，门店不可修改')
  // With the wine taken out, only the mouse goes back. That is why the mouse returns to its first
  // stock below while the wine keeps its two extra bottles.
  await top.locator('.line-row', { hasText: wine }).getByLabel('移除').click()
  await save(phone)
  await phone.expectPage('pages/common/doc-success')
  const back = latest(phone, 'purchaseReturn')
  expect(back).toMatchObject({ party, orderId: order.id, lines: [{ quantity: 1, snList: ['IN-1'] }] })
  expect([stockOfGoods(phone, mouse), stockOfGoods(phone, wine)]).toEqual([mice, bottles! + 2])
  expect(serialState(phone, 'IN-1')).toBe(1)
  expect(debtOf(books, party)).toBeCloseTo(debt + due - 20 - back.discountAmount, 2)

  // An order with returns can't be voided any more.
  await phone.back()
  await phone.expectPage('pages/purchase/order-detail')
  await top.getByRole('button', { name: '更多' }).click()
  await top.getByRole('button', { name: '作废' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toContainText('已有退货的进货单不能作废')
})

test('what was sold is bought again, at its purchase price and with new serials', async ({ phone }) => {
  const { top, service } = phone
  const { books } = service
  const sale = books.trades
    .all()
    .find(
      ({ kind, isVoid, lines }) =>
        kind === 'saleOrder' && !isVoid && lines.some((line) => line.snList.length),
    )!
  const sold = sale.lines.find(({ snList }) => snList.length)!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/sales/sale-order-detail?id=${sale.id}`)
  await top.getByRole('button', { name: '更多' }).click()
  await top.getByRole('button', { name: '复制为进货单' }).click()
  await phone.expectPage('pages/purchase/order-add')
  // The expected price comes from the goods, for the same variant and unit as the sold line, so a
  // copied selling price would fail the check.
  const price = books.goods
    .get(sold.goodsId)!
    .skus.find(({ id }) => id === sold.skuId)!
    .prices.find(({ unitId }) => unitId === sold.unitId)!.purchasePrice
  await expect(top.locator('.line-row', { hasText: sold.goodsName })).toContainText(
    `¥${price.toFixed(2)}×${sold.quantity}`,
  )
  await save(phone)
  await expect(phone.toast).toContainText('请选择供应商')
  await top.locator('.head-choice').click()
  await phone.top.getByText('零散供应商', { exact: true }).click()
  await phone.expectPage('pages/purchase/order-add')
  // With a supplier chosen, the save now stops at the serials: those of the sale were not carried
  // over to the purchase.
  await save(phone)
  await expect(phone.toast).toContainText('请录入序列号')
})

test('an order is paid from its page in parts; what a supplier owes for a return comes in', async ({
  phone,
}) => {
  const { top, service } = phone
  // The button, the dialog and its confirm button all take their names from the action. The amount
  // field is found by its first character, so one helper serves paying and receiving.
  const pay = async (action: string, amount: string) => {
    await top.getByRole('button', { name: action, exact: true }).click()
    const sheet = top.getByRole('dialog', { name: action })
    await sheet.getByRole('textbox', { name: /^实/ }).fill(amount)
    await sheet.getByRole('button', { name: `确认${action}` }).click()
    return sheet
  }
  await phone.openAs(OWNER, 'pages/purchase/order')
  await top
    .locator('.document', { hasText: /未付款|部分付款/ })
    .first()
    .click()
  const head = top.locator('.document-head')
  await expect(head).toContainText('待付')
  // The payment's reply is lost, yet the page must report success and close the sheet.
  service.faults.add('/save-payment', { loseReply: true })
  const sheet = await pay('付款', '1')
  await expect(phone.toast).toContainText('付款成功')
  await expect(sheet).toBeHidden()
  await expect(head).toContainText('未结清')
  await pay('付款', '99999999')
  await expect(phone.toast).toContainText('本次实付金额不能超过待付金额')

  await phone.openWith('pages/purchase/order?tab=2')
  await top.locator('.document', { hasText: '未收款' }).first().click()
  await pay('收款', '1')
  await expect(phone.toast).toContainText('收款成功')
  await expect(head).toContainText('部分收款')
})

test('who pays an order is told how much of it went back without a refund', async ({ phone }) => {
  const { top, page, service } = phone
  await phone.openAs(OWNER, 'pages/purchase/order')
  const row = top.locator('.document', { hasText: '未付款' }).first()
  const number = await row.locator('small').innerText()
  const order = service.books.trades.all().find((record) => number.includes(record.number))!
  const { id: sourceOrderId, party, storeId, lines } = order
  // Adds a return of one piece from outside the phone's page. The extra fields are spread last and
  // so could override the basic ones; the id is handed back for voiding.
  const giveBack = async (price: number, more = {}) => {
    await phone.sendElsewhere('/tenant/purchase/purchase/return/add', {
      ...{ sourceOrderId, supplierId: party.id, storeId, discountAmount: price, ...more },
      items: [{ ...lines[0], quantity: 1, price }],
    })
    return latest(phone, 'purchaseReturn').id
  }
  // What is left unrefunded: 3 from the first, 2 − 1.5 = 0.5 from the second, 5 − 1 − 4 = 0 from
  // the third, and nothing from the fourth, which is voided. That makes the 3.50 in the notice.
  await giveBack(3)
  await giveBack(2, { paidRefund: 1.5 })
  await giveBack(5, { freight: 1, paidRefund: 4 })
  const id = await giveBack(7)
  await phone.sendElsewhere('/tenant/purchase/purchase/return/void', { id })

  await row.click()
  const sheet = top.getByRole('dialog', { name: '付款' })
  const notice = sheet.getByText('尚未退款')
  const amount = sheet.getByRole('textbox', { name: '实付' })
  const pay = () => top.getByRole('button', { name: '付款', exact: true }).click()
  // Keeps the list of returns waiting until answer() is called, so the sheet can be looked at
  // before the notice is known.
  const answer = service.faults.hold('/return/list')
  await pay()
  await expect(amount).toBeInViewport({ ratio: 1 })
  await expect(notice).toBeHidden()
  // Gives the sheet time to come to rest, so the two positions compared differ only if the notice
  // pushes the field away.
  await page.waitForTimeout(400)
  const place = await amount.boundingBox()
  answer()
  await expect(notice).toHaveText('待付中有 3.50 的商品已退回，尚未退款')
  expect(await amount.boundingBox()).toEqual(place)

  await phone.back()
  // When the returns can't be read, the notice stays away and a message appears, but the payment
  // must still go through.
  service.faults.add('/return/list', { status: 500 })
  await pay()
  await expect(phone.toast).toBeVisible()
  await expect(notice).toBeHidden()
  await sheet.getByRole('button', { name: '确认付款' }).click()
  await expect(phone.toast).toContainText('付款成功')
})
