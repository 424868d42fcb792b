/*
 * Runs the sale order editor against a service held in memory: documents are opened as the page
 * would open them, changed in the editor, built with buildSaleOrder and posted, and then the
 * service's own figures are compared. The tests cover editing, copying, taking over preorders in
 * parts, exchanges and the customer's address book. They share the variable client, which is
 * renewed before each test and replaced by some of them with that of a small shop.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { SaleOrder, SalePreorder, SaleReturn } from '@/api/records'
import { roundToCents } from '@/utils/numbers'
import { signedIn, smallShop, type Client } from '../../../../service/testing'
import { newLine } from '@/pages/documents/editor/document-line'
import { createEditor, takeDraft, type EditorSetup, type Opened } from '@/pages/documents/editor/editor-state'
import { loadSkuPool } from '@/pages/documents/editor/lines'
import { applyParty } from '@/pages/documents/editor/party'
import { loadSourceDocument } from '@/pages/documents/editor/source'
import { openEditor } from '@/pages/documents/editor/testing'
import { computeOrderTotals, leaveAmountBox } from '@/pages/documents/editor/totals'
import { loadCustomerAddresses, saveAddress } from './delivery'
import { buildSaleOrder, saleOrderEditor } from './sale-order'

const SALES = '/tenant/sales/sales'
let client: Client

// Vitest lifts this above the imports, before client has a value. The inner functions read it when
// they are called, which also lets a test put another client in its place halfway through.
vi.mock('@/api/call', () => {
  const get = (url: string, params = {}) => client.get(url, params)
  return { get, post: (url: string, data = {}) => client.post(url, data) }
})
// Nothing but showToast is stubbed. A test that reaches confirm, as tellExchangeRefusal does,
// needs it added here.
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn() }))

beforeEach(async () => {
  client = await signedIn({ now: new Date('2026-12-23T10:00:00+08:00') })
  client.service.books.settings.enableUnitDiscount = 1
  client.service.books.settings.allowNegativeStock = 1
})

const open = (by: Opened['by'], id: number, itemIds?: number[]) =>
  openEditor(client, saleOrderEditor, by, id, itemIds)

/**
 * Asks the service directly, so that the comparison doesn't pass through the code being tested.
 */
const view = (id: number): Promise<SaleOrder> => client.get(`${SALES}/sale-order/view`, { id })
const liveOrders = () =>
  client.service.books.trades.all().filter(({ kind, isVoid }) => kind === 'saleOrder' && !isVoid)

test('an order that is opened and saved unchanged stays what it is', async () => {
  // One in five is enough to cover the mix; the count below keeps the loop from passing with
  // hardly anything in it.
  const orders = liveOrders().filter((_, at) => at % 5 === 0)
  expect(orders.length).toBeGreaterThan(20)
  for (const { id } of orders) {
    const before = await view(id)
    // More of a deposit than the order costs goes back to its preorder.
    if (before.depositDeduct > before.actualAmount) continue
    const { order, transfer } = buildSaleOrder(await open('id', id))
    // An edited order doesn't draw on its preorder a second time.
    expect(transfer).toBeUndefined()
    await client.post(`${SALES}/sale-order/edit`, { ...order })
    expect(await view(id)).toEqual(before)
  }
})

test('an order waits for the settings that say what its prices mean', async () => {
  // It takes a line with a discount of its own, or a misread price would go unnoticed.
  const { id } = liveOrders().find(({ lines }) => lines.some(({ discount }) => discount < 100))!
  const before = await view(id)
  const editor = createEditor(saleOrderEditor as EditorSetup, { by: 'id', id, itemIds: [] })
  // The first request fails and the following ones go through, so the same editor is loaded twice:
  // it must stay empty after the failure and be complete after the retry.
  vi.spyOn(client, 'get').mockRejectedValueOnce(new Error('offline'))
  await loadSourceDocument(editor)
  expect(editor).toMatchObject({ sourceState: 'failed', lines: [] })
  await loadSourceDocument(editor)
  const discounts = before.items.map(({ discount, price }) => ({ discount, price }))
  expect(buildSaleOrder(editor).order!.items).toMatchObject(discounts)

  // Found again after a refusal, it costs the same before they have come once more.
  const found = createEditor(saleOrderEditor as EditorSetup)
  // This editor gets the draft but never loads a document, so the total has to come out right from
  // the draft alone.
  Object.assign(found, takeDraft(editor))
  computeOrderTotals(found)
  expect(found.goodsTotal).toBe(before.totalAmount)
})

