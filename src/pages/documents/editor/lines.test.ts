/*
 * Drives the editor functions for document lines as the pages would, with only the two API calls
 * replaced, and reads back the lines, prices, costs and stock answers that result. An editor is
 * one mutable object that is handed to every step, so calls within a test build on each other and
 * their order matters. Goods go into the SKU pool first, where units and variants are looked up.
 * Changes then pass through the SKU drawer, the serial and batch drawer or the picker, and reach
 * the document with confirmSkuDrawer, closeAllocation or commitPendingLines.
 */
import { expect, test, vi } from 'vitest'
import { lineFromCart, mergeCartLine } from './scanned-goods'
import { get } from '@/api/call'
import type { SkuRow } from '@/api/records'
import { purchaseOrderEditor } from '@/pages/purchase/order-add/purchase-order'
import { purchaseReturnEditor } from '@/pages/purchase/purchase-return-add/purchase-return'
import { saleOrderEditor } from '@/pages/sales/sale-order-add/sale-order'
import { saleReturnEditor } from '@/pages/sales/sale-return-add/sale-return'
import { newCartLine } from '@/pages/common/scan-hand-off'
import {
  allocateRow,
  allocateSku,
  applySnSelection,
  closeAllocation,
  onDrawerWarehouseChange,
  listOwnBatches,
  listTakenSerials,
} from './allocation'
import { joinBatchRows, newLine, type DocumentLine } from './document-line'
import { createEditor, type Editor, type EditorSetup } from './editor-state'
import { addPackageLine, addToPackageLine, beginPickMode, commitPendingLines, mergeSkuPool } from './lines'
import { applyParty } from './party'
import { buildTransfer } from './preorder'
import {
  chooseDrawerUnit,
  confirmSkuDrawer,
  formatDrawerStock,
  openLineEditor,
  openSkuDrawer,
  setRowPrice,
  setRowQty,
  settleDrawerWarehouse,
  switchDrawerWarehouse,
} from './sku-drawer'
import { enterAmountBox, typeDiscount, undoAmount } from './totals'
import { exceedsStock } from './warehouse-stock'

// Vitest hoists this call above the imports, so the modules under test already get the replaced
// functions. Both return undefined until a test gives them an implementation; the cost tests do so
// for get.
vi.mock('@/api/call', () => ({ get: vi.fn(), post: vi.fn() }))

/**
 * Defaults to SKU 1 in unit 1 and warehouse 1, so a test spells out only what differs. Expected
 * values below also lean on what newLine fills in: quantity 1, price 0 and no batches.
 */
const goods = (more: Partial<DocumentLine>) => newLine({ skuId: 1, unitId: 1, warehouseId: 1, ...more })
const batch = (batchNo: string, quantity: number, productionDate = '') => ({
  ...{ batchNo, quantity, productionDate, expiryDate: 0 },
})

// Plain goods are matched loosely, tracked goods and packages also by warehouse. Existing lines
// keep their place and new ones are appended, which is why the expected rows are in this order.
test('scanned goods join the line that they belong to', () => {
  const tracked = { enableBatch: 1, skuId: 2 }
  const lines = [
    goods({ quantity: 2, price: 5 }),
    goods({ ...tracked, quantity: 3, batches: [batch('甲', 3, '2026-01-01')] }),
    goods({ skuId: 0, isPackage: 1, packageId: 7 }),
  ]
  // Another warehouse or price makes no difference to plain goods.
  mergeCartLine(lines, goods({ quantity: 4, price: 9, warehouseId: 2 }))
  // The same batch number with another production date is another batch. The line goes from 3 to
  // 6, and its two entries are 甲 of January and 甲 of February.
  mergeCartLine(
    lines,
    goods({ ...tracked, quantity: 3, batches: [batch('甲', 1, '2026-01-01'), batch('甲', 2, '2026-02-01')] }),
  )
  // Batches lie in one warehouse, so tracked goods from warehouse 2 can't join the line of
  // warehouse 1 and become the fourth line.
  mergeCartLine(lines, goods({ ...tracked, quantity: 1, warehouseId: 2, batches: [batch('乙', 1)] }))
  mergeCartLine(lines, goods({ skuId: 0, isPackage: 1, packageId: 7, warehouseId: 2 }))
  // The first row is 2 + 4 = 6 at the price of 5 that the line already had; the scanned 9 is
  // dropped.
  expect(lines.map(({ quantity, price, batches }) => [quantity, price, batches.length])).toEqual([
    [6, 5, 0],
    [6, 0, 2],
    [1, 0, 0],
    [1, 0, 1],
    [1, 0, 0],
  ])
})

