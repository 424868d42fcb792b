/*
 * Drives the program in a browser through the `phone` fixture and checks what must hold on many
 * pages: hurried taps, swipes, program files that fail to load, replies that can't be drawn,
 * start-up, history and keyboard focus. A test sets up its disturbance, opens a route, acts, and
 * reads the screen through `top` or `page`. Disturbances enter at two places: `service.books` and
 * `service.faults` change the service, `page.route` changes what reaches the browser. They have to
 * stand before the request they concern goes out. Init scripts act from the next document load on.
 */
import { readdirSync, readFileSync } from 'node:fs'
import config from '../playwright.config'
import { CLERK, expect, OWNER, test } from './fixtures'
import { swipe } from './touch'

// As on the phones where pulling a page down loads it anew.
test.use({ launchOptions: { ...config.use?.launchOptions, args: ['--pull-to-refresh=1'] } })

test('a hurried second tap does nothing to what the first has brought under the finger', async ({
  phone,
}) => {
  const { top, page, service } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  const all = service.books.customers.all()
  // The filter runs anew at each call, so a customer switched off by a stray tap makes the last
  // count smaller than `before`.
  const active = () => all.filter(({ status }) => status === 1).length
  const before = active()

  // A sheet rises with "停用" where the dots were.
  for (const row of [3, 5]) {
    // Both clicks land on the same point: the first brings up the sheet, the second meets whatever
    // the sheet has put there.
    await top.locator('.party').nth(row).getByRole('button', { name: '的操作' }).dblclick()
    await expect(top.getByRole('button', { name: '停用' })).toBeVisible()
    await page.goBack()
    // The sheet has to be gone before the next row is tapped, or it would still cover the list.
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
  // The check above passes as soon as the detail page shows. A second step back could come a
  // moment later, so the page is checked once more after a pause.
  await page.waitForTimeout(100)
  await phone.expectPage('pages/customer/detail')
})

test('two quick taps side by side both count', async ({ phone }) => {
  const { top, page } = phone
  await phone.open()
  const agreed = top.getByRole('checkbox', { name: '我已阅读并同意' })
  const box = (await agreed.boundingBox())!
  // `edge` is the right border of the checkbox and `middle` half its height. The clicks fall 4
  // pixels inside that border and 10 beyond it, so 14 pixels apart: near in place and time, yet on
  // different targets.
  const [edge, middle] = [box.x + box.width, box.y + box.height / 2]
  await page.mouse.click(edge - 4, middle)
  // `clickCount: 2` ends in a click whose `detail` is 2, as in a double tap. It must open the
  // agreement all the same, for it falls on another target than the first click.
  await page.mouse.click(edge + 10, middle, { clickCount: 2 })
  await phone.expectPage('pages/login/agreement')
  await phone.back()
  // Seen after coming back, the tick proves that the first tap counted as well and that visiting
  // the agreement did not undo it.
  await expect(agreed).toBeChecked()
})

test('pulling down leaves a half-typed form alone; a turning wheel stops at what is seen', async ({
  phone,
}) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/customer/form')
  const name = top.getByLabel('客户名称')
  await name.fill('写到一半')
  // 500 pixels down and 5 sideways, much like a thumb that pulls the page.
  await swipe(page, { x: 180, y: 200 }, { x: 185, y: 700 }, 30)
  // A reload takes time to begin and to empty the field. Without the pause the next check would
  // pass on the old page before anything could go wrong.
  await page.waitForTimeout(800)
  await expect(name).toHaveValue('写到一半')

  await top.getByRole('button', { name: '更多' }).click()
  const birthday = top.getByRole('button', { name: '生日' })
  await birthday.click()
  const sheet = top.getByRole('dialog', { name: '选择生日' })
  const done = sheet.getByRole('button', { name: '确定' })
  // A ratio of 1 means that the whole button is in view, so the sheet has risen far enough.
  // Measured earlier, the column's box would give coordinates that no longer fit when the swipe
  // starts.
  await expect(done).toBeInViewport({ ratio: 1 })
  const box = (await sheet.locator('.van-picker-column').first().boundingBox())!
  await swipe(page, { x: box.x + 30, y: box.y + 30 }, { x: box.x + 30, y: box.y + 220 }, 3)
  // Not awaited here: the promise settles with the click on `done`, so waiting for it now would
  // block the test for good. The listener has to be in place before that click.
  const seen = page.evaluate(
    () =>
      new Promise<string>((resolve) => {
        // Finds the year that a user sees in the middle of the picker's frame. `elementsFromPoint`
        // lists all layers under the point, so the `li` is found even when the frame or a shade
        // lies over it.
        const readYear = () => {
          const frame = document.querySelector('.van-picker__frame')!.getBoundingClientRect()
          const x = document.querySelector('.van-picker-column')!.getBoundingClientRect().left + 30
          const under = document.elementsFromPoint(x, frame.top + frame.height / 2)
          resolve(under.find((element) => element.matches('li'))!.textContent)
        }
        // Listening on the window in the capture phase runs this before click handlers further
        // down in the page, so the year is read before the picker reacts to the tap.
        addEventListener('click', readYear, { capture: true, once: true })
      }),
  )
  await done.click()
  // The year under the frame at the moment of the tap must be the one taken over, though the wheel
  // may still have been turning.
  await expect(birthday).toContainText(await seen)
})

