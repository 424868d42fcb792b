/*
 * Pins down the arithmetic of the editor's amounts. Tables of cases put lines and state on a fresh
 * editor, run the totals pass and compare only the fields they name. Other tests enter, type in
 * and leave amount boxes, since limits reach the entered values only while no box is open. The
 * last one draws random documents from a fixed seed, posts them and expects the booked amounts to
 * equal the editor's.
 */
import { expect, test } from 'vitest'
import { buildPurchaseOrder, purchaseOrderEditor } from '@/pages/purchase/order-add/purchase-order'
import { roundToCents } from '@/utils/numbers'
import { smallShop, type SmallShop } from '../../../../service/testing'
import { saleOrderEditor, buildSaleOrder } from '@/pages/sales/sale-order-add/sale-order'
import { saleReturnEditor } from '@/pages/sales/sale-return-add/sale-return'
import { newLine, type DocumentLine } from './document-line'
import { createEditor, partyKey, type Editor, type EditorSetup } from './editor-state'
import {
  applyDiscountedTotal,
  computeDepositDeduct,
  computeOrderTotals,
  enterAmountBox,
  leaveAmountBox,
  switchDiscountType,
  toggleWipeZero,
  typeDiscount,
  typePaid,
  undoAmount,
} from './totals'

const line = (price: number, quantity: number, more: Partial<DocumentLine> = {}) =>
  newLine({ skuId: 1, price, quantity, ...more })

/**
 * State goes on before the single totals pass. No box is open then, so limits reach the entered
 * values: 500 off goods for 300 becomes 300.
 */
function sale(lines: DocumentLine[], state: Partial<Editor> = {}): Editor {
  const editor = createEditor(saleOrderEditor)
  Object.assign(editor, { lines }, state)
  computeOrderTotals(editor)
  return editor
}

/** The same numbers every time. */
function numbers(seed: number) {
  // The product stays below 2 to the 53rd, so the remainder is exact, and next() lies above 0 and
  // below 1. A seed of 0 would make every draw 0.
  let state = seed
  const next = () => (state = (state * 48271) % 2147483647) / 2147483647
  const whole = (most: number) => Math.floor(next() * (most + 1))
  return { whole, money: (most: number) => whole(most * 100) / 100, chance: (part: number) => next() < part }
}

test('amounts', () => {
  // Usable because depositParty equals the key of customer 1. For goods of 30 the least of 40, 50
  // and 30 comes off, which leaves 0 to pay.
  const deposit = { customerId: 1, depositParty: 'c1', availableDeposit: 50, depositDeductValue: 40 }
  const withDiscounts = { settings: { enableUnitDiscount: true } as Editor['settings'] }
  // In the exchange at 90 percent, 100 sold come to 90 and 150 returned to 135, so 45 are paid
  // out. With the booked order the wipe stays 0.7; taken anew from 100.7 less 79.5 it would be
  // 0.2.
  const cases: Array<[DocumentLine[], Partial<Editor>, Partial<Editor>]> = [
    [[], {}, { goodsTotal: 0, receivable: 0, paidDisplay: 0 }],
    [[line(10, 3, { discount: 85 })], withDiscounts, { goodsTotal: 25.5 }],
    [[line(10, 3, { discount: 85 })], {}, { goodsTotal: 30 }],
    // Only what is counted by serials or batches can be 0.
    [[line(10, 0), line(7, 0, { enableSerial: 1 })], {}, { goodsTotal: 10, totalQuantity: 1 }],
    [[line(100, 1)], { orderDiscountValue: 120 }, { discountedTotal: 120 }],
    [[line(100, 1)], { orderDiscountValue: 0 }, { discountedTotal: 100, orderDiscountValue: 100 }],
    [
      [line(100, 3)],
      { discountType: 1, discountMoneyValue: 500 },
      { discountMoneyValue: 300, receivable: 0 },
    ],
    [[line(123.45, 1)], { wipeOn: true }, { wipeAmountValue: 0.45, receivable: 123 }],
    // Wiped off goods for 30.80, of which an edit left 0.08.
    [[line(0.08, 1)], { wipeAmountValue: 0.8 }, { wipeAmount: 0.08, receivable: 0 }],
    [[line(50, 1)], { isWalkInParty: true, freightValue: 5 }, { paidDisplay: 55 }],
    [[line(50, 1)], { paidValue: 80, paidTyped: true }, { paidDisplay: 50 }],
    // Goods for 100 against goods for 150, and a percentage for both.
    [
      [line(100, 1)],
      { returnLines: [line(150, 1)], orderDiscountValue: 90 },
      { receivable: -45, paidDisplay: -45, saleDue: 90 },
    ],
    // What belongs to sold goods is no part of a mere return.
    [
      [],
      { returnLines: [line(150.4, 1)], freightValue: 20, wipeAmountValue: 0.6, collectionDiscount: 1 },
      { receivable: -150.4, freightValue: 20, wipeAmountValue: 0.6 },
    ],
    // The order went out with its wipe, and the return was refused: less comes back now.
    [
      [line(100.7, 1)],
      { returnLines: [line(79.5, 1)], wipeOn: true, wipeAmountValue: 0.7, booked: { order: 1 } },
      { receivable: 20.5, saleDue: 100 },
    ],
    [[line(30, 1)], { ...deposit, sourceType: 2, sourceId: 1, isWalkInParty: true }, { paidDisplay: 0 }],
  ]
  for (const [lines, state, totals] of cases) expect(sale(lines, state)).toMatchObject(totals)
  const exchange = { ...deposit, returnLines: [line(150, 1)] }
  expect(computeDepositDeduct(sale([line(100, 1)], exchange))).toBe(0)
})