test('packages of different warehouses stay apart when they are confirmed', () => {
  const editor = createEditor(saleOrderEditor)
  const card = {
    pkgId: 7,
    name: '礼盒',
    image: '/gift.png',
    unitId: 1,
    unitName: '套',
    tierPrices: {},
    retailPrice: 30,
  }
  // In pick mode addLineOrPending puts new lines into pendingPicks, so the document stays empty
  // until the commit.
  beginPickMode(editor)
  // The third card finds the pending line of warehouse 1 and raises it to 2, because
  // findPackageLine compares the warehouse in a kind of document that has warehouses.
  for (const addWarehouseId of [1, 2, 1]) addPackageLine(editor, { ...card, addWarehouseId })
  // Picks are compared with editor.lines while that list grows, so the pick for warehouse 2 meets
  // the one for warehouse 1 that was just added. They would merge if the warehouse were ignored.
  commitPendingLines(editor)
  expect(editor.lines.map(({ warehouseId, quantity, image }) => [warehouseId, quantity, image])).toEqual([
    [1, 2, card.image],
    [2, 1, card.image],
  ])
})

// The member level has no price of its own in the package, so it falls back to the retail level:
// 79. The second package was scanned with priceEdited, so its 75 outlasts both customers.
test('a scanned package costs what the customer pays who is chosen after it, unless a price was typed', () => {
  const [retail, wholesale, member] = [1, 2, 3]
  const editor = createEditor(saleOrderEditor)
  editor.retailLevelId = retail
  const pack = { isPackage: 1, price: 79, qty: 1, tierPrices: { [retail]: 79, [wholesale]: 71.1 } } as const
  editor.lines = [
    lineFromCart(newCartLine({ ...pack, packageId: 7 })),
    lineFromCart(newCartLine({ ...pack, packageId: 8, price: 75, priceEdited: true })),
  ]
  const pricesFor = (priceLevelId: number) => {
    applyParty(editor, { kind: 0, id: 9, name: '甲', source: 0, priceLevelId, discount: 100 })
    // addToPackageLine asks for the price again with each piece added, unless priceEdited is set.
    for (const line of editor.lines) addToPackageLine(editor, line)
    return editor.lines.map(({ price }) => price)
  }
  // Both customers come to the same editor, one after the other. Going from 71.1 back to 79 shows
  // that the price of the earlier customer doesn't stick.
  expect([wholesale, member].map(pricesFor)).toEqual([
    [71.1, 75],
    [79, 75],
  ])
})

// The customer may arrive while the prices are still in drawer rows, in pendingPicks or already in
// editor.lines. The outcome has to be the same in all three places.
test.each(['the drawer is open', 'the picker is open', 'all is picked'])(
  'who types the usual price has agreed on none: the customer who comes when %s pays his own',
  async (moment) => {
    const editor = createEditor(saleOrderEditor)
    const [retail, member] = [1, 2]
    const party = { kind: 0, id: 9, name: '甲', source: 0, priceLevelId: member, discount: 100 }
    // Called at each of the three stages, but applies the customer only at the one that this run
    // is about.
    const come = (now: string) => {
      if (now === moment) applyParty(editor, party, false)
    }
    Object.assign(editor, {
      retailLevelId: retail,
      settings: { ...editor.settings, allowNegativeStock: true },
    })
    const cup = { goodsId: 1, name: '茶杯', image: '' }
    const units = [{ unitId: 1, unitName: '个', rate: 1, tierPrices: { [retail]: 10, [member]: 8 } }]
    // The drawer rows are used right after opening, without waiting for a reply, so both variants
    // must be in the pool by then.
    mergeSkuPool(
      editor,
      [1, 2].map((skuId) => ({ ...cup, skuId, units }) as unknown as SkuRow),
    )
    beginPickMode(editor)
    openSkuDrawer(editor, cup)
    // Both variants have a retail price of 10. Typing 10 only repeats it and counts as no
    // agreement, so the member price of 8 replaces it later; 9.5 differs and stays.
    for (const [at, price] of [10, 9.5].entries()) {
      setRowQty(editor, editor.drawerRows[at]!, 1)
      setRowPrice(editor, editor.drawerRows[at]!, price)
    }
    come('the drawer is open')
    await confirmSkuDrawer(editor)
    come('the picker is open')
    commitPendingLines(editor)
    come('all is picked')
    expect(editor.lines.map(({ price }) => price)).toEqual([8, 9.5])
  },
)

