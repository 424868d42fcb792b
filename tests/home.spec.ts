/*
 * Tests the home page, the arranging of its tiles, and the message and help pages. Many
 * expectations are not written down here but fetched: `ask` puts the program's questions to the
 * same service with the same token, and the screen must then agree with the answer. Replies are
 * delayed, held or failed through `service.faults`, which has to be set just before the request it
 * is meant for, because a fault added without a count is used up by one request. Reloading the
 * page is how a test finds out what was kept.
 */
import { formatMoneyText } from '../src/utils/numbers'
import { expect, OWNER, test, type Phone } from './fixtures'

/** Asks the service as the signed-in user, beside the program. */
async function ask<T>({ page, server }: Phone, path: string): Promise<T> {
  // The token comes from the page's storage, so `openAs` must have run before.
  const token = await page.evaluate(() => localStorage.getItem('kivo_token'))
  const reply = await page.request.get(server.url + path, { headers: { Authorization: `Bearer ${token}` } })
  // The cast checks nothing: a reply of another shape comes through here and fails later, where
  // its fields are used.
  return ((await reply.json()) as { data: T }).data
}

/**
 * One shape for stores, messages and help documents. The tests read `name` from stores and `title`
 * from the other two.
 */
interface Named {
  list: Array<{ id: number; name: string; title: string }>
}

test('the day’s figures follow the chosen store, and hide from the customer’s eyes', async ({ phone }) => {
  await phone.openAs(OWNER)
  const salesOf = async (storeId: number) => {
    const path = `/tenant/dashboard/overview?dateRange=today&storeId=${storeId}`
    // Formats the first figure with the program's own function, so that it can be compared with
    // the text on the screen. Store 0 asks for all stores together.
    return formatMoneyText((await ask<{ list: Array<{ value: number }> }>(phone, path)).list[0]!.value)
  }
  const { list } = await ask<Named>(phone, '/tenant/settings/shop/store/list?status=1')
  const store = list[0]!
  const [all, own] = [await salesOf(0), await salesOf(store.id)]
  // If both totals were equal, the checks below could not tell whether the figures had followed
  // the store.
  expect(own).not.toBe(all)

  const figures = phone.top.locator('.figures')
  await expect(figures).toContainText(all)
  await phone.top.getByRole('button', { name: '全部门店' }).click()
  await phone.top.getByRole('menuitemradio', { name: store.name, exact: true }).click()
  await expect(figures).toContainText(own)

  await phone.top.getByRole('button', { name: '隐藏金额' }).click()
  await expect(figures).toContainText('****')
  await expect(figures).not.toContainText(own)

  await phone.page.reload()
  await expect(phone.top.getByRole('button', { name: store.name })).toBeVisible()
  // The chosen store outlasts a reload, the hiding of the amounts does not.
  await expect(figures).toContainText(own)

  // Without a reply the figures of one store must not stand under the name of another.
  phone.service.faults.add('/dashboard/overview', { status: 500 })
  await phone.top.getByRole('button', { name: store.name }).click()
  await phone.top.getByRole('menuitemradio', { name: '全部门店' }).click()
  await expect(figures).toContainText('--')
  await expect(figures).not.toContainText(own)
  // The 500 was used up by the request before, so this retry gets a real reply.
  await phone.top.getByRole('button', { name: '最新数据没有加载出来，点击重试' }).click()
  await expect(figures).toContainText(all)
})

test('the chosen store goes by its present name, and stays chosen when it has closed', async ({ phone }) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER)
  await top.getByRole('button', { name: '全部门店' }).click()
  await top.getByRole('menuitemradio', { name: '滨江店' }).click()
  await expect(top.getByRole('button', { name: '滨江店' })).toBeVisible()
  const store = service.books.stores.all().find(({ name }) => name === '滨江店')!
  // Renames the record in the service while the page still knows the old name. After the reload
  // the new one must show, so a name remembered by the page is not enough.
  store.name = '滨江旗舰店'
  await page.reload()
  await expect(top.getByRole('button', { name: '滨江旗舰店' })).toBeVisible()
  store.status = 0
  // Waiting starts before the reload, or the request could be over before anyone looks for it.
  const asked = page.waitForRequest(/dashboard\/overview/)
  await page.reload()
  expect((await asked).url()).toContain(`storeId=${store.id}`)
  await top.getByRole('button', { name: '滨江旗舰店' }).click()
  await expect(top.getByRole('menuitemradio', { name: '全部门店' })).toBeVisible()
  await expect(top.getByRole('menuitemradio', { name: '滨江旗舰店' })).toHaveCount(0)
  // The closed store is no longer offered, and no other entry may be ticked in its stead, not even
  // the one for all stores.
  await expect(top.getByRole('menuitemradio', { checked: true })).toHaveCount(0)
  await expect(top.getByRole('button', { name: '滨江旗舰店' })).toBeVisible()
})