test('refunds', () => {
  const keptShare = { goods: 100, discounted: 90, before: 0 }
  // Half of these goods, 39.9, is worth 37.905. The first return rounds to 37.91; the second gets
  // 75.81 less 37.91, so 37.90, and the pair adds up to the whole.
  const halves = { goods: 79.8, discounted: 75.81 }
  // A return subtracts its freight, so -12 raises 100 to 112. Its wipe may exceed the goods: 0.08
  // less 0.8 is -0.72.
  const cases: Array<[DocumentLine[], Partial<Editor>, Partial<Editor>]> = [
    // Freight of the order comes back, freight for the return comes off.
    [[line(100, 1)], { freightValue: -12 }, { receivable: 112 }],
    [[line(20, 1)], { freightValue: 30, paidValue: 5 }, { receivable: -10, paidDisplay: 0 }],
    [
      [line(123.45, 1)],
      { freightValue: -5, wipeOn: true, isWalkInParty: true },
      { wipeAmountValue: 0.45, receivable: 128, paidDisplay: 128 },
    ],
    // What was wiped off the order is off its first return: the next bring the rest.
    [[line(0.08, 1)], { wipeAmountValue: 0.8 }, { wipeAmount: 0.8, receivable: -0.72 }],
    // Of an order for 90 instead of 100 a tenth goes back, then all.
    [[line(10, 1)], { keptShare }, { receivable: 9, discountMoneyValue: 1 }],
    [[line(10, 10)], { keptShare, discountType: 1, collectionDiscount: 8 }, { receivable: 82 }],
    [[line(10, 1)], { keptShare: { goods: 0, discounted: 0, before: 0 } }, { receivable: 10 }],
    // Two halves of 75.81.
    [[line(39.9, 1)], { keptShare: { ...halves, before: 0 } }, { receivable: 37.91 }],
    [[line(39.9, 1)], { keptShare: { ...halves, before: 39.9 } }, { receivable: 37.9 }],
  ]
  for (const [lines, state, totals] of cases) {
    const editor = createEditor(saleReturnEditor)
    Object.assign(editor, { lines }, state)
    computeOrderTotals(editor)
    expect(editor).toMatchObject(totals)
    // Typing a discount drops keptShare, so the entered values count again: 1 yuan off with type
    // 1, 100 percent with type 0. Hence discountType itself serves as the expected difference.
    typeDiscount(editor, 'discountMoneyValue', 1)
    typeDiscount(editor, 'orderDiscountValue', 100)
    expect(editor.discountedTotal).toBe(editor.goodsTotal - editor.discountType)
  }
})

test('weighed batches of a purchase come to what each of them is booked with', () => {
  const editor = createEditor(purchaseOrderEditor)
  const batch = { batchNo: '甲', productionDate: '', expiryDate: 0 }
  // At 12.25 the parts come to 6.125 and 18.375, booked as 6.13 and 18.38: together 24.51, where
  // the whole quantity of 2 would give 24.50.
  const batches = [0.5, 1.5].map((quantity) => ({ ...batch, quantity }))
  editor.lines = [line(12.25, 2, { enableBatch: 1, batches })]
  computeOrderTotals(editor)
  expect(editor).toMatchObject({ goodsTotal: 24.51, receivable: 24.51 })
})

test('what is typed on the way to an amount changes nothing for good', () => {
  const editor = sale([line(100, 1)])
  typePaid(editor, 95)
  enterAmountBox(editor, 'discount')
  // At 9 percent only 9 is due and shown, but with the box open that cap isn't written to
  // paidValue, so 95 can come back at 95 percent.
  for (const percent of [9, 95]) {
    editor.orderDiscountValue = percent
    computeOrderTotals(editor)
    expect(editor.paidDisplay).toBe(Math.min(95, percent))
  }
  leaveAmountBox(editor)
  expect(editor.paidValue).toBe(95)
})

