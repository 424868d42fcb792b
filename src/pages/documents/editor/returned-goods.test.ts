/*
 * Checks on sales and purchases that the goods of an order can come back once and no more,
 * whatever is edited in between. The tests book orders and returns through the client of a small
 * shop, open an editor on them and look at the lines it offers or at what beforeSend answers: true
 * lets the document go, false holds it back. The mocked API passes the editor's own requests to
 * the same client, so a test has to put its shop's client into the shared variable before it opens
 * an editor. A box of cups holds 12 pieces, and several tests count across both units.
 */
import { expect, test, vi } from 'vitest'
import { showToast } from '@/platform/feedback'
import { purchaseOrderEditor } from '@/pages/purchase/order-add/purchase-order'
import { purchaseReturnEditor } from '@/pages/purchase/purchase-return-add/purchase-return'
import { saleOrderEditor } from '@/pages/sales/sale-order-add/sale-order'
import { saleReturnEditor } from '@/pages/sales/sale-return-add/sale-return'
import { smallShop, type Client } from '../../../../service/testing'
import { createEditor, takeDraft, type Editor, type EditorSetup } from './editor-state'
import { loadSkuPool } from './lines'
import { openEditor } from './testing'

let client: Client

// Vitest hoists this above the imports, so the factory itself can't read client yet. The functions
// read it when they are called, which lets each test bring its own shop and lets a spy on
// client.get see the editor's requests.
vi.mock('@/api/call', () => {
  const get = (url: string, params = {}) => client.get(url, params)
  return { get, post: (url: string, data = {}) => client.post(url, data) }
})
// The toast is one shared mock that no test here resets, hence the checks of its last call.
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn(), confirm: vi.fn() }))

/**
 * The casts give the four setups one type, so the same helpers can open an order or a return of
 * either side.
 */
const sides = {
  sale: {
    ...{ order: saleOrderEditor as EditorSetup, return: saleReturnEditor as EditorSetup },
    ...{ orders: '/tenant/sales/sales/sale-order', returns: '/tenant/sales/sales/sale-return' },
  },
  purchase: {
    ...{ order: purchaseOrderEditor as EditorSetup, return: purchaseReturnEditor as EditorSetup },
    ...{ orders: '/tenant/purchase/purchase/purchase', returns: '/tenant/purchase/purchase/return' },
  },
}

const both = ['sale', 'purchase'] as const

/** A small shop, and how its documents on this side begin. */
async function openSide(side: keyof typeof sides) {
  const shop = await smallShop()
  client = shop.client
  const { customerId, supplierId, storeId } = shop
  return {
    ...shop,
    ...sides[side],
    head: { ...(side === 'sale' ? { customerId } : { supplierId }), storeId },
    // A return names its order in a different field on each side. Returns that are posted without
    // an editor need it to count against that order.
    backOf: (id: number) => (side === 'sale' ? { orderId: id } : { sourceOrderId: id }),
  }
}

