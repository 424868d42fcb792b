/*
 * Covers packages from the form to the list: adding, editing, copying, selling, disabling and
 * deleting them. The tests act on the pages and then read the service's books, so that they prove
 * what was stored and not just what a toast says. Several of them change goods in the books before
 * the form opens, to see how it copes with disabled, deleted or batch-kept parts. Others let the
 * upload, the prices or the record fail and expect the form to hold back the save until it has
 * what it needs.
 */
import { expect, OWNER, test } from './fixtures'

test('a new package: parts from the picker, their prices, saved once', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER, 'pages/package/form')
  await top.getByLabel('套餐名称').fill('搬家礼包')
  await top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('option', { name: '套', exact: true }).click()
  await top.getByRole('button', { name: '选择商品' }).click()
  const search = page.getByPlaceholder('名称/条形码/编号货号/简拼')
  await search.fill('加厚保鲜袋')
  const plus = page.getByRole('dialog', { name: '选择商品' }).getByRole('button', { name: '增加' })
  // Until the search has narrowed the list to one product, the button would match several and the
  // click would fail.
  await expect(plus).toHaveCount(1)
  await plus.click()
  // The second tap makes this part 2. With one T恤 chosen below, the form then counts 2 + 1 = 3.
  await plus.click()
  await search.fill('T恤')
  await page.getByRole('button', { name: '选规格' }).click()
  const sheet = page.getByRole('dialog', { name: 'T恤' })
  await sheet.getByRole('button', { name: '蓝色' }).click()
  await sheet.getByRole('button', { name: '增加' }).first().click()
  await sheet.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '选好了' }).click()
  await expect(top.getByText('共 3 件')).toBeVisible()
  await top.locator('.part-row', { hasText: '加厚保鲜袋' }).click()
  const part = page.getByRole('dialog', { name: '加厚保鲜袋' })
  await part.getByLabel('数量').fill('20')
  // The field is empty when the sheet is confirmed, and the part then counts 1, neither the 20
  // typed before nor the earlier 2. The total becomes 1 + 1 = 2.
  await part.getByLabel('数量').fill('')
  await part.getByRole('button', { name: '确定' }).click()
  await expect(top.getByText('共 2 件')).toBeVisible()
  const retail = top.getByLabel('零售价', { exact: true })
  // A price other than zero shows that the form has proposed one from its parts. Waiting for it
  // means that 66 is typed over the proposal and not before it.
  await expect(retail).not.toHaveValue('0.00')
  await retail.fill('66')
  // Returns while the upload is still running, so that the caller can tap save in the middle of
  // it. The wait for the file chooser begins before the tap that opens it, and a screenshot serves
  // as a real PNG.
  const sendPicture = async () => {
    const chooser = page.waitForEvent('filechooser')
    await top.getByRole('button', { name: '套餐图片' }).click()
    await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: await page.screenshot() })
    await expect(top.getByText('上传中', { exact: true })).toBeVisible()
  }
  // The save waits for a picture that is still on its way, and doesn't go without it.
  phone.service.faults.add(/upload/, { delay: 2500, status: 500 }, 1)
  await sendPicture()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('上传失败')
  // The failed upload must leave the form usable, because the second attempt goes on from the same
  // page.
  await expect(top.getByRole('button', { name: '保存', exact: true })).toBeEnabled()
  phone.service.faults.add(/upload/, { delay: 2500 }, 1)
  await sendPicture()
  // The reply is lost: the program finds the package instead of adding it twice.
  phone.service.faults.add('/package/add', { loseReply: true }, 1)
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  const { packages, priceLevels } = phone.service.books
  const made = packages.all().filter(({ name }) => name === '搬家礼包')
  const level = priceLevels.all().find(({ name }) => name === '零售价')!
  // The service stored the package although its reply was lost, so a blind second try would make
  // this 2.
  expect(made).toHaveLength(1)
  expect(made[0]!.image).not.toBe('')
  // Fields not named here are ignored, but the array of items must match in length and order, so a
  // third part would fail.
  expect(made[0]).toMatchObject({
    tierPrices: { [level.id]: 66 },
    items: [
      { goodsName: '加厚保鲜袋', quantity: 1 },
      { goodsSpec: '蓝色-S-圆领', quantity: 1 },
    ],
  })
})

