/*
 * Works the drawers for serials and batches, and the chips and pictures of a line, against a
 * running service. `line` builds the address of the gallery page with the goods and options,
 * `openInShop` opens it, and `held` reads what the host has stored, which is the proof that a
 * drawer handed its result on. Faults added to the service delay or break the next calls to a
 * path, so they must be in place before the tap that sends the request. Stock, warehouses and
 * goods come from the service's own books.
 */
import type { Page } from '@playwright/test'
import { showBarcode } from './gallery/ean'
import { expect, test } from './gallery/fixtures'

// The drawers over a line whose host stores what they report, as the editors do.
const line = (name: string, more: { serials?: string; used?: string; extra?: object } = {}) => {
  // `extra` travels as JSON, the rest as plain text. With `used` set to S1 the query holds `name`,
  // `used=S1` and `extra=%7B%7D`; a key that wasn't given is left out.
  const { extra = {}, ...query } = more
  const values = Object.entries({ name, ...query, extra: JSON.stringify(extra) })
  // Values are encoded because a `&` or `=` within one would otherwise cut the query apart.
  return `drawers?${values.map(([key, value]) => `${key}=${encodeURIComponent(value)}`).join('&')}`
}
const drawer = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })
const held = (page: Page) => page.locator('#line')
const toast = (page: Page) => page.getByRole('alert')

test('serials are typed, picked from stock and made as a run; another warehouse takes its own away', async ({
  page,
  openInShop,
}) => {
  await openInShop(line('无线鼠标', { used: 'SN430008' }))
  await page.getByRole('button', { name: '序列号' }).click()
  const serials = drawer(page, '添加序列号')
  const box = serials.getByPlaceholder('输入序列号')
  const rows = serials.getByRole('listitem')

  // Each answer differs from the one before it, so a message still on the screen can't pass for
  // the new one.
  const type = async (serial: string, answer: string) => {
    await box.fill(serial)
    await box.press('Enter')
    await expect(toast(page)).toHaveText(answer)
  }
  await type(' NEW-1 ', '已添加')
  await expect(box).toHaveValue('')
  // Refused as a repeat although it was first typed with spaces around it: serials are trimmed
  // before they are kept.
  await type('NEW-1', '该序列号已选择')
  await type('SN430008', '该序列号已被本单其它商品使用')
  await type('SN432012', '序列号已被【蓝牙耳机-入耳式】占用，不能添加')
  // A refused serial stays in the box to be corrected, while an accepted one empties it.
  await expect(box).toHaveValue('SN432012')
  // The host has the serial before the drawer is confirmed.
  await expect(held(page)).toHaveText('主仓库：NEW-1')

  // What is ticked replaces the list; it began with what was there.
  await serials.getByLabel('更多添加方式').click()
  await page.getByText('从库存中选择').click()
  const stock = drawer(page, '库内选择')
  const choices = stock.getByRole('checkbox')
  await stock.getByPlaceholder('请扫描/输入序列号').fill('43001')
  await expect(choices).toHaveText(['SN430012', 'SN430011', 'SN430010'])
  await stock.getByText('全选').click()
  await expect(stock.getByText('取消全选')).toBeVisible()
  // NEW-1 was there already and 全选 added three, which makes four; without the first of them, three
  // are left for the button to show.
  await choices.first().click()
  await stock.getByRole('button', { name: '确认（3）' }).click()
  await expect(toast(page)).toHaveText('已选择 3 个序列号')

  await serials.getByLabel('更多添加方式').click()
  await page.getByText('批量生成').click()
  const run = drawer(page, '批量生成')
  await run.getByRole('button', { name: '确认' }).click()
  await expect(toast(page)).toHaveText('请输入起始号')
  await run.getByPlaceholder('请输入起始序列号').fill('RUN099')
  await run.getByPlaceholder('10').fill('7')
  // The count of digits is kept, so RUN099 is followed by RUN100, and seven numbers end at RUN105.
  // The preview shows the first two and the last; the leading figure is the row.
  await expect(run.getByRole('listitem')).toHaveText(['1RUN099', '2RUN100', '⋮', '7RUN105'])
  await run.getByRole('button', { name: '添加 7 个序列号' }).click()
  await expect(rows).toHaveCount(10)

  await serials.getByLabel('切换仓库').click()
  await drawer(page, '选择仓库').getByText('冷藏仓').click()
  // Of the ten rows the three that came from the stock drawer go, and the seven of the run stay.
  await expect(rows).toHaveCount(7)
  await serials.getByLabel('移除 RUN100').click()
  await serials.getByRole('button', { name: '确认' }).click()
  await expect(serials).toBeHidden()
  await expect(held(page)).toHaveText('冷藏仓：RUN099、RUN101、RUN102、RUN103、RUN104、RUN105')
})