test('stores that could not be loaded are asked for again where they are chosen', async ({ phone }) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER)
  // With `Infinity` the list fails until `clear` is called, so a repeated request by the program
  // can't hide the failure.
  service.faults.add('/shop/store/list', { status: 502 }, Infinity)
  await page.reload()
  await top.getByRole('button', { name: '全部门店' }).click()
  const retry = top.getByRole('button', { name: '门店加载失败，点击重试' })
  await expect(retry).toBeVisible()
  service.faults.clear()
  await retry.click()
  await top.getByRole('menuitemradio', { name: '滨江店' }).click()
  await expect(top.getByRole('button', { name: '滨江店' })).toBeVisible()
})

test('what home has still to ask holds up no page that is opened meanwhile', async ({ phone }) => {
  const { page, top, service } = phone
  // A first digit from 1 to 9 leaves out the label with 0 unread messages, so this button appears
  // after a real count has arrived.
  const messages = top.getByRole('button', { name: /^消息，[1-9]/ })
  await phone.openAs(OWNER)
  await expect(messages).toBeVisible()
  // `hold` keeps the reply back until the returned function is called, which leaves home waiting
  // for its stores while another page opens.
  const answer = service.faults.hold('/shop/store/list')
  await page.reload()
  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  await top.getByRole('button', { name: '商品查价' }).click()
  await phone.expectPage('pages/goods/price-query')
  // The stores arrive when home is no longer in front. What home would ask next must now wait
  // until the user is back there.
  answer()
  await expect(top.getByText('零散客户常购商品')).toBeVisible()
  expect(asked).not.toContain('/tenant/message/unread-count')
  await phone.back()
  await expect(messages).toBeVisible()
})

test('the guide shows once', async ({ phone }) => {
  await phone.openAs(OWNER)
  // Without this mark the next load takes the user for a new one and shows the guide.
  await phone.page.evaluate(() => localStorage.removeItem('kivo_home_guided'))
  await phone.page.reload()
  await phone.top.getByRole('button', { name: '知道了' }).click()
  await phone.page.reload()
  // The heading proves that home has been drawn. Counting dialogs before that would find none on
  // an empty page.
  await expect(phone.top.getByRole('heading', { name: '常用功能' })).toBeVisible()
  await expect(phone.top.getByRole('dialog')).toHaveCount(0)
})

