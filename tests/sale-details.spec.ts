/*
 * Drives the detail pages of sales, returns, purchases, preorders and quotes in a browser, and
 * checks the screen as well as the books of the service behind it. Many tests start with openFrom,
 * which signs in and opens a document from a list tab, and then use shownTrade to get from the
 * number on the page to the record in the books. Faults are set shortly before the request they
 * shall strike, as an earlier read of the same path would use them up. What another counter does
 * goes through sendElsewhere, so that the open page knows nothing of it.
 */
import { expect, OWNER, test, type Phone } from './fixtures'

/**
 * Kept in the code, so that the upload below needs no file on the disk: setFiles takes the bytes
 * together with a name and a type.
 */
const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** The document in the books whose number the text holds. */
const shownTrade = ({ service }: Phone, text: string) =>
  service.books.trades.all().find(({ number }) => text.includes(number))!

/** Opens the first document of a tab that holds the text. */
async function openFrom(phone: Phone, tab: string, text: string | RegExp) {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/sales/sale-order')
  await top.getByRole('tab', { name: tab }).click()
  // More than one document may hold the text, and a click on several matches would fail in
  // Playwright's strict mode, so the first one is taken.
  await top.locator('.document', { hasText: text }).first().click()
  // The callers read texts with innerText straight away, which takes what is there and does not
  // try again. The page has to show its amount before they go on.
  await expect(top.locator('.leading')).toBeVisible()
}

// The same steps for money that comes in and money that goes out. Button, dialog, toast and list
// of records are all found by names made from the verb, so both pages must keep to one wording.
for (const { tab, text, verb, path } of [
  { tab: '销售', text: '未收款', verb: '收款', path: '/save-payment' },
  { tab: '退货', text: '未退款', verb: '退款', path: '/save-refund' },
]) {
  test(`${verb} whose reply was lost is found and booked once, on the account that was tapped`, async ({
    phone,
  }) => {
    const { top, page, service } = phone
    await openFrom(phone, tab, text)
    await top.getByRole('button', { name: verb, exact: true }).click()
    const sheet = top.getByRole('dialog', { name: verb })
    // The amount is found by the first character of its label, so that one pattern serves both
    // runs.
    const [amount, discount] = [/^实/, '优惠'].map((label) => sheet.getByRole('textbox', { name: label }))
    await amount!.fill('3')
    // Not meant, and deleted again.
    await discount!.fill('5')
    // Emptying the discount has to leave the 3 that was typed, and not an amount worked out from
    // the 5.
    await discount!.fill('')
    await expect(amount!).toHaveValue('3.00')
    await discount!.fill('1')
    // Typed after the discount, so that the 2 stands whatever the discount of 1 did to the field.
    await amount!.fill('2')
    const name = await sheet.getByRole('radio', { checked: false }).first().innerText()
    // Found again by its name: the locator for unchecked accounts would point to another one as
    // soon as this one is tapped.
    const account = sheet.getByRole('radio', { name })
    await account.click()
    // The cashier looks into his payment program.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    // Coming back to the page may load things anew, and that must not put the choice back to the
    // account that was proposed.
    await expect(account).toHaveAttribute('aria-checked', 'true')

    // The payment gets into the books and its answer is lost. The sheet may neither report a
    // failure nor send the money twice; the single record further down proves both.
    service.faults.add(path, { loseReply: true })
    await sheet.getByRole('button', { name: `确认${verb}` }).click()
    await expect(sheet).toBeHidden()
    await expect(phone.toast).toContainText(`${verb}成功`)
    // 2 paid and 1 let off settle 3 of the debt, so the document must still count as open.
    await expect(top.locator('.document-head')).toContainText('未结清')
    await top.getByRole('button', { name: new RegExp(`${verb}记录`) }).click()
    const records = top.getByRole('dialog', { name: `${verb}记录` })
    await expect(records.getByRole('listitem')).toHaveCount(1)
    await expect(records).toContainText('+ 优惠 1.00')
    // The text of an account can have several lines, of which the record has to show the first.
    await expect(records).toContainText(name.split('\n')[0]!)
  })
}