test('after a new release, a page that can’t be loaded offers the new program', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER)
  // Stands for a release that has removed the old file of the customer page. The start page is
  // still unchanged at this point, so the first tap gets the message about the network.
  await page.route(/assets\/mgr/, (route) => route.fulfill({ status: 404 }))
  await top.getByText('客户', { exact: true }).click()
  await expect(phone.toast).toHaveText('页面打开失败，请检查网络后重试')
  // Now the start page names another entry script, for example `assets/index-new.js` in place of
  // `assets/index-abc.js`. That difference is what turns the next failure into the offer of a new
  // version.
  await page.route(phone.server.url, async (route) => {
    const body = (await (await route.fetch()).text()).replace(
      /assets\/index-[^.]+\.js/,
      'assets/index-new.js',
    )
    await route.fulfill({ body, contentType: 'text/html' })
  })
  await top.getByText('客户', { exact: true }).click()
  await expect(page.getByText('发现新版本')).toBeVisible()
  // The changed start page names a script that was made up here, so the true replies have to be
  // back before the reload.
  await page.unrouteAll()
  // Waiting begins before the click, since a quick reload could otherwise fire `load` before
  // anyone listens.
  const loaded = page.waitForEvent('load')
  await page.getByRole('button', { name: '重新加载' }).click()
  await loaded
  await phone.expectPage('pages/index/index')
})

test('a scanner that can’t be loaded says so, and opens with the next tap', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/goods/price-query')
  const scan = top.getByRole('button', { name: '扫码' })
  await page.route(/assets\/scan-once/, (route) => route.fulfill({ status: 404 }))
  await scan.click()
  await expect(phone.toast).toHaveText('扫码打开失败，请检查网络后重试')
  await page.unrouteAll()
  // A promise that never settles gives neither a picture nor a refusal, so the dialog can be
  // checked without a camera and without an error taking its place.
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => new Promise(() => {})
  })
  await page.waitForTimeout(800)
  await scan.click()
  await expect(page.getByRole('dialog', { name: '扫码' })).toBeVisible()
})

test('a launch asks once for the rights, and not for texts of the login page', async ({ phone }) => {
  const { top, page, service } = phone
  const asked: string[] = []
  // Listening starts before the program is opened, so that the requests of the launch itself are
  // recorded.
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  // While the rights are 600 ms late, other parts of the launch that need them have time to send a
  // second request, which the count below would show.
  service.faults.add('/menu/tree', { delay: 600 })
  await phone.openAs(CLERK, 'pages/mine/mine')
  await expect(top.getByRole('heading', { name: '周小雨' })).toBeVisible()
  await expect(top.getByRole('button', { name: '门店管理' })).toHaveCount(0)
  // The profile may be asked for after the heading shows. Polling for it first keeps the two
  // checks below from looking at a list that is still too short.
  await expect.poll(() => asked).toContain('/tenant/auth/profile')
  expect(asked.filter((path) => path.endsWith('/menu/tree'))).toHaveLength(1)
  expect(asked).not.toContain('/tenant/auth/agreement/titles')
})

