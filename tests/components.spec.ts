/*
 * Drives single components in a browser, each test on a gallery page that it brings up first with
 * `open` or `openInShop`. Sheets are found as dialogs by their accessible name, and what a page
 * reports is read back from its `#log` element. Nearly every step waits through an expectation
 * that retries, so an assertion is often also the signal that the next step may begin. Where a
 * check reads a value just once, a retrying one stands before it.
 */
import type { Page } from '@playwright/test'
import { showBarcode } from './gallery/ean'
import { expect, test } from './gallery/fixtures'
import { swipe } from './touch'

// One build serves every test of this file.
test.describe.configure({ mode: 'default' })

/**
 * A locator is looked up anew at each use, so it may be made before the sheet opens. The name also
 * matches as part of a longer one.
 */
const sheet = (page: Page, name: string) => page.getByRole('dialog', { name })
const log = (page: Page) => page.locator('#log')

test('a list loads on as it is scrolled, and shows a search from its beginning', async ({ open, page }) => {
  await open('lists')
  const rows = page.locator('.card.row')
  await expect(rows.first()).toBeVisible()
  // Each scroll to the last row can bring in more rows, which push the end away again. So both
  // steps repeat, and the short timeout ends a vain round quickly.
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded()
    await expect(page.getByText('没有更多了')).toBeInViewport({ timeout: 100 })
  }).toPass()
  await expect(rows).toHaveCount(30)

  await page.getByPlaceholder('搜索客户').fill('阳光')
  await expect(rows).toHaveCount(8)
  // The list was at its end before the search. Only a return to the top brings the first row
  // wholly into view.
  await expect(rows.first()).toBeInViewport({ ratio: 1 })
  await page.getByPlaceholder('搜索客户').fill('没有这家')
  await expect(page.getByText('没有找到客户')).toBeVisible()
  await page.getByLabel('清除').click()
  await expect(rows.first()).toBeVisible()
})

test('a failed first page offers to load again', async ({ open, page }) => {
  await open('lists?fail=1')
  await expect(page.getByText('加载失败')).toBeVisible()
  await page.getByText('筛选').click()
  await page.getByText('重新加载').click()
  await expect(page.getByText('张记便利店').first()).toBeVisible()
})

test('a list goes on past pages of which nothing is left; its tabs, menus and ticks', async ({
  openInShop,
  page,
}) => {
  await openInShop('list-page')
  const bills = page.locator('.bill')
  await expect(bills.first()).toContainText('XS21')
  // The test has not scrolled yet, so the list must have gone on to the third load by itself.
  await expect(log(page)).toHaveText(/^a1 a2 a3/)
  await page.getByPlaceholder('单号').fill('7')
  await expect(log(page)).toContainText('a17')

  // The search goes along to the next tab, by a swipe on the empty space too.
  await swipe(page, { x: 320, y: 640 }, { x: 60, y: 650 })
  // `b17` differs from `a17` in its letter alone: the 7 typed in the first tab is still in force.
  await expect(log(page)).toContainText('b17')
  await expect(bills).toHaveCount(3)

  await page.getByRole('button', { name: '全部类别' }).click()
  await page.getByRole('button', { name: '饮料的下级' }).click()
  await page.getByRole('button', { name: '茶', exact: true }).click()
  // The button that read 全部类别 now carries the choice, and its menu has closed.
  await expect(page.getByRole('button', { name: '茶' })).toHaveAttribute('aria-expanded', 'false')

  await page.getByRole('button', { name: '开单' }).click()
  await page.getByRole('button', { name: '全选' }).click()
  await bills.first().click()
  // Three bills are ticked by 全选 and the tap on the first takes its tick away: 3 - 1 = 2. The name
  // matches in part, the text must match whole.
  await expect(page.getByRole('button', { name: '批量作废' })).toHaveText('批量作废2')
})

