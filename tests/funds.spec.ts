/*
 * Drives the money pages in a browser and checks them against each other and against the records
 * in `service.books`. Sums read from a screen pass through `readSum` and are whole cents, and
 * `readFigures` has to give the same unit; records and request bodies hold amounts with decimals,
 * such as 1050.5. Tests provoke delays, failures and lost replies through `service.faults`, which
 * has to be set before the tap or navigation that sends the call. Checks on a locator wait and
 * retry, while a plain `expect` on a value looks once, so the latter needs a wait before it
 * wherever a page is still loading.
 */
import type { Locator } from '@playwright/test'
import { findCustomer, readFigures } from './figures'
import { CLERK, expect, OWNER, test, type Phone } from './fixtures'

/** "¥1,250.00" as cents. */
const readCents = (text: string | null) => Math.round(Number((text ?? '').replaceAll(/[^\d.-]/g, '')) * 100)

/** A sum that is shown, once it has arrived. */
async function readSum(place: Locator): Promise<number> {
  // A sum that has not come holds no digit. Without this wait, an empty text would be read as 0
  // and pass for a real sum, while "¥--" would give NaN.
  await expect(place).toHaveText(/\d/)
  // The rounding in `readCents` matters because callers compare exactly: 0.29 * 100 is
  // 28.999999999999996 in floating point, and becomes 29.
  return readCents(await place.textContent())
}

/** What the screens say: the customer's statement, all accounts together, and money in less money out this month. */
async function readScreens(phone: Phone, customerId: number) {
  // The pages are visited one after another on the same phone, which is left on the flow of money.
  // A caller must open its own page again afterwards.
  const { top } = phone
  await phone.openWith(`pages/funds/reconcile-customer-detail?id=${customerId}`)
  const statement = await readSum(top.locator('.total'))
  await phone.open('pages/funds/account-overview')
  // `readCents` joins all digits it finds, so a locator given to `readSum` has to cover a single
  // sum. Two amounts in one text would run together into a wrong number or NaN.
  const balance = await readSum(top.locator('.total p'))
  await phone.open('pages/funds/flow')
  const sums = top.locator('.totals p')
  // The first sum is money in, the last is money out. With 100.00 in and 30.00 out, flow is 10000
  // - 3000 = 7000, and it goes below zero when more was spent.
  return { statement, balance, flow: (await readSum(sums.first())) - (await readSum(sums.last())) }
}

// One receipt is created, changed and voided. After each of these steps `expectMoved` compares the
// three screens and the service's own figure with the state before the first step.
test('a debt is collected from the statement; all screens agree after it, its edit and its void', async ({
  phone,
}) => {
  // It opens the program some twenty times.
  test.slow()
  const { top, toast } = phone
  await phone.openAs(OWNER)
  const customerId = findCustomer(phone, '李敏')
  const before = await readScreens(phone, customerId)
  const opening = await readFigures(phone, customerId)
  // Proves that screens and service agree before anything moves; otherwise a later mismatch could
  // have been there from the start. `flow` has no counterpart in this comparison and serves as a
  // baseline alone.
  expect(before).toMatchObject({ statement: opening.debt, balance: opening.balance })
  // `amount` is the whole movement since the start, not the change since the previous call. Money
  // collected lowers the debt and raises balance and flow by the same number of cents.
  const expectMoved = async (amount: number) => {
    expect(await readScreens(phone, customerId)).toEqual({
      statement: before.statement - amount,
      balance: before.balance + amount,
      flow: before.flow + amount,
    })
    // The screens could agree with each other and still be wrong together, so the debt is also
    // taken from the service.
    expect((await readFigures(phone, customerId)).debt).toBe(opening.debt - amount)
  }

  await phone.open('pages/funds/reconcile-customer')
  await top.getByRole('searchbox').fill('李敏')
  // Waits until the search has narrowed the list. Playwright refuses to click a locator that
  // matches several elements.
  await expect(top.locator('.debt')).toHaveCount(1)
  await top.locator('.debt').click()
  await expect(top.locator('h2')).toHaveText('李敏')
  await top.getByRole('button', { name: '收款' }).click()
  // The first bill is filled in with 67.45. The calculation after the edit counts on this value as
  // 6745 cents.
  await expect(top.getByRole('textbox', { name: '本次收款' }).first()).toHaveValue('67.45')
  // What she owes to another store stays.
  const collected = await readSum(top.locator('.foot-bar b'))
  await top.getByRole('button', { name: '提交' }).click()
  await phone.expectPage('pages/funds/reconcile-customer-detail')
  // The statement may still show the old total, which has digits and therefore satisfies `readSum`
  // at once. Polling reads it again until the new debt is there.
  await expect.poll(() => readSum(top.locator('.total'))).toBe(opening.debt - collected)
  await expectMoved(collected)

  await phone.open('pages/funds/receipt')
  // The first row under her name has to be the receipt just made, since the sums below treat
  // `collected` as what this document moved.
  await top.getByRole('button', { name: '李敏' }).first().click()
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByRole('textbox', { name: '本次收款' }).first().fill('10.05')
  await top.getByRole('button', { name: '提交' }).click()
  await phone.expectPage('pages/funds/receipt-detail')
  // Only the first bill changed, from 67.45 to 10.05, so the movement shrinks by 57.40. Had 100.00
  // been collected, 10000 - 6745 + 1005 leaves 4260.
  await expectMoved(collected - 6745 + 1005)

  await phone.open('pages/funds/receipt')
  await top.getByRole('button', { name: '李敏' }).first().click()
  await top.getByRole('button', { name: '作废' }).click()
  await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(toast).toHaveText('已作废')
  // Zero means back to the start: the void must undo the edited amount, not the one first entered.
  await expectMoved(0)
})