test('a run log that was open in a crash doesn’t come back', async ({ phone }) => {
  const { page } = phone
  await phone.openAs(OWNER, 'pages/debug/log')
  await phone.page.goto('about:blank')
  // The mark is written before the program's own scripts run in the next document, so the test
  // does not depend on what the page stores when it is left in good order.
  await page.addInitScript(() => localStorage.setItem('__dbg_running', '1'))
  await phone.open('pages/debug/log')
  await phone.expectPage('pages/index/index')
  // Looks again after a pause, because a log that reopens late would slip past the first check.
  await page.waitForTimeout(600)
  await phone.expectPage('pages/index/index')
})

test('a page that can’t draw what came says so, and loads it again', async ({ phone }) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER)
  const order = service.books.trades.all().find(({ kind }) => kind === 'salePreorder')
  await page.route('**/preorder/view*', async (route) => {
    const reply = await route.fetch()
    const body = (await reply.json()) as { data: object }
    // Puts the number 7 where the page expects a list, both in `data` itself and in `data.item`,
    // and leaves the other fields of `data` as they came.
    await route.fulfill({ json: { ...body, data: { ...body.data, items: 7, item: { items: 7 } } } })
  })
  await phone.openWith(`pages/sales/preorder-detail?id=${order!.id}`)
  await expect(top).toContainText('有内容无法显示')
  // The true reply has to be back before the button is pressed, for the same request is sent
  // again.
  await page.unroute('**/preorder/view*')
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top).toContainText('制单于')
  await expect(top).not.toContainText('有内容无法显示')

  const sale = service.books.trades.all().find(({ kind }) => kind === 'saleOrder')
  await page.route('**/sale-order/view*', async (route) => {
    const text = await (await route.fetch()).text()
    // Works on the raw text and leaves valid JSON: `"goodsSpec":"12 x 1"` becomes
    // `"goodsSpec":500`, a number where text is expected.
    await route.fulfill({ body: text.replace(/"goodsSpec":"[^"]*"/g, '"goodsSpec":500') })
  })
  await phone.openWith(`pages/sales/sale-order-detail?id=${sale!.id}`)
  await expect(top).toContainText('有内容无法显示')

  // The foot of a form may be all that is left of it.
  const items = [{ amount: '?' }, { amount: '?' }]
  // This reply is made up without asking the service, so no record with id 7 needs to exist. Its
  // two items have an `amount` that is no number and lack all other fields.
  await page.route('**/other-income/view*', (route) => route.fulfill({ json: { code: 0, data: { items } } }))
  await phone.openWith('pages/funds/other-add?id=7')
  await expect(top).toContainText('有内容无法显示')
  // The way back must work even though the content of the page could not be drawn.
  await top.getByRole('button', { name: '返回' }).click()
  await phone.expectPage('pages/index/index')
})

test('what came without a name takes no page away', async ({ phone }) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER)
  await page.route('**/tenant/funds/**', async (route) => {
    const text = await (await route.fetch()).text()
    // Drops `accountName` wherever it occurs, and any field whose value is this one category name,
    // whatever its key.
    const isMissing = (key: string, value: unknown) => key === 'accountName' || value === '废品收入'
    // When the function given to `JSON.parse` returns undefined, the key is removed:
    // `{"id":3,"name":"废品收入"}` becomes `{"id":3}`.
    const json: unknown = JSON.parse(text, (key, value) => (isMissing(key, value) ? undefined : value))
    await route.fulfill({ json })
  })
  await phone.openWith('pages/funds/other-add')
  await expect(top.getByRole('button', { name: '租金收入' })).toBeVisible()
  const { id } = service.books.others.all().find(({ kind }) => kind === 'income')!
  await phone.openWith(`pages/funds/other-detail?kind=income&id=${id}`)
  await expect(top).toContainText('收款账户')
})

