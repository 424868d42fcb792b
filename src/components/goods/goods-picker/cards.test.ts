/*
 * Checks the cards of the goods picker from their rows to the quantity that a tap sets. SKU and
 * package rows become cards under a context of mode, price level and stocks; countTaken then sums
 * the document's lines, and the counting functions read a card against those sums. The small
 * factories give rows just the fields these cases need, and each case overrides what it is about.
 */
import { describe, expect, it } from 'vitest'
import type { PackageRow } from '@/api/records'
import {
  buildGoodsCards,
  buildPackageCards,
  countCard,
  countTaken,
  insertPackageCards,
  otherUnit,
  quantityOfSetLine,
  type CardContext,
} from './cards'
import { readPickerMode } from './modes'
import type { GoodsSkuRow, PickerBizType } from './types'

const WHOLESALE = 1
const RETAIL = 2
const VIP = 3
/**
 * VIP stands first and the sort values don't follow the list, so retail can't be found by taking
 * the first entry.
 */
const levels = [
  { id: VIP, name: 'VIP', source: 0, sort: 0, status: 1 },
  { id: RETAIL, name: '零售', source: 1, sort: 9, status: 1 },
  { id: WHOLESALE, name: '批发', source: 1, sort: 1, status: 1 },
]
/**
 * `biz` only chooses the mode; whatever else is given replaces the defaults.
 */
const context = (more: Partial<CardContext> & { biz?: PickerBizType } = {}): CardContext => ({
  mode: readPickerMode(more.biz ?? 'sale'),
  plainQty: false,
  levelId: 0,
  levels,
  stocks: {},
  ...more,
})
/**
 * The carton comes first but the bottle is the main unit: a price taken from the first unit would
 * show 120 or 90 and fail. Neither unit has a price for VIP.
 */
const sku = (goodsId: number, skuId: number, more: object = {}) =>
  ({
    goodsId,
    skuId,
    name: `商品${goodsId}`,
    skuKey: '',
    spec: '大',
    image: 'goods.png',
    skuImage: '',
    units: [
      { unitId: 8, unitName: '箱', rate: 12, isMain: 0, purchasePrice: 90, tierPrices: { 2: 120 } },
      { unitId: 7, unitName: '瓶', rate: 1, isMain: 1, purchasePrice: 8, tierPrices: { 1: 10, 2: 12.5 } },
    ],
    ...more,
  }) as unknown as GoodsSkuRow

describe('goods cards', () => {
  it('stand for one goods each, and wait until its last SKU has come', () => {
    const rows = [sku(1, 11), sku(1, 12), sku(2, 21)]
    // Goods 2 came last and more rows may follow, so it is held back; otherwise a second SKU could
    // still arrive for a card that looks like goods with one.
    expect(buildGoodsCards(rows, false, context()).map(({ goodsId }) => goodsId)).toEqual([1])
    const [shirt, cup] = buildGoodsCards(rows, true, context())
    expect(shirt).toMatchObject({
      multiSku: true,
      canStepper: 0,
      skuIndexes: [0, 1],
      specText: '大 等2种规格',
    })
    expect(cup).toMatchObject({ multiSku: false, canStepper: 1, firstSkuIndex: 2, firstSkuId: 21 })
  })

  it.each([
    ['the retail price for a party without a level', {}, '12.50'],
    ['the price of the party', { levelId: WHOLESALE }, '10.00'],
    ['the retail price where the party has none', { levelId: VIP }, '12.50'],
    ['the purchase price elsewhere', { biz: 'purchase' as const, levelId: WHOLESALE }, '8.00'],
  ])('show %s', (_, more, price) => {
    expect(buildGoodsCards([sku(1, 11)], true, context(more))[0]!.priceText).toBe(price)
  })

  it('tell the stock in the smallest unit, once it is known for every SKU', () => {
    const rows = [sku(1, 11), sku(1, 12)]
    const label = (stocks: Record<string, number>) =>
      buildGoodsCards(rows, true, context({ stocks }))[0]!.stockLabel
    expect(label({})).toBe('')
    // SKU 12 is still unknown, so not even the 30 of SKU 11 are told. A stock of 0 is known and
    // does count.
    expect(label({ 11: 30 })).toBe('')
    expect(label({ 11: 30, 12: 0 })).toBe('库存 30瓶')
    expect(label({ 11: 0, 12: 0 })).toBe('库存 0瓶')
  })

  it('have a stepper for managed goods only where quantities are plain', () => {
    const rows = [sku(1, 11, { enableSerial: 1 })]
    expect(buildGoodsCards(rows, true, context())[0]!.canStepper).toBe(0)
    expect(buildGoodsCards(rows, true, context({ plainQty: true }))[0]!.canStepper).toBe(1)
  })
})

