/*
 * Checks on a small tree that region names and column indexes lead to each other, also where the
 * tree has gaps.
 */
import { expect, test } from 'vitest'
import { buildRegionColumns, locateRegion, readRegion } from './regions'

const tree = [
  {
    name: '浙江',
    children: [{ name: '杭州', children: [{ name: '西湖' }, { name: '滨江' }] }, { name: '宁波' }],
  },
  { name: '上海', children: [{ name: '上海市' }] },
]

test('columns follow the choices before them; names are found and read', () => {
  expect(buildRegionColumns(tree, [0, 0])).toEqual([
    ['浙江', '上海'],
    ['杭州', '宁波'],
    ['西湖', '滨江'],
  ])
  expect(buildRegionColumns(tree, [9, 0])).toEqual([['浙江', '上海'], [], []])
  expect(locateRegion(tree, { province: '浙江', city: '杭州', district: '滨江' })).toEqual([0, 0, 1])
  expect(locateRegion(tree, { province: '江苏', city: '苏州', district: '' })).toEqual([0, 0, 0])
  // 滨江 does exist under 杭州, but the unknown city leaves no level to search below it, so the
  // district falls back to 0 too.
  expect(locateRegion(tree, { province: '浙江', city: '温州', district: '滨江' })).toEqual([0, 0, 0])
  expect(readRegion(tree, [1, 0, 0])).toEqual({ province: '上海', city: '上海市', district: '' })
})