test('a customer who comes late leaves typed discounts alone, and what is being saved', () => {
  const [retail, member] = [1, 2]
  const party = { kind: 0, id: 9, name: '甲', source: 0, priceLevelId: member, discount: 95 }
  // Sells one package at 10 retail or 8 for members, to a customer with a discount of 95, and
  // returns the amount receivable. The state is set before the customer comes; isChosen tells a
  // customer picked by hand from one who merely arrives.
  const sell = (state: Partial<Editor>, isChosen = false) => {
    const editor = createEditor(saleOrderEditor)
    const pack = { isPackage: 1, price: 10, qty: 1, tierPrices: { [retail]: 10, [member]: 8 } } as const
    Object.assign(editor, { lines: [lineFromCart(newCartLine({ ...pack, packageId: 7 }))] }, state)
    applyParty(editor, party, isChosen)
    expect(editor.customerId).toBe(9)
    return editor.receivable
  }
  // 8 × 0.95 = 7.6: both the member price and the customer's discount apply.
  expect(sell({})).toBe(7.6)
  // The typed 50 outranks the customer's 95, but the member price still comes in: 8 × 0.5 = 4.
  // When the customer is chosen by hand, his 95 replaces it.
  expect(sell({ orderDiscountValue: 50 })).toBe(4)
  expect(sell({ orderDiscountValue: 50 }, true)).toBe(7.6)
  // A discount in money is kept as well, and taken from the new price: 8 - 3 = 5.
  expect(sell({ discountType: 1, discountMoneyValue: 3 })).toBe(5)
  // While a save is running neither price nor discount may move: 10 × 0.5 = 5 here, and plain 10
  // without a discount. The customer is set all the same.
  expect(sell({ orderDiscountValue: 50, isSaving: true })).toBe(5)
  expect(sell({ isSaving: true })).toBe(10)

  // He came while a box was typed in, which is then emptied again.
  const typing = createEditor(saleOrderEditor)
  enterAmountBox(typing, 'discount')
  typeDiscount(typing, 'orderDiscountValue', 5)
  applyParty(typing, party, false)
  expect(typing.orderDiscountValue).toBe(5)
  // Undoing leads to the 95 of the customer who came meanwhile, not to the value from before the
  // box was entered.
  undoAmount(typing)
  expect(typing.orderDiscountValue).toBe(95)
})

test('stock is counted in base units, with what the document itself had taken', () => {
  const editor = createEditor(saleOrderEditor)
  const units = [
    { unitId: 1, unitName: '个', rate: 1 },
    { unitId: 2, unitName: '箱', rate: 12 },
  ]
  mergeSkuPool(editor, [{ skuId: 1, units } as SkuRow])
  editor.lines = [
    goods({ quantity: 2 }),
    goods({ unitId: 2, rate: 12, quantity: 1 }),
    goods({ warehouseId: 2 }),
  ]
  const isTooMuch = (quantity: number) => exceedsStock(editor, { skuId: 1, warehouseId: 1, quantity })
  // No stock has been loaded yet, and an unknown stock holds nothing back.
  expect(isTooMuch(1000)).toBe(false)
  editor.warehouseStockMaps = { 1: { 1: 20 } }
  // Warehouse 1 already has 2 pieces and a box of 12 on the document, 14 in all. With 20 in stock,
  // 6 more fit and 7 don't; the line in warehouse 2 isn't counted.
  expect([isTooMuch(6), isTooMuch(7)]).toEqual([false, true])
  // The box that the saved document had taken is available again, which makes 20 + 12 = 32. Beside
  // the 14 on the lines, 18 fit and 19 don't.
  editor.bookedLines = [goods({ unitId: 2, quantity: 1 })]
  expect([isTooMuch(18), isTooMuch(19)]).toEqual([false, true])
  editor.settings.allowNegativeStock = true
  expect(isTooMuch(1000)).toBe(false)
})

