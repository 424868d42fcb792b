import { Client } from '../service/testing'
import { expect, OWNER, test, type Phone } from './fixtures'

const FUNDS = '/tenant/funds'

/** What every screen tells of a customer and the money, read from the service. */
async function readFigures({ service }: Phone, customerId: number) {
  const client = new Client(service)
  await client.signIn()
  const days = { startDate: 1, endDate: 4_000_000_000 }
  const { debtAmount } = await client.get('/tenant/customer/customer/mgr/view', { id: customerId })
  const statement = await client.get(`${FUNDS}/reconciliation/customer-recon/flow`, { customerId, ...days })
  const { summary } = await client.get(`${FUNDS}/reconciliation/flow/list`, { page: 1, pageSize: 1, ...days })
  const { list } = await client.get(`${FUNDS}/account/account-overview/list`, { page: 1, pageSize: 100 })
  const balance = (list as Array<{ balance: number }>).reduce((sum, account) => sum + account.balance, 0)
  const cents = (value: number) => Math.round(value * 100)
  return {
    debt: cents(debtAmount),
    statement: cents(statement.grandTotal),
    balance: cents(balance),
    flow: cents(summary.totalIn - summary.totalOut),
  }
}

const findCustomer = ({ service }: Phone, name: string) =>
  service.books.customers.all().find((customer) => customer.name === name)!.id

test('open bills are collected at once; debt, balance, flow and statement follow it, its edit and its void', async ({
  phone,
}) => {
  const { top, toast } = phone
  await phone.openAs(OWNER)
  const customerId = findCustomer(phone, '李敏')
  const before = await readFigures(phone, customerId)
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
  await boxes.nth(1).fill('33.333')
  await boxes.nth(2).fill('33.333')
  await boxes.nth(3).fill('33.333')
  await boxes.nth(3).blur()
  await expect(top.locator('.foot-bar')).toContainText('167.44')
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
  await settled.getByRole('button').first().click()
  await expect(top.locator('.foot-bar')).toContainText('99.99')
  await settled.getByRole('button').first().click()
  await rows.filter({ hasText: '未收569.00' }).getByRole('textbox').fill('569')
  await top.getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.foot-bar')).toContainText('703.11')
  await top.getByRole('button', { name: '提交' }).click()
  await phone.expectPage('pages/funds/receipt-detail')
  await expect(top).toContainText('703.11')
  expect(await readFigures(phone, customerId)).toEqual(after(70311))

  await top.getByRole('button', { name: '作废' }).click()
  await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.void-stamp')).toBeVisible()
  await expect(top.locator('.foot-bar')).toHaveCount(0)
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
  const open = (kind: string) =>
    trades.all().find((trade) => trade.kind === kind && !trade.isVoid && !trade.paid && trade.lines.length)!
  const money = { accountId: account!.id, remark: '' }
  const order = open('saleOrder')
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
  const made = settlements.all().slice(-3)
  const advance = settlements.all().find(({ type, isVoid }) => type === 2 && !isVoid)!

  for (const before of [advance, ...made]) {
    const { id, kind } = before
    const held = structuredClone(before)
    await phone.openWith(`pages/funds/${kind}-add?id=${id}`)
    await top.getByRole('button', { name: '添加备注' }).or(top.locator('.note-chip')).first().click()
    await top.getByRole('dialog', { name: '备注' }).getByRole('textbox').fill('核对过')
    await top.getByRole('dialog', { name: '备注' }).getByRole('button', { name: '确定' }).click()
    await top.getByRole('button', { name: '提交' }).click()
    await expect(toast).toHaveText('已保存')
    const { items, salesmanId: _, ...rest } = held
    const now = settlements.get(id)!
    expect(now).toMatchObject({ ...rest, remark: '核对过' })
    expect(now.items.map(({ id: __, ...item }) => item)).toEqual(items.map(({ id: __, ...item }) => item))
  }
})