test('a copy costs the same and belongs to nothing', async () => {
  for (const { id } of liveOrders().slice(0, 20)) {
    const { items, discountAmount } = await view(id)
    const { order } = buildSaleOrder(await open('copyId', id))
    const { id: copy } = await client.post(`${SALES}/sale-order/add`, { ...order })
    // The source has a type of 0 because loadOrder doesn't call takeOrigin for a copy.
    expect(await view(copy)).toMatchObject({ discountAmount, sourceType: 0, collectionDiscount: 0 })
    expect((await view(copy)).items).toHaveLength(items.length)
  }
})

test('a copy does not sell the same serials again, unless they are back', async () => {
  const { id, lines } = liveOrders().find((order) => order.lines.some(({ snList }) => snList.length))!
  // The quantities stay while the serials are emptied, as the first order still holds them.
  expect((await open('copyId', id)).lines).toMatchObject(
    lines.map(({ quantity }) => ({ quantity, snList: [] })),
  )
  // Voiding gives the serials back, so the next copy may carry them again.
  await client.post(`${SALES}/sale-order/void`, { id })
  expect((await open('copyId', id)).lines).toMatchObject(lines.map(({ snList }) => ({ snList })))
})

test('a preorder is taken over in parts, its discount and deposit along', async () => {
  const { books } = client.service
  const [one, two] = [...books.goods.all()].filter(
    ({ enableSerial, enableBatch }) => !enableSerial && !enableBatch,
  )
  const item = (goods: typeof one, price: number, quantity: number) => ({
    ...{ goodsId: goods!.id, skuId: goods!.skus[0]!.id, unitId: goods!.unitId, price, quantity },
  })
  // The goods come to 100 × 3 + 50 × 2 = 400, with 40 off and 150 paid in advance. The
  // expectations below are shares of these figures.
  const { id } = await client.post(`${SALES}/preorder/add`, {
    customerId: books.customers.all().at(-1)!.id,
    storeId: books.stores.all()[0]!.id,
    billDate: '2026-12-20',
    discountType: 1,
    discountMoney: 40,
    depositPaid: 150,
    receiveAccountId: books.wallets.all()[0]!.id,
    items: [item(one, 100, 3), item(two, 50, 2)],
  })
  const preorder: SalePreorder = await client.get(`${SALES}/preorder/view`, { id })
  const [first, second] = preorder.items.map((line) => line.id)

  // The second item is 100 of the 400, so it gets 10 of the 40 off and 90 is left to pay. The
  // deposit of 150 covers that in full, and nothing remains to be paid.
  const part = await open('preorderId', id, [second!])
  expect(part).toMatchObject({
    discountMoneyValue: 10,
    receivable: 90,
    paidDisplay: 0,
    depositDeductValue: 90,
  })
  const { order, transfer } = buildSaleOrder(part)
  // The entry in before is the amount already handed over when the editor was opened, here none.
  expect(transfer).toEqual({ preorderId: id, items: [{ itemId: second, quantity: 2 }], before: [0] })

  // Half of them, with something that wasn't ordered.
  const half = await open('preorderId', id, [second!])
  // One of the two pieces is worth 50 and takes 5 of the discount. The added goods at 20 get no
  // share of it: 50 - 5 + 20 = 65.
  half.lines[0]!.quantity = 1
  half.lines.push(newLine({ skuId: 1, price: 20 }))
  computeOrderTotals(half)
  expect(half).toMatchObject({ discountMoneyValue: 5, receivable: 65 })
  // What is booked is the order built from the whole second item, not the halved one, and the
  // preorder is told separately what was handed over.
  const { id: orderId } = await client.post(`${SALES}/sale-order/add`, { ...order })
  await client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems: transfer!.items })

  // The first item is left: 300 less the remaining 30 of the discount is 270, and 150 - 90 = 60 of
  // the deposit is unused.
  const rest = await open('preorderId', id)
  expect(rest.lines.map(({ poItems }) => poItems[0]?.itemId)).toEqual([first])
  expect(rest).toMatchObject({ discountMoneyValue: 30, availableDeposit: 60, receivable: 270 })
  // It pays for nobody else's goods.
  const [another, orderer] = books.customers.all().slice(-2)
  // The last customer placed the preorder. Going to the other one first and then back shows that
  // the deposit returns with its owner.
  for (const [customer, depositDeduct] of [
    [another!, 0],
    [orderer!, 60],
  ] as const) {
    applyParty(rest, { ...customer, kind: 0 })
    expect(buildSaleOrder(rest).order).toMatchObject({ customerId: customer.id, depositDeduct })
  }

  // Its own part of the deposit is there to be used again.
  const edited = await open('id', orderId)
  // The available deposit may arrive after the editor has opened, hence the wait. It is the unused
  // 60 plus the 90 that this order took itself.
  await vi.waitFor(() => expect(edited.availableDeposit).toBe(150))
  expect(edited.depositDeductValue).toBe(90)
})

