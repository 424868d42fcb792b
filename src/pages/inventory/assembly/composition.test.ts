import { expect, test, vi } from 'vitest'
import type { SkuRow } from '@/api/records'
import {
  addPart,
  addPick,
  costOf,
  newComposition,
  setWhole,
  stepHeld,
  toCount,
  toPick,
  type Pick,
} from './composition'
import { newFilter, toQuery } from './documents'
import { assemblyKind, disassemblyKind, type OrderKind } from './kinds'
import {
  applyRecipe,
  buildAssembly,
  buildDisassembly,
  findProblem,
  newOrder,
  readOrder,
  type Order,
} from './order'
import { confirmRecipeCounts } from './recipe-counts'

const choose = vi.hoisted(() => vi.fn())
vi.mock('@/platform/feedback', () => ({ chooseAction: choose }))

const units = [
  { unitId: 1, unitName: '瓶', rate: 1, isMain: 1, purchasePrice: 1.2 },
  { unitId: 2, unitName: '箱', rate: 24, purchasePrice: 27 },
]
const sku = (skuId: number) => ({ skuId, goodsId: skuId, name: `商品${skuId}`, units }) as unknown as SkuRow
const pick = (skuId: number, quantity = 1): Pick => ({ ...toPick(sku(skuId)), quantity })

test('a part costs the price of its own unit, and grows when it is added again in that unit', () => {
  const made = { ...newComposition(), warehouseId: 7, warehouseName: '主仓库' }
  addPart(made, pick(1, 0.57))
  addPart(made, toPick(sku(1), sku(1).units[1]))
  addPart(made, pick(1))
  expect(made.parts).toMatchObject([
    { unitName: '瓶', quantity: 1.57, unitCost: 1.2, warehouseId: 7 },
    { unitName: '箱', quantity: 1, unitCost: 27, warehouseId: 7 },
  ])
  expect(costOf({ ...made, quantity: 3 }, 5)).toEqual({ parts: 28.88, fee: 5, total: 33.88, each: 11.29 })
})

test('nothing is made of itself', () => {
  const made = newComposition()
  addPart(made, pick(1))
  addPart(made, pick(2))
  setWhole(made, pick(1))
  expect(made.parts.map(({ skuId }) => skuId)).toEqual([2])
  expect(addPart(made, pick(1))).toBe(false)
  expect(made.parts).toHaveLength(1)
})

test.each([
  ['up', 4, [4, 3]],
  ['down to nothing', 0, [0, 3]],
  // The card showed 5 and a 1 was typed: the first holder gets 1 - 5 + 2.
  ['below what the others hold', -2, [0, 1]],
])('a stepper changes the number that its card shows: %s', (_, quantity, left) => {
  const held = [pick(1, 2), pick(2, 9)]
  const picks: Pick[] = []
  for (const added of [pick(1), pick(1), pick(1)]) addPick(picks, added)
  stepHeld([...held, ...picks], 1, quantity)
  expect([held[0]!.quantity, picks[0]!.quantity]).toEqual(left)
  expect(held[1]!.quantity).toBe(9)
})

test('counts are whole', () => {
  expect([2.9, 0.5, -1, null].map((value) => toCount(value))).toEqual([2, 0, 0, 0])
  expect([2.9, 0, undefined].map((value) => toCount(value, 1))).toEqual([2, 1, 1])
})

/** Four pieces and a ribbon make three baskets. */
const basket = {
  ...{ goodsId: 1, skuId: 1, goodsName: '礼篮', unitName: '篮', qty: 3 },
  items: [
    { goodsId: 2, skuId: 2, unitName: '个', qty: 4, unitCost: 0.5 },
    { goodsId: 3, skuId: 3, unitName: '卷', qty: 1, unitCost: 1 },
  ],
} as never

test('a recipe brings as much as it yields, unless somebody has said how much is made', () => {
  const order = { ...newOrder(), warehouseId: 7, warehouseName: '主仓库' }
  addPart(order, pick(5))
  applyRecipe(order, basket)
  expect(order).toMatchObject({ quantity: 3, whole: { goodsName: '礼篮', unitName: '篮' } })
  expect(order.parts).toMatchObject([{ id: 0, skuId: 2, quantity: 4, warehouseId: 7 }, { skuId: 3 }])
  expect(costOf(order, 0).each).toBe(1)
  const edited = readOrder({ qty: 10 })
  applyRecipe(edited, basket)
  expect(edited).toMatchObject({ quantity: 10, parts: [{ quantity: 4 }, { quantity: 1 }] })
})

const countsAfter = async (kind: OrderKind, answer: number, change: (order: Order) => void) => {
  const order = newOrder()
  applyRecipe(order, basket)
  order.quantity = 10
  change(order)
  choose.mockReset().mockResolvedValue(answer)
  const isSaved = await confirmRecipeCounts(kind, order)
  // Nobody is asked twice.
  if (answer >= 0) expect(await confirmRecipeCounts(kind, order)).toBe(true)
  return [isSaved, choose.mock.calls.length, ...order.parts.map(({ quantity }) => quantity)]
}

