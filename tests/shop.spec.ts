/*
 * Browser tests of the shop's own data: staff, warehouses, stores, settings, preferences and the
 * shop itself. They work the page as the owner or the clerk and check the service's books, whose
 * objects are also changed directly to play a colleague at another counter. Faults delay, refuse
 * or lose single answers, to show that a save neither overwrites newer values nor happens twice,
 * and that the user learns of a doubtful result. Where a step depends on timing, the fault or the
 * waiting is set up before the click that sends the request.
 */
import { CLERK, expect, OWNER, test, type Phone } from './fixtures'

/**
 * Looks the sheet up anew at each use, so one locator serves for every time the sheet is opened.
 */
const sheetOf = ({ top }: Phone, name: string) => top.getByRole('dialog', { name })
/**
 * Returns the object from the books themselves: changing it changes what the service knows, and
 * later reads of it see what was saved.
 */
const accountOf = ({ service }: Phone, realName: string) =>
  service.books.accounts.find((account) => account.realName === realName)!

test('a changed account keeps what a colleague changed meanwhile, and a role that is not on offer', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/mine/staff-list')
  await expect(top.getByText('周小雨')).toBeVisible()
  const account = accountOf(phone, '周小雨')
  // Changed behind the page's back, after the list was read. The role number belongs to no role
  // that the sheet offers, so the sheet must keep it and not fall back to another.
  Object.assign(account, { status: 0, roleId: 987654 })

  await top.getByText('周小雨').click()
  const sheet = sheetOf(phone, '编辑员工')
  await sheet.getByPlaceholder('昵称').fill('小雨')
  // Keeps the first save on its way while the second tap of the double click lands.
  service.faults.add('/staff/edit', { delay: 300 })
  await sheet.getByRole('button', { name: '保存' }).dblclick()
  await expect(toast).toHaveText('保存成功')
  // Only the nickname was edited, so only that may change; sending the status or role from the
  // older list would undo the colleague's work.
  expect(account).toMatchObject({ nickname: '小雨', status: 0, roleId: 987654 })

  // The owner can't lock himself out, and can't be deleted.
  await top.getByRole('button', { name: '陈静的操作' }).click()
  await expect(top.getByRole('button', { name: '删除' })).toHaveCount(0)
  await top.getByRole('button', { name: '编辑' }).click()
  await expect(sheet.getByPlaceholder('真实姓名')).toHaveValue('陈静')
  await expect(sheet).not.toContainText('状态')
})

test('a new account needs a number and a password, and is made once though its reply got lost', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/mine/staff-list')
  await top.getByRole('button', { name: '新增' }).click()
  const sheet = sheetOf(phone, '新增员工')
  const save = sheet.getByRole('button', { name: '保存' })
  // Eleven digits alone are not enough: a number that begins with 128 is refused.
  await sheet.getByLabel('手机号').fill('12800138000')
  await save.click()
  await expect(toast).toHaveText('请输入正确的手机号')
  // As it stands among the phone's contacts.
  await sheet.getByLabel('手机号').fill('+86 158 0013 8123')
  await sheet.getByPlaceholder('真实姓名').fill('新来的')
  await sheet.getByPlaceholder('新增必填').fill('12345')
  await save.click()
  await expect(toast).toHaveText('密码至少 6 位')
  // Pasted, it must not be cut unseen.
  await sheet.getByPlaceholder('新增必填').fill('123456789012345678901')
  // 21 characters, one more than allowed. The next value has exactly 20 and has to pass.
  await save.click()
  await expect(toast).toHaveText('密码最多 20 位')
  await sheet.getByPlaceholder('新增必填').fill('12345678901234567890')
  // The account is made but the page never hears of it. It has to find out by itself and report
  // success, without making a second one.
  service.faults.add('/staff/add', { loseReply: true })
  await save.click()
  await expect(toast).toHaveText('保存成功')
  await expect(top.getByText('新来的')).toBeVisible()
  const accounts = service.books.accounts.filter(({ mobile }) => mobile === '15800138123')
  // The number was stored without +86 and spaces, or the filter would find nothing. A list with
  // one digest proves both that the account exists once and that its password arrived uncut.
  expect(accounts.map(({ password }) => password)).toEqual([service.world.digest('12345678901234567890')])
})

