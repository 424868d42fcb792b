/*
 * Tests scanning with a real camera path: the browser is started with a film of barcodes in place
 * of its camera, and the pages read the codes from it. One worker makes the film once and its
 * tests share it. They follow the codes into the cart, the goods form, the parts of an assembly
 * and the search of a list. The film repeats, so a test can't count on which code is held up at a
 * given moment and has to retry or allow for more.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { filmCodes, type Scene } from './camera'
import { expect, OWNER, test as base } from './fixtures'

const TISSUES = '6941000130004'
const TEN_TISSUES = '6941000130011'

/** Held, gone, held again: two packs. Then ten in one, and two codes that nobody knows. */
const FILM: Scene[] = [
  [10, TISSUES],
  [8],
  [10, TISSUES],
  [8],
  [10, TEN_TISSUES],
  [8],
  [10, 'BOX-0815', 'Code128'],
  [25, 'https://shop.test/?g=7', 'QRCode'],
]

/**
 * Both fixtures live as long as the worker, because the film is named in the browser's launch
 * arguments and must exist before it starts. The flags give a fake camera, grant its use without
 * asking and play the film as its picture.
 */
const test = base.extend<object, { film: string }>({
  film: [
    async ({ playwright: _ }, use) => {
      // A folder of its own for each worker, so that parallel ones don't write over each other's
      // film.
      const folder = await mkdtemp(join(tmpdir(), 'film-'))
      await filmCodes(join(folder, 'codes.y4m'), FILM)
      await use(join(folder, 'codes.y4m'))
      // Runs when the worker ends, after the browser that reads the film has been closed.
      await rm(folder, { recursive: true })
    },
    { scope: 'worker' },
  ],
  launchOptions: [
    async ({ film, launchOptions }, use) =>
      use({
        ...launchOptions,
        args: [
          '--use-fake-device-for-media-stream',
          '--use-fake-ui-for-media-stream',
          `--use-file-for-fake-video-capture=${film}`,
        ],
      }),
    { scope: 'worker' },
  ],
})

test('goods held before the camera count once each time; a carton counts what is in it', async ({
  phone,
  page,
}) => {
  await phone.openAs(OWNER, 'pages/common/scan-code')
  const last = phone.top.locator('.last')
  const sheet = page.getByRole('dialog', { name: '商品库里没有这个条码' })
  // The unknown code comes after the packs and the carton, so the long wait covers the film up to
  // there.
  await expect(sheet).toContainText('BOX-0815', { timeout: 15_000 })
  await expect(last).toContainText('原木抽纸')
  // 1 + 1 + 10: the carton adds its content to the line of the single pack.
  await expect(last.locator('.count')).toHaveText('12')
  // The film may hold up BOX-0815 again before the other code comes. The short limits inside let
  // an attempt fail soon, and the sheet is then dismissed once more.
  await expect(async () => {
    await sheet.getByText('继续扫码').click({ timeout: 3000 })
    await expect(sheet).toContainText('https://shop.test/?g=7', { timeout: 3000 })
  }).toPass()
  // The film's camera has no light.
  await expect(phone.top.getByLabel('手电筒')).toHaveCount(0)
})

