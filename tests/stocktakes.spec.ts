/*
 * Follows stocktakes from the editor to the service's books: counting goods, saving, confirming,
 * and what happens when stock moves or somebody else acts in the meantime. The pages are driven in
 * the browser, while expected figures come straight from the same books that the service answers
 * from. Requests sent from elsewhere play the second person, and their place in the order of steps
 * is what most of the later tests are about. A saved line carries two figures, the book stock it
 * was set against and the stock that was counted; confirming applies the difference between them.
 */
import type { ScanCartLine } from '../src/pages/common/scan-hand-off'
import { placeKey, stockOf } from '../service/ledgers/stock'
import { expect, OWNER, test, type Phone } from './fixtures'
import { swipe } from './touch'

/**
 * Opened bare, the editor starts a new count; with an id in the query it opens a saved one.
 */
const EDITOR = 'pages/inventory/stocktake-add'

/**
 * Reads the ledger and not the page. Goods that never were in a warehouse have no entry there,
 * which counts as 0.
 */
const stockAt = ({ service: { books } }: Phone, skuId: number, warehouseId: number) =>
  stockOf(books).places.get(placeKey(skuId, warehouseId))?.qty ?? 0

const goodsOf = ({ service }: Phone) => service.books.goods.all()

/**
 * Goods whose count is a single number. The others need serials, batches or shelf lives, and so
 * another way of entering.
 */
const isPlain = ({ enableSerial, enableBatch, enableShelfLife }: ReturnType<typeof goodsOf>[number]) =>
  !enableSerial && !enableBatch && !enableShelfLife

/** As if they had been scanned: the editor takes them when it is shown. */
async function openWithScanned(phone: Phone, lines: Array<Partial<ScanCartLine>>) {
  // An init script runs for each document that loads. The mark in the session storage keeps it
  // from laying the same goods out again after the editor has taken them.
  await phone.page.addInitScript((cart) => {
    if (sessionStorage.getItem('scanned')) return
    sessionStorage.setItem('scanned', '1')
    localStorage.setItem('scan_draft_pending', 'stocktake')
    localStorage.setItem('scan_cart_sale', cart)
  }, JSON.stringify(lines))
  await phone.openAs(OWNER, EDITOR)
  // Returns only when the editor shows as many lines as were handed over, so callers can address
  // them by position.
  await expect(phone.top.locator('.count-line')).toHaveCount(lines.length)
}

/**
 * Takes the first variant only. The quantity of 1 is what a single scan would bring.
 */
const scanned = ({ id, name, unitId, skus }: ReturnType<typeof goodsOf>[number]) => ({
  ...{ goodsId: id, skuId: skus[0]!.id, name, unitId, unitName: '件', qty: 1 },
})

test.describe('with many goods', () => {
  // Forty plain goods are taken from these, and the slice would quietly give fewer if there
  // weren't enough.
  test.use({ goods: 60 })

  test('forty goods are counted by typing alone', async ({ phone }) => {
    const { page, top, service } = phone
    const goods = goodsOf(phone).filter(isPlain).slice(0, 40)
    await openWithScanned(phone, goods.map(scanned))
    // The keypad goes as soon as no box has the focus.
    await page.evaluate(() => {
      const watched = window as unknown as { left: number }
      watched.left = 0
      // When the focus goes from one box to another, the event names the box that receives it.
      // With none named the focus went nowhere, and that is what gets counted.
      addEventListener('focusout', (event) => (watched.left += event.relatedTarget ? 0 : 1), true)
    })
    await expect(top.locator('.number-box').first()).toHaveAttribute('enterkeyhint', 'next')
    await top.locator('.number-box').first().click()
    for (const at of goods.keys()) {
      // The keys go to whatever has the focus, with no box being picked: 100 into the first line,
      // 139 into the last. The numbers come out right only if Enter moves exactly one line on and
      // the typing replaces what stood in the box.
      await page.keyboard.type(String(100 + at))
      const line = top.locator('.count-line').nth(at)
      await expect(line).toBeInViewport({ ratio: 1 })
      // No Enter after the last line, because there is no next box and the focus may go. The
      // counter is read first, and then that Enter is pressed.
      if (at < 39) await page.keyboard.press('Enter')
    }
    expect(await page.evaluate(() => (window as unknown as { left: number }).left)).toBe(0)
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: '保存' }).click()
    await phone.expectPage('pages/inventory/stocktake')
    const { items } = service.books.stocktakes.all().at(-1)!
    expect(items.map(({ actualStock }) => actualStock)).toEqual(goods.map((_, at) => 100 + at))
    // The test never picked a warehouse, so it takes the one the record was saved with and
    // compares the book stock there.
    const { warehouseId } = service.books.stocktakes.all().at(-1)!
    expect(items.map(({ bookStock }) => bookStock)).toEqual(
      goods.map(({ skus }) => stockAt(phone, skus[0]!.id, warehouseId)),
    )
  })
})

