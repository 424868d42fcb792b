/*
 * Exercises printing through client calls: a sheet for each kind of paper, the sums on a bill, the
 * sharing out of labels, and a printer's life from binding to removal. Where a call needs the id
 * of an existing record, the tests read it from the service's books. They lean on seeded data,
 * such as goods with exactly 18 SKUs, two bound printers and one that is offline. The steps of the
 * last test build on one another and cannot be reordered freely.
 */
import { expect, test } from 'vitest'
import { PRINT_TITLES } from '../books/printing'
import { serialsOf } from '../ledgers/serials'
import { signedIn, smallShop } from '../testing'

const PRINT = '/tenant/settings/basic/print-setting'

test('whatever has a template can be printed', async () => {
  const client = await signedIn()
  const { books } = client.service
  // The `!` means that a kind missing from the seeded trades makes this throw before any printing
  // is tried.
  const trade = (kind: string) => books.trades.all().find((record) => record.kind === kind)!.id
  // Typed by the keys of `PRINT_TITLES`, so a new kind of paper fails type checking until a record
  // for it is named here.
  const ids: Record<keyof typeof PRINT_TITLES, number> = {
    sale_order: trade('saleOrder'),
    sale_order_reserve: trade('salePreorder'),
    sale_return: trade('saleReturn'),
    quotation: trade('saleQuote'),
    purchase_order: trade('purchaseOrder'),
    purchase_order_reserve: trade('purchasePreorder'),
    purchase_return: trade('purchaseReturn'),
    transfer_order: books.stockTransfers.all()[0]!.id,
    assembly_order: books.assemblies.all().find(({ kind }) => kind === 'assembly')!.id,
    disassembly_order: books.assemblies.all().find(({ kind }) => kind === 'disassembly')!.id,
    receipt_order: books.settlements.all().find(({ kind }) => kind === 'receipt')!.id,
    payment_order: books.settlements.all().find(({ kind }) => kind === 'payment')!.id,
    goods_label: books.goods.all()[0]!.id,
    serial_label: serialsOf(books)[0]!.id,
  }
  // Id 0 matches no document and should drop out together with its count of 9. One sheet and a
  // note of 3 copies, not 12, show that counts stay with their own ids. For `goods_label` this
  // needs first goods with a single label, which then takes all 3 copies.
  for (const [docType, id] of Object.entries(ids)) {
    const { sheets, note } = await client.get('/tenant/print/sheets', {
      docType,
      ids: `${id},0`,
      docCopies: '3,9',
    })
    // The type stands on both sides so that a failure names the paper at fault.
    expect([docType, sheets.length, note]).toEqual([docType, 1, expect.stringContaining('3份')])
  }
  // With the source set to `package`, the same paper takes the id of a package instead of goods.
  const labels = { docType: 'goods_label', source: 'package', ids: String(books.packages.all()[0]!.id) }
  expect((await client.get('/tenant/print/sheets', labels)).sheets[0]).toContain('早餐能量套餐')
})

test('a bill tells how it comes to its total', async () => {
  const { client, cup, customerId, accountId, warehouseId } = await smallShop()
  const items = [{ ...cup, warehouseId, quantity: 2, price: 50 }]
  // Two at 50 make 100.00; a discount of 90 leaves 90 percent, so 10.00 comes off, and freight of
  // 8.00 brings the total to 98.00.
  const order = { customerId, items, discount: 90, freight: 8 }
  const { id } = await client.post('/tenant/sales/sales/sale-order/add', order)
  const { sheets } = await client.get('/tenant/print/sheets', { docType: 'sale_order', ids: id })
  // The pattern fixes the order of the figures too, and its `s` flag lets `.` run across line
  // breaks.
  expect(sheets[0]).toMatch(/100\.00.*优惠：10\.00.*运费：8\.00.*合计金额：98\.00/s)

  // A receipt of type 2 has to be named as an advance on paper.
  const ahead = { customerId, accountId, type: 2, amount: 500 }
  const receipt = await client.post('/tenant/funds/income/receipt/add', ahead)
  const paper = await client.get('/tenant/print/sheets', { docType: 'receipt_order', ids: receipt.id })
  expect(paper.sheets[0]).toContain('预收款')
})

