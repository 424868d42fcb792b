/*
 * Checks the functions that build what the goods pages show: barcode modules, list rows, the
 * choice of sorting, the facts of the details and the stock of each SKU. Barcodes are drawn into a
 * bitmap in memory and read back by ZXing, so a separate decoder judges the encoder. The tests of
 * details and stock share one goods fixture and one set of names, and spread them into copies
 * where a case needs other values.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, test } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import type { Goods, PriceLevel } from '@/api/records'
import { addDays, startOfDay, toSeconds } from '@/utils/dates'
import { describeGoods, type GoodsNames } from './detail'
import { encodeEanModules, toBarRuns } from './ean'
import { chooseSorting, toGoodsRow, toPackageRow } from './list/rows'
import { buildSpecStockRows } from './spec-stock'

/**
 * The binary is read from the installed package, since the library by default fetches it over the
 * network. This has to be set before the first scan.
 */
const wasm = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm')
// A Node Buffer may be a view into a larger ArrayBuffer; copying it first makes `.buffer` hold
// exactly the bytes of the file.
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasm)).buffer } })

/** Three dots to a module, with the quiet zone that a label has. */
async function scan(modules: string) {
  // A "1" becomes three black dots (0), anything else three white ones (255). The 12 blank modules
  // on either side let the reader find where the bars begin and end.
  const line = [...`${'0'.repeat(12)}${modules}${'0'.repeat(12)}`].flatMap((module) =>
    Array.from({ length: 3 }, () => (module === '1' ? 0 : 255)),
  )
  // The one line is repeated 60 times, and each shade becomes red, green, blue and an opaque
  // alpha, the layout that ImageData has.
  const data = new Uint8ClampedArray(
    Array.from({ length: 60 }, () => line.flatMap((shade) => [shade, shade, shade, 255])).flat(),
  )
  const [found] = await readBarcodes({
    data,
    width: line.length,
    height: 60,
    colorSpace: 'srgb',
  } as ImageData)
  return found?.text
}

test('drawn barcodes read back', async () => {
  // One for each parity pattern of the first digit.
  const codes = Array.from({ length: 10 }, (_, first) => `${first}94100002006`).map((code) => {
    // The EAN check digit: digits at odd indexes weigh 3, the others 1. For 694100002006 the sum
    // is 60.
    const sum = [...code].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0)
    // The outer remainder turns a 10 into 0: the sum of 60 gives 10 - 0 = 10, hence the check
    // digit 0.
    return `${code}${(10 - (sum % 10)) % 10}`
  })
  // The blanks around the code show that the encoder ignores them; the eight digits cover the
  // short EAN-8 form.
  for (const code of [...codes, '96385074']) expect(await scan(encodeEanModules(` ${code} `))).toBe(code)
  // Twelve digits are a UPC-A code, which equals the EAN-13 with a leading zero.
  expect(encodeEanModules('036000291452')).toBe(encodeEanModules('0036000291452'))
  // Two bars for each digit drawn and two for each of the three guards: 12 × 2 + 6 = 30, and 8 × 2
  // + 6 = 22. The first of 13 digits has no bars, as it lies in the parity pattern.
  expect([codes[6]!, '96385074'].map((code) => toBarRuns(encodeEanModules(code)).length)).toEqual([30, 22])
  // A wrong length, a letter or a hyphen gives no modules at all, even where the text is 13
  // characters long.
  expect(['1234567890', '69410000200a0', '6941-00002006'].map(encodeEanModules)).toEqual(['', '', ''])
})

test('a list row has a price or a range, and the stock of the chosen warehouse', () => {
  const goods = {
    unitName: '瓶',
    retailPrice: 5,
    retailPriceMin: 5,
    retailPriceMax: 1200,
    wholesalePrice: 4,
    wholesalePriceMin: 4,
    wholesalePriceMax: 4,
    stock: 1234.5,
    warehouseStock: 0,
  }
  // Retail runs from 5 to 1200 and so shows a range; the wholesale bounds are equal and leave the
  // single price.
  const row = { retail: '5.00-1,200.00', wholesale: '4.00', per: '/瓶' }
  // Warehouse 0 means all of them, so the total counts: 1234.5 is rounded to 1235.
  expect(toGoodsRow(goods, 0)).toMatchObject({ ...row, stock: { text: '1,235', isOut: false } })
  // With a warehouse chosen its own stock of 0 counts, and the goods are out although the total is
  // not.
  expect(toGoodsRow(goods, 3)).toMatchObject({ ...row, stock: { text: '0', isOut: true } })
  expect(toPackageRow({ retailPrice: 9 })).toMatchObject({ retail: '9.00', per: '', status: 0 })
  // Choosing the present field again turns its order round.
  expect(chooseSorting({ field: 'name', order: 'asc' }, 'name').order).toBe('desc')
  // Another field starts with its own order from the table; the present "asc" is not carried over.
  expect(chooseSorting({ field: 'name', order: 'asc' }, 'stock').order).toBe('desc')
})

