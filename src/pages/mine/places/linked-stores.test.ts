/*
 * Checks how a warehouse's store ids are split into chosen and locked ones, and how both are
 * summed up in one row.
 */
import { expect, test } from 'vitest'
import { describeLinkedStores, sortLinkedStores } from './linked-stores'

const choices = ['A', 'B', 'C'].map((name, at) => ({ id: at + 1, name }))

test('stores that the user may not choose stay linked and tell why', () => {
  // Of these ids only 2 is among the choices. 9 is missing from storeList, 10 has no name there,
  // and the blank and "x" are no ids.
  const view = {
    storeIds: '2,7,8,9,10,,x',
    storeList: [
      { id: 2, name: 'B', status: 1 },
      { id: 7, name: '七店', status: 0 },
      { id: 8, name: '八店', status: 1 },
      { id: 10, name: '', status: 1 },
    ],
  }
  expect(sortLinkedStores(view, choices)).toEqual({
    chosen: [2],
    locked: [
      { id: 7, label: '七店（已停用）' },
      { id: 8, label: '八店（超出权限范围）' },
      { id: 9, label: '门店#9（已失效）' },
      { id: 10, label: '门店#10（超出权限范围）' },
    ],
  })
})

test('the row names two stores and counts the others', () => {
  const locked = [{ id: 7, label: '' }]
  expect(describeLinkedStores({ chosen: [], locked: [] }, choices)).toBe('')
  expect(describeLinkedStores({ chosen: [3, 1], locked: [] }, choices)).toBe('C、A')
  // Three names are cut to two plus the total; the locked store is counted apart.
  expect(describeLinkedStores({ chosen: [1, 2, 3], locked }, choices)).toBe('A、B 等 3 家，（已锁定 1 家）')
  expect(describeLinkedStores({ chosen: [], locked: [...locked, ...locked] }, choices)).toBe(
    '（已锁定 2 家）',
  )
})
