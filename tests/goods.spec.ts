/*
 * Takes goods through the form, the list, the details and the pages reached from them, and checks
 * what ends up in the books. Most tests open a page, fill it in and save; the toast tells that the
 * save is done, and only then are `service.books` read. Faults are set before the step whose
 * request they are for. `sendElsewhere`, or a direct change to the books, plays a second counter
 * that works at the same time. Sheets and dialogs are mostly looked up on `page`, the fields of
 * the page in front in `top`.
 */
import { expect, OWNER, test } from './fixtures'

test('the first goods: name, unit, price, save', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByLabel('商品名称').fill('酸梅汤')
  await top.getByRole('button', { name: '单位' }).click()
  // Names match by part of the text unless `exact` is given, so a unit of one character could
  // otherwise hit several buttons.
  await page.getByRole('button', { name: '瓶', exact: true }).click()
  await top.getByLabel('零售价').fill('3.5')
  // The reply is lost: the program finds the goods instead of adding it twice.
  phone.service.faults.add('/mgr/add', { loseReply: true }, 1)
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  await phone.expectPage('pages/goods/list')
  const made = phone.service.books.goods.all().filter(({ name }) => name === '酸梅汤')
  // The first request was booked although its reply got lost, so simply sending it again would
  // leave two here.
  expect(made).toHaveLength(1)
})

test('a price that is no number is not saved as 0, by a double tap either', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByLabel('商品名称').fill('酸梅汤')
  await top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('button', { name: '瓶', exact: true }).click()
  // Begins with a digit on purpose: `parseFloat` would make 3 of it, and `Number` gives NaN.
  // Neither may reach the books.
  await top.getByLabel('零售价').fill('3元半')
  const save = top.getByRole('button', { name: '保存' })
  // The second tap must not slip past the check that stopped the first.
  await save.dblclick()
  await expect(phone.toast).toContainText('不是有效的数字')
  await top.getByLabel('零售价').fill('3.5')
  await save.click()
  await expect(phone.toast).toHaveText('新增成功')
  const made = phone.service.books.goods.all().filter(({ name }) => name === '酸梅汤')
  // The outer list has one entry, so exactly one goods was made in spite of the three taps.
  // `arrayContaining` leaves room for prices of other levels beside the 3.5.
  expect(made.map(({ skus }) => Object.values(skus[0]!.prices[0]!.tierPrices))).toEqual([
    expect.arrayContaining([3.5]),
  ])
})

test('a save waits for the pictures that are still on their way', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByLabel('商品名称').fill('新茶')
  await top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('button', { name: '瓶', exact: true }).click()
  // Holds both uploads for a second, long enough to close the sheet and tap save while they are
  // under way.
  phone.service.faults.add(/upload/, { delay: 1000 }, 2)
  await top.getByRole('button', { name: '商品图片' }).click()
  // The event fires during the tap, so the wait for it has to begin earlier and is awaited only
  // afterwards.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加', exact: true }).click()
  // A screenshot is a real PNG, so the test needs no picture file of its own.
  const picture = { name: 'a.png', mimeType: 'image/png', buffer: await page.screenshot() }
  await (await chooser).setFiles([picture, picture])
  await expect(page.getByRole('button', { name: '上传中 2 张' })).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  const made = phone.service.books.goods.all().find(({ name }) => name === '新茶')!
  // The addresses of the pictures are joined by commas. Two parts mean that the save waited for
  // both; a save that went ahead would lack them.
  expect(made.image.split(',')).toHaveLength(2)
})