test('a new account is told of, also when the program ended before the answer; its password is not kept', async ({
  phone,
}) => {
  const { top, page, service, notice } = phone
  await phone.openAs(OWNER, 'pages/mine/staff-list')
  await top.getByRole('button', { name: '新增' }).click()
  const sheet = sheetOf(phone, '新增员工')
  await sheet.getByLabel('手机号').fill('15800138124')
  await sheet.getByPlaceholder('真实姓名').fill('小赵')
  await sheet.getByPlaceholder('新增必填').fill('geheim77')
  service.faults.add('/staff/add', { delay: 5000 })
  await sheet.getByRole('button', { name: '保存' }).click()
  // The service has made the account while the answer is still held back for five seconds. The
  // reload has to fall into that gap.
  await expect.poll(() => service.books.accounts.some(({ mobile }) => mobile === '15800138124')).toBe(true)
  const kept = await page.evaluate(() => JSON.stringify(localStorage))
  // Enough is kept on the phone to ask about the account after a restart, but the password must
  // not be among it.
  expect(kept).toContain('15800138124')
  expect(kept).not.toContain('geheim77')
  await page.reload()
  await expect(notice).toContainText('员工「小赵」已保存')
})

test('a warehouse keeps the stores that may not be chosen; without its stores it is not saved', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  const { stores, warehouses } = service.books
  await phone.openAs(OWNER, 'pages/mine/warehouse-list')
  const warehouse = warehouses.all().find(({ name }) => name === '主仓库')!
  const closed = stores.all().find(({ status }) => !status)!
  // Set once the list is already open, so the sheet must read the warehouse itself to know of this
  // store.
  warehouse.storeIds = [closed.id]

  service.faults.add('/warehouse/view', { status: 502 })
  await top.getByText('主仓库').click()
  const sheet = sheetOf(phone, '编辑仓库')
  await expect(sheet).toContainText('加载失败')
  // Saving without the linked stores would wipe them, so the button stays locked until they have
  // been read.
  await expect(sheet.getByRole('button', { name: '保存' })).toBeDisabled()
  await sheet.getByRole('button', { name: '重新加载' }).click()
  await expect(sheet).toContainText(`${closed.name}（已停用）`)
  await sheet.getByRole('button', { name: '关联门店' }).click()
  const picker = sheetOf(phone, '选择关联门店')
  await picker.getByRole('checkbox', { name: '滨江店' }).click()
  await picker.getByRole('button', { name: '确定' }).click()
  // The closed store can't be chosen or removed here, so it is counted as locked next to the
  // chosen one.
  await expect(sheet).toContainText('滨江店，（已锁定 1 家）')
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('保存成功')
  const chosen = stores.all().find(({ name }) => name === '滨江店')!
  // The order matters to toEqual: what was chosen comes first and the locked store after it.
  expect(warehouses.get(warehouse.id)!.storeIds).toEqual([chosen.id, closed.id])

  // Linked at another counter meanwhile: that stays, and so does what is typed here.
  await top.getByText('主仓库').click()
  await sheet.getByPlaceholder('联系人').fill('老周')
  const others = stores.all().map(({ id }) => id)
  // The sheet is open and has its stores from before. Saving them now would undo these links, so
  // the save is refused as a whole.
  warehouses.get(warehouse.id)!.storeIds = others
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('该仓库已有变动，没有保存，请返回后重新打开')
  // After the refusal the typed contact stays in the sheet, and the books keep the other counter's
  // stores.
  await expect(sheet.getByPlaceholder('联系人')).toHaveValue('老周')
  expect(warehouses.get(warehouse.id)!.storeIds).toEqual(others)
})

