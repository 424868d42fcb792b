/*
 * Tests the purchase editors together with the service that stores their documents. API calls are
 * mocked to go to a client held in one shared variable, so what an editor loads and what a test
 * posts meet in the same books. Most scenarios post a document, open it with openEditor, change
 * the editor's state, build the body and post it back. They then compare stock, debt or the
 * reopened document with figures worked out by hand.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { DocLine, PurchaseOrder, PurchasePreorder, PurchaseReturn } from '@/api/records'
import { createEditor, hasParty, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { loadSkuPool } from '@/pages/documents/editor/lines'
import { applyParty } from '@/pages/documents/editor/party'
import { findPurchaseProblem } from '@/pages/documents/editor/purchase'
import { loadStaffOptions } from '@/pages/documents/editor/salesmen'
import { findSaveProblem } from '@/pages/documents/editor/save'
import {
  chooseDrawerUnit,
  confirmSkuDrawer,
  openLineEditor,
  setRowQty,
} from '@/pages/documents/editor/sku-drawer'
import { loadSourceDocument } from '@/pages/documents/editor/source'
import { openEditor } from '@/pages/documents/editor/testing'
import { applyDiscountedTotal, refreshTotals, typeDiscount, typePaid } from '@/pages/documents/editor/totals'
import { confirm } from '@/platform/feedback'
import { writeUserInfo } from '@/utils/session'
import { debtOf } from '../../../service/ledgers/money'
import { stockIn } from '../../../service/ledgers/stock'
import { signedIn, smallShop, type Client } from '../../../service/testing'
import { purchaseOrderDetail } from './details/purchase-order'
import { buildPurchaseOrder, purchaseOrderEditor } from './order-add/purchase-order'
import { confirmNewSerials } from './order-add/serial-check'
import { buildPurchasePreorder, purchasePreorderEditor } from './purchase-preorder-add/purchase-preorder'
import { buildPurchaseReturn, purchaseReturnEditor } from './purchase-return-add/purchase-return'
import { subtractReturned } from './purchase-return-add/returned'

const PURCHASE = '/tenant/purchase/purchase'
/**
 * Tests that need a shop of their own put its client here before they open an editor; otherwise
 * the editor would ask the wrong books.
 */
let client: Client

// The client is read at each call and not when the mock is made, so a test can swap it halfway. It
// has no value yet when the mocked module loads.
vi.mock('@/api/call', () => {
  const get = (url: string, params = {}) => client.get(url, params)
  return { get, post: (url: string, data = {}) => client.post(url, data) }
})
// No dialog can open here. The mocked confirm also records its arguments, which the serial test
// reads.
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn(), confirm: vi.fn() }))

beforeEach(async () => {
  client = await signedIn({ now: new Date('2026-12-23T10:00:00+08:00') })
  // Saving documents again moves stock, and that must not be refused for running below zero.
  client.service.books.settings.allowNegativeStock = 1
})

const viewOrder = (id: number): Promise<PurchaseOrder> => client.get(`${PURCHASE}/purchase/view`, { id })
const viewReturn = (id: number): Promise<PurchaseReturn> => client.get(`${PURCHASE}/return/view`, { id })
const viewPreorder = (id: number): Promise<PurchasePreorder> =>
  client.get(`${PURCHASE}/preorder/view`, { id })
/**
 * Voided records are left out, and so are those without an account; a deposit without one has its
 * own test below.
 */
const live = (kind: string) =>
  client.service.books.trades
    .all()
    .filter((record) => record.kind === kind && !record.isVoid && record.accountId)