test('goods that did not arrive cannot be saved over', async ({ phone }) => {
  const { top } = phone
  // A copy, because the save may change the object in the books, and `attrs` and `image` would
  // then be compared with themselves.
  const goods = structuredClone(phone.service.books.goods.all().find(({ name }) => name === '经典可乐')!)
  const { attrs, image } = goods
  // The goods itself can be read; only the list of attributes fails, and that alone must lock the
  // form. Nine failures leave room for repeated attempts, and `clear` below removes what is left
  // of them.
  phone.service.faults.add('/goods/attribute/list', { status: 500 }, 9)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/form?id=${goods.id}`)
  await expect(top.getByText('加载失败，暂时不能编辑')).toBeVisible()
  phone.service.faults.clear()
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.getByLabel('商品名称')).toHaveValue('经典可乐')
  await top.getByLabel('商品名称').fill('可乐')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('已保存')
  // Only the name was typed. Attributes and pictures have to come through the save unchanged,
  // although the first loading failed.
  expect(phone.service.books.goods.get(goods.id)).toMatchObject({ name: '可乐', attrs, image })
})

test('stored goods and packages are there before the lists that they choose from', async ({ phone }) => {
  const { top, service } = phone
  const [goods] = service.books.goods.all()
  const [pack] = service.books.packages.all()
  await phone.openAs(OWNER, 'pages/goods/list')
  // Twenty seconds are far more than `expect` waits by default, so the names can only appear if
  // the forms don't wait for the units. There is one delay for each of the two forms.
  service.faults.add('/unit/list', { delay: 20_000 }, 2)
  await phone.openWith(`pages/goods/form?id=${goods!.id}`)
  await expect(top.getByLabel('商品名称')).toHaveValue(goods!.name)
  await phone.openWith(`pages/package/form?id=${pack!.id}`)
  await expect(top.getByLabel('套餐名称')).toHaveValue(pack!.name)
})

test('variants: chosen, priced together, kept when one is added, saved', async ({ phone }) => {
  const { page, top } = phone
  // The name matches by part, so `dialog('的规格值')` finds the sheet of values whatever the
  // specification is called.
  const dialog = (name: string) => page.getByRole('dialog', { name })
  // Opens the values of the first specification, taps the given ones and confirms. A tap on a
  // ticked value would take it away, so only values that aren't chosen yet are passed: the second
  // call names white alone.
  const choose = async (...values: string[]) => {
    await page.getByRole('button', { name: '的规格值' }).first().click()
    for (const name of values) await page.getByRole('checkbox', { name }).click()
    await dialog('的规格值').getByRole('button', { name: '确定' }).click()
  }
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByLabel('商品名称').fill('帆布围裙')
  // Typed before there are variants; it must be back as 9.00 when they are switched off near the
  // end.
  await top.getByLabel('进货价').fill('9')
  await top.getByRole('button', { name: '多规格', exact: true }).click()
  await dialog('商品规格').getByRole('button', { name: '设置价格和库存' }).click()
  await expect(phone.toast).toHaveText('请先配置规格值')
  await dialog('商品规格').getByRole('button', { name: '请选择' }).first().click()
  await page.getByRole('option', { name: '颜色' }).click()
  await choose('红色', '蓝色')
  await dialog('商品规格').getByRole('button', { name: '设置价格和库存' }).click()
  const matrix = dialog('设置价格和库存')
  await matrix.getByRole('button', { name: '批量' }).click()
  await matrix.getByRole('button', { name: '全选' }).click()
  await matrix.getByRole('button', { name: '设置价格' }).click()
  await dialog('批量设置').getByLabel('进货价').fill('9')
  await dialog('批量设置').getByLabel('零售价').fill('25')
  // The opening stock follows the purchase price while the dialog is still open: quantity 0 at a
  // cost of 9.00.
  await expect(dialog('批量设置').getByRole('button', { name: '初始库存' })).toContainText('0(9.00)')
  await dialog('批量设置').getByRole('button', { name: '保存' }).click()
  // Leaves the batch mode, so that single rows can be edited again.
  await matrix.getByRole('button', { name: '取消' }).click()
  await matrix.getByRole('button', { name: '修改蓝色的价格' }).click()
  // Replaces the common 25 for blue alone; red has to stay at 25.
  await dialog('蓝色').getByLabel('零售价').fill('28')
  await dialog('蓝色').getByRole('button', { name: '保存' }).click()
  // A price that is given up leaves no cost behind.
  await matrix.getByRole('button', { name: '修改蓝色的价格' }).click()
  await dialog('蓝色').getByLabel('进货价').fill('12')
  // Leaving the box makes the 12 count as the cost, which the next line shows. Only then is there
  // something that going back has to undo.
  await dialog('蓝色').getByLabel('零售价').focus()
  await expect(dialog('蓝色').getByRole('button', { name: '初始库存' })).toContainText('0(12.00)')
  await phone.back()
  await expect(matrix.locator('li', { hasText: '蓝色' })).toContainText('0(9.00)')
  await matrix.locator('li', { hasText: '红色' }).getByRole('button', { name: '库存' }).click()
  // Here quantity and cost are entered by hand, so the cost of 12 no longer comes from the
  // purchase price of 9.
  await dialog('初始库存').getByLabel('总店的数量').fill('7')
  await dialog('初始库存').getByLabel('总店的成本').fill('12')
  await dialog('初始库存').getByRole('button', { name: '确定' }).click()
  // Nor does it take a cost along that was the same.
  await matrix.getByRole('button', { name: '修改红色的价格' }).click()
  // The same 12 as the cost set by hand. If giving up the price reset each cost equal to it, red
  // would fall back to 9.00; it has to stay at 7 pieces for 12.00.
  await dialog('红色').getByLabel('进货价').fill('12')
  await dialog('红色').getByLabel('零售价').focus()
  await phone.back()
  await expect(matrix.locator('li', { hasText: '红色' })).toContainText('7(12.00)')
  await matrix.getByRole('button', { name: '完成' }).click()

  await top.getByRole('button', { name: '规格、价格和库存' }).click()
  await choose('白色')
  await dialog('商品规格').getByRole('button', { name: '设置价格和库存' }).click()
  // A list of patterns also checks number and order. Red keeps its stock and 25.00, blue its
  // 28.00, and the added white starts at 0.00.
  await expect(matrix.locator('li')).toHaveText([/^红色 库存 7\(.*25.00/, /^蓝色.*28.00/, /^白色.*0.00/])
  await matrix.getByRole('button', { name: '完成' }).click()
  // Off and on again: neither side is lost.
  await top.getByLabel('多规格', { exact: true }).click()
  await expect(top.getByLabel('进货价').first()).toHaveValue('9.00')
  await top.getByRole('button', { name: '多规格', exact: true }).click()
  await dialog('商品规格').getByRole('button', { name: '返回' }).click()
  await top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('button', { name: '件', exact: true }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  const made = phone.service.books.goods.all().find(({ name }) => name === '帆布围裙')!
  // White never got a price, and is stored with none rather than with 0, hence the empty list.
  expect(made.skus.map(({ prices }) => Object.values(prices[0]!.tierPrices))).toEqual([[25], [28], []])
})

test('an edit undoes nothing that was changed elsewhere, and asks before stock is lost', async ({
  phone,
}) => {
  const { page, top } = phone
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const { id } = phone.service.books.goods.all().find(({ name }) => name === '纯棉圆领T恤')!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/form?id=${id}`)
  await top.getByLabel('商品名称').fill('圆领衫')
  // Comes after the form has loaded, so the form still holds the old status when it is saved.
  await phone.sendElsewhere('/tenant/goods/goods/mgr/status', { id, status: 0 })
  await top.getByRole('button', { name: '规格、价格和库存' }).click()
  await page.getByRole('button', { name: '颜色的规格值' }).click()
  // Red is chosen already, so this tap removes it, and with it the variants whose stock the
  // question is about.
  await page.getByRole('checkbox', { name: '红色' }).click()
  await dialog('的规格值').getByRole('button', { name: '确定' }).click()
  await dialog('商品规格').getByRole('button', { name: '设置价格和库存' }).click()
  await dialog('设置价格和库存').getByRole('button', { name: '完成' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  const question = page.getByRole('dialog').filter({ hasText: '原有库存' })
  await question.getByRole('button', { name: '取消' }).click()
  // Cancelling must leave the books untouched, the new name included.
  expect(phone.service.books.goods.get(id)).toMatchObject({ name: '纯棉圆领T恤' })
  await top.getByRole('button', { name: '保存' }).click()
  await expect(question).toBeVisible()
  // Changed while the question is open, which is as late as it can be. The save has to start from
  // what the books hold then, not from what was read earlier.
  phone.service.books.goods.get(id)!.remark = '洗后会缩水'
  await question.getByRole('button', { name: '仍要保存' }).click()
  await expect(phone.toast).toHaveText('已保存')
  // The name comes from the form, the other two values from elsewhere; all three have to survive.
  const saved = { name: '圆领衫', status: 0, remark: '洗后会缩水' }
  expect(phone.service.books.goods.get(id)).toMatchObject(saved)
})

test('a double tap takes away one unit, and the box holds as many cans as before', async ({ phone }) => {
  const { page, top } = phone
  const { id } = phone.service.books.goods.all().find(({ name }) => name === '经典可乐')!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/form?id=${id}`)
  await top.getByRole('button', { name: '罐 (1提=6罐，1箱=4提)' }).click()
  // Once the first further unit is gone the next moves up into its place, where the second tap
  // could take it away as well.
  await page.getByRole('button', { name: '删除辅单位1' }).dblclick()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  // The carton was 4 packs of 6 cans. With the pack gone it must read 4 × 6 = 24 cans, not 4.
  await expect(top.getByRole('button', { name: '罐 (1箱=24罐)' })).toBeVisible()
})

test('a carton costs what its pieces cost to the last decimal, and keeps its barcode', async ({ phone }) => {
  const { page, top } = phone
  const { id } = phone.service.books.goods.all().find(({ name }) => name === '经典可乐')!
  // Read from the books at each call, so that it also shows what a save has put there.
  const prices = () => phone.service.books.goods.get(id)!.skus[0]!.prices
  const barcodes = prices().map(({ barcode }) => barcode)
  // Makes sure that there is more than one barcode to lose; otherwise the comparison at the end
  // would say little.
  expect(barcodes.filter(Boolean).length).toBeGreaterThan(1)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/form?id=${id}`)
  await top.getByRole('button', { name: '罐 (1提=6罐，1箱=4提)' }).click()
  const isOn = page.getByRole('switch', { name: '多单位' })
  // Off and on again before confirming: the further units and their barcodes must come back as
  // they were.
  await isOn.click()
  await isOn.click()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  // The pack holds 6 pieces and the carton 24, so they cost 6 × 0.035 = 0.21 and 24 × 0.035 =
  // 0.84. Worked out from the rounded 0.04 they would come to 0.24 and 0.96.
  await top.getByLabel('进货价').fill('0.035')
  await top.getByLabel('零售价').fill('0.004')
  await top.getByLabel('零售价').blur()
  // The box shows cents only, while the form goes on reckoning with the 0.035 that was typed.
  await expect(top.getByLabel('进货价')).toHaveValue('0.04')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('已保存')
  // The service keeps cents.
  expect(prices().map(({ purchasePrice }) => purchasePrice)).toEqual([0.04, 0.21, 0.84])
  expect(prices().map(({ barcode }) => barcode)).toEqual(barcodes)
  const retail = phone.service.books.priceLevels.all().find(({ name }) => name === '零售价')!
  // 0.004 rounds to 0 for a piece, but 6 × 0.004 = 0.024 gives 0.02 and 24 × 0.004 = 0.096 gives
  // 0.1. A level without a price counts as 0 here.
  expect(prices().map(({ tierPrices }) => tierPrices[retail.id] ?? 0)).toEqual([0, 0.02, 0.1])
})