test('a refused switch flips back alone; a change during a save is saved after it', async ({ phone }) => {
  const { top, service } = phone
  const { settings } = service.books
  Object.assign(settings, { allowNegativeStock: 0, enableUnitDiscount: 0, lowPriceAlert: 0 })
  await phone.openAs(OWNER, 'pages/settings/order')
  // The name is matched by its beginning only, so further text in the switch's label does no harm.
  const flip = (name: string) => top.getByRole('switch', { name: new RegExp(`^${name}`) })
  await expect(top.getByText('抹分')).toBeVisible()
  await expect(flip('最新报价')).toHaveAttribute('aria-checked', 'true')

  // The first change is refused after 400 ms, and the two clicks that follow fall into that time.
  service.faults.add('/system-setting/update', { refuse: '不允许', delay: 400 })
  await flip('允许负库存').click()
  await flip('单品折扣').click()
  await flip('价格提示').click()
  // Only the refused switch returns to its old state. The other two keep theirs and are saved
  // after the refusal, so an error must not throw away what is waiting.
  await expect(flip('允许负库存')).toHaveAttribute('aria-checked', 'false')
  await expect(flip('单品折扣')).toHaveAttribute('aria-checked', 'true')
  await expect
    .poll(() => settings)
    .toMatchObject({ allowNegativeStock: 0, enableUnitDiscount: 1, lowPriceAlert: 1 })
})

test('a setting keeps what a colleague has chosen for the others meanwhile', async ({ phone }) => {
  const { top, service } = phone
  const { settings } = service.books
  Object.assign(settings, { allowNegativeStock: 0, lowPriceAlert: 0 })
  await phone.openAs(OWNER, 'pages/settings/index')
  const open = () => top.getByRole('button', { name: '开单设置' }).click()
  const negative = top.getByRole('switch', { name: /^允许负库存/ })
  await open()
  await expect(negative).toHaveAttribute('aria-checked', 'false')
  // The page still shows 0 for this setting. The next switch must not carry that old 0 back into
  // the books.
  await phone.sendElsewhere('/tenant/settings/basic/system-setting/update', { allowNegativeStock: 1 })
  await top.getByRole('switch', { name: /^价格提示/ }).click()
  await expect.poll(() => settings).toMatchObject({ allowNegativeStock: 1, lowPriceAlert: 1 })
  // The colleague's value also appears on the open page after the save, without a reload.
  await expect(negative).toHaveAttribute('aria-checked', 'true')

  await phone.back()
  // Changed again while the screen is closed: opening it once more must show the new 0 and not the
  // 1 it showed last.
  await phone.sendElsewhere('/tenant/settings/basic/system-setting/update', { allowNegativeStock: 0 })
  await open()
  await expect(top.getByRole('switch', { name: /^价格提示/ })).toHaveAttribute('aria-checked', 'true')
  await expect(negative).toHaveAttribute('aria-checked', 'false')
})

test('the whole set of a screen is sent, and a doubt whether it was saved is told', async ({ phone }) => {
  const { page, top, service } = phone
  // Values set by hand, so that the body of the request can be told apart from defaults: only
  // enableBatch is switched, while enableSerial 1 and priceDecimals 3 must go along as they are.
  Object.assign(service.books.settings, { enableBatch: 0, enableSerial: 1, priceDecimals: 3 })
  await phone.openAs(OWNER, 'pages/settings/basic')
  const batch = top.getByRole('switch', { name: /^批次管理/ })
  await expect(batch).toHaveAttribute('aria-checked', 'false')
  const update = page.waitForRequest(/system-setting.update/)
  service.faults.add('/system-setting/update', { loseReply: true, delay: 300 })
  await batch.click()
  const sent = (await update).postData()!
  // The pattern spells out the seven keys in their order. A key added to this screen, left out or
  // moved makes it fail.
  expect(sent).toMatch(
    /^{"enableBatch":1,"enableShelfLife":\d,"enableSerial":1,"enableStaffCustomerLink":\d,"enableDualIdentity":\d,"priceDecimals":3,"quantityDecimals":\d}$/,
  )
  // Set while the reply to the update is still 300 ms away, so that it strikes the reading that
  // follows the lost reply and not the one that opened the page.
  service.faults.add('/system-setting', { status: 502 })
  const doubt = top.getByRole('button', { name: '刚才的修改可能已生效' })
  await expect(doubt).toBeVisible()
  // With both the reply and the reading failed, the page shows the last value it knows and offers
  // the doubt instead of claiming either result.
  await expect(batch).toHaveAttribute('aria-checked', 'false')
  await doubt.click()
  // The update did reach the books, so reading again turns the switch on and settles the doubt.
  await expect(batch).toHaveAttribute('aria-checked', 'true')
  await expect(doubt).toHaveCount(0)
})