test.each(both)('goods of a %s come back once, however order and return are edited', async (side) => {
  const shop = await openSide(side)
  // Keeps the stock at hand from deciding which bookings go through; the subject here is the count
  // of goods returned.
  shop.books.settings.allowNegativeStock = 1
  const { orders, returns, head, warehouseId, boxId, cup, spoon } = shop
  // Six boxes of 12 make 72 pieces, which the counts below start from.
  const goods = { ...cup, unitId: boxId, warehouseId, price: 60, quantity: 6 }
  const items = [goods, { ...spoon, warehouseId, price: 5, quantity: 2 }]
  const { id } = await client.post(`${orders}/add`, { ...head, items })
  const open = async (setup: EditorSetup, by: 'id' | 'orderId', of: number) => {
    const editor = await openEditor(client, setup, by, of)
    await loadSkuPool(editor)
    return editor
  }
  // Changes the editor's first line and asks whether the document may go. The change stays on the
  // line, so a later call without one asks about the same unit and quantity again.
  const isSent = (editor: Editor, change: object = {}) => {
    Object.assign(editor.lines[0]!, change)
    return editor.kind.beforeSend!(editor)
  }

  // Four boxes of six go back; a fifth with another return.
  const first = await open(shop.return, 'orderId', id)
  expect(await isSent(first, { quantity: 7 })).toBe(false)
  expect(await isSent(first, { quantity: 4 })).toBe(true)
  // The spoons are left out of both returns, which lets the order drop them later.
  first.lines.pop()
  const back = await client.post(`${returns}/add`, first.kind.buildData(first) as Record<string, unknown>)
  const second = await open(shop.return, 'orderId', id)
  expect(await isSent(second, { quantity: 1 })).toBe(true)
  second.lines.pop()
  await client.post(`${returns}/add`, second.kind.buildData(second) as Record<string, unknown>)

  const order = await open(shop.order, 'id', id)
  const get = vi.spyOn(client, 'get')
  expect(await isSent(order, { quantity: 9 })).toBe(true)
  // Nine boxes are more than the booked six, so nothing is lowered and there is no need to ask
  // what came back.
  expect(get).not.toHaveBeenCalled()
  // Five boxes came back, 60 pieces: five still cover them, four make only 48.
  expect(await isSent(order, { quantity: 5 })).toBe(true)
  expect(await isSent(order, { quantity: 4 })).toBe(false)
  expect(showToast).toHaveBeenLastCalledWith(
    expect.stringMatching(/「杯子」已退5.，不能少于已退数量/),
    expect.anything(),
  )
  // Found again after a refusal, it has met no goods yet.
  const found = Object.assign(createEditor(shop.order, order.opened), takeDraft(order))
  // The check fetches goods missing from the pool before it compares the counts, so the four boxes
  // are refused here as well.
  expect(await isSent(found)).toBe(false)
  // By the piece.
  expect(await isSent(order, { unitId: cup.unitId, quantity: 59 })).toBe(false)
  expect(await isSent(order, { unitId: cup.unitId, quantity: 60 })).toBe(true)
  // A lookup that fails gives false instead of throwing: while it isn't known what came back, the
  // order isn't sent. The same 60 pieces were accepted just before.
  get.mockRejectedValueOnce(new Error('offline'))
  expect(await isSent(order)).toBe(false)
  // What never came back may go.
  Object.assign(order.lines[0]!, { unitId: boxId, quantity: 6 })
  // Without the cups the order holds 0 of them against 60 returned and is refused; without the
  // spoons it holds 0 against 0 and passes.
  const [cups] = order.lines.splice(0, 1)
  expect(await isSent(order)).toBe(false)
  order.lines = [cups!]
  expect(await isSent(order)).toBe(true)

  // What it had itself, and the box that nobody took back.
  const edited = await open(shop.return, 'id', back.id as number)
  // The other return holds one box of the six, so this one may grow from four to five. Its own
  // four aren't counted against it.
  expect(await isSent(edited, { quantity: 5 })).toBe(true)
  expect(await isSent(edited, { quantity: 6 })).toBe(false)
  expect(showToast).toHaveBeenLastCalledWith(expect.stringMatching(/「杯子」最多可退 5.$/), expect.anything())
  await client.post(`${returns}/void`, { id: back.id })
  // With the four boxes voided one is still back, and the order may shrink to that one.
  expect(await isSent(await open(shop.order, 'id', id), { quantity: 1 })).toBe(true)

  // One of six boxes is back; counted by the piece it still is.
  const pieces = { ...goods, unitId: cup.unitId, quantity: 72 }
  await client.post(`${orders}/edit`, { ...head, id, items: [pieces] })
  const last = await open(shop.return, 'orderId', id)
  // 72 pieces less the one box of 12 leave 60, both the quantity offered and the most that is
  // accepted.
  expect(last.lines).toMatchObject([{ quantity: 60 }])
  expect(await isSent(last, { quantity: 61 })).toBe(false)
  expect(await isSent(last, { quantity: 60 })).toBe(true)
})