test('what is typed and deleted again leaves everything as it was', () => {
  const keptShare = { goods: 100, discounted: 90, before: 0 }
  const orderedDiscount = { goods: 100, money: 10 }
  const fullPayment = { settings: { saleFullPayment: true } as Editor['settings'] }
  const cases: Array<[Partial<Editor>, (editor: Editor) => void, Partial<Editor>]> = [
    [
      { discountType: 1, keptShare },
      (editor) => typeDiscount(editor, 'discountMoneyValue', 5),
      { receivable: 45 },
    ],
    [{ discountType: 1, orderedDiscount }, (editor) => applyDiscountedTotal(editor, 5), { receivable: 45 }],
    [fullPayment, (editor) => typePaid(editor, 5), { paidDisplay: 50 }],
  ]
  for (const [state, type, totals] of cases) {
    const editor = sale([line(50, 2, { poItems: [{ itemId: 1, left: 2 }] })], state)
    enterAmountBox(editor, 'any')
    type(editor)
    undoAmount(editor)
    leaveAmountBox(editor)
    // Half the goods show whether the rule came back, not just its last result: 50 at the kept or
    // ordered share is 45, while the 10 that came off 100 would leave 40.
    editor.lines[0]!.quantity = 1
    computeOrderTotals(editor)
    expect(editor).toMatchObject(totals)
  }
})

test('what a nameless customer pays at once is not what the next one has paid', () => {
  const editor = sale([line(100, 1)], { isWalkInParty: true })
  const paidBy = (isWalkInParty: boolean) => {
    editor.isWalkInParty = isWalkInParty
    computeOrderTotals(editor)
    return editor.paidDisplay
  }
  // The walk-in turn comes first: had its 100 been written to paidValue, the second turn would
  // show it instead of 0.
  expect([true, false].map(paidBy)).toEqual([100, 0])
  typePaid(editor, 30)
  expect([true, false].map(paidBy)).toEqual([100, 30])
})

test('other goods on a saved order leave what was paid for it', () => {
  const editor = sale([line(100, 1)], {
    opened: { by: 'id', id: 1, itemIds: [] },
    paidValue: 100,
    paidTyped: true,
  })
  const paidFor = (lines: DocumentLine[]) => {
    editor.lines = lines
    computeOrderTotals(editor)
    return editor.paidDisplay
  }
  // The cap follows the goods, 0, 90, then 120, while paidValue stays 100. Were the cap written
  // back at the empty step, both later sums would be 0.
  expect([[], [line(90, 1)], [line(120, 1)]].map(paidFor)).toEqual([0, 90, 100])
})

test('a typed total holds to the cent', () => {
  const editor = sale([line(98765, 1)])
  enterAmountBox(editor, 'discountAmount')
  // 90000 of 98765 is about 91.1254 percent; rounded to 91.13 it would give 90004.54. Leaving the
  // box therefore turns the discount into 8765 of money.
  applyDiscountedTotal(editor, 90000)
  leaveAmountBox(editor)
  expect(editor).toMatchObject({ discountType: 1, discountMoneyValue: 8765, receivable: 90000 })

  const plain = sale([line(200, 1)])
  applyDiscountedTotal(plain, 180)
  leaveAmountBox(plain)
  expect(plain).toMatchObject({ discountType: 0, orderDiscountValue: 90 })
  // Switching keeps the discounted sum and restates it: 200 less 180 makes 20.
  switchDiscountType(plain, 1)
  expect(plain).toMatchObject({ discountMoneyValue: 20, receivable: 180 })
})

test('a typed total of nothing is no discount, but for money and purchases', () => {
  const sold = { receivable: 200, discountType: 0, orderDiscountValue: 100 }
  // A typed 0 means 0 percent, which normalizes to 100 for sales and their returns but stays 0 for
  // a purchase that moves stock. For goods refunded from an order, leaving the box turns it into
  // 200 of money.
  const cases: Array<[EditorSetup, Partial<Editor>, Partial<Editor>]> = [
    [saleOrderEditor as EditorSetup, {}, sold],
    [saleReturnEditor as EditorSetup, {}, sold],
    [saleOrderEditor as EditorSetup, { discountType: 1 }, { receivable: 0, discountMoneyValue: 200 }],
    [purchaseOrderEditor as EditorSetup, {}, { receivable: 0, discountType: 0, orderDiscountValue: 0 }],
    // What an order's goods are refunded with stands as it was typed.
    [saleReturnEditor as EditorSetup, { opened: { by: 'orderId', id: 1, itemIds: [] } }, { receivable: 0 }],
  ]
  for (const [setup, state, totals] of cases) {
    const editor = createEditor(setup)
    Object.assign(editor, { lines: [line(200, 1)] }, state)
    computeOrderTotals(editor)
    applyDiscountedTotal(editor, 0)
    leaveAmountBox(editor)
    expect(editor).toMatchObject(totals)
  }
})