test('what a line held stays with another warehouse, unless it lies in the old one', async ({
  page,
  openInShop,
  server,
}) => {
  await openInShop(line('无线鼠标', { serials: 'NEW-1,SN430012,SN430011' }))
  // Opens the drawer from the line first, so it can be used only while the drawer is closed.
  const moveTo = async (place: string) => {
    await page.getByRole('button', { name: '序列号' }).click()
    await drawer(page, '添加序列号').getByLabel('切换仓库').click()
    await drawer(page, '选择仓库').getByText(place).click()
  }
  await moveTo('冷藏仓')
  // SN430012 and SN430011 lie in the old warehouse; NEW-1 is in no stock and stays.
  await expect(toast(page)).toHaveText('仓库已切换，已移除 2 个原仓库的序列号')
  await expect(held(page)).toHaveText('冷藏仓：NEW-1')
  await drawer(page, '添加序列号').getByRole('button', { name: '确认' }).click()
  // Where that can't be told, nothing is kept.
  server.service.faults.add('/tenant/inventory/query/sn/list', { status: 500 })
  await moveTo('总店')
  // The failed query leaves open where NEW-1 lies, so it goes too.
  await expect(held(page)).toHaveText('总店：')
})

test('a serial that is typed when the drawer is confirmed comes along', async ({ page, openInShop }) => {
  await openInShop(line('无线鼠标'))
  const serials = drawer(page, '添加序列号')
  const confirmWith = async (serial: string) => {
    await page.getByRole('button', { name: '序列号' }).click()
    await serials.getByPlaceholder('输入序列号').fill(serial)
    // No Enter comes before this tap: confirming has to add what is still in the box.
    await serials.getByRole('button', { name: '确认' }).click()
  }
  await confirmWith('LAST-1')
  await expect(serials).toBeHidden()
  await expect(held(page)).toHaveText('主仓库：LAST-1')
  // Told once, one that can't be added holds nobody up.
  await confirmWith('SN432012')
  await expect(toast(page)).toContainText('不能添加')
  // The refused serial is still in the box, but this second tap closes the drawer without it.
  await serials.getByRole('button', { name: '确认' }).click()
  await expect(serials).toBeHidden()
  await expect(held(page)).toHaveText('主仓库：LAST-1')
})

test('serials that come faster than they are checked, or many at once, stay apart', async ({
  page,
  openInShop,
  server,
}) => {
  await openInShop(line('无线鼠标'))
  await page.getByRole('button', { name: '序列号' }).click()
  const serials = drawer(page, '添加序列号')
  const box = serials.getByPlaceholder('输入序列号')
  // A scanner that types waits for nobody.
  server.service.faults.add('/tenant/inventory/query/sn/list', { delay: 500 })
  // The keys go to whatever has the focus, without the waiting that `fill` does. A box that lost
  // its focus or was locked during a check would lose serials here.
  await box.focus()
  for (const serial of ['GUN-1', 'GUN-2', 'GUN-3']) {
    await page.keyboard.type(serial)
    await page.keyboard.press('Enter')
  }
  // One message for all three: the serials wait for their turn and are reported together.
  await expect(toast(page)).toHaveText('已添加 3 个序列号')
  // Lines part the serials, not spaces: LIST 2026 0002 is a single one, and the line break at the
  // end adds none. Two of the four are taken by other goods.
  await page.evaluate(() => navigator.clipboard.writeText('LIST-1\nSN432012\nSN432011\nLIST 2026 0002\n'))
  await page.keyboard.press('ControlOrMeta+V')
  await page.keyboard.press('Enter')
  await expect(toast(page)).toContainText('已添加 2 个，2 个未添加：序列号已被【蓝牙耳机-入耳式】占用')
  // The next one takes the place of those that were refused.
  await expect(box).toHaveValue('SN432012, SN432011')
  // Typed straight over the refused text, with no step to clear it; were it appended, the serial
  // would not be GUN-4.
  await page.keyboard.type('GUN-4')
  await page.keyboard.press('Enter')
  await expect(held(page)).toHaveText('主仓库：GUN-1、GUN-2、GUN-3、LIST-1、LIST 2026 0002、GUN-4')
})

