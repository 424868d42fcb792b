/*
 * Exercises the form's functions without mounting a component: mostly a form is made, changed by
 * the functions under test, and judged by the body that buildGoodsBody would send. The helpers at
 * the top share one set of lists, whose ids the expectations rely on. One test differs: it signs
 * in to the service and sends goods there and back. Since many checks use toMatchObject, they pin
 * only the fields they name, though arrays must still have the expected length.
 */
import { expect, test } from 'vitest'
import type { Category, Goods, PriceLevel } from '@/api/records'
import { signedIn } from '../../../../service/testing'
import { buildChangedBody, buildGoodsBody, countLostStock, findProblem } from './body'
import { matchCategoryPath } from './categories'
import { chooseFromScan, fillFromFacts, fillFromScan } from './facts'
import { readGoods } from './load'
import { applyPrices, fillBlankInitialCosts, fillSubUnitPrices, readPrices, unitPriceSummary } from './prices'
import { newFigures, newGoodsForm, newGroup, newSku, type GoodsForm, type GoodsLists } from './record'
import { batchesToEdit, newBatch, saveBatches, stockCellText, stockSummary, warningSummary } from './stock'
import {
  chooseMainUnit,
  findUnitProblem,
  readUnitLinks,
  removeSubUnit,
  switchMultiUnit,
  unitSummaryText,
} from './units'
import { combineValues, hasEqualTexts, rebuildSkus, switchMultiSpec } from './variants'

/**
 * Ids count from 1 in the order of the names, so 瓶 is unit 1 and 冷库 is warehouse 3.
 */
const named = (...names: string[]) => names.map((name, at) => ({ id: at + 1, name }))
const level = (id: number, name: string, source = 0) =>
  ({ id, name, sort: id, source, status: 1 }) as PriceLevel
/**
 * Ids run on from the given one, which keeps colours (11 to 13) and sizes (21 to 23) apart.
 */
const values = (from: number, ...texts: string[]) =>
  texts.map((value, at) => ({ id: from + at, value, name: value }))

/**
 * The values 红-黑 and 黑-S contain the dash that joins SKU texts, which lets two different
 * combinations read alike.
 */
const lists: GoodsLists = {
  units: named('瓶', '提', '箱', 'ml'),
  levels: [level(1, '批发价', 1), level(2, '零售价', 1)],
  warehouses: named('主仓', '门店仓', '冷库'),
  attributes: [
    { id: 1, name: '品牌', type: 1, values: '听澜,山泉', sort: 0, status: 1 },
    { id: 2, name: '产地', type: 2, values: '', sort: 1, status: 1 },
  ],
  specs: [
    { id: 1, name: '颜色', values: values(11, '红', '蓝', '红-黑') },
    { id: 2, name: '尺码', values: values(21, 'S', 'M', '黑-S') },
  ],
}
/**
 * Name and unit are set so that findProblem has nothing to say until a test takes something away.
 */
const form = (fields: Partial<GoodsForm> = {}): GoodsForm => ({
  ...newGoodsForm(),
  name: '水',
  unitId: 1,
  ...fields,
})
/**
 * A rate counts in the unit before it: a 提 is 12 瓶, and a 箱 is 2.5 提, thus 30 瓶.
 */
const inCrates = () =>
  form({
    enableMultiUnit: true,
    subUnits: [
      { unitId: 2, rate: 12 },
      { unitId: 3, rate: 2.5 },
    ],
  })
const colours = (...valueIds: number[]) => ({ ...newGroup(), specId: 1, valueIds })
const sizes = (...valueIds: number[]) => ({ ...newGroup(), specId: 2, valueIds })
/**
 * Variants don't follow the groups by themselves; rebuildSkus has to run after the groups are set
 * or changed.
 */
const inColours = (...groups: GoodsForm['groups']) => {
  const made = form({ enableMultiSpec: true, groups })
  rebuildSkus(made)
  return made
}
const build = (made: GoodsForm) => buildGoodsBody(made, lists)

