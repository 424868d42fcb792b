/*
 * Checks the analytics pages in a browser: the tab with its figures, chart and ranking, and the
 * reports behind it. Several tests compare two views of the same sales, so that a wrong period or
 * total shows up as a disagreement. Others hold, delay or fail the service's answers to see what
 * stands on the page meanwhile. Listeners for requests and responses are set up before the page is
 * opened, because the first loading is part of what they observe.
 */
import { expect, OWNER, test } from './fixtures'

test('the tab tells today, then what is chosen, and leads to the documents behind it', async ({ phone }) => {
  const { top, page } = phone
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await phone.openAs(OWNER, 'pages/analytics/analytics')
  const figures = top.locator('.figure')
  await expect(figures.last()).toHaveText(/^\d+$/)
  await expect(top.locator('svg .bar')).toHaveCount(48)
  await expect(top.locator('.podium button')).toHaveCount(3)
  // One by one, from the top of the page down.
  const parts = ['sales-stat/list', 'hot/list', 'analytics/trend', 'sku/all']
  // Gives the place of the first request for each part in the order of asking, or -1 while it has
  // not been asked for.
  const places = () => parts.map((path) => asked.findIndex((url) => url.includes(path)))
  await expect.poll(places).not.toContain(-1)
  // Places such as 2, 5, 6, 9 equal their sorted copy, while 5, 2, 6, 9 would not. toSorted leaves
  // its source alone, and the comparison function makes it sort by number instead of by text.
  expect(places()).toEqual(places().toSorted((a, b) => a - b))

  await top.locator('.period').click()
  await top.getByRole('tab', { name: '月', exact: true }).click()
  await expect(top.locator('.period')).toContainText(/年\d\d月/)
  await top.getByRole('button', { name: '关闭' }).click()
  await expect(page.getByText('较上个月')).toHaveCount(2)
  // The tab and the list behind it agree.
  await expect(top.locator('.figures .is-outdated')).toHaveCount(0)
  // allInnerTexts reads at once without waiting, so the check above must first see that no
  // outdated figure is left.
  const [profit, orders] = await figures.allInnerTexts()
  await top.getByRole('button', { name: '销售统计' }).click()
  await phone.expectPage('pages/analytics/sales-stat')
  // The button names the current period and a tap moves on to the next, here from the last 7 days
  // to this month, which is the period chosen on the tab.
  await top.getByRole('button', { name: /近7天/ }).click()
  await expect(top.locator('.report-summary')).toContainText(profit!)
  await expect(top.locator('.report-summary')).toContainText(orders!)

  await phone.back()
  await phone.expectPage('pages/analytics/analytics')
  await expect(top.locator('.period')).toContainText(/年\d\d月/)
})