test('serials that come in must not be in stock; a failed check keeps the text', async ({
  page,
  openInShop,
  server,
}) => {
  await openInShop(line('无线鼠标', { serials: 'A1, A1,,B2', extra: { snMode: 'in', whClearAll: true } }))
  await page.getByRole('button', { name: '序列号' }).click()
  const serials = drawer(page, '添加序列号')
  const box = serials.getByPlaceholder('输入序列号')
  // The repeated A1 and the empty entry between the commas are gone; the figure in front is the
  // row.
  await expect(serials.getByRole('listitem')).toHaveText(['1A1', '2B2'])
  await box.fill('SN430012')
  // The 1 limits the fault to a single request, so the second tap gets a true answer for the same
  // text.
  server.service.faults.add('/tenant/inventory/query/sn/list', { status: 500 }, 1)
  await serials.getByRole('button', { name: '添加', exact: true }).click()
  await expect(toast(page)).toHaveText('序列号校验失败')
  await serials.getByRole('button', { name: '添加', exact: true }).click()
  await expect(toast(page)).toHaveText('序列号 SN430012 已在库中，不能重复入库')
  await serials.getByLabel('更多添加方式').click()
  await expect(page.getByText('批量生成')).toBeVisible()
  // The entry above it is awaited first: in a menu not yet open, this one would be missing anyway.
  await expect(page.getByText('从库存中选择')).toHaveCount(0)
  await page.getByText('取消').click()
  const moveTo = async (place: string) => {
    await serials.getByLabel('切换仓库').click()
    await drawer(page, '选择仓库').getByText(place).click()
    // With `whClearAll` a move empties the list whatever lies in it, so the host shows the new
    // warehouse and nothing after it.
    await expect(held(page)).toHaveText(`${place}：`)
  }
  await moveTo('总店')
  // What is still being checked doesn't come into the emptied list: it waits in the box.
  server.service.faults.add('/tenant/inventory/query/sn/list', { delay: 2000 }, 1)
  const answer = page.waitForResponse(/sn\/list/)
  await box.fill('LATE')
  await serials.getByRole('button', { name: '添加', exact: true }).click()
  await moveTo('主仓库')
  // The move above takes place within the two seconds of delay. Only once the late answer is in
  // does it mean something that LATE is still in the box.
  await answer
  await expect(box).toHaveValue('LATE')
  // Otherwise confirming would add LATE after all.
  await box.fill('')
  await serials.getByRole('button', { name: '确认' }).click()
  await expect(serials).toBeHidden()
  await expect(held(page)).toHaveText('主仓库：')
})

test('a scanned serial is checked like a typed one; what answers after the drawer closed is dropped', async ({
  page,
  openInShop,
  server,
}) => {
  await openInShop(line('无线鼠标'))
  await page.evaluate(showBarcode, '6901234567892')
  await page.getByRole('button', { name: '序列号' }).click()
  const serials = drawer(page, '添加序列号')
  await serials.getByText('将序列号置于框内自动扫描').click()
  // Row 1 followed by the code 6901234567892.
  await expect(serials.getByRole('listitem')).toHaveText(['16901234567892'])

  server.service.faults.add('/tenant/inventory/query/sn/list', { delay: 1000 }, 1)
  await serials.getByPlaceholder('输入序列号').fill('LATE')
  await serials.getByPlaceholder('输入序列号').press('Enter')
  await serials.getByRole('button', { name: '确认' }).click()
  await expect(toast(page)).toHaveText('序列号校验中，请稍候')
  // The request is already out, but its answer is held back for a second, so waiting can still
  // begin here.
  const answer = page.waitForResponse(/sn\/list/)
  await page.goBack()
  await expect(serials).toBeHidden()
  // The drawer is opened again before the answer arrives, so that a late serial would have a list
  // to slip into.
  await page.getByRole('button', { name: '序列号' }).click()
  await answer
  await serials.getByRole('button', { name: '确认' }).click()
  await expect(held(page)).toHaveText('主仓库：6901234567892')
})

test('serials that are only looked at can not be changed', async ({ page, openInShop }) => {
  await openInShop(line('无线鼠标', { serials: 'A1,B2', extra: { readonly: true } }))
  await page.getByRole('button', { name: '序列号' }).click()
  const serials = drawer(page, '序列号（查看）')
  await expect(serials.getByRole('listitem')).toHaveText(['1A1', '2B2'])
  // Exactly two buttons, one without text and 关闭: none to add or remove is left.
  await expect(serials.getByRole('button')).toHaveText(['', '关闭'])
  await serials.getByRole('button', { name: '关闭' }).click()
  await expect(serials).toBeHidden()
})

