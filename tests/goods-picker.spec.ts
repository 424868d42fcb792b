/*
 * Tests the goods picker inside a small host page that writes the events it receives to `#log` and
 * shows what it holds. `openInShop` connects the page to a service of the test's own, whose books
 * supply ids and whose faults delay or fail calls. Most checks therefore look at two sides: what
 * the cards show, and what the host was told. Goods are found by name through the helpers below,
 * and a test must open the picker before using them.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './gallery/fixtures'

// One build serves every test of this file.
test.describe.configure({ mode: 'default' })

const card = (page: Page, name: string) => page.locator('.picker-card').filter({ hasText: name })
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const log = (page: Page) => page.locator('#log')
const search = (page: Page) => page.getByPlaceholder('名称/条形码/编号货号/简拼')
const open = (page: Page) => page.getByRole('button', { name: '选择商品' }).click()

test('every tap on the plus counts, however fast; the stepper takes goods off again', async ({
  openInShop,
  page,
}) => {
  await openInShop('goods-picker')
  await open(page)
  await search(page).fill('快充数据线')
  const cable = card(page, '快充数据线').first()
  const plus = cable.getByLabel('增加')
  // Both taps have to count, even if the second comes before the first has been answered: the box
  // must show 2.
  await plus.dblclick()
  const box = cable.getByRole('textbox')
  await expect(box).toHaveValue('2')
  await box.fill('12')
  await box.press('Enter')
  await expect(box).toHaveValue('12')
  await expect(page.getByText('1 种 · 12 件')).toBeVisible()
  await box.fill('1')
  // The 1 was typed without Enter. The minus has to start from it and not from the earlier 12, so
  // the result is 0 and the box disappears.
  await cable.getByLabel('减少').click()
  await expect(box).toHaveCount(0)
  await expect(page.getByText('0 种 · 0 件')).toBeVisible()
  // Beside the controls: the host shows more of it.
  await cable.locator('.picture').click()
  await expect(log(page)).toContainText('card-tap 快充数据线')
})

test('goods whose variants fill more than a page are shown once all of them are there', async ({
  openInShop,
  page,
}) => {
  await openInShop('goods-picker')
  await open(page)
  await tab(page, '服装').click()
  // The number is right only when all variants have been fetched, though they do not fit on one
  // page of the reply.
  await expect(card(page, 'T恤')).toContainText('等18种规格')
  await page.getByText('选规格').click()
  await expect(log(page)).toContainText(/select-sku .*T恤 18/)
  await tab(page, '乳品').click()
  await card(page, '纯牛奶').click()
  await expect(log(page)).toContainText('select-batch 纯牛奶')
})

test('packages stand among the goods and are added so many at a time, from a chosen warehouse', async ({
  openInShop,
  page,
  server,
}) => {
  const [first, second] = server.service.books.warehouses.all()
  await openInShop(`goods-picker?warehouse=${first!.id}`)
  await open(page)
  await expect(card(page, '套餐').first()).toBeAttached()
  await tab(page, '套餐').click()
  const pack = card(page, '搬家清洁包')
  await pack.getByLabel('增加').click()
  // The plus on the card adds a package without a choice of warehouse, which the log shows as 0.
  await expect(log(page)).toContainText(/pkg-add \d+ 0$/)
  await pack.locator('h3').click()
  const dialog = page.getByRole('dialog', { name: '添加套餐' })
  await dialog.getByLabel('增加').click()
  await dialog.getByText(first!.name).click()
  await page.getByRole('option', { name: second!.name }).click()
  await dialog.getByRole('button', { name: /^添加/ }).click()
  // One from the plus on the card and two from the dialog make 3.
  await expect(pack.getByRole('textbox')).toHaveValue('3')
  // The dialog reports two packages as two events, both with the chosen warehouse. The pattern is
  // tied to the end, so the earlier event with 0 does not disturb it.
  await expect(log(page)).toContainText(new RegExp(`(pkg-add \\d+ ${second!.id}\\s*){2}$`))
  // Nobody gets half of one, nor less than was typed without being told.
  await pack.getByRole('textbox').fill('2.5')
  await expect(page.getByRole('alert')).toContainText('只能填整数')
  await pack.getByRole('textbox').press('Enter')
  // The half is cut off and not rounded up, after the alert has announced it.
  await expect(pack.getByRole('textbox')).toHaveValue('2')
})

test('it opens again as it was left; a page on its way is dropped when the text changes', async ({
  openInShop,
  page,
  server,
}) => {
  await openInShop('goods-picker')
  await open(page)
  await expect(page.locator('.picker-card').first()).toBeVisible()
  server.service.faults.add('/sku/all', { delay: 900 })
  await search(page).fill('牛奶')
  // Lets the first search leave and run into the delay, so that its reply is still out when the
  // text changes.
  await page.waitForTimeout(400)
  await search(page).fill('数据线')
  await expect(card(page, '快充数据线').first()).toBeVisible()
  await expect(card(page, '纯牛奶')).toHaveCount(0)
  await page.goBack()
  await open(page)
  // The text survives closing, so the list must match it as well.
  await expect(search(page)).toHaveValue('数据线')
  await expect(card(page, '快充数据线').first()).toBeVisible()

  // Nothing was found: the next opening begins anew.
  await search(page).fill('没有这个')
  await expect(page.getByText('没有找到商品')).toBeVisible()
  await page.getByLabel('返回').last().click()
  await open(page)
  await expect(search(page)).toHaveValue('')
  await expect(page.locator('.picker-card').first()).toBeVisible()
})

test('a flick to the end brings the next goods, not all there are', async ({ openInShop, page }) => {
  await openInShop('goods-picker')
  await open(page)
  await expect(card(page, '套餐').first()).toBeAttached()
  await page.locator('.goods').evaluate((goods) => goods.scrollTo(0, goods.scrollHeight))
  // The first number is how many goods the host knows. It starts at 8, and any other value means
  // that the next ones have arrived.
  await expect(page.locator('#known')).not.toHaveText(/^8 /)
  // Time enough for every page of the catalogue.
  await page.waitForTimeout(1500)
  // `parseInt` takes the number at the start of the text. Staying below 48 shows that loading
  // stopped after the flick and did not run through the catalogue.
  expect(parseInt((await page.locator('#known').textContent()) ?? '')).toBeLessThan(48)
})

test('another warehouse: no figure of the one before stays', async ({ openInShop, page, server }) => {
  const [first, second] = server.service.books.warehouses.all()
  await openInShop(`goods-picker?warehouse=${first!.id}&next=${second!.id}`)
  await open(page)
  const labels = page.locator('.picker-card .stock')
  await expect(labels.first()).toContainText('库存')
  await page.getByLabel('返回').last().click()
  // Set while the picker is closed and before the warehouse changes. Nine failures leave room for
  // repeated calls, so no new figure can hide an old one that stayed.
  server.service.faults.add('/stock/list', { status: 500 }, 9)
  await page.getByText('换仓库').click()
  await open(page)
  await expect(page.locator('.picker-card').first()).toBeVisible()
  await expect(labels.filter({ hasText: '库存' })).toHaveCount(0)
  // Asked for again at the next opening.
  server.service.faults.clear()
  await page.getByLabel('返回').last().click()
  await open(page)
  await expect(labels.first()).toContainText('库存')
})

test.describe('modes', () => {
  for (const [biz, price, serials, packages] of [
    ['purchase', '进货 ¥38.00', 1, 0],
    ['transfer', '', 1, 0],
    ['stocktake', '进货 ¥38.00', 1, 0],
    ['assembly', '', 0, 0],
    ['sale', '¥69.00', 1, 1],
  ] as const) {
    // The table gives, for each kind of document, the price text, whether goods with serial
    // numbers are offered, and whether there is a tab for packages. The mouse stands for goods
    // with serial numbers.
    test(biz, async ({ openInShop, page }) => {
      await openInShop(`goods-picker?biz=${biz}`)
      await open(page)
      await tab(page, '数码').click()
      await expect(card(page, '快充数据线')).toBeVisible()
      const mouse = card(page, '无线鼠标')
      await expect(mouse).toHaveCount(serials)
      if (serials) await expect(mouse.getByRole('button')).toHaveText('选SN')
      if (price) await expect(mouse).toContainText(price)
      else await expect(mouse.getByText('¥')).toHaveCount(0)
      await expect(tab(page, '套餐')).toHaveCount(packages)
    })
  }
})

test('a sales document becomes another kind only after a warning when it holds something', async ({
  openInShop,
  page,
}) => {
  await openInShop('goods-picker')
  await open(page)
  await page.getByLabel('增加').first().click()
  await page.getByRole('button', { name: '选好了' }).click()
  await page.getByRole('button', { name: '销售开单' }).click()
  await page.getByRole('button', { name: '销售单', exact: true }).click()
  // Choosing the kind it already has changes nothing, so the sheet closes without a warning.
  await expect(page.getByRole('dialog', { name: '单据类型' })).toHaveCount(0)
  await page.getByRole('button', { name: '销售开单' }).click()
  await page.getByRole('button', { name: '销售退货单' }).click()
  await expect(page.getByText('切换后将清空当前已填写的内容，确认切换？')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  // After cancelling, the line entered before must still be there.
  await expect(page.locator('#lines')).toContainText('×1')

  await page.getByRole('button', { name: '扫码添加' }).dblclick()
  // `[^]*` also matches line breaks, so the log may hold earlier events as long as it ends with
  // this one. The next check makes sure the double tap opened the scanner once.
  await expect(log(page)).toHaveText(/^[^]*scan-page$/)
  await expect(log(page)).not.toContainText(/scan-page\s+scan-page/)
})
