/*
 * Works the tools around the goods list through a browser: printing labels, changing many goods at
 * once, warning levels, shared price lists and price lookups. A test sets up `service.books`,
 * opens a page, taps what can be seen, and compares the page or the books with what it expects.
 * `service.faults` makes a request slow, failing or unanswered, so a fault is added before the
 * step that sends its request. The page in front is reached through `top`; the wait for a request
 * or reply is begun before the step that causes it.
 */
import { expect, OWNER, test, type Phone } from './fixtures'

/**
 * A locator is looked up anew at each use, so after a search the same call finds the rows that are
 * there by then.
 */
const rows = ({ top }: Phone) => top.getByRole('checkbox')

test('each goods gets the labels of all its ticked rows; going back finds them ticked', async ({ phone }) => {
  const { top, toast } = phone
  await phone.openAs(OWNER, 'pages/goods/goods-print-select')
  await top.getByRole('button', { name: /^打印/ }).click()
  await expect(toast).toHaveText('请先勾选商品')
  await top.getByRole('searchbox').fill('纯棉圆领T恤')
  // Waits for the search to take effect. Without it the two taps could tick rows of the list that
  // is about to be replaced.
  await expect(rows(phone).first()).toContainText('T恤')
  await rows(phone).nth(0).click()
  await rows(phone).nth(1).click()
  await top.getByRole('button', { name: '2 张' }).click()
  await top.getByRole('dialog', { name: '标签数量' }).getByRole('textbox').fill('3')
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: /^打印/ }).click()
  await phone.expectPage('pages/goods/goods-print')
  const address = await top.locator('iframe').getAttribute('src')
  // Two ticked rows at 3 labels each come to 2 × 3 = 6 for the one goods. The closing ampersand
  // keeps 60 from passing for 6.
  expect(address).toContain('&docCopies=6&')
  await expect(top.getByText('无法指定规格')).toBeVisible()
  await phone.back()
  await expect(top.getByRole('checkbox', { checked: true })).toHaveCount(2)
  // Without variants there is nothing to mix up.
  await top.getByRole('searchbox').fill('经典可乐')
  // A single hit shows that the second search has arrived, so `first()` can't tick a shirt.
  await expect(rows(phone)).toHaveCount(1)
  await rows(phone).first().click()
  await top.getByRole('button', { name: /^打印/ }).click()
  await phone.expectPage('pages/goods/goods-print')
  await expect(top.getByText('无法指定规格')).toBeHidden()
})

test('many goods are disabled at once, and the list below shows it', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/goods/list')
  await top.getByRole('button', { name: '批量' }).click()
  await top.getByRole('button', { name: '批量启用/停用' }).click()
  await phone.expectPage('pages/goods/goods-batch-select')
  await rows(phone).nth(0).click()
  await rows(phone).nth(1).click()
  // Some goods may be disabled from the start, so the test checks the growth by 2 and not a fixed
  // number.
  const before = service.books.goods.all().filter(({ status }) => !status).length
  // The slow reply keeps the first request under way while the second tap of the double tap lands.
  service.faults.add('/batchStatus', { delay: 300 })
  await top.getByRole('button', { name: /^停用/ }).dblclick()
  await expect(toast).toHaveText('已停用 2 个商品')
  await phone.expectPage('pages/goods/list')
  expect(service.books.goods.all().filter(({ status }) => !status)).toHaveLength(before + 2)
})

test('who goes on while many goods are disabled is not pulled back, and hears of it when the reply got lost', async ({
  phone,
}) => {
  const { top, notice, service } = phone
  await phone.openAs(OWNER, 'pages/goods/list')
  await phone.openWith('pages/goods/goods-batch-select?mode=status')
  await rows(phone).nth(0).click()
  const before = service.books.goods.all().filter(({ status }) => !status).length
  // The service makes the change but its reply never arrives, and by then the user has left the
  // page. The notice must therefore come from finding out what became of the request, not from the
  // reply.
  service.faults.add('/batchStatus', { delay: 500, loseReply: true })
  await top.getByRole('button', { name: /^停用/ }).click()
  await phone.back()
  await phone.expectPage('pages/index/index')
  await expect(notice).toContainText('商品「1 个商品」已停用')
  // Looked at again after the notice, because the late outcome is what could pull the user to
  // another page.
  await phone.expectPage('pages/index/index')
  expect(service.books.goods.all().filter(({ status }) => !status)).toHaveLength(before + 1)
})