// The form is first led through its refusals, then saved with a double tap while the reply gets
// lost. Both a second tap and a repeated request could book the money twice, which the exact
// balances would reveal.
test('a transfer whose reply got lost moves the money once; one account never stands on both sides', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/funds/account-overview')
  // Two filters are needed because several stores have an account of this bank; the name alone
  // would match more than one row.
  const bank = top.locator('.accounts button', { hasText: '工商银行' }).filter({ hasText: '滨江店' })
  const cash = top.locator('.accounts button', { hasText: '现金' }).filter({ hasText: '滨江店' })
  const total = await readSum(top.locator('.total p'))
  const read = async () => [await readSum(bank.locator('.amount')), await readSum(cash.locator('.amount'))]
  // `read` gives two numbers, so the zeros never apply. They merely satisfy the type, in which an
  // element of an array may be undefined.
  const [bankBefore = 0, cashBefore = 0] = await read()

  await bank.click()
  await top.getByRole('button', { name: '转账' }).click()
  const accounts = top.locator('.account')
  // The sheet of the other side may still be closing.
  const choose = (side: string, account: string) =>
    top
      .getByRole('dialog', { name: `选择${side}账户` })
      .getByRole('option', { name: account })
      .click()
  // The form was opened from the bank's own sheet, so the paying side is already filled and the
  // receiving side is the one that is missing.
  await expect(accounts.first()).toContainText('工商银行')
  await expect(top.locator('.store')).toHaveText(['滨江店', '滨江店'])
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('请选择转入账户')
  await accounts.last().click()
  await choose('转入', '工商银行')
  // Choosing the bank as receiver has emptied the paying side, which held the same account. The
  // form resolves the clash by clearing the older choice.
  await expect(accounts.first()).toContainText('选择账户')
  await accounts.first().click()
  await choose('转出', '工商银行')
  await accounts.last().click()
  // Gives the receiving side a different account, so that the next save gets past the accounts and
  // stops at the missing amount.
  await choose('转入', '现金')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('请输入转账金额')
  // Three decimals on purpose: 12.346 is rounded to 12.35, hence the 1235 cents below.
  await top.getByRole('textbox', { name: '转账金额' }).fill('12.346')

  // Must be in place before the save. The transfer is booked, but the form does not hear of it.
  service.faults.add('/transfer/add', { loseReply: true })
  await top.getByRole('button', { name: '保存' }).dblclick()
  await phone.expectPage('pages/funds/account-overview')
  // Waits for the new balance before the single exact look below. `toLocaleString` drops trailing
  // zeros, so 101230 cents give "1,012.3"; that is still part of "1,012.30", which is why the text
  // is contained and not equal.
  await expect(cash).toContainText(((cashBefore + 1235) / 100).toLocaleString('en'))
  expect(await read()).toEqual([bankBefore - 1235, cashBefore + 1235])
  // Money moved between two accounts of the same shop leaves the sum over all accounts as it was.
  expect(await readSum(top.locator('.total p'))).toBe(total)

  await phone.open('pages/funds/transfer')
  await top.locator('.transfer').first().click()
  // Makes sure that the transfer of this test is the one open before it is deleted.
  await expect(top.locator('.sum')).toContainText('12.35')
  await top.getByRole('button', { name: '删除' }).click()
  await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await phone.expectPage('pages/funds/transfer')
  await expect(top.locator('.transfer', { hasText: '12.35' })).toHaveCount(0)
  await phone.open('pages/funds/account-overview')
  await expect(bank).toBeVisible()
  // Deleting the transfer has to give both sides back their money, to the cent.
  expect(await read()).toEqual([bankBefore, cashBefore])
})

