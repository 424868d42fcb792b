import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Bluetooth } from '@/platform/bluetooth'
import {
  clearDefaultBlePrinter,
  loadPairedPrinters,
  printReceiptToBle,
  readDefaultBlePrinter,
  removePairedPrinter,
  setDefaultBlePrinter,
  upsertPairedPrinter,
  writeBleSegments,
} from './ble'
import { formatAmountInCapitals } from './capitals'
import { countColumns, encodePrinterText, fitToPaper } from './printer-text'
import { buildReceiptSegments, type ReceiptItem } from './receipt-segments'

const store = new Map<string, string>()
vi.mock('@/platform/storage', () => ({
  deviceStorage: {
    get: (key: string) => store.get(key) ?? null,
    set: (key: string, value: string) => void store.set(key, value),
    remove: (key: string) => void store.delete(key),
  },
}))
beforeEach(() => store.clear())

test.each([
  [0, '零元整'],
  [0.5, '零元伍角'],
  [0.05, '零元零伍分'],
  [1.5, '壹元伍角'],
  [1005, '壹仟零伍元整'],
  [10100, '壹万零壹佰元整'],
  [11000, '壹万壹仟元整'],
  [100010, '壹拾万零壹拾元整'],
  [100001000, '壹亿零壹仟元整'],
  [-3, '负叁元整'],
  [Number.NaN, ''],
])('%d in capitals is %s', (amount, text) => {
  expect(formatAmountInCapitals(amount)).toBe(text)
})

const write = (item: ReceiptItem, width = 32) =>
  buildReceiptSegments([item], width)
    .slice(1)
    .map(({ value }) => value)

test.each<[ReceiptItem, string[]]>([
  [{ type: 'title', cont: '店' }, ['1b61011d21111b4501', '店\n', '1d21001b45001b6100']],
  [{ type: 'text', cont: 'a', align: 'left' }, ['a\n']],
  [{ type: 'text', cont: 'a', align: 'center', bold: true }, ['1b61011b4501', 'a\n', '1b45001b6100']],
  [{ type: 'text', cont: 'a', align: 'justify' }, ['1b6100', 'a\n', '1b45001b6100']],
  [{ type: 'text', cont: '一'.repeat(17) }, [`${'一'.repeat(17)}\n`]],
  [{ type: 'div_line' }, [`${'-'.repeat(32)}\n`]],
  [{ type: 'feed' }, ['1b6401']],
  [{ type: 'feed', n: 24 }, ['1b6418']],
  [{ type: 'feed', n: 100 }, ['1b6403']],
  [{ type: 'cut', cont: '1' }, ['1b6403', '1d564200']],
  [{ type: 'other', cont: '' }, []],
])('%j goes to the printer as %j', (item, segments) => {
  expect(write(item)).toEqual(segments)
})

test.each([
  ['本单小计：数量 1660  金额：1234567.00', '本单小计：数量 1660\n金额：1234567.00'],
  ['   1200箱 × 12345.00 = 1481400000.00', '   1200箱 × 12345.00 =\n   1481400000.00'],
  ['客户名称：东方红餐饮管理有限公司滨江分公司', '客户名称：东方红餐饮管理有限公司\n滨江分公司'],
  ['打单时间：2026-12-23 14:05:36', '打单时间：2026-12-23 14:05:36'],
  ['备注：周五以前送到\n放在后门\n先打电话给老板', '备注：周五以前送到\n放在后门\n先打电话给老板'],
  [`${' '.repeat(31)}后门`, `${' '.repeat(16)}后门`],
])('%s fits the paper', (text, rows) => {
  expect(fitToPaper(text, 32)).toBe(rows)
  for (const row of fitToPaper(text, 32).split('\n')) expect(countColumns(row)).toBeLessThanOrEqual(32)
})