test('a service may leave out what is 0: counts stay open, serials in stock, orders void', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const { books } = service
  await phone.openAs(OWNER)
  await page.route('**/tenant/**', async (route) => {
    const text = await (await route.fetch()).text()
    // Removes `status` where it is 0, at any depth: `{"id":5,"status":0}` arrives as `{"id":5}`,
    // while a status of 1 stays. The pages below must read the missing field as 0.
    const json: unknown = JSON.parse(text, (key, value) =>
      key === 'status' && value === 0 ? undefined : value,
    )
    await route.fulfill({ json })
  })
  const count = books.stocktakes.all().find(({ status, isVoid }) => !status && !isVoid)!
  await phone.openWith(`pages/inventory/stocktake-detail?id=${count.id}`)
  await expect(top.getByRole('button', { name: '确认盘点' })).toBeVisible()

  const { id } = books.goods.all().find(({ name }) => name === '移动电源')!
  await phone.openWith(`pages/goods/spec-stock?id=${id}`)
  await expect(top).toContainText('SN434012')
  await phone.openWith(`pages/goods/form?id=${id}`)
  await expect(top).toContainText('SN 9 个')

  const order = books.trades.all().find(({ kind, isVoid }) => kind === 'salePreorder' && !isVoid)!
  // Changed in the service's own books after the order was found by `!isVoid` and before the page
  // asks for it.
  order.isVoid = true
  await phone.openWith(`pages/sales/sale-order-add?preorderId=${order.id}`)
  await expect(phone.toast).toHaveText('该预订单已作废')
})

test('a second window takes the first for alive: no crash is reported, and its log stays', async ({
  phone,
}) => {
  const { page } = phone
  await phone.openAs(OWNER)
  const log = () => page.evaluate(() => localStorage.getItem('__dbg_log_cur') ?? '')
  await expect.poll(log).toContain('launch')
  // A page of the same context shares localStorage with the first, so both windows see the same
  // log and the same marks.
  const second = await page.context().newPage()
  const reports: string[] = []
  second.on('request', (request) => request.url().endsWith('/report') && reports.push(request.url()))
  await second.goto(phone.server.url)
  await expect(second.getByText('常用功能')).toBeVisible()
  // Two launches in the log cut the text into three pieces. Both must be there: had the second
  // window cleared or replaced the log, the first launch would be missing.
  await expect.poll(async () => (await log()).split('"launch').length).toBe(3)
  // Checked after the second launch has been logged, so an empty list does not merely mean that
  // the window had no time to report.
  expect(reports).toEqual([])
})

test('a page can be zoomed, but where iPhones would jump into every text box', async ({ phone }) => {
  const { page } = phone
  const viewport = page.locator('meta[name=viewport]')
  await phone.open()
  await phone.expectPage('pages/login/login')
  await expect(viewport).not.toHaveAttribute('content', /maximum-scale/)
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' }),
  )
  // The changed vendor is seen by documents loaded from now on, hence the reload.
  await page.reload()
  await expect(viewport).toHaveAttribute('content', /maximum-scale=1$/)
})

test('on an iPhone back leads through the pages by the entry that the first tap has made', async ({
  phone,
}) => {
  const { page } = phone
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' }),
  )
  await phone.openAs(OWNER)
  const entries = () => page.evaluate(() => history.length)
  const before = await entries()
  await phone.top.getByRole('button', { name: '客户', exact: true }).click()
  await phone.expectPage('pages/customer/mgr')
  // The first page opened by a tap adds one entry to the browser's history.
  expect(await entries()).toBe(before + 1)
  await phone.top.locator('.party').first().click()
  await phone.expectPage('pages/customer/detail')
  for (const route of ['pages/customer/mgr', 'pages/index/index']) {
    await phone.back()
    await phone.expectPage(route)
  }
  // Going back does not itself lower `history.length`, so a lasting entry of its own for the
  // detail page would show here as `before + 2`.
  expect(await entries()).toBe(before + 1)
})