test('what an order comes to stands above its payments, though these cannot be read', async ({ phone }) => {
  const { top, service } = phone
  // Infinity keeps the list failing at each try, so that no later success can fill the dialog
  // while it is being checked.
  service.faults.add('/receipt-list', { status: 502 }, Infinity)
  await openFrom(phone, '销售', '未结清')
  // Read from the page before the dialog opens. The dialog must show the same sum, which it can't
  // have added up from the payments, as these fail to load.
  const paid = await top.locator('.legend b').first().innerText()
  await top.getByRole('button', { name: /收款记录/ }).click()
  const records = top.getByRole('dialog', { name: '收款记录' })
  await expect(records.getByRole('button', { name: '重新加载' })).toBeVisible()
  await expect(records).toContainText(`已收 ${paid}`)
})

test('money that was collected stays told, and not the old debt, when the page cannot be read again', async ({
  phone,
}) => {
  const { top, page, service } = phone
  await openFrom(phone, '销售', '未收款')
  const open = top.locator('.leading')
  const before = await open.innerText()
  await top.getByRole('button', { name: '收款', exact: true }).click()
  await top.getByRole('dialog', { name: '收款' }).getByRole('textbox', { name: /^实/ }).fill('2')
  // The delay leaves time to set the next fault while the payment is on its way.
  service.faults.add('/save-payment', { delay: 300 })
  // Awaited from before the tap, as a request that left earlier than the waiting began would be
  // missed.
  const sent = page.waitForRequest(/save-payment/)
  await top.getByRole('button', { name: '确认收款' }).click()
  await sent
  // Set after the payment was sent and not sooner: the order is also read before a payment leaves,
  // and the fault would strike that read and stop the payment.
  service.faults.add('/sale-order/view', { status: 502 })
  await expect(top.getByText('收款成功，但最新内容没有加载出来')).toBeVisible()
  await expect(phone.toast).toHaveText('收款成功')
  // The amount from before the payment must go altogether. Left standing, it would invite the
  // cashier to collect the same money again.
  await expect(open).toHaveCount(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(open).toBeVisible()
  // The fault is used up, so the reload succeeds and has to bring a debt that differs from the one
  // read at the start.
  await expect(open).not.toHaveText(before)
})

test('a payment that was not sent before the program ended is told, and can be gone on with', async ({
  phone,
}) => {
  const { top, page, service, notice } = phone
  await openFrom(phone, '销售', '未收款')
  await top.getByRole('button', { name: '收款', exact: true }).click()
  const sheet = top.getByRole('dialog', { name: '收款' })
  const amount = sheet.getByRole('textbox', { name: /^实/ })
  await amount.fill('2')
  const account = sheet.getByRole('radio', { checked: false }).first()
  const name = await account.innerText()
  await account.click()
  // The order is read once more before the payment goes out. Five seconds hold that read long
  // enough for the reload to come in between, so the payment itself is not sent.
  service.faults.add('/sale-order/view', { delay: 5000 })
  const reading = page.waitForRequest(/sale-order.view/)
  await sheet.getByRole('button', { name: '确认收款' }).click()
  await reading
  // Stands for the program being ended: what is in memory is lost, and what the notice and the
  // sheet show next must have been stored before.
  await page.reload()
  await expect(notice).toContainText(/2\.00」没有入账保存被中断，还没有发出/)
  await notice.getByRole('button', { name: '返回修改' }).click()
  // The sheet opens again with what was typed, not with the whole debt.
  await expect(amount).toHaveValue('2.00')
  const discount = sheet.getByRole('textbox', { name: '优惠' })
  await discount.fill('5')
  // The restored 2 has to count as typed, so that a discount which comes and goes leaves it alone,
  // just as before the reload.
  await discount.fill('')
  await expect(amount).toHaveValue('2.00')
  // The account was tapped before the reload and differs from the one that was checked then, so a
  // mere default would not pass here.
  await expect(sheet.getByRole('radio', { name })).toHaveAttribute('aria-checked', 'true')
  await sheet.getByRole('button', { name: '确认收款' }).click()
  await expect(phone.toast).toContainText('收款成功')
})

test('a void that was not sent before the program ended is told', async ({ phone }) => {
  const { top, page, service, notice } = phone
  await openFrom(phone, '销售', '未收款')
  // Taken before the void is tried. The record is looked at again at the end, to see that the
  // books were left as they were.
  const order = shownTrade(phone, await top.locator('.document-head small').innerText())
  await top.getByRole('button', { name: '更多' }).click()
  await top.getByRole('button', { name: '作废' }).click()
  // Holds the read that comes before the void, so that the reload cuts the work off while nothing
  // has been sent.
  service.faults.add('/sale-order/view', { delay: 5000 })
  const reading = page.waitForRequest(/sale-order.view/)
  await page.getByRole('button', { name: '确定' }).click()
  await reading
  await page.reload()
  await expect(notice).toContainText(`单据「${order.number}」没有作废保存被中断，还没有发出`)
  expect(order.isVoid).toBeFalsy()
})

test('the account that takes the money is in sight, however many there are', async ({ phone }) => {
  const { top, service } = phone
  const unpaid = service.books.trades.all().filter(({ kind, paid }) => kind === 'saleOrder' && !paid)
  // The latest of the unpaid orders; of two with the same date the earlier in the books stays. It
  // is opened by its number later, so its place in the list does not matter.
  const order = unpaid.reduce((one, other) => (other.date > one.date ? other : one))
  for (let number = 1; number <= 6; number++) {
    // Set anew in each round, so the order ends with the sixth account, the one named 农商银行 6216.
    // With so many accounts the chosen one may lie outside the visible part unless the sheet
    // scrolls to it.
    order.accountId = service.books.nextId()
    const account = { id: order.accountId, name: `农商银行 621${number}`, bankName: '', bankCard: '' }
    service.books.wallets.put({ ...account, opening: 0, storeId: order.storeId, remark: '' })
  }
  await openFrom(phone, '销售', order.number)
  await top.getByRole('button', { name: '收款', exact: true }).click()
  const chosen = top.getByRole('dialog', { name: '收款' }).getByRole('radio', { checked: true })
  await expect(chosen).toContainText('6216')
  // A ratio of 1 asks for the whole account to be in sight; an edge of it would not do.
  await expect(chosen).toBeInViewport({ ratio: 1 })
})

test('who collects is told what is still to be refunded, not what was let off and never will be', async ({
  phone,
}) => {
  const { top } = phone
  await openFrom(phone, '销售', '未收款')
  const { id, party, storeId, lines } = shownTrade(phone, await top.innerText())
  const path = '/tenant/sales/sales'
  // 1 is paid and 2 are let off. These 2 are what must not be counted as a refund later.
  await phone.sendElsewhere(`${path}/sale-order/save-payment`, { id, actualAmount: 1, discount: 2 })
  // Takes back one piece of the first line at the given price and hands out refundAmount of it at
  // once. The difference is still to be refunded, less any discount the return takes over.
  const giveBack = (price: number, refundAmount: number) =>
    phone.sendElsewhere(`${path}/sale-return/add`, {
      ...{ orderId: id, customerId: party.id, storeId, discountAmount: price, refundAmount },
      items: [{ ...lines[0], quantity: 1, price }],
    })
  const collect = top.getByRole('button', { name: '收款', exact: true })
  const returned = top.getByRole('dialog', { name: '收款' }).locator('.returned')
  // The first return takes the discount over.
  await giveBack(5, 3)
  // Opened anew by its id, as the page in sight was read before the goods came back.
  await phone.openWith(`pages/sales/sale-order-detail?id=${id}`)
  await collect.click()
  await expect(returned).toBeVisible()
  // An empty line could also mean that the answers have not come yet, so the network has to be
  // quiet first. For the first return nothing is left: 5 less the discount of 2 are 3, and 3 were
  // handed out.
  await phone.page.waitForLoadState('networkidle')
  await expect(returned).toHaveText('')
  await giveBack(4, 1)
  await phone.openWith(`pages/sales/sale-order-detail?id=${id}`)
  await collect.click()
  // The second return has no discount left to take over: 4 less the 1 that was handed out are
  // 3.00.
  await expect(returned).toHaveText('待收中有 3.00 的商品已退回，尚未退款')
})

test('what others collected meanwhile is not collected again', async ({ phone }) => {
  const { top } = phone
  await openFrom(phone, '销售', '未收款')
  await top.getByRole('button', { name: '收款', exact: true }).click()
  const sheet = top.getByRole('dialog', { name: '收款' })
  // The sheet must have its accounts before the other counter pays, so that it works with the old
  // debt.
  await expect(sheet.getByRole('radio').first()).toBeVisible()
  const { id, number } = shownTrade(phone, await top.locator('.document-head small').innerText())
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/save-payment', {
    ...{ id, actualAmount: 1, discount: 0, accountId: 0, salesmanId: 0, remark: number },
  })
  // The second tap of two comes before anybody can read what is left.
  await sheet.getByRole('button', { name: '确认收款' }).dblclick({ delay: 300 })
  // The sheet offers the whole debt, of which 1 has been paid elsewhere, so it asks for 1 too
  // much. The second tap must not book the lowered amount before the cashier has seen it.
  await expect(phone.toast).toContainText('不能超过待收金额')
  // The sheet shows it now: one more tap books it.
  await sheet.getByRole('button', { name: '确认收款' }).click()
  await expect(phone.toast).toContainText('收款成功')
  await expect(top.locator('.document-head')).toContainText('已结清')
})

