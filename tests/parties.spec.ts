/*
 * Follows customers and suppliers through their lists, forms, details and the picker, with most of
 * the weight on saves that go wrong. The faults delay, refuse or drop requests, or lose a reply
 * after the service has stored the record. Then the tests look in two places: at the toast or
 * notice, for what the user is told, and in the service's books, for what was really stored and
 * how often. Some reload or close the window in the middle of a save, so that whatever happens
 * next has to come from what the app kept.
 */
import { expect, OWNER, test, type Phone } from './fixtures'

/**
 * Gives back every customer of exactly this name, so that a test can see a record that was added
 * twice.
 */
const customers = ({ service }: Phone, name: string) =>
  service.books.customers.all().filter((customer) => customer.name === name)
/**
 * The text may stand anywhere in the row, so the name given must not be part of another party's
 * row.
 */
const rowOf = ({ top }: Phone, name: string) => top.locator('.party', { hasText: name })

test('a customer is added once, however often save is tapped, and found by the picker', async ({ phone }) => {
  const { top, toast, page } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('button', { name: '新增' }).click()
  await phone.expectPage('pages/customer/form')
  // The form is still empty here: the message must come and the form must stay open for the input
  // that follows.
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('请输入客户名称')
  await top.getByLabel('客户名称').fill('新街口超市')
  await top.getByLabel('折扣').fill('95.5')
  await top.getByText('新增收货人').click()
  await top.getByLabel('收货人').fill('王姐')
  // With the address dialog open there is more than one button of this name, and the last one
  // belongs to the dialog.
  await top.getByRole('button', { name: '所在区域' }).last().click()
  // Just the city and the district are tapped. That 浙江省 appears below shows that the sheet already
  // had a province chosen.
  await top.getByRole('option', { name: '宁波市' }).click()
  await top.getByRole('option', { name: '江北区' }).click()
  await top
    .locator('.bottom-sheet', { hasText: '选择所在区域' })
    .getByRole('button', { name: '确定' })
    .click()
  await top.getByRole('dialog', { name: '新增收货信息' }).getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.address-block')).toContainText('浙江省宁波市江北区')

  const save = top.locator('.foot-bar .button')
  // Two quick taps, and a third one after the toast. The third is forced, because the button may
  // be disabled by then and an ordinary click would wait for it.
  await save.dblclick()
  await expect(toast).toHaveText('新增成功')
  await save.click({ force: true })
  await phone.expectPage('pages/customer/mgr')
  await expect(rowOf(phone, '新街口超市')).toBeVisible()
  // The list must match in length, so a second customer from one of the extra taps would fail
  // here. The only address became the default without being asked for.
  expect(customers(phone, '新街口超市')).toMatchObject([
    { discount: 95.5, addressList: [{ receiver: '王姐', city: '宁波市', isDefault: 1 }] },
  ])

  await rowOf(phone, '新街口超市').getByRole('button', { name: '新街口超市的操作' }).click()
  await top.getByRole('button', { name: '停用' }).click()
  await expect(toast).toHaveText('已停用')
  // The row leaves the open list without a reload. The picker below must not offer the disabled
  // customer either.
  await expect(rowOf(phone, '新街口超市')).toHaveCount(0)
  await page.goto(`${phone.server.url}/#/pages/common/party-select`)
  await phone.expectPage('pages/common/party-select')
  await top.getByRole('searchbox').fill('新街口')
  await expect(top).toContainText('没有找到客户')
})

