/*
 * Checks where the three region columns open and how a choice in one resets those after it.
 */
import { expect, test } from 'vitest'
import { chooseCell, startIndexes } from './columns'

test('opens on cells that exist', () => {
  const columns = [
    ['a', 'b', 'c'],
    ['d', 'e'],
  ]
  expect(startIndexes(columns, [5, 1, 0])).toEqual([0, 1, 0])
  // Index -1 and the third column, which isn't there, both fall back to 0.
  expect(startIndexes(columns, [2, -1, 3])).toEqual([2, 0, 0])
  expect(startIndexes([], [])).toEqual([0, 0, 0])
})

test('a choice sets the later columns back', () => {
  expect(chooseCell([2, 3, 4], 1, 1)).toEqual([2, 1, 0])
  expect(chooseCell([2, 3, 4], 0, 0)).toEqual([0, 0, 0])
  expect(chooseCell([2, 3, 4], 2, 0)).toEqual([2, 3, 0])
})
