import { expect, test } from 'vitest'
import { priceUnits } from './unit-prices'

test('a box without a price costs what its bottles do; one with a price keeps it', () => {
  const bottle = {
    unitId: 1,
    isMain: 1 as const,
    rate: 1,
    purchasePrice: 1.105,
    tierPrices: { 7: 2.5, 8: 3 },
  }
  const priced = (unit: object) =>
    priceUnits({ units: [bottle, { unitId: 2, rate: 12, ...unit }] }).units?.[1]
  expect(priced({ purchasePrice: 0, tierPrices: { 7: 0 } })).toMatchObject({
    purchasePrice: 13.26,
    tierPrices: { 7: 30, 8: 36 },
  })
  // Sold at one level alone: what the others pay is told by the levels, not by the bottle.
  const own = { purchasePrice: 12, tierPrices: { 8: 33 } }
  expect(priced(own)).toMatchObject(own)
  expect(priceUnits({ units: [] })).toEqual({ units: [] })
  expect(priceUnits(null)).toBeNull()
})