test('a price level and a category whose replies are lost are there once', async ({ phone }) => {
  const { page, top } = phone
  // Serves both dialogs, whose boxes differ only in their hint. `last()` picks the one that was
  // opened latest, since others may still lie beneath it.
  const add = async (text: string) => {
    await page
      .getByPlaceholder(/等级名称|分类名称/)
      .last()
      .fill(text)
    await page.getByRole('button', { name: '确定', exact: true }).last().click()
  }
  // One with further units, whose prices have a row of their own.
  const { id } = phone.service.books.goods.all().find(({ name }) => name === '经典可乐')!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/form?id=${id}`)
  phone.service.faults.add('/price-level/edit', { loseReply: true })
  phone.service.faults.add('/category/add', { loseReply: true })
  await top.getByRole('button', { name: '新增价格等级' }).click()
  await add('团购价')
  await expect(top.getByLabel('团购价')).toBeVisible()
  await top.getByRole('button', { name: '分类' }).click()
  await page.getByRole('button', { name: '新增分类' }).click()
  await add('节日礼品')
  await expect(top.getByRole('button', { name: '分类 节日礼品' })).toBeVisible()
  const { priceLevels, goodsCategories } = phone.service.books
  const added = [...priceLevels.all(), ...goodsCategories.all()].map(({ name }) => name)
  // One of each makes 2. Sending again after a lost reply, without looking first, would make more.
  expect(added.filter((name) => name === '团购价' || name === '节日礼品')).toHaveLength(2)
})

test('opening stock can be typed as soon as the warehouses arrive in the open sheet', async ({ phone }) => {
  const { page, top } = phone
  phone.service.faults.add('/warehouse/list', { delay: 1500 })
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByRole('button', { name: '库存', exact: true }).click()
  await top.getByRole('button', { name: '初始库存' }).click()
  const sheet = page.getByRole('dialog', { name: '初始库存' })
  await expect(sheet).toContainText('加载中')
  // `fill` waits for the box by itself, so this goes through as soon as the warehouses are there.
  // A negative quantity is refused on confirming, and the sheet stays open for the correction.
  await sheet.getByLabel('总店的数量').fill('-5')
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toContainText('不是有效的数字')
  await sheet.getByLabel('总店的数量').fill('5')
  const cost = sheet.getByLabel('总店的成本')
  await cost.fill('8')
  await cost.blur()
  // Entering the box marks its 8.00, so the 9 replaces it and Backspace leaves nothing, which
  // reads as 0.00. Had the 9 been added at the end, Backspace would have brought back the 8.00.
  await cost.pressSequentially('9')
  await cost.press('Backspace')
  await cost.blur()
  await expect(cost).toHaveValue('0.00')
  await sheet.getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('button', { name: '初始库存' })).toContainText('合计 5')
})

test('opening stock by batch is booked where it was entered', async ({ phone }) => {
  const { page, top } = phone
  const dialog = (name: string) => page.getByRole('dialog', { name })
  // Set before the program starts, so that it meets a shop with serial numbers switched off.
  phone.service.books.settings.enableSerial = 0
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByLabel('商品名称').fill('酸奶')
  await top.getByLabel('进货价').fill('4')
  await top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('button', { name: '杯', exact: true }).click()
  await top.getByRole('button', { name: '库存', exact: true }).click()
  // Waits until the batch switch can be used. Only then does the tap on the serial switch say
  // something about the shop's setting and not about a page that is still loading.
  await expect(top.getByRole('switch', { name: '批次管理' })).not.toHaveClass(/disabled/)
  await top.getByRole('switch', { name: '序列号管理' }).click()
  await expect(phone.toast).toHaveText('店铺没有开启序列号管理，请到 设置 › 基础设置 打开')
  await top.getByRole('switch', { name: '批次管理' }).click()
  await top.getByRole('button', { name: '初始库存' }).click()
  await dialog('初始库存').getByText('冷藏仓').click()
  await page.getByLabel('批次1', { exact: true }).fill('A1')
  // By weight, too: a step leaves no noise behind.
  const quantity = dialog('初始批次库存').locator('.number-box')
  await quantity.fill('2.3')
  await page.getByLabel('减少').click()
  // In floating point 2.3 − 1 is 1.2999999999999998; the box must show and pass on 1.3.
  await expect(quantity).toHaveValue('1.3')
  await dialog('初始批次库存').getByRole('button', { name: '确定' }).click()
  await dialog('初始库存').getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('button', { name: '初始库存' })).toContainText('合计 1.3')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  const made = phone.service.books.goods.all().find(({ name }) => name === '酸奶')!
  // Leaves out warehouses without stock. The comparison also checks the length, so the 1.3 may be
  // booked in one place only. Its cost of 4 was never typed there: it comes from the purchase
  // price.
  const places = made.skus[0]!.stockRows.filter(({ stock }) => stock)
  expect(places).toMatchObject([{ stock: 1.3, cost: 4, batches: [{ batchNo: 'A1' }] }])
})

test('the list: narrowed, sorted, a row disabled and deleted; the next page skips nothing', async ({
  phone,
}) => {
  const { page, top } = phone
  // Emptied before the program loads, so the filter has to say that there are no brands.
  phone.service.books.attributes.all().find(({ name }) => name === '品牌')!.values = ''
  await phone.openAs(OWNER, 'pages/goods/list')
  const rows = top.locator('.catalogue-row')
  await top.getByRole('button', { name: '全部类别' }).click()
  await top.getByRole('button', { name: '食品的下级' }).click()
  // Drinks are a subcategory of food, reached only after food has been unfolded.
  await top.getByRole('button', { name: '饮料', exact: true }).click()
  // The menu comes back as it was left.
  await top.getByRole('button', { name: '饮料', exact: true }).click()
  await expect(top.getByRole('button', { name: '饮料', pressed: true })).toBeVisible()
  await top.getByRole('button', { name: '食品', exact: true }).click()
  await top.getByRole('button', { name: '按时间' }).click()
  await top.getByRole('button', { name: '按名称' }).click()
  await expect(top.getByRole('button', { name: '按名称 ↑' })).toBeVisible()
  const filter = top.getByRole('button', { name: '筛选' })
  await filter.click()
  await expect(page.getByText('还没有品牌')).toBeVisible()
  await page.getByRole('button', { name: '启用', exact: true }).click()
  // A choice in the sheet doesn't count until it is confirmed, so the button isn't marked yet.
  await expect(filter).toHaveAttribute('aria-pressed', 'false')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(filter).toHaveAttribute('aria-pressed', 'true')
  await filter.click()
  await page.getByRole('button', { name: '重置' }).click()
  await expect(filter).toHaveAttribute('aria-pressed', 'false')
  const row = rows.filter({ hasText: '茶歇饮料组合' })
  // Opens the menu of the row, taps an action and answers the question that follows. The answer is
  // passed in because the confirming button differs: 确定 for disabling, 删除 for deleting.
  const act = async (action: string, answer: string) => {
    await row.getByLabel('的操作').click()
    await page.getByRole('button', { name: action, exact: true }).click()
    const question = page.getByRole('dialog').filter({ hasText: '该商品' })
    await question.getByRole('button', { name: answer }).click()
  }
  await act('停用', '确定')
  await expect(phone.toast).toHaveText('已更新')
  await expect(row).toContainText('已停用')
  // Refuses one deletion. The row must stay, since the next call needs it to try again.
  phone.service.faults.add('/mgr/delete', { refuse: '商品正在盘点' })
  await act('删除', '删除')
  await expect(phone.toast).toHaveText('删除失败：商品正在盘点')
  await act('删除', '删除')
  await expect(phone.toast).toHaveText('已删除')
  await expect(row).toHaveCount(0)

  // What is chosen and not confirmed doesn't cut the list short.
  await filter.click()
  await page.getByRole('button', { name: '停用', exact: true }).click()
  // Closes the sheet without confirming, so the filter for disabled goods must not apply to the
  // pages loaded next.
  await phone.back()
  await page.mouse.wheel(0, 5000)
  // Each turn scrolls and gives the next page half a second to arrive; `toPass` repeats this until
  // the end of the list is reached.
  await expect(async () => {
    await page.mouse.wheel(0, 5000)
    await expect(top.getByText('没有更多了')).toBeVisible({ timeout: 500 })
  }).toPass()
  // Climbs from a category to its parents until it meets food, or finds no category any more.
  // Drinks lead to food and count; a category at the top with another name doesn't.
  const isFood = (id: number): boolean => {
    const category = phone.service.books.goodsCategories.get(id)
    return !!category && (category.name === '食品' || isFood(category.parentId))
  }
  // The deletion moved the later goods up by one, so a next page asked for by its old position
  // would skip one, and the list would end one short of the books.
  await expect(rows).toHaveCount(
    phone.service.books.goods.all().filter(({ categoryId }) => isFood(categoryId)).length,
  )
})

test('goods that were deleted elsewhere leave the list with the refusal, and have no details', async ({
  phone,
}) => {
  const { page, top } = phone
  const { id, name } = phone.service.books.goods.all().at(-1)!
  await phone.openAs(OWNER, 'pages/goods/list')
  const row = top.locator('.catalogue-row', { hasText: name })
  await row.getByLabel('的操作').click()
  // Sent while the menu of the row is open, so the program learns of the deletion only from the
  // refusal.
  await phone.sendElsewhere('/tenant/goods/goods/mgr/delete', { id })
  await page.getByRole('button', { name: '停用', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toHaveText('商品不存在')
  await expect(row).toHaveCount(0)
  await phone.openWith(`pages/goods/detail?id=${id}`)
  await expect(top.getByText('没有可显示的资料')).toBeVisible()
})

test('goods that were deleted while their page was open don’t come back when it looks again', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const { id } = service.books.goods.all().at(-1)!
  // Plays leaving the program and coming back to it, and ends when the page has asked for the
  // goods again. The property is `configurable` because it is defined anew for both values and at
  // each call.
  const lookAgain = async () => {
    const asked = page.waitForRequest(/goods\/mgr\/view/)
    await page.evaluate(async () => {
      for (const value of ['hidden', 'visible']) {
        Object.defineProperty(document, 'visibilityState', { value, configurable: true })
        document.dispatchEvent(new Event('visibilitychange'))
        // Lets reactions to the first event run before the second one follows.
        await null
      }
    })
    await asked
  }
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/detail?id=${id}`)
  await expect(top.getByRole('button', { name: '编辑' })).toBeVisible()
  await phone.sendElsewhere('/tenant/goods/goods/mgr/delete', { id })
  await lookAgain()
  await expect(top.getByText('没有可显示的资料')).toBeVisible()
  // Keeps the reply back until `answer` is called, so the page can be looked at while it is still
  // waiting.
  const answer = service.faults.hold('/goods/mgr/view')
  await lookAgain()
  // Read once, without the repeated tries of a waiting `expect`, which would overlook deleted
  // goods that show up for a moment.
  expect(await top.innerText()).toContain('没有可显示的资料')
  answer()
})