test('settings that could not be read are not shown as switched off', async ({ phone }) => {
  const { top, service } = phone
  service.books.settings.enableBatch = 1
  await phone.openAs(OWNER)
  // Waits for the requests of the start to end, so that none of them uses up the fault meant for
  // the settings page.
  await phone.page.waitForLoadState('networkidle')
  service.faults.add('/system-setting', { status: 502 })
  await phone.openWith('pages/settings/basic')
  await expect(top.getByText('加载失败')).toBeVisible()
  // A switch shown as off would look like a real value, and one tap on it could save the opposite
  // of what is set. So there are no switches until the settings are read.
  await expect(top.getByRole('switch')).toHaveCount(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.getByRole('switch', { name: /^批次管理/ })).toHaveAttribute('aria-checked', 'true')
})

test('a setting counts in the next sale, also while it is still being saved', async ({ phone }) => {
  const { page, top, service } = phone
  service.books.settings.enableUnitDiscount = 0
  await phone.openAs(OWNER)
  await page.getByRole('button', { name: '我的' }).click()
  await top.getByRole('button', { name: '设置' }).click()
  await top.getByRole('button', { name: '开单设置' }).click()
  const discount = top.getByRole('switch', { name: /^单品折扣/ })
  await expect(discount).toHaveAttribute('aria-checked', 'false')
  await expect(top.getByRole('switch', { name: '最新报价', exact: true })).toHaveAttribute(
    'aria-checked',
    'true',
  )
  // The update takes a second, so the way back and into the sale can begin while it is still open.
  service.faults.add('/system-setting/update', { delay: 1000 })
  await discount.click()
  // Back through each page, as a user would go; the program keeps running and must carry the new
  // value along itself.
  for (const route of ['pages/settings/index', 'pages/mine/mine']) {
    await phone.back()
    await phone.expectPage(route)
  }
  await page.getByRole('button', { name: '首页' }).click()
  await top.getByRole('button', { name: '销售开单' }).first().click()
  await page.getByRole('button', { name: '选择商品' }).click()
  await page.locator('.goods-picker').getByLabel('增加').first().click()
  await page.getByRole('button', { name: '选好了' }).click()
  await top.locator('.line-row').getByRole('button').first().click()
  // The discount field in the line's dialog shows that the sale goes by the new setting; with the
  // old 0 it would be missing.
  await expect(page.getByRole('dialog').getByText('折扣')).toBeVisible()
})

test('the points rule is saved from a box that is left with the page', async ({ phone }) => {
  const { top, toast, service } = phone
  Object.assign(service.books.points, {
    enableConsumeCredit: 1,
    consumeFullAmount: 100,
    consumeGiveCredit: 5,
  })
  await phone.openAs(OWNER)
  await phone.openWith('pages/settings/points')
  const amount = top.getByRole('textbox').first()
  await expect(amount).toHaveValue('100')
  // A colleague gives more points meanwhile.
  await phone.sendElsewhere('/tenant/settings/basic/points-setting/update', {
    enableConsumeCredit: 1,
    consumeFullAmount: 100,
    consumeGiveCredit: 8,
  })
  // The box is still in focus when the page is left, so leaving has to take over its value and
  // save it.
  await amount.fill('12.5')
  await phone.back()
  await expect(toast).toHaveText('已保存')
  // 12.5 is cut to 12, not rounded up to 13. The 8 is the colleague's: the 5 that the page read
  // earlier must not be written back.
  expect(service.books.points).toMatchObject({ consumeFullAmount: 12, consumeGiveCredit: 8 })
})

test('another default store brings its own warehouse and an account of its own', async ({ phone }) => {
  const { top, service } = phone
  const account = accountOf(phone, '陈静')
  await phone.openAs(OWNER, 'pages/settings/preference')
  await expect(top.getByText('默认门店')).toBeVisible()
  const store = service.books.stores.all().find(({ name }) => name === '滨江店')!
  // The warehouse that belongs to the new store; the expectation at the end is built on its id.
  const own = service.books.warehouses.all().find(({ storeId }) => storeId === store.id)!
  // A click may have no effect while the page is still loading. Each round waits only 300 ms for
  // the switch to turn on and then clicks again.
  await expect(async () => {
    await top.getByRole('switch', { name: '默认仓库' }).click()
    await expect(top.getByRole('switch', { name: '默认仓库' })).toHaveAttribute('aria-checked', 'true', {
      timeout: 300,
    })
  }).toPass()
  await top.getByText('默认门店').click()
  await top.getByRole('option', { name: '滨江店' }).click()
  // One choice has to change two values: a warehouse of the former store would not fit the new
  // one, so its own takes the place while the switch stays on.
  await expect
    .poll(() => account.preference)
    .toMatchObject({ defaultStoreId: store.id, enableDefaultWarehouse: 1, defaultWarehouseId: own.id })
})