// Both kinds go through the same steps. The path is where the other counter sends its changes.
for (const { kind, path } of [
  { kind: 'customer', path: '/tenant/customer/customer/mgr' },
  { kind: 'supplier', path: '/tenant/purchase/purchase/supplier' },
] as const) {
  test(`an edit of a ${kind} leaves alone what it did not touch`, async ({ phone }) => {
    const { top, toast, service } = phone
    const { books } = service
    // Picks a party that has a contact, to see when the form is filled, and no address, so that
    // the two expected below are exactly those added in this test.
    const party = books[`${kind}s`]
      .all()
      .find((one) => !one.source && one.contact && !one.addressList.length)!
    await phone.openAs(OWNER)
    await phone.openWith(`pages/${kind}/form?id=${party.id}`)
    // The form has to hold the old record before the other counter changes it, or there would be
    // nothing to merge.
    await expect(top.getByLabel('联系人')).toHaveValue(party.contact)
    await top.getByRole('button', { name: /新增收货/ }).click()
    await top.getByLabel('收货人').fill('小王')
    await top.getByRole('button', { name: '确定' }).click()
    // At another counter, while the form is open here.
    const theirs = { mobile: '13900000001', addressList: [{ receiver: '老王', isDefault: 1 }] }
    // The whole record is sent, with a new mobile, address and contact. The form here knows
    // nothing of it.
    await phone.sendElsewhere(`${path}/edit`, { ...party, ...theirs, contact: '老王' })
    await phone.sendElsewhere(`${path}/status`, { id: party.id, status: 0 })
    // The contact is now changed on both sides, to 老王 there and to 小王 here. The later save from
    // this form decides.
    await top.getByLabel('联系人').fill('小王')
    await top.getByRole('button', { name: '保存' }).click()
    await expect(toast).toHaveText('已保存')
    // Mobile and status were left alone here, so the other counter's values stay. Both addresses
    // are kept, but one default must remain: the address from this form comes first with 1, and
    // the other goes from 1 to 0.
    expect(books[`${kind}s`].get(party.id)).toMatchObject({
      ...{ name: party.name, contact: '小王', mobile: '13900000001', status: 0 },
      addressList: [
        { receiver: '小王', isDefault: 1 },
        { receiver: '老王', isDefault: 0 },
      ],
    })
  })
}

test('a list that cannot be read again after a save says so, and not that the save failed', async ({
  phone,
}) => {
  const { top, toast, page, service } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  const row = top.locator('.party').first()
  await row.getByRole('button', { name: /的操作$/ }).click()
  const sent = page.waitForRequest(/mgr.status/)
  service.faults.add('/mgr/status', { delay: 300 })
  await top.getByRole('button', { name: '停用' }).click()
  // The fault for the list is set once the status request is out, so that it hits the reading
  // after the change and not an earlier one. The delay of 300 ms leaves time for that.
  await sent
  service.faults.add('/mgr/list', { status: 502 })
  const again = top.getByRole('button', { name: '最新内容没有加载出来' })
  await expect(again).toBeVisible()
  // The change itself succeeded and has to be reported as such, although the list could not be
  // read again.
  await expect(toast).toHaveText('已停用')
  await again.click()
  await expect(again).toHaveCount(0)
})

test('a save whose reply got lost is found, and counts as saved', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  // The list has loaded before the form opens, so the new row can't come from a first load that
  // was merely late.
  await expect(top.locator('.party')).toHaveCount(8)
  await top.getByRole('button', { name: '新增' }).click()
  await phone.expectPage('pages/customer/form')
  await top.getByLabel('客户名称').fill('断网小店')
  service.faults.add('/mgr/add', { loseReply: true })
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('新增成功')
  await phone.expectPage('pages/customer/mgr')
  await expect(rowOf(phone, '断网小店')).toBeVisible()
  // The service had stored the customer before the reply was lost, so sending it again unchecked
  // would give 2.
  expect(customers(phone, '断网小店')).toHaveLength(1)
})

test('who leaves before a save ends hears of it, also after a reload, and returns to what was typed', async ({
  phone,
}) => {
  const { top, page, service, notice } = phone
  await phone.openAs(OWNER, 'pages/customer/form')
  await top.getByLabel('客户名称').fill('隔壁小店')
  await top.getByLabel('联系人').fill('老王')
  // A service in trouble says a lot.
  service.faults.add('/mgr/add', { refuse: '名称重复'.padEnd(2000, '，数据库报错'), delay: 500 })
  await top.getByRole('button', { name: '保存' }).click()
  // The refusal takes 500 ms, so the form is left while the save is still open and the answer has
  // to reach the user on another page.
  await phone.back()
  await phone.expectPage('pages/index/index')
  await expect(notice).toContainText('客户「隔壁小店」没有保存名称重复')
  // The notice and the typed values must outlast the page, so they can't live in memory alone.
  await page.reload()
  const mend = notice.getByRole('button', { name: '返回修改' })
  // The refusal is padded to 2000 characters, and even so its text must not push the button off
  // the screen.
  await expect(mend).toBeInViewport()
  await mend.click()
  await phone.expectPage('pages/customer/form')
  await expect(top.getByLabel('联系人')).toHaveValue('老王')
  await top.getByLabel('客户名称').fill('隔壁二店')

  // This time the program ends while the save is on its way.
  service.faults.add('/mgr/add', { delay: 3000 })
  await top.getByRole('button', { name: '保存' }).click()
  // The service stores the record long before its delayed reply ends. Waiting for the books places
  // the reload in that gap: stored there, unknown here.
  await expect.poll(() => customers(phone, '隔壁二店').length).toBe(1)
  await page.reload()
  await expect(notice).toContainText('客户「隔壁二店」已保存')
  await notice.getByRole('button', { name: '查看' }).click()
  await phone.expectPage('pages/customer/detail')
  await expect(top).toContainText('老王')
  // After the reload the app has to find the stored record, since sending the save once more would
  // add a second one.
  expect(customers(phone, '隔壁二店')).toHaveLength(1)
})

