import { expect, test } from 'vitest'
import {
  formatMoneyText,
  formatNumber,
  formatNumberHint,
  formatNumberText,
  formatQtyText,
  formatShortNumber,
  parseNumber,
  readTypedNumber,
  roundToCents,
} from './numbers'
import { findMainUnit, formatMultiUnitQty, formatUnitChipLabel } from './units'

test.each([
  [' 7 ', 7],
  ['', 0],
  [null, 0],
  ['abc', 0],
  ['-', 0],
  ['.', 0],
  ['.5', 0.5],
  ['3.5kg', 3.5],
  ['1,234', 1],
  ['1e3', 1000],
  ['-3', -3],
  ['¥12', 0],
  [2.5, 2.5],
])('%j reads as %s', (text, value) => expect(parseNumber(text)).toBe(value))

test.each([
  ['1,125.79', 1125.79],
  ['￥1,234,567', 1234567],
  ['１２．５', 12.5],
  ['１，２００。５', 1200.5],
  [' -3. ', -3],
  ['.5', 0.5],
  ['12,5', null],
  ['1,1234', null],
  ['3.5kg', null],
  ['1.2.3', null],
  ['.', null],
  ['-', null],
  ['', null],
])('typed %j is %s', (text, value) => expect(readTypedNumber(text)).toBe(value))

test.each([
  [1.5, 0, '1.5'],
  [3, 0, '3'],
  [0.125, 2, '0.13'],
  [1.005, 2, '1.00'],
  [-0.001, 2, '-0.00'],
])('%s at %s decimals is %s', (value, decimals, text) => expect(formatNumber(value, decimals)).toBe(text))

test.each([
  ['0', 2, '0.00', '0.00', '0.00'],
  ['0', 2, '100.00', '100.00', '0.00'],
  ['12', 2, '0.00', '12.00', '12.00'],
  ['', 0, '0=不限制', '0=不限制', '0=不限制'],
  ['abc', 2, '100.00', '100.00', '0.00'],
  ['7.5', 0, '1', '7.5', '7.5'],
])('a number box of %j hints and shows', (value, decimals, fallback, hint, shown) => {
  expect(formatNumberHint(value, decimals, fallback)).toBe(hint)
  expect(formatNumberText(value, decimals, fallback)).toBe(shown)
})

test.each([
  [2.675, 2.68],
  [1.005, 1],
  [-0.125, -0.12],
  [0.125, 0.13],
  [0.1 + 0.2 - 0.3, 0],
  [-0.001, 0],
])('%s rounds to %s', (value, cents) => expect(roundToCents(value)).toBe(cents))

test.each([
  [1234567.891, '1,234,567.89'],
  [999.995, '1,000.00'],
  [-0.004, '-0.00'],
  [-1234.5, '-1,234.50'],
  [100, '100.00'],
])('%s is %s in money', (value, text) => expect(formatMoneyText(value)).toBe(text))

test.each([
  [1234567, '1,234,567'],
  [-1234.5, '-1,234.5'],
  [0.0004, '0'],
  [0.1254, '0.125'],
  [-0.0001, '-0'],
])('%s is the quantity %s', (value, text) => expect(formatQtyText(value)).toBe(text))

test.each([
  [2, '2'],
  [1.256, '1.26'],
  [-1.5, '-1.5'],
  [1234.5, '1234.5'],
])('%s in short is %s', (value, text) => expect(formatShortNumber(value)).toBe(text))

test('a unit to choose says how many of the one before it holds', () => {
  const units = [{ unitName: '个' }, { unitName: '箱', rate: 12 }, { unitName: '托', rate: 30 }]
  const labels = units.map((_, index) => formatUnitChipLabel(units, index))
  expect(labels).toEqual(['个', '箱(1箱 = 12个)', '托(1托 = 2.50箱)'])
})

test('a stock is told in the units that goods come in', () => {
  const units = [
    { unitId: 3, unitName: '箱', rate: 100 },
    { unitId: 1, unitName: '个' },
    { unitId: 2, unitName: '盒', rate: 10 },
    { unitId: 9, unitName: '', rate: 1000 },
  ]
  const cases: Array<[quantity: number, unitId: number, text: string]> = [
    [250, 0, '2箱5盒'],
    [250, 2, '25盒'],
    [12.5, 0, '1盒2个'],
    [0.5, 0, '0.5个'],
    [-25, 0, '-2盒-5个'],
    [0, 0, '0个'],
  ]
  for (const [quantity, unitId, text] of cases) expect(formatMultiUnitQty(units, quantity, unitId)).toBe(text)
  expect(formatMultiUnitQty([], 250, 0)).toBe('250')
  expect(formatMultiUnitQty([{ unitId: 1, unitName: '两', rate: 0.1 }], 0.3, 0)).toBe('3两')
  expect(findMainUnit({ units })?.unitId).toBe(3)
  expect(findMainUnit({ units: [...units, { unitId: 7, isMain: 1 }] })?.unitId).toBe(7)
})
