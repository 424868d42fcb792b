/*
 * Runs the rules of the package form without its page: a record is read into a form, its lines and
 * prices change, and a body is built from it. The line functions share one LineEntry, made of the
 * form, the picker and the pool of known goods. Nothing watches the form here, so prices move only
 * when a test calls settlePrices.
 */
import { expect, test } from 'vitest'
import type { PackageView, PriceLevel, SkuRow } from '@/api/records'
import { sortPriceLevels } from '@/utils/price-levels'
import {
  addSkuLine,
  applyLineEdit,
  commitPendingLines,
  discardPendingLines,
  findByBarcode,
  mergeSkuPool,
  removeLine,
  setLineQtyFromPicker,
  type LineEntry,
} from './lines'
import { computeReferenceTotal, setPrice, settlePrices } from './prices'
import { buildChangedBody, buildPackageBody, findProblem, newPackageForm, readPackage } from './record'
import { chooseSheetUnit, confirmSkuSheet, openSkuSheet, setSheetQty } from './sku-sheet'

/**
 * The stored package also has a price for level 9, which is missing here on purpose.
 */
const levels = [{ id: 1 }, { id: 2 }] as PriceLevel[]
/**
 * Unit ids; a box holds 12 bottles.
 */
const BOTTLE = 10
const BOX = 11

/** Costs 10 a bottle and 100 a box at level 1, nothing at level 2; bought for 3 and 30. */
const sku = (skuId: number, goodsId = skuId) =>
  ({
    ...{
      skuId,
      goodsId,
      name: `商品${skuId}`,
      spec: '红-S',
      skuKey: '红-S',
      image: 'a.png,b.png',
      skuImage: '',
    },
    units: [
      { unitId: BOTTLE, unitName: '瓶', isMain: 1, rate: 1, code: 'C', barcode: `${skuId}-1` },
      { unitId: BOX, unitName: '箱', isMain: 0, rate: 12, code: 'C', barcode: `${skuId}-12` },
    ].map((unit, at) => ({ ...unit, purchasePrice: [3, 30][at], tierPrices: { 1: [10, 100][at]! } })),
  }) as unknown as SkuRow

/**
 * Goods are merged after the form is in place, so lines that it already has are filled in from
 * them. With no goods the lines stay unknown.
 */
const entryOf = (skus: SkuRow[] = [], form = newPackageForm()): LineEntry => {
  const entry = { form, picker: { isOpen: false, picks: [] }, pool: new Map<number, SkuRow>() }
  mergeSkuPool(entry, skus)
  return entry
}

/** 5 boxes at 30, sold at 450 where they would cost 500. */
const stored = {
  ...{ id: 7, name: '节日套餐', status: 1, tierPrices: { 1: 450, 9: 88 } },
  items: [
    { goodsId: 1, skuId: 1, goodsName: '商品1', unitId: BOX, unitName: '箱', quantity: 5, purchasePrice: 30 },
  ],
} as unknown as PackageView

test('a package is sent as it was read; a copy is a new one', () => {
  const odd = {
    ...stored,
    status: 2,
    items: [{ ...stored.items[0]!, quantity: 0 }],
  } as unknown as PackageView
  // Status 2 goes out as 1, and level 2, which had no price, as 0.
  const body = buildPackageBody(readPackage(odd), levels)
  // Level 9 is switched off and not shown.
  expect(body).toMatchObject({ id: 7, status: 1, tierPrices: { 1: 450, 2: 0, 9: 88 } })
  // The stored quantity of 0 is raised to 1.
  expect(body.items).toMatchObject([{ quantity: 1, unitId: BOX, sort: 0 }])
  expect(body.items[0]).not.toHaveProperty('skuId')

  // A copy keeps name and prices but has neither id nor status. Looking at the keys also catches
  // one that is present but undefined.
  const copy = buildPackageBody(readPackage(stored, true), levels)
  expect(copy).toMatchObject({ name: '节日套餐', tierPrices: { 1: 450 } })
  expect(Object.keys(copy)).not.toContain('id')
  expect(Object.keys(copy)).not.toContain('status')
})

