/*
 * Browser tests of the pages that collect money against open bills, and of the documents saved
 * there. Each signs in as the owner and works the page by its visible labels; where money moves,
 * the outcome is compared with the service's books or with the figures from readFigures. Other
 * counters are played by a signed-in Client or by sendElsewhere, which change the books while the
 * page still holds what it read earlier. Slow and failing answers are registered as faults before
 * the step they are meant to hit.
 */
import { Client } from '../service/testing'
import { findCustomer, readFigures } from './figures'
import { expect, OWNER, test } from './fixtures'

test('open bills are collected at once; debt, balance, flow and statement follow it, its edit and its void', async ({
  phone,
}) => {
  const { top, toast } = phone
  await phone.openAs(OWNER)
  const customerId = findCustomer(phone, '李敏')
  // Read before anything is collected, because the later comparisons all count from this one
  // reading. The figures are in cents: 167.44 on the page is 16744 here.
  const before = await readFigures(phone, customerId)
  // Collecting lowers debt and statement and raises balance and flow by the same amount. The
  // amount is the receipt's whole total, not the step since the last check.
  const after = (amount: number) => ({
    debt: before.debt - amount,
    statement: before.statement - amount,
    balance: before.balance + amount,
    flow: before.flow + amount,
  })

  await phone.openWith(`pages/funds/receipt-add?customerId=${customerId}`)
  const boxes = top.getByRole('textbox', { name: '本次收款' })
  await expect(boxes).toHaveCount(4)
  await expect(boxes.first()).toHaveValue('67.45')
  // Three decimals go in, and each bill must be rounded before the sum: 67.45 + 3 × 33.33 =
  // 167.44. Adding the raw values first would give 167.449, shown as 167.45.
  await boxes.nth(1).fill('33.333')
  await boxes.nth(2).fill('33.333')
  await boxes.nth(3).fill('33.333')
  await boxes.nth(3).blur()
  await expect(top.locator('.foot-bar')).toContainText('167.44')
  // A double tap must save one receipt. Two would move the figures by 33488 cents and fail the
  // comparison below.
  await top.getByRole('button', { name: '提交' }).dblclick()
  await expect(toast).toHaveText('已保存')
  await phone.expectPage('pages/index/index')
  expect(await readFigures(phone, customerId)).toEqual(after(16744))

  // The bill that it settled to the end is still its own to change.
  await phone.open('pages/funds/receipt')
  await top.getByRole('button', { name: '李敏' }).first().click()
  await expect(top.locator('.settled li')).toHaveCount(4)
  await top.getByRole('button', { name: '编辑' }).click()
  await top.getByRole('button', { name: '选择欠款单据' }).click()
  const rows = top.locator('.bills li')
  await expect(rows).toHaveCount(4)
  const settled = rows.filter({ hasText: '未收67.45' })
  // Without the settled bill 3 × 33.33 = 99.99 is left. The second click on the same button puts
  // it back with its 67.45.
  await settled.getByRole('button').first().click()
  await expect(top.locator('.foot-bar')).toContainText('99.99')
  await settled.getByRole('button').first().click()
  // 569 replaces the 33.33 of this bill: 67.45 + 569 + 2 × 33.33 = 703.11.
  await rows.filter({ hasText: '未收569.00' }).getByRole('textbox').fill('569')
  await top.getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.foot-bar')).toContainText('703.11')
  await top.getByRole('button', { name: '提交' }).click()
  await phone.expectPage('pages/funds/receipt-detail')
  await expect(top).toContainText('703.11')
  // Still counted from the first reading, so the edit has to replace the 167.44 and not come on
  // top of it.
  expect(await readFigures(phone, customerId)).toEqual(after(70311))

  await top.getByRole('button', { name: '作废' }).click()
  await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.void-stamp')).toBeVisible()
  await expect(top.locator('.foot-bar')).toHaveCount(0)
  // Voiding gives back the whole 703.11, which brings the four figures to where they began.
  expect(await readFigures(phone, customerId)).toEqual(before)
  await phone.back()
  await expect(top.getByRole('button', { name: '李敏' })).toHaveCount(0)
})