test('a default warehouse that its store no longer has gives way with the next change', async ({ phone }) => {
  const { top, service } = phone
  const account = accountOf(phone, '陈静')
  const store = service.books.stores.all().find(({ name }) => name === '滨江店')!
  const own = service.books.warehouses.all().find(({ storeId }) => storeId === store.id)!
  const places = { defaultStoreId: store.id, enableDefaultWarehouse: 1 } as const
  // No warehouse has this number, which is how a default looks once its store has lost it.
  Object.assign(account.preference, { ...places, defaultWarehouseId: 987654 })
  // The answer waits until the returned function is called, so the first change falls before the
  // page can know which warehouses there are.
  const answer = service.faults.hold('/account-overview/list')
  await phone.openAs(OWNER, 'pages/settings/preference')
  // Before it is known that the warehouse is gone.
  await top.getByRole('button', { name: '开单前一天' }).click()
  answer()
  await expect.poll(() => account.preference.saleOrderDefaultDate).toBe(2)
  // The page already shows the store's own warehouse here. The books are checked for it after the
  // next change.
  await expect(top.getByRole('button', { name: '默认仓库' })).toContainText(own.name)
  await top.getByRole('button', { name: '开单第二天' }).click()
  await expect
    .poll(() => account.preference)
    .toMatchObject({ ...places, saleOrderDefaultDate: 3, defaultWarehouseId: own.id })

  // One that is chosen while the page is read again stays.
  account.preference.defaultWarehouseId = 987654
  // The save fails, and the page answers that by reading everything again. That reading is held
  // back, to choose a warehouse in the meantime.
  service.faults.add('/user-preference/update', { status: 502 })
  const answerAgain = service.faults.hold('/account-overview/list')
  const asked = phone.page.waitForRequest(/account-overview\/list/)
  await top.getByRole('button', { name: '开单前一天' }).click()
  // Only once the request is out is the page really in the middle of reading.
  await asked
  await top.getByRole('button', { name: '默认仓库' }).click()
  await phone.page.getByRole('option', { name: '退货仓' }).click()
  const read = phone.page.waitForResponse(/account-overview\/list/)
  // The answer still carries the lost warehouse from the books, and arrives after the user's
  // choice. It must not replace that choice.
  answerAgain()
  await read
  await expect.poll(() => account.preference.defaultWarehouseId).not.toBe(987654)
  // The same date again, since the failed save left it at 3. This time it gets through, and the
  // chosen warehouse has to stay with it.
  await top.getByRole('button', { name: '开单前一天' }).click()
  await expect.poll(() => account.preference.saleOrderDefaultDate).toBe(2)
  await expect(top.getByRole('button', { name: '默认仓库' })).toContainText('退货仓')
})

test('a new sale begins in the preferred store, also when the preference comes late', async ({ phone }) => {
  const { page, top, service } = phone
  const store = service.books.stores.all().find(({ name }) => name === '滨江店')!
  Object.assign(accountOf(phone, '陈静').preference, { defaultStoreId: store.id })
  const storesKnown = page.waitForResponse(/shop\/store\/list/)
  await phone.openAs(OWNER)
  // The stores are known before the delay is set, so that only the preference comes late to the
  // sale.
  await storesKnown
  service.faults.add('/user-preference', { delay: 1000 })
  await top.getByRole('button', { name: '销售开单' }).first().click()
  // The check is repeated until it holds, so the page may begin with another store and switch when
  // the preference arrives.
  await expect(top.getByRole('button', { name: '门店' })).toHaveText('滨江店')
})

