/*
 * Follows the specification chips from the mocked goods API to the rows that a sheet shows.
 * `useSpecChoice` loads the library and the goods, `buildSpecDimensions` joins them, and `shown`
 * reads the outcome as row labels. The same three variants serve throughout, so an expected label
 * can be traced by its ids. Loads that fail or arrive late are covered at the end.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { fetchGoodsSpecList, fetchGoodsView } from '@/api/goods'
import {
  buildSpecDimensions,
  chooseSpecValue,
  formatSheetRowLabel,
  formatSpecHeading,
  hasQtyForSpecValue,
  matchesChosenSpecs,
  useSpecChoice,
} from './spec-dimensions'

vi.mock('@/api/goods')

/**
 * Colours get the ids 11 to 13, sizes 21 to 23. The label stands in `value`; the loader turns it
 * into the `name` of a dimension's value.
 */
const library = [
  { id: 1, name: '颜色', values: ['白', '蓝', '黑'].map((value, at) => ({ id: 11 + at, name: '', value })) },
  { id: 2, name: '尺码', values: ['S', 'M', 'L'].map((value, at) => ({ id: 21 + at, name: '', value })) },
]
/** Blue S, blue M, white S; nothing in black, nothing in L. */
const shirt = {
  specs: [{ specId: 1 }, { specId: 9 }, { specId: 2 }],
  skus: [
    { id: 101, specValueIds: [12, 21] },
    { id: 102, specValueIds: [12, 22] },
    { id: 103, specValueIds: [11, 21] },
  ],
}
/**
 * Only blue M holds a quantity. SKU 999 is unknown to the goods, so its label can come from
 * `specText` alone.
 */
const rows = [
  { skuId: 101, qty: 0, specText: '蓝-S' },
  { skuId: 102, qty: 2, specText: '蓝-M' },
  { skuId: 103, qty: 0, specText: '白-S' },
  { skuId: 999, qty: 0, specText: '不在册' },
]
const shown = (specs: Parameters<typeof matchesChosenSpecs>[0]) =>
  rows.filter((row) => matchesChosenSpecs(specs, row)).map((row) => formatSheetRowLabel(specs, row))

beforeEach(() => {
  vi.mocked(fetchGoodsSpecList).mockResolvedValue({ list: library })
  vi.mocked(fetchGoodsView).mockResolvedValue(shirt as never)
})

test('chips narrow the rows, the last dimension names them, a mark leads to hidden quantities', async () => {
  const { specs, loadSpecDimensions } = useSpecChoice('test')
  const loading = loadSpecDimensions(1)
  // While the load is pending no row shows, or unfiltered ones would flash up first.
  expect(shown(specs)).toEqual([])
  await loading

  // Black and L belong to no SKU, and specification 9 isn't in the library, so these drop out.
  expect(specs.specDimensions.map(({ values }) => values.map(({ name }) => name).join())).toEqual([
    '白,蓝',
    'S,M',
  ])
  // SKU 101 comes first and is blue, so blue is chosen and its two sizes remain.
  expect([formatSpecHeading(specs), ...shown(specs)]).toEqual(['尺码', 'S', 'M'])
  chooseSpecValue(specs, 1, 11)
  expect(shown(specs)).toEqual(['S'])
  // White is chosen, yet 12 is true: the chip's own value replaces the choice, and blue M holds 2.
  expect([11, 12].map((value) => hasQtyForSpecValue(specs, rows, 1, value))).toEqual([false, true])

  // SKU 103 is white, so the sheet opens on 11 instead of the first SKU's 12.
  await loadSpecDimensions(1, 103)
  expect(specs.chosenSpecValues).toEqual({ 1: 11 })
  expect(fetchGoodsSpecList).toHaveBeenCalledOnce()
})

test('one dimension has no chips: its values name all rows', () => {
  const specs = buildSpecDimensions(
    { specs: [{ specId: 2 }] as never, skus: shirt.skus },
    library.map(({ id, name, values }) => ({
      specId: id,
      name,
      values: values.map((value) => ({ id: value.id, name: value.value })),
    })),
  )
  expect(specs.chosenSpecValues).toEqual({})
  // Without a choice nothing is filtered: even 999 stays, under its `specText`.
  expect(shown(specs)).toEqual(['S', 'M', 'S', '不在册'])
})

test('what fails leaves all rows, without chips; goods opened meanwhile win', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Fails once only. A failed library isn't kept, so the next load asks again and gets its chips.
  vi.mocked(fetchGoodsSpecList).mockRejectedValueOnce(new Error('down'))
  const { specs, loadSpecDimensions } = useSpecChoice('test')
  await loadSpecDimensions(1)
  expect([formatSpecHeading(specs), ...shown(specs)]).toEqual(['规格', '蓝-S', '蓝-M', '白-S', '不在册'])

  let answer = (_: null) => {}
  vi.mocked(fetchGoodsView).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  // Takes the held-back promise at once, before goods 1 are asked for.
  const late = loadSpecDimensions(2)
  await loadSpecDimensions(1)
  // Goods 2 answer last, but `isLatest()` is false by then and the choice of goods 1 stays.
  answer(null)
  await late
  expect(shown(specs)).toEqual(['S', 'M'])
})