test('what is opened and saved unchanged stays what it is', async () => {
  const orders = live('purchaseOrder')
  // Without this the loop could pass by finding nothing to check.
  expect(orders.length).toBeGreaterThan(10)
  for (const { id } of orders) {
    const before = await viewOrder(id)
    const editor = await openEditor(client, purchaseOrderEditor, 'id', id)
    await client.post(`${PURCHASE}/purchase/edit`, { ...buildPurchaseOrder(editor).order })
    // The whole view is compared, so a field that the editor drops, rounds or fills in by itself
    // fails here.
    expect(await viewOrder(id)).toEqual(before)
  }
  for (const { id } of live('purchasePreorder')) {
    const before = await viewPreorder(id)
    const editor = await openEditor(client, purchasePreorderEditor, 'id', id)
    await client.post(`${PURCHASE}/preorder/edit`, { ...buildPurchasePreorder(editor) })
    expect(await viewPreorder(id)).toEqual(before)
  }
  // Returns go through the same round trip, including those whose figures depend on a purchase
  // order.
  for (const { id } of live('purchaseReturn')) {
    const before = await viewReturn(id)
    const editor = await openEditor(client, purchaseReturnEditor, 'id', id)
    await client.post(`${PURCHASE}/return/edit`, { ...buildPurchaseReturn(editor) })
    expect(await viewReturn(id)).toEqual(before)
  }
})

test('a deposit that was paid without an account stays off the accounts when its preorder is edited', async () => {
  const shop = await smallShop()
  client = shop.client
  const { storeId, warehouseId, supplierId, cup } = shop
  const { id } = await client.post(`${PURCHASE}/preorder/add`, {
    ...{ supplierId, storeId, billDate: '2026-03-09', depositPaid: 5, receiveAccountId: 0 },
    items: [{ ...cup, warehouseId, price: 2, quantity: 20 }],
  })
  // Opening the preorder must not fill in a default account: the 5 would then be booked to it at
  // the next saving.
  const editor = await openEditor(client, purchasePreorderEditor, 'id', id)
  expect(buildPurchasePreorder(editor)).toMatchObject({ depositPaid: 5, receiveAccountId: 0 })
})