test('a saved document that is more than the editor makes keeps what it holds', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER)
  const client = new Client(service)
  await client.signIn()
  const { trades, settlements } = service.books
  const [account] = service.books.wallets.all()
  // The bill must be neither void nor paid on, and have lines, so that the calls below can still
  // settle it.
  const open = (kind: string) =>
    trades.all().find((trade) => trade.kind === kind && !trade.isVoid && !trade.paid && trade.lines.length)!
  const money = { accountId: account!.id, remark: '' }
  const order = open('saleOrder')
  // Nothing is paid here and 0.5 is let off, which gives the loop a settlement with a discount.
  await client.post('/tenant/sales/sales/sale-order/save-payment', {
    ...money,
    id: order.id,
    actualAmount: 0,
    discount: 0.5,
  })
  await client.post('/tenant/sales/sales/sale-return/save-refund', {
    ...money,
    id: open('saleReturn').id,
    amount: 1,
    discount: 0,
  })
  await client.post('/tenant/purchase/purchase/return/save-receipt', {
    ...money,
    id: open('purchaseReturn').id,
    amount: 2,
  })
  // Relies on each of the three calls above having added one settlement at the end of the books.
  const made = settlements.all().slice(-3)
  const advance = settlements.all().find(({ type, isVoid }) => type === 2 && !isVoid)!

  for (const before of [advance, ...made]) {
    const { id, kind } = before
    // A copy, because a save that changes the object in the books would otherwise be compared with
    // itself.
    const held = structuredClone(before)
    await phone.openWith(`pages/funds/${kind}-add?id=${id}`)
    await expect(top.locator('.foot-bar')).toBeVisible()
    // With another bill, what was let off would be owed again.
    const canChoose = before.items.length > 0 && !before.discount
    await expect(top.getByRole('button', { name: '选择欠款单据' })).toHaveCount(canChoose ? 1 : 0)
    await top.getByRole('button', { name: '添加备注' }).or(top.locator('.note-chip')).first().click()
    await top.getByRole('dialog', { name: '备注' }).getByRole('textbox').fill('核对过')
    await top.getByRole('dialog', { name: '备注' }).getByRole('button', { name: '确定' }).click()
    await top.getByRole('button', { name: '提交' }).click()
    await expect(toast).toHaveText('已保存')
    // The salesman and, below, the ids of the items may change with a save. The rest, including
    // the amounts and the order of the items, must survive an edit of the remark.
    const { items, salesmanId: _, ...rest } = held
    const now = settlements.get(id)!
    expect(now).toMatchObject({ ...rest, remark: '核对过' })
    expect(now.items.map(({ id: __, ...item }) => item)).toEqual(items.map(({ id: __, ...item }) => item))
  }
})

test('late bills of another customer are dropped; without the list of bills nothing is submitted or confirmed', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER)
  const customerId = findCustomer(phone, '李敏')
  const submit = top.getByRole('button', { name: '提交' })
  const boxes = top.getByRole('textbox', { name: '本次收款' })

  // Keeps the first customer's bills on their way while submit is tried and another customer is
  // chosen.
  service.faults.add('/sale-order/list', { delay: 1500 })
  await phone.openWith(`pages/funds/receipt-add?customerId=${customerId}`)
  await submit.click()
  await expect(toast).toHaveText('欠款单据加载中，请稍候')
  await top.locator('.head-choice').click()
  await phone.expectPage('pages/common/party-select')
  await top.getByRole('searchbox').fill('老街茶馆')
  await top.getByRole('button', { name: '老街茶馆' }).click()
  await expect(top.locator('.head-choice')).toContainText('老街茶馆')
  // A count of 0 would pass at once, before the late answer is in. Waiting out the delay lets the
  // bills arrive, so that the check shows they were ignored.
  await phone.page.waitForTimeout(1500)
  await expect(boxes).toHaveCount(0)

  // Chosen bills stay when nothing was confirmed, and go when nothing was ticked.
  service.faults.add('/sale-return/list', { status: 500 })
  await top.getByRole('button', { name: '选择欠款单据' }).click()
  const confirm = top.getByRole('button', { name: '确定' })
  // With one of the lists missing the choice would be incomplete, so it can't be confirmed. The
  // fault strikes a single request, which is why the reload succeeds.
  await expect(confirm).toBeDisabled()
  await top.getByRole('button', { name: '重新加载' }).click()
  await expect(confirm).toBeEnabled()
  await top.getByRole('button', { name: '全选' }).click()
  await confirm.click()
  await expect(boxes.first()).toBeVisible()
  const chosen = await boxes.count()
  await top.getByRole('button', { name: '选择欠款单据' }).click()
  await expect(confirm).toBeEnabled()
  await top.getByRole('button', { name: '全选' }).click()
  // Left by going back instead of by 确定, so the altered ticks must not reach the form.
  await phone.back()
  await expect(boxes).toHaveCount(chosen)

  service.faults.add('/sale-order/list', { status: 500 })
  await top.getByRole('button', { name: '总店' }).click()
  await top.getByRole('option', { name: '滨江店' }).click()
  await expect(top).toContainText('欠款单据加载失败，暂时不能提交')
  await top.getByRole('button', { name: '重新加载' }).click()
  // Whether the chosen bills belong to the new store is told once its list has been read. None
  // does, so the message counts all of them.
  await expect(toast).toHaveText(`门店已变更，已移除 ${chosen} 条不属于该门店的核销单据`)
  await expect(boxes).toHaveCount(0)
})

