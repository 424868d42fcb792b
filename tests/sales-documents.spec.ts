/*
 * Tests the sales lists as a user works them: filters, tabs, searches, batch actions and the
 * choice of orders to print. Several tests prepare the service's books or its faults first, then
 * open a page and act on it. What a filter does is checked in two ways, by the rows in sight and
 * by the query parameters of the list requests. Those requests are gathered while the page runs,
 * so the watching has to begin before the page is opened.
 */
import { expect, OWNER, test, type Phone } from './fixtures'
import { swipe } from './touch'

/** The lists that were asked for, as the service got them. */
function watchLists({ page }: Phone, path: string) {
  // The caller gets this same array and the listener goes on filling it, so at(-1) is the latest
  // request at the time of asking. It is empty until the first one.
  const asked: URLSearchParams[] = []
  page.on('request', (request) => {
    const url = new URL(request.url())
    if (url.pathname.endsWith(path)) asked.push(url.searchParams)
  })
  return asked
}

test.describe('the list of sales documents', () => {
  test('filters hold from the next reading on, and go with the tab that has them', async ({ phone }) => {
    const { top, page } = phone
    const orders = watchLists(phone, '/sale-order/list')
    const returns = watchLists(phone, '/sale-return/list')
    await phone.openAs(OWNER, 'pages/sales/sale-order')
    await expect(top.locator('.document').first()).toBeVisible()

    await top.getByRole('button', { name: '筛选' }).click()
    const sheet = top.getByRole('dialog')
    await sheet.getByRole('button', { name: '未收款' }).click()
    await sheet.getByRole('button', { name: '未开票' }).click()
    await sheet.getByRole('button', { name: /^客户/ }).click()
    await phone.expectPage('pages/common/party-select')
    await top.getByRole('searchbox').fill('阳光')
    await top.getByRole('button', { name: /阳光超市/ }).click()
    await phone.expectPage('pages/sales/sale-order')
    await expect(sheet.getByRole('button', { name: /^客户/ })).toContainText('阳光超市')
    await sheet.getByRole('button', { name: '关闭' }).click()
    await expect(sheet).toBeHidden()
    // Closed without confirming: the rows in sight and the pages after them still answer the old question.
    expect(orders.every((query) => !query.has('payStatus'))).toBe(true)

    // The search causes a new reading, and that is the first to carry what was chosen in the
    // closed sheet.
    await top.getByRole('searchbox').fill('阳光')
    await expect.poll(() => orders.at(-1)?.get('keyword')).toBe('阳光')
    const query = orders.at(-1)!
    expect(query.get('payStatus')).toBe('0')
    expect(query.get('invoiceStatus')).toBe('0')
    expect(Number(query.get('customerId'))).toBeGreaterThan(0)

    // A finger moves to the next tab; what this one alone has is dropped, the search goes along.
    await swipe(page, { x: 330, y: 600 }, { x: 60, y: 610 })
    await expect(top.getByRole('tab', { name: '预订' })).toHaveAttribute('aria-selected', 'true')
    // The rows of the middle tab have to be there before the second swipe, which goes on to the
    // returns.
    await expect(top.locator('.document').first()).toBeVisible()
    await swipe(page, { x: 330, y: 600 }, { x: 60, y: 610 })
    await expect.poll(() => returns.at(-1)?.get('keyword')).toBe('阳光')
    expect(returns.at(-1)!.has('customerId')).toBe(false)
  })

  test('today is another day after midnight', async ({ phone }) => {
    const { top, page } = phone
    const orders = watchLists(phone, '/sale-order/list')
    // The clock is set before the page opens, one minute before midnight, so the page never sees
    // the real time.
    await page.clock.install({ time: new Date('2026-12-23T23:59:00+08:00') })
    await phone.openAs(OWNER, 'pages/sales/sale-order')
    await top.getByRole('button', { name: '筛选' }).click()
    await top.getByRole('button', { name: '今日' }).click()
    await top.getByRole('button', { name: '确定' }).click()
    // The lists take dates as seconds at the start of the day in the +08:00 zone. Query parameters
    // are text, hence the string.
    const day = (text: string) => String(Date.parse(`${text}T00:00:00+08:00`) / 1000)
    await expect.poll(() => orders.at(-1)?.get('endDate')).toBe(day('2026-12-23'))
    await page.clock.setSystemTime(new Date('2026-12-24T00:01:00+08:00'))
    await top.getByRole('searchbox').fill('XS')
    await expect.poll(() => orders.at(-1)?.get('keyword')).toBe('XS')
    // The filter wasn't touched again, yet both ends have moved to the new day. So 今日 has to be
    // kept as a choice and worked out at each reading; dates fixed on confirming would still be
    // yesterday's.
    expect([orders.at(-1)!.get('startDate'), orders.at(-1)!.get('endDate')]).toEqual(
      Array(2).fill(day('2026-12-24')),
    )
  })

  test('a list that finds nothing says when it looked at the last month alone', async ({ phone }) => {
    const { top, service } = phone
    await phone.openAs(OWNER, 'pages/sales/sale-order')
    await top.getByRole('searchbox').fill('查无此单')
    await expect(top).toContainText('最近一个月没有符合条件的单据')
    await top.getByRole('button', { name: '筛选' }).click()
    await top.getByRole('button', { name: '今日' }).click()
    // Keeps the reply back until answer() is called, so that the state between question and answer
    // can be looked at.
    const answer = service.faults.hold('/sale-order/list')
    await top.getByRole('button', { name: '确定' }).click()
    await expect(top.getByText(/^共 \d+ 单$/)).toBeHidden()
    // What is chosen now hasn't been looked for yet.
    await expect(top).toContainText('最近一个月没有符合条件的单据')
    answer()
    // Needs the exact match: the message about the last month ends in the same words and would
    // pass otherwise.
    await expect(top.getByText('没有符合条件的单据', { exact: true })).toBeVisible()
  })

  test('orders are invoiced together, once, though the reply was lost', async ({ phone }) => {
    const { top } = phone
    await phone.openAs(OWNER, 'pages/sales/sale-order')
    await top.getByRole('button', { name: '批量' }).click()
    await top.getByRole('menuitem', { name: '改为已开票' }).click()
    // The label is matched by its beginning, because the number of chosen orders may follow it, as
    // in the press further down.
    await top.getByRole('button', { name: /^改为已开票/ }).click()
    await expect(phone.toast).toContainText('请先选择订单')
    await top.locator('.document').nth(0).click()
    await top.locator('.document').nth(1).click()
    // The reply to the batch request gets lost, and the user must still be told of success. The
    // fault has to be set before the confirmation sends the request.
    phone.service.faults.add('/batch-invoice', { loseReply: true })
    await top.getByRole('button', { name: /^改为已开票\s*2/ }).click()
    await expect(phone.page.getByText('确定将选中的 2 个订单改为已开票？')).toBeVisible()
    await phone.page.getByRole('button', { name: '确定' }).click()
    await expect(phone.toast).toContainText('批量改票成功')
    await expect(top.getByRole('button', { name: '开单' })).toBeVisible()
  })

  test('returns are voided together and leave the list; who looks for them finds that nothing was refunded', async ({
    phone,
  }) => {
    const { top } = phone
    await phone.openAs(OWNER, 'pages/sales/sale-order')
    await top.getByRole('tab', { name: '退货' }).click()
    // The number is read while the row is still there, since voiding takes it out of the list.
    const first = await top.locator('.document small').first().innerText()
    await top.getByRole('button', { name: '批量' }).click()
    await top.getByRole('menuitem', { name: '批量作废' }).click()
    await top.locator('.document').first().click()
    await top.getByRole('button', { name: /^批量作废/ }).click()
    await phone.page.getByRole('button', { name: '确定' }).click()
    await expect(phone.toast).toContainText('已批量作废')
    // A locator is looked up anew at each use, so this one serves both for the row being gone and
    // for its return.
    const row = top.locator('.document', { hasText: first })
    await expect(row).toHaveCount(0)
    await top.getByRole('button', { name: '筛选' }).click()
    await top.getByRole('switch', { name: '隐藏作废单据' }).click()
    await top.getByRole('button', { name: '确定' }).click()
    // A list of texts must match in number and order: exactly these two marks, so a voided return
    // doesn't pass for a refunded one.
    await expect(row.locator('.state-mark')).toHaveText(['已作废', '未退款'])
  })

  test('a quote for a supplier is found by him', async ({ phone }) => {
    const { top, service } = phone
    const { id, name } = service.books.suppliers.all()[1]!
    // The books are changed before the page is opened, so the first reading already knows the
    // supplier as the quote's party.
    service.books.trades.all().find(({ kind }) => kind === 'saleQuote')!.party = { kind: 'supplier', id }
    await phone.openAs(OWNER, 'pages/sales/sale-quote')
    await top.getByRole('button', { name: '筛选' }).click()
    const sheet = top.getByRole('dialog')
    await sheet.getByRole('button', { name: /^客户/ }).click()
    await phone.expectPage('pages/common/party-select')
    await top.getByRole('searchbox').fill(name)
    await top.getByRole('button', { name }).click()
    await sheet.getByRole('button', { name: '确定' }).click()
    // One pattern in the list means exactly one row, so quotes of other parties must be gone.
    await expect(top.locator('.document')).toHaveText([new RegExp(name)])
  })

  test('void preorders stay hidden, whatever state is asked for, until the switch shows them', async ({
    phone,
  }) => {
    const { top, service } = phone
    // Voided in the books, so that there is at least one void preorder for the switch to show.
    service.books.trades.all().findLast(({ kind }) => kind === 'salePreorder')!.isVoid = true
    await phone.openAs(OWNER, 'pages/sales/sale-order')
    await top.getByRole('tab', { name: '预订' }).click()
    await top.getByRole('button', { name: '筛选' }).click()
    const sheet = top.getByRole('dialog')
    await sheet.getByRole('button', { name: '已作废' }).click()
    await sheet.getByRole('button', { name: '确定' }).click()
    // Asking for void documents while they are hidden gives an empty list; the switch wins over
    // the state.
    await expect(top).toContainText('没有符合条件的单据')
    await top.getByRole('button', { name: '筛选' }).click()
    await sheet.getByText('隐藏作废单据').click()
    await sheet.getByRole('button', { name: '确定' }).click()
    await expect(top.locator('.document').first()).toContainText('已作废')
  })
})

test('orders chosen over several searches are printed with their copies', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/sales/sale-order-print-select')
  await top.getByRole('button', { name: /^打印/ }).click()
  await expect(phone.toast).toContainText('请先选择单据')
  await top.locator('.pick').first().click()
  await top.getByRole('button', { name: '增加' }).click()
  // A row other than the first, taken by its number so that the search can find it alone.
  const number = await top.locator('.pick small').nth(3).innerText()
  await top.getByRole('searchbox').fill(number)
  await expect(top.locator('.pick')).toHaveCount(1)
  await top.locator('.pick').click()
  // The first order is no longer among the rows found but stays chosen.
  await expect(top.getByText('已选 2 单')).toBeVisible()
  // Copies are counted for each order: two of the first and one of the second make 3. A common
  // count of two would give 4.
  await top.getByRole('button', { name: /^打印\s*3 份/ }).click()
  await phone.expectPage('pages/sales/sale-order-print')
})
