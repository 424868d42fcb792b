/*
 * Covers how shared goods become a card: which prices form the range, when a dash replaces a zero,
 * and how the number of SKUs decides what is shown.
 */
import { expect, test } from 'vitest'
import { levelLine, parseSpecNames, priceInUnit, toShareCard } from './shared'

/**
 * The barcode follows from the id, so a test can tell which unit it was taken from.
 */
const unit = (unitId: number, unitName: string, price: number) => ({
  unitId,
  unitName,
  price,
  barcode: `b${unitId}`,
})
const sku = (skuKey: string, ...units: Array<ReturnType<typeof unit>>) => ({
  skuKey,
  image: '',
  barcode: '',
  units,
})

test('goods with variants show their range and what they vary in', () => {
  // The first unit of each SKU counts: 12.5 and 9 make the range, while the 瓶 at 1 stays out of
  // it.
  const skus = [sku('红-S', unit(1, '箱', 12.5), unit(2, '瓶', 1)), sku('红-M', unit(1, '箱', 9))]
  const card = toShareCard({ id: 1, name: 'x', enableMultiSpec: 1, specNames: '颜色：红,蓝|尺码:S,M', skus })
  expect(card).toMatchObject({
    kind: 'multi',
    chips: ['颜色', '尺码'],
    priceText: '9.00',
    priceLine: '¥9.00 ~ ¥12.50 /箱',
    barcode: '',
  })
  // A given minimum of 8 goes before the 9 found in the SKUs; the missing maximum is still found
  // there.
  expect(toShareCard({ priceMin: 8, enableMultiSpec: 1, skus }).priceLine).toBe('¥8.00 ~ ¥12.50 /箱')
  // This SKU has no unit 2 and shows the price of its first.
  expect(priceInUnit(skus[1]!, 2)).toBe('9.00')
  expect(priceInUnit(sku('x'), 2)).toBe('--')
  // Unit 2 exists but has no price. The 3 of the other unit must not stand in for it.
  expect(priceInUnit(sku('x', unit(1, '瓶', 3), unit(2, '箱', 0)), 2)).toBe('--')
})

test('what has no price is not said to cost nothing', () => {
  const one = [sku('', unit(1, '瓶', 0))]
  const shown = (item: Parameters<typeof toShareCard>[0]) => {
    const { priceText, priceLine } = toShareCard({ priceMin: 0, priceMax: 0, ...item })
    return [priceText, priceLine]
  }
  expect(shown({ priceText: '0.00', skus: one })).toEqual(['--', '--'])
  expect(shown({ skus: [] })).toEqual(['--', '--'])
  // The text begins with 0.00, so it gives way to the lowest real price. Both bounds are then
  // 12.5, and no range is shown.
  const some = { priceText: '0.00 ~ 12.50', priceMax: 12.5, skus: [...one, sku('红', unit(1, '瓶', 12.5))] }
  expect(shown(some)).toEqual(['12.50', '¥12.50'])
  // A text that begins with a real price is kept as it came.
  expect(shown({ priceText: '9.00 ~ 12.50', priceMin: 9, skus: one })).toEqual(['9.00 ~ 12.50', '¥9.00'])
})

test('goods with one SKU show its own facts', () => {
  const item = { spec: '500ml', skus: [sku('', unit(1, '', 3))] }
  expect(toShareCard(item)).toMatchObject({ kind: 'none', chips: [], specText: '500ml', barcode: 'b1' })
  expect(toShareCard(item).units).toEqual([{ unitId: 1, unitName: '默认' }])
  // The flag alone makes it "multi", even with a single SKU.
  expect(toShareCard({ ...item, enableMultiSpec: 1 }).kind).toBe('multi')
  expect(toShareCard({ skus: [sku('红', unit(1, '件', 3))] })).toMatchObject({
    kind: 'single',
    chips: ['红'],
  })
})

test('names without values, and who the prices are for', () => {
  // Blank pieces and those with nothing before the colon are dropped.
  expect(parseSpecNames(' 颜色 ||：x')).toEqual(['颜色'])
  expect(levelLine({ levelName: '批发价', customerName: '甲' })).toBe('批发价（甲）')
  expect(levelLine({ customerName: '甲' })).toBe('甲')
})
