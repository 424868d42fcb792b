/*
 * Opens the document editors on records of a test service, changes and saves them, and reads the
 * result back, to show that weights, money, serials and parties survive the trip. Calls made
 * through the mocked API land in the shared `client`, which is renewed before each test and which
 * many tests replace with that of smallShop. A second editor or a direct post plays the other
 * counter: it changes a document while the first editor is open, and beforeSend or checkUnchanged
 * has to notice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { DocLine, SaleOrder, SaleReturn } from '@/api/records'
import { confirm, showToast } from '@/platform/feedback'
import { roundToCents } from '@/utils/numbers'
import { signedIn, smallShop, type Client } from '../../../../service/testing'
import { purchaseOrderEditor } from '@/pages/purchase/order-add/purchase-order'
import { purchasePreorderEditor } from '@/pages/purchase/purchase-preorder-add/purchase-preorder'
import { purchaseReturnEditor } from '@/pages/purchase/purchase-return-add/purchase-return'
import { salePreorderEditor } from '@/pages/sales/preorder-add/sale-preorder'
import { saleOrderEditor } from '@/pages/sales/sale-order-add/sale-order'
import { saleQuoteEditor } from '@/pages/sales/sale-quote-add/sale-quote'
import { saleReturnEditor } from '@/pages/sales/sale-return-add/sale-return'
import { listOwnSerials } from './allocation'
import { newLine, sumBatches, type DocumentLine } from './document-line'
import { editorKinds } from './editor-kinds'
import { createEditor, pageTitle, sourceLabel, type Editor, type EditorSetup } from './editor-state'
import { loadSkuPool, removeLine } from './lines'
import { confirmLowPrice, confirmSurplus, findLineProblem, findSaveProblem, tellRefusal } from './save'
import { chooseDrawerUnit, confirmSkuDrawer, openLineEditor, setRowQty } from './sku-drawer'
import { checkUnchanged } from './source'
import { openEditor } from './testing'
import { refreshTotals, typePaid } from './totals'

const SALES = '/tenant/sales/sales'
const PURCHASE = '/tenant/purchase/purchase'
let client: Client

// vi.mock is lifted above the imports, when `client` has no value yet. The functions therefore
// look it up at each call, which also lets a test put the client of another shop in its place
// halfway.
vi.mock('@/api/call', () => {
  const get = (url: string, params = {}) => client.get(url, params)
  return { get, post: (url: string, data = {}) => client.post(url, data) }
})
// Nothing is shown on screen. confirm answers undefined, which is falsy, until a test gives it
// another answer.
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn(), confirm: vi.fn() }))

beforeEach(async () => {
  // The service gets a fixed time, so the records don't depend on the day the tests run.
  client = await signedIn({ now: new Date('2026-12-23T10:00:00+08:00') })
  client.service.books.settings.enableUnitDiscount = 1
  // Sales needn't be covered by stock, so a test can sell goods without buying them first.
  client.service.books.settings.allowNegativeStock = 1
})

/**
 * `path` is the piece of the URL that differs. It isn't the key: salePreorder is served under
 * preorder.
 */
const editors = {
  saleReturn: { path: 'sale-return', setup: saleReturnEditor as EditorSetup },
  salePreorder: { path: 'preorder', setup: salePreorderEditor as EditorSetup },
  saleQuote: { path: 'quote', setup: saleQuoteEditor as EditorSetup },
}
type Kind = keyof typeof editors
type Body = Record<string, unknown>

/**
 * Reads the books at the moment of the call, so it belongs inside a test, once beforeEach has set
 * the client. Voided documents are left out.
 */
const idsOf = (wanted: Kind) =>
  client.service.books.trades
    .all()
    .filter(({ kind, isVoid }) => kind === wanted && !isVoid)
    .map(({ id }) => id)

test.each(Object.keys(editors) as Kind[])('a %s that is saved unchanged stays what it is', async (kind) => {
  const { path, setup } = editors[kind]
  const ids = idsOf(kind)
  // Without this the loop could run over an empty list and prove nothing.
  expect(ids.length).toBeGreaterThan(2)
  for (const id of ids) {
    const before = await client.get(`${SALES}/${path}/view`, { id })
    const editor = await openEditor(client, setup, 'id', id)
    await client.post(`${SALES}/${path}/edit`, setup.buildData(editor) as Body)
    // The whole view is compared, so a field that the editor drops or rounds on the way shows up
    // here.
    expect(await client.get(`${SALES}/${path}/view`, { id })).toEqual(before)
  }
})

