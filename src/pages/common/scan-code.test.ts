/*
 * Checks the pure rules behind scanning, without camera, pages or requests: which sightings of a
 * code count, which unit and quantity a code stands for, and what that unit costs. The sightings
 * are played from short scripts with computed times, so no clock is involved.
 */
import { describe, expect, test } from 'vitest'
import type { PricedUnit, SkuRow } from '@/api/records'
import { createRepeatFilter } from './repeat-filter'
import { countedUnit, matchSku, priceForUnit } from './scan-code'

describe('which sightings of a code count', () => {
  /** "A" reads A, "-" sees nothing, "(A)" reads A while nothing is taken; each `step` ms after the last. */
  function counted(step: number, looks: string) {
    // A new filter for each script, as it remembers codes and times. `miss` returns nothing, so a
    // "-" drops out of the result just like a refused code.
    const filter = createRepeatFilter()
    return looks
      .split(' ')
      .filter((look, at) =>
        look === '-'
          ? filter.miss()
          : filter.accept(look.replace(/[()]/g, ''), at * step, look.startsWith('(')),
      )
      .join(' ')
  }

  // In the fourth script A returns at 400 ms with three misses between, so neither the time nor
  // the look before holds it back. In the fifth, B has to wait until 600 ms, its sixth look.
  test.each([
    ['held: once', 100, 'A A A A A A A A', 'A'],
    ['held before a slow phone: once', 700, 'A A A', 'A'],
    ['flickers: once', 100, 'A - - A - A', 'A'],
    ['back after 400 ms out of sight: again', 100, 'A - - - A', 'A A'],
    ['another within 600 ms: not yet', 100, 'A B B B B B B B', 'A B'],
    ['two side by side: each once', 100, 'A B A B A B A B A B A B A B A B A B A B', 'A B'],
    ['comes while another is looked up and stays: when that is done', 700, 'A (B) (B) B B', 'A B'],
    ['its sheet is closed while it is still held: not again', 100, 'A (A) (A) (A) (A) (A) (A) A A', 'A'],
  ])('%s', (_, step, looks, expected) => {
    expect(counted(step, looks)).toBe(expected)
  })
})

const bottle = { unitId: 1, rate: 1, barcode: 'B', tierPrices: { 6: 2, 7: 3 }, purchasePrice: 1 }
const crate = { unitId: 2, rate: 12, barcode: 'C', tierPrices: { 6: 22 } }
const sku = { skuId: 5, barcode: 'S', units: [bottle, crate] } as Partial<SkuRow> as SkuRow

test('a code stands for the unit that carries it; a carton counts what is in it', () => {
  const take = (code: string, rows = [sku]) => {
    const match = matchSku(rows, code)
    return match && countedUnit(match)
  }
  expect(take('B')).toEqual({ unit: bottle, step: 1 })
  expect(take('S')).toEqual({ unit: bottle, step: 1 })
  expect(take('C')).toEqual({ unit: bottle, step: 12 })
  // Without a unit of rate 1 there is nothing to convert to, so the crate itself counts as one.
  expect(take('C', [{ ...sku, units: [crate] }])).toEqual({ unit: crate, step: 1 })
  expect(take('X')).toBeNull()
  const glass = { unitId: 9, unitName: '杯', rate: 0.1, barcode: 'G' }
  const inGlasses = { ...sku, units: [bottle, glass] }
  expect(take('G', [inGlasses])?.unit).toEqual(glass)
  // With serials only a rate of exactly 1 will do, so the glass at 0.1 gives way to the bottle.
  expect(take('G', [{ ...inGlasses, enableSerial: 1 }])?.unit).toEqual(bottle)
})

// Level 260 is in no `tierPrices`, so the bottle falls back to level 7 and costs 3. The crate has
// no level 7 either and ends at 0.
test.each<[string, number, number, boolean, PricedUnit, number]>([
  ['at the level of the party', 6, 7, false, bottle, 2],
  ['without one there, at retail', 260, 7, false, bottle, 3],
  ['without a level, at retail', 0, 7, false, bottle, 3],
  ['when buying, at cost', 6, 7, true, bottle, 1],
  ['unknown', 260, 7, false, crate, 0],
])('the price: %s', (_, levelId, retailLevelId, atPurchasePrice, unit, price) => {
  expect(priceForUnit({ levelId, retailLevelId, atPurchasePrice }, unit)).toBe(price)
})