// Follows one deal through preorder, order, copy and returns. The steps build on each other: stock
// and debt further down hold only if the earlier posts were made in this order.
test('what is ordered ahead comes in, and part of it goes back', async () => {
  const shop = await smallShop()
  client = shop.client
  const { books, storeId, warehouseId, accountId, supplierId, tea, watch, cup } = shop
  const party = { kind: 'supplier' as const, id: supplierId }
  const { id: preorderId } = await client.post(`${PURCHASE}/preorder/add`, {
    ...{ supplierId, storeId, billDate: '2026-03-09', discountType: 1, discountMoney: 30 },
    ...{ depositPaid: 50, receiveAccountId: accountId },
    items: [
      { ...tea, warehouseId, price: 10, quantity: 6 },
      { ...watch, warehouseId, price: 100, quantity: 2 },
      { ...cup, warehouseId, price: 2, quantity: 20 },
    ],
  })
  // The ids of the preorder's rows are needed twice: to open the order with just tea and watches,
  // and to check the transfer.
  const { items } = await viewPreorder(preorderId)
  const [teaItem, watchItem] = items.map(({ id }) => id)

  // 260 of 300 are taken: so much of the discount.
  const order = await openEditor(client, purchaseOrderEditor, 'preorderId', preorderId, [
    teaItem!,
    watchItem!,
  ])
  // The discount is 30 × 260 / 300 = 26, which leaves 234. The deposit isn't shared out like that:
  // all 50 are deducted at once.
  expect(order).toMatchObject({ discountMoneyValue: 26, receivable: 234, depositDeductValue: 50 })
  const [teas, watches] = order.lines
  expect(order.lines.map((line) => findPurchaseProblem(line, '入库'))).toEqual([
    '需分配批次数量',
    '请录入序列号',
  ])
  // The two batches add up to the line's 6, as findPurchaseProblem asks for.
  teas!.batches = [
    { batchNo: 'C', quantity: 4, productionDate: '', expiryDate: 0 },
    { batchNo: 'D', quantity: 2, productionDate: '', expiryDate: 0 },
  ]
  watches!.snList = ['S8', 'S9']
  // The freight is set directly on the state, so the totals have to be refreshed before the body
  // is built.
  order.freightValue = 12
  refreshTotals(order)
  const { order: body, transfer } = buildPurchaseOrder(order)
  // One line with two batches is saved as two rows, and sort counts the saved rows, so the watches
  // get 2 and not 1.
  expect(body.items.map(({ batchNo, quantity, sort }) => [batchNo, quantity, sort])).toEqual([
    ['C', 4, 0],
    ['D', 2, 1],
    [undefined, 2, 2],
  ])
  const { id } = await client.post(`${PURCHASE}/purchase/add`, { ...body })
  // The transfer isn't split by batch: the tea is one entry of 6, under the id of its preorder
  // row.
  expect(transfer?.items).toEqual([
    { itemId: teaItem, quantity: 6 },
    { itemId: watchItem, quantity: 2 },
  ])
  expect([stockIn(books, tea.skuId, warehouseId), stockIn(books, watch.skuId, warehouseId)]).toEqual([26, 22])
  // 234 for the goods and 12 freight make 246; less the deposit of 50, 196 are owed.
  expect(debtOf(books, party)).toBe(196)
  const taken = { id: preorderId, status: 1, transferItems: transfer?.items }
  // Saving the order doesn't mark the preorder here; the transfer is posted separately. The checks
  // on the deposit and the unit depend on it.
  await client.post(`${PURCHASE}/preorder/status`, taken)
  const preorder = await openEditor(client, purchasePreorderEditor, 'id', preorderId)
  typePaid(preorder, 49)
  // The deposit may be lowered only to what the order has used up: 49 is refused and 50 passes.
  expect(findSaveProblem(preorder)).toBe('订金不能少于已抵扣的 ¥ 50.00')
  typePaid(preorder, 50)
  expect(findSaveProblem(preorder)).toBe('')
  // In another unit nothing of it would count as delivered.
  Object.assign(preorder.lines[0]!, { unitId: 999, unitName: '箱' })
  expect(findSaveProblem(preorder)).toContain('已部分转单，单位请改回')

  // The batches are one line again, and the order's own serials are no strangers.
  const edited = await openEditor(client, purchaseOrderEditor, 'id', id)
  expect(edited.lines.map(({ quantity }) => quantity)).toEqual([6, 2])
  // S8 and S9 are in stock by now, but this order brought them in. Nothing is left to ask about,
  // and the check passes.
  expect(await confirmNewSerials(edited)).toBe(true)
  const copy = await openEditor(client, purchaseOrderEditor, 'copyId', id)
  expect(copy.lines.map(({ snList }) => snList)).toEqual([[], []])
  // The same serials typed into the copy are not its own, so they are found in stock and refused.
  copy.lines[1]!.snList = ['S8', 'S9']
  expect(await confirmNewSerials(copy)).toBe(false)
  expect(confirm).toHaveBeenCalledWith({
    title: '序列号已被使用',
    content: '商品【手表】的序列号 S8、S9 已被使用，不能重复入库',
    showCancel: false,
  })

  // A watch and two teas go back first, with their share and the freight; then the rest.
  const back = await openEditor(client, purchaseReturnEditor, 'orderId', id)
  // Freight is negative on a return from an order and adds to what the supplier owes: 234 + 12 =
  // 246.
  expect(back).toMatchObject({ discountedTotal: 234, freightValue: -12, receivable: 246 })
  // Quantity, batches and serials are changed together, since the editor's own steps that keep
  // them in line are bypassed here.
  back.lines[0]!.batches = [{ batchNo: 'D', quantity: 2, productionDate: '', expiryDate: 0 }]
  back.lines[0]!.quantity = 2
  back.lines[1]!.snList = ['S9']
  back.lines[1]!.quantity = 1
  refreshTotals(back)
  // Goods of 120 out of 260 carry 26 × 120 / 260 = 12 of the discount, so 108, and 120 with the
  // freight.
  expect(back).toMatchObject({ discountedTotal: 108, receivable: 120 })
  const { beforeSend } = purchaseReturnEditor
  // Nothing has gone back yet, so the check passes. Once the return is posted, the same editor
  // stands on outdated figures and is refused.
  expect(await beforeSend!(back)).toBe(true)
  const { id: backId } = await client.post(`${PURCHASE}/return/add`, { ...buildPurchaseReturn(back) })
  // Another counter that began with the same goods.
  expect(await beforeSend!(back)).toBe(false)
  expect([stockIn(books, tea.skuId, warehouseId), stockIn(books, watch.skuId, warehouseId)]).toEqual([24, 21])
  // The return of 120 brings the debt down from 196 to 76.
  expect(debtOf(books, party)).toBe(76)

  const rest = await openEditor(client, purchaseReturnEditor, 'orderId', id)
  // What is left is 234 − 108 = 126. The freight went back with the first return and isn't offered
  // again.
  expect(rest).toMatchObject({ discountedTotal: 126, freightValue: 0 })
  // Of the tea, batch D is used up and the 4 of batch C remain; of the watches, S8.
  expect(rest.lines.map(({ quantity, snList, batches }) => [quantity, snList, batches.length])).toEqual([
    [4, [], 1],
    [1, ['S8'], 0],
  ])

  // Less of it went back than was written down: less of the discount, too.
  const mended = await openEditor(client, purchaseReturnEditor, 'id', backId)
  // Without the tea the goods are worth 100. The discount keeps its rate of 12 in 120, so it falls
  // to 10: 90, and 102 with the freight.
  mended.lines = mended.lines.slice(1)
  refreshTotals(mended)
  expect(mended).toMatchObject({ goodsTotal: 100, discountedTotal: 90, receivable: 102 })

  // The supplier makes up for his mistake with more than the goods had cost.
  applyDiscountedTotal(mended, 130)
  await client.post(`${PURCHASE}/return/edit`, { ...buildPurchaseReturn(mended) })
  const generous = await openEditor(client, purchaseReturnEditor, 'id', backId)
  // 130 is more than the goods' 100. It must survive saving and reopening without turning into a
  // negative discount; with the freight it makes 142.
  expect(generous).toMatchObject({ discountMoneyValue: 0, discountedTotal: 130, receivable: 142 })
})