test('what was not found is counted 0, serials and batches too', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  await phone.openAs(OWNER, EDITOR)
  // The editor picks a warehouse by itself once the list is loaded. Choosing another before that
  // could be overwritten.
  await expect(top.locator('.head-choice b')).not.toHaveText('请选择')
  const place = books.warehouses.all().find(({ name }) => name === '主仓库')!
  await top.locator('.head-choice').click()
  await page.getByRole('option', { name: place.name }).click()
  const alone = goodsOf(phone).filter(({ skus }) => skus.length === 1)
  // More than two in stock, since two serials are left in the list at the end and at least one has
  // to be gone.
  const inStock = ({ skus }: (typeof alone)[number]) => stockAt(phone, skus[0]!.id, place.id) > 2
  const plain = alone.find((goods) => isPlain(goods) && inStock(goods))!
  const batched = alone.find((goods) => goods.enableBatch && inStock(goods))!
  const serial = alone.find((goods) => goods.enableSerial && inStock(goods))!

  // Sheets can lie on top of each other; the last visible one is in front.
  const sheet = page.locator('.bottom-sheet:visible').last()
  // The list must hold exactly one card with this name before it returns, so later steps can't hit
  // a card of the previous search. The name is used as a pattern, so it has to be free of signs
  // with a meaning there.
  const search = async (name: string) => {
    await page.getByPlaceholder('名称/条形码/编号货号/简拼').fill(name)
    await expect(page.locator('.picker-card')).toHaveText([new RegExp(name)])
  }
  await page.getByRole('button', { name: '选择商品' }).click()
  // On a slow line the count is there before the book's stock is.
  await search(plain.name)
  // The book stock comes 900 ms late, so the 0 is typed and confirmed before it is known. It must
  // neither be lost nor be taken for an empty box.
  service.faults.add('/query/stock/list', { delay: 900 })
  await page.locator('.picker-card').getByLabel('增加').click()
  await sheet.locator('.number-box').fill('0')
  await sheet.getByRole('button', { name: '确定' }).click()

  await search(batched.name)
  await page.locator('.picker-card .choose button').click()
  await expect(page.locator('.batch').first()).toBeVisible()
  // Listing the boxes doesn't wait for them, hence the check for the first batch above.
  for (const box of await page.locator('.batch .number-box').all()) await box.fill('0')
  await page.getByRole('button', { name: '确认' }).click()

  // All serials of the books are offered; two of them are found.
  await search(serial.name)
  service.faults.add('/tenant/inventory/query/sn/list', { status: 500 }, 1)
  await page.locator('.picker-card .choose button').click()
  // Those that are missing from a list go out of stock: half of them are none.
  await expect(page.getByText('序列号加载失败')).toBeVisible()
  await expect(page.getByText('添加序列号')).toHaveCount(0)
  await page.getByRole('button', { name: '重试' }).click()
  const serials = page.getByRole('button', { name: /^移除 / })
  const stock = stockAt(phone, serial.skus[0]!.id, place.id)
  await expect(serials).toHaveCount(stock)
  // Removes the first entry again and again, as the list closes up after each click. With a stock
  // of 5 it runs three times and leaves two.
  for (let left = stock; left > 2; left--) await serials.first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '选好了' }).click()

  await expect(top.locator('.count-line')).toHaveCount(3)
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/inventory/stocktake')
  const { items } = books.stocktakes.all().at(-1)!
  // In the order of picking: plain, batched, serial. The lines counted 0 must be in the record,
  // because leaving them out would mean they were not counted at all.
  expect(items.map(({ actualStock, snList }) => [actualStock, snList.length])).toEqual([
    [0, 0],
    [0, 0],
    [2, 2],
  ])
})