test('saving what was opened changes nothing', async () => {
  const client = await signedIn()
  const all = async (path: string, query = {}) =>
    (await client.get(path, { page: 1, pageSize: 500, ...query })).list
  const own: GoodsLists = {
    units: await all('/tenant/goods/goods/unit/list'),
    levels: await all('/tenant/customer/customer/price-level/all'),
    warehouses: await all('/tenant/settings/shop/warehouse/list', { status: 1, includeStore: 1 }),
    // The shop has disabled "品牌": the form doesn't show it.
    attributes: (await all('/tenant/goods/goods/attribute/list')).slice(1),
    specs: await all('/tenant/goods/goods/spec/list'),
  }
  const ids: Array<{ id: number }> = await all('/tenant/goods/goods/mgr/list')
  const kinds = new Set<string>()
  for (const { id } of ids) {
    const view = async (): Promise<Goods> => client.get('/tenant/goods/goods/mgr/view', { id })
    const before = await view()
    // Notes which combinations of variants, units, batches and serials came up, so that the check
    // at the end can tell whether the goods were varied enough.
    kinds.add(
      [before.enableMultiSpec, before.enableMultiUnit, before.enableBatch, before.enableSerial].join(''),
    )
    await client.post('/tenant/goods/goods/mgr/edit', { ...buildGoodsBody(readGoods(before), own) })
    // Attributes are compared by id because buildAttrs puts the hidden ones after the shown ones,
    // which may change their order.
    const byId = (goods: Goods) => goods.attrs.toSorted((a, b) => a.attrId - b.attrId)
    const after = await view()
    // Without a shelf life there is nothing to warn of.
    const expiryWarnDays = before.enableShelfLife ? before.expiryWarnDays : 0
    expect({ ...after, attrs: byId(after) }).toEqual({ ...before, attrs: byId(before), expiryWarnDays })
  }
  // Guards the loop above: with an empty or uniform list of goods it would pass without proving
  // much.
  expect(kinds.size).toBeGreaterThan(4)
})

// Stored rates count in main units, those in the form in the unit before. So 12 and 48 are read as
// 12 and 4, and 12 and 30 as 12 and 2.5. A missing rate of 0 is read as 1.
test.each<[what: string, rates: number[], own: number[]]>([
  ['whole', [12, 48], [12, 4]],
  ['broken', [12, 30], [12, 2.5]],
  ['endless', [3, 10], [3, 3.333333333]],
  ['missing', [0, 12], [1, 12]],
])('%s rates come back as they were', (_, rates, own) => {
  const links = [1, ...rates].map((rate, at) => ({ unitId: at + 1, rate, sort: at }))
  const subUnits = readUnitLinks(links, 1)
  expect(subUnits.map(({ rate }) => rate)).toEqual(own)
  const sent = build(form({ enableMultiUnit: true, subUnits })).unitLinks
  // 10 / 3 is held as 3.333333333, and 3 times that is 9.999999999, yet exactly 10 has to be sent.
  // Only the rate of 0 comes back different, as 1.
  expect(sent).toEqual(links.map((link) => ({ ...link, rate: link.rate || 1 })))
})

test('units: what they are called, what is missing, and a main unit that was a further one', () => {
  const made = inCrates()
  made.saleUnitId = 2
  expect(unitSummaryText(made, lists.units)).toBe('瓶 (1提=12瓶，1箱=2.5提)')
  made.subUnits.push({ unitId: 0, rate: 1 })
  expect(findUnitProblem(made)).toBe('请选择辅单位3')
  // The row without a unit is left out: the main unit and two further ones remain.
  expect(build(made).unitLinks).toHaveLength(3)
  made.subUnits[2] = { unitId: 4, rate: 0 }
  expect(findUnitProblem(made)).toBe('请填写辅单位3换算率')
  const fewer = inCrates()
  // With the 提 gone, the 箱 has to count in 瓶: 12 × 2.5 = 30.
  removeSubUnit(fewer, 0)
  expect(unitSummaryText(fewer, lists.units)).toBe('瓶 (1箱=30瓶)')
  // The 提 becomes the main unit and leaves the further ones. The 箱 keeps its 2.5, which already
  // counted in 提, and the unit without a rate isn't sent.
  chooseMainUnit(made, 2)
  expect(build(made)).toMatchObject({
    unitId: 2,
    saleUnitId: 0,
    unitLinks: [{ unitId: 2 }, { unitId: 3, rate: 2.5 }],
  })
})