test.each(both)(
  'goods that a %s has in two units come back once, whichever unit takes them up',
  async (side) => {
    const shop = await openSide(side)
    shop.books.settings.allowNegativeStock = 1
    const { orders, returns, head, warehouseId, boxId, cup } = shop
    const pieces = (quantity: number) => ({ ...cup, warehouseId, price: 5, quantity })
    const boxes = (quantity: number) => ({ ...pieces(quantity), unitId: boxId, price: 60 })
    // Two pieces and two boxes are 26 pieces, and the first return takes them all back.
    const { id } = await client.post(`${orders}/add`, { ...head, items: [pieces(2), boxes(2)] })
    const open = () => openEditor(client, shop.return, 'orderId', id)
    const all = await open()
    const back = await client.post(`${returns}/add`, all.kind.buildData(all) as Record<string, unknown>)

    // Edits a booked document, then opens a fresh return of the order and gives its lines in
    // pieces. What the editor offers by itself must also pass its own check, even when nothing is
    // left.
    const edit = async (path: string, of: number, ...items: object[]) => {
      await client.post(`${path}/edit`, { ...head, id: of, items })
      const editor = await open()
      await loadSkuPool(editor)
      expect(await editor.kind.beforeSend!(editor)).toBe(true)
      return editor.lines.map(({ unitId, quantity }) => quantity * (unitId === boxId ? 12 : 1))
    }
    expect(await edit(orders, id, pieces(2), pieces(24))).toEqual([])
    // Five pieces and a box are 17 of the 26, which leaves 9, however the 17 and the 26 are split
    // between the units.
    expect(await edit(returns, back.id, pieces(5), boxes(1))).toEqual([9])
    expect(await edit(returns, back.id, pieces(17))).toEqual([9])
    expect(await edit(orders, id, boxes(2), pieces(2))).toEqual([9])
  },
)

test('the last tenth of loose goods comes back, too', async () => {
  const shop = await smallShop()
  client = shop.client
  const { books, customerId, storeId, warehouseId, cup } = shop
  const tenth = books.units.all()[1]!.id
  // Ten of this unit make one base unit, so the order below is for a single one, written in
  // tenths.
  books.goods.get(cup.goodsId)!.unitLinks.push({ unitId: tenth, rate: 0.1, sort: 2 })
  const items = [{ ...cup, unitId: tenth, warehouseId, price: 3, quantity: 10 }]
  const { id } = await client.post(`${sides.sale.orders}/add`, { customerId, storeId, items })
  // After nine tenths, 1 - 0.9 gives 0.09999999999999998 in floating point. The count of what is
  // left is rounded to three decimals, or the last 0.1 would be too much.
  for (const quantity of [9, 1]) {
    const editor = await openEditor(client, sides.sale.return, 'orderId', id)
    await loadSkuPool(editor)
    editor.lines[0]!.quantity = quantity
    expect(await editor.kind.beforeSend!(editor)).toBe(true)
    await client.post(`${sides.sale.returns}/add`, editor.kind.buildData(editor) as Record<string, unknown>)
  }
})

test.each(both)(
  'no more of the batches of a %s is left than of the goods, though some went back as another',
  async (side) => {
    const shop = await openSide(side)
    const { orders, returns, head, warehouseId, tea } = shop
    const of = (batchNo: string, quantity: number) => ({ ...tea, warehouseId, price: 5, batchNo, quantity })
    const { id } = await client.post(`${orders}/add`, { ...head, items: [of('A', 6)] })
    // Batch B isn't on the order, yet its two use up two of the six ordered, so A is offered with
    // 4 though none of A itself came back.
    await client.post(`${returns}/add`, { ...head, ...shop.backOf(id), items: [of('B', 2)] })
    const { lines } = await openEditor(client, shop.return, 'orderId', id)
    expect(lines).toMatchObject([{ quantity: 4, batches: [{ batchNo: 'A', quantity: 4 }] }])
  },
)