test('a count is confirmed as its difference, and tells what has moved since', async ({ phone }) => {
  const { page, top, service } = phone
  const { books } = service
  // True when the stock in at least one line differs today from the book stock that was written
  // down.
  const moved = ({ items, warehouseId }: ReturnType<typeof books.stocktakes.all>[number]) =>
    items.some(({ skuId, bookStock }) => stockAt(phone, skuId, warehouseId) !== bookStock)
  const count = books.stocktakes
    .all()
    .find((record) => record.status === 0 && !record.isVoid && moved(record))!
  const stocks = () => count.items.map(({ skuId }) => stockAt(phone, skuId, count.warehouseId))
  // Taken before the confirmation, which changes the ledger; reading afterwards would leave
  // nothing to compare with.
  const before = stocks()
  await phone.openAs(OWNER, 'pages/inventory/stocktake')
  await top.locator('.stocktake').filter({ hasText: count.number }).click()
  await page.getByRole('button', { name: '确认盘点' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  const report = page.getByRole('dialog').filter({ hasText: '盘点已完成' })
  const { bookStock } = count.items.find((item, at) => item.bookStock !== before[at])!
  await expect(report).toContainText(`（录入时 ${bookStock} → 当前 `)
  await report.getByRole('button', { name: '知道了' }).click()
  await expect(top.locator('.state-mark')).toContainText('已完成')
  await expect(top.getByRole('button', { name: '确认盘点' })).toHaveCount(0)
  // The stock is not set to the counted number but moved by the difference found. With 10 in the
  // books, 8 counted and 7 left today, 5 remain: the two missing ones come off what is there now.
  expect(stocks()).toEqual(
    before.map((stock, at) => stock + count.items[at]!.actualStock - count.items[at]!.bookStock),
  )
})

test('what is sold while goods are counted is told before the count is saved', async ({ phone }) => {
  const { page, top, service } = phone
  const { stocktakes, warehouses } = service.books
  const goods = goodsOf(phone).find(({ name }) => name === '原木抽纸')!
  await openWithScanned(phone, [scanned(goods)])
  const here = warehouses.all().find(({ name }) => name === '总店')!
  const stock = () => stockAt(phone, goods.skus[0]!.id, here.id)
  const book = stock()
  const line = top.locator('.count-line')
  await expect(line).toContainText(`账面 ${book}`)
  // The count agrees with the books at this moment. The transfer that follows takes two away while
  // the editor is still open.
  await line.locator('.number-box').fill(String(book))
  const elsewhere = warehouses.all().find(({ id }) => id !== here.id)!
  const item = { skuId: goods.skus[0]!.id, unitId: goods.unitId, qty: 2 }
  const body = { fromWarehouseId: here.id, toWarehouseId: elsewhere.id, items: [item] }
  await phone.sendElsewhere('/tenant/inventory/stock/transfer/add', body)

  // Compared after the first press: that one may only warn, and must not save a record as well.
  const made = stocktakes.all().length
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('dialog')).toContainText(`「原木抽纸」账面 ${book} → ${book - 2}，请核对`)
  await page.getByRole('button', { name: '知道了' }).click()
  expect(stocktakes.all()).toHaveLength(made)
  await expect(line).toContainText(`账面 ${book - 2}`)
  // The book stock is brought up to date, but the typed count stays. With 10 at first, the line
  // now reads 8 in the books and 10 counted.
  await expect(line.locator('.number-box')).toHaveValue(String(book))
  // A fraction is refused with a message and the whole part is kept: with 10 at first, 8.6 is
  // typed and 8 is what gets saved.
  await line.locator('.number-box').fill(`${book - 2}.6`)
  await expect(phone.toast).toContainText('只能填整数')

  // Without an answer nobody is kept from saving.
  service.faults.add('/query/stock/list', { status: 502 }, Infinity)
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/inventory/stocktake')
  expect(stocktakes.all().at(-1)!.items).toMatchObject([{ bookStock: book - 2, actualStock: book - 2 }])
})

/** A count of one goods, of which two have left since. */
async function saveBeforeMove(phone: Phone) {
  const { stocktakes, warehouses } = phone.service.books
  const goods = goodsOf(phone).find(({ name }) => name === '原木抽纸')!
  const skuId = goods.skus[0]!.id
  const [here, elsewhere] = ['总店', '主仓库'].map((name) =>
    warehouses.all().find((place) => place.name === name)!,
  )
  const stock = () => stockAt(phone, skuId, here!.id)
  // Counts exactly what is there, so the record by itself holds no difference. The transfer has to
  // come after it: with 10 in stock the record says 10 against 10, and the ledger then says 8.
  const counted = { warehouseId: here!.id, items: [{ skuId, actualStock: stock() }] }
  await phone.sendElsewhere('/tenant/inventory/stock/check/add', counted)
  const item = { skuId, unitId: goods.unitId, qty: 2 }
  const moved = { fromWarehouseId: here!.id, toWarehouseId: elsewhere!.id, items: [item] }
  await phone.sendElsewhere('/tenant/inventory/stock/transfer/add', moved)
  // The stock is given as a function, so each call reads the ledger afresh. The id is that of the
  // newest record, which is the one just added.
  return { stock, id: stocktakes.all().at(-1)!.id }
}

test('goods of a saved count that are counted anew are set against the stock of today', async ({ phone }) => {
  const { page, top, service } = phone
  const { stock, id } = await saveBeforeMove(phone)
  const now = stock()
  await phone.openAs(OWNER)
  // Both answers to the same question. With 8 in stock today, correcting the old count saves 9
  // against the old 10, and a new count saves 8 against 8. The order matters: the first answer
  // leaves the old book stock in place, so the second round is asked the same again.
  for (const [answer, count, book] of [
    ['更正上次的盘点', now + 1, now + 2],
    ['刚才重新盘点的', now, now],
  ] as const) {
    await phone.openWith(`${EDITOR}?id=${id}`)
    await top.locator('.count-line .number-box').fill(String(count))
    await page.getByRole('button', { name: '保存' }).click()
    await expect(page.getByText(`「原木抽纸」账面 ${now + 2} → ${now}`)).toBeVisible()
    await page.getByRole('button', { name: answer }).click()
    await phone.expectPage('pages/inventory/stocktake')
    const { items } = service.books.stocktakes.get(id)!
    expect(items).toMatchObject([{ bookStock: book, actualStock: count }])
  }
})

test('a saved count that went to another warehouse and back is set against the stock of today', async ({
  phone,
}) => {
  const { page, top, service } = phone
  const { stock, id } = await saveBeforeMove(phone)
  await phone.openAs(OWNER)
  await phone.openWith(`${EDITOR}?id=${id}`)
  // Leaving the saved warehouse has to be confirmed, while the way back is expected to ask
  // nothing. Waiting for the name in the head ends each switch before the next begins.
  for (const name of ['主仓库', '总店']) {
    await top.locator('.head-choice').click()
    await page.getByRole('option', { name }).click()
    if (name === '主仓库') await page.getByRole('button', { name: '切换', exact: true }).click()
    await expect(top.locator('.head-choice')).toContainText(name)
  }
  await expect(top.locator('.count-line')).toContainText(`账面 ${stock()}`)
  await top.locator('.count-line .number-box').fill(String(stock()))
  // No question comes up here, since the trip has already fetched today's book stock. Without
  // that, the record would still hold the two that were moved away.
  await page.getByRole('button', { name: '保存' }).click()
  await phone.expectPage('pages/inventory/stocktake')
  const { items } = service.books.stocktakes.get(id)!
  expect(items).toMatchObject([{ bookStock: stock(), actualStock: stock() }])
})

test('a line is swiped aside to be taken out, or leaves by the mark on its picture', async ({ phone }) => {
  const { page, top } = phone
  await openWithScanned(phone, goodsOf(phone).filter(isPlain).slice(0, 3).map(scanned))
  // Kept as text, because after the removal the second position belongs to another line.
  const name = await top.locator('.count-line h3').nth(1).innerText()
  const { x, y } = (await top.locator('.count-line h3').nth(1).boundingBox())!
  // From 120 pixels right of the heading's edge to 20 left of it, at one height: a drag of 140
  // pixels to the left, which uncovers the button for deleting.
  await swipe(page, { x: x + 120, y: y + 5 }, { x: x - 20, y: y + 5 })
  await top.locator('.count-cell').nth(1).getByRole('button', { name: '删除' }).click()
  await expect(page.getByText(`确定删除「${name}」？`)).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.count-line')).toHaveCount(2)
  await expect(top.locator('.count-line h3').filter({ hasText: name })).toHaveCount(0)
  // The other way out, by the mark on the picture, asks for the same confirmation.
  await top.getByRole('button', { name: '移除' }).last().click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.locator('.count-line')).toHaveCount(1)
})