test('nothing is collected on an order that was voided or paid at another counter', async ({ phone }) => {
  const { top } = phone
  const path = '/tenant/sales/sales/sale-order'
  for (const [call, more, told] of [
    ['void', {}, '单据已作废'],
    ['save-payment', { discount: 0, accountId: 0, salesmanId: 0 }, '本单已结清'],
  ] as const) {
    await openFrom(phone, '销售', '未收款')
    await top.getByRole('button', { name: '收款', exact: true }).click()
    const sheet = top.getByRole('dialog', { name: '收款' })
    await expect(sheet.getByRole('radio').first()).toBeVisible()
    const { id } = shownTrade(phone, await top.locator('.document-head small').innerText())
    // Strips the currency sign and the separators: ¥1,234.50 would become 1234.50 and then the
    // number 1234.5. The other counter thus pays exactly what is open.
    const actualAmount = Number((await top.locator('.leading').innerText()).replaceAll(/[^\d.]/g, ''))
    await phone.sendElsewhere(`${path}/${call}`, { id, actualAmount, ...more })
    await sheet.getByRole('button', { name: '确认收款' }).click()
    await expect(phone.toast).toContainText(told)
    // There is nothing left to collect in either case, so the sheet closes instead of offering
    // another try.
    await expect(sheet).toBeHidden()
  }
})