test('warning levels are set only over those that have arrived', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/goods/list')
  await phone.openWith('pages/goods/goods-batch-select?mode=warning')
  await rows(phone).first().click()
  // Hits the first loading of the levels only; the tap on 重新加载 gets through.
  service.faults.add('/batchWarningData', { status: 502 })
  await top.getByRole('button', { name: /设置预警/ }).click()
  await phone.expectPage('pages/goods/goods-batch-warning')
  await expect(top).toContainText('加载失败')
  // While the stored levels are unknown there is nothing to save with, so an empty form can't
  // replace them.
  await expect(top.getByRole('button', { name: '保存' })).toHaveCount(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByRole('switch').click()
  await top.getByLabel('安全库存').fill('24')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('已设置 1 个商品预警')
  await phone.expectPage('pages/goods/list')
})

test('a warehouse that nobody touched keeps the levels in which the goods differ', async ({ phone }) => {
  const { top, service } = phone
  const [first, second] = service.books.warehouses.all()
  const goods = service.books.goods.all().slice(0, 2)
  // The two goods differ in `minStock`, 10 and 11, and agree in `safetyStock`, 30. So the page has
  // one level it can show for both and one that it can't.
  const levels = goods.map((_, at) => ({
    ...{ warehouseId: first!.id, stock: 0, cost: 0, batches: [], sns: [] },
    ...{ minStock: 10 + at, safetyStock: 30, maxStock: 0 },
  }))
  // All variants of a goods share one row object, so whatever the save does to it shows in
  // `levels`. The second warehouse gets no row here.
  goods.forEach(({ skus }, at) => skus.forEach((sku) => (sku.stockRows = [levels[at]!])))
  await phone.openAs(OWNER)
  const ids = JSON.stringify(goods.map(({ id }) => id))
  // The page takes the chosen goods from local storage, not from its address, so they are stored
  // before it opens. `openAs` comes earlier still, because local storage belongs to the site that
  // is open.
  await phone.page.evaluate((stored) => localStorage.setItem('goodsBatchWarningIds', stored), ids)
  await phone.openWith('pages/goods/goods-batch-warning')
  await expect(top.getByLabel(`${first!.name}安全库存`)).toHaveValue('30')
  await top.getByLabel(`${second!.name}最高库存`).fill('90')
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/goods/list')
  // One common value sent for the first warehouse would have made these two equal.
  expect(levels.map(({ minStock }) => minStock)).toEqual([10, 11])
  // Index 1 didn't exist before: the save added this row behind that of the first warehouse.
  expect(goods[1]!.skus[0]!.stockRows[1]).toMatchObject({ warehouseId: second!.id, maxStock: 90 })
})