// Remark and quantity were changed here; price, status and a second part there. buildChangedBody
// gets only the form and the present record, and each change has to survive: the price untouched
// here becomes 460, not 450.
test('what another counter has changed since the package was opened stays', () => {
  const form = readPackage(stored)
  form.remark = '节前备货'
  form.lines[0]!.qty = 6
  const [item] = stored.items
  const more = { ...item!, goodsId: 2, skuId: 2, quantity: 1 }
  const present = { ...stored, status: 0 as const, tierPrices: { 1: 460, 9: 88 }, items: [more, item!] }
  const body = buildChangedBody(form, levels, present)
  expect(body).toMatchObject({ id: 7, remark: '节前备货', status: 0, tierPrices: { 1: 460, 2: 0, 9: 88 } })
  expect(Object.keys(body).slice(-3)).toEqual(['items', 'id', 'status'])
  // The form's own line comes first although the present record lists it second, and `sort` is
  // numbered anew from 0.
  expect(body.items.map(({ goodsId, quantity, sort }) => [goodsId, quantity, sort])).toEqual([
    [1, 6, 0],
    [2, 1, 1],
  ])
})

// Both lines have the same goods and variant, so only the unit tells them apart. Cans went from 3
// to 4 here and boxes from 5 to 6 there; neither change may land on the other line.
test('cans and a box of the same goods stay two lines when somebody else has changed the package', () => {
  const [box] = stored.items
  const cans = { ...box!, unitId: BOTTLE, unitName: '瓶', quantity: 3 }
  const opened = { ...stored, items: [cans, box!] }
  const form = readPackage(opened)
  form.lines[0]!.qty = 4
  const body = buildChangedBody(form, levels, { ...opened, items: [cans, { ...box!, quantity: 6 }] })
  expect(body.items.map(({ unitId, quantity }) => [unitId, quantity])).toEqual([[BOTTLE, 4], [BOX, 6]]) // prettier-ignore
})

// Each row holds the edit here, the edit there and what must be sent. Quantity and unit belong
// together: mixing the first row's sides would give 6 bottles or 60 boxes. An edit here wins as a
// pair, and the other side's pair counts only if nothing was changed here.
test.each([
  ['its quantity here, its unit there', { qty: 6 }, { unitId: BOTTLE, quantity: 60 }, [BOX, 6]],
  ['its unit here, its quantity there', { unitId: BOTTLE, qty: 60 }, { quantity: 6 }, [BOTTLE, 60]],
  ['its unit here, another there', { unitId: BOTTLE, qty: 60 }, { unitId: 12, quantity: 2 }, [BOTTLE, 60]],
  ['nothing here, its unit there', {}, { unitId: BOTTLE, quantity: 60 }, [BOTTLE, 60]],
])('a part that two counters change stays one part: %s', (_, here, there, kept) => {
  const form = readPackage(stored)
  Object.assign(form.lines[0]!, here)
  const body = buildChangedBody(form, levels, { ...stored, items: [{ ...stored.items[0]!, ...there }] })
  expect(body.items.map(({ unitId, quantity }) => [unitId, quantity])).toEqual([kept])
})

test('of parts that two counters take away none comes back', () => {
  const items = [1, 2, 3].map((goodsId) => ({ ...stored.items[0]!, goodsId, skuId: goodsId }))
  // What the parts don't say is filled in by the form.
  const skus = items.map(({ skuId }) => sku(skuId))
  const { form } = entryOf(skus, readPackage({ ...stored, items }))
  // Goods 1 is taken out here and goods 3 is absent there, which leaves goods 2 alone. The line of
  // goods 3 was filled in from the pool but not edited, so it doesn't count as a change to keep.
  form.lines.shift()
  const body = buildChangedBody(form, levels, { ...stored, items: items.slice(0, 2) })
  expect(body.items.map(({ goodsId, sort }) => [goodsId, sort])).toEqual([[2, 0]])
})

test('what is missing is said in its order', () => {
  // A name of spaces alone counts as missing.
  const form = { ...newPackageForm(), name: ' ' }
  expect(findProblem(form)).toBe('请输入套餐名称')
  expect(findProblem({ ...form, name: '茶' })).toBe('请选择套餐单位')
  expect(findProblem({ ...form, name: '茶', unitId: 1 })).toBe('请添加套餐组成')
})