test('the cart is corrected and goes back past the camera; goods made of a code come in', async ({
  phone,
  page,
}) => {
  await phone.openAs(OWNER, 'pages/common/scan-code')
  const sheet = page.getByRole('dialog', { name: '商品库里没有这个条码' })
  await expect(sheet).toContainText('BOX-0815', { timeout: 15_000 })
  await sheet.getByText('新建商品').click()
  await phone.expectPage('pages/goods/form')
  // A missing key gives an empty text, so polling can begin before the cart is written.
  const stored = (key: string) => page.evaluate((name) => localStorage.getItem(name) ?? '', key)
  await expect(phone.top.getByLabel('条形码', { exact: true })).toHaveValue('BOX-0815')
  await phone.top.getByLabel('商品名称').fill('气泡水')
  await phone.top.getByRole('button', { name: '单位' }).click()
  await page.getByRole('button', { name: '罐', exact: true }).click()
  await phone.top.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/common/scan-code')
  // Saving the new goods puts them into the cart without another scan.
  await expect.poll(() => stored('scan_cart_sale')).toContain('气泡水')

  await phone.top.locator('footer .cart').click()
  await phone.expectPage('pages/common/scan-cart')
  await phone.top.getByText('气泡水').click()
  const line = page.getByRole('dialog').filter({ hasText: '单价' })
  await line.getByLabel('增加').click()
  await line.getByLabel('金额').fill('5')
  await line.getByLabel('金额').blur()
  // The amount is divided by the quantity: 5 for 2 cans gives 2.50 each.
  await expect(line.getByLabel('单价')).toHaveValue('2.50')
  await line.getByLabel('单价').fill('-5')
  await line.getByLabel('单价').blur()
  await expect(phone.toast).toContainText('“-5”不是有效的数字')
  // A refused number is dropped and the last good price comes back.
  await expect(line.getByLabel('单价')).toHaveValue('2.50')
  await line.getByText('保存').click()
  await expect(phone.top.locator('.line', { hasText: '气泡水' })).toContainText('¥2.50 × 2罐')
  await phone.top.getByLabel('移除原木抽纸').click()
  await phone.top.getByText('完成').click()
  await phone.expectPage('pages/index/index')
  // Arrays must agree in length, so this also shows that the removed tissues are gone from the
  // stored cart.
  expect(JSON.parse(await stored('scan_cart_sale'))).toMatchObject([{ price: 2.5, qty: 2, unitName: '罐' }])
})

test('serials are stored with their warehouse at once; a line that moves leaves them behind', async ({
  phone,
  page,
}) => {
  const mouse = {
    key: 'sale_sku_9_1',
    skuId: 9,
    name: '无线鼠标',
    price: 69,
    unitName: '个',
    enableSerial: 1,
  }
  // Runs before the page's own scripts, so the cart is there at the first reading. It would run
  // again on a reload and undo later changes.
  await page.addInitScript((cart) => localStorage.setItem('scan_cart_sale', cart), JSON.stringify([mouse]))
  await phone.openAs(OWNER, 'pages/common/scan-cart')
  const line = phone.top.locator('.line')
  // The stored line names no warehouse, so the page has to fill one in.
  await expect(line).not.toContainText('未选择')
  await line.click()
  const sheet = page.getByRole('dialog').filter({ hasText: '单价' })
  await sheet.getByText('去分配').click()
  for (const serial of ['SN-A1', 'SN-A2']) {
    await page.getByPlaceholder('输入序列号').fill(serial)
    await page.getByText('添加', { exact: true }).click()
    await expect(page.getByLabel(`移除 ${serial}`)).toBeVisible()
  }
  // Not confirmed, and the sheet not saved.
  await phone.back()
  // The first step back leaves the serials, the second the sheet of the line.
  await phone.back()
  await expect(line).toContainText('序列号 2')
  // The quantity follows the serials: 2 at 69 each.
  await expect(line).toContainText('¥138.00')

  await line.click()
  await sheet.getByText('出库仓库').click()
  await page.getByRole('option', { selected: false }).first().click()
  await sheet.getByText('保存').click()
  await expect(phone.toast).toHaveText('仓库已更换，请重新分配序列号')
  // Serials belong to the warehouse they were assigned in. After the change none is left, and the
  // quantity falls to 0 with them.
  await expect(line).toContainText('0个')
})

