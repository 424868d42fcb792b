import { expect, test } from 'vitest'
import { mergeChanges } from './merge-changes'

const keyOf = (entry: unknown) => String((entry as { id?: number }).id ?? entry)
const before = {
  name: '水',
  status: 1,
  values: [1, 2],
  skus: [
    { id: 1, price: 3, code: 'A' },
    { id: 2, price: 4 },
  ],
}

test.each<[what: string, mine: object, theirs: object, merged: object]>([
  ['a field each', { name: '茶' }, { status: 0 }, { name: '茶', status: 0 }],
  ['the same field', { name: '茶' }, { name: '酒' }, { name: '茶' }],
  ['what was added on both sides', { values: [1, 2, 3] }, { values: [1, 2, 4] }, { values: [1, 2, 3, 4] }],
  ['one taken away on each side', { values: [2] }, { values: [1] }, { values: [] }],
  [
    'a figure of one entry each, and one that is gone there',
    { skus: [{ id: 1, price: 5, code: 'A' }, before.skus[1]] },
    { skus: [{ id: 1, price: 3, code: 'B' }] },
    { skus: [{ id: 1, price: 5, code: 'B' }] },
  ],
])('%s', (_, mine, theirs, merged) => {
  expect(mergeChanges(before, { ...before, ...mine }, { ...before, ...theirs }, keyOf)).toEqual({
    ...before,
    ...merged,
  })
})
