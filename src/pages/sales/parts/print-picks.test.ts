/*
 * Checks how the tick for all gathers picks across changing lists before clearing them.
 */
import { expect, test } from 'vitest'
import { usePrintPicks } from './print-picks'

test('the tick for all adds what is listed, until as many are chosen as are listed: then it takes all back', () => {
  const picks = usePrintPicks()
  const tick = (listed: number[]) => {
    picks.toggleAll(listed)
    return picks.list.map(({ id }) => id)
  }
  expect(tick([1, 2])).toEqual([1, 2])
  expect(tick([3, 2, 4])).toEqual([1, 2, 3, 4])
  // Counts are compared, not ids: four picks cover two listed rows, though neither is picked.
  expect(picks.isAll([5, 6])).toBe(true)
  expect(tick([5, 6])).toEqual([])
})