test('parts at the count of their recipe are counted anew for another quantity, if the user wants it', async () => {
  const keep = () => {}
  expect(await countsAfter(assemblyKind, 0, keep)).toEqual([false, 1, 14, 4])
  expect(choose.mock.lastCall).toEqual([
    ['子件按 10 篮计算', '按现在的数量保存'],
    '配方是 3 篮的用量，本单 10 篮',
  ])
  expect(await countsAfter(disassemblyKind, 0, keep)).toEqual([false, 1, 13, 3])
  expect(await countsAfter(disassemblyKind, 0, (order) => (order.quantity = 1))).toEqual([false, 1, 1, 1])
  expect(await countsAfter(assemblyKind, 1, keep)).toEqual([true, 1, 4, 1])
  expect(await countsAfter(assemblyKind, -1, keep)).toEqual([false, 1, 4, 1])
  expect(await countsAfter(assemblyKind, 0, ({ parts }) => (parts[0]!.quantity = 5))).toEqual([
    false,
    1,
    5,
    4,
  ])
  expect(await countsAfter(assemblyKind, 0, (order) => (order.quantity = 3))).toEqual([true, 0, 4, 1])
  expect(await countsAfter(assemblyKind, 0, (order) => setWhole(order, pick(9)))).toEqual([true, 0, 4, 1])
})

const filled = (change: Partial<Order> = {}): Order => {
  const order = { ...newOrder(), storeId: 1, warehouseId: 7, warehouseName: '主仓库' }
  setWhole(order, pick(1))
  addPart(order, pick(2))
  addPart(order, pick(3))
  return { ...order, ...change }
}
const partsWith = (change: object) => filled().parts.map((part, at) => (at ? { ...part, ...change } : part))

test.each<[string, string, Partial<Order>]>([
  ['', '', {}],
  ['请选择门店', '请选择门店', { storeId: 0, whole: null }],
  ['请选择组合件商品', '请选择源商品', { whole: null, parts: [] }],
  ['请选择入库仓库', '请选择出库仓库', { warehouseId: 0, parts: [] }],
  ['请至少添加一个子件', '请至少添加一个拆分后商品', { parts: [] }],
  ['子件2未选商品', '拆分后商品2未选商品', { parts: partsWith({ goodsId: 0, quantity: 0 }) }],
  ['子件2未选出库仓库', '拆分后商品2未选入库仓库', { parts: partsWith({ warehouseId: 0 }) }],
  ['子件2数量必须大于 0', '拆分后商品2数量必须大于 0', { parts: partsWith({ quantity: 0 }) }],
  ['请选择单据日期', '请选择单据日期', { date: '2026-02-31' }],
])('saving says "%s", or "%s" where goods are taken apart', (made, apart, change) => {
  expect(findProblem(assemblyKind, filled(change))).toBe(made)
  expect(findProblem(disassemblyKind, filled(change))).toBe(apart)
})

test('a saved order goes back as it came: picture, day, ids and remarks of its lines', () => {
  const line = { goodsId: 2, skuId: 2, unitId: 1, goodsName: '可乐', goodsSpec: '330ml', goodsCode: 'SP2' }
  const item = {
    ...line,
    image: '/b.svg',
    unitName: '罐',
    warehouseId: 8,
    qty: 0.4,
    unitCost: 1.6,
    remark: '冰的',
  }
  const head = { ...line, goodsId: 1, skuId: 1, image: '/a.svg', unitName: '盒', warehouseId: 7, qty: 2.5 }
  const about = {
    bizDate: 1797782400,
    storeId: 1,
    accountId: 5,
    operatorId: 9,
    operatorName: '王磊',
    remark: '急',
  }
  const saved = { ...head, ...about, id: 4, assemblyFee: 0.5, items: [{ ...item, id: 11 }] }
  const body = buildAssembly(readOrder(saved as never), '现金（总店）')
  expect(body).toMatchObject({ ...saved, items: [{ ...item, id: 11, sort: 0 }], accountName: '现金（总店）' })
  expect(body).toMatchObject({ unitCost: 0.46, saveAsBom: 0 })
  expect(Object.keys(body).slice(13)).toEqual([
    ...['unitCost', 'assemblyFee', 'accountId', 'accountName', 'operatorId', 'operatorName'],
    ...['remark', 'saveAsBom', 'items', 'id'],
  ])
  const apart = buildDisassembly(readOrder({ disassemblyFee: 2 }), '')
  expect(apart).toMatchObject({ disassemblyFee: 2 })
  expect(apart).not.toHaveProperty('saveAsBom')
})

test('a list is asked for the first second of both its days, and only for what was chosen', () => {
  const request = { page: 1, pageSize: 8, keyword: '' }
  expect(toQuery(newFilter(), request)).toEqual({ ...request, hideVoid: 1 })
  const filter = {
    ...newFilter(),
    startDate: '2026-12-01',
    endDate: '2026-12-31',
    operatorId: 3,
    hideVoid: false,
  }
  expect(toQuery(filter, request)).toEqual({
    ...request,
    hideVoid: 0,
    startDate: Date.parse('2026-12-01T00:00:00+08:00') / 1000,
    endDate: Date.parse('2026-12-31T00:00:00+08:00') / 1000,
    operatorId: 3,
  })
})