test('weighed goods add up to what is on the scales', () => {
  const weighed = (quantity: number) =>
    goods({ quantity, poRemain: quantity, batches: [batch('甲', quantity)] })
  // In floating point 0.1 + 0.2 is 0.30000000000000004, and the comparison is exact, so the
  // quantity, poRemain and the batch must all be rounded when rows are joined.
  expect(joinBatchRows([weighed(0.1), weighed(0.2)])).toMatchObject([
    { quantity: 0.3, poRemain: 0.3, batches: [{ quantity: 0.3 }] },
  ])
  const editor = createEditor(saleOrderEditor)
  editor.lines = [goods({ quantity: 0.1 })]
  editor.warehouseStockMaps = { 1: { 1: 0.3 } }
  // An unrounded sum would lie just above the stock of 0.3 and refuse goods that are there.
  expect(exceedsStock(editor, { skuId: 1, warehouseId: 1, quantity: 0.2 })).toBe(false)
})

test('other serials, chosen in the picker, leave a line its price; none take it away', () => {
  const editor = createEditor(saleOrderEditor)
  const units = [{ unitId: 1, unitName: '个', rate: 1, isMain: 1 }]
  const phone = { skuId: 1, goodsId: 1, name: '手机', enableSerial: 1, units } as SkuRow
  editor.lines = [goods({ enableSerial: 1, snList: ['甲'], price: 60, remark: '老客户' })]
  allocateSku(editor, phone, 'serials')
  // For a moment the line has no serials at all. Its price and remark must survive this, as the
  // drawer is still open and others are chosen next.
  applySnSelection(editor, [])
  onDrawerWarehouseChange(editor, 2)
  applySnSelection(editor, ['乙', '丙'])
  closeAllocation(editor)
  expect(editor.lines).toMatchObject([{ warehouseId: 2, quantity: 2, price: 60, remark: '老客户' }])

  allocateSku(editor, phone, 'serials')
  // This time the drawer closes with nothing chosen, and the line goes.
  applySnSelection(editor, [])
  closeAllocation(editor)
  expect(editor.lines).toEqual([])
})

const PHONE = { goodsId: 1, name: '手机', image: '' }

/** Phones in two colours, 1 and 2, each with a serial; ten of them are a carton. */
function phones(setup: unknown, lines: DocumentLine[] = []): Editor {
  const editor = createEditor(setup as EditorSetup)
  editor.settings.allowNegativeStock = true
  const units = [
    { unitId: 1, unitName: '台', rate: 1, isMain: 1 },
    { unitId: 2, unitName: '箱', rate: 10 },
  ]
  const colours = [1, 2].map((skuId) => ({ ...PHONE, skuId, enableSerial: 1, units }) as SkuRow)
  // The pool is filled before the lines are set, because mergeSkuPool overwrites the rate of lines
  // already there. The lines are copies, so tests must read editor.lines and not the objects they
  // passed in.
  mergeSkuPool(editor, colours)
  editor.lines = lines.map((line) => ({ ...line, goodsId: 1, enableSerial: 1 }))
  return editor
}

/**
 * Replaces the serials of the drawer row at this index; they aren't added to those it had. A
 * warehouse of 0 leaves the row where it is.
 */
function chooseSerials(editor: Editor, at: number, serials: string[], warehouseId = 0) {
  allocateRow(editor, editor.drawerRows[at]!)
  if (warehouseId) onDrawerWarehouseChange(editor, warehouseId)
  applySnSelection(editor, serials)
  closeAllocation(editor)
}

test('a stock below 0 is no figure in the drawer, as one that has not come is none', () => {
  const editor = phones(purchaseReturnEditor)
  openSkuDrawer(editor, PHONE)
  const stockOf = (...stocks: number[]) => {
    // The outer key is the warehouse, the inner one the SKU. With one argument the second colour
    // has no entry, which differs from an entry of 0.
    editor.warehouseStockMaps = { 1: Object.fromEntries(stocks.map((stock, at) => [at + 1, stock])) }
    return formatDrawerStock(editor, 1, editor.drawerRows)
  }
  // One unknown or negative figure blanks the whole sum: 5 and -2 give '--', not 3.
  expect([stockOf(5), stockOf(5, 0), stockOf(5, -2)]).toEqual(['--', '5台', '--'])
})

test('two serials are two pieces, whatever unit is chosen', async () => {
  const editor = phones(purchaseOrderEditor)
  openSkuDrawer(editor, PHONE)
  // Goes through all units and stays on the last one. Quantity times rate is compared, so two
  // serials must never turn into two cartons, which would be 20.
  for (const { unitId } of editor.drawerUnits) chooseDrawerUnit(editor, unitId!)
  chooseSerials(editor, 0, ['甲', '乙'])
  await confirmSkuDrawer(editor)
  expect(editor.lines.map(({ quantity, rate }) => quantity * rate)).toEqual([2])
})