test('goods are not left out of a count because their stock comes late', async ({ phone }) => {
  const { page, top, service } = phone
  const goods = goodsOf(phone).find((found) => isPlain(found) && found.skus.length === 1)!
  await phone.openAs(OWNER, EDITOR)
  await expect(top.locator('.head-choice b')).not.toHaveText('请选择')
  await page.getByRole('button', { name: '选择商品' }).click()
  // Lasts until the faults are cleared, so the stock can't slip in by a retry before the sheet has
  // been looked at.
  service.faults.add('/query/stock/list', { status: 502 }, Infinity)
  await page.getByPlaceholder('名称/条形码/编号货号/简拼').fill(goods.name)
  await expect(page.locator('.picker-card')).toHaveText([new RegExp(goods.name)])
  await page.locator('.picker-card').getByLabel('增加').click()
  const sheet = page.locator('.bottom-sheet:visible').last()
  await expect(sheet).toContainText('账面 --')
  // The reading has failed, and is no longer on its way.
  const done = sheet.getByRole('button', { name: '确定' })
  await expect(done).toBeEnabled()
  service.faults.clear()
  // This press doesn't take the goods yet: it reads the stock again and shows it. Only the second,
  // with the figure in sight, puts the line into the count.
  await done.click()
  await expect(sheet).toContainText(/账面 [\d,]+/)
  await done.click()
  await page.getByRole('button', { name: '选好了' }).click()
  await expect(top.locator('.count-line')).toHaveCount(1)
})

