/*
 * Opens the print address three times: a plain visit that must draw the sheets without creating a
 * task, one with autoprint that must create a task per order, and one without a token that must
 * ask for sign-in.
 */
import { expect, OWNER, test } from './fixtures'

test('the print page shows what its address names, and hands it to the printer once asked to', async ({
  phone,
  page,
}) => {
  await phone.openAs(OWNER)
  const { books } = phone.service
  const token = await page.evaluate(() => localStorage.getItem('kivo_token')!)
  const orders = books.trades.all().filter(({ kind }) => kind === 'saleOrder')
  const ids = orders.slice(0, 2).map(({ id }) => id)
  const printer = books.printers.all()[0]!
  const open = (keys: Record<string, unknown>) => {
    const fragment = new URLSearchParams(Object.entries(keys).map(([key, value]) => [key, String(value)]))
    // The changing v makes the part before the # differ, so goto loads a new document instead of
    // merely moving to another fragment.
    return page.goto(`${phone.server.url}/?v=${Date.now()}#/tenant/print/render?${fragment}`)
  }
  const sheets = page.getByRole('img')
  const keys = { docType: 'sale_order', ids, copies: 2, printerId: printer.id, bare: 1 }
  await open({ ...keys, token })
  await expect(sheets).toHaveCount(2)
  // Two orders times two copies make the 4 in this label, though only two sheets are drawn.
  await expect(page.getByText(`${printer.name} · 4份`)).toBeVisible()
  const width = await sheets.first().evaluate((picture: HTMLImageElement) => picture.naturalWidth)
  expect(width).toBeGreaterThan(700)
  expect(books.printTasks.all()).toHaveLength(0)
  await open({ ...keys, token, autoprint: 1 })
  await expect(page.getByText('打印任务已下发')).toHaveCount(1)
  await expect.poll(() => books.printTasks.all()).toMatchObject(ids.map((bizId) => ({ bizId, pcopy: 2 })))
  await open(keys)
  await expect(page.getByText('请登录后打印')).toBeVisible()
  await expect(sheets).toHaveCount(0)
})