for (const address of ['a secure address', 'plain http']) {
  test(`on ${address} a save belongs to one window, then to the next one`, async ({ phone, context }) => {
    const { top, page, service, server } = phone
    // Just the locks are taken away, the address stays the same. The script runs in pages loaded
    // in this context from now on, so the second window lacks them too.
    if (address === 'plain http') {
      // Browsers have no locks for it.
      await context.addInitScript(() => Object.defineProperty(navigator, 'locks', { value: undefined }))
    }
    await phone.openAs(OWNER, 'pages/supplier/form')
    await top.getByLabel('供应商名称').fill('两窗批发部')
    // A minute is longer than the test needs, so the first window is closed with its save
    // unfinished.
    service.faults.add('/supplier/add', { delay: 60_000 })
    await top.getByRole('button', { name: '保存' }).click()
    // The record must be in the books before the first window closes, or the second could not find
    // it as saved.
    await expect
      .poll(() => service.books.suppliers.all().some(({ name }) => name === '两窗批发部'))
      .toBe(true)
    const other = await context.newPage()
    await other.goto(server.url)
    await expect(other.getByText('销售开单').first()).toBeVisible()
    const notice = other.locator('.save-notice')
    // A notice that is wrongly shown needs time to appear. Without the pause the count would be 0
    // simply because the window has just opened.
    await other.waitForTimeout(500)
    await expect(notice).toHaveCount(0)
    // With its owner gone the save passes to the second window, which now has to tell how it
    // ended.
    await page.close()
    await expect(notice).toContainText('供应商「两窗批发部」已保存')
    await other.close()
  })
}