test('a box goes back piece by piece at its own price, unless its order was changed meanwhile', async () => {
  const shop = await smallShop()
  client = shop.client
  const { supplierId, storeId, warehouseId, boxId, cup } = shop
  const order = {
    ...{ supplierId, storeId },
    items: [{ ...cup, unitId: boxId, warehouseId, price: 60, quantity: 1 }],
  }
  const { id } = await client.post(`${PURCHASE}/purchase/add`, order)
  // Goes through the drawer as a user would, since changing the unit there is what converts the
  // price and the quantity.
  const give = async (quantity: number) => {
    const editor = await openEditor(client, purchaseReturnEditor, 'orderId', id)
    await loadSkuPool(editor)
    openLineEditor(editor, editor.lines[0]!)
    chooseDrawerUnit(editor, cup.unitId)
    setRowQty(editor, editor.drawerRows[0]!, quantity)
    await confirmSkuDrawer(editor)
    return editor
  }
  const first = await give(5)
  // A box of 12 for 60 makes 5 a piece, so 5 pieces are worth 25.
  expect(first).toMatchObject({ goodsTotal: 25, lines: [{ price: 5, quantity: 5 }] })
  await client.post(`${PURCHASE}/return/add`, { ...buildPurchaseReturn(first) })
  const rest = await openEditor(client, purchaseReturnEditor, 'orderId', id)
  // Seven twelfths of a box can't be given as whole boxes, so the rest is offered in pieces.
  expect(rest.lines).toMatchObject([{ unitId: cup.unitId, price: 5, quantity: 7 }])

  const { beforeSend } = purchaseReturnEditor
  expect(await beforeSend!(rest)).toBe(true)
  // The box now costs 48, so the open return's price of 5 a piece no longer fits its order. The
  // check must notice this although no further goods went back.
  await client.post(`${PURCHASE}/purchase/edit`, { ...order, id, items: [{ ...order.items[0], price: 48 }] })
  expect(await beforeSend!(rest)).toBe(false)
})

// The signed-in user is the default salesman of a return that stands alone. The order here names
// nobody, and a return against it must keep that and not put in the user.
test('a return against an order is by whoever bought the goods, or by nobody', async () => {
  const { supplierId, storeId, warehouseId, cup, ...shop } = await smallShop()
  client = shop.client
  writeUserInfo({ userId: 1, realName: '陈静' })
  const items = [{ ...cup, warehouseId, price: 9, quantity: 9 }]
  const { id } = await client.post(`${PURCHASE}/purchase/add`, { supplierId, storeId, items })
  const cases = [
    ['orderId', 0],
    ['', 1],
  ] as const
  // The editor is created step by step, without openEditor, so that the staff is loaded before the
  // source document.
  for (const [by, salesmanId] of cases) {
    const editor = createEditor(purchaseReturnEditor as EditorSetup, { by, id, itemIds: [] })
    await loadStaffOptions(editor)
    await loadSourceDocument(editor)
    expect(editor.salesmanId).toBe(salesmanId)
  }
})

