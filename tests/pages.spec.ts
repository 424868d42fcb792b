/*
 * Tests moving between pages: back, reload, typed addresses, shared links and the end of a
 * sign-in. They compare the route of the top page with what should be there, and look at scroll
 * position, address and local storage where the route alone would not show a mistake. Pages opened
 * from within the app keep their parameters out of the address, while a shared link keeps its own.
 */
import { expect, OWNER, test } from './fixtures'

test('pages beneath keep their place; what they were opened with stays out of the address', async ({
  phone,
}) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  const scroller = top.locator('.page-scroll')
  await top.locator('.party').last().scrollIntoViewIfNeeded()
  // A sixteenth row means that more than the first rows have loaded, which makes the list long
  // enough to scroll to 900.
  await expect(top.locator('.party').nth(15)).toBeAttached()
  await scroller.evaluate((area) => area.scrollTo(0, 900))
  // An ordinary click would scroll the row into view first and so change the position that is
  // checked after the return.
  await top.locator('.party .body').nth(7).dispatchEvent('click')
  await phone.expectPage('pages/customer/detail')
  await expect(top).toContainText('应收欠款')
  expect(new URL(page.url()).hash).toBe('#/pages/customer/detail')
  await phone.back()
  await phone.expectPage('pages/customer/mgr')
  expect(await scroller.evaluate((area) => area.scrollTop)).toBe(900)

  await phone.back()
  await phone.expectPage('pages/index/index')
  await page.getByText('分析', { exact: true }).click()
  await phone.expectPage('pages/analytics/analytics')
})

test('a typed address opens after the launch, a shared link without any sign-in', async ({ phone }) => {
  const { top, page } = phone
  await phone.open('pages/share/doc?c=abc')
  await phone.expectPage('pages/share/doc')
  expect(page.url()).toContain('c=abc')
  await phone.open('pages/customer/mgr')
  await phone.expectPage('pages/login/login')

  await phone.openAs(OWNER, 'pages/sales/sale-order')
  // Nothing was opened before this page, so its back button has to lead to the start page.
  await top.getByRole('button', { name: '返回' }).click()
  await phone.expectPage('pages/index/index')
})

test('after a reload an edit is not taken for a new record', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('button', { name: '的操作' }).first().click()
  await top.getByRole('button', { name: '编辑' }).click()
  await phone.expectPage('pages/customer/form')
  await page.reload()
  // The form's address does not tell which customer was open, so after the reload it must not come
  // up as an empty form.
  await phone.expectPage('pages/index/index')
})

test('after a back that closed a sheet a reload opens the page that was there', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER)
  await top.getByRole('button', { name: '客户', exact: true }).click()
  await phone.expectPage('pages/customer/mgr')
  await top.getByRole('button', { name: '的操作' }).first().click()
  await expect(top.getByRole('button', { name: '编辑' })).toBeVisible()
  // This back only closes the sheet, and the reload has to find the list still on top.
  await phone.back()
  await expect(top.getByRole('button', { name: '编辑' })).toBeHidden()
  await page.reload()
  await phone.expectPage('pages/customer/mgr')
})

test('a sign-in that ended takes no shared link away, and reaches every window', async ({
  phone,
  context,
}) => {
  const { page } = phone
  await phone.openAs(OWNER, 'pages/customer/form')
  const other = await context.newPage()
  await other.goto(phone.server.url)
  await expect(other.locator('.page-frame[data-top]')).toHaveAttribute('data-route', 'pages/index/index')
  // The browser tells the other windows of the same origin about the change, so the first one must
  // go to the sign-in page by itself.
  await other.evaluate(() => localStorage.clear())
  await phone.expectPage('pages/login/login')

  await other.close()
  await page.evaluate(() => {
    localStorage.setItem('kivo_token', 'old')
    localStorage.setItem('kivo_refresh_token', 'older')
    localStorage.setItem('kivo_user_info', '{"userType":2}')
  })
  await phone.open('pages/share/doc?c=abc')
  await phone.expectPage('pages/share/doc')
  // The stored sign-in has to be dropped first. The wait after it gives a late jump to the sign-in
  // page time to show itself.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kivo_token'))).toBeNull()
  await page.waitForTimeout(800)
  await phone.expectPage('pages/share/doc')
})