test('orders that share a preorder get all of its discount, to the cent', async () => {
  const shop = await smallShop()
  client = shop.client
  const { cup, customerId, storeId, warehouseId } = shop
  const discount = { discountType: 1, discountMoney: 10 }
  const items = [{ ...cup, warehouseId, price: 11.31, quantity: 7 }]
  const preorder = { customerId, storeId, billDate: '2026-03-10', ...discount, items }
  const { id } = await client.post(`${SALES}/preorder/add`, preorder)
  // Every round opens the preorder again, so it starts from what the earlier rounds have left.
  const taken = []
  for (const quantity of [2, 2, 3]) {
    const editor = await open('preorderId', id)
    editor.lines[0]!.quantity = quantity
    computeOrderTotals(editor)
    taken.push(editor.discountMoneyValue)
    const { items: transferItems } = buildSaleOrder(editor).transfer!
    await client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems })
  }
  // Two of seven pieces are worth 2.857 of the 10, rounded to 2.86. Four are worth 5.71, which
  // leaves 2.85 for the second order, and the last takes the remaining 4.29. Rounding each share
  // by itself would give 2.86 twice and 10.01 in all.
  expect(taken).toEqual([2.86, 2.85, 4.29])
})

test('a box that is handed over in three parts is all handed over', async () => {
  const shop = await smallShop()
  client = shop.client
  const { books, cup, boxId, customerId, storeId, warehouseId } = shop
  const items = [{ ...cup, unitId: boxId, warehouseId, price: 60, quantity: 1 }]
  const preorder = { customerId, storeId, billDate: '2026-03-10', items }
  const { id } = await client.post(`${SALES}/preorder/add`, preorder)
  // The box is ordered as one unit but leaves as single cups, 5 + 5 + 2 = 12. Twelfths have no
  // exact decimal form, yet the parts must add up to exactly 1 box.
  for (const quantity of [5, 5, 2]) {
    const editor = await open('preorderId', id)
    await loadSkuPool(editor)
    Object.assign(editor.lines[0]!, { unitId: cup.unitId, rate: 1, quantity })
    const { items: transferItems } = buildSaleOrder(editor).transfer!
    await client.post(`${SALES}/preorder/status`, { id, status: 1, transferItems })
  }
  expect(books.trades.get(id)!.lines).toMatchObject([{ transferred: 1 }])
})

