/*
 * Holds the pure functions behind serial entry to exact results: refusals, cleaned lists, split
 * text, runs and counts. Each refusal case hands `findRefusal` made-up records in place of a
 * service reply. Messages are compared in full, so a new wording must be changed here too.
 */
import { expect, test } from 'vitest'
import { buildSerialRun, readSerialCount } from './serial-run'
import { cleanSerials, findRefusal, sharedStart, splitSerials } from './serials'

const mine = { goodsId: 1, skuId: 11 }
/**
 * No `status` here: `findRefusal` takes a missing one as 0, which is in stock.
 */
const own = { ...mine, sn: 'A1', name: '鼠标' }
/**
 * Blanks around the name must be trimmed, and the empty `spec` gives way to `skuKey`: 键盘-红轴.
 */
const others = { goodsId: 2, skuId: 21, sn: 'A1', name: ' 键盘 ', spec: '', skuKey: '红轴' }

test.each([
  ['known to nobody', 'both', [], ''],
  [
    'only like it',
    'both',
    [
      { ...others, sn: 'A12' },
      { ...others, sn: 'a1' },
    ],
    '',
  ],
  ['own, in stock', 'in', [own], '序列号 A1 已在库中，不能重复入库'],
  ['own, in stock', 'out', [own], ''],
  ['own, gone out', 'both', [{ ...own, status: 1 }], ''],
  ['of others, in stock', 'in', [others], '序列号 A1 已在库中，不能重复入库'],
  ['of others, in stock', 'out', [others], '序列号已被【键盘-红轴】占用，不能添加'],
  [
    'of others, gone out',
    'in',
    [{ ...others, status: 1, spec: '87键' }],
    '序列号已被【键盘-87键】占用，不能添加',
  ],
  ['of others, gone out', 'out', [{ ...others, status: 1 }], ''],
  ['of nameless others', 'out', [{ ...others, name: '' }], '该序列号已在库且不属于本商品，不能添加'],
  [
    'of nameless others, gone out',
    'in',
    [{ ...others, name: '', status: 1 }],
    '该序列号不属于本商品，不能添加',
  ],
])('a serial %s on a document that brings goods %s', (_, direction, known, refusal) => {
  // "both" runs the case once as "in" and once as "out", with the same refusal expected.
  for (const snMode of direction === 'both' ? ['in', 'out'] : [direction])
    expect(findRefusal('A1', known, { ...mine, snMode })).toBe(refusal)
})

test('a list holds each serial once, and knows where they begin to differ', () => {
  expect(cleanSerials(['A1', ' A1 ', '', null, 'B2'])).toEqual(['A1', 'B2'])
  // The third differs after `WM2503`, so 6; the limit of 11 - 4 = 7 isn't reached.
  expect(sharedStart(['WM250300421', 'WM250300433', 'WM250311000'])).toBe(6)
  // Two characters are shared, but 3 - 4 is below zero, so nothing is cut off.
  expect(sharedStart(['AB1', 'AB2'])).toBe(0)
  expect(sharedStart(['WM2503004217'])).toBe(0)
})

test.each([
  [' SN1 ', ['SN1']],
  ['A1,B2，C3、 A1;', ['A1', 'B2', 'C3']],
  ['8613 0403 1234 567A, SN430012 SN430011', ['8613 0403 1234 567A', 'SN430012 SN430011']],
  ['  ', []],
])('%j holds the serials %j', (text, serials) => expect(splitSerials(text)).toEqual(serials))

// 9007199254740993 is 2^53 + 1, which a plain number can't hold. Padding keeps 007 at three
// digits, while 99 may grow to 100.
test.each([
  ['ABC0098', 3, ['ABC0098', 'ABC0099', 'ABC0100']],
  ['99', 2, ['99', '100']],
  [' 007 ', 2, ['007', '008']],
  ['9007199254740993', 2, ['9007199254740993', '9007199254740994']],
  ['X18446744073709551615', 2, ['X18446744073709551615', 'X18446744073709551616']],
  ['SN12A', 5, []],
  ['１２', 1, []],
])('a run from %s', (start, count, run) => expect(buildSerialRun(start, count)).toEqual(run))

test('the count of a run', () => {
  const texts = ['', '12', '１２', '1.9', '12个', '-3', 'x', '5000']
  // Fractions are cut, not rounded, and the result stays within 0 and 1000.
  expect(texts.map(readSerialCount)).toEqual([0, 12, 12, 1, 12, 0, 0, 1000])
})