// Follows one package through a chain of steps, each building on the state that the last one left.
test('prices follow the lines, and nothing else', () => {
  const entry = entryOf([sku(1), sku(2)], readPackage(stored))
  const { form, picker } = entry
  const settled = () => {
    settlePrices(form, levels)
    return form.tierPrices[1]
  }
  // The parts would cost 5 × 100 = 500, yet opening a package must not replace its agreed 450.
  expect([settled(), computeReferenceTotal(form.lines, 1)]).toEqual([450, 500])

  // While the picker is open, added goods gather in its picks and not in the lines; the second
  // call raises the quantity to 2.
  picker.isOpen = true
  addSkuLine(entry, sku(2))
  addSkuLine(entry, sku(2))
  expect(picker.picks).toMatchObject([{ skuId: 2, qty: 2 }])
  discardPendingLines(entry)
  expect([settled(), form.lines.length]).toEqual([450, 1])

  // These are the values that the line already has, so no price becomes due.
  applyLineEdit(entry, form.lines[0]!, { qty: 5, unitId: BOX, purchasePrice: 30 })
  expect(settled()).toBe(450)

  picker.isOpen = true
  addSkuLine(entry, sku(2))
  // Goods 1 is already a line of the form, and its new quantity waits for the commit as well.
  setLineQtyFromPicker(entry, 1, 4)
  commitPendingLines(entry)
  // 4 boxes at 100 and 1 bottle at 10 make 410. The goods have no price at level 2, which gives 0.
  expect([settled(), form.tierPrices[2], picker.isOpen]).toEqual([410, 0, false])
  setPrice(form, 1, 120)
  // A price set by hand stays as long as the lines do.
  expect(settled()).toBe(120)
  removeLine(entry, form.lines[1]!)
  // Taking out the bottle is a change of lines, so 4 × 100 replaces even the price set by hand.
  expect(settled()).toBe(400)
})

test('who prices one level before it is known what the parts cost leaves the others to follow', () => {
  // The pool is empty, so nobody knows yet what a box costs.
  const entry = entryOf([], readPackage({ ...stored, tierPrices: { 1: 450, 2: 400 } }))
  const { form } = entry
  applyLineEdit(entry, form.lines[0]!, { qty: 15, unitId: BOX, purchasePrice: 30 })
  setPrice(form, 2, 1200)
  settlePrices(form, levels)
  // Level 1 keeps its old 450 and the prices stay due, until the goods arrive.
  expect([form.tierPrices, form.arePricesDue]).toEqual([{ 1: 450, 2: 1200 }, true])
  mergeSkuPool(entry, [sku(1)])
  settlePrices(form, levels)
  // Now 15 boxes at 100 make 1500. Level 2 was priced by hand after the lines had changed, so its
  // 1200 holds.
  expect([form.tierPrices, form.arePricesDue]).toEqual([{ 1: 1500, 2: 1200 }, false])
})

test('a part that is not known keeps the prices; they follow once it is', () => {
  const entry = entryOf([sku(2)], readPackage(stored))
  const { form } = entry
  // The unit's name comes from the stored part, as the pool has no units for it.
  expect(form.lines[0]).toMatchObject({ skuId: 1, units: [], unitName: '箱' })
  addSkuLine(entry, sku(2))
  settlePrices(form, levels)
  // The total is null and not 10: a sum over the known parts alone would be too low.
  expect([form.tierPrices[1], computeReferenceTotal(form.lines, 1)]).toEqual([450, null])
  mergeSkuPool(entry, [sku(1)])
  settlePrices(form, levels)
  // 5 boxes at 100 and 1 bottle at 10.
  expect(form.tierPrices[1]).toBe(510)
  // A box that the goods no longer come in isn't counted as a bottle.
  form.lines[0]!.unitId = 99
  expect(computeReferenceTotal(form.lines, 1)).toBeNull()
})

// The picker is closed, so scanned goods go straight into the lines. The first of several pictures
// is taken, and the spec is split at its dash.
test('a scanned box is a line of boxes; scanned again it grows', () => {
  const entry = entryOf([sku(1), sku(2)])
  const found = findByBarcode(entry, '2-12')!
  addSkuLine(entry, found.sku, found.unit)
  addSkuLine(entry, found.sku, found.unit)
  expect(entry.form.lines).toMatchObject([
    {
      skuId: 2,
      unitId: BOX,
      goodsBarcode: '2-12',
      purchasePrice: 30,
      qty: 2,
      image: 'a.png',
      specTags: ['红', 'S'],
    },
  ])
  // "2" only begins the codes of these goods; a barcode has to match as a whole.
  expect(findByBarcode(entry, '2')).toBeNull()
})

// Quantities are rounded, a half upwards, and 1 is the least: 0.2 would round to 0.
test.each([
  [null, 1],
  [0, 1],
  [0.2, 1],
  [2.4, 2],
  [2.5, 3],
])('a line of %s becomes one of %s', (qty, whole) => {
  const entry = entryOf([sku(1)])
  addSkuLine(entry, sku(1))
  const [line] = entry.form.lines
  // The new unit brings its own name and barcode, but the purchase price stays the 28 entered, not
  // the 30 of the goods.
  applyLineEdit(entry, line!, { qty, unitId: BOX, purchasePrice: 28 })
  // The line is changed in place, so the object taken before the edit shows the result.
  expect(line).toMatchObject({ qty: whole, unitName: '箱', goodsBarcode: '1-12', purchasePrice: 28 })
})