test('a line is split over batches, some made by hand', async ({ page, openInShop, server }) => {
  await openInShop(line('纯牛奶', { extra: { allowAdd: true } }))
  // The first of the name is the line's own; the open drawer has another 批次 button, which adds a
  // batch.
  const open = () => page.getByRole('button', { name: '批次', exact: true }).first().click()
  await open()
  const batches = drawer(page, '选择批次')
  const card = (name: string) => batches.locator('.batch').filter({ hasText: name })
  await card('P1503').getByLabel('增加').click()
  await card('P1503').getByLabel('增加').click()
  // A double tap must give one new batch, not two: N1 is filled in below and no second empty one
  // holds up the confirming.
  await batches.getByRole('button', { name: '批次', exact: true }).dblclick()
  await batches.getByRole('button', { name: '确认' }).click()
  await expect(toast(page)).toHaveText('请输入批次号')
  await batches.getByPlaceholder('请输入批次号').fill('N1')
  await batches.getByRole('button', { name: '确认' }).click()
  await expect(toast(page)).toHaveText('请选择生产日期')
  await batches.getByText('生产 请选择').click()
  await drawer(page, '生产日期').getByText('今天').click()
  await batches.getByRole('button', { name: '确认' }).click()
  await expect(batches).toBeHidden()
  // The dates are checked by their form only. The end of the pattern lets no third batch pass.
  await expect(held(page)).toContainText(/P1503\/\d{4}-\d\d-\d\d×2.00; N1\/\d{4}-\d\d-\d\d×1.00; $/)

  // Gone back from before the batches came, or after they failed, the line keeps its own.
  const text = (await held(page).textContent()) ?? ''
  server.service.faults.add('/tenant/inventory/query/batch/optional', { delay: 600 }, 1)
  await open()
  // Confirming before the batches are there is barred, so a half-loaded drawer can't replace what
  // the line holds.
  await expect(batches.getByRole('button', { name: '确认' })).toBeDisabled()
  await batches.getByLabel('返回').click()
  await expect(held(page)).toHaveText(text)
  server.service.faults.add('/tenant/inventory/query/batch/optional', { status: 500 }, 1)
  await open()
  // With nothing loaded, the two batches of the line itself, P1503 and N1, are still shown.
  await expect(batches.locator('.batch')).toHaveCount(2)
  await card('P1503').getByLabel('增加').click()
  await batches.getByText('批次加载失败，点击重试').click()
  await expect(batches.locator('.batch')).toHaveCount(4)
  // P1503 went from 2 to 3 before the retry and N1 has 1, which makes 4: loading again keeps what
  // was changed meanwhile.
  await expect(batches.locator('.total')).toHaveText('合计4')
})

test('a count begins with the whole stock and may go below zero', async ({ page, openInShop }) => {
  await openInShop(line('原味酸奶', { extra: { defaultFull: true, allowNegative: true } }))
  await page.getByRole('button', { name: '批次', exact: true }).click()
  const batches = drawer(page, '选择批次')
  await expect(batches.locator('.total')).not.toHaveText('合计0')
  const first = batches.locator('.batch').first()
  // Set to zero first, so the step down gives -1 whatever the stock was.
  await first.getByRole('textbox').fill('0')
  await first.getByLabel('减少').click()
  await expect(first.getByRole('textbox')).toHaveValue('-1')
  await batches.getByRole('button', { name: '确认' }).click()
  await expect(held(page)).toContainText('×-1.00')
})

test('chips of variants and the strip of pictures', async ({ page, openInShop, server }) => {
  await openInShop(line('纯棉圆领T恤'))
  const mark = page.getByRole('button', { name: '蓝色' })
  await mark.click()
  await page.getByText('圆领=0').click()
  await page.getByRole('button', { name: '红色' }).click()
  // The tap before counted for blue alone: red still shows 圆领=0, and blue keeps its mark.
  await expect(page.getByText('圆领=0')).toBeVisible()
  await expect(mark).toHaveClass(/is-marked/)

  const pictures = page.locator('.attachment-strip img')
  const add = async () => {
    const chooser = page.waitForEvent('filechooser')
    await page.getByLabel('添加附件').click()
    await (await chooser).setFiles('public/static/logo.webp')
  }
  server.service.faults.add('/tenant/upload/file', { status: 500 })
  await add()
  await expect(toast(page)).toHaveText('上传失败')
  for (let count = 1; count <= 5; count++) {
    await add()
    // The count starts from one although an upload failed before, so that one left no picture.
    // Each is awaited before the next is chosen.
    await expect(pictures).toHaveCount(count)
  }
  // Five is the most: the button goes at the fifth picture and returns once one is deleted.
  await expect(page.getByLabel('添加附件')).toHaveCount(0)
  await page.getByLabel('删除附件2').click()
  await expect(pictures).toHaveCount(4)
  await expect(page.getByLabel('添加附件')).toBeVisible()
  await page.getByLabel('查看附件1').click()
  await expect(page.locator('.van-image-preview')).toBeVisible()
})