test('what was weighed elsewhere keeps its weight when its document is edited', async () => {
  const shop = await smallShop()
  // smallShop brings a client of its own; from here on the mocked API calls go there too.
  client = shop.client
  const { customerId, supplierId, storeId, warehouseId, cup, spoon, tea } = shop
  const weigh = (goods: object, quantity: number) => ({ ...goods, warehouseId, price: 9.9, quantity })
  const batch = (batchNo: string, quantity: number) => ({
    ...weigh(tea, quantity),
    batches: [{ batchNo, quantity, productionDate: 0 }],
  })
  // Fractions on purpose: plain addition makes 0.30000000000000004 of 0.1 and 0.2. The two batches
  // of tea are separate lines and have to stay so.
  const items = [weigh(cup, 2.5), weigh(spoon, 0.4), batch('A', 0.1), batch('B', 0.2)]
  const cases = [
    [saleOrderEditor, `${SALES}/sale-order`, { customerId }],
    [saleReturnEditor, `${SALES}/sale-return`, { customerId }],
    [salePreorderEditor, `${SALES}/preorder`, { customerId }],
    [saleQuoteEditor, `${SALES}/quote`, { customerId }],
    [purchaseOrderEditor, `${PURCHASE}/purchase`, { supplierId }],
    [purchaseReturnEditor, `${PURCHASE}/return`, { supplierId }],
    [purchasePreorderEditor, `${PURCHASE}/preorder`, { supplierId }],
  ] as const
  for (const [setup, path, party] of cases) {
    const { id } = await client.post(`${path}/add`, { ...party, storeId, items })
    // `path` is part of the result so that a failed comparison names the kind of document it came
    // from.
    const read = async () => {
      const { items: lines, totalAmount } = await client.get(`${path}/view`, { id })
      return { path, lines, totalAmount }
    }
    const before = await read()
    const editor = await openEditor(client, setup as EditorSetup, 'id', id)
    // Opening the drawer and confirming it without a change has to leave the 2.5 alone.
    openLineEditor(editor, editor.lines[0]!)
    await confirmSkuDrawer(editor)
    // A line without a problem yields an empty text, so any complaint would be left in the joined
    // one.
    expect(editor.lines.map((line) => findLineProblem(editor, line)).join('')).toBe('')
    // Some kinds wrap the document in `order`, others return it bare; only the document itself is
    // sent to edit.
    const { order, ...body } = editor.kind.buildData(editor) as Body & { order?: Body }
    await client.post(`${path}/edit`, order ?? body)
    expect(await read()).toEqual(before)
  }
  const { id: quoteId } = await client.post(`${SALES}/quote/add`, { customerId, storeId, items })
  // An order or preorder made from the quote keeps all four weights, and the tea doesn't merge
  // into one line of 0.3.
  for (const setup of [saleOrderEditor, salePreorderEditor]) {
    const { lines } = await openEditor(client, setup as EditorSetup, 'quoteId', quoteId)
    expect(lines.map(({ quantity }) => quantity)).toEqual([2.5, 0.4, 0.1, 0.2])
  }
})

test('an edit leaves goods and money where they were booked, though all of it is closed by now', async () => {
  const { books } = client.service
  // It needs an account, since that is one of the things closed below.
  const order = books.trades.all().find(({ kind, isVoid, accountId }) => {
    return kind === 'saleReturn' && !isVoid && accountId
  })!
  const view = () => client.get(`${SALES}/sale-return/view`, { id: order.id })
  const before = await view()
  // Status 0 closes a place. This happens after the document was read and before the editor opens,
  // so the editor meets the places already closed.
  for (const place of [...books.stores.all(), ...books.warehouses.all(), ...books.wallets.all()]) {
    const isOwn = [order.storeId, order.accountId, ...order.lines.map((line) => line.warehouseId)]
    if (isOwn.includes(place.id)) Object.assign(place, { status: 0 })
  }
  const editor = await openEditor(client, saleReturnEditor, 'id', order.id)
  // The closed store is put at the end of the choices under its saved name, so the document can
  // still show it and send it back.
  expect(editor.stores.at(-1)).toEqual({ id: order.storeId, name: before.storeName })
  await client.post(`${SALES}/sale-return/edit`, { ...saleReturnEditor.buildData(editor) })
  expect(await view()).toEqual(before)
})

