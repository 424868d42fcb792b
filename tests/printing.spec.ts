/*
 * Follows a sales slip from the phone's screens to a printer by two ways. A Bluetooth printer is
 * faked inside the page and its bytes are read back as text, while a cloud printer is judged by
 * the print tasks that land in the service's books. Several tests make a request fail, lag or lose
 * its answer, through the service's fault list or a page route. Where a fault is added matters,
 * because an earlier request to the same address could meet it instead.
 */
import type { Page } from '@playwright/test'
import { Client } from '../service/testing'
import { expect, OWNER, test } from './fixtures'

/** A receipt printer within reach, which keeps what it gets. */
async function plugInPrinter(page: Page) {
  // An init script runs before the page's own scripts and again in each new document, so the fake
  // is there when the app looks for it, and the collected bytes start empty after a full load.
  await page.addInitScript(() => {
    const bytes: number[] = []
    const nothing = () => Promise.resolve(undefined)
    const bluetooth = {
      open: nothing,
      scan(report: (devices: object[]) => void) {
        report([{ deviceId: 'AA:01', name: '小票机', rssi: -50 }])
        return nothing()
      },
      stopScan: nothing,
      connect: nothing,
      disconnect: nothing,
      write(_: string, packet: Uint8Array) {
        bytes.push(...packet)
        return nothing()
      },
    }
    Object.assign(window, { phoneShell: { bluetooth }, printed: bytes })
  })
  // The reader decodes all the bytes in one go, since a Chinese character takes two bytes in GBK
  // and may be split between packets. Reading clears nothing, so a later call also returns the
  // earlier slips.
  return () =>
    page.evaluate(() =>
      new TextDecoder('gbk').decode(new Uint8Array((window as unknown as { printed: number[] }).printed)),
    )
}

/**
 * Signs in with a client of its own and takes the first order that isn't void among the first
 * eight listed. With none there it gives undefined, so the books need a valid sale on that page.
 */
async function findSale(service: ConstructorParameters<typeof Client>[0]) {
  const client = new Client(service)
  await client.signIn()
  const { list } = await client.get('/tenant/sales/sales/sale-order/list', { page: 1, pageSize: 8 })
  return list.find((order: { isVoid?: number }) => !order.isVoid)
}

test('a printer whose binding got no answer is looked for, and counts as bound', async ({ phone }) => {
  const { page, top, service } = phone
  await phone.openAs(OWNER, 'pages/mine/print-devices')
  await top.getByRole('button', { name: '绑定设备' }).click()
  const sheet = page.getByRole('dialog', { name: '云打印机' })
  await sheet.getByLabel('机器码').fill('YD80260003')
  await sheet.getByLabel('校验码').fill('260003')
  // The reply to the bind is lost, so the success message has to come from finding the printer
  // afterwards, not from this request.
  service.faults.add('/cloud-printer/bind', { loseReply: true })
  await sheet.getByRole('button', { name: '绑定设备' }).click()
  await expect(phone.toast).toHaveText('绑定成功')
  await expect(sheet).toBeHidden()
  await expect(top.getByText('YD80260003').first()).toBeVisible()
})

test('a sale just saved prints on the printer in the pocket, also when it has not loaded yet', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const readPaper = await plugInPrinter(page)
  const order = await findSale(service)
  await phone.openAs(OWNER, 'pages/mine/bluetooth-printer')
  await top.getByRole('button', { name: '搜索打印机' }).click()
  await top.getByRole('button', { name: '小票机' }).click()
  await expect(top.getByText('已连接')).toBeVisible()
  await top.getByRole('button', { name: '操作' }).click()
  await page.getByRole('button', { name: '打印测试页' }).click()
  await expect(phone.toast).toHaveText('测试页已发送')
  expect(await readPaper()).toContain('数字：0123456789  ￥128.50')

  // The completion screen opens without its order. The slip below still carries the order number,
  // so tapping print has to fetch the order again.
  service.faults.add('/tenant/sales/sales/sale-order/view', { status: 502 })
  await phone.openWith(`pages/common/doc-success?docType=sale_order&id=${order.id}`)
  await expect(top.getByRole('button', { name: '加载失败，点击重试' })).toBeVisible()
  await top.getByRole('button', { name: '打印设置' }).click()
  await page.getByRole('button', { name: /^打印机/ }).click()
  await page.getByRole('option', { name: '小票机' }).last().click()
  await page.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '打印', exact: true }).click()
  await expect(phone.toast).toHaveText('已发送到蓝牙打印机')
  const paper = await readPaper()
  expect(paper).toContain(`单据编号：${order.orderNo}\n`)
  expect(paper).toContain('1. ')
})