test('a warehouse can lose its last level, and what nobody touched is not saved', async ({ phone }) => {
  const { top, toast, service } = phone
  const [warehouse] = service.books.warehouses.all()
  const [goods] = service.books.goods.all()
  const level = { warehouseId: warehouse!.id, stock: 0, cost: 0, batches: [], sns: [] }
  // The safety stock is the only level that isn't 0, so clearing it leaves the warehouse without
  // any. The object is kept to read the result from it at the end.
  const stored = { ...level, minStock: 0, safetyStock: 30, maxStock: 0 }
  goods!.skus.forEach((sku) => (sku.stockRows = [stored]))
  await phone.openAs(OWNER)
  const ids = JSON.stringify([goods!.id])
  await phone.page.evaluate((text) => localStorage.setItem('goodsBatchWarningIds', text), ids)
  await phone.openWith('pages/goods/goods-batch-warning')
  const box = top.getByLabel(`${warehouse!.name}安全库存`)
  const save = top.getByRole('button', { name: '保存' })
  // Entering and leaving a box is no change, even though its content gets marked; the save has to
  // answer that nothing was modified.
  await box.click()
  await expect(box).toHaveValue('30')
  await save.click()
  await expect(toast).toHaveText('没有修改')
  await box.click()
  // What is tapped is marked, a moment later: one key deletes or replaces it.
  await expect.poll(() => box.evaluate(() => String(getSelection()))).toBe('30')
  await box.press('Backspace')
  // The emptied box turns into 不限 when it is left, and what is stored for that is 0.
  await box.blur()
  await expect(box).toHaveValue('不限')
  await save.click()
  await phone.expectPage('pages/goods/list')
  expect(stored.safetyStock).toBe(0)
})

test('a price list is never sent with a code that was made for other prices', async ({ phone }) => {
  const { top, toast, page, service } = phone
  // Has to come before `openAs`, since an init script runs only in pages that load after it. It
  // puts a `phoneShell` in place whose `shareCard` keeps each card in a global list, where the
  // test can count and read them.
  await page.addInitScript(() => {
    const cards: unknown[] = []
    const shareCard = (card: unknown) => Promise.resolve(cards.push(card))
    Object.assign(globalThis, { cards, phoneShell: { shareCard } })
  })
  await phone.openAs(OWNER, 'pages/goods/goods-select')
  await rows(phone).nth(0).click()
  await rows(phone).nth(2).click()
  await top.getByRole('button', { name: /^分享商品/ }).click()
  await phone.expectPage('pages/goods/goods-share')
  const send = top.getByRole('button', { name: '发送给微信好友' })
  await send.click()
  await expect(toast).toHaveText('请先选择客户')
  await top.getByText('请选择客户').click()
  await phone.expectPage('pages/common/party-select')
  await top.getByText('赵先生').click()
  await phone.expectPage('pages/goods/goods-share')
  await expect(top.getByText('批发价')).toBeVisible()

  // The prices of the level before never stand under another.
  const prices = top.locator('.stage li b')
  // One price for each of the two ticked goods.
  await expect(prices).toHaveCount(2)
  service.faults.add('/share/pricing', { status: 502 })
  await top.getByRole('button', { name: /价格等级/ }).click()
  await page.getByRole('option', { name: '零售价' }).click()
  await expect(top.getByText('报价加载失败，重新加载')).toBeVisible()
  await expect(prices).toHaveCount(0)
  await top.getByText('报价加载失败，重新加载').click()
  await expect(prices).toHaveCount(2)

  // Whoever comes back to them sees what somebody else has changed meanwhile.
  const name = await top.locator('.stage li p').first().innerText()
  const shared = service.books.goods.all().find((goods) => goods.name === name)!
  // Each level of each variant gets the same number, so ¥77.70 must appear whichever level the
  // page uses.
  for (const { tierPrices } of shared.skus.flatMap((sku) => sku.prices))
    for (const level of Object.keys(tierPrices)) tierPrices[level] = 77.7
  await top.getByText('赵先生').click()
  await phone.expectPage('pages/common/party-select')
  // Going back without choosing anybody is enough: the prices are fetched again on return.
  await phone.back()
  await expect(prices.first()).toHaveText('¥77.70')

  // Slow enough that the tap on send falls while the code for the switched-off prices is still
  // being made.
  service.faults.add('/share/code/create', { delay: 600 })
  await top.getByRole('switch', { name: '显示价格' }).click()
  await send.click()
  await expect.poll(() => page.evaluate(() => (globalThis as { cards?: unknown[] }).cards!.length)).toBe(1)
  const path = await page.evaluate(
    () => (globalThis as unknown as { cards: [{ path: string }] }).cards[0].path,
  )
  // The path on the card ends in the secret of its share, which leads to the record that the
  // customer would open.
  const share = service.books.goodsShares.all().find(({ secret }) => path.endsWith(secret))
  // `showPrice` 0 shows that the card waited for the code made after the switch, and didn't take
  // one made with prices.
  expect(share).toMatchObject({ showPrice: 0, customerName: '赵先生' })

  // Whoever leaves while the next is being made sends none, and finds no mask on the page below.
  service.faults.add('/share/code/create', { delay: 2500 })
  await top.getByRole('switch', { name: '显示价格' }).click()
  await send.click()
  await expect(page.getByText('生成分享…')).toBeVisible()
  const made = page.waitForResponse(/code\/create/)
  await phone.back()
  await phone.expectPage('pages/goods/goods-select')
  // The limit of 1500 ms is shorter than the 2500 ms for which the code is held, so the mask must
  // go because the page was left, not because the reply came.
  await expect(page.getByText('生成分享…')).toBeHidden({ timeout: 1500 })
  await made
  // The reply is in. This moment lets a card that should not go out still turn up before the
  // count.
  await page.waitForTimeout(200)
  expect(await page.evaluate(() => (globalThis as { cards?: unknown[] }).cards!.length)).toBe(1)

  // Addresses are given to `openWith` without a slash in front, so the first character of the path
  // is cut off.
  await phone.openWith(path.slice(1))
  await expect(top.locator('.cards li')).toHaveCount(2)
  await expect(top).not.toContainText('¥')

  // Without a code nothing goes out.
  await phone.openWith('pages/goods/goods-share')
  await top.getByText('请选择客户').click()
  await phone.expectPage('pages/common/party-select')
  // Nine refusals, so that the tap on send meets one too, even if choosing the customer has
  // already used some up.
  service.faults.add('/share/code/create', { refuse: '系统繁忙' }, 9)
  await top.getByText('赵先生').click()
  await phone.expectPage('pages/goods/goods-share')
  await send.click()
  await expect(toast).toHaveText('分享码生成失败，没有发送，请重试')
})