test('a ranking names every package, and each tap leads on by one period', async ({ phone }) => {
  const { top, page } = phone
  // The promise is made before the page opens and awaited afterwards, otherwise the first answer
  // could slip by.
  const reply = page.waitForResponse(/sales\/hot\/list/)
  await phone.openAs(OWNER, 'pages/analytics/hot')
  const { data } = (await (await reply).json()) as { data: { total: number } }
  // Every round scrolls to the current end and then looks for 300 ms. The short limit matters: a
  // longer wait would sit still at a list that needs another scroll to grow.
  await expect(async () => {
    await top.locator('.page-scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
    await expect(top.locator('.goods > button')).toHaveCount(data.total, { timeout: 300 })
  }).toPass()

  // Two quick taps must count as two steps, from the last 7 days past this month to this year.
  await top.getByRole('button', { name: /近7天/ }).dblclick()
  await expect(top.getByRole('button', { name: /本年/ })).toBeVisible()
})

test('a sale shows its own lines, however late those of another come', async ({ phone }) => {
  const { top, service } = phone
  await phone.openAs(OWNER, 'pages/analytics/sales-stat')
  const sales = top.locator('.sale').filter({ hasNotText: '退货' })
  const sheet = top.locator('.bottom-sheet')
  const open = async (place: number) => {
    await sales.nth(place).click()
    await expect(sheet.locator('li').first()).toBeVisible()
    const lines = await sheet.locator('li').allInnerTexts()
    await sheet.getByRole('button', { name: '关闭' }).click()
    await expect(sheet).toBeHidden()
    return lines
  }
  // The lines of the second sale, read while nothing is delayed, are the measure for both later
  // readings.
  const second = await open(1)
  // The first sale's lines are still 700 ms away when its sheet is closed and the second sale is
  // opened.
  service.faults.add('/sales-stat/detail', { delay: 700 })
  await sales.nth(0).click()
  await sheet.getByRole('button', { name: '关闭' }).click()
  await expect(sheet).toBeHidden()
  expect(await open(1)).toEqual(second)
  await sales.nth(1).click()
  // Waiting 800 ms outlasts the delay of 700 ms, so a late answer would have replaced the lines by
  // now.
  await phone.page.waitForTimeout(800)
  expect(await sheet.locator('li').allInnerTexts()).toEqual(second)
})

test('stock is followed for a chosen goods alone', async ({ phone }) => {
  const { top, page } = phone
  const calls: string[] = []
  page.on('request', (request) => calls.push(request.url()))
  await phone.openAs(OWNER, 'pages/analytics/stock-flow')
  await top.getByRole('button', { name: /近7天/ }).click()
  await expect(top).toContainText('选择商品后查看明细')
  // Choosing a period alone must not send the request, as no goods have been chosen yet.
  expect(calls.some((url) => url.includes('/stock-stat/flow'))).toBe(false)
  await top.getByRole('button', { name: '请选择商品' }).click()
  await top.getByRole('searchbox').fill('原木抽纸')
  await expect(top.locator('.bottom-sheet .paged-list button')).toHaveCount(1)
  await top.locator('.bottom-sheet .paged-list button').click()
  await top.getByRole('button', { name: /本月/ }).click()
  await expect(top.locator('.paged-list .rows > *').first()).toContainText('结存数量')
  await expect(top.getByRole('button', { name: '原木抽纸' })).toBeVisible()
})

test('what could not be loaded says so, and one tap asks for all of it again', async ({ phone }) => {
  const { top, service } = phone
  // The failures are limited to 3, so that the requests made after the single tap can succeed.
  service.faults.add(/\/tenant\/analytics\//, { status: 500 }, 3)
  await phone.openAs(OWNER, 'pages/analytics/analytics')
  await expect(top.getByRole('button', { name: '加载失败，点击重试' })).toHaveCount(2)
  await expect(top).toContainText('加载失败，请检查网络')
  await top.getByRole('button', { name: '加载失败，点击重试' }).first().click()
  await expect(top.locator('.figure').last()).toHaveText(/^\d+$/)
  await expect(top.locator('svg .bar')).toHaveCount(48)
  await expect(top.locator('.podium button')).toHaveCount(3)
  await expect(top).not.toContainText('加载失败')

  // Figures never stand under the name of another period.
  service.faults.add('/sales-stat/list', { status: 500 })
  await top.locator('.period').click()
  await top.getByRole('tab', { name: '月', exact: true }).click()
  // A list of texts must match in number and order, so both figures have to be blanked, not just
  // one.
  await expect(top.locator('.figure')).toHaveText(['--', '--'])
})

test('totals that have yet to come are not told as 0', async ({ phone }) => {
  const { top, service } = phone
  for (const report of ['sales-stat', 'sales']) {
    // The answer is held until the function is called, which keeps the page in its waiting state
    // for the check of the four dashes.
    const answer = service.faults.hold('/sales-stat/')
    await phone.openAs(OWNER, `pages/analytics/${report}`)
    await expect(top.locator('.report-summary dd')).toHaveText(['--', '--', '--', '--'])
    answer()
    await expect(top.locator('.report-summary dd').first()).toHaveText('19,381.70')
  }
})

test('the ranking ends its waiting also when nothing comes back', async ({ phone }) => {
  // The reply reports success with null for data, so the page must treat it as an empty ranking
  // and not keep waiting.
  await phone.page.route('**/sales/hot/list?**', (route) =>
    route.fulfill({ json: { code: 0, message: '', data: null } }),
  )
  await phone.openAs(OWNER, 'pages/analytics/analytics')
  await expect(phone.top).toContainText('暂无热销商品')
})

test('a sales analysis asks for its totals again along with the list', async ({ phone }) => {
  const { top, service } = phone
  // Two requests fail, and the one reload button has to bring back the list and the totals alike.
  service.faults.add(/\/sales-stat\//, { status: 500 }, 2)
  await phone.openAs(OWNER, 'pages/analytics/sales')
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.locator('.paged-list .rows > *').first()).toContainText('笔数')
  await expect(top.locator('.report-summary dd').first()).not.toHaveText('0.00')

  // Each tab breaks down the same sales.
  await top.getByRole('tab', { name: '员工' }).click()
  await expect(top.locator('.paged-list .rows > *').first()).toContainText('单数')
  // The rows of the new tab must be there before this reading, which is why the text 单数 is awaited
  // first.
  const amounts = await top.locator('.paged-list .rows .amount').allInnerTexts()
  // Amounts are added in whole cents after the thousands commas are removed: 1,234.50 becomes
  // 123450. Added as fractions, 0.10 and 0.20 would not give exactly 0.30.
  const sum = amounts.reduce((total, text) => total + Math.round(Number(text.replaceAll(',', '')) * 100), 0)
  const total = await top.locator('.report-summary dd').first().innerText()
  expect(sum).toBe(Math.round(Number(total.replaceAll(',', '')) * 100))
})