describe('package cards', () => {
  const row = (id: number, more: object = {}) =>
    ({ id, name: `套餐${id}`, image: 'a.png,b.png', itemsDesc: '', unitName: '套', ...more }) as PackageRow

  // In order: the party's own tier, the retail tier for a party without a level, the row's retail
  // price when the party's tier is missing (41, not the 40 of the retail tier), the wholesale
  // price when retail is 0, and at last 0.
  it.each([
    [{ tierPrices: { 1: 30, 2: 40 }, retailPrice: 41, wholesalePrice: 31 }, WHOLESALE, '30.00'],
    [{ tierPrices: { 1: 30, 2: 40 }, retailPrice: 41, wholesalePrice: 31 }, 0, '40.00'],
    [{ tierPrices: { 2: 40 }, retailPrice: 41, wholesalePrice: 31 }, VIP, '41.00'],
    [{ tierPrices: {}, retailPrice: 0, wholesalePrice: 31 }, 0, '31.00'],
    [{}, 0, '0.00'],
  ])('%j cost at level %i ¥%s', (prices, levelId, price) => {
    const [card] = buildPackageCards([row(1, prices)], false, context({ levelId }), {})
    expect(card).toMatchObject({ priceText: price, image: 'a.png', stockLabel: '' })
  })

  it('are left out when known to be sold out and nobody wants to see that', () => {
    // Package 3 has no stock entry. Unknown isn't sold out, so it stays in both lists, with an
    // empty label.
    const cards = (hides: boolean) =>
      buildPackageCards([row(1), row(2), row(3)], hides, context(), { 1: 0, 2: 5 })
    expect(cards(true).map(({ pkgId }) => pkgId)).toEqual([2, 3])
    expect(cards(false).map(({ stockLabel }) => stockLabel)).toEqual(['可售 0套', '可售 5套', ''])
  })

  it('stay where they were put when more goods come', () => {
    const goods = buildGoodsCards([sku(1, 11), sku(2, 21), sku(3, 31)], true, context())
    const packages = buildPackageCards([row(9)], false, context(), {})
    // Packages have goodsId 0, which marks their place in the order. Position 7 lies beyond the
    // three goods and puts them at the end.
    const order = (at: number) => insertPackageCards(goods, packages, at).map(({ goodsId }) => goodsId)
    expect(order(1)).toEqual([1, 0, 2, 3])
    expect(order(7)).toEqual([1, 2, 3, 0])
  })
})

it('counts what every line holds, but sets the first alone', () => {
  const rows = [sku(1, 11), sku(2, 21), sku(2, 22)]
  const [water, shirt] = buildGoodsCards(rows, true, context())
  // The package shares the number 11 with a SKU: were both counted in one map, water would come to
  // 12 instead of 5.
  const taken = countTaken([
    { skuId: 11, quantity: 2 },
    { skuId: 11, quantity: 3 },
    { skuId: 21, quantity: 0.1 },
    { skuId: 22, quantity: 0.2 },
    { isPackage: 1, packageId: 11, skuId: 0, quantity: 7 },
  ])
  expect(countCard(water!, rows, taken)).toBe(5)
  // The plain sum of 0.1 and 0.2 is 0.30000000000000004, so the count has to be rounded.
  expect(countCard(shirt!, rows, taken)).toBe(0.3)
  // Water stands on lines of 2 and 3. For 6 in all the other line keeps its 3, and the set line
  // gets 6 - 5 + 2 = 3.
  expect(quantityOfSetLine(water!, rows, 6, taken)).toBe(3)
  expect(quantityOfSetLine(water!, rows, 4, taken)).toBe(1)
})

it('names the unit of what is taken when the stock is told in another', () => {
  const units = [
    { unitId: 1, unitName: '罐', rate: 1, isMain: 1 as const },
    { unitId: 2, unitName: '箱', rate: 24, isMain: 0 as const },
  ]
  const rows = [{ ...sku(1, 11), units }]
  const [cola] = buildGoodsCards(rows, true, context())
  const told = (...names: string[]) =>
    otherUnit(cola!, rows, countTaken(names.map((unitName) => ({ skuId: 11, quantity: 1, unitName }))))
  // Nothing is named when no line exists, when the unit is the main one, or when the lines differ
  // in theirs.
  expect([told(), told('罐'), told('箱'), told('箱', '箱'), told('箱', '罐')]).toEqual([
    '',
    '',
    '箱',
    '箱',
    '',
  ])
  // One more can, not one more carton.
  const mixed = countTaken([
    { skuId: 11, quantity: 2, unitName: '箱' },
    { skuId: 11, quantity: 5, unitName: '罐' },
  ])
  // The lines hold 2 and 5, together 7. The line in cans is the one set, though it is the second:
  // 8 - 7 + 5 = 6. Setting the first would give 3 cartons.
  expect(quantityOfSetLine(cola!, rows, 8, mixed)).toBe(6)
})

it('lets goods without stock stand back only where they leave it at once', () => {
  // Each case is the business type, whether it is an offer, and the expected `takesOut`. A sale
  // that is only an offer takes nothing out.
  const cases: Array<[PickerBizType, boolean, boolean]> = [
    ['sale', false, true],
    ['transfer', false, true],
    ['sale', true, false],
    ['sale_return', false, false],
    ['purchase', false, false],
  ]
  // The message names the case, as all of them share one test.
  for (const [bizType, isOffer, takesOut] of cases)
    expect(readPickerMode(bizType, isOffer), `${bizType} ${isOffer}`).toMatchObject({ takesOut })
})