test('a number box empties on focus, hints at its value and formats on leaving', async ({ open, page }) => {
  await open('sheets')
  const price = page.getByTestId('price')
  await price.focus()
  await expect(price).toHaveValue('')
  await expect(price).toHaveAttribute('placeholder', '12.50')
  await price.blur()
  await expect(price).toHaveValue('12.50')
  await price.fill('7.2')
  await price.press('Enter')
  await expect(price).toHaveValue('7.20')

  // Emptied means the value before, not what stood there while it was being deleted.
  await price.pressSequentially('95')
  // Typing focuses the box again, which empties it, so it goes from 95 to 9 to nothing. A box that
  // took over every keystroke would fall back to 9 here.
  await price.press('Backspace')
  await price.press('Backspace')
  await price.blur()
  await expect(price).toHaveValue('7.20')
  // It holds what it shows: no part of a cent is charged.
  await price.fill('1.115')
  await price.blur()
  // The nearest binary number lies just below 1.115, so a plain `toFixed(2)` would give 1.11. The
  // half cent has to be rounded as it was typed.
  await expect(price).toHaveValue('1.12')
  await price.fill('1,125.79')
  await price.blur()
  await expect(price).toHaveValue('1125.79')
  // What is no number is said, and the tap that left the box does nothing with the old value.
  await price.fill('12,5')
  // This tap is what takes the focus away. The comma in 1,125.79 stood before three digits and was
  // dropped; in 12,5 it stands before one, and the text is refused instead of becoming 125 or
  // 12.5.
  await page.getByText('按内容').click()
  await expect(page.getByRole('alert')).toHaveText('“12,5”不是有效的数字，请重新输入')
  await expect(price).toHaveValue('1125.79')
  await expect(sheet(page, '收款')).toHaveCount(0)

  const count = page.getByTestId('count')
  await expect(count).toHaveValue('0=不限制')
  // Untouched, the box shows its legend as the value. A zero that was typed stays a plain 0, and
  // the legend comes back only as the hint on focus.
  await count.fill('0')
  await count.blur()
  await expect(count).toHaveValue('0')
  await count.focus()
  await expect(count).toHaveAttribute('placeholder', '0=不限制')
})

test('a single choice opens at the present one and loads on at its end', async ({ open, page }) => {
  await open('pickers')
  await page.getByRole('button', { name: '仓库' }).first().click()
  const options = sheet(page, '选择仓库').getByRole('option')
  // A text expectation on a single string fails for several matches, so this also proves that just
  // one option is ticked.
  await expect(options.filter({ hasText: '✓' })).toHaveText('仓库 2✓')
  await expect(async () => {
    await options.last().scrollIntoViewIfNeeded()
    await expect(options).toHaveCount(24, { timeout: 100 })
  }).toPass()
  await options.last().click()
  await expect(page.getByRole('button', { name: '仓库' }).first()).toContainText('仓库 24')
  await expect(sheet(page, '选择仓库')).toBeHidden()
})

test('a multiple choice rises over the keyboard and starts anew each time', async ({ open, page }) => {
  await open('pickers')
  await page.getByRole('button', { name: '键盘' }).click()
  await page.getByRole('button', { name: '关联门店' }).click()
  const picker = sheet(page, '选择关联门店')
  await expect(picker).toHaveCSS('padding-bottom', '300px')
  await expect(picker.getByText('已选 2 项')).toBeVisible()
  await picker.getByPlaceholder('搜索').fill(' 7 ')
  // A list of texts must match in number and order, so nothing else is left; the spaces around the
  // 7 don't count.
  await expect(picker.getByRole('checkbox')).toHaveText(['全部门店', '仓库 7'])
  await picker.getByText('仓库 7').click()
  // Leaves with 仓库 7 ticked but not confirmed. That tick must be gone when the sheet opens again.
  await page.goBack()
  await expect(picker).toBeHidden()

  await page.getByRole('button', { name: '关联门店' }).click()
  await expect(picker.getByText('已选 2 项')).toBeVisible()
  // The choice begins as 3 and 5: this tap removes 5 and the next adds 7, which gives 3、7. Had the
  // tick from before survived, the tap on 7 would have taken it away.
  await picker.getByText('仓库 5').click()
  await picker.getByText('仓库 7').click()
  await picker.getByText('确定').click()
  await expect(page.getByRole('button', { name: '关联门店' })).toContainText('3、7')
})

