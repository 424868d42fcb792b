/*
 * Checks the stock pages as the owner: the list with its totals, the expiring batches, the
 * printing of serial labels and the warnings. The tests hold back or fail single answers of the
 * service to see that one part of a page neither waits for another nor keeps figures that no
 * longer fit. Requests are awaited by promises made before the action that sends them, and texts
 * are read only after a retrying check has seen them filled.
 */
import { expect, OWNER, test } from './fixtures'

test('stock is searched with its totals, and each movement leads to its document', async ({ phone }) => {
  const { top, service } = phone
  // The returned function lets the held answer go. Until it is called the rows must already be
  // there, so the list can't be waiting for its totals.
  const answerTotals = service.faults.hold('/stock/stats')
  await phone.openAs(OWNER, 'pages/inventory/stock')
  await expect(top.locator('.rows button')).not.toHaveCount(0)
  answerTotals()
  await expect(top.locator('.totals')).not.toContainText('--')
  // Reading the text happens once, without retrying, so the check before it has to see the dashes
  // gone first.
  const whole = await top.locator('.totals').innerText()
  service.faults.add('/stock/stats', { status: 502 })
  await top.getByRole('searchbox').fill('天然矿泉水')
  await expect(top.locator('.rows button')).toHaveCount(1)
  // The totals of everything would belie the one row.
  await expect(top.locator('.totals')).toContainText('--')
  expect(whole).toContain('库存总量')

  await top.getByText('天然矿泉水').click()
  await phone.expectPage('pages/inventory/stock-detail')
  // Waits for a digit, as the next line takes whatever stands there. The first movement must then
  // show this same figure as its balance.
  await expect(top.locator('.stock')).toHaveText(/\d/)
  const stock = await top.locator('.stock').innerText()
  await top.getByText('库存流水').click()
  await expect(top.locator('.flow').first()).toContainText(`结存 ${stock.trim()}`)
  await top.locator('.flow', { hasText: '销售单' }).first().click()
  await phone.expectPage('pages/sales/sale-order-detail')
  await phone.back()
  await top.getByRole('button', { name: '全部仓库' }).click()
  await top.getByRole('option', { name: '主仓库' }).click()
  await top.getByText('成本明细').click()
  // The warehouse chosen above doesn't narrow the cost details, and the page has to say so.
  await expect(top).toContainText('全部仓库的明细')
})

test('a sheet shows the places of the batch that was tapped last', async ({ phone }) => {
  const { top, service } = phone
  await phone.openAs(OWNER)
  // What is in stock waits on the other tab.
  const asked = phone.page.waitForRequest(/query\/stock\/stats/)
  await phone.openWith('pages/inventory/stock?tab=1')
  await asked
  const rows = top.locator('.rows button')
  service.faults.add('/expiry/warehouseDetail', { status: 502 })
  await rows.first().click()
  // More than one dialog may be in the page, so only the visible one is taken.
  const sheet = top.getByRole('dialog').filter({ visible: true })
  await expect(sheet).toContainText('加载失败')
  await sheet.getByRole('button', { name: '重新加载' }).click()
  await expect(sheet.locator('li')).not.toHaveCount(0)
  await sheet.getByRole('button', { name: '关闭' }).click()

  await top.getByRole('button', { name: '排序' }).click()
  await top.getByRole('button', { name: '库存', exact: true }).click()
  // The chosen order becomes the label of the button itself. The exact match keeps longer names
  // that contain the same word out.
  await expect(top.getByRole('button', { name: '库存', exact: true })).toBeVisible()
})

test('labels are printed for the ticked serials, each so many times', async ({ phone }) => {
  const { top, toast } = phone
  await phone.openAs(OWNER, 'pages/inventory/sn-select')
  await expect(top.getByRole('checkbox')).not.toHaveCount(0)
  const asked = phone.page.waitForRequest(/sn\/list/)
  await top.getByRole('searchbox').press('Enter')
  // Enter has to ask the service again even though the search text hasn't changed.
  await asked
  await top.getByRole('button', { name: '打印' }).click()
  await expect(toast).toHaveText('请先勾选序列号')
  await top.getByRole('checkbox').first().click()
  await top.getByRole('checkbox').nth(1).click()
  await expect(top.getByRole('button', { name: '全选' })).toContainText('已选 2')
  await top.getByRole('button', { name: '每个 1 张' }).click()
  // Of the 150 copies typed only 99 are taken: two ticked serials at 99 each make the 198 labels
  // on the button.
  await top.getByRole('textbox').last().fill('150')
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '打印 198 张' }).click()
  await phone.expectPage('pages/inventory/sn-print')
  await expect(top).not.toContainText('缺少')
  await phone.back()
  // Printing uses up the selection, so coming back doesn't print the same labels again by a
  // careless tap.
  await expect(top.getByRole('checkbox', { checked: true })).toHaveCount(0)
})

test('warnings are narrowed by kind and category', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/inventory/warning')
  await expect(top.locator('.totals')).toBeVisible()
  await top.getByText('高于最高库存').click()
  await expect(top.locator('li').first()).toContainText('高于最高')
  // Finding none proves something only because the line before has already seen a row of the new
  // kind.
  await expect(top.locator('li', { hasText: '低于安全' })).toHaveCount(0)
  await top.getByRole('button', { name: '全部分类' }).click()
  await top.getByRole('button', { name: '未分类' }).click()
  await expect(top).toContainText('没有需要留意的库存')
})