test('an exchange books what the customer pays or gets back, to the cent', async () => {
  const { books } = client.service
  const goods = [...books.goods.all()].filter(
    (one) => !one.enableSerial && !one.enableBatch && !one.enableShelfLife,
  )
  // A fixed start makes the random sales the same in every run, so a failure can be repeated. The
  // product stays below 2^53 and is exact; upTo(3) gives 0 to 3, and its first call turns 11 into
  // 530981, which leaves 1.
  let state = 11
  const upTo = (most: number) => (state = (state * 48271) % 2147483647) % (most + 1)
  const lines = (count: number) =>
    Array.from({ length: count }, () => {
      const one = goods[upTo(goods.length - 1)]!
      const fields = { goodsId: one.id, skuId: one.skus[0]!.id, unitId: one.unitId }
      const warehouseId = books.warehouses.all()[0]!.id
      return newLine({ ...fields, warehouseId, price: (100 + upTo(9900)) / 100, quantity: 1 + upTo(5) })
    })
  for (let sale = 0; sale < 60; sale++) {
    const editor = createEditor(saleOrderEditor)
    Object.assign(editor, {
      customerId: books.customers.all().at(-1)!.id,
      storeId: books.stores.all()[0]!.id,
      receiveAccountId: books.wallets.all()[0]!.id,
      lines: lines(1 + upTo(3)),
      returnLines: lines(1 + upTo(3)),
      orderDiscountValue: 50 + upTo(5000) / 100,
      freightValue: upTo(900) / 100,
      wipeOn: upTo(1) === 1,
    })
    // Now and then the goods are given away.
    if (!upTo(3)) Object.assign(editor, { discountType: 1, discountMoneyValue: 10_000, freightValue: 0 })
    // It comes after the last change to the fields, so the amounts built below belong to the final
    // discount and freight.
    leaveAmountBox(editor)
    const { order, exchange } = buildSaleOrder(editor)
    const { id } = await client.post(`${SALES}/sale-order/add`, { ...order })
    const { id: returnId } = await client.post(`${SALES}/sale-return/add`, { ...exchange, linkOrderId: id })
    const sold = await view(id)
    const returned: SaleReturn = await client.get(`${SALES}/sale-return/view`, { id: returnId })
    // Each document is settled by itself; neither leaves the other a debt to balance.
    expect([sold.debtAmount, returned.debtAmount]).toEqual([0, 0])
    // With 100 paid on the order and 30 refunded on the return, the amount box must have shown 70.
    expect(roundToCents(sold.paidAmount - returned.refundAmount)).toBe(editor.paidDisplay)
  }
})

test('an address joins what other counters have written into the book meanwhile, once', async () => {
  const customer = client.service.books.customers.all().find(({ addressList }) => addressList.length > 1)!
  const [first, ...others] = customer.addressList
  // Both counters read the book before either writes, so the second one works from an outdated
  // copy.
  const counters = [0, 1].map(() => {
    const editor = createEditor(saleOrderEditor as EditorSetup, { by: '', id: 0, itemIds: [] })
    return Object.assign(editor, { customerId: customer.id })
  })
  for (const editor of counters) await loadCustomerAddresses(editor)
  const [here, there] = counters
  const added = { ...first!, receiver: '后门', isDefault: 0 as const }
  const post = vi.spyOn(client, 'post')
  await saveAddress(there!, added, -1)
  // An index of -1 finds no old entry, so the address goes to the end with id 0, meaning it is
  // new.
  expect(post.mock.lastCall![1]!.addressList).toMatchObject([{ id: first!.id }, ...others, { id: 0 }])
  // This counter hasn't seen the added entry. It must replace the first one where it stands and
  // keep the other's addition.
  await saveAddress(here!, { ...first!, receiver: '前门' }, 0)
  // Saving the same address again finds it in the book and puts it in its own place instead of
  // adding a second.
  await saveAddress(here!, added, -1)
  expect(customer.addressList.map(({ receiver, isDefault }) => [receiver, isDefault])).toEqual([
    ['前门', first!.isDefault],
    ...others.map(({ receiver, isDefault }) => [receiver, isDefault]),
    ['后门', 0],
  ])
})
