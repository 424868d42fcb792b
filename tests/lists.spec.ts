/*
 * Checks how lists behave when something changes around them: an edit made two pages above, a
 * record from another counter, a reply that is held, slow or failed. The tests open a page as
 * OWNER through the phone fixture, set the fault or send the change, and then compare what the
 * rows show. The order matters: a fault has to be in place before the action that sends the
 * request it is meant for.
 */
import { expect, OWNER, test, type Phone } from './fixtures'
import { swipe } from './touch'

/** Somebody else adds a customer at another counter. */
const addElsewhere = (phone: Phone, name: string) =>
  phone.sendElsewhere('/tenant/customer/customer/mgr/add', { name })

test('an edit two pages up shows in the list, and in the page between', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top
    .getByRole('button', { name: /^味之源快餐/ })
    .first()
    .click()
  await phone.expectPage('pages/customer/detail')
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByLabel('客户名称').fill('味之源食府')
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/customer/detail')
  await expect(top.getByRole('heading', { name: '味之源食府' })).toBeVisible()
  // Back right after the form has closed by itself was meant for the form.
  await phone.page.waitForTimeout(500)
  await phone.back()
  await phone.expectPage('pages/customer/mgr')
  await expect(top.locator('.party', { hasText: '味之源食府' })).toBeVisible()
  // The old name has to be gone as well, since a list that added the new row and kept the old one
  // would pass the line above.
  await expect(top.locator('.party', { hasText: '味之源快餐' })).toHaveCount(0)
})

test('a row that comes meanwhile shows once, after a pull on the empty space too', async ({ phone }) => {
  const { top } = phone
  const names = top.locator('.party .line b')
  await phone.openAs(OWNER, 'pages/customer/mgr')
  // The first 8 rows must be there before the new customer is added, or it could simply come with
  // the first load.
  await expect(names).toHaveCount(8)
  await addElsewhere(phone, '后来居上')
  // Scrolling reaches the bottom as it is now, and more rows may then push it further down. The
  // short timeout ends a failed attempt quickly so that the scroll is repeated.
  await expect(async () => {
    await top.locator('.page-scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
    await expect(top.getByText('没有更多了')).toBeVisible({ timeout: 200 })
  }).toPass()
  const shown = await names.allInnerTexts()
  // A Set drops repeats, so 18 rows with one name shown twice would give 17 against 18.
  expect(new Set(shown).size).toBe(shown.length)
  expect(shown.length).toBeGreaterThan(16)

  await top.getByRole('searchbox').fill('后来')
  await expect(names).toHaveText(['后来居上'])
  await addElsewhere(phone, '后来的第二家')
  await swipe(phone.page, { x: 180, y: 560 }, { x: 180, y: 780 })
  await expect(names).toHaveCount(2)
})

test('what was found tells of no search that is still on its way, nor of a filter that was not applied', async ({
  phone,
}) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await top.getByRole('searchbox').fill('查无此人')
  await expect(top).toContainText('没有符合条件的客户')
  // The function returned here lets the reply go, so the list stays unanswered until it is called
  // below.
  const answer = service.faults.hold('/customer/mgr/list')
  // The wait starts before the field is emptied, because a request sent earlier than the wait
  // would be missed.
  const asked = page.waitForRequest(/customer\/mgr\/list/)
  await top.getByRole('searchbox').fill('')
  await asked
  await expect(top).toContainText('没有符合条件的客户')
  answer()
  await expect(top.locator('.party')).toHaveCount(8)

  await phone.openWith('pages/inventory/transfer')
  const filter = top.getByRole('dialog')
  const choose = async (name: string) => {
    await top.getByRole('button', { name: '筛选' }).click()
    for (const at of [0, 1]) await filter.getByRole('button', { name, exact: true }).nth(at).click()
  }
  await choose('冷藏仓')
  await filter.getByRole('button', { name: '确定' }).click()
  await expect(top).toContainText('没有符合条件的调拨单')
  await choose('全部')
  // Back closes the dialog without 确定, so the choice of 全部 is not applied and the old message has
  // to stay.
  await phone.back()
  await expect(filter).toBeHidden()
  await expect(top).toContainText('没有符合条件的调拨单')
})

test('a kind of party that did not load says so, and the other goes on', async ({ phone }) => {
  const { top, service } = phone
  service.faults.add('/customer/mgr/list', { status: 500 })
  await phone.openAs(OWNER, 'pages/common/party-select')
  const again = top.getByRole('button', { name: '客户加载失败，点击重试' })
  await expect(again).toBeVisible()
  const parties = top.locator('.pick-card')
  await top.locator('.page-scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
  await expect.poll(() => parties.count()).toBeGreaterThan(8)
  await again.click()
  await expect(parties.first()).toContainText('客户')
  await expect(again).toHaveCount(0)
})

test('the rows of a slow list come where their places waited', async ({ phone }) => {
  const { top, service } = phone
  const lists = {
    'pages/sales/sale-order': '.document',
    'pages/funds/flow': '.money-row',
    'pages/inventory/stocktake': '.stocktake',
    'pages/inventory/warning': '.list > li',
    'pages/sales/sale-order-print-select': '.order',
  }
  await phone.openAs(OWNER)
  for (const [route, row] of Object.entries(lists)) {
    service.faults.add(/\/list$/, { delay: 1000 }, 20)
    await phone.openWith(route)
    // The placeholder has to be measured while the delayed rows are still on their way.
    const place = (await top.locator('.rows-to-come .rows > div').first().boundingBox())!
    await expect(top.locator(row).first()).toBeVisible()
    const come = (await top.locator(row).first().boundingBox())!
    // Less than 4 pixels may differ: a place at 120 and a row at 123 pass, a row at 124 does not.
    expect(Math.abs(come.y - place.y)).toBeLessThan(4)
    expect(Math.abs(come.height - place.height)).toBeLessThan(4)
    // What is left of the 20 delays is dropped before the next route sets its own.
    service.faults.clear()
  }
})