test('parts are scanned many in a row, or one at a time, at what their own unit costs', async ({
  phone,
  page,
}) => {
  await phone.openAs(OWNER, 'pages/inventory/assembly-add')
  await phone.top.getByRole('button', { name: '扫码添加' }).last().click()
  await phone.expectPage('pages/common/scan-code')
  const sheet = page.getByRole('dialog', { name: '商品库里没有这个条码' })
  await expect(sheet).toContainText('BOX-0815', { timeout: 15_000 })
  // The film runs on, and may hold the unknown code up again just then.
  const moment = { timeout: 1000 }
  // The sheet may open between the look and the press and cover the button. Each attempt therefore
  // starts with dismissing it, until the editor is on top.
  await expect(async () => {
    if (await sheet.isVisible()) await sheet.getByText('继续扫码').click(moment)
    await phone.top.getByRole('button', { name: /完成/ }).click(moment)
    await expect(phone.top).toHaveAttribute('data-route', 'pages/inventory/assembly-add', moment)
  }).toPass()
  const part = phone.top.locator('.part-line', { hasText: '原木抽纸' })
  // Several scans of the same goods come back as one line.
  await expect(phone.toast).toHaveText('已带回 1 条')
  const quantity = Number(await part.getByRole('textbox').inputValue())
  // One pass of the film gives 1 + 1 + 10. It may have begun again before the press, so 12 is the
  // least.
  expect(quantity).toBeGreaterThanOrEqual(12)
  // The price is found by the single pack's barcode, as the quantity is counted in packs even
  // where a carton was scanned.
  const { purchasePrice } = phone.service.books.goods
    .all()
    .flatMap(({ skus }) => skus.flatMap(({ prices }) => prices))
    .find(({ barcode }) => barcode === TISSUES)!
  await expect(phone.top.locator('.total-bar')).toContainText(`¥${(quantity * purchasePrice).toFixed(2)}`)

  await phone.openWith('pages/inventory/disassembly-add')
  await phone.top.getByRole('button', { name: '扫码添加' }).last().click()
  // Here nobody presses 完成: the first code found ends the scanning and comes back as a quantity of
  // 1.
  await expect(part.getByRole('textbox')).toHaveValue('1', { timeout: 15_000 })
  await expect(phone.top.locator('.total-bar')).toContainText(`¥${purchasePrice.toFixed(2)}`)
})

test('the light is offered where the camera has one', async ({ phone, page }) => {
  await page.addInitScript(() => {
    const asked: unknown[] = []
    // Put on the window so that the test can read from outside what the page asked of the camera.
    Object.assign(window, { asked })
    MediaStreamTrack.prototype.getCapabilities = () => ({ torch: true }) as MediaTrackCapabilities
    MediaStreamTrack.prototype.applyConstraints = (constraints) => {
      asked.push(constraints?.advanced?.[0])
      // Resolves as a camera with a light would, so the page may show it as switched on.
      return Promise.resolve()
    }
  })
  await phone.openAs(OWNER, 'pages/common/scan-code')
  const light = phone.top.getByLabel('手电筒')
  await light.click()
  await expect(light).toHaveAttribute('aria-pressed', 'true')
  expect(await page.evaluate(() => (window as unknown as { asked: unknown[] }).asked.at(-1))).toEqual({
    torch: true,
  })
})

test('a scanned code is looked for in the documents of all days', async ({ phone }) => {
  const { top } = phone
  await phone.openAs(OWNER, 'pages/sales/sale-order')
  await expect(top.locator('.document').first()).toBeVisible()
  await top.getByRole('button', { name: '扫码' }).click()
  await expect(phone.toast).toContainText('已清空日期筛选，按条码搜索')
  // Any code will do, since it depends on the film which one is read first.
  await expect(top.getByRole('searchbox')).toHaveValue(/^\w/)
  await top.getByRole('button', { name: '筛选' }).click()
  // The sheet shows the label of an empty start date, so the days are no longer limited.
  await expect(top.getByRole('dialog', { name: '筛选' })).toContainText('开始日期')
})

test('the goods list can be used while a scanned code is looked up', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/goods/list')
  phone.service.faults.add('/tenant/goods/goods/sku/byBarcode', { delay: 3000 })
  // The waiting begins before the press; a request sent at once would be missed otherwise.
  const lookUp = page.waitForRequest('**/sku/byBarcode*')
  await top.getByRole('button', { name: '扫码' }).click()
  await lookUp
  // The limit of two seconds is shorter than the delay of three, so a page blocked until the
  // answer would fail here. The answer still opens the goods afterwards.
  await top.getByRole('tab', { name: '套餐' }).click({ timeout: 2000 })
  await phone.expectPage('pages/goods/detail')
})
