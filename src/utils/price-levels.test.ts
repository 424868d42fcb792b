import { expect, test } from 'vitest'
import type { PriceLevel } from '@/api/records'
import { pickRetailLevelId } from './price-levels'

const level = (id: number, sort: number, more: Partial<PriceLevel> = {}): PriceLevel => ({
  ...{ id, name: '', sort, source: 1, status: 1 },
  ...more,
})
const OFF = { status: 0 } as const
const OWN = { source: 2 }

test.each<[string, PriceLevel[], number]>([
  ['the second of the system’s own', [level(3, 9), level(1, 5), level(2, 7)], 2],
  ['of equal ones the second after the exchange', [level(1, 2), level(2, 2), level(3, 1)], 2],
  ['the next where the second is disabled', [level(1, 1), level(2, 2, OFF), level(3, 3)], 3],
  ['the second where the first comes without its place', [level(1, 1), level(2, 0, { sort: undefined })], 1],
  ['a single one', [level(1, 1), level(2, 2, OFF)], 1],
  ['none of the shop’s', [level(1, 1, OWN), level(2, 5)], 2],
  ['none at all', [level(1, 1, OFF), level(2, 1, OWN)], 0],
])('retail is %s', (_, levels, retail) => {
  expect(pickRetailLevelId(levels)).toBe(retail)
})