/**
 * One stock row of a SKU in a warehouse.
 */
const place = (warehouseId: number, stock: number, minStock = 0) => ({
  ...{ warehouseId, stock, minStock },
  ...{ cost: 0, safetyStock: 0, maxStock: 0 },
})
/**
 * Amounts are picked so that sums show where they come from: 1000 + 0 + 2.5 is the total of
 * 1,002.5, and 30 / 12 makes a 箱 2.5 盒. The cast allows for the fields that are left out.
 */
const goods = {
  id: 1,
  name: 'T恤',
  unitId: 1,
  enableMultiUnit: 1,
  enableMultiSpec: 1,
  enableStockWarning: 1,
  unitLinks: [
    { unitId: 1, rate: 1, sort: 0 },
    { unitId: 2, rate: 12, sort: 1 },
    { unitId: 3, rate: 30, sort: 2 },
  ],
  specs: [{ specId: 1 }, { specId: 9 }],
  skus: [
    { id: 5, skuKey: '红', stockRows: [place(1, 1000, 5), place(2, 0, 5)] },
    { id: 6, skuKey: '', stockRows: [place(1, 2.5)] },
  ],
  batchData: [{ skuId: 5, warehouseId: 1, batchNo: '', productionDate: 0, expiryDate: 0, qty: 3 }],
} as unknown as Goods
/**
 * Spec 9 of the goods has no name here, and the level has no price on any SKU.
 */
const names: GoodsNames = {
  units: [
    { id: 1, name: '个' },
    { id: 2, name: '盒' },
    { id: 3, name: '箱' },
  ],
  categories: [],
  specs: [{ id: 1, name: '颜色' }],
  levels: [{ id: 7, name: '零售价' } as PriceLevel],
  supplier: '',
}

test('the details name units, stock and variants; what is missing has its dash', () => {
  const shown = describeGoods(goods, names)
  expect(Object.fromEntries(shown.facts)).toMatchObject({
    单位: '个 （1盒=12个，1箱=2.5盒）',
    销售单位: '个',
    条形码: '-',
    进货价: '¥ 0.00 / 个',
    库存预警: '已设置 2 个仓库',
    保质期: '-',
    供应商: '--',
  })
  expect(shown).toMatchObject({
    levels: [{ name: '零售价', price: '0.00' }],
    stock: { places: '2个仓库，共', total: '1,002.5个' },
    spec: { text: '颜色', count: '共2种' },
  })
  // With no spec name to be found, a general word takes the place of the names.
  expect(describeGoods(goods, { ...names, specs: [] }).spec.text).toBe('多规格')
  // Once shelf life is enabled, missing days read as 0 instead of the dash.
  expect(describeGoods({ ...goods, enableShelfLife: 1 }, names).facts).toContainEqual(['保质期', '0 天'])
})

test('each SKU has its warehouses, with the batches that lie there', () => {
  // Warehouse 2 is not in the list of names and falls back to its number. The SKU with an empty
  // key takes the unit that is passed in as its name.
  const [red, plain] = buildSpecStockRows(goods, '个', [{ id: 1, name: '总店' }])
  expect(red).toMatchObject({
    name: '红',
    stock: '1,000',
    places: [
      { name: '总店', batches: [{ no: '无批次号', quantity: '3', life: null }] },
      { name: '仓库2', batches: [] },
    ],
  })
  expect(plain).toMatchObject({ name: '个', price: '0.00' })
  // Counted from the start of today, so the result does not hang on the hour at which the test
  // runs.
  const dayAway = (days: number) => toSeconds(addDays(startOfDay(new Date()), days))
  // Warehouse 3 has batches but no stock row on the SKU; it must still appear, as the third place.
  const batchData = [-1, 0, 6, 7].map((days) => ({
    ...{ skuId: 5, warehouseId: 3, qty: 1 },
    productionDate: dayAway(-300),
    expiryDate: dayAway(days),
  }))
  const statesOf = (expiryWarnDays: number) => {
    const [dated] = buildSpecStockRows({ ...goods, expiryWarnDays, batchData } as unknown as Goods, '', [])
    return dated!.places[2]!.batches.map(({ life }) => life!.state)
  }
  // Without a warning period of its own, a batch with 6 days left is "soon" and one with 7 is not.
  // One that expires today has not expired yet.
  expect(statesOf(0)).toEqual(['expired', 'soon', 'soon', 'normal'])
  // A period of 3 days replaces that default, so 6 days left is normal again.
  expect(statesOf(3)).toEqual(['expired', 'soon', 'normal', 'normal'])
})