test('so many labels of goods are so many in all, not for each of its SKUs', async () => {
  const client = await signedIn()
  const shirt = client.service.books.goods.all().find(({ skus }) => skus.length === 18)!
  const [printer] = (await client.get(PRINT)).cloudPrinters
  // Tasks come back only if `autoprint` is on and the printer is a bound one, so both are sent.
  const labels = { docType: 'goods_label', ids: shirt.id, printerId: printer.id, autoprint: 1 }
  const countTasks = async (counts: object) => {
    const { sheets, tasks } = await client.get('/tenant/print/sheets', { ...labels, ...counts })
    const printed = (tasks as { pcopy: number }[]).map(({ pcopy }) => pcopy)
    return [sheets.length, printed.reduce((sum, copies) => sum + copies, 0)]
  }
  // Twenty over 18 labels: the first two get 2 copies and the other 16 get 1, which makes 4 + 16 =
  // 20.
  expect(await countTasks({ docCopies: '20' })).toEqual([18, 20])
  // With fewer copies than SKUs, only the first three labels are used, one copy each.
  expect(await countTasks({ docCopies: '3' })).toEqual([3, 3])
})

test('a printer is bound by its codes, chosen for a paper, and frees the paper when it goes', async () => {
  const client = await signedIn()
  const setting = () => client.get(PRINT)
  const post = (path: string, body: object) => client.post(`${PRINT}/${path}`, { ...body })
  // The codes belong to a device that the shop already has unbound. The empty name lets the test
  // see the device id take its place.
  const device = {
    devid: 'YD80260003',
    key: '260003',
    name: '',
    classify: 1,
    pwidth: 58,
    pheight: 0,
    ptype: 1,
  }
  await expect(post('cloud-printer/bind', { ...device, key: '1' })).rejects.toThrow('校验码')
  await post('cloud-printer/bind', device)
  await expect(post('cloud-printer/bind', device)).rejects.toThrow('已被绑定')
  const { cloudPrinters } = await setting()
  // Taking the last one assumes that the newly bound device is listed after the two others.
  const { id, name } = cloudPrinters.at(-1)
  expect([cloudPrinters.length, name]).toEqual([3, 'YD80260003'])

  await post('cloud-printer/set-default', { id })
  await post('printer/save', { printerType: 'receipt', cloudPrinterId: id })
  const chosen = await setting()
  expect(chosen.printerSettings).toMatchObject([{ printerType: 'receipt', cloudPrinterId: id }])
  const defaults = chosen.cloudPrinters.filter((printer: { isDefault: boolean }) => printer.isDefault)
  // `toMatchObject` also compares the length of arrays, so this shows that no other printer is
  // still the default.
  expect(defaults).toMatchObject([{ id, isDefault: true }])

  const task = { docType: 'sale_order', bizId: 1, content: '{}', pcopy: 2 }
  expect(await post('print-task/submit', { ...task, printerId: id })).toEqual({ state: 2, taskMsg: '' })
  const offline = cloudPrinters.find((printer: { onlineState: string }) => printer.onlineState === 'offline')
  // An offline printer gives a normal reply with a failed state; the call itself does not reject.
  expect(await post('print-task/submit', { ...task, printerId: offline.id })).toEqual({
    state: 3,
    taskMsg: '打印机离线',
  })

  await post('cloud-printer/remove', { id })
  // The receipt binding has to go with its printer, and the count falls from 3 back to 2.
  expect(await setting()).toMatchObject({ printerSettings: [], cloudPrinters: { length: 2 } })
  await expect(post('print-task/submit', { ...task, printerId: id })).rejects.toThrow('不存在')
})