for (const { of, list, path } of [
  { of: '销售单', list: 'pages/sales/sale-order', path: '/tenant/sales/sales/sale-order' },
  { of: '进货单', list: 'pages/purchase/order', path: '/tenant/purchase/purchase/purchase' },
]) {
  test(`no goods go back on a ${of} that was voided at another counter`, async ({ phone }) => {
    const { top, service } = phone
    await phone.openAs(OWNER, list)
    // The pattern covers both lists: 未收款 on a sale and 未付款 on a purchase.
    const row = top.locator('.document', { hasText: /未[收付]款/ }).first()
    // Read from the row before it is opened, as the id is needed for the void while the return
    // editor is in front.
    const { id } = shownTrade(phone, await row.locator('small').innerText())
    await row.click()
    await top.getByRole('button', { name: '更多' }).click()
    await top.getByRole('button', { name: '退货', exact: true }).click()
    await expect(top.locator('.line-row').first()).toBeVisible()
    // Sent when the editor already shows the lines, so the refusal has to come at the save and not
    // at the opening.
    await phone.sendElsewhere(`${path}/void`, { id })
    const count = service.books.trades.all().length
    await top.getByRole('button', { name: '保存' }).click()
    await expect(phone.toast).toContainText('已作废，不能退货')
    // A toast alone would not prove that nothing was booked, so the documents are counted too.
    expect(service.books.trades.all()).toHaveLength(count)
    await phone.back()
    // The detail was opened before the void and has to show it when one comes back to it.
    await expect(top.locator('.document-head')).toContainText('已作废')
  })
}