test('prices of further units follow the main one until they have their own', () => {
  const made = inCrates()
  Object.assign(made.single, { purchasePrice: 2.5, tierPrices: { 1: 3.333, 9: 4 } })
  fillSubUnitPrices(made)
  // 2.5 × 12 is 30, and 3.333 × 12 = 39.996 is rounded to 40.
  expect(made.unitPrices[0]).toMatchObject({ purchasePrice: 30, tierPrices: { 1: 40 } })
  expect(unitPriceSummary(made)).toBe('已设置 2 个单位')
  made.unitPrices[0]!.purchasePrice = 1
  made.single.purchasePrice = 3
  // The 提 was given a price of its own, 1, and keeps it; the 箱 still follows with 3 × 30 = 90.
  fillSubUnitPrices(made)
  expect(made.unitPrices.map(({ purchasePrice }) => purchasePrice)).toEqual([1, 90])
  // An empty box is a price of 0; a level that has no box keeps what it had.
  expect(build(made).skus[0]!.prices).toMatchObject([
    { unitId: 1, purchasePrice: 3, tierPrices: { 1: 3.333, 2: 0, 9: 4 } },
    { unitId: 2, purchasePrice: 1 },
    { unitId: 3, purchasePrice: 90 },
  ])
  // These goods were never stored, so no earlier prices are added and the main unit's is the only
  // one left.
  switchMultiUnit(made, false, lists.units)
  expect(build(made)).toMatchObject({ unitLinks: [{ unitId: 1 }], skus: [{ prices: [{ unitId: 1 }] }] })
})

test('further units that were switched off and on again have their barcodes still', () => {
  const made = inCrates()
  Object.assign(made.single, { purchasePrice: 2 })
  fillSubUnitPrices(made)
  made.unitPrices.forEach((row, at) => (row.barcode = `69${at}`))
  // A built body stands in for goods as the service would return them, with the fields added that
  // a body lacks.
  const opened = readGoods({ ...build(made), id: 5, units: [], batchData: [] } as unknown as Goods)
  switchMultiUnit(opened, false, lists.units)
  switchMultiUnit(opened, true, lists.units)
  opened.single.purchasePrice = 3
  // Prices still follow after being read back: 3 × 12 = 36 and 3 × 30 = 90, where they were 24 and
  // 60. The barcodes must survive beside them.
  fillSubUnitPrices(opened)
  expect(build(opened).skus[0]!.prices).toMatchObject([
    { purchasePrice: 3 },
    { purchasePrice: 36, barcode: '690' },
    { purchasePrice: 90, barcode: '691' },
  ])
})

test('an opening cost is the purchase price unless somebody typed one', () => {
  const made = form()
  // Warehouse 1 has no figures, 2 has a cost of 0, and 3 a typed one. The first two count as blank
  // and take the purchase price.
  made.single.warehouses = { 2: { ...newFigures(), cost: 0 }, 3: { ...newFigures(), cost: 8 } }
  fillBlankInitialCosts(made, made.single, 12, lists.warehouses)
  const costs = () => build(made).skus[0]!.stockRows.map(({ cost }) => cost)
  expect(costs()).toEqual([12, 12, 8])
  // A cost equal to the old purchase price of 12 is taken as filled in and moves to 14; the typed
  // 8 doesn't.
  applyPrices(made, [made.single], { purchasePrice: 14, tierPrices: {} }, lists.warehouses)
  expect(costs()).toEqual([14, 14, 8])
  // Who only looks at stored prices, or changes another one, leaves the costs alone.
  made.single = newSku()
  made.stored = { unitId: 1, skus: [{ prices: [{ unitId: 1, purchasePrice: 12 }] }] } as Goods
  fillBlankInitialCosts(made, made.single, 12, lists.warehouses)
  expect(costs()).toEqual([0, 0, 0])
  fillBlankInitialCosts(made, made.single, 13, lists.warehouses)
  expect(costs()).toEqual([13, 13, 13])
  // Returning to the stored price takes the filled costs back, so a price typed and undone leaves
  // no trace.
  fillBlankInitialCosts(made, made.single, 12, lists.warehouses)
  expect(costs()).toEqual([0, 0, 0])
})