test('variants that are on their way are not counted unseen', async ({ phone }) => {
  const { page, top, service } = phone
  const goods = goodsOf(phone).find((found) => isPlain(found) && found.skus.length > 1)!
  await phone.openAs(OWNER, EDITOR)
  await expect(top.locator('.head-choice b')).not.toHaveText('请选择')
  await page.getByRole('button', { name: '选择商品' }).click()
  await page.getByPlaceholder('名称/条形码/编号货号/简拼').fill(goods.name)
  // The card has its stock by now, so the only thing still on its way is the view of the goods
  // held next.
  await expect(page.locator('.picker-card')).toContainText('库存')
  const answer = service.faults.hold('/goods/mgr/view')
  await page.locator('.picker-card').getByRole('button', { name: '选规格' }).click()
  const sheet = page.locator('.bottom-sheet:visible').last()
  const done = sheet.getByRole('button', { name: '确定' })
  await expect(sheet.getByRole('status')).toHaveText('加载中…')
  // While the variants load there is nothing the user could have counted, so the sheet can't be
  // confirmed; the button opens up together with the boxes.
  await expect(done).toBeDisabled()
  answer()
  await expect(sheet.getByLabel('数量').first()).toBeVisible()
  await expect(done).toBeEnabled()
})

test('a count that somebody else has confirmed meanwhile offers nothing more', async ({ phone }) => {
  const { page, top, service } = phone
  const count = service.books.stocktakes.all().find(({ status, isVoid }) => !status && !isVoid)!
  // Nothing in common: each needs its whole width.
  const serials = ['SN430011', 'AB-77120', 'X9']
  // Written straight into the service's record, and therefore before the page that shows it is
  // opened.
  count.items[0]!.snList = serials
  await phone.openAs(OWNER)
  await phone.openWith(`pages/inventory/stocktake-detail?id=${count.id}`)
  const places = top.locator('.serial-tails li')
  await expect(places).toHaveText(serials)
  // A text wider than its cell would make the scroll width the larger one. All three must fit
  // uncut.
  expect(await places.evaluateAll((all) => all.every((li) => li.scrollWidth <= li.clientWidth))).toBe(true)
  await page.getByRole('button', { name: '确认盘点' }).click()
  // Sent while the question is open, so the page still believes the count to be unconfirmed when
  // it is answered. The refusal must also bring the page up to the true state, as the checks below
  // want.
  await phone.sendElsewhere('/tenant/inventory/stock/check/confirm', { id: count.id })
  await page.getByRole('button', { name: '确定' }).click()
  await expect(phone.toast).toContainText('盘点已完成或已作废')
  await expect(top.locator('.state-mark')).toContainText('已完成')
  await expect(top.getByRole('button', { name: '确认盘点' })).toHaveCount(0)
})