const trades = {
  sold: {
    path: '/tenant/sales/sales',
    name: 'sale-order',
    setup: saleOrderEditor as EditorSetup,
    build: (editor: Editor) => buildSaleOrder(editor).order,
    partyOf: ({ customerId }: SmallShop) => ({ customerId }),
  },
  bought: {
    path: '/tenant/purchase/purchase',
    name: 'purchase',
    setup: purchaseOrderEditor as EditorSetup,
    build: (editor: Editor) => buildPurchaseOrder(editor).order,
    partyOf: ({ supplierId }: SmallShop) => ({ supplierId }),
  },
}

test.each(['sold', 'bought'] as const)(
  'screen, body and books agree to the cent, whatever is %s',
  async (way) => {
    const { path, name, setup, build, partyOf } = trades[way]
    const shop = await smallShop()
    const { books, client, warehouseId, storeId, accountId, boxId, cup, spoon, day } = shop
    books.settings.allowNegativeStock = 1
    // All draws share one sequence: adding, dropping or moving one changes those after it.
    const random = numbers(7)

    async function order(depositPaid: number) {
      const item = { ...cup, quantity: 9000, price: 3, warehouseId }
      const body = { ...partyOf(shop), storeId, items: [item], depositPaid, receiveAccountId: accountId }
      const { id } = await client.post(`${path}/preorder/add`, { ...body, billDate: '2026-03-01' })
      return { sourceType: 2, sourceId: id, sourceNo: 'XY', availableDeposit: depositPaid }
    }

    for (let sales = 0; sales < 300; sales++) {
      const editor = createEditor(setup)
      editor.settings.enableUnitDiscount = random.chance(0.6)
      editor.settings.saleFullPayment = random.chance(0.3)
      const { discount, ...rest } = { discount: random.chance(0.5), storeId, warehouseId, ...partyOf(shop) }
      Object.assign(editor, rest, { receiveAccountId: accountId, bizDate: day('2026-03-10') })
      // Has to follow the assignment of the party: partyKey works from the editor, and
      // usableDeposit is 0 when depositParty differs.
      if (random.chance(0.3))
        Object.assign(editor, await order(random.money(200)), { depositParty: partyKey(editor) })
      editor.lines = Array.from({ length: 1 + random.whole(6) }, () => {
        const goods = random.chance(0.5) ? cup : spoon
        const unitId = random.chance(0.3) ? boxId : goods.unitId
        const quantity = 1 + random.whole(random.chance(0.1) ? 5000 : 20)
        return line(random.money(300), quantity, {
          ...goods,
          unitId,
          warehouseId,
          discount: random.whole(110),
        })
      })
      editor.freightValue = random.chance(0.4) ? random.money(30) : 0
      // Sets goodsTotal, without which applyDiscountedTotal below would return at once and change
      // nothing.
      computeOrderTotals(editor)
      if (discount) {
        editor.discountType = random.whole(1)
        editor.orderDiscountValue = random.money(110)
        editor.discountMoneyValue = random.money(100)
      }
      if (random.chance(0.3)) applyDiscountedTotal(editor, random.money(Math.ceil(editor.goodsTotal)))
      leaveAmountBox(editor)
      if (random.chance(0.5)) toggleWipeZero(editor)
      if (random.chance(0.5)) typePaid(editor, random.money(500))
      // May exceed both the deposit and the receivable; computeDepositDeduct takes the least.
      // Assigning it runs no totals pass, so leaveAmountBox must follow to cap the payment by what
      // is then due.
      if (editor.sourceId) editor.depositDeductValue = random.money(300)
      leaveAmountBox(editor)

      const { id } = await client.post(`${path}/${name}/add`, { ...build(editor) })
      const booked = await client.get(`${path}/${name}/view`, { id })
      const deduct = editor.sourceId ? computeDepositDeduct(editor) : 0
      const owed = roundToCents(editor.receivable - editor.paidDisplay - deduct)
      // The round number stands on both sides so that a failure shows which document it was.
      // Despite its name, discountAmount holds the total after the discount, not the part taken
      // off.
      expect([sales, booked.totalAmount, booked.discountAmount]).toEqual([
        sales,
        editor.goodsTotal,
        editor.discountedTotal,
      ])
      expect([booked.actualAmount, booked.debtAmount]).toEqual([editor.receivable, owed])
      // The totals pass wrote the lines' amounts; comparing arrays also requires the items to come
      // back in the order of the lines.
      const amounts = (booked.items as Array<{ amount: number }>).map(({ amount }) => amount)
      expect(amounts).toEqual(editor.lines.map(({ amount }) => amount))
    }
  },
)
