/*
 * Covers the pure helpers behind the stock pages: splitting specifications, turning a sorting, and
 * the query built from a scanned SKU.
 */
import { expect, test } from 'vitest'
import {
  chooseExpirySorting,
  isUsualSorting,
  queryOfScanned,
  splitSpecChips,
  type ExpirySorting,
} from './stock-rows'

test('specifications become chips', () => {
  expect(splitSpecChips({ skuKey: '红 - 大', spec: 'x' })).toEqual(['红', '大'])
  // A key of nothing but separators leaves no chips, so the trimmed spec takes its place.
  expect(splitSpecChips({ skuKey: ' - ', spec: ' 500ml ' })).toEqual(['500ml'])
  expect(splitSpecChips({})).toEqual([])
})

test('a sorting turns when it is tapped again', () => {
  let sorting: ExpirySorting = { field: 'expiry', order: 'asc' }
  // Each tap starts from the result of the one before, so the order of the expectations below
  // matters.
  const tap = (field: ExpirySorting['field']) => (sorting = chooseExpirySorting(sorting, field))
  expect(tap('qty')).toEqual({ field: 'qty', order: 'desc' })
  expect(tap('qty').order).toBe('asc')
  expect(isUsualSorting(tap('expiry'))).toBe(true)
  expect(isUsualSorting(tap('expiry'))).toBe(false)
})

test('a scanned code opens the stock of its SKU in the main unit', () => {
  const units = [
    { unitName: '瓶', isMain: 0 },
    { unitName: '箱', isMain: 1 },
  ]
  // The main unit is second on purpose: taking the first one would give "瓶".
  const sku = { goodsId: 3, skuId: 4, name: '可乐', image: 'a,b', skuKey: '', spec: '330ml', units }
  expect(queryOfScanned(sku as never, '690')).toEqual({
    id: 3,
    skuId: 4,
    name: '可乐',
    image: 'a',
    barcode: '690',
    spec: '330ml',
    unit: '箱',
  })
})