test('SKUs combine the values of the groups, and keep what they have when values are added', () => {
  // The last group changes fastest, and a group without values is skipped rather than leaving no
  // combination at all.
  expect(combineValues([colours(11, 12), newGroup(), sizes(21, 22)])).toEqual([
    [11, 21],
    [11, 22],
    [12, 21],
    [12, 22],
  ])
  const made = inColours(colours(11), sizes(21, 22))
  // The second variant is 红 with M, values 11 and 22.
  made.variants[1]!.purchasePrice = 7
  // Groups and values are both turned round here. The price of 7 must still be found at M-红, so
  // SKUs are recognised by their values and not by place or order.
  made.groups = [sizes(22, 21), colours(12, 11)]
  rebuildSkus(made)
  expect(build(made).skus.map(({ skuKey, prices }) => [skuKey, prices[0]!.purchasePrice])).toEqual([
    ['M-蓝', 0],
    ['M-红', 7],
    ['S-蓝', 0],
    ['S-红', 0],
  ])
})

test('switching variants on and back loses neither side', () => {
  const made = form()
  Object.assign(made.single, { code: 'A1', purchasePrice: 5 })
  // The switch alone makes no variants, hence the request for a value.
  switchMultiSpec(made, true)
  expect(findProblem(made)).toBe('请配置至少一个规格值')
  made.groups = [colours(11)]
  rebuildSkus(made)
  made.variants[0]!.code = 'R'
  switchMultiSpec(made, false)
  expect(build(made)).toMatchObject({
    specs: [],
    skus: [{ skuKey: '', prices: [{ code: 'A1', purchasePrice: 5 }] }],
  })
  // No rebuild is needed here: the variants and their codes were kept while switched off.
  switchMultiSpec(made, true)
  expect(build(made).skus).toMatchObject([{ skuKey: '红', prices: [{ code: 'R' }] }])
})

test('two SKUs that read alike are refused, unless they are stored so', () => {
  // 红 + 黑-S and 红-黑 + S
  const groups = [colours(11, 13), sizes(21, 23)]
  expect(hasEqualTexts(form(), groups, lists.specs)).toBe(true)
  // 红 with 黑-S and 红-黑 with S both read 红-黑-S. Once stored that way they must stay editable, so
  // the same groups are accepted.
  const skus = build(inColours(...groups)).skus.map((sku, id) => ({ ...sku, id }))
  expect(hasEqualTexts(form({ stored: { skus } as Goods }), groups, lists.specs)).toBe(false)
})

test('several SKUs at once: what they share is shown, what is left empty stays', () => {
  const made = inColours(colours(11, 12))
  made.variants.forEach((sku, at) => Object.assign(sku, { purchasePrice: 5, tierPrices: { 1: 10 + at } }))
  // Level 1 differs (10 and 11) and level 2 is unset, and both are shown as null; only the common
  // price of 5 appears.
  const shared = readPrices(made.variants, lists.levels)
  expect(shared).toEqual({ purchasePrice: 5, tierPrices: { 1: null, 2: null } })
  // A null here means "leave as it is", unlike in a saved body, where an empty price becomes 0.
  applyPrices(made, made.variants, { purchasePrice: null, tierPrices: { 1: null, 2: 15 } }, lists.warehouses)
  expect(made.variants.map(({ tierPrices }) => tierPrices)).toEqual([
    { 1: 10, 2: 15 },
    { 1: 11, 2: 15 },
  ])
})