test('a line of phones that came in cartons can be changed to pieces', () => {
  const editor = phones(saleOrderEditor, [goods({ unitId: 2, rate: 10 })])
  openLineEditor(editor, editor.lines[0]!)
  expect(editor.drawerUnitId).toBe(2)
  expect(editor.drawerUnits.map(({ unitId }) => unitId)).toEqual([1, 2])
})

test('serials leave the warehouse that they were chosen in, also when the other variant lies there', async () => {
  const editor = phones(saleOrderEditor, [
    goods({ snList: ['甲'] }),
    goods({ skuId: 2, warehouseId: 2, snList: ['乙'] }),
  ])
  openSkuDrawer(editor, PHONE)
  // Moves the second colour from warehouse 2 to 1, where the first one is. Its line must follow
  // the new serial there, and the first keeps its own.
  chooseSerials(editor, 1, ['丙'], 1)
  await confirmSkuDrawer(editor)
  expect(editor.lines).toMatchObject([
    { warehouseId: 1, snList: ['甲'] },
    { warehouseId: 1, snList: ['丙'] },
  ])
})

test('a remark belongs to the variants that are changed with it, and typed alone to all of them', async () => {
  const editor = phones(purchaseOrderEditor, [goods({ remark: '急' }), goods({ skuId: 2, quantity: 3 })])
  // Opens, edits and confirms the drawer once. The three rounds share one editor, so each starts
  // from the remarks that the last one left.
  const remarksAfter = async (remark: string, change = () => {}) => {
    openSkuDrawer(editor, PHONE)
    editor.drawerRemark = remark
    change()
    await confirmSkuDrawer(editor)
    return editor.lines.map((line) => line.remark)
  }
  expect(await remarksAfter('')).toEqual(['急', ''])
  // Only the second variant was changed, so only it gets the new remark.
  expect(await remarksAfter('轻放', () => setRowPrice(editor, editor.drawerRows[1]!, 9))).toEqual([
    '急',
    '轻放',
  ])
  // With nothing else changed the remark goes to both variants, trimmed of its spaces. Quantities
  // and the price of 9 stay.
  expect(await remarksAfter(' 周五到 ')).toEqual(['周五到', '周五到'])
  expect(editor.lines).toMatchObject([{ quantity: 1 }, { quantity: 3, price: 9 }])
})

test('each variant costs what it costs in its own warehouse, until it follows the drawer to another', async () => {
  // The cost tells which warehouse was asked for: warehouse 2 answers 20, warehouse 3 answers 30.
  const reply = (_path: string, asked?: object) =>
    Promise.resolve({ costPrice: (asked as { warehouseId: number }).warehouseId * 10 })
  vi.mocked(get).mockImplementation(reply as typeof get)
  const editor = phones(saleOrderEditor, [goods({}), goods({ skuId: 2, warehouseId: 2 })])
  editor.settings.showGrossProfit = true
  const costs = () => editor.drawerRows.map(({ costPrice }) => costPrice)
  openSkuDrawer(editor, PHONE)
  await vi.waitFor(() => expect(costs()).toEqual([10, 20]))
  // Switching the drawer alone moves no variant that already has a line. The price typed next
  // changes the second row, which then follows to warehouse 3 and costs 30.
  switchDrawerWarehouse(editor, 3)
  await vi.waitFor(() => expect(costs()).toEqual([10, 20]))
  setRowPrice(editor, editor.drawerRows[1]!, 99)
  await vi.waitFor(() => expect(costs()).toEqual([10, 30]))
  await confirmSkuDrawer(editor)
  expect(editor.lines.map(({ warehouseId }) => warehouseId)).toEqual([1, 3])
})