test.each(both)('a serial that came back stays on its %s, though enough others do', async (side) => {
  const shop = await openSide(side)
  const { orders, returns, head, warehouseId, watch } = shop
  const [first, second] = side === 'sale' ? ['S1', 'S2'] : ['N1', 'N2']
  const sell = (snList: string[]) => [{ ...watch, warehouseId, price: 60, quantity: snList.length, snList }]
  const { id } = await client.post(`${orders}/add`, { ...head, items: sell([first!, second!]) })
  const back = await client.post(`${returns}/add`, { ...head, ...shop.backOf(id), items: sell([first!]) })

  const isSent = async (...snList: string[]) => {
    // A fresh editor for each try compares the booked serials with just the ones given here.
    const order = await openEditor(client, shop.order, 'id', id)
    await loadSkuPool(order)
    Object.assign(order.lines[0]!, { snList, quantity: snList.length })
    return order.kind.beforeSend!(order)
  }
  // One watch is kept and one came back, so the count alone would pass; the refusal comes from the
  // serial.
  expect(await isSent(second!)).toBe(false)
  expect(showToast).toHaveBeenLastCalledWith(`序列号 ${first} 已退，不能移除`, expect.anything())
  // Nor may another take its place.
  expect(await isSent(second!, 'N3')).toBe(false)
  // The serial left out here never came back, so it may go.
  expect(await isSent(first!)).toBe(true)
  await client.post(`${returns}/void`, { id: back.id })
  expect(await isSent(second!)).toBe(true)
})

test.each(both)(
  'of a %s from two warehouses the serials that are still out can come back, whichever line had them',
  async (side) => {
    const shop = await openSide(side)
    shop.books.settings.allowNegativeStock = 1
    const { orders, returns, head, warehouseId, backId, watch } = shop
    const [a, b, c] = side === 'sale' ? ['S1', 'S2', 'S3'] : ['N1', 'N2', 'N3']
    const take = (place: number, ...snList: unknown[]) => {
      return { ...watch, warehouseId: place, price: 60, quantity: snList.length, snList }
    }
    const items = [take(warehouseId, a), take(backId, b, c)]
    const { id } = await client.post(`${orders}/add`, { ...head, items })
    const first = await openEditor(client, shop.return, 'orderId', id)
    // Drops the second warehouse's line, so the return starts with the first serial alone.
    first.lines.pop()
    const back = await client.post(`${returns}/add`, first.kind.buildData(first) as Record<string, unknown>)
    // Each row has the serials that the return is edited to hold, then those that the lines of a
    // new return should offer. All are booked into the first warehouse, so b has to be matched to
    // the second line by its serial. A line with nothing left disappears.
    for (const [gone, left] of [
      [[b], [[a], [c]]],
      [[a, b], [[c]]],
      // Another piece came back for the first.
      [['X'], [[b, c]]],
    ]) {
      await client.post(`${returns}/edit`, { ...head, id: back.id, items: [take(warehouseId, ...gone!)] })
      const { lines } = await openEditor(client, shop.return, 'orderId', id)
      expect(lines.map(({ snList }) => snList)).toEqual(left)
    }
  },
)

test.each(both)(
  'what is left of a %s can go back by the box, also when its goods are sold no more',
  async (side) => {
    const shop = await openSide(side)
    shop.books.settings.allowNegativeStock = 1
    const { orders, returns, head, warehouseId, boxId, cup } = shop
    const boxes = { ...cup, unitId: boxId, warehouseId, price: 60, quantity: 3 }
    const { id } = await client.post(`${orders}/add`, { ...head, items: [boxes] })
    // Twelve pieces are one of the three boxes, counted in the other unit.
    const pieces = { ...cup, warehouseId, price: 5, quantity: 12 }
    await client.post(`${returns}/add`, { ...head, ...shop.backOf(id), items: [pieces] })
    shop.books.goods.get(cup.goodsId)!.status = 0

    const isSent = async (setup: EditorSetup, by: 'id' | 'orderId', quantity: number) => {
      // Here loadSkuPool isn't called first, so the check has to fetch any goods that the pool
      // lacks.
      const editor = await openEditor(client, setup, by, id)
      editor.lines[0]!.quantity = quantity
      return editor.kind.beforeSend!(editor)
    }
    // Two boxes, 24 pieces, are just what is left of 36. The order may shrink to one box, the 12
    // pieces that came back.
    expect(await isSent(shop.return, 'orderId', 2)).toBe(true)
    expect(await isSent(shop.order, 'id', 1)).toBe(true)
  },
)