test('an order with goods that came back is not voided, though the page was opened before', async ({
  phone,
}) => {
  const { top, page } = phone
  await openFrom(phone, '销售', '未收款')
  const { id, lines, party, storeId } = shownTrade(
    phone,
    await top.locator('.document-head small').innerText(),
  )
  // Returns each line whole. The id of an order line is passed as orderItemId, which ties the
  // returned line to the sold one, and is left out of the line itself.
  await phone.sendElsewhere('/tenant/sales/sales/sale-return/add', {
    ...{
      orderId: id,
      customerId: party.id,
      storeId,
      returnDate: Math.floor(Date.now() / 1000),
      discount: 100,
    },
    items: lines.map(({ id: orderItemId, ...line }) => ({ ...line, orderItemId })),
  })
  await top.getByRole('button', { name: '更多' }).click()
  await top.getByRole('button', { name: '作废' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toContainText('已有退货')
  // Besides refusing, the page has to catch up and show the return that it did not know of.
  await expect(top).toContainText('退货明细')
})

test('a detail tells what became of its document elsewhere, while it is open and when it is opened again', async ({
  phone,
}) => {
  const { top, page } = phone
  await openFrom(phone, '销售', '未收款')
  const head = top.locator('.document-head')
  const { id } = shownTrade(phone, await head.locator('small').innerText())
  const path = '/tenant/sales/sales/sale-order'
  await phone.sendElsewhere(`${path}/update-invoice`, { id, invoiceStatus: 1 })
  // The page takes this event for a return from another program and reads the order again, without
  // any tap.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(head).toContainText('已开票')
  await phone.back()
  await phone.expectPage('pages/sales/sale-order')
  await phone.sendElsewhere(`${path}/void`, { id })
  // From the copy at first: no waiting on a slow line.
  phone.service.faults.add(`${path}/view`, { delay: 1000 })
  await top.locator('.document', { hasText: '未收款' }).first().click()
  // The fresh answer takes a full second, so what is seen within 900 ms can come from the kept
  // copy alone. The void follows when the answer is there.
  await expect(head).toContainText('未收款', { timeout: 900 })
  await expect(head).toContainText('已作废')
  await expect(top.getByRole('button', { name: '收款', exact: true })).toHaveCount(0)
})

test('a remark that was written at another counter is not replaced unread', async ({ phone }) => {
  const { top } = phone
  await openFrom(phone, '销售', '未收款')
  const order = shownTrade(phone, await top.locator('.document-head small').innerText())
  await top.getByRole('button', { name: /备注/ }).click()
  const sheet = top.getByRole('dialog', { name: '修改备注' })
  await sheet.getByRole('textbox').fill('周五送货')
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/update-remark', {
    ...{ id: order.id, remark: '已付押金 200' },
  })
  await sheet.getByRole('button', { name: '保存' }).click()
  // The remark in the books is no longer the one the sheet was opened with, so the save is held
  // back and the other text is shown.
  await expect(phone.toast).toContainText('已付押金 200')
  expect(order.remark).toBe('已付押金 200')
  // After the toast the other remark counts as read, and the next save may replace it. The sheet
  // stayed open for that.
  await sheet.getByRole('textbox').fill('已付押金 200，周五送货')
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(sheet).toBeHidden()
  expect(order.remark).toBe('已付押金 200，周五送货')
})