test.each([
  ['purchase', purchaseOrderEditor],
  ['return', saleReturnEditor],
])('a serial belongs to one variant of a %s, until it is taken out there', (_, setup) => {
  const editor = phones(setup, [goods({ snList: ['甲'] })])
  openSkuDrawer(editor, PHONE)
  // Gives the first variant these serials, then opens the second and lists what it may not take.
  // Nothing is confirmed in between, so 甲 is free again as soon as the first row gives it up.
  const takenForSecond = (serials: string[]) => {
    chooseSerials(editor, 0, serials)
    allocateRow(editor, editor.drawerRows[1]!)
    return listTakenSerials(editor)
  }
  expect([['甲', '乙'], ['乙']].map(takenForSecond)).toEqual([['甲', '乙'], ['乙']])
  // The same variant may stand there once more, for another warehouse.
  editor.lines.push(goods({ warehouseId: 2, snList: ['丙'] }))
  // The variant's own serials aren't taken from itself, but those on its line for the other
  // warehouse are.
  allocateSku(editor, editor.drawerRows[0]!.sku!, 'serials')
  expect(listTakenSerials(editor)).toEqual(['丙'])
})

test('batches of a line of boxes are chosen in boxes', () => {
  const editor = createEditor(saleOrderEditor)
  const units = [
    { unitId: 1, unitName: '盒', rate: 1, isMain: 1 },
    { unitId: 2, unitName: '箱', rate: 12 },
  ]
  editor.lines = [goods({ unitId: 2, unitName: '箱', rate: 12, batches: [batch('甲', 1)] })]
  allocateSku(editor, { skuId: 1, goodsId: 1, name: '橙汁', enableBatch: 1, units } as SkuRow, 'batches')
  // The drawer takes the unit of the line, not the main unit 盒.
  expect(editor.trackingDrawer).toMatchObject({ unitName: '箱', rate: 12 })

  // A saved sale has its own box in hand again, in the warehouse that it came from.
  editor.bookedLines = [...editor.lines, goods({ warehouseId: 2, batches: [batch('甲', 5)] })]
  // One box is 12 in base units. The 5 of the same batch in warehouse 2 are left out, as they
  // don't return to this one.
  expect(listOwnBatches(editor)).toMatchObject([{ batchNo: '甲', quantity: 12 }])
})

test('goods that were opened before the store had come cost what they cost there', async () => {
  // Warehouse 0 stands for none known yet, which is what the drawer asks with at first.
  const costs: Record<number, number> = { 0: 5, 4: 6 }
  const reply = (_path: string, asked?: object) =>
    Promise.resolve({ costPrice: costs[(asked as { warehouseId: number }).warehouseId] })
  vi.mocked(get).mockImplementation(reply as typeof get)
  const editor = createEditor(saleOrderEditor)
  editor.settings.showGrossProfit = true
  const units = [{ unitId: 1, unitName: '个', rate: 1, isMain: 1 }]
  mergeSkuPool(editor, [{ skuId: 1, goodsId: 1, name: '茶杯', units } as SkuRow])
  openSkuDrawer(editor, { goodsId: 1, name: '茶杯', image: '' })
  const cost = () => editor.drawerRows[0]!.costPrice
  // Waiting for the first cost makes sure that the later 6 comes from asking again for warehouse
  // 4.
  await vi.waitFor(() => expect(cost()).toBe(5))
  editor.warehouses = [{ id: 4, name: '总店' }] as typeof editor.warehouses
  settleDrawerWarehouse(editor)
  await vi.waitFor(() => expect(cost()).toBe(6))
})

test('a preorder for pieces that is handed over in boxes knows how many pieces went', () => {
  const editor = createEditor(saleOrderEditor)
  const [piece, box] = [
    { unitId: 1, unitName: '瓶', rate: 1 },
    { unitId: 2, unitName: '箱', rate: 12 },
  ]
  mergeSkuPool(editor, [{ skuId: 1, units: [piece, box] } as SkuRow])
  // What is left is counted in poUnit, the unit of the preorder, which may differ from the unit of
  // the line.
  const ordered = (itemId: number, left: number, poUnit: typeof piece) => ({
    ...{ poItems: [{ itemId, left }], poRemain: left, poUnit },
  })
  editor.lines = [
    goods({ ...ordered(7, 60, piece), unitId: 2, rate: 12, quantity: 2 }),
    goods({ ...ordered(8, 5, box), quantity: 6 }),
    goods({ ...ordered(9, 5, box), unitId: 2, rate: 12, quantity: 4 }),
  ]
  // Each quantity is turned into the unit of the preorder: 2 boxes are 24 bottles, 6 bottles are
  // half a box, and 4 boxes ordered as boxes stay 4.
  expect(buildTransfer(editor).items).toEqual([
    { itemId: 7, quantity: 24 },
    { itemId: 8, quantity: 0.5 },
    { itemId: 9, quantity: 4 },
  ])
})