// The order changes its supplier and the return its day, yet the returns must still be found: they
// are tied to the order and not to a seller or a period.
test('what went back is known whoever sold it, and freight goes back once', async () => {
  const shop = await smallShop()
  client = shop.client
  const { supplierId, customerId, storeId, warehouseId, cup } = shop
  const order = {
    storeId,
    freight: 12,
    wipeAmount: 0.5,
    items: [{ ...cup, warehouseId, price: 9, quantity: 9 }],
  }
  const { id } = await client.post(`${PURCHASE}/purchase/add`, { ...order, supplierId })
  const open = () => openEditor(client, purchaseReturnEditor, 'orderId', id)
  // Sends back one piece; the fields in more overwrite those that the editor built.
  const give = async (more: object = {}) => {
    const editor = await open()
    editor.lines[0]!.quantity = 1
    refreshTotals(editor)
    const body = { ...buildPurchaseReturn(editor), ...more }
    return (await client.post(`${PURCHASE}/return/add`, body)).id as number
  }
  // Its day was set back before that of the order, and its freight taken out; then the order was from somebody else.
  const setBack = { bizDate: (await viewOrder(id)).bizDate - 20 * 86_400 }
  const first = await give({ ...setBack, freight: 0, wipeAmount: 0 })
  await client.post(`${PURCHASE}/purchase/edit`, { ...order, id, customerType: 1, customerId })
  // Voiding the order has to be refused as well, though its seller is no longer the one on the
  // return.
  expect(await purchaseOrderDetail.voiding.refusal(await viewOrder(id))).toBe('已有退货的进货单不能作废')
  // One of 9 went back, so 8 are left. Freight and rounding are not offered again, although the
  // first return was saved with zeros for both.
  expect(await open()).toMatchObject({ freightValue: 0, wipeAmountValue: 0, lines: [{ quantity: 8 }] })

  // The first return now carries the freight and the rounding itself, and voiding it further down
  // has to set them free.
  await client.post(`${PURCHASE}/return/edit`, {
    ...(await viewReturn(first)),
    freight: -12,
    wipeAmount: 0.5,
  })
  await give()
  await client.post(`${PURCHASE}/return/void`, { id: first })
  // The return that carried the freight is void, so freight and rounding are offered again. The
  // second return still counts: 9 − 1 = 8.
  expect(await open()).toMatchObject({ freightValue: -12, wipeAmountValue: 0.5, lines: [{ quantity: 8 }] })
  await give()
  // The third return took the freight along, and two returns now count: 9 − 2 = 7.
  expect(await open()).toMatchObject({ freightValue: 0, wipeAmountValue: 0, lines: [{ quantity: 7 }] })
})

test('goods that were sold are bought again at their purchase price', async () => {
  const shop = await smallShop()
  client = shop.client
  const { books, storeId, warehouseId, customerId, boxId, cup, spoon, watch } = shop
  // A purchase price of 0 stands for a catalogue that knows none, which makes the spoon fall back
  // to its sale price.
  books.goods.get(spoon.goodsId)!.skus[0]!.prices[0]!.purchasePrice = 0
  const { id } = await client.post('/tenant/sales/sales/sale-order/add', {
    ...{ customerId, storeId },
    items: [
      { ...cup, warehouseId, price: 15, quantity: 0.1, discount: 100 },
      { ...cup, warehouseId, price: 14, quantity: 0.2, discount: 100 },
      { ...cup, unitId: boxId, warehouseId, price: 150, quantity: 1, discount: 100 },
      { ...watch, warehouseId, price: 300, quantity: 2, snList: ['S1', 'S2'] },
      { ...spoon, warehouseId, price: 4.5, quantity: 1, discount: 90 },
    ],
  })
  const editor = await openEditor(client, purchaseOrderEditor, 'fromSaleId', id)
  // The two cup rows merge although they were sold at different prices; the box stays apart, as
  // its unit differs. The sum must be exactly 0.3, which plain addition of 0.1 and 0.2 in
  // JavaScript doesn't give. The watches lose the serials that went to the customer.
  expect(editor.lines.map(({ quantity, price, snList }) => [quantity, price, snList])).toEqual([
    [0.3, 9, []],
    [1, 100, []],
    [2, 9, []],
    // None is known: what it was sold for stands in.
    [1, 4.5, []],
  ])
  // The customer of the sale must not become the seller of the purchase.
  expect(hasParty(editor)).toBe(false)
})