test('the remark of a quote is kept as it was typed', async ({ phone }) => {
  const { top, service } = phone
  const quote = service.books.trades.all().find(({ kind, isVoid }) => kind === 'saleQuote' && !isVoid)!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/sales/sale-quote-detail?id=${quote.id}`)
  await top.getByRole('button', { name: /备注/ }).click()
  const sheet = top.getByRole('dialog', { name: '修改备注' })
  // The spaces in front and the line break at the end are the point here: trimming either of them
  // would fail the comparison with the books.
  await sheet.getByRole('textbox').fill('  含税\n')
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toContainText('已修改')
  expect(quote.remark).toBe('  含税\n')
})

test('a picture joins those that others added, and a void order keeps its own', async ({ phone }) => {
  const { top, page, service } = phone
  await openFrom(phone, '销售', '未收款')
  const order = shownTrade(phone, await top.locator('.document-head small').innerText())
  // Added after the page was opened. If the page sent just its own list together with the new
  // picture, this one would be lost, and one picture would be counted instead of two.
  await phone.sendElsewhere('/tenant/sales/sales/sale-order/update-attachments', {
    ...{ id: order.id, attachments: '/static/logo.webp' },
  })
  // Waited for from before the tap, since the chooser opens at once and the event would be missed.
  const chooser = page.waitForEvent('filechooser')
  await top.getByRole('button', { name: '添加附件' }).click()
  await (await chooser).setFiles({ name: 'note.png', mimeType: 'image/png', buffer: PICTURE })
  await expect(phone.toast).toContainText('附件已保存')
  await expect(top.locator('.attachment-strip img')).toHaveCount(2)
  service.faults.add('/update-attachments', { refuse: '无权修改' })
  await top.getByRole('button', { name: '删除附件1' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toHaveText('附件保存失败：无权修改')
  // The picture was to be deleted and the service refused, so it has to be on the page again.
  await expect(top.locator('.attachment-strip img')).toHaveCount(2)

  await top.getByRole('button', { name: '更多' }).click()
  await top.getByRole('button', { name: '作废' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.document-head')).toContainText('已作废')
  await expect(top.locator('.foot-bar')).toHaveCount(0)
  await top.getByRole('button', { name: '添加附件' }).click()
  // The button is still there on a void order, and the tap has to be answered with the reason.
  await expect(phone.toast).toContainText('已作废单据不可修改附件')
  await top.getByRole('button', { name: '更多' }).click()
  await expect(top.getByRole('button', { name: '退货', exact: true })).toHaveCount(0)
})

test('the ticked lines of a preorder go into a sale', async ({ phone }) => {
  const { top, page } = phone
  await openFrom(phone, '预订', '8/16')
  const line = top.locator('.goods-card li').first()
  const name = await line.locator('.name').innerText()
  await line.getByRole('button').click()
  // Coming back to the page reads the preorder again. The tick has to outlast that, which the 1 in
  // the next button shows.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.waitForLoadState('networkidle')
  await top.getByRole('button', { name: '转销售(1)' }).click()
  await phone.expectPage('pages/sales/sale-order-add')
  await expect(top).toContainText(name)
  await phone.back()
  await phone.expectPage('pages/sales/preorder-detail')
  // The exact name has no number behind it: the ticks are gone once the lines were handed over.
  await expect(top.getByRole('button', { name: '转销售', exact: true })).toBeVisible()
})

test('a preorder is not sold twice while the note of its first sale is still on its way', async ({
  phone,
}) => {
  const { top, service } = phone
  // Keeps a lack of stock from refusing the sale, which would hide what is tested.
  service.books.settings.allowNegativeStock = 1
  await openFrom(phone, '预订', '未转销售')
  const transfer = top.getByRole('button', { name: '转销售', exact: true })
  await transfer.click()
  await expect(top.locator('.line-row').first()).toBeVisible()
  // The request that marks the preorder as sold is lost, while the sale itself is booked and
  // reported as a success.
  service.faults.add('/preorder/status', { drop: true })
  await top.getByRole('button', { name: '保存', exact: true }).click()
  await phone.expectPage('pages/common/doc-success')
  await phone.back()
  await transfer.click()
  // The page must know of the sale although the mark did not arrive, and open no editor with the
  // same goods.
  await expect(phone.toast).toContainText('该预订单已全部转销售')
  await expect(top.locator('.line-row')).toHaveCount(0)
})