test('from a goods to its stock, and into a sale', async ({ phone }) => {
  const { top } = phone
  const shirt = phone.service.books.goods.all().find(({ name }) => name === '纯棉圆领T恤')!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/goods/detail?id=${shirt.id}`)
  await top.getByRole('button', { name: '规格' }).click()
  await phone.expectPage('pages/goods/spec-stock')
  // One card for each variant of the shirt.
  await expect(top.locator('section.card')).toHaveCount(shirt.skus.length)
  await phone.back()
  await top.getByRole('button', { name: '开销售单' }).click()
  await phone.expectPage('pages/sales/sale-order-add')
  await expect(top).toContainText('纯棉圆领T恤')
})

test('a code that nobody knows becomes a goods', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER)
  // The code is `A/1&b`, encoded because a bare `&` would end the parameter. It passes through two
  // pages and must arrive in the form decoded exactly once.
  await phone.openWith('pages/goods/barcode-info?code=A%2F1%26b')
  await expect(top).toContainText('没有找到这个条码的商品资料')
  await top.getByRole('button', { name: '新增商品' }).click()
  await phone.expectPage('pages/goods/form')
  await expect(top.getByLabel('条形码', { exact: true })).toHaveValue('A/1&b')
})

test('a new brand joins those that another counter has added meanwhile', async ({ phone }) => {
  const { page, top, service } = phone
  // Looked up at each call, so it gives the brands as they stand at that moment.
  const brands = () => service.books.attributes.all().find(({ name }) => name === '品牌')!
  await phone.openAs(OWNER, 'pages/goods/form')
  await top.getByRole('button', { name: '品牌' }).click()
  // Added after the sheet has opened, so the page doesn't know of it; a save built on the list it
  // has loaded would drop it.
  brands().values += ',东风'
  await page.getByRole('button', { name: '新增品牌' }).click()
  // A comma separates the brands in the stored text, so the one typed here would split the name in
  // two. It is stored as the full-width `，` instead.
  await page.getByPlaceholder('如：海尔').fill('西山,南山')
  await page
    .getByRole('button', { name: /^(保存|确定)$/ })
    .last()
    .click()
  await expect(phone.toast).toHaveText('已新增品牌：西山，南山')
  // One brand, not two.
  expect(brands().values).toMatch(/,东风,西山，南山$/)
})

test('on a slow line goods are not shown without their unit, category and stock', async ({ phone }) => {
  const { top, service } = phone
  const goods = service.books.goods.all().find(({ name }) => name === '天然矿泉水')!
  await phone.openAs(OWNER)
  // One pattern slows all three lists. The goods itself is not held back, so the form has to
  // bridge the time in between.
  service.faults.add(/(unit|category|warehouse)\/list$/, { delay: 700 }, 20)
  await phone.openWith(`pages/goods/form?id=${goods.id}`)
  // Unit, category and opening stock are each marked as still on their way.
  await expect(top.locator('.is-coming')).toHaveCount(3)
  // A total of 0 would look like a real figure, though the stock isn't known yet.
  await expect(top.getByText('合计 0')).toHaveCount(0)
  await expect(top.getByRole('button', { name: '单位' }).first()).toContainText('瓶')
  await expect(top.getByRole('button', { name: '分类' })).toContainText('饮料')
  // Once the warehouses are there, the total of the stored batches takes the place of the mark.
  await expect(top.getByRole('button', { name: '初始库存' })).toContainText('批次，合计 2773')
})