// The number tells how many requests to that path are answered before the failures begin.
for (const [missing, path, before] of [
  ['the price levels', '/price-level/all', 0],
  ['what the parts cost', '/sku/all', 0],
  ['what a disabled part costs', '/sku/all', 1],
] as const)
  test(`a package is not saved at its old price when ${missing} could not be loaded`, async ({ phone }) => {
    const { page, top, service } = phone
    const { goods, packages } = service.books
    const pack = packages.all().find(({ name }) => name === '办公室纸品月包')!
    // Here the number serves as a flag: with 1 the goods of the first part are disabled, with 0
    // they stay as they are.
    if (before) goods.get(pack.items[0]!.goodsId)!.status = 0
    // The question for all goods comes before that for a single one.
    service.faults.add(path, {}, before)
    // The empty fault above uses up the requests that may pass. With 1 the first is answered and
    // the second fails, with 0 the first one fails already. The count of 99 leaves enough failures
    // for repeated attempts.
    service.faults.add(path, { status: 500 }, 99)
    await phone.openAs(OWNER)
    await phone.openWith(`pages/package/form?copyId=${pack.id}`)
    await top.getByLabel('套餐名称').fill('纸品季包')
    await top.locator('.part-row').first().click()
    // The new quantity changes what the package is worth, so the price copied from the original no
    // longer fits.
    await page.getByLabel('数量').fill('30')
    await page.getByRole('button', { name: '确定' }).click()
    await top.getByRole('button', { name: '保存' }).click()
    await expect(phone.toast).toHaveText('价格加载失败，没有保存，请重试')
    // The form is still open with its input, so the same button has to work once the prices can be
    // loaded.
    service.faults.clear()
    await top.getByRole('button', { name: '保存' }).click()
    await expect(phone.toast).toHaveText('新增成功')
    const made = packages.all().find(({ name }) => name === '纸品季包')!
    // An equal price would mean that the copy was stored at the price of the original in spite of
    // the larger quantity.
    expect(Object.values(made.tierPrices)[0]).toBeGreaterThan(Object.values(pack.tierPrices)[0]!)
  })

test('a part that the service knows nothing about keeps nobody from saving', async ({ phone }) => {
  const { page, top, service } = phone
  const { goods, packages } = service.books
  const pack = packages.all().find(({ name }) => name === '办公室纸品月包')!
  // The mark is set before the form opens, so the form meets a stored part whose goods are gone.
  goods.get(pack.items[0]!.goodsId)!.deleted = true
  await phone.openAs(OWNER)
  await phone.openWith(`pages/package/form?id=${pack.id}`)
  // The second part is changed, not the deleted one, so the prices are touched while one of the
  // parts can't be looked up.
  await top.locator('.part-row').nth(1).click()
  await page.getByLabel('数量').fill('30')
  await page.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('已保存')
})