test('an edit does not undo what happened to its document at another counter meanwhile', async () => {
  const { books } = client.service
  // Still unpaid, so a payment of 1 can be booked on it below.
  const order = books.trades
    .all()
    .find(({ kind, isVoid, paid, lines }) => kind === 'saleOrder' && !isVoid && !paid && lines.length > 1)!
  const payment = { id: order.id, accountId: books.wallets.all()[0]!.id, actualAmount: 1, discount: 0 }
  const [preorderId] = idsOf('salePreorder')
  const [line] = books.trades.get(preorderId!)!.lines
  const transferItems = [{ itemId: line!.id, quantity: 1 }]
  // Each case pairs a document with what another counter may do to it: take money for an order, or
  // hand over a part of a preorder.
  const cases = [
    [saleOrderEditor, order.id, 'sale-order/save-payment', payment],
    [salePreorderEditor, preorderId!, 'preorder/status', { id: preorderId, status: 1, transferItems }],
  ] as const
  for (const [setup, id, path, body] of cases) {
    const editor = await openEditor(client, setup as EditorSetup, 'id', id)
    // It has to be true first: a check that reported a change every time would pass the second
    // expectation as well.
    expect(await checkUnchanged(editor)).toBe(true)
    await client.post(`${SALES}/${path}`, body)
    expect(await checkUnchanged(editor)).toBe(false)
  }
})

test('a return keeps its part of what was paid for the order, and what was refunded', async () => {
  const { books } = client.service
  // Goods with serials or batches would need those on their lines, which has no bearing on the
  // sums here.
  const [cup, pen] = books.goods
    .all()
    .filter(({ enableSerial, enableBatch }) => !enableSerial && !enableBatch)
  const item = (goods: typeof cup, price: number) => ({
    ...{ goodsId: goods!.id, skuId: goods!.skus[0]!.id, unitId: goods!.unitId, price, quantity: 3 },
    warehouseId: books.warehouses.all()[0]!.id,
  })
  const walkIn = books.customers.all().find(({ source }) => source === 1)!
  // 3 x 33.33 and 3 x 10 make 129.99. Less the discount of 10 that is 119.99, and with 5 freight
  // and 0.5 wiped off the order comes to 124.49.
  const { id: orderId } = await client.post(`${SALES}/sale-order/add`, {
    customerId: walkIn.id,
    storeId: books.stores.all()[0]!.id,
    ...{ discountType: 1, discountMoney: 10, freight: 5, wipeAmount: 0.5 },
    items: [item(cup, 33.33), item(pen, 10)],
  })
  const order: SaleOrder = await client.get(`${SALES}/sale-order/view`, { id: orderId })
  // Gives goods back through a fresh editor, which knows what earlier returns took, and answers
  // with the return as the service saved it. `change` runs before the body is built.
  const give = async (change?: (editor: Awaited<ReturnType<typeof openEditor>>) => void) => {
    const editor = await openEditor(client, editors.saleReturn.setup, 'orderId', orderId)
    change?.(editor)
    const { id } = await client.post(`${SALES}/sale-return/add`, editor.kind.buildData(editor) as Body)
    return (await client.get(`${SALES}/sale-return/view`, { id })) as SaleReturn
  }
  // All of it at once is the order's own sum; the walk-in customer, who owes it, gets nothing back.
  const whole = await give()
  expect(whole).toMatchObject({ receivableAmount: order.actualAmount, refundAmount: 0, discountMoney: 10 })
  // Once voided it no longer counts against the order, so the returns below start from the full
  // quantities again.
  await client.post(`${SALES}/sale-return/void`, { id: whole.id })

  const copy = await openEditor(client, editors.saleReturn.setup, 'copyId', whole.id)
  removeLine(copy, copy.lines[0]!)
  // The remaining line carries its share of the discount: 10 x 30 / 129.99 is 2.31, and 30 - 2.31
  // leaves 27.69.
  expect(copy.discountedTotal).toBe(27.69)

  const other = await openEditor(client, editors.saleReturn.setup, 'orderId', orderId)
  // True means the order is still as this editor read it. After a false the editor holds the new
  // state, which the expectations behind it check.
  expect(await other.kind.beforeSend!(other)).toBe(true)
  // What is let off as its money comes in is less to refund.
  const payment = { id: orderId, accountId: 0, actualAmount: 1, discount: 2 }
  await client.post(`${SALES}/sale-order/save-payment`, payment)
  expect(await other.kind.beforeSend!(other)).toBe(false)
  // 124.49 less the 2 let off: 122.49 is left to give back.
  expect(other).toMatchObject({ collectionDiscount: 2, receivable: order.actualAmount - 2 })
  const part = await give((editor) => removeLine(editor, editor.lines[0]!))
  // 27.69 plus 5 freight, less 0.5 wiped off and 2 let off, is 30.19. Freight is negative on a
  // return, yet it raises what the customer is due.
  expect(part).toMatchObject({ discountAmount: 27.69, freight: -5, wipeAmount: 0.5, receivableAmount: 30.19 })
  // Begun at another counter before that one was saved: freight goes back once.
  expect(await other.kind.beforeSend!(other)).toBe(false)
  expect(other).toMatchObject({ freightValue: 0, wipeAmountValue: 0 })
  // The first line is all that is left: 119.99 - 27.69 = 92.30.
  expect(await give()).toMatchObject({ freight: 0, wipeAmount: 0, receivableAmount: 92.3 })

  const edited = await openEditor(client, editors.saleReturn.setup, 'id', part.id)
  // An edit starts from what was saved, so no refund is filled in for the walk-in customer.
  expect(edited).toMatchObject({ discountedTotal: 27.69, isWalkInParty: false, paidDisplay: 0 })

  // Voided beside the other one, it leaves freight and wipe to the next.
  await client.post(`${SALES}/sale-return/void`, { id: part.id })
  const next = await openEditor(client, editors.saleReturn.setup, 'orderId', orderId)
  expect(next).toMatchObject({ freightValue: -5, wipeAmountValue: 0.5, collectionDiscount: 0 })
  // 27.69 + 5 - 0.5 = 32.19, with nothing taken off for a collection discount this time.
  expect(await give()).toMatchObject({ freight: -5, wipeAmount: 0.5, receivableAmount: 32.19 })
  // `next` was opened before that return was saved, so it loses freight and wipe to it.
  expect(await next.kind.beforeSend!(next)).toBe(false)
  expect(next).toMatchObject({ freightValue: 0, wipeAmountValue: 0 })
})

