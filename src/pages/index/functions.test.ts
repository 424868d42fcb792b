import { expect, test } from 'vitest'
import { routes } from '@/routes'
import { functionPicture, type FunctionEntry } from '@/store/home-functions'
import { moveItem, placeAt } from './drag'
import {
  defaultGrid,
  functionCategories,
  gridFromService,
  guessFunctionCategory,
  resolveFunctionIcon,
  routeByName,
  routeOf,
  toQuickFunctions,
  toServiceEntries,
} from './functions'
import { allTile, defaultTiles } from './home'

const names = (list: readonly { name: string }[]) => list.map((item) => item.name)
const allFunctions = functionCategories.flatMap((category) => category.entries)

test('every function leads to a page of the program', () => {
  const entries = [...allFunctions, ...defaultTiles]
  expect(entries).toHaveLength(35)
  const lost = entries.filter(({ route }) => !routes.has(route.slice(1).split('?')[0]!))
  expect(names(lost)).toEqual([])
  expect(defaultTiles.at(-1)).toBe(allTile)
  expect(names(defaultGrid)).toContain('对账')
})

test.each([
  ['进货商品', '进货'],
  ['商品价格', '库存'],
  ['客户对账', '资金'],
  ['会员', '销售'],
])('%s looks like %s', (name, category) => {
  expect(guessFunctionCategory(name)).toBe(category)
})

test.each([
  ['a.png', '商品', 'a.png'],
  ['', '商品', functionPicture('goods')],
  ['', '价格管理', functionPicture('goods')],
  ['', '库存报表', functionPicture('inventory')],
])('the picture %j of %s is %s', (picture, name, found) => {
  expect(resolveFunctionIcon(picture, name)).toBe(found)
})

test('some names always open the same page, others one only when they have no route', () => {
  expect(routeOf({ name: '保质期查询', route: '/x' })).toBe('/pages/inventory/stock?tab=1')
  expect(routeOf({ name: '账户' })).toBe('/pages/funds/account-overview')
  expect(routeOf({ name: '商品', route: '/x' })).toBe('/x')
  expect(routeOf({ name: '报价', route: '' })).toBe('')
  expect(routeByName('报价')).toBe('/pages/sales/sale-quote')
  expect(routeByName('退货')).toBe('/pages/sales/sale-order?tab=2')
  expect(routeByName('收款')).toBe('/pages/funds/receipt')
  expect(routeByName('会员')).toBe('')
})

test('the service learns by its own names what is on the grid', () => {
  const list = toServiceEntries([
    { name: '客户列表' },
    { name: '' },
    { name: '商品列表', enabled: 0 },
    { name: '报价管理' },
    { name: '销售单列表' },
  ])
  const grid = allFunctions.filter(({ name }) => ['商品', '客户', '销售'].includes(name))
  expect(toQuickFunctions(list, grid)).toEqual([
    { name: '客户列表', sort: 0, enabled: 1 },
    { name: '商品列表', sort: 1, enabled: 1 },
    { name: '报价管理', sort: 1002, enabled: 0 },
    { name: '销售单列表', sort: 1003, enabled: 0 },
  ])
})

test('a grid out of the service’s list holds each label once and nothing that is off', () => {
  const list = toServiceEntries([
    { name: '新增收款单' },
    { name: '收款列表' },
    { name: '转账', enabled: false },
    { name: '盘点', enabled: 0 },
    { name: '会员', enabled: true },
  ])
  expect(names(gridFromService(list))).toEqual(['收款', '盘点', '会员'])
})

const box = { left: 10, top: 100, columnWidth: 80, rowHeight: 84 }
test.each([
  [11, 101, 8, 0],
  [250, 101, 8, 3],
  [95, 190, 8, 5],
  [900, 20, 8, 3],
  [-5, 900, 8, 4],
  [250, 190, 6, 5],
  [250, 190, 4, 3],
])('the finger at %i, %i over %i tiles is on place %i', (x, y, count, place) => {
  expect(placeAt(box, x, y, count)).toBe(place)
})

test('a moved tile pushes the others aside', () => {
  const grid = ['a', 'b', 'c', 'd'].map((name) => ({ name }) as FunctionEntry)
  expect(names(moveItem(grid, 0, 2))).toEqual(['b', 'c', 'a', 'd'])
  expect(names(moveItem(grid, 3, 0))).toEqual(['d', 'a', 'b', 'c'])
})