test('a shared list stands where it was after one goods, and what has no price says so', async ({
  phone,
}) => {
  const { top, service } = phone
  const { books } = service
  const shared = books.goods.all().filter(({ status }) => status === 1)
  const last = shared.at(-1)!
  // Without any tier price the goods has to read `--`, in the list and in its details, and not a
  // price of 0.
  for (const price of last.skus.flatMap(({ prices }) => prices)) price.tierPrices = {}
  // The share is written straight into the books; its secret `abc` is what the address below
  // carries as `c`.
  books.goodsShares.put({
    ...{ id: books.nextId(), secret: 'abc', expireAt: 0, goodsIds: shared.map(({ id }) => id) },
    ...{ levelId: 0, levelName: '', showPrice: 1, from: '', customerId: 0, customerName: '' },
  })
  await phone.open('pages/goods/goods-share-view?c=abc')
  const card = top.locator('.cards li').last()
  await expect(card.locator('.price')).toHaveText('--')
  await card.scrollIntoViewIfNeeded()
  const place = () => top.locator('.page-scroll').evaluate(({ scrollTop }) => scrollTop)
  const before = await place()
  // Far enough down that a list which came back at its top, or near it, would be noticed.
  expect(before).toBeGreaterThan(800)
  await card.click()
  await expect(top.locator('.line')).toHaveText('--')
  // The details begin at their top and don't take over the position of the list.
  expect(await place()).toBe(0)
  await phone.back()
  await expect(card).toBeInViewport()
  expect(await place()).toBe(before)
})