test('a nameless customer gets back what he paid, until another amount is typed', async () => {
  const shop = await smallShop()
  client = shop.client
  const { books, storeId, warehouseId, accountId, customerId, cup, spoon } = shop
  const walkIn = books.customers.all().find(({ source }) => source === 1)!
  // A level that shows on the editor once the customer has loaded; the loop at the end waits for
  // it.
  for (const customer of books.customers.all()) customer.priceLevelId = 1
  // Two lines of 10 each, so the order comes to 20.
  const items = [cup, spoon].map((goods) => ({ ...goods, warehouseId, price: 5, quantity: 2 }))
  const open = async (buyerId: number, paidAmount: number) => {
    const order = { customerId: buyerId, storeId, paidAmount, receiveAccountId: accountId, items }
    const { id } = await client.post(`${SALES}/sale-order/add`, order)
    return openEditor(client, editors.saleReturn.setup, 'orderId', id)
  }
  const editor = await open(walkIn.id, 20)
  // The amount may appear only some time after the editor has opened, hence the wait.
  await vi.waitFor(() => expect(editor).toMatchObject({ paidDisplay: 20, isWalkInParty: false }))
  removeLine(editor, editor.lines[0]!)
  // The suggested amount follows the total down as long as nobody has typed one.
  expect(editor.paidDisplay).toBe(10)
  typePaid(editor, 4)
  expect(editor.paidDisplay).toBe(4)
  // An order paid in part, and one paid in full by a customer with a name: neither gets a
  // suggestion. A 0 seen before the customer has loaded would prove nothing, so the level is
  // awaited first.
  for (const other of [await open(walkIn.id, 5), await open(customerId, 20)]) {
    await vi.waitFor(() => expect(other.partyLevelId).toBe(1))
    expect(other.paidDisplay).toBe(0)
  }
})

test('what was sold below its cost comes back unasked, with its percentage and no money beside it', async () => {
  const shop = await smallShop()
  client = shop.client
  const { customerId, storeId, warehouseId, cup } = shop
  const items = [{ ...cup, warehouseId, price: 5, quantity: 2 }]
  const order = { customerId, storeId, discountType: 0, discount: 90, items }
  const { id: orderId } = await client.post(`${SALES}/sale-order/add`, order)
  const open = async (by: 'orderId' | 'id' | 'copyId', id: number) => {
    const editor = await openEditor(client, editors.saleReturn.setup, by, id)
    await loadSkuPool(editor)
    // With the alert off there would be no reason to ask, and the silence expected below would
    // mean nothing.
    editor.settings.lowPriceAlert = true
    return editor
  }
  const editor = await open('orderId', orderId)
  const body = editor.kind.buildData(editor) as Body
  // Type 0 is a percentage: 90 percent of 2 x 5 is 9, and the field for a sum of money stays 0.
  expect(body).toMatchObject({ discountType: 0, discount: 90, discountMoney: 0, discountAmount: 9 })
  const { id } = await client.post(`${SALES}/sale-return/add`, body)
  for (const one of [editor, await open('id', id)]) expect(await confirmLowPrice(one)).toBe(true)
  expect(confirm).not.toHaveBeenCalled()
  // A copy counts as a new document, so here the question does come. Only that it was asked
  // matters, not the answer.
  await confirmLowPrice(await open('copyId', id))
  expect(confirm).toHaveBeenCalledOnce()
})