test('what others collected or voided meanwhile is not collected again', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER)
  const customerId = findCustomer(phone, '李敏')
  await phone.openWith(`pages/funds/receipt-add?customerId=${customerId}`)
  const rows = top.locator('.bills-card li')
  await expect(rows).toHaveCount(4)
  const idOf = async (at: number) => {
    const text = await rows.nth(at).innerText()
    return service.books.trades.all().find(({ number }) => text.includes(number))!.id
  }
  // Taken while all four rows stand, since the first submit removes two of them.
  const [paid, begun, voided] = [await idOf(0), await idOf(1), await idOf(2)]
  const path = '/tenant/sales/sales/sale-order'
  const money = { discount: 0, accountId: 0, salesmanId: 0, remark: '' }
  await phone.sendElsewhere(`${path}/save-payment`, { ...money, id: paid, actualAmount: 67.45 })
  // Of 569.00 this leaves 500.00 open, the value expected in the first row after the refused
  // submit.
  await phone.sendElsewhere(`${path}/save-payment`, { ...money, id: begun, actualAmount: 69 })
  await phone.sendElsewhere(`${path}/void`, { id: voided })
  // Read after the other counter's changes, so that from here on the debt moves only by what this
  // page collects.
  const { debt } = await readFigures(phone, customerId)

  const submit = top.getByRole('button', { name: '提交' })
  await submit.click()
  // The first submit saves nothing: the paid and the voided bill go, and the begun one is lowered
  // to its rest. The second collects 500.00 + 564.30.
  await expect(toast).toContainText('请核对后再提交')
  await expect(rows).toHaveCount(2)
  await expect(rows.first().getByRole('textbox')).toHaveValue('500.00')
  expect((await readFigures(phone, customerId)).debt).toBe(debt)
  await submit.click()
  await phone.expectPage('pages/index/index')
  expect((await readFigures(phone, customerId)).debt).toBe(debt - 50000 - 56430)
})

test('an edit shows first what another counter has changed of the amounts, and keeps what was typed', async ({
  phone,
}) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER)
  const client = new Client(service)
  await client.signIn()
  const { settlements, others } = service.books
  // A second item is needed, so that amounts nobody touched can be checked as well.
  const receipt = settlements
    .all()
    .find(({ kind, isVoid, items }) => kind === 'receipt' && !isVoid && items[1])!
  const expense = others.all().find(({ kind, isVoid }) => kind === 'expense' && !isVoid)!
  const cases = [
    { path: 'receipt', saving: 'add', page: `receipt-add?id=${receipt.id}`, amount: 'collectionAmount' },
    {
      path: 'other-expense',
      saving: 'edit',
      page: `other-add?kind=expense&id=${expense.id}`,
      amount: 'amount',
    },
  ]
  for (const { path, saving, page, amount } of cases) {
    await phone.openWith(`pages/funds/${page}`)
    const box = top.getByRole('textbox', { name: /本次收款|金额/ }).first()
    await expect(box).toBeVisible()
    // "kind=" does not contain "id=", so both addresses split into two parts and the second is the
    // number.
    const id = Number(page.split('id=')[1])
    const view = await client.get(`/tenant/funds/income/${path}/view`, { id })
    const [first, ...rest] = view.items
    const items = [{ ...first, [amount]: 10.01 }, ...rest]
    // Saved after the page has read the document, which makes the page's amounts stale. The whole
    // view is sent back with only the first amount changed.
    await client.post(`/tenant/funds/income/${path}/${saving}`, { ...view, items })

    await top.getByRole('button', { name: '备注' }).click()
    await phone.page.getByPlaceholder('请输入备注').fill('月底对过')
    await phone.page.getByRole('button', { name: '确定' }).last().click()
    const save = top.locator('.foot-bar .button')
    await save.click()
    await expect(toast).toContainText('单据刚在别处改过')
    // The refused save has brought in the 10.01 from elsewhere and kept the remark typed here; it
    // takes a second one to save both.
    await expect(box).toHaveValue('10.01')
    await save.click()
    await phone.expectPage('pages/index/index')
  }
  const [edited, paid] = [settlements.get(receipt.id)!, others.get(expense.id)!]
  const untouched = receipt.items.slice(1).map(({ amount }) => amount)
  expect([edited.remark, ...edited.items.map(({ amount }) => amount)]).toEqual([
    '月底对过',
    10.01,
    ...untouched,
  ])
  expect([paid.remark, ...paid.items.map(({ amount }) => amount)]).toEqual(['月底对过', 10.01])
})

test('what is to be refunded is taken off; its box has a key for the minus', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER)
  await phone.openWith(`pages/funds/receipt-add?customerId=${findCustomer(phone, '阳光超市（城西店）')}`)
  const refund = top.locator('.bills-card li', { hasText: '未退' })
  const box = refund.getByRole('textbox')
  // A return is money to give back, so its open amount stands in the receipt with a minus.
  await expect(box).toHaveValue('-297.00')
  await box.fill('20')
  await refund.getByRole('button', { name: '正负切换' }).click()
  await expect(box).toHaveValue('-20.00')
  await box.fill('7')
  // An emptied box must end as zero; neither the 7 nor the earlier -20.00 or -297.00 may come
  // back.
  await box.fill('')
  await box.blur()
  await expect(box).toHaveValue('0.00')

  await top.getByRole('button', { name: '选择欠款单据' }).click()
  const row = top.locator('.bills li', { hasText: '销售退货' })
  // The list of bills takes over the zero from the form and does not propose the full -297.00
  // again.
  await expect(row.getByRole('textbox')).toHaveValue('0.00')
  await row.getByRole('textbox').fill('-5')
  await row.getByRole('textbox').fill('')
  await row.getByRole('textbox').blur()
  await expect(row.getByRole('textbox')).toHaveValue('0.00')
})
