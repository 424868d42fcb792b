/*
 * Checks the picking rules of a list with several choices: order, search, and what "all" covers.
 */
import { expect, test } from 'vitest'
import { cleanSelection, findOptions, isAllSelected, toggleAll, toggleId } from './multi-options'

const options = [
  { id: 1, label: '总店' },
  { id: 2, label: '城西店' },
  { id: 3, label: '城东仓 B' },
]

test('the selection keeps the order in which it was made', () => {
  const start = cleanSelection([3, 0, 5, undefined])
  expect(start).toEqual([3, 5])
  // 5 was selected and goes; 7 was not and joins at the end.
  expect(toggleId(toggleId(start, 5), 7)).toEqual([3, 7])
})

test('all means every option, not only the ones found', () => {
  expect(findOptions(options, ' 东 ').map(({ id }) => id)).toEqual([3])
  // The search is case-sensitive: "b" doesn't find "B".
  expect(findOptions(options, 'b')).toEqual([])
  expect(isAllSelected([2], options)).toBe(false)
  expect(toggleAll([2], options)).toEqual([1, 2, 3])
  // The 9 is no option; clearing drops it too.
  expect(toggleAll([3, 1, 2, 9], options)).toEqual([])
  expect(isAllSelected([], [])).toBe(false)
})