test('what is scanned counts in its own unit, whatever the line stands in', () => {
  const entry = entryOf([sku(1)])
  const [bottle, box] = [BOTTLE, BOX].map((id) => sku(1).units.find(({ unitId }) => unitId === id)!)
  const { rate = 1 } = box!
  addSkuLine(entry, sku(1), bottle)
  addSkuLine(entry, sku(1), box)
  // The line stands in bottles, so the box adds 12 to the 1.
  expect(entry.form.lines).toMatchObject([{ unitId: BOTTLE, qty: 1 + rate }])
  entry.form.lines = []
  addSkuLine(entry, sku(1), box)
  addSkuLine(entry, sku(1), bottle)
  // The other way round, the line of one box is turned into 12 bottles before one more is added.
  // Counting the bottle as a box would give 2 boxes.
  expect(entry.form.lines).toMatchObject([{ unitId: BOTTLE, qty: rate + 1 }])
})

test('the sheet of variants opens in the unit of the package, and never turns boxes into bottles', () => {
  // The second one is another variant of goods 1, the third belongs to other goods and must not
  // show up in the sheet.
  const entry = entryOf([sku(1), sku(2, 1), sku(3)], readPackage(stored))
  const { form } = entry
  form.lines[0]!.remark = '冰的'
  const card = { goodsId: 1, name: '', image: '' }
  // No variant of goods 8 is in the pool, so there is no sheet to open.
  expect(openSkuSheet(entry, { ...card, goodsId: 8 })).toBeNull()
  const open = () => {
    const sheet = openSkuSheet(entry, card)!
    // A function, so that the rows are read anew after each change of the sheet.
    return { sheet, rows: () => [sheet.unitId, ...sheet.rows.map((row) => [row.qty, row.purchasePrice])] }
  }
  const lines = () => form.lines.map(({ qty, unitId, purchasePrice }) => [qty, unitId, purchasePrice])

  const boxes = open()
  // The only line of these goods is in boxes, so the sheet is too. The variant that isn't in the
  // package stands at 0.
  expect(boxes.rows()).toEqual([BOX, [5, 30], [0, 30]])
  setSheetQty(boxes.sheet.rows[0]!, 6)
  confirmSkuSheet(entry, boxes.sheet)
  // The variant left at 0 adds no line.
  expect(lines()).toEqual([[6, BOX, 30]])

  // In several units all are counted in the main one; what nobody touches stays as it is.
  addSkuLine(entry, sku(2, 1))
  const mixed = open()
  // 6 boxes are shown as 72 bottles, next to the single one, at the price of a bottle.
  expect(mixed.rows()).toEqual([BOTTLE, [72, 3], [1, 3]])
  setSheetQty(mixed.sheet.rows[1]!, 2)
  expect(confirmSkuSheet(entry, mixed.sheet)).toBe(true)
  // Only the second row was touched. Writing back the first as well would turn its 6 boxes into 72
  // bottles.
  expect(lines()).toEqual([[6, BOX, 30], [2, BOTTLE, 3]]) // prettier-ignore

  // Another unit keeps the quantities, and is meant for all of them.
  const changed = open()
  setSheetQty(changed.sheet.rows[0]!, 3)
  // A remark that the line already has isn't overwritten by the one of the sheet.
  changed.sheet.remark = '热的'
  chooseSheetUnit(changed.sheet, BOX)
  // Numbers stay and are not converted: 3 and 2 bottles become 3 and 2 boxes, with the price of a
  // box. Choosing a unit touches all rows, so the second line changes too.
  expect(changed.rows()).toEqual([BOX, [3, 30], [2, 30]])
  confirmSkuSheet(entry, changed.sheet)
  expect(lines()).toEqual([[3, BOX, 30], [2, BOX, 30]]) // prettier-ignore
  expect(form.lines[0]!.remark).toBe('冰的')

  // A quantity of 0 takes nothing out.
  const emptied = open()
  for (const row of emptied.sheet.rows) setSheetQty(row, 0)
  // False says that the sheet had no quantity to take over; both lines are still there.
  expect(confirmSkuSheet(entry, emptied.sheet)).toBe(false)
  expect(lines()).toHaveLength(2)
})

// C changes places with A, which puts A behind B. A stable sort would give C, A, B, so it can't
// simply replace the exchange.
test('levels of equal rank are ordered by exchange', () => {
  const order = [{ id: 'A', sort: 2 }, { id: 'B', sort: 2 }, { id: 'C', sort: 1 }] // prettier-ignore
  expect(sortPriceLevels(order).map(({ id }) => id)).toEqual(['C', 'B', 'A'])
})