test('the grid is arranged with a finger and stays so', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER)
  await top.getByRole('button', { name: '全部', exact: true }).click()
  await top.getByRole('button', { name: '编辑' }).click()
  // Leaves out the tile in the air, which would otherwise be counted along with the tiles of the
  // grid.
  const cells = top.locator('.edit-grid .cell:not(.lifted)')
  await expect(cells).toHaveText(['销售', '商品', '客户', '进货', '收付款', '对账', '库存查询', '日常收支'])

  await top.getByRole('button', { name: '添加盘点' }).click()
  await expect(phone.toast).toHaveText('首页应用最多 8 个')
  // Adding was tried further down the page. Touches are sent to places on the screen, so the grid
  // has to be back in view before its tiles are measured.
  await top.locator('.page-scroll').evaluate((area) => area.scrollTo(0, 0))

  const finger = await page.context().newCDPSession(page)
  // The browser's protocol wants the fingers still on the glass, so the list is empty at
  // `touchEnd`.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x = 0, y = 0) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] })
  const middle = async (index: number) => {
    const box = (await cells.nth(index).boundingBox())!
    return { x: box.x + box.width / 2, y: box.y + box.height / 3 }
  }
  // Both places are measured before the drag, since the tiles give way as soon as one moves over
  // them.
  const from = await middle(7)
  const to = await middle(1)
  await touch('touchStart', from.x, from.y)
  // The tile rises after a moment of holding. Moving before that would not be a drag of the tile.
  await expect(top.locator('.lifted')).toBeVisible()
  // Moves in three steps as a finger does. From x = 300 to x = 100 the touches fall at 240, 180
  // and 100.
  for (const part of [0.3, 0.6, 1]) {
    await touch('touchMove', from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part)
  }
  await touch('touchEnd')
  // The lift at the end of a drag must not remove a tile.
  const remove = top.getByRole('button', { name: '移除对账' })
  // Calls `click` on the element directly, so it comes right after the lift, without the checks
  // and delays of a real tap.
  await remove.evaluate((mark: HTMLElement) => mark.click())
  // The last tile now stands second and those between have moved on by one. There are still 8, so
  // the click above removed nothing.
  await expect(cells).toHaveText(['销售', '日常收支', '商品', '客户', '进货', '收付款', '对账', '库存查询'])
  // After the pause a tap on the same mark counts again.
  await page.waitForTimeout(500)
  await remove.click()
  await expect(cells).toHaveCount(7)
  await top.getByRole('button', { name: '添加盘点' }).click()
  await top.getByRole('button', { name: '完成' }).click()
  await expect(phone.toast).toHaveText('已保存')

  interface Functions {
    list: Array<{ name: string; enabled: boolean }>
  }
  const known = async () => {
    const { list } = await ask<Functions>(phone, '/tenant/dashboard/quick-functions/user')
    return list.filter((item) => item.enabled).map((item) => item.name)
  }
  // Polled, as the service may learn of the change after the message shows. It knows five of the
  // eight tiles, under its own names and in another order, so this list alone could not give the
  // arrangement checked below.
  await expect.poll(known).toEqual(['客户列表', '商品列表', '库存查询', '新增进货单', '盘点'])

  // The eight arranged tiles, followed by the one that leads to all functions.
  const arranged = ['销售', '日常收支', '商品', '客户', '进货', '收付款', '库存查询', '盘点', '全部']
  const tiles = top.locator('.functions .tiles button')
  await phone.back()
  await expect(tiles).toHaveText(arranged)
  await page.reload()
  await expect(tiles).toHaveText(arranged)

  await top.getByRole('button', { name: '盘点' }).click()
  await phone.expectPage('pages/inventory/stocktake')
  await phone.back()
  await top.getByRole('button', { name: '全部', exact: true }).click()
  // The visit to this one function has made it the sole tile of the first group.
  await expect(top.locator('.tiles').first().getByRole('button')).toHaveText(['盘点'])

  // The header's arrow leaves the arranging, the phone's own back the page; neither saves.
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByRole('button', { name: '移除盘点' }).click()
  await top.getByRole('button', { name: '返回' }).click()
  await top.getByRole('button', { name: '编辑' }).click()
  // Seven, not eight: the removal was not saved, but it is still there when the arranging is taken
  // up again on the same page. Leaving the page then drops it.
  await expect(cells).toHaveCount(7)
  await phone.back()
  await expect(tiles).toHaveText(arranged)
})

test('a message is read, then all of them', async ({ phone }) => {
  await phone.openAs(OWNER)
  const count = async () =>
    (await ask<{ unreadCount: number }>(phone, '/tenant/message/unread-count')).unreadCount
  const unreadCount = await count()
  // At least two are needed, or no unread message would be left to compare with after the first is
  // opened.
  expect(unreadCount).toBeGreaterThan(1)
  await phone.top.getByRole('button', { name: `消息，${unreadCount}条未读` }).click()
  const unread = phone.top.getByRole('button').filter({ has: phone.page.getByLabel('未读') })
  const before = await unread.first().textContent()
  await unread.first().click()
  // The locator is looked up anew, so once the first message has been read, `first()` is the next
  // unread one with another text.
  await expect(unread.first()).not.toHaveText(before!)
  expect(await count()).toBe(unreadCount - 1)

  await phone.top.getByRole('button', { name: '全部已读' }).click()
  await expect(phone.toast).toHaveText('已全部标记为已读')
  await expect(unread).toHaveCount(0)
  await phone.back()
  await expect(phone.top.getByRole('button', { name: '消息，0条未读' })).toBeVisible()
})