test('two people count into one document', async ({ phone }) => {
  const { page, top, service } = phone
  const { stocktakes } = service.books
  const { id, date, warehouseId, items } = stocktakes.all().find(({ status, isVoid }) => !status && !isVoid)!
  const [first, ...others] = items
  await phone.openAs(OWNER)
  await phone.openWith(`${EDITOR}?id=${id}`)
  // Changed in the editor only. The other person's edit is sent before this is saved, so neither
  // side has seen the other's.
  await top.locator('.number-box').first().fill('77')
  // Goods that no line of the document has yet, so the other person's addition is a line of its
  // own and can't be mixed up with an existing one.
  const there = goodsOf(phone).find(
    (goods) => isPlain(goods) && !items.some(({ goodsId }) => goodsId === goods.id),
  )!
  // An edit sends the whole list of lines, so the old ones go along unchanged. Each batch is given
  // its quantity as the counted one, which leaves its count as it was.
  const kept = items.map((item) => ({
    ...item,
    batches: item.batches.map((batch) => ({ ...batch, actualQty: batch.qty })),
  }))
  const added = { skuId: there.skus[0]!.id, actualStock: 3 }
  const body = { id, bizDate: date, warehouseId, items: [...kept, added] }
  await phone.sendElsewhere('/tenant/inventory/stock/check/edit', body)
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByRole('button', { name: '更正上次的盘点' }).click()
  await phone.expectPage('pages/inventory/stocktake')
  // Both changes must be in the record: 77 from this editor, 3 from the other person, and the
  // lines nobody touched with their old counts. Saving the editor's own list as it stood would
  // drop the added line.
  expect(stocktakes.live(id)!.items.map(({ skuId, actualStock }) => [skuId, actualStock])).toEqual([
    [first!.skuId, 77],
    ...others.map(({ skuId, actualStock }) => [skuId, actualStock]),
    [added.skuId, 3],
  ])
})