test('a clerk reads what the customer paid last, also when that had to be asked twice', async ({ phone }) => {
  const { top, service } = phone
  // Uses up the first five requests for last prices, so the prices below can only come from asking
  // again.
  service.faults.add('/price-summary', { status: 502 }, 5)
  await phone.openAs(OWNER, 'pages/goods/price-query')
  await expect(top.getByRole('heading', { name: '零散客户常购商品' })).toBeVisible()
  await expect(top.locator('.prices li').nth(6)).toContainText('上次结算价')
  // The label isn't simply printed on each row: this one has to do without it.
  await expect(top.locator('.prices li').first()).not.toContainText('上次结算价')
  await top.getByRole('searchbox').fill('酿造酱油')
  await expect(top.locator('.prices li')).toHaveCount(1)
  await expect(top.locator('.prices li')).toContainText('上次结算价')
  await top.locator('.prices button').click()
  await phone.expectPage('pages/goods/price-detail')
  await expect(top.locator('.price')).toContainText('上次结算价')
  // The start of the record number tells the two lists apart: XS before the tab is changed, JH
  // after it.
  await expect(top.locator('.record').first()).toContainText('XS')
  await top.getByText('进货记录').click()
  await expect(top.locator('.record').first()).toContainText('JH')

  // What is known already isn't given up for the price of a level.
  service.faults.add('/price-summary', { status: 502 })
  await top.locator('.foot-bar button').click()
  await phone.expectPage('pages/common/party-select')
  const failed = phone.page.waitForResponse(/price-summary/)
  await phone.back()
  await failed
  // Gives the page time to act on the failure. Checked at once, the old price would still stand
  // there whatever the page does next.
  await phone.page.waitForTimeout(100)
  await expect(top.locator('.price')).toContainText('上次结算价')
})

test('what failed to load below the prices can be asked for again: nothing lies over the button', async ({
  phone,
}) => {
  const { top, service } = phone
  await phone.openAs(OWNER, 'pages/goods/price-query')
  const rows = top.locator('.prices li')
  await expect(rows.first()).toBeVisible()
  const held = await rows.count()
  // Added once the first rows are there, so it is the next page of the list that fails.
  service.faults.add('/goods/sku/page', { status: 502 })
  await rows.last().scrollIntoViewIfNeeded()
  // The tap is itself the check: Playwright waits until the button would receive it, and fails if
  // something else lies on top.
  await top.getByRole('button', { name: '加载失败，点击重试' }).click()
  // `nth` counts from 0, so with 20 rows held `nth(20)` is the 21st, the first of the new page. It
  // may lie below the screen, hence attached and not visible.
  await expect(rows.nth(held)).toBeAttached()
})

test('a search does not wait for the last prices of the goods before', async ({ phone }) => {
  const { top, service } = phone
  // Each lookup takes 2 s, so five in turn take 5 × 2 = 10 s. The limit of 6 s on the search
  // result lies below that.
  service.faults.add('/price-summary', { delay: 2000 }, 40)
  const asked = phone.page.waitForRequest(/price-summary/)
  await phone.openAs(OWNER, 'pages/goods/price-query')
  await asked
  await top.getByRole('searchbox').fill('酿造酱油')
  // Behind the five that were asked for together it would take ten seconds.
  await expect(top.locator('.prices li')).toHaveCount(1, { timeout: 6000 })
})

test('after a search the customer’s own goods are asked for again', async ({ phone }) => {
  const { page, top } = phone
  await phone.openAs(OWNER, 'pages/goods/price-query')
  // The customer is new and has bought nothing, so the heading is the one for all goods and not
  // for those bought often.
  await phone.sendElsewhere('/tenant/customer/customer/mgr/add', { name: '转角咖啡' })
  const { id } = phone.service.books.customers.all().at(-1)!
  await top.locator('.foot-bar button').first().click()
  await top.getByText('转角咖啡').click()
  await expect(top.getByRole('heading', { name: '全部商品' })).toBeVisible()
  await top.getByRole('searchbox').fill('酿造酱油')
  await expect(top.locator('.prices li')).toHaveCount(1)
  // Listens before the box is emptied, and only for the first page of this customer, so requests
  // for others don't count.
  const own = page.waitForRequest((request) => request.url().includes(`customerId=${id}&page=1`))
  await top.getByRole('searchbox').fill('')
  await own
  await expect(top.getByRole('heading', { name: '全部商品' })).toBeVisible()
})