test('how to go on without stock is told where goods are sold or taken back', () => {
  const titles = Object.entries(editorKinds).map(([name, kind]) => {
    // The call is looked up right after this without waiting, so tellRefusal has to reach confirm
    // before it first awaits anything. The message says that tea is short of stock.
    tellRefusal(createEditor(kind as unknown as EditorSetup), { message: '茶叶库存不足' })
    return [name, vi.mocked(confirm).mock.lastCall![0].title]
  })
  const told = titles.filter(([, title]) => title === '库存不足').map(([name]) => name)
  expect(told).toEqual(['saleOrder', 'saleReturn'])
  // The kind listed last is neither of the two, so it gets the plain notice of a failed save, with
  // no second button.
  expect(confirm).toHaveBeenLastCalledWith({ title: '保存失败', content: '茶叶库存不足', showCancel: false })
})

test('a box is given back by the piece, for what it was sold at, and no more than there was in it', async () => {
  const { books } = client.service
  const goods = books.goods.all().find(({ unitLinks, enableSerial, enableBatch, enableShelfLife }) => {
    return unitLinks.length === 2 && !enableSerial && !enableBatch && !enableShelfLife
  })!
  // The smaller rate is the single piece, the larger one the box.
  const [piece, box] = goods.unitLinks.toSorted((a, b) => a.rate - b.rate)
  const item = { goodsId: goods.id, skuId: goods.skus[0]!.id, unitId: box!.unitId, price: 100, quantity: 1 }
  const { id: orderId } = await client.post(`${SALES}/sale-order/add`, {
    customerId: books.customers.all().at(-1)!.id,
    storeId: books.stores.all()[0]!.id,
    items: [{ ...item, warehouseId: books.warehouses.all()[0]!.id }],
  })
  const order: SaleOrder = await client.get(`${SALES}/sale-order/view`, { id: orderId })
  const editor = await openEditor(client, editors.saleReturn.setup, 'orderId', orderId)
  expect(editor.lines[0]!.image).toBe(order.items[0]!.image)
  await loadSkuPool(editor)
  openLineEditor(editor, editor.lines[0]!)
  const [row] = editor.drawerRows
  chooseDrawerUnit(editor, piece!.unitId)
  // The price of the box is spread over its pieces and rounded: with 12 in a box, 100 would become
  // 8.33.
  expect(row!.price).toBe(roundToCents(100 / box!.rate))
  // One piece too many. The limit is named in the unit of the line, which is still the box, so the
  // toast says 1 and not the number of pieces.
  setRowQty(editor, row!, box!.rate + 1)
  await confirmSkuDrawer(editor)
  expect(showToast).toHaveBeenLastCalledWith(`最多可退 1${editor.lines[0]!.unitName}`)
  setRowQty(editor, row!, box!.rate)
  await confirmSkuDrawer(editor)
  expect(editor.lines).toMatchObject([{ unitId: piece!.unitId, quantity: box!.rate }])

  // Another counter takes some of it back first: the others are no whole box any more.
  const { beforeSend, buildData } = editor.kind
  expect(await beforeSend!(editor)).toBe(true)
  // This editor plays the other counter itself: it sends a return of two pieces, then goes back to
  // the full quantity as if it knew nothing of that.
  editor.lines[0]!.quantity = 2
  refreshTotals(editor)
  const { id: partId } = await client.post(`${SALES}/sale-return/add`, buildData(editor) as Body)
  editor.lines[0]!.quantity = box!.rate
  expect(await beforeSend!(editor)).toBe(false)
  const rest = await openEditor(client, editors.saleReturn.setup, 'orderId', orderId)
  // The rest is offered in pieces, at the price that was worked out for one.
  expect(rest.lines).toMatchObject([{ unitId: piece!.unitId, quantity: box!.rate - 2, price: row!.price }])

  // The same holds when the saved return is changed.
  const edited = await openEditor(client, editors.saleReturn.setup, 'id', partId)
  await loadSkuPool(edited)
  openLineEditor(edited, edited.lines[0]!)
  chooseDrawerUnit(edited, box!.unitId)
  // Worked back from the rounded price of a piece, so it needn't be 100 again: 8.33 x 12 would be
  // 99.96.
  expect(edited.drawerRows[0]!.price).toBe(roundToCents(row!.price * box!.rate))
})