test('a slip shows what another counter has changed, and an old one is printed only when wanted', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const readPaper = await plugInPrinter(page)
  const { id } = await findSale(service)
  await phone.openAs(OWNER, 'pages/mine/bluetooth-printer')
  await top.getByRole('button', { name: '搜索打印机' }).click()
  await top.getByRole('button', { name: '小票机' }).click()
  await expect(top.getByText('已连接')).toBeVisible()
  await phone.openWith(`pages/sales/sale-order-print?id=${id}`)
  const choosePrinter = async () => {
    await top.getByRole('button', { name: /^打印机/ }).click()
    await page.getByRole('button', { name: /^小票机/ }).click()
  }
  await choosePrinter()

  // The remark changes while the print screen is already open, so it reaches the paper only if the
  // order is read again when printing.
  const remark = (text: string) =>
    phone.sendElsewhere('/tenant/sales/sales/sale-order/update-remark', { id, remark: text })
  const print = top.getByRole('button', { name: '打印', exact: true })
  await remark('少一箱')
  await print.click()
  await expect(phone.toast).toHaveText('已发送到蓝牙打印机')
  expect(await readPaper()).toContain('备注：少一箱')

  service.faults.add('/sale-order/view', { drop: true })
  await print.click()
  await page.getByRole('button', { name: '取消' }).click()
  // The paper still holds the first slip, which accounts for the one match. A second match would
  // mean that the cancelled slip was printed as well.
  expect((await readPaper()).match(/少一箱/g)).toHaveLength(1)

  // Nobody is asked about an old slip that can't be printed anyway.
  const printers = JSON.stringify([{ deviceId: 'AA:01', name: '小票机', connected: false }])
  await page.evaluate((text) => localStorage.setItem('kivo_ble_printers', text), printers)
  await choosePrinter()
  service.faults.add('/sale-order/view', { drop: true })
  await print.click()
  await expect(phone.toast).toContainText('蓝牙打印机未连接')
})