test('phones that get no updates any more run the program', async ({ phone }) => {
  const { page, top } = phone
  const ofLists = ['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with']
  await page.addInitScript((names) => {
    // Deleted before the program's scripts run, as on an old browser. The names travel as an
    // argument because the function runs in the page and can't see the test's variables.
    for (const name of names) delete (Array.prototype as unknown as Record<string, unknown>)[name]
    delete (Object as Partial<ObjectConstructor>).hasOwn
    delete (globalThis as Partial<typeof globalThis>).reportError
  }, ofLists)
  await phone.openAs(OWNER, 'pages/customer/mgr')
  await expect(top.locator('.party').first()).toBeVisible()
  // `name in []` also looks at the prototype, so the empty result means that the program has
  // supplied every method on the list.
  expect(await page.evaluate((names) => names.filter((name) => !(name in [])), ofLists)).toEqual([])

  // What goes wrong in one place is told, and nothing else stops.
  const told = page.waitForEvent('pageerror')
  // `reportError` was deleted above, so this call works only through what the program has put in
  // its place, and that has to raise a real uncaught error.
  await page.evaluate(() => reportError(new Error('one fault')))
  expect((await told).message).toBe('one fault')

  // An expression that looks behind keeps them from reading the whole file.
  const assets = `${process.env.CLIENT_DIR || 'dist/client'}/assets`
  const scripts = readdirSync(assets).filter((name) => name.endsWith('.js'))
  // Matches `(?<=` and `(?<!` but not a named group such as `(?<year>`. Comparing names with an
  // empty list lets a failure say which script is to blame.
  expect(scripts.filter((name) => /\(\?<[=!]/.test(readFileSync(`${assets}/${name}`, 'utf8')))).toEqual([])
})

test('with a keyboard: a sheet takes the focus and keeps it, Escape closes it and gives the focus back', async ({
  phone,
}) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/customer/mgr')
  const dots = top.locator('.party').nth(2).getByRole('button', { name: '的操作' })
  await dots.focus()
  await page.keyboard.press('Enter')
  const sheet = top.locator('.bottom-sheet:not([inert])')
  await expect(sheet).toBeFocused()
  const count = await sheet.getByRole('button').count()
  // The loop presses Tab `count + 1` times. Focus starts on the sheet itself, so with 4 buttons
  // the first four presses visit them and the fifth comes round to the first.
  for (let tab = 0; tab <= count; tab += 1) await page.keyboard.press('Tab')
  await expect(sheet.getByRole('button').first()).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(sheet.getByRole('button').last()).toBeFocused()

  // A question over it is answered first.
  await sheet.getByRole('button', { name: '删除' }).focus()
  await page.keyboard.press('Enter')
  const question = page.locator('.van-dialog')
  await expect(question).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(question).toHaveCount(0)
  // One Escape closes one layer: the first took the question away, this one takes the sheet.
  await page.keyboard.press('Escape')
  await expect(sheet).toHaveCount(0)
  await expect(dots).toBeFocused()
  await phone.expectPage('pages/customer/mgr')
})

test('with a keyboard: Tab leads into a menu that hangs over the page, not beneath it', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER)
  await top.getByRole('button', { name: '全部门店' }).focus()
  await page.keyboard.press('Enter')
  const stores = top.getByRole('menuitemradio')
  // "全部门店" stands there first, alone.
  await expect(stores.nth(1)).toBeVisible()
  await page.keyboard.press('Tab')
  await expect(stores.first()).toBeFocused()
  // From the first entry a step backwards goes round to the last one and does not leave the menu.
  await page.keyboard.press('Shift+Tab')
  await expect(stores.last()).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(stores).toHaveCount(0)
})