test('what went back is found among the rows of an order, whatever its unit', () => {
  const row = (fields: Partial<DocLine>) => ({ skuId: 1, unitId: 1, quantity: 10, ...fields }) as DocLine
  // Unit 2 holds 12 pieces of unit 1. The callback passed to subtractReturned below rounds what is
  // left down to whole units.
  const rateOf = (_: number, unitId: number) => (unitId === 2 ? 12 : 1)
  const left = (rows: DocLine[], back: DocLine[]) =>
    subtractReturned(rows, back, rateOf, (_, quantity) => ({ quantity: Math.floor(quantity) })).map(
      ({ quantity, unitId }) => [quantity, unitId],
    )
  const both = [row({ unitId: 2, quantity: 2 }), row({ quantity: 5 })]
  // Loose pieces are taken from the loose row first: 5 − 3 = 2, and both boxes stay closed.
  expect(left(both, [row({ quantity: 3 })])).toEqual([
    [2, 2],
    [2, 1],
  ])
  // More pieces than there were loose: a box was opened.
  expect(left(both, [row({ quantity: 7 })])).toEqual([[1, 2]])
  // Two boxes back use up the box row. The row with another SKU matches nothing and changes
  // nothing.
  expect(left(both, [row({ unitId: 2, quantity: 2 }), row({ skuId: 2 })])).toEqual([[5, 1]])
})

test('a purchase costs what is agreed, never more; the system supplier is paid at once', async () => {
  const shop = await smallShop()
  client = shop.client
  const { storeId, warehouseId, customerId, cup } = shop
  const { id } = await client.post(`${PURCHASE}/purchase/add`, {
    ...{ customerType: 1, customerId, storeId, bizDate: 1773100000 },
    items: [{ ...cup, warehouseId, price: 10, quantity: 4 }],
  })
  const editor = await openEditor(client, purchaseOrderEditor, 'copyId', id)
  // Bought from a customer: he is the other kind here.
  expect(editor).toMatchObject({ partyKind: 0, customerId, receivable: 40, paidDisplay: 0 })
  // The customer has to stay the seller in the saved body, with supplierId at 0, or the debt would
  // go to the wrong party.
  expect(buildPurchaseOrder(editor).order).toMatchObject({ customerType: 1, customerId, supplierId: 0 })

  // The number typed is the percentage still to be paid, not the one taken off.
  const costs = (percent: number) => {
    typeDiscount(editor, 'orderDiscountValue', percent)
    return editor.receivable
  }
  // 90 percent of 40 is 36. 150 is held at the full 40, and 0 makes the goods free and isn't read
  // as no discount.
  expect([90, 150, 0].map(costs)).toEqual([36, 40, 0])
  applyDiscountedTotal(editor, 30)
  editor.settings.saleFullPayment = true
  refreshTotals(editor)
  // With this setting the paid amount follows the total until somebody types another one: 30
  // first, then the typed 12.
  expect(editor.paidDisplay).toBe(30)
  typePaid(editor, 12)
  expect(editor.paidDisplay).toBe(12)
  applyParty(editor, { kind: 1, id: 1, name: '零散供应商', source: 1, priceLevelId: 0, discount: 0 })
  // Choosing the system supplier overrides the 12 typed before: the full 30 count as paid.
  expect(editor).toMatchObject({ partyKind: 1, supplierId: 1, paidDisplay: 30 })
})