// A box holds 12 pieces: 2 gone leave 10, and 2.5 gone leave 9.5.
test.each([
  [2, 10],
  [2.5, 9.5],
])('of a box %s went back: %s can follow, and still know their batch', async (gone, left) => {
  const shop = await smallShop()
  client = shop.client
  const { customerId, storeId, warehouseId, boxId, tea } = shop
  const batches = (quantity: number) => [{ batchNo: 'A', quantity, productionDate: 0 }]
  const sold = { ...tea, unitId: boxId, warehouseId, price: 60, quantity: 1, batches: batches(1) }
  const { id } = await client.post(`${SALES}/sale-order/add`, { customerId, storeId, items: [sold] })
  const order: SaleOrder = await client.get(`${SALES}/sale-order/view`, { id })
  const back = { ...tea, warehouseId, price: 5, quantity: gone, batches: batches(gone) }
  // The pieces name the order line they come from, though that one was sold as a box.
  const items = [{ ...back, orderItemId: order.items[0]!.id }]
  await client.post(`${SALES}/sale-return/add`, { customerId, storeId, orderId: id, items })
  const rest = await openEditor(client, editors.saleReturn.setup, 'orderId', id)
  // The batch was sold as 1 box. It has to be turned into pieces along with its line, or the two
  // quantities would disagree.
  expect(rest.lines).toMatchObject([{ unitId: tea.unitId, quantity: left, batches: [{ quantity: left }] }])
})

test('weighed goods go as they were weighed, or what is left of them after a part', async () => {
  const shop = await smallShop()
  client = shop.client
  const { books, customerId, storeId, warehouseId, boxId, cup, tea } = shop
  // These books came with smallShop, so the setting is made on them here.
  books.settings.allowNegativeStock = 1
  const batches = [{ batchNo: 'A', quantity: 0.4, productionDate: 0 }]
  const items = [
    { ...cup, unitId: boxId, warehouseId, price: 10, quantity: 2.35 },
    { ...tea, warehouseId, price: 10, quantity: 0.4, batches },
  ]
  const document = { customerId, storeId, items }
  const { id: orderId } = await client.post(`${SALES}/sale-order/add`, document)
  const { id: preorderId } = await client.post(`${SALES}/preorder/add`, document)
  const cases = [
    [saleReturnEditor, 'orderId', orderId, 'sale-return/add'],
    [saleOrderEditor, 'preorderId', preorderId, 'sale-order/add'],
  ] as const
  for (const [setup, by, id, path] of cases) {
    const taken: number[][] = []
    // Each round opens the same document again, notes what is offered and takes it.
    for (let time = 0; time < 4; time++) {
      const editor = await openEditor(client, setup as EditorSetup, by, id)
      taken.push(editor.lines.map(({ quantity }) => quantity))
      if (!editor.lines.length) continue
      // Only the first round takes less than it is offered: 1 of 2.35 boxes.
      if (!time) editor.lines[0]!.quantity = 1
      expect(editor.lines.map((line) => findLineProblem(editor, line)).join('')).toBe('')
      expect(await editor.kind.beforeSend!(editor)).toBe(true)
      const { order, transfer, ...body } = editor.kind.buildData(editor) as Record<string, Body>
      await client.post(`${SALES}/${path}`, order ?? body)
      // What was handed over reaches the preorder in a call of its own, once the order is saved.
      // The next round builds on it.
      if (transfer)
        await client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems: transfer.items })
    }
    // After 1 of 2.35 boxes, 1.35 remain: the whole box is offered first, then 0.35 x 12 = 4.2
    // pieces, then nothing. The tea went in the first round.
    expect(taken).toEqual([[2.35, 0.4], [1], [4.2], []])
  }
})

