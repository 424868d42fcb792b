/*
 * Browser tests of shared documents: opening one by its code, passing it on, taking it back and
 * sending its card. The share itself is made over the service by shareSale, so each test starts
 * with a document that is already shared. Faults then make single requests fail, lose their reply
 * or come late, and the tests check what the user is told and what was really done.
 */
import { Client } from '../service/testing'
import { expect, OWNER, test } from './fixtures'

async function shareSale(service: ConstructorParameters<typeof Client>[0], expireDays = 7) {
  const client = new Client(service)
  await client.signIn()
  const { list } = await client.get('/tenant/sales/sales/sale-order/list', { page: 1, pageSize: 8 })
  // The first order that isn't void, looked for among the first eight; without one, reading its id
  // below throws.
  const order = list.find((one: { isVoid?: number }) => !one.isVoid)
  const body = { bizType: 'doc', docType: 'sale_order', id: order.id, ids: '', extra: '', expireDays }
  const { code } = await client.post('/tenant/share/code/create', body)
  // The client is returned too, so that a test can go on in the same session.
  return { client, order, code: String(code) }
}

test('a shared document opens without an account, and no more once it is cancelled', async ({ phone }) => {
  const { client, order, code } = await shareSale(phone.service)
  phone.service.faults.add('/tenant/share/code/view', { status: 502 })
  await phone.open(`pages/share/doc?c=${code}`)
  await expect(phone.top.getByText('单据信息加载失败')).toBeVisible()
  await phone.top.getByRole('button', { name: '重新加载' }).click()
  await expect(phone.top.getByText(order.orderNo)).toBeVisible()
  // Nobody has signed in on this phone, so reading is all that is offered.
  await expect(phone.top.getByRole('button', { name: '分享给好友' })).toHaveCount(0)

  const { list } = await client.get('/tenant/share/doc/list', { status: -1, page: 1, pageSize: 8 })
  // Cancels the first share listed, which has to be the one just made for the reload to show it as
  // cancelled.
  await client.post('/tenant/share/doc/cancel', { ids: String(list[0].id) })
  await phone.page.reload()
  await expect(phone.top.getByText('分享链接已被取消')).toBeVisible()
  await phone.top.getByRole('button', { name: '返回登录页' }).click()
  await phone.expectPage('pages/login/login')
})

test('whoever may share a document passes it on, and can take the share back', async ({ phone }) => {
  const { code } = await shareSale(phone.service)
  await phone.openAs(OWNER)
  await phone.open(`pages/share/doc?c=${code}`)
  await phone.top.getByRole('button', { name: '分享给好友' }).click()
  await expect(phone.toast).toHaveText('请先安装微信')

  await phone.open('pages/mine/share-manage')
  const cards = phone.top.getByRole('article')
  await expect(cards.first()).toContainText('有效')
  const cancel = async () => {
    await cards.first().getByRole('button', { name: '取消分享' }).click()
    await phone.page.getByRole('button', { name: '确定' }).click()
  }
  phone.service.faults.add('/share/doc/cancel', { drop: true })
  await cancel()
  await expect(phone.toast).toHaveText('操作失败，请重试')
  // Lets the failed try come to rest, so that the next fault meets the second cancel and no
  // leftover request.
  await phone.page.waitForLoadState('networkidle')
  // The cancel is carried out and only its reply is lost, so the page must still report success.
  phone.service.faults.add('/share/doc/cancel', { loseReply: true })
  await cancel()
  await expect(phone.toast).toHaveText('已取消分享')
  await expect(cards.first()).toContainText('已取消')
})

test('a document is not sent any more once its drawer was closed, however late its card comes', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const cards: unknown[] = []
  await page.exposeFunction('takeCard', (card: unknown) => void cards.push(card))
  // Has to be in place before the page loads, so that the program finds this shell when it starts.
  // Cards handed to it end up in the array above.
  await page.addInitScript(() => {
    const { takeCard } = globalThis as unknown as { takeCard: (card: unknown) => Promise<void> }
    Object.assign(globalThis, { phoneShell: { shareCard: takeCard } })
  })
  const { order } = await shareSale(service)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/sales/sale-order-detail?id=${order.id}`)
  await top.getByRole('button', { name: '更多' }).click()
  const ready = page.waitForResponse(/code\/card/)
  await page.getByText('分享', { exact: true }).last().click()
  await ready
  const send = page.getByRole('button', { name: '发送给微信好友' })
  await send.click()
  await expect.poll(() => cards.length).toBe(1)

  service.faults.add('/share/code/card', { delay: 1000 })
  // Waiting starts before the click, or a quick answer could be missed.
  const made = page.waitForResponse(/code\/card/)
  await send.click()
  await phone.back()
  await expect(send).toBeHidden()
  await made
  // Gives the page time to act on the late card; checking at once would prove nothing.
  await page.waitForTimeout(200)
  expect(cards).toHaveLength(1)
})