test('money leaves the account of a closed store for one that is open', async ({ phone }) => {
  const { top, service } = phone
  const { stores, wallets } = service.books
  await phone.openAs(OWNER)
  const closed = stores.all().find(({ name }) => name === '滨江店')!
  // The store is closed before the form is opened with its id in the address, so the form meets a
  // paying store that is no longer open.
  closed.status = 0
  const account = wallets.all().find(({ storeId }) => storeId === closed.id)!
  await phone.openWith(`pages/funds/transfer-add?fromStoreId=${closed.id}&fromAccountId=${account.id}`)
  await expect(top.locator('.account').first()).toContainText(account.name)
  // The closed store stays on the paying side, so its money can still be taken out. The receiving
  // side starts with another store, whereas two open sides begin with the same one, as in the test
  // before.
  await expect(top.locator('.store')).toHaveText(['滨江店', '总店'])
})

// Makes one test for each call that the form's store depends on, so a failure names the slow one.
for (const path of ['/user-preference', '/auth/profile'])
  test(`a quick tap on the account of a transfer waits for its store, which hangs on ${path}`, async ({
    phone,
  }) => {
    const { top, page, service } = phone
    await phone.openAs(OWNER)
    service.faults.add(path, { delay: 700 })
    // Listening starts before the navigation; a request sent while the page loads could otherwise
    // be missed. It is awaited after it, so the tap falls into the 700 ms in which the answer is
    // still out.
    const asked = page.waitForRequest((request) => request.url().includes(path))
    await phone.openWith('pages/funds/transfer-add')
    await asked
    await top.locator('.account').first().click()
    // The tap came before the store was known. It must not be lost: the list has to open and offer
    // the account once the answer is in.
    await top.getByRole('option', { name: '现金' }).click()
    await expect(top.locator('.account').first()).toContainText('现金')
  })

test('nobody is told that there is no account while its store is on its way', async ({ phone }) => {
  const { top, page, service } = phone
  await phone.openAs(OWNER)
  for (const [route, account] of Object.entries({
    'funds/other-add': '选择账户',
    'inventory/assembly-add': '选择账户（全部门店）',
  })) {
    // `hold` keeps the reply back until the returned function is called, so the loading state can
    // be checked without racing a timer.
    const answer = service.faults.hold('/user-preference')
    await phone.openWith(`pages/${route}`)
    // Exact, because "选择账户" is also the beginning of "选择账户（全部门店）".
    await top.getByText(account, { exact: true }).click()
    // While the store is unknown, an empty list would look like a shop without accounts. The list
    // has to say that it is loading.
    await expect(page.getByRole('listbox')).toHaveText('加载中…')
    answer()
    await page.getByRole('option', { name: '现金' }).click()
    await expect(top).toContainText('现金（总店）')
  }
})

test('money and goods of a clerk belong to his own store until he chooses another', async ({ phone }) => {
  for (const route of ['funds/payment-add', 'funds/transfer-add', 'inventory/assembly-add']) {
    await phone.openAs(CLERK, `pages/${route}`)
    // Exact, so that a button that merely mentions the store, such as an account with the store in
    // brackets, does not count. `first` is needed where a transfer names a store on both sides.
    await expect(phone.top.getByRole('button', { name: '滨江店', exact: true }).first()).toBeVisible()
  }
  await phone.openAs(CLERK, 'pages/inventory/stocktake-add')
  await expect(phone.top.locator('.head-choice b')).toHaveText('滨江店')
})

