import { expect, OWNER, test } from './fixtures'

test('the tab tells today, then what is chosen, and leads to the documents behind it', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/analytics/analytics')
  const figures = top.locator('.figure')
  await expect(figures.last()).toHaveText(/^\d+$/)
  await expect(top.locator('svg .bar')).toHaveCount(48)
  await expect(top.locator('.podium button')).toHaveCount(3)

  await top.locator('.period').click()
  await top.getByRole('tab', { name: '月', exact: true }).click()
  await expect(top.locator('.period')).toContainText(/年\d\d月/)
  await top.getByRole('button', { name: '关闭' }).click()
  await expect(page.getByText('较上个月')).toHaveCount(2)
  // The tab and the list behind it agree.
  await expect(top.locator('.figures')).not.toHaveClass(/is-outdated/)
  const [profit, orders] = await figures.allInnerTexts()
  await top.getByRole('button', { name: '销售统计' }).click()
  await phone.expectPage('pages/analytics/sales-stat')
  await top.getByRole('button', { name: /近7天/ }).click()
  await expect(top.locator('.report-summary')).toContainText(profit!)
  await expect(top.locator('.report-summary')).toContainText(orders!)

  await phone.back()
  await phone.expectPage('pages/analytics/analytics')
  await expect(top.locator('.period')).toContainText(/年\d\d月/)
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
  const second = await open(1)
  service.faults.add('/sales-stat/detail', { delay: 700 })
  await sales.nth(0).click()
  await sheet.getByRole('button', { name: '关闭' }).click()
  await expect(sheet).toBeHidden()
  expect(await open(1)).toEqual(second)
  await sales.nth(1).click()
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
  expect(calls.some((url) => url.includes('/stock-stat/flow'))).toBe(false)
  await top.getByRole('button', { name: '请选择商品' }).click()
  await top.getByRole('searchbox').fill('酿造酱油')
  await expect(top.locator('.bottom-sheet .paged-list button')).toHaveCount(1)
  await top.locator('.bottom-sheet .paged-list button').click()
  await top.getByRole('button', { name: /本月/ }).click()
  await expect(top.locator('.paged-list .card').first()).toContainText('结存数量')
  await expect(top.getByRole('button', { name: '酿造酱油' })).toBeVisible()
})
