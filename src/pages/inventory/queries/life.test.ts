/*
 * Checks the state and the wording of a batch's remaining days, with and without a warning limit
 * of its own.
 */
import { expect, test } from 'vitest'
import { describeDays, lifeOf } from './life'

test.each([
  [{ remainingDays: -3 }, 'expired', '已过期: 3天'],
  [{ remainingDays: 0 }, 'soon', '剩余: 0天'],
  [{ remainingDays: 7 }, 'normal', '剩余: 7天'],
  [{ remainingDays: 5, expiryWarnDays: 3 }, 'normal', '剩余: 5天'],
  [{ remainingDays: 5, expiryWarnDays: 10 }, 'soon', '剩余: 5天'],
])('%o is %s', (batch, state, text) => {
  // The day of expiry only has to be above 0 here: the days come from the row and aren't worked
  // out from it.
  const life = lifeOf({ ...batch, expiryDate: 1_800_000_000 })!
  expect(life.state).toBe(state)
  expect(describeDays(life)).toBe(text)
})

test('a batch whose day of expiry is not known has no days left to tell', () => {
  expect(lifeOf({ productionDate: 1_700_000_000, expiryDate: 0, remainingDays: 0 })).toBeNull()
})