test('what was handed over of a preorder is not offered again, whichever of two lines of its goods is edited', async () => {
  const shop = await smallShop()
  client = shop.client
  const { customerId, supplierId, storeId, warehouseId, boxId, cup, spoon } = shop
  const box = { ...cup, unitId: boxId, warehouseId, price: 60 }
  // Two lines of the same goods and unit, so what was handed over of one can pass to the other.
  const items = [
    { ...box, quantity: 4 },
    { ...box, quantity: 3 },
    { ...spoon, warehouseId, price: 5, quantity: 1 },
  ]
  const inPieces = { unitId: cup.unitId, quantity: 59 }
  type Case = [name: string, taken: number[], change: (lines: DocumentLine[]) => void, left: unknown]
  // `taken` is what was handed over of the first two lines, in boxes. `left` is what each line
  // still has to come after the edit, or 'refused' where the editor won't save. When the first
  // line turns into pieces, the 3 boxes of the second take over its 2.5 and 0.5 remain.
  const cases: Case[] = [
    ['the other one in pieces', [0, 2.5], ([first]) => Object.assign(first!, inPieces), 'refused'],
    // The other one takes it over.
    ['itself in pieces', [2.5, 0], ([first]) => Object.assign(first!, inPieces), [59, 0.5, 1]],
    ['the one before it gone', [0, 2.5], (lines) => lines.splice(0, 1), 'refused'],
    ['the one behind it gone', [2.5, 0], (lines) => lines.splice(1, 1), [1.5, 1]],
    ['both gone', [0, 2.5], (lines) => lines.splice(0, 2), [1]],
    ['no more to come of it', [0, 2.5], ([, second]) => (second!.quantity = 2), [4, -0.5, 1]],
  ]
  for (const [setup, path, party] of [
    [salePreorderEditor, `${SALES}/preorder`, { customerId }],
    [purchasePreorderEditor, `${PURCHASE}/preorder`, { supplierId }],
  ] as const) {
    const outcomes = []
    for (const [name, taken, change] of cases) {
      const { id } = await client.post(`${path}/add`, { ...party, storeId, items })
      const read = async () => (await client.get(`${path}/view`, { id })).items as DocLine[]
      const saved = await read()
      const transferItems = taken.map((quantity, at) => ({ itemId: saved[at]!.id, quantity }))
      await client.post(`${path}/status`, { id, status: 1, transferItems })
      const editor = await openEditor(client, setup as EditorSetup, 'id', id)
      change(editor.lines)
      const problem = findSaveProblem(editor)
      // A refused edit isn't posted, so the saved lines stay as they were.
      if (!problem) await client.post(`${path}/edit`, editor.kind.buildData(editor) as Body)
      // This can fall below zero: with 2.5 handed over, a line cut to 2 gives -0.5.
      const left = (await read()).map(
        ({ quantity, transferredQuantity = 0 }) => quantity - transferredQuantity,
      )
      // Only the request to keep the 2 lines of boxes counts as refused. Any other problem leaves
      // the untouched quantities here, which fail the comparison.
      outcomes.push([name, problem.includes('请保留原有的 2 行「箱」') ? 'refused' : left])
    }
    expect(outcomes).toEqual(cases.map(([name, , , left]) => [name, left]))
  }
})

test('of batches that were weighed no more and no less comes back than their goods', async () => {
  const shop = await smallShop()
  client = shop.client
  const { customerId, storeId, warehouseId, tea } = shop
  const batch = (batchNo: string, quantity: number) => ({ batchNo, quantity, productionDate: 0 })
  // The quantity is taken from the batches so that the two agree: 0.995 + 1.505 = 2.5.
  const weigh = (...batches: Array<ReturnType<typeof batch>>) => [
    { ...tea, warehouseId, price: 10, quantity: sumBatches(batches), batches },
  ]
  const sold = { customerId, storeId, items: weigh(batch('A', 0.995), batch('B', 1.505)) }
  const { id } = await client.post(`${SALES}/sale-order/add`, sold)
  const open = () => openEditor(client, editors.saleReturn.setup, 'orderId', id)
  const heldBy = ({ lines }: Editor) => lines.map(({ batches }) => batches.map(({ quantity }) => quantity))
  expect(heldBy(await open())).toEqual([[0.995, 1.505]])
  const back = { customerId, storeId, orderId: id, items: weigh(batch('C', 0.5)) }
  await client.post(`${SALES}/sale-return/add`, back)
  // Batch C isn't on the order, yet its 0.5 counts. Of 2.5 there are 2 left: A keeps its 0.995 and
  // B is cut to 1.005.
  expect(heldBy(await open())).toEqual([[0.995, 1.005]])
})

test('a serial that was taken off a saved return can be put on it again', async () => {
  const shop = await smallShop()
  client = shop.client
  const { customerId, storeId, warehouseId, watch } = shop
  const items = [{ ...watch, warehouseId, price: 60, quantity: 1, snList: ['S9'] }]
  const { id } = await client.post(`${SALES}/sale-return/add`, { customerId, storeId, items })
  const { setup } = editors.saleReturn
  // The saved return holds S9 itself, so the serial has to stay available while it is edited. A
  // copy is a new document and owns none.
  expect(listOwnSerials(await openEditor(client, setup, 'id', id))).toEqual(['S9'])
  expect(listOwnSerials(await openEditor(client, setup, 'copyId', id))).toEqual([])
})