test('a stored package: only what was changed changes, and only after it has loaded', async ({ phone }) => {
  const { page, top } = phone
  const { packages } = phone.service.books
  // The clone keeps the old values for the comparison below, even if the save changes the stored
  // object itself.
  const pack = structuredClone(packages.all().find(({ name }) => name === '办公室纸品月包')!)
  phone.service.faults.add('/package/view', { status: 500 }, 9)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/package/form?id=${pack.id}`)
  await expect(top.getByText('加载失败，暂时不能编辑')).toBeVisible()
  // Saving a form that has not loaded could overwrite the record with blanks, so the button is
  // absent until the record is there.
  await expect(top.getByRole('button', { name: '保存' })).toHaveCount(0)
  phone.service.faults.clear()
  await top.getByRole('button', { name: '重新加载' }).click()
  // No dashes left means that the reference prices have arrived before the edit begins.
  await expect(top.getByText('参考 --')).toHaveCount(0)
  await top.getByLabel('备注').fill('送货上门')
  await top.getByRole('button', { name: '套餐图片' }).click()
  await page.getByRole('button', { name: '删除图片' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('已保存')
  const { tierPrices, items } = pack
  // Cut down to the fields that the saved items must keep, so that differences in others don't
  // matter.
  const parts = items.map(({ goodsId, skuId, quantity }) => ({ goodsId, skuId, quantity }))
  const saved = packages.get(pack.id)!
  // The remark and the image were changed on the page, while the name and the parts must come
  // through the save untouched.
  expect(saved).toMatchObject({ remark: '送货上门', image: '', name: pack.name, items: parts })
  expect(saved.tierPrices).toMatchObject(tierPrices)
})

test('a part that has been disabled, or has batches by now, still has its picture and price', async ({
  phone,
}) => {
  const { top } = phone
  const { goods, packages } = phone.service.books
  const pack = packages.all().find(({ name }) => name === '办公室纸品月包')!
  // The package needs at least two parts here: the first is disabled and the second gets batches.
  // Both pictures are expected below.
  const [first, second] = pack.items.map(({ goodsId }) => goods.get(goodsId)!)
  first!.status = 0
  second!.enableBatch = 1
  await phone.openAs(OWNER)
  await phone.openWith(`pages/package/form?id=${pack.id}`)
  await expect(top.locator('.part-row img')).toHaveCount(2)
  await expect(top.getByText('参考 --')).toHaveCount(0)
})

test('looked at, copied, and sold from its page', async ({ phone }) => {
  const { top } = phone
  const { packages } = phone.service.books
  const pack = packages.all().find(({ name }) => name === '办公室纸品月包')!
  await phone.openAs(OWNER)
  await phone.openWith(`pages/package/form?id=${pack.id}&mode=view`)
  await expect(top.getByLabel('套餐名称')).toBeDisabled()
  await top.getByRole('button', { name: '开销售单' }).click()
  await phone.expectPage('pages/sales/sale-order-add')
  await expect(top.getByText(pack.name)).toBeVisible()
  // Back leads from the order to the package it was started from, and the copy is made there.
  await phone.back()
  await top.getByRole('button', { name: '复制' }).click()
  await expect(top.getByText('新增套餐')).toBeVisible()
  await top.getByLabel('套餐名称').fill('纸品年包')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(phone.toast).toHaveText('新增成功')
  const copy = packages.all().find(({ name }) => name === '纸品年包')!
  // The copy takes over prices and barcode, and the next line makes sure that the new name did not
  // land on the original.
  expect(copy).toMatchObject({ tierPrices: pack.tierPrices, barcode: pack.barcode })
  expect(packages.get(pack.id)!.name).toBe('办公室纸品月包')
})

test('the list of all packages changes its rows in place', async ({ phone }) => {
  const { page, top } = phone
  const { packages } = phone.service.books
  const count = packages.all().length
  await phone.openAs(OWNER, 'pages/package/list')
  // The locator is looked up anew at each use, so it finds the row again after its buttons have
  // changed.
  const row = top.locator('article', { hasText: '新年福袋' })
  await row.getByRole('button', { name: '停用' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(row.getByRole('button', { name: '启用' })).toBeVisible()
  expect(packages.all().find(({ name }) => name === '新年福袋')!.status).toBe(0)
  await top.getByPlaceholder('搜索套餐名称').fill('福袋')
  await expect(top.locator('article')).toHaveCount(1)
  await row.getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('确认删除「新年福袋」？')).toBeVisible()
  // The row has a button of the same name, so the search is limited to the dialog.
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(top.getByText('没有符合条件的套餐')).toBeVisible()
  // The count above took in whatever the books held, so this sum works as long as no package was
  // marked deleted at the start.
  expect(packages.all().filter(({ deleted }) => !deleted)).toHaveLength(count - 1)
})