test('regions: a choice sets the columns after it back', async ({ open, page }) => {
  await open('pickers')
  await page.getByRole('button', { name: '地区' }).click()
  const picker = sheet(page, '选择地区')
  await expect(picker).toHaveCSS('z-index', '40')
  await expect(picker.getByRole('option', { selected: true })).toHaveText(['浙江省', '宁波市', '2-1 区'])
  // Moves the last column off its first entry; otherwise its return to the first after the change
  // of city could not be seen.
  await picker.getByText('2-3 区').click()
  await picker.getByText('绍兴市').click()
  await expect(picker.getByRole('option', { selected: true })).toHaveText(['浙江省', '绍兴市', '4-1 区'])
  await picker.getByText('确定').click()
  // Positions counted from zero: 浙江省 is 0, 绍兴市 is 3 and 4-1 区 is 0.
  await expect(log(page)).toHaveText('0,3,0')
})

test('the filter keeps a draft that only confirm and reset hand over', async ({ open, page }) => {
  // Set before the page opens, so that 昨日 and 今天 come to the fixed dates below. Timers still run.
  await page.clock.setFixedTime(new Date('2024-06-09T10:00:00+08:00'))
  await open('filter')
  const panel = sheet(page, '筛选')
  const chosen = panel.getByRole('button', { pressed: true })
  await page.getByRole('button', { name: '筛选' }).click()
  await panel.getByText('上月').click()
  await panel.getByLabel('关闭').click()
  await page.getByRole('button', { name: '筛选' }).click()
  await expect(chosen).toHaveText(['全部', '全部', '全部'])

  // A date picked by hand belongs to no chip.
  await panel.getByText('昨日').click()
  await expect(chosen.first()).toHaveText('昨日')
  // 昨日 puts the same day into both ends of the range, and the last of the two is the end date.
  await panel.getByText('2024-06-08').last().click()
  await sheet(page, '结束日期').getByText('今天').click()
  await expect(chosen).toHaveText(['全部', '全部', '全部'])
  await panel.getByText('欧阳明月').first().click()
  await panel.getByText('确定').click()
  const value = { quickDate: '', startDate: '2024-06-08', endDate: '2024-06-09', partyId: 12, salesmanId: 2 }
  // `innerText` below reads once, so the report has to be there before it is parsed.
  await expect(log(page)).toContainText('2024')
  // No step here picks customer 12: it has to come through the sheet unchanged.
  expect(JSON.parse(await log(page).innerText())).toMatchObject({ ...value, creatorId: 0, hideVoid: true })

  await page.getByRole('button', { name: '筛选' }).click()
  await panel.getByText('重置').click()
  // Reset reports at once, without a tap on 确定. This compares raw JSON, so the order of the keys
  // counts.
  await expect(log(page)).toContainText('"partyId":0,"partyName":"","salesmanId":0')
})

test('back closes the page over a sheet before the sheet', async ({ open, page }) => {
  await open('filter')
  await page.getByRole('button', { name: '筛选' }).click()
  await sheet(page, '筛选').getByText('客户').click()
  await expect(page.locator('#current')).toHaveText('c12')
  await page.goBack()
  await expect(page.locator('#current')).toBeHidden()
  await expect(sheet(page, '筛选')).toBeVisible()
  await page.goBack()
  await expect(sheet(page, '筛选')).toBeHidden()
})