test('what is left of an ordered box comes in by the piece', async () => {
  const shop = await smallShop()
  client = shop.client
  const { supplierId, storeId, warehouseId, boxId, cup } = shop
  const { id } = await client.post(`${PURCHASE}/preorder/add`, {
    ...{ supplierId, storeId, billDate: '2026-03-09' },
    items: [{ ...cup, unitId: boxId, warehouseId, price: 60, quantity: 1 }],
  })
  const [item] = (await viewPreorder(id)).items
  const note = (quantity: number) =>
    client.post(`${PURCHASE}/preorder/status`, {
      id,
      status: 1,
      transferItems: [{ itemId: item!.id, quantity }],
    })
  // 0.417 of a box of 12 is 5.004 pieces, so 5 have come in and 7 are left, at 60 / 12 = 5 each.
  await note(0.417)
  const editor = await openEditor(client, purchaseOrderEditor, 'preorderId', id)
  expect(editor.lines).toMatchObject([{ unitId: cup.unitId, price: 5, quantity: 7 }])
  const [rest] = buildPurchaseOrder(editor).transfer!.items
  // The order counts pieces, but its transfer must be told in a way that completes the box. If
  // rounding left a remainder, the preorder would never reach status 2.
  await note(rest!.quantity)
  expect((await viewPreorder(id)).status).toBe(2)
})

test('the batches of a preorder are one line of the order, and each is noted as taken', async () => {
  const shop = await smallShop()
  client = shop.client
  const { supplierId, storeId, warehouseId, tea } = shop
  const batch = { ...tea, warehouseId, price: 10 }
  const { id } = await client.post(`${PURCHASE}/preorder/add`, {
    ...{ supplierId, storeId, billDate: '2026-03-09' },
    items: [
      { ...batch, quantity: 4, batchNo: 'C' },
      { ...batch, quantity: 2, batchNo: 'D' },
    ],
  })
  const [first, second] = (await viewPreorder(id)).items.map((item) => item.id)
  const editor = await openEditor(client, purchaseOrderEditor, 'preorderId', id)
  // Two preorder rows of 4 and 2 become one line of 6, and poRemain keeps what is still to come.
  expect(editor.lines).toMatchObject([{ quantity: 6, poRemain: 6 }])
  expect(editor.lines[0]!.batches.map(({ batchNo }) => batchNo)).toEqual(['C', 'D'])
  // Just the quantity is changed and the batches are left alone, so the transfer is shown to
  // follow the quantity.
  const taken = (quantity: number) => {
    editor.lines[0]!.quantity = quantity
    return buildPurchaseOrder(editor).transfer!.items.map((item) => [item.itemId, item.quantity])
  }
  // The rows are filled in their order: 3 fit into the first, and the second isn't mentioned.
  expect(taken(3)).toEqual([[first, 3]])
  // One more than ordered: the first row takes its 4, and the last takes the rest, 3, though it
  // had asked for 2.
  expect(taken(7)).toEqual([
    [first, 4],
    [second, 3],
  ])
})

test('what lies there without a batch number can go back to the supplier, but no more comes in so', async () => {
  const shop = await smallShop()
  client = shop.client
  const { supplierId, storeId, warehouseId, tea } = shop
  const items = [{ ...tea, warehouseId, price: 10, quantity: 2 }]
  const { id } = await client.post(`${PURCHASE}/return/add`, { supplierId, storeId, items })
  const { items: before } = await viewReturn(id)
  const editor = await openEditor(client, purchaseReturnEditor, 'id', id)
  // Goods without a number come back as a batch with an empty number, so the quantity of 2 is
  // still fully allotted.
  expect(editor.lines).toMatchObject([{ quantity: 2, batches: [{ batchNo: '', quantity: 2 }] }])
  // The same line is judged by its direction: coming in, a batch needs a number; going out, it may
  // be without one.
  expect(['入库', '出库'].map((way) => findPurchaseProblem(editor.lines[0]!, way))).toEqual([
    '启用批次管理，请输入批次号',
    '',
  ])
  await client.post(`${PURCHASE}/return/edit`, { ...buildPurchaseReturn(editor) })
  // The empty batch must not leave a trace in the saved rows when nothing was changed.
  expect((await viewReturn(id)).items).toEqual(before)
})