test('every tip shows, also those of one kind', async ({ phone }) => {
  const { page, top } = phone
  // Both tips have the same `key` and differ in nothing but the title, so a list that tells them
  // apart by `key` alone would fail here.
  const tips = ['临期三天', '临期一周'].map((title) => ({
    key: 'goods',
    level: 'warning',
    title,
    count: 2,
    desc: '',
  }))
  await page.route('**/message/business-tips', (route) =>
    route.fulfill({ json: { code: 0, message: '', data: { list: tips } } }),
  )
  await phone.openAs(OWNER, 'pages/mine/message')
  for (const { title } of tips) await expect(top.getByText(title)).toBeVisible()
  // Alone on their own tab.
  await top.getByRole('tab', { name: '业务' }).click()
  for (const { title } of tips) await expect(top.getByText(title)).toBeVisible()
  await expect(top.getByText('没有更多了')).toHaveCount(0)
})

test('a change of type drops what was on its way, and every page arrives once', async ({ phone }) => {
  const { top, service } = phone
  const rows = top.locator('.row-card b')
  const titles = ({ list }: Named) => list.map((message) => message.title)
  await phone.openAs(OWNER)
  const all = await ask<Named>(phone, '/tenant/message/list?page=1')
  const system = await ask<Named>(phone, '/tenant/message/list?type=system')
  // The program shows 16 rows at a time, so more than 16 are needed for a second page to exist.
  expect(all.list.length).toBeGreaterThan(16)
  // Keeps the first list back for 400 ms, long enough for the type to be changed while it is on
  // its way.
  service.faults.add('/message/list', { delay: 400 })
  await top.getByRole('button', { name: /^消息/ }).click()
  await top.getByRole('tab', { name: '系统' }).click()
  // Given an array, `toHaveText` checks number and order too, so late rows of the other type would
  // fail it even if they were added at the end.
  await expect(rows).toHaveText(titles(system).slice(0, 16))

  // The second page fails once: the next scroll asks for it again, not for the third.
  await top.getByRole('tab', { name: '全部' }).click()
  await expect(rows).toHaveText(titles(all).slice(0, 16))
  // Added after the first 16 rows have come, so that it strikes the request for the next page.
  service.faults.add('/message/list', { status: 500 })
  const scrollDown = () => top.locator('.page-scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
  await scrollDown()
  await top.getByRole('button', { name: '加载失败，点击重试' }).click()
  // One scroll may bring one page, so scrolling is repeated until all rows are there. The short
  // limit of 300 ms leads quickly to the next attempt. A page left out or loaded twice would never
  // match.
  await expect(async () => {
    await scrollDown()
    await expect(rows).toHaveText(titles(all), { timeout: 300 })
  }).toPass()
})

test('help: search, open, come back', async ({ phone }) => {
  // Two failures for any two requests below this path. One press of the button must then bring
  // back all that the page needs.
  phone.service.faults.add(/\/site\/doc\//, { status: 502 }, 2)
  await phone.openAs(OWNER, 'pages/mine/help')
  await phone.top.getByRole('button', { name: '重新加载' }).click()
  // The categories are back, too.
  await expect(phone.top.getByRole('tab').nth(1)).toBeVisible()
  const { list } = await ask<Named>(phone, '/site/doc/list?categoryId=0')
  // Taken from a title that exists, so the search has something to find.
  const keyword = list.at(-1)!.title.slice(0, 3)
  // The keyword may hold Chinese characters or signs with a meaning in an address, so it is
  // encoded.
  const found = await ask<Named>(phone, `/site/doc/search?keyword=${encodeURIComponent(keyword)}`)
  const { top } = phone
  const titles = top.locator('.document b')
  await expect(titles).toHaveText(list.map((item) => item.title))
  await top.getByPlaceholder('搜索帮助文档').fill(keyword)
  await phone.page.keyboard.press('Enter')
  await expect(titles).toHaveText(found.list.map((item) => item.title))

  await titles.first().click()
  await phone.expectPage('pages/mine/help-detail')
  await expect(top.locator('article h1')).toHaveText(found.list[0]!.title)
  await expect(top.locator('.rich-text')).not.toBeEmpty()
  await phone.back()
  await expect(titles).toHaveText(list.map((item) => item.title))
  await expect(top.getByPlaceholder('搜索帮助文档')).toHaveValue(keyword)
})
