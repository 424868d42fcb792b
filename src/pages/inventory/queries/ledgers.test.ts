/*
 * These tests pin how ledger rows and head figures turn into text. Movements get a sign from their
 * direction, opening stock gets none, and a source leads to a page only when its kind has one and
 * its id is above 0. The head's cost is a stored figure for one warehouse and an average for all
 * of them.
 */
import { expect, test } from 'vitest'
import { buildCostRow, buildFlowRow, headerFigures, sourceDocument } from './ledgers'

test('movements carry their sign, what was there before has none', () => {
  expect(buildFlowRow({ sourceType: 4, changeType: 2, quantity: 3, bizDate: 1 }).text).toBe('- 3')
  expect(buildFlowRow({ sourceType: 2, changeType: 1, quantity: 3, bizDate: 1 }).text).toBe('+ 3')
  expect(buildFlowRow({ sourceType: 1, quantity: 1200, bizDate: 0 })).toMatchObject({
    text: '1,200',
    dateText: '期初',
  })
  expect(buildCostRow({ inQty: 2, inTotalCost: 24.8 })).toMatchObject({ kind: 'in', text: '+24.80' })
  expect(buildCostRow({ outQty: 2, outTotalCost: 24.8 })).toMatchObject({ kind: 'out', text: '-24.80' })
  // With neither quantity the row falls to the "out" kind, but its zero stays without a sign.
  expect(buildCostRow({})).toMatchObject({ kind: 'out', text: '0.00' })
})

test('only rows with a document lead to one', () => {
  expect(sourceDocument({ type: 4, id: 7 })).toBe('pages/sales/sale-order-detail')
  for (const source of [
    { type: 1, id: 7 },
    { type: 4, id: 0 },
    { type: 10, id: 7 },
  ])
    expect(sourceDocument(source)).toBeNull()
})

test('the head tells of one warehouse or of all', () => {
  const places = [{ warehouseId: 5, stock: 8, cost: 12.5, stockValue: 100 }]
  expect(headerFigures(places, { qty: 8, value: 100 }, 0)).toEqual({
    qty: '8',
    cost: '12.50',
    value: '100.00',
  })
  // A total of 0 must not be divided by, even when some value is left.
  expect(headerFigures(places, { qty: 0, value: 5 }, 0).cost).toBe('0.00')
  expect(headerFigures(places, { qty: 8, value: 100 }, 5).cost).toBe('12.50')
  expect(headerFigures(places, { qty: 8, value: 100 }, 6)).toEqual({ qty: '0', cost: '0.00', value: '0.00' })
})