test('the scan button reads a printed barcode and lets the camera go', async ({ open, page }) => {
  await open('scan')
  await page.evaluate(showBarcode, '6901234567892')
  // The second tap comes while the camera is still on its way.
  await page.getByTestId('system').evaluate((button: HTMLElement) => {
    button.click()
    const { now } = Date
    Date.now = () => now() + 1000
    button.click()
  })
  await expect(log(page)).toHaveText('system:6901234567892')
  await expect(sheet(page, '扫码')).toBeHidden()
  const tracks = await page.evaluate(() =>
    (window as unknown as { camera: MediaStream }).camera.getTracks().map((track) => track.readyState),
  )
  // One track, and it has stopped: a second stream or one left running would show here.
  expect(tracks).toEqual(['ended'])
})

test('a scan without a camera says so; quick second taps are dropped', async ({ open, page }) => {
  await open('scan')
  await page.evaluate(() => {
    // The refusal waits 300 ms, which leaves time to see the sheet open before it goes.
    navigator.mediaDevices.getUserMedia = () =>
      new Promise((_, reject) => setTimeout(() => reject(new Error('no camera')), 300))
  })
  await page.getByTestId('system').click()
  await expect(sheet(page, '扫码')).toBeVisible()
  await expect(sheet(page, '扫码')).toHaveCount(0)
  await expect(page.getByRole('alert')).toHaveText('无法打开相机')
  await page.clock.install({ time: 1000 })
  const manual = page.getByTestId('manual')
  await manual.click()
  // The taps fall at about 0, 500 and 900 ms. The second is dropped, yet the third counts only 400
  // ms after it: the pause is measured from the last tap that counted. Hence two entries in the
  // log.
  await page.clock.runFor(500)
  await manual.click()
  await page.clock.runFor(400)
  await manual.click()
  await expect(log(page)).toHaveText('manual: manual:')
})

test('a code of the scanning page goes to the button that was tapped, and the page closes', async ({
  open,
  page,
}) => {
  await open('scan')
  // The later button goes first, so a code that went to a fixed button would be noticed.
  for (const button of ['second', 'first']) {
    await page.evaluate(showBarcode, '6901234567892')
    await page.getByTestId(button).click()
    await expect(log(page)).toContainText(`${button}:6901234567892`)
    await expect(page.getByText('将条码放入框内')).toHaveCount(0)
  }
  await expect(log(page)).toHaveText('second:6901234567892 first:6901234567892')
})

test('customer service shows what there is and saves its code', async ({ open, page }) => {
  await open('service')
  // The route below reads this variable at each request, so a new value changes the next answer.
  let data: object = { enabled: false, phone: '400-800-1234' }
  await page.route('**/tenant/support/customer-service*', (route) =>
    route.fulfill({ json: { code: 0, data } }),
  )
  const dialog = sheet(page, '联系客服')
  const button = page.getByRole('button', { name: '联系客服' })
  // The route added last is asked first. It breaks one request and is then used up, so the reload
  // reaches the answer above.
  await page.route('**/tenant/support/customer-service*', (route) => route.abort(), { times: 1 })
  await button.click()
  await expect(dialog.getByText('加载失败')).toBeVisible()
  await dialog.getByRole('button', { name: '重新加载' }).click()
  await expect(dialog.getByText('暂无客服信息')).toBeVisible()
  await page.goBack()

  data = { enabled: true, wechat: 'kefu', qrcode: '/static/logo.webp' }
  await button.click()
  await expect(dialog.getByAltText('扫码联系客服')).toHaveCount(1)
  await dialog.getByText('kefu').click()
  await expect(page.getByText('微信号已复制')).toBeVisible()
  // Waiting starts before the tap, or a quick download could be over before anyone listens.
  const download = page.waitForEvent('download')
  await dialog.getByText('保存图片').click()
  await download
  await expect(page.getByText('已保存到相册')).toBeVisible()
  await page.route('**/static/logo.webp', (route) => route.fulfill({ status: 404 }))
  await dialog.getByText('保存图片').click()
  await expect(page.getByText('二维码下载失败，可长按保存')).toBeVisible()
})