test('opening stock is what was typed, or what batches or serials make', () => {
  const made = form()
  const { single } = made
  single.warehouses = {
    1: { ...newFigures(), stock: 5, cost: 3.5, minStock: 2.5 },
    2: { ...newFigures(), stock: 3 },
  }
  const summary = () => stockSummary(made, single, lists.warehouses)
  expect([summary(), stockCellText(made, single, lists.warehouses)]).toEqual(['合计 8', '8(3.50)'])
  // Serials are in the form before tracking is on. From the switch on, their number, 2, replaces
  // the typed stock of 8.
  single.serials = { 1: ['A', 'B'] }
  made.enableSerial = true
  expect([summary(), build(made).stock]).toEqual(['SN 2 个', 2])
  expect(build(made).snDrafts).toEqual([{ warehouseId: 1, skuKey: '', sns: ['A', 'B'] }])
  // B is already in warehouse 1: a serial may occur once per goods, not once per warehouse.
  single.serials[2] = ['B']
  expect(findProblem(made)).toBe('序列号【B】重复，请检查')
  // The typed stock of 5 counts again, and the limit of 2.5 is sent now that warnings are on.
  Object.assign(made, { enableSerial: false, enableStockWarning: true })
  expect(build(made).skus[0]!.stockRows[0]).toMatchObject({ stock: 5, minStock: 2.5 })
  expect(warningSummary(single, lists.warehouses)).toBe('已设置 1 个仓库')
})

test('all warehouses hold the same batches, each with its own quantity', () => {
  const made = form({ enableBatch: true })
  const { single } = made
  const row = (batchNo: string, qty: number | null) => ({ ...newBatch(1), batchNo, qty })
  // The blank row is dropped. Two batches in three warehouses make 6, with 5 + 2 = 7 pieces, as
  // the other warehouses begin with none.
  saveBatches(single, 1, [row('A', 5), row(' B ', 2), row('', null)], lists.warehouses)
  expect(stockSummary(made, single, lists.warehouses)).toBe('6 批次，合计 7')
  const [a, b] = batchesToEdit(single, 2)
  // A is left out and so disappears from all warehouses, B is renamed to C, and the new blank row
  // is ignored.
  saveBatches(single, 2, [{ ...b!, batchNo: 'C', qty: 2.5 }, newBatch(2)], lists.warehouses)
  expect(a!.batchNo).toBe('A')
  // Renamed and alone: what the first warehouse has of it came along, once.
  expect(build(made).batchData.map(({ warehouseId, batchNo, qty }) => [warehouseId, batchNo, qty])).toEqual([
    [1, 'C', 2],
    [2, 'C', 2.5],
    [3, 'C', 0],
  ])
  // Without number and day, it is there all the same.
  saveBatches(single, 1, [row('', 3)], lists.warehouses)
  // Saving unchanged rows must neither double nor drop the batch without a number: one batch in
  // three warehouses, 3 pieces in all.
  saveBatches(single, 2, batchesToEdit(single, 2), lists.warehouses)
  expect(stockSummary(made, single, lists.warehouses)).toBe('3 批次，合计 3')
})