test('the printer gets its own letters, and no commands out of a name', () => {
  const bytes = encodePrinterText('￥¥ ×龙\u001b@\u0007☃é\n')
  expect(new TextDecoder('gbk').decode(bytes)).toBe('￥￥ ×龙@?é\n')
})

/** A printer that keeps what it gets, and fails at the given write. */
function plugIn(failAt = 0) {
  const written: string[] = []
  let writes = 0
  const printer = {
    open: () => Promise.resolve(),
    connect: vi.fn<Bluetooth['connect']>(() => Promise.resolve(undefined)),
    disconnect: vi.fn<Bluetooth['disconnect']>(() => Promise.resolve()),
    write: (_: string, bytes: Uint8Array) => {
      if (++writes === failAt) return Promise.reject(new Error('缺纸'))
      written.push(new TextDecoder('gbk').decode(bytes))
      return Promise.resolve()
    },
  }
  vi.stubGlobal('phoneShell', { bluetooth: printer })
  return { ...printer, written }
}
afterEach(() => vi.unstubAllGlobals())

const text = (value: string) => ({ kind: 'text' as const, value })

test('a receipt is written piece by piece and copy by copy; the first failure ends it', async () => {
  const printer = plugIn()
  await writeBleSegments('a', [text('一'), text(''), text('二')], 2.5)
  expect(printer.written).toEqual(['一', '二', '一', '二', '一', '二'])
  expect(printer.connect).toHaveBeenCalledTimes(1)

  const empty = plugIn(2)
  await expect(writeBleSegments('a', [text('一'), text('二'), text('三')], 1)).rejects.toThrow('缺纸')
  expect(empty.written).toEqual(['一'])
  await writeBleSegments('a', [text('四')], 0)
  expect(empty.connect).toHaveBeenCalledTimes(1)
})

test('a printer that fell asleep is connected again before it prints', async () => {
  const printer = plugIn()
  const isConnected = vi.fn(() => true)
  vi.stubGlobal('phoneShell', { bluetooth: { ...printer, isConnected } })
  await writeBleSegments('sleepy', [text('一')], 1)
  await writeBleSegments('sleepy', [text('二')], 1)
  expect(printer.connect).toHaveBeenCalledTimes(1)
  isConnected.mockReturnValue(false)
  await writeBleSegments('sleepy', [text('三')], 1)
  expect(printer.connect).toHaveBeenCalledTimes(2)
  expect(printer.written).toEqual(['一', '二', '三'])
})

test('a printer that had to be chosen anew takes the place of the one it was', async () => {
  upsertPairedPrinter('old', '小票机', true)
  upsertPairedPrinter('other', '', false)
  setDefaultBlePrinter('receipt', 'old', '小票机')
  const printer = plugIn()
  printer.connect.mockResolvedValueOnce({ deviceId: 'new', name: '' })
  await printReceiptToBle('old', [{ type: 'text', cont: '好'.repeat(17) }], 1)
  expect(printer.written.at(-1)).toBe(`${'好'.repeat(16)}\n好\n`)
  expect(loadPairedPrinters().map(({ deviceId }) => deviceId)).toEqual(['new', 'other'])
  expect(readDefaultBlePrinter('receipt')).toEqual({ deviceId: 'new', name: '小票机' })
})

test('paired printers and defaults outlive damaged storage', () => {
  store.set('kivo_ble_printers', '[{"deviceId":"a","connected":"1"},{"name":"x"},null]')
  expect(loadPairedPrinters()).toEqual([{ deviceId: 'a', name: '', connected: true }])
  plugIn()
  expect(removePairedPrinter('a')).toEqual([])
  store.set('kivo_ble_printers', '{')
  expect(loadPairedPrinters()).toEqual([])

  setDefaultBlePrinter('label', 'a', 'A')
  clearDefaultBlePrinter('label')
  clearDefaultBlePrinter('a4')
  expect(readDefaultBlePrinter('label')).toBeNull()
  expect(store.get('kivo_ble_default_printers')).toBe('{"label":null}')
})
