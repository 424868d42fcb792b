/*
 * Pins down the scale, size and order of the bars that `buildPriceChart` computes.
 */
import { expect, test } from 'vitest'
import { buildPriceChart } from './price-chart'

test('the chart reaches above the highest price, the latest stands rightmost', () => {
  const chart = buildPriceChart([10, 12, 9, 11, 30])!
  expect(chart.labels).toEqual(['50', '40', '30', '20', '10', '0'])
  // 30 of 50 on a height of 240 is 144, which leaves 96 above.
  expect(chart.bars[0]).toMatchObject({ left: 0, h: 144, top: 96 })
  expect(chart.bars[1]!.left).toBeCloseTo(118.8)
  // A fifth of 120 is 24, so the next step is 50 and the axis ends at 250.
  expect(buildPriceChart([120])!.labels[0]).toBe('250')
  expect(buildPriceChart([3])!.labels[0]).toBe('5')
  expect(buildPriceChart([100_000])!.labels[0]).toBe('10.0万')
  // A price of 0 beside others keeps a bar of 3.
  expect(buildPriceChart([0, 5])!.bars[1]!.h).toBe(3)
  expect(buildPriceChart([0, 0])).toBeNull()
  expect(buildPriceChart([])).toBeNull()
})
