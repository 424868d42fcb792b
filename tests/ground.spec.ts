import { expect, OWNER, test } from './fixtures'

test('a hurried second tap does nothing to what the first has brought under the finger', async ({
  phone,
}) => {
  const { top, page, service } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  const all = service.books.customers.all()
  const active = () => all.filter(({ status }) => status === 1).length
  const before = active()

  // A sheet rises with "停用" where the dots were.
  for (const row of [3, 5]) {
    await top.locator('.party').nth(row).getByRole('button', { name: '的操作' }).dblclick()
    await expect(top.getByRole('button', { name: '停用' })).toBeVisible()
    await page.goBack()
    await expect(top.getByRole('button', { name: '停用' })).toHaveCount(0)
  }
  expect(active()).toBe(before)

  // Back, tapped twice, closes one page.
  await top.locator('.party').first().click()
  await phone.expectPage('pages/customer/detail')
  await top.getByRole('button', { name: '编辑' }).click()
  await phone.expectPage('pages/customer/form')
  await top.getByRole('button', { name: '返回' }).dblclick()
  await phone.expectPage('pages/customer/detail')
  await page.waitForTimeout(100)
  await phone.expectPage('pages/customer/detail')
})