test('a supplier who buys stays one from the quote to the order', async () => {
  const { books } = client.service
  const supplier = books.suppliers.all().find(({ status }) => status)!
  const quote = await openEditor(client, editors.saleQuote.setup, 'id', idsOf('saleQuote')[0]!)
  // An existing quote lends its lines. With the party swapped it goes to add, so a new quote is
  // made and the old one stays as it was.
  Object.assign(quote, { partyKind: 1, supplierId: supplier.id, customerId: 0, partyName: supplier.name })
  const { id: quoteId } = await client.post(`${SALES}/quote/add`, quote.kind.buildData(quote) as Body)
  // Title and label depend only on what the editor was opened by, so they are right before
  // anything is read.
  const unread = createEditor(editors.salePreorder.setup, { by: 'quoteId', id: quoteId, itemIds: [] })
  expect([pageTitle(unread), sourceLabel(unread)]).toEqual(['报价单转销售预订', '关联报价单'])
  const preorder = await openEditor(client, editors.salePreorder.setup, 'quoteId', quoteId)
  expect(preorder).toMatchObject({ partyKind: 1, supplierId: supplier.id, customerId: 0, sourceType: 3 })
  const { id } = await client.post(`${SALES}/preorder/add`, preorder.kind.buildData(preorder) as Body)
  const order = await openEditor(client, saleOrderEditor, 'preorderId', id)
  expect(order).toMatchObject({ partyKind: 1, supplierId: supplier.id, partyName: supplier.name })

  // Somebody else sells a part of it, then gives it up.
  const { beforeSend } = order.kind
  expect(await beforeSend!(order)).toBe(true)
  // poItems leads from the line of the order to that of the preorder, whose id the transfer needs.
  const transferItems = [{ itemId: order.lines[0]!.poItems[0]!.itemId, quantity: 1 }]
  await client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems })
  expect(await beforeSend!(order)).toBe(false)

  // Or takes its deposit back.
  const edited = await openEditor(client, editors.salePreorder.setup, 'id', id)
  // Opened before the edit is saved, so it still holds the old deposit.
  const late = await openEditor(client, saleOrderEditor, 'preorderId', id)
  edited.paidValue = 30
  refreshTotals(edited)
  await client.post(`${SALES}/preorder/edit`, edited.kind.buildData(edited) as Body)
  expect(await beforeSend!(late)).toBe(false)
  await client.post(`${SALES}/preorder/status`, { id, status: 0 })
  // Nothing can be made from a voided document: the editor opens without lines and a toast says
  // why.
  expect((await openEditor(client, saleOrderEditor, 'preorderId', id)).lines).toEqual([])
  expect(showToast).toHaveBeenLastCalledWith('该预订单已作废')

  await client.post(`${SALES}/quote/void`, { id: quoteId })
  for (const setup of [saleOrderEditor, editors.salePreorder.setup]) {
    expect((await openEditor(client, setup as EditorSetup, 'quoteId', quoteId)).lines).toEqual([])
    expect(showToast).toHaveBeenLastCalledWith('该报价单已作废')
  }
})

test('money that was booked leaves its account only when the user says so', async () => {
  const shop = await smallShop()
  client = shop.client
  const { customerId, supplierId, storeId, warehouseId, accountId, cup, spoon } = shop
  const items = [cup, spoon].map((goods, at) => ({ ...goods, warehouseId, price: 10 + at, quantity: 2 }))
  const order = { storeId, paidAmount: 42, receiveAccountId: accountId, items }
  const cases = [
    [
      saleOrderEditor,
      `${SALES}/sale-order`,
      { customerId },
      '已收 42.00，改后应收 22.00。多收的 20.00 已退给客户？',
    ],
    [
      purchaseOrderEditor,
      '/tenant/purchase/purchase/purchase',
      { supplierId },
      '已付 42.00，改后应付 22.00。多付的 20.00 供应商已退回？',
    ],
  ] as const
  for (const [setup, path, party, content] of cases) {
    // The user says no throughout, so a true from confirmSurplus can't come from a yes.
    vi.mocked(confirm).mockReset().mockResolvedValue(false)
    const { id } = await client.post(`${path}/add`, { ...order, ...party })
    const editor = await openEditor(client, setup as EditorSetup, 'id', id)
    expect(await confirmSurplus(editor)).toBe(true)
    removeLine(editor, editor.lines[0]!)
    expect(await confirmSurplus(editor)).toBe(false)
    expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ content }))
    // With the amount lowered to 22 by hand nothing is left over, and there is nothing to ask.
    typePaid(editor, 22)
    expect(await confirmSurplus(editor)).toBe(true)
  }
  // What an exchange gives back was never booked.
  const exchange = createEditor(saleOrderEditor as EditorSetup)
  exchange.lines = [newLine({ skuId: 1, price: 5 })]
  exchange.returnLines = [newLine({ skuId: 2, price: 9 })]
  refreshTotals(exchange)
  // 5 sold less 9 taken back: the shop pays out 4.
  expect(exchange.paidDisplay).toBe(-4)
  expect(await confirmSurplus(exchange)).toBe(true)
})