// Follows one account through its life. The form asks for the name before the store, and the
// middle part covers a balance that changes elsewhere while the form is open.
test('an account is added to a store, renamed and deleted; its money counts in that store alone', async ({
  phone,
}) => {
  const { top, toast, page } = phone
  await phone.openAs(OWNER, 'pages/funds/account-overview')
  const before = await readSum(top.locator('.total p'))
  await top.getByRole('button', { name: '新增' }).click()
  const save = top.getByRole('button', { name: '保存' })
  await save.click()
  await expect(toast).toHaveText('请输入账户名称')
  await top.getByRole('textbox', { name: '账户名称' }).fill('农商银行')
  await save.click()
  await expect(toast).toHaveText('请选择所属门店')
  await top.getByRole('button', { name: '所属门店' }).click()
  await top.getByRole('option', { name: '滨江店' }).click()
  // The separator must be understood and the missing decimal filled up: "1,000.5" becomes
  // 1,000.50, which is 100050 cents in the total.
  await top.getByRole('textbox', { name: '余额' }).fill('1,000.5')
  await save.click()
  await phone.expectPage('pages/funds/account-overview')
  const row = top.locator('.accounts button', { hasText: '农商银行' })
  await expect(row).toContainText('1,000.50')
  expect(await readSum(top.locator('.total p'))).toBe(before + 100050)
  await top.getByRole('button', { name: '全部门店' }).click()
  await top.getByRole('option', { name: '总店' }).click()
  // The account belongs to 滨江店, so it has to vanish from the list of the other store.
  await expect(row).toHaveCount(0)
  // Role names match by part, so a row that mentions the store could match as well; `first` takes
  // the choice of store above the list.
  await top.getByRole('button', { name: '总店' }).first().click()
  await top.getByRole('option', { name: '滨江店' }).click()

  await row.click()
  await top.getByRole('button', { name: '编辑' }).click()
  // The field holds the number without a separator, unlike the row. Waiting for it also ensures
  // that the form is filled before the name is changed.
  await expect(top.getByRole('textbox', { name: '当前余额' })).toHaveValue('1000.50')
  await top.getByRole('textbox', { name: '账户名称' }).fill('农商银行 6217')
  await save.click()
  await expect(row).toContainText('农商银行 6217')
  await expect(row).toContainText('1,000.50')

  // Another counter takes money while it is counted: nothing of that is undone unasked.
  await row.click()
  await top.getByRole('button', { name: '编辑' }).click()
  // The form must have loaded 1000.50 before anything happens elsewhere, as this is the balance it
  // later finds outdated.
  await expect(top.getByRole('textbox', { name: '当前余额' })).toHaveValue('1000.50')
  await top.getByRole('textbox', { name: '当前余额' }).fill('900')
  // The account added by this test is the last one in the books. Its id and store are needed for
  // the requests sent past the open form.
  const { id: accountId, storeId } = phone.service.books.wallets.all().at(-1)!
  const items = [{ accountId, amount: 50 }]
  // Raises the balance behind the form's back: 1000.50 + 50 = 1050.50. Amounts in a request are
  // not in cents.
  await phone.sendElsewhere('/tenant/funds/income/other-income/add', { storeId, incomeType: '利息', items })
  // The balance is sent as it now stands, so this request changes nothing but the bank card.
  const renamed = { id: accountId, name: '农商银行 6217', bankCard: '6217 0001', balance: 1050.5 }
  await phone.sendElsewhere('/tenant/funds/account/account-overview/edit', renamed)
  await save.click()
  // The balance the form started from is no longer the current one, so saving must ask first and
  // name both numbers.
  await expect(page.getByRole('dialog')).toContainText('的余额刚变为 1,050.50，仍改为 900.00 吗？')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(row).toContainText('900.00')
  // The form never saw the card number, since it was loaded earlier. Saving the counted balance
  // must not wipe it out with the old, empty state.
  expect(phone.service.books.wallets.get(accountId)).toMatchObject({ bankCard: '6217 0001' })

  await top.locator('.accounts button', { hasText: '现金' }).click()
  await top.getByRole('button', { name: '删除' }).click()
  await expect(toast).toHaveText('「现金」账户不可删除')
  await top.getByRole('button', { name: '关闭' }).click()
  await row.click()
  await top.getByRole('button', { name: '删除' }).click()
  // The account's sheet may be a dialog too; the question lies on top of it and comes last.
  await expect(page.getByRole('dialog').last()).toContainText('确定删除账户「农商银行 6217」（滨江店）？')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(toast).toHaveText('删除成功')
  await expect(row).toHaveCount(0)
})