test('what somebody else changes while the form is open stays, and lost stock is counted', () => {
  const opened = {
    ...build(inColours(colours(11, 12))),
    id: 5,
    brand: '听澜',
    units: [],
    batchData: [],
  } as unknown as Goods
  const made = readGoods(opened)
  made.name = '山泉'
  made.variants[0]!.purchasePrice = 7
  // A deep copy, so that the other user's changes below don't reach the goods that the form was
  // opened with.
  const present = structuredClone(opened)
  const [red, blue] = present.skus
  Object.assign(present, { status: 0, enableStockWarning: 1 })
  // This falls into the same price entry in which the form changed the purchase price. Merging has
  // to go down to single fields, or one of the two would be lost.
  red!.prices[0]!.tierPrices = { 2: 9 }
  blue!.stockRows![1]!.stock = 4
  const body = buildChangedBody(made, lists, present)
  expect(body).toMatchObject({ name: '山泉', status: 0, enableStockWarning: 1, brand: '听澜' })
  expect(body.skus[0]!.prices).toMatchObject([{ purchasePrice: 7, tierPrices: { 2: 9 } }])
  expect(countLostStock(present, body)).toBe(0)
  made.groups = [colours(11)]
  rebuildSkus(made)
  // The 4 pieces of 蓝 arrived after the form was opened, so they are counted from the present
  // goods, not from the opened ones.
  expect(countLostStock(present, buildChangedBody(made, lists, present))).toBe(4)
})

// Each row starts from a form without problems. 0.5 days is too short, and in the last row the 0
// warning days don't matter as the warning is off.
test.each<[problem: string, fields: Partial<GoodsForm>]>([
  ['请输入商品名称', { name: ' ' }],
  ['请选择单位', { unitId: 0 }],
  ['已开启保质期，请填写保质期天数', { enableShelfLife: true, shelfLifeDays: 0.5 }],
  [
    '已开启保质期预警，请填写提前预警天数',
    { enableShelfLife: true, shelfLifeDays: 9, expiryWarnEnabled: true },
  ],
  ['', { enableShelfLife: true, shelfLifeDays: 9, expiryWarnDays: 0 }],
])('asks for what is missing: %s', (problem, fields) => expect(findProblem(form(fields))).toBe(problem))

const tree = [
  { id: 1, name: '食品', status: 1, children: [{ id: 2, name: '饮料', status: 0, children: [] }] },
] as unknown as Category[]

test('a barcode fills in what is empty, and the category', () => {
  const facts = {
    goodsName: '矿泉水',
    goodsType: '食品> 饮料',
    trademark: '远山',
    spec: '550ml',
    manuName: '远山公司',
    manuAddress: '',
    image: '/a.png',
  }
  const sources = { attributes: lists.attributes, categories: tree }
  const made = form({ categoryId: 9, remark: '易碎' })
  // The name is missing from the list because 水 was already typed. The category 9 is replaced all
  // the same, since it isn't only filled in when empty.
  expect(fillFromFacts(made, facts, sources)).toEqual({
    items: ['商品图片', '分类', '品牌', '规格', '厂家（备注）'],
    isFull: false,
  })
  expect(made).toMatchObject({ name: '水', categoryId: 2, spec: '550ml', remark: '易碎\n生产厂家：远山公司' })
  expect(build(made).brand).toBe('远山')
  // The second time everything else is in place. The other trademark doesn't replace 远山, while the
  // category is set and reported again.
  expect(fillFromFacts(made, { ...facts, trademark: '听澜' }, sources).items).toEqual(['分类'])
  // A path has to begin at the top of the tree; 饮料 is only found below 食品.
  expect(matchCategoryPath(tree, '饮料')).toBeNull()
})

test('a scanned code begins a new goods; what is chosen meanwhile stays', () => {
  const scanned = { barcode: '69', name: '水', image: '/a.png', price: 1.998, spec: '550ML' }
  const made = newGoodsForm()
  fillFromScan(made, scanned)
  expect(made).toMatchObject({ name: '水', pictures: ['/a.png'], single: { barcode: '69' } })
  chooseFromScan(made, scanned, lists)
  // 550ML ends with the unit ml, whatever the case, and 1.998 is rounded to 2 for the retail
  // level.
  expect(made).toMatchObject({ unitId: 4, single: { tierPrices: { 2: 2 } } })
  made.unitId = 1
  made.single.tierPrices[2] = 3
  chooseFromScan(made, scanned, lists)
  expect(made).toMatchObject({ unitId: 1, single: { tierPrices: { 2: 3 } } })
})