test('a list that did not load is asked for again where it is needed', async ({ phone }) => {
  const { top, toast, service } = phone
  // Two requests are dropped: the one from opening the form and the one from the first save. The
  // third, from tapping the price level, gets through.
  service.faults.add('/price-level/all', { drop: true }, 2)
  await phone.openAs(OWNER, 'pages/customer/form')
  await expect(toast).toHaveText('网络异常，请检查网络后重试')
  await top.getByLabel('客户名称').fill('巷口面馆')
  await top.getByRole('button', { name: '保存' }).click()
  // The save is held back because the price levels are missing, and the message says so instead of
  // storing a customer without one.
  await expect(toast).toHaveText('网络异常，没有保存，请重试')
  await top.getByRole('button', { name: '价格等级' }).click()
  await top.getByRole('option', { name: '零售价' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('新增成功')
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await expect(rowOf(phone, '巷口面馆')).toContainText('零售价')
})

test('an edit waits for its record, and keeps what is typed while others arrive', async ({ phone }) => {
  const { top, service, page } = phone
  const [customer] = customers(phone, '张记便利店')
  // Two failures cover the opening and the first retry, so the second retry gets the record.
  service.faults.add('/mgr/view', { status: 502 }, 2)
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('searchbox').fill('张记')
  await rowOf(phone, '张记便利店').getByRole('button', { name: '的操作' }).click()
  await top.getByRole('button', { name: '编辑' }).click()
  await expect(top).toContainText('加载失败，暂时不能编辑')
  // As long as the record is missing there must be no way to save over it.
  await expect(top.getByRole('button', { name: '保存' })).toHaveCount(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top).toContainText('加载失败，暂时不能编辑')
  // The staff list comes 600 ms late, after the contact has been typed, and must not reset the
  // form.
  service.faults.add('/staff/list', { delay: 600 })
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByLabel('联系人').fill('新老板')
  // The application goes to the background and comes back.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  // Longer than the 600 ms of the staff list, so it has arrived by the time the field is checked.
  await page.waitForTimeout(700)
  await expect(top.getByLabel('联系人')).toHaveValue('新老板')
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/customer/mgr')
  await expect(rowOf(phone, '张记便利店')).toContainText('新老板')
  // Salesmen and addresses were not touched on the page and have to come through the save as they
  // were, with one default address.
  expect(customers(phone, '张记便利店')).toMatchObject([
    {
      contact: '新老板',
      salesmanIds: customer!.salesmanIds,
      addressList: [{ isDefault: 1 }, { isDefault: 0 }],
    },
  ])
})

test('an edit that nobody answered is sent again, and its record is not opened without it', async ({
  phone,
}) => {
  const { top, service, notice } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('searchbox').fill('张记')
  // Used twice: first to make the edit, then to open the same record while the fate of that edit
  // is still unknown.
  const edit = async () => {
    await rowOf(phone, '张记便利店').getByRole('button', { name: '的操作' }).click()
    await top.getByRole('button', { name: '编辑' }).click()
    await phone.expectPage('pages/customer/form')
  }
  await edit()
  await top.getByLabel('联系人').fill('新老板')
  service.faults.add('/mgr/edit', { drop: true }, 2)
  await top.getByRole('button', { name: '保存' }).click()
  // With no answer the app can't tell whether the edit arrived, so it must claim neither success
  // nor failure yet.
  await expect(notice).toHaveText('正在确认是否已保存…')
  await phone.back()
  await phone.expectPage('pages/customer/mgr')
  await edit()
  // The books may still hold the old contact at this moment. Showing it would invite the user to
  // type the edit again or to save over it.
  await expect(top.getByLabel('联系人')).toHaveValue('新老板')
  await expect(notice).toContainText('客户「张记便利店」已保存')
})

test('an edit isn’t lost when the program ends while it still asks what others have changed', async ({
  phone,
}) => {
  const { page, top, notice, service } = phone
  const customer = service.books.customers.all().find(({ source }) => !source)!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/customer/form?id=${customer.id}`)
  await top.getByLabel('联系人').fill('新老板')
  // Set after the form has loaded, so it slows the question that the save asks first and not the
  // opening.
  service.faults.add('/customer/mgr/view', { delay: 20_000 })
  const asked = page.waitForRequest(/mgr\/view/)
  await top.locator('.foot-bar .button').click()
  // From here on the save has begun, but the edit itself is still waiting for the answer to that
  // question.
  await asked
  await page.reload()
  // Nothing has reached the service, so the notice must not say saved. It leads back to the typed
  // values instead.
  await expect(notice).toContainText('还没有发出')
  await notice.getByRole('button', { name: '返回修改' }).click()
  await expect(top.getByLabel('联系人')).toHaveValue('新老板')
  await top.locator('.foot-bar .button').click()
  // The second save goes through, which shows that the interrupted one does not block the record.
  await expect.poll(() => service.books.customers.get(customer.id)?.contact).toBe('新老板')
})

test('the latest search and filter win over slower ones', async ({ phone }) => {
  const { top, service } = phone
  await phone.openAs(OWNER, 'pages/supplier/list')
  await expect(top.locator('.party')).toHaveCount(8)
  service.faults.add('/supplier/list', { delay: 900 })
  await top.getByRole('searchbox').fill('清泉')
  // The pause lets the first search go out and take the delay. Without it, the second text might
  // replace the first before anything was sent.
  await phone.page.waitForTimeout(400)
  await top.getByRole('searchbox').fill('黄酒')
  await expect(top.locator('.party')).toHaveCount(1)
  await expect(rowOf(phone, '绍兴黄酒厂')).toBeVisible()
  // Together with the 400 ms above this is longer than the delay of 900, so the slow answer has
  // come by now and must not have replaced the newer result.
  await phone.page.waitForTimeout(900)
  await expect(rowOf(phone, '绍兴黄酒厂')).toBeVisible()

  // The search is emptied first, or the filter would look for disabled suppliers among those
  // matching 黄酒.
  await top.getByRole('searchbox').fill('')
  await top.getByRole('button', { name: '筛选' }).click()
  await top.getByText('已停用供应商').click()
  await top.getByRole('button', { name: '确定' }).click()
  await expect(rowOf(phone, '老孙头杂货')).toContainText('已停用')
})

test('the picker offers both kinds, and a new party when it comes back', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/common/party-select')
  await expect(top.locator('.pick-card').first()).toContainText('客户')
  await top.getByRole('searchbox').fill('清泉')
  await expect(top.locator('.pick-card')).toHaveCount(1)
  // Money owed to the party marks a supplier, so one search field reaches both kinds.
  await expect(top.locator('.pick-card')).toContainText('应付欠款')
  await top.getByRole('searchbox').fill('转角')
  await expect(top).toContainText('没有找到客户')
  await top.getByRole('button', { name: '新增客户' }).click()
  // Waits until the form shows a price level, since a customer isn't saved while the levels are
  // missing.
  await expect(top).toContainText('批发价')
  await top.getByLabel('客户名称').fill('转角咖啡')
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/party-select')
  await top.getByRole('button', { name: /转角咖啡/ }).click()
  await phone.expectPage('pages/index/index')
})

test('details tell debts, trade and addresses', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('searchbox').fill('张记')
  // The amount is read from the row and not written into the test, so list and details are
  // compared with each other whatever the books hold.
  const debt = await rowOf(phone, '张记便利店').locator('.amount').innerText()
  await rowOf(phone, '张记便利店').locator('.body').click()
  await expect(top.locator('.debt .amount')).toHaveText(debt)
  await expect(top).toContainText('收货信息')
  await top.getByRole('button', { name: '对账单' }).click()
  await phone.expectPage('pages/funds/reconcile-customer-detail')
  await phone.back()
  await phone.expectPage('pages/customer/detail')
})

test('a region that can’t be offered is not wiped by confirming', async ({ phone }) => {
  const { top, service } = phone
  // The regions come 1.5 seconds late, so the sheet is first opened while it has nothing to offer.
  service.faults.add('/store/area', { delay: 1500 })
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('searchbox').fill('味之源')
  await rowOf(phone, '味之源快餐').getByRole('button', { name: '的操作' }).click()
  await top.getByRole('button', { name: '编辑' }).click()
  await phone.expectPage('pages/customer/form')
  const region = top.getByRole('button', { name: '所在区域' }).first()
  await expect(region).toContainText('浙江省杭州市西湖区')
  const sheet = top.getByRole('dialog', { name: '选择所在区域' })
  await region.click()
  await sheet.getByRole('button', { name: '确定' }).click()
  // Confirming with nothing chosen must not replace the saved region with an empty one.
  await expect(region).toContainText('浙江省杭州市西湖区')
  // Once the regions are there, the sheet opens on the saved one.
  await region.click()
  // The check repeats until the late regions are there. The three options must be selected in this
  // order, from province to district.
  await expect(sheet.getByRole('option', { selected: true })).toHaveText(['浙江省', '杭州市', '西湖区'])
})

test('a save that ends after the form was left shows in the list', async ({ phone }) => {
  const { top, service } = phone
  await phone.openAs(OWNER, 'pages/supplier/list')
  // With the list loaded beforehand, the new row can appear later only if the list is brought up
  // to date.
  await expect(top.locator('.party')).not.toHaveCount(0)
  await top.getByRole('button', { name: '新增' }).click()
  await phone.expectPage('pages/supplier/form')
  await top.getByLabel('供应商名称').fill('慢线供应商')
  service.faults.add('/supplier/add', { delay: 900 })
  await top.getByRole('button', { name: '保存' }).click()
  // After 200 ms of the 900 the save is under way but not answered, so the form is left in the
  // middle of it.
  await phone.page.waitForTimeout(200)
  await phone.back()
  await phone.expectPage('pages/supplier/list')
  // The row is still absent on return. That makes its appearance below, after the notice and
  // without a reload, proof that the finished save reached the list.
  await expect(rowOf(phone, '慢线供应商')).toHaveCount(0)
  await expect(phone.notice).toContainText('供应商「慢线供应商」已保存')
  await expect(rowOf(phone, '慢线供应商')).toBeVisible()
})