// The form gives an expense one line per account. The test checks the rules for adding lines, for
// changing the store and for editing, and ends at the sum it started from.
test('an expense over two accounts is paid, changed in one and voided', async ({ phone }) => {
  const { top, toast, page, service } = phone
  await phone.openAs(OWNER, 'pages/funds/other')
  await top.getByRole('tab', { name: '其他支出' }).click()
  const sum = top.locator('.total .amount')
  const before = await readSum(sum)

  await top.getByRole('button', { name: '新增支出' }).click()
  await expect(top.locator('.amount-stage')).toContainText('现金')
  await top.getByRole('button', { name: '添加账户' }).click()
  await expect(toast).toHaveText('请先填写上一行金额')
  // Rounded to 33.33. Two such lines make 66.66, not 66.67 from the unrounded 66.666, because
  // rounding happens line by line.
  await top.getByRole('textbox', { name: '金额' }).fill('33.333')
  await top.getByRole('button', { name: '添加账户' }).click()
  await top.getByRole('button', { name: '选择账户' }).click()
  // An account that already has a line is not offered again: 现金 is taken, so the bank of this
  // store is all that is left.
  await expect(top.getByRole('option')).toHaveText(['工商银行（总店）'])
  await top.getByRole('option').click()
  await top.getByRole('textbox', { name: '第 2 行金额' }).fill('33.333')
  await top.getByRole('button', { name: '添加账户' }).click()
  await expect(toast).toHaveText('本门店账户已全部添加，如需更换请先删除某行')

  // Money of another store never pays for this one.
  await top.getByRole('button', { name: '总店' }).click()
  await top.getByRole('option', { name: '滨江店' }).click()
  // After the change of store the first line again has a cash account, while the second has lost
  // its choice and must be filled anew.
  await expect(top.locator('.line').first()).toContainText('现金')
  await expect(top.locator('.line').last()).toContainText('选择账户')
  await top.getByRole('button', { name: '房租' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('第 2 行请选择账户')
  await top.getByRole('button', { name: '选择账户' }).click()
  await top.getByRole('option', { name: '工商银行（滨江店）' }).click()
  await top.getByRole('button', { name: '保存' }).dblclick()
  await phone.expectPage('pages/funds/other')
  // The double tap must book one document: the sum grows by 6666 cents, not by 13332.
  await expect(sum).toContainText(((before + 6666) / 100).toLocaleString('en'))
  const { items, storeId } = service.books.others.all().at(-1)!
  // The names of accounts repeat between stores, so the screen cannot prove whose money was used.
  // The books can: both lines have to belong to the store of the document.
  const storesOf = items.map(({ accountId }) => service.books.wallets.get(accountId)!.storeId)
  expect(storesOf).toEqual([storeId, storeId])

  await top.locator('.money-row').first().click()
  await expect(top.locator('.sum')).toContainText('66.66')
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByRole('tab', { name: '其他收入' }).click()
  await expect(toast).toHaveText('编辑时不能切换单据类型')
  // Takes away the second line, so the document falls from 66.66 to 33.33 and a single account
  // pays.
  await top.getByRole('button', { name: '移除' }).last().click()
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/funds/other-detail')
  await expect(top.locator('.sum')).toContainText('33.33')
  await top.getByRole('button', { name: '作废' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.void-stamp')).toBeVisible()
  await phone.back()
  // The void removes the remaining 33.33 as well, which brings the list back to its first sum.
  await expect(sum).toContainText((before / 100).toLocaleString('en'))
})

// The list was showing incomes when the form was opened. After the change of kind it has to come
// back on expenses, or the new document would seem lost.
test('an expense that was begun as an income stands in the list that follows', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/funds/other')
  await top.getByRole('button', { name: '新增收入' }).click()
  await phone.expectPage('pages/funds/other-add')
  await top.getByRole('tab', { name: '其他支出' }).click()
  await expect(top.locator('.amount-stage')).toContainText('现金')
  await top.getByRole('textbox', { name: '金额' }).fill('12.34')
  await top.getByRole('button', { name: '房租' }).click()
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/funds/other')
  await expect(top.locator('.money-row').first()).toContainText('12.34')
})

test('money goes through the first account, also when stores or accounts did not come with the page', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  const { others, settlements, wallets } = service.books
  const accounts = '/account-overview/list'
  await phone.openAs(OWNER)
  service.faults.add(accounts, { status: 502 })
  await phone.openWith('pages/funds/other-add?kind=expense')
  // Waits until the list of accounts has failed, so that the form is filled in and saved without
  // having received it.
  await expect(toast).toHaveText('请求失败（502）')
  await top.getByRole('button', { name: '房租' }).click()
  await top.getByRole('textbox', { name: '金额' }).fill('20')
  await top.getByRole('button', { name: '保存' }).click()
  // This form was opened by its address and not from the list, so saving leads home.
  await phone.expectPage('pages/index/index')
  // The account is checked in the books: despite the failed list, the expense must be booked on
  // the cash account.
  expect(wallets.get(others.all().at(-1)!.items[0]!.accountId)).toMatchObject({ name: '现金' })

  service.faults.add(accounts, { status: 502 })
  await phone.openWith(`pages/funds/receipt-add?customerId=${findCustomer(phone, '李敏')}`)
  await expect(toast).toHaveText('请求失败（502）')
  await expect(top.getByRole('textbox', { name: '本次收款' }).first()).toHaveValue('67.45')
  const submit = top.getByRole('button', { name: '提交' })
  await submit.click()
  await phone.expectPage('pages/index/index')
  expect(wallets.get(settlements.all().at(-1)!.accountId)).toMatchObject({ name: '现金' })

  // Home asks for the stores, too. Without one the bills of all are there.
  service.faults.add('/store/list', { status: 502 }, 2)
  await phone.openWith(`pages/funds/receipt-add?customerId=${findCustomer(phone, '绿野户外俱乐部')}`)
  const bills = top.getByRole('textbox', { name: '本次收款' })
  // With no store known, the bills of two stores stand side by side, although one receipt can
  // belong to a single store.
  await expect(bills).toHaveCount(2)
  await submit.click()
  // The first submit does not save. It settles on a store and leaves its bill, so that the user
  // sees what will be collected before submitting again.
  await expect(bills).toHaveCount(1)
  await submit.click()
  await phone.expectPage('pages/index/index')
  const { storeId, items } = settlements.all().at(-1)!
  // Comparing with a list of one checks two things: a single bill was collected, and it belongs to
  // the store of the receipt.
  expect(items.map(({ sourceId }) => service.books.trades.get(sourceId)!.storeId)).toEqual([storeId])
})

test('money entered in a form that stayed open overnight is booked on the new day; a saved document keeps its own', async ({
  phone,
}) => {
  const { top, page, service } = phone
  // Reads the document last added, with its day as text and the amount of its first line. An edit
  // must keep it in place for the second check to see it.
  const saved = () => {
    const { date, items } = service.books.others.all().at(-1)!
    return [service.world.days.text(date), items[0]!.amount]
  }
  // Installed before the program opens, so that its dates and timers run on this clock from the
  // start.
  await page.clock.install({ time: new Date('2026-12-23T22:00:00+08:00') })
  await phone.openAs(OWNER, 'pages/funds/other-add')
  await top.getByRole('tab', { name: '其他支出' }).click()
  await top.getByRole('button', { name: '房租' }).click()
  await top.getByRole('textbox', { name: '金额' }).fill('20')
  // Ten hours after 22:00 it is 08:00 on the 24th, with the form still open and filled.
  await page.clock.fastForward('10:00:00')
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/index/index')
  expect(saved()).toEqual(['2026-12-24', 20])

  await phone.openWith(`pages/funds/other-add?kind=expense&id=${service.books.others.all().at(-1)!.id}`)
  // Waits for the saved document; typing earlier could be overwritten when it arrives.
  await expect(top.getByRole('textbox', { name: '金额' })).toHaveValue('20.00')
  await page.clock.fastForward('24:00:00')
  await top.getByRole('textbox', { name: '金额' }).fill('30')
  await top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/index/index')
  // By now it is the 25th, but an edit keeps the day of the document and changes the amount alone.
  expect(saved()).toEqual(['2026-12-24', 30])
})

test('who owes is narrowed by a category with all below it, and forgets it on the other tab', async ({
  phone,
}) => {
  const { top, service } = phone
  await phone.openAs(OWNER, 'pages/funds/reconcile-customer')
  const count = top.locator('.above-card')
  const customers = service.books.customers.all()
  await expect(count).toContainText(`共 ${customers.length} 个客户`)
  await top.getByRole('button', { name: '筛选' }).click()
  await top.getByRole('button', { name: '客户分类' }).click()
  await top.getByRole('option', { name: '零售客户' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  const retail = service.books.customerCategories.all().find(({ name }) => name === '零售客户')!
  // Customers may be filed under a subcategory, so the expected number counts the chosen category
  // and its direct children.
  const below = service.books.customerCategories.all().filter(({ parentId }) => parentId === retail.id)
  const ids = [retail, ...below].map(({ id }) => id)
  const found = customers.filter(({ categoryId }) => ids.includes(categoryId)).length
  // Guards the test itself: if all customers were retail, a filter without effect would pass too.
  expect(found).toBeLessThan(customers.length)
  await expect(count).toContainText(`共 ${found} 个客户`)
  await top.getByRole('tab', { name: '供应商对账' }).click()
  // All suppliers are counted, so the category chosen for customers no longer narrows the list.
  await expect(count).toContainText(`共 ${service.books.suppliers.all().length} 个供应商`)
})

test('a statement left open goes on to the new month, unless another one was chosen', async ({ phone }) => {
  const { top, page } = phone
  await page.clock.install({ time: new Date('2026-12-31T22:00:00+08:00') })
  await phone.openAs(OWNER)
  await phone.openWith(`pages/funds/reconcile-customer-detail?id=${findCustomer(phone, '李敏')}`)
  const month = top.locator('.date-field')
  await expect(top.locator('h3').first()).toContainText('2026.12.')
  await page.clock.fastForward('10:00:00')
  // Ten hours later it is 1 January. A statement that was on the current month has to move along,
  // with both its label and its days.
  await expect(month).toHaveText('本月 2027-01')
  await expect(top.locator('.days')).not.toContainText('2026.12.')

  await month.click()
  // Changes the year and leaves the month, which gives 2026-01. The label then has no "本月", as
  // this month was chosen by hand.
  await top.getByRole('dialog').getByText('2026', { exact: true }).click()
  await page.waitForTimeout(400)
  await top.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(month).toHaveText('2026-01')
  // The wait is set up together with the jump, because the new day makes the page load again at
  // once. Checking the month before that reply would prove nothing.
  await Promise.all([page.waitForResponse(/customer-recon\/flow/), page.clock.fastForward('24:00:00')])
  await expect(month).toHaveText('2026-01')
})

test('a receipt, an expense, a transfer and the sum of incomes stay when they cannot be read again', async ({
  phone,
}) => {
  const { top, page, service } = phone
  /** The user looks into another program, and the line breaks meanwhile. */
  async function comeBack(path: string, tag: string) {
    service.faults.add(path, { status: 500 }, 2)
    // Listens before the page is woken, or the message could be gone already. The tag tells the
    // expected failure from other output.
    const failed = page.waitForEvent('console', (message) => message.text().startsWith(`[${tag}]`))
    await page.evaluate(async () => {
      for (const value of ['hidden', 'visible']) {
        // `configurable` is needed because the property is defined again for the second value and
        // at later calls; without it the browser would throw.
        Object.defineProperty(document, 'visibilityState', { value, configurable: true })
        document.dispatchEvent(new Event('visibilitychange'))
        // Lets promise callbacks queued by "hidden" run before "visible" follows.
        await null
      }
    })
    await failed
    // Faults left over would otherwise hit the next page that is opened.
    service.faults.clear()
  }
  await phone.openAs(OWNER)
  for (const [list, view, tag] of [
    ['receipt', '/receipt/view', 'receipt-detail'],
    ['transfer', '/transfer/view', 'transfer-detail'],
    ['other', '/other-income/view', 'other-detail'],
  ] as const) {
    await phone.openWith(`pages/funds/${list}`)
    await top.locator('.card.rows button').first().click()
    await expect(top.locator('.detail-frame')).toBeVisible()
    await comeBack(view, tag)
    // The reload has failed, yet what was loaded before must stay on screen.
    await expect(top.locator('.detail-frame')).toBeVisible()
  }
  await phone.back()
  const sum = await readSum(top.locator('.total .amount'))
  await comeBack('/other-income/list', 'other total')
  expect(await readSum(top.locator('.total .amount'))).toBe(sum)

  // That of another period doesn't, also where its rows had not come.
  for (const [period, failures, text] of [
    ['近30天', 1, /\d/],
    ['今天', 2, '¥--'],
  ] as const) {
    // With one failure a sum can still be shown for the new period. With two there is none, and
    // "¥--" must appear; the sum of the previous period would be wrong here.
    service.faults.add('/other-income/list', { status: 500 }, failures)
    const answered = page.waitForResponse((reply) => reply.url().includes('pageSize=100'))
    await top.locator('.total button').click()
    await page.getByRole('button', { name: period, exact: true }).click()
    await page.getByRole('button', { name: '确定' }).click()
    await answered
    await expect(top.locator('.total .amount')).toHaveText(text)
  }
})

test('a late list of another period is dropped; a statement that fails offers to try again', async ({
  phone,
}) => {
  const { top, service } = phone
  await phone.openAs(OWNER)
  service.faults.add('/customer-recon/flow', { delay: 800 })
  await phone.openWith(`pages/funds/reconcile-customer-detail?id=${findCustomer(phone, '李敏')}&name=50%2525`)
  // The name in the address is decoded once: "50%2525" becomes "50%25", and a second decoding
  // would make it "50%". It fills the heading until the customer's own name arrives.
  await expect(top.locator('h2')).toHaveText('50%25')
  await expect(top.locator('h2')).toHaveText('李敏')
  service.faults.add('/customer-recon/flow', { status: 500 })
  const month = top.locator('.date-field')
  await month.click()
  await top.getByRole('dialog').getByText('11', { exact: true }).click()
  await phone.page.waitForTimeout(400)
  await top.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(month).toHaveText('2026-11')
  // The failed month must not keep the total of the month before.
  await expect(top.locator('.total')).toContainText('--')
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(top.locator('.total')).not.toContainText('--')
  await expect(top.locator('h3').first()).toContainText('2026.11.')

  await phone.open('pages/funds/flow')
  const dates = top.locator('h2')
  await expect(dates.first()).toContainText('2026-12')
  service.faults.add('/flow/list', { delay: 1200 })
  await top.getByRole('searchbox').fill('XS')
  // Gives the search for "XS" time to be sent and to take the delayed reply; typing on at once
  // could replace it before it leaves.
  await phone.page.waitForTimeout(500)
  await top.getByRole('searchbox').fill('没有的单号')
  await expect(top).toContainText('没有符合条件的流水')
  // Long enough for the delayed reply to come in. If it were accepted, the headings of its days
  // would appear below.
  await phone.page.waitForTimeout(1200)
  await expect(dates).toHaveCount(0)
})

test('the flow of money says which days it searches: what is older is not told to be missing', async ({
  phone,
}) => {
  const { top, service } = phone
  // Midnight in China as Unix seconds, the unit of `date` in the books. The range includes 1
  // November and excludes 1 December.
  const [first, last] = ['2026-11-01', '2026-12-01'].map((day) => Date.parse(`${day}T00:00+08:00`) / 1000)
  const older = service.books.settlements
    .all()
    .find(({ date, isVoid }) => !isVoid && date >= first! && date < last!)!
  await phone.openAs(OWNER, 'pages/funds/flow')
  await expect(top.locator('.totals')).toContainText('本月收入')
  await top.getByRole('searchbox').fill(older.number)
  // The document exists, but in the month before, so the message has to name the period that was
  // searched.
  await expect(top).toContainText('本月没有符合条件的流水')
  await top.getByRole('button', { name: '筛选' }).click()
  await top.getByRole('dialog').getByRole('button', { name: '上月' }).click()
  const answer = service.faults.hold('/flow/list')
  await top.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // While the new period is on its way, the old sums are marked as outdated and the message still
  // speaks of the month it was true for.
  await expect(top.locator('.totals')).toHaveClass(/is-outdated/)
  await expect(top).toContainText('本月没有符合条件的流水')
  answer()
  await expect(top.locator('.money-row')).toContainText(older.number)
  await expect(top.locator('.totals')).toContainText('上月收入')
})