test('a slip goes to the printer of the shop, and no more once that is removed', async ({ phone }) => {
  const { page, top, service } = phone
  const order = await findSale(service)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/common/doc-success?docType=sale_order&id=${order.id}`)
  await page.waitForLoadState('networkidle')
  // Counted after the page has gone quiet, as the base for the double tap below, which may add
  // just one task.
  const tasks = service.books.printTasks.all().length
  const print = top.getByRole('button', { name: '打印', exact: true })
  // The service answers between the two taps.
  await print.dblclick({ delay: 150 })
  await expect(phone.toast).toHaveText('打印任务已下发')
  // Waiting until the button works again gives a second task the time to show up before the count.
  await expect(print).toBeEnabled()
  expect(service.books.printTasks.all()).toHaveLength(tasks + 1)

  await top.getByRole('button', { name: '打印设置' }).click()
  // The button that opened the sheet has the same name, so the last match is taken to reach the
  // one inside the sheet.
  await page.getByRole('button', { name: '打印设置' }).last().click()
  await phone.expectPage('pages/mine/print-settings')
  await top.getByRole('button', { name: '云打印机' }).click()
  await top.getByRole('button', { name: '移除' }).first().click()
  await page.getByRole('button', { name: '移除' }).last().click()
  await expect(phone.toast).toHaveText('已移除')
  await phone.back()
  await phone.back()
  await phone.expectPage('pages/common/doc-success')
  // The sheet opened before the trip to the settings is still there and has to be closed before
  // the print button is tapped.
  await page.getByRole('button', { name: '关闭' }).click()
  await print.click()
  await expect(phone.toast).toHaveText('请选择目标打印机')
})

test('a printer whose removal got no answer is no longer offered', async ({ phone }) => {
  const { page, top, service } = phone
  const { id } = await findSale(service)
  await phone.openAs(OWNER)
  await phone.openWith(`pages/sales/sale-order-print?id=${id}`)
  await top.getByRole('button', { name: /^打印机/ }).click()
  const sheet = page.getByRole('dialog', { name: '选择打印机' })
  await expect(sheet.getByText('仓库标签机')).toBeVisible()
  service.faults.add('/cloud-printer/remove', { loseReply: true })
  await sheet.getByRole('button', { name: '移除' }).last().click()
  await page.getByRole('button', { name: '移除' }).last().click()
  await expect(sheet.getByText('仓库标签机')).toHaveCount(0)
})

test('on a bad line the completion screen speaks plainly, and open options fill up when they come', async ({
  phone,
}) => {
  const { page, service } = phone
  const { id } = await findSale(service)
  await phone.openAs(OWNER)
  service.faults.add('/tenant/sales/sales/sale-order/view', { drop: true })
  // The Promise constructor runs its callback at once, so both placeholders hold the real resolve
  // functions before anything calls them. They set the order of events: the sheet opens with
  // nothing loaded, then the print settings arrive, and the failed template reply comes last.
  let refusePaper = () => {}
  const isTold = new Promise<void>((resolve) => (refusePaper = resolve))
  service.faults.add('/template/detail', { status: 502, meanwhile: () => isTold })
  let answer = () => {}
  const isDue = new Promise<void>((resolve) => (answer = resolve))
  // Holds the print settings back until answer() is called, so the sheet is seen first with 请选择 in
  // it.
  await page.route('**/basic/print-setting', (route) => isDue.then(() => route.continue()))
  await phone.openWith(`pages/common/doc-success?docType=sale_order&id=${id}`)
  await phone.top.getByRole('button', { name: '打印设置' }).click()
  const [printer, template] = [/^打印机/, /^模板/].map((name) => page.getByRole('button', { name }))
  await expect(printer!).toContainText('请选择')
  answer()
  await expect(phone.toast).toHaveText('单据信息加载失败，请返回重试')
  refusePaper()
  await expect(printer!).toContainText('前台小票机')
  await expect(template!).toContainText('销售单A4模板')

  // The paper that wasn't told is asked for again.
  const paper = page.waitForResponse(
    (response) => response.ok() && response.url().includes('/template/detail'),
  )
  // The wait for the response starts before this tap; started after it, a quick reply could be
  // missed.
  await page.getByRole('button', { name: '确定' }).click()
  await paper
})

test('a print screen prints what it was opened with, also before it knows the paper', async ({ phone }) => {
  const { page, top, service } = phone
  const { id } = await findSale(service)
  const template = service.books.templates.all().find(({ name }) => name === '销售单小票 80mm模板')!
  // A printer that isn't the default is chosen, so the task can name it only if the address was
  // followed.
  const printer = service.books.printers.all().find(({ isBound, isDefault }) => isBound && !isDefault)!
  printer.isOnline = true
  await phone.openAs(OWNER)
  // The template's details stay away for five seconds, so the print is tapped before the paper is
  // known.
  service.faults.add('/template/detail', { delay: 5000 })
  const query = new URLSearchParams({
    id,
    templateId: `${template.id}`,
    printerId: `${printer.id}`,
    copies: '150',
  })
  await phone.openWith(`pages/sales/sale-order-print?${query}`)
  await expect(top.getByRole('button', { name: /^打印机/ })).not.toContainText('请选择')
  await top.getByRole('button', { name: '打印', exact: true }).click()
  await expect
    .poll(() => service.books.printTasks.all())
    .toMatchObject([{ printerId: printer.id, pcopy: 150 }])
  await expect(page.locator('iframe')).toHaveAttribute('src', new RegExp(`templateId=${template.id}&`))
  // The opened count of 150 was printed as it came, but the stepper keeps its own limit: one tap
  // on 增加 turns 150 into 99, not 151.
  await top.getByRole('button', { name: '增加' }).click()
  await expect(top.getByLabel('数量')).toHaveValue('99')
})

test('on a slow line a print is not taken away again, by a template picked before or a second tap', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const { id } = await findSale(service)
  for (const printer of service.books.printers.all()) printer.isOnline = true
  await phone.openAs(OWNER)
  await phone.openWith(`pages/sales/sale-order-print?id=${id}`)
  const pick = top.getByRole('button', { name: /^模板/ })
  await expect(pick).toContainText('销售单A4模板')
  await page.waitForLoadState('networkidle')
  service.faults.add('/template/detail', { delay: 1000 })
  // Slows the loading of addresses with ?v= by 1.5 seconds, on top of the one second for the
  // template's details, so the print is tapped while the new template is still on its way. The
  // catch ignores requests that are gone by the time they may continue.
  await page.route(/[?]v=/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500))
    await route.continue().catch(() => {})
  })
  await pick.click()
  await page.getByRole('option', { name: '销售单小票 80mm模板' }).click()
  await top.getByRole('button', { name: '打印', exact: true }).click()
  await expect.poll(() => service.books.printTasks.all()).toHaveLength(1)
  await expect(top.getByRole('button', { name: '打印中...' })).toBeDisabled()
})

test('a shop without cloud printing chooses its pocket printer once, not after every sale', async ({
  phone,
}) => {
  const { page, top, service } = phone
  await plugInPrinter(page)
  let readings = 0
  await page.route('**/basic/print-setting', async (route) => {
    readings++
    const response = await route.fetch()
    // Only the cloud printing fields are replaced; the rest of the real reply goes through, so the
    // page sees an ordinary shop without such printers.
    const { data, ...reply } = await response.json()
    const without = { cloudPrinters: [], printerSettings: [], swaiotEnabled: false }
    await route.fulfill({ response, json: { ...reply, data: { ...data, ...without } } })
  })
  await phone.openAs(OWNER, 'pages/mine/bluetooth-printer')
  await top.getByRole('button', { name: '搜索打印机' }).click()
  await top.getByRole('button', { name: '小票机' }).click()
  await expect(top.getByText('已连接')).toBeVisible()
  await phone.openWith('pages/mine/print-settings')
  await top.getByRole('button', { name: '小票(58/80mm)' }).click()
  // Taken just before the choice, since opening the screen may itself read the settings; after it
  // the count must stay the same.
  const before = readings
  await page.getByRole('option', { name: '小票机' }).click()
  await expect(phone.toast).toHaveText('已设为本机蓝牙')
  await expect(top.getByText('小票机（本机蓝牙）')).toBeVisible()
  // The phone keeps it: that needs no line.
  await page.waitForTimeout(200)
  expect(readings).toBe(before)

  const { id } = await findSale(service)
  await phone.openWith(`pages/common/doc-success?docType=sale_order&id=${id}`)
  // No printer is picked on this screen, so the slip can go out only by the choice made in the
  // settings.
  await top.getByRole('button', { name: '打印', exact: true }).click()
  await expect(phone.toast).toHaveText('已发送到蓝牙打印机')
})