test('the shop is corrected in place', async ({ phone }) => {
  const { top, toast, service } = phone
  service.books.shop.headerPhone = '--'
  await phone.openAs(OWNER, 'pages/mine/shop')
  await top.getByRole('button', { name: '编辑' }).click()
  // The dashes count as no number: in the form the box is empty, so that they need not be deleted
  // first.
  await expect(top.getByPlaceholder('请输入店铺电话')).toHaveValue('')
  const name = top.getByPlaceholder('请输入商户名称')
  // Without its blanks the name has one character and is refused; they don't count towards the
  // two.
  await name.fill(' 清 ')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('商户名称至少 2 个字')
  await name.fill('清和百货')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(top.getByRole('heading', { name: '清和百货' })).toBeVisible()
  // The region was not touched and must come back in the same form, its three parts joined by
  // commas.
  expect(service.books.shop).toMatchObject({ name: '清和百货', headerRegion: '浙江省,杭州市,西湖区' })
})

test('a new logo that is on its way keeps only the save waiting', async ({ phone }) => {
  const { top, page, toast, service } = phone
  await phone.openAs(OWNER, 'pages/settings/shop-info')
  const before = service.books.shop.logo
  service.faults.add('/tenant/upload/file', { delay: 4000 })
  // Waiting for the chooser begins before the click that opens it, and the file is given
  // afterwards.
  const chooser = page.waitForEvent('filechooser')
  await top.getByLabel('更换店铺标志').click()
  await (await chooser).setFiles('public/static/logo.webp')
  // The click waits for an enabled button and gives up after 3 seconds, while the upload takes 4.
  // It passes only if the button stays usable during the upload.
  await top.getByRole('button', { name: '保存' }).click({ timeout: 3000 })
  await expect(toast).toHaveText('保存成功')
  // The success message must not come before the new logo is part of the save.
  expect(service.books.shop.logo).not.toBe(before)
})

test('a clerk sees what his role grants', async ({ phone }) => {
  const { top, service } = phone
  const role = service.books.roles.get(accountOf(phone, '周小雨').roleId)!
  // Set before the clerk signs in, so that the program starts out with these rights: seeing stores
  // and editing them, but neither adding nor deleting.
  role.rights = ['TenantStore', 'TenantStoreEdit']
  await phone.openAs(CLERK, 'pages/mine/shop')
  await expect(top.getByRole('heading', { name: '清和商贸' })).toBeVisible()
  // A list with one pattern also checks the count, so any second door fails the test.
  await expect(top.locator('.doors button')).toHaveText([/门店/])
  await top.locator('.doors button').click()
  await expect(top.getByText('滨江店', { exact: true })).toBeVisible()
  await expect(top.getByRole('button', { name: '新增' })).toHaveCount(0)
  await top.getByRole('button', { name: '滨江店的操作' }).click()
  // The texts are compared as a whole list, so a 删除 among the buttons would fail here.
  await expect(sheetOf(phone, '滨江店').getByRole('button')).toHaveText(['', '编辑'])
})

test('a store is called as it is typed', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/mine/store-list')
  await top.getByRole('button', { name: '新增' }).click()
  const sheet = sheetOf(phone, '新增门店')
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('请输入门店名称')
  await sheet.getByPlaceholder('请输入门店名称').fill('  ')
  // Blanks alone are accepted as a name and stored untrimmed, unlike the shop's name, which is
  // measured without them. Only a box left empty is refused.
  await sheet.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('保存成功')
  expect(service.books.stores.all().at(-1)!.name).toBe('  ')
})

test('a store’s regions that come empty count as not loaded', async ({ phone }) => {
  const { top, page } = phone
  // The answer is a success with an empty list. Set before the program starts, so that an early
  // reading of the regions meets it too.
  await page.route('**/store/area', (route) => route.fulfill({ json: { code: 0, data: { list: [] } } }))
  await phone.openAs(OWNER, 'pages/mine/store-list')
  await top.getByRole('button', { name: '新增' }).click()
  await sheetOf(phone, '新增门店').getByRole('button', { name: '所在地区' }).click()
  const regions = sheetOf(phone, '选择所在地区')
  // There is no shop without regions to choose from, so an empty list is treated like an error and
  // may be asked for again.
  await expect(regions).toContainText('地区数据加载失败，请重试')
  // Taken away before the reload, which then reaches the service and gets the real regions.
  await page.unroute('**/store/area')
  await regions.getByRole('button', { name: '重新加载' }).click()
  await expect(regions).toContainText('浙江省')
})
