import type { QuickFunction } from '@/api/records'
import {
  functionPicture,
  GRID_LIMIT,
  TILE_COLOR,
  type FunctionEntry,
  type RecentFunction,
} from '@/store/home-functions'

const colors: Record<string, string> = { customer: '#FFF8E8', purchase: '#FFF3E8', daily: '#FFF8E8' }

const entry = ([name, key, route]: readonly [string, string, string]): FunctionEntry => ({
  name,
  rawName: name,
  icon: '',
  iconImg: functionPicture(key),
  color: colors[key] ?? TILE_COLOR,
  route,
  enabled: true,
})

export type CategoryName = '销售' | '进货' | '库存' | '资金'

/** The picture of a function that no table knows. */
const categoryPictures: Record<CategoryName, string> = {
  销售: 'sales',
  进货: 'purchase',
  库存: 'inventory',
  资金: 'payment',
}

/** Every function of the program: name, picture, page. */
export const functionCategories: ReadonlyArray<{ name: CategoryName; entries: FunctionEntry[] }> = [
  {
    name: '销售',
    entries: (
      [
        ['销售', 'sales', '/pages/sales/sale-order'],
        ['销售开单', 'sales', '/pages/sales/sale-order-add'],
        ['销售预订', 'sales', '/pages/sales/sale-order?tab=1'],
        ['销售退货', 'sales', '/pages/sales/sale-order?tab=2'],
        ['报价', 'payment', '/pages/sales/sale-quote'],
        ['商品', 'goods', '/pages/goods/list'],
        ['客户', 'customer', '/pages/customer/mgr'],
      ] as const
    ).map(entry),
  },
  {
    name: '进货',
    entries: (
      [
        ['进货', 'purchase', '/pages/purchase/order'],
        ['进货开单', 'purchase', '/pages/purchase/order-add'],
        ['进货预订', 'purchase', '/pages/purchase/order?tab=1'],
        ['进货退货', 'purchase', '/pages/purchase/order?tab=2'],
        ['供货商', 'customer', '/pages/supplier/list'],
      ] as const
    ).map(entry),
  },
  {
    name: '库存',
    entries: (
      [
        ['库存查询', 'inventory', '/pages/inventory/stock'],
        ['盘点', 'inventory', '/pages/inventory/stocktake'],
        ['调拨', 'inventory', '/pages/inventory/transfer'],
        ['组装', 'inventory', '/pages/inventory/assembly'],
        ['拆分', 'inventory', '/pages/inventory/disassembly'],
        ['配方', 'goods', '/pages/inventory/bom'],
        ['库存预警', 'daily', '/pages/inventory/warning'],
        ['保质期查询', 'inventory', '/pages/inventory/stock?tab=1'],
        ['序列号查询', 'serial', '/pages/inventory/sn'],
      ] as const
    ).map(entry),
  },
  {
    name: '资金',
    entries: (
      [
        ['收付款', 'payment', '/pages/funds/account'],
        ['日常收支', 'daily', '/pages/funds/other'],
        ['对账', 'payment', '/pages/funds/reconcile-customer'],
        ['资金流水', 'payment', '/pages/funds/flow'],
        ['账户', 'payment', '/pages/funds/account-overview'],
      ] as const
    ).map(entry),
  },
]

const allFunctions = functionCategories.flatMap((category) => category.entries)
const findFunction = (name: string) => allFunctions.find((known) => known.name === name)

/** The grid to begin with, and what the recent functions show until there are any. */
export const defaultGrid: readonly FunctionEntry[] = [
  '销售',
  '商品',
  '客户',
  '进货',
  '收付款',
  '对账',
  '库存查询',
  '日常收支',
].map((name) => findFunction(name)!)

/** The service has names of its own: its name, ours, picture, page. */
const serviceFunctions = (
  [
    ['销售开单', '销售开单', 'sales', '/pages/sales/sale-order-add'],
    ['销售单列表', '销售单', 'sales', '/pages/sales/sale-order'],
    ['客户列表', '客户', 'customer', '/pages/customer/mgr'],
    ['商品列表', '商品', 'goods', '/pages/goods/list'],
    ['价格管理', '价格管理', 'goods', '/pages/goods/price-query'],
    ['库存查询', '库存查询', 'inventory', '/pages/inventory/stock'],
    ['新增进货单', '进货', 'purchase', '/pages/purchase/order'],
    ['供应商列表', '供货商', 'customer', '/pages/supplier/list'],
    ['新增收款单', '收款', 'payment', '/pages/funds/receipt'],
    ['收款列表', '收款', 'payment', '/pages/funds/receipt'],
    ['新增付款单', '付款', 'payment', '/pages/funds/payment'],
    ['付款列表', '付款', 'payment', '/pages/funds/payment'],
    ['转账', '转账', 'payment', '/pages/funds/transfer'],
    ['资金流水', '资金流水', 'payment', '/pages/funds/flow'],
    ['客户对账', '客户对账', 'payment', '/pages/funds/reconcile-customer'],
    ['供应商对账', '供应商对账', 'payment', '/pages/funds/reconcile-supplier'],
    ['库存预警', '库存预警', 'inventory', '/pages/inventory/warning'],
    ['调拨', '调拨', 'inventory', '/pages/inventory/transfer'],
    ['盘点', '盘点', 'inventory', '/pages/inventory/stocktake'],
    ['保质期查询', '保质期查询', 'inventory', '/pages/inventory/stock?tab=1'],
    ['报价管理', '报价', 'payment', ''],
  ] as const
).map(([rawName, name, key, route]) => ({ ...entry([name, key, route]), rawName, color: TILE_COLOR }))

export function guessFunctionCategory(name: string): CategoryName {
  if (/进货|供货商/.test(name)) return '进货'
  if (/库存|商品|价格|调拨|盘点|保质期|序列号/.test(name)) return '库存'
  if (/收款|付款|资金|转账|对账/.test(name)) return '资金'
  return '销售'
}

const guessPicture = (name: string) => functionPicture(categoryPictures[guessFunctionCategory(name)])

export const resolveFunctionIcon = (picture: string, name: string): string =>
  picture ||
  findFunction(name)?.iconImg ||
  serviceFunctions.find((known) => known.rawName === name)?.iconImg ||
  guessPicture(name)

/** A recent function as a tile. */
export const toRecentTile = (recent: RecentFunction) => ({
  name: recent.name,
  iconImg: resolveFunctionIcon(recent.iconImg || '', recent.name),
  color: recent.color || TILE_COLOR,
  route: recent.route || '',
})

/** Pages that hold whatever a stored entry says. */
const fixedRoutes: Record<string, string> = {
  保质期查询: '/pages/inventory/stock?tab=1',
  账户: '/pages/funds/account-overview',
}

/** Names under which functions were stored before. */
const formerNames: Record<string, string> = {
  退货: '/pages/sales/sale-order?tab=2',
  商品管理: '/pages/goods/list',
  套餐管理: '/pages/goods/list?tab=1',
  组装拆分: '/pages/inventory/assembly',
}

export const routeOf = (tile: { name: string; route?: string }): string =>
  fixedRoutes[tile.name] || tile.route || ''

/** Where a function without a page of its own leads by its name; empty for one that nobody knows. */
export const routeByName = (name: string): string =>
  formerNames[name] ||
  findFunction(name)?.route ||
  serviceFunctions.find((known) => known.name === name)?.route ||
  ''

/** A missing `enabled` means on. */
export function toServiceEntries(items: readonly Partial<QuickFunction>[]): FunctionEntry[] {
  return items.flatMap(({ name, enabled }) => {
    if (!name) return []
    const known = serviceFunctions.find((row) => row.rawName === name)
    const made = known ?? { ...entry([name, '', '']), iconImg: guessPicture(name), color: TILE_COLOR }
    return [{ ...made, enabled: enabled !== false }]
  })
}

/** A first grid out of the service's list: what is on, each name once. */
export function gridFromService(list: readonly FunctionEntry[]): FunctionEntry[] {
  const on = list.filter((item) => item.enabled)
  return on
    .filter((item, at) => on.findIndex((other) => other.name === item.name) === at)
    .slice(0, GRID_LIMIT)
}

/** Tells the service, by its own names, which of its functions are on the grid. */
export const toQuickFunctions = (list: readonly FunctionEntry[], grid: readonly FunctionEntry[]) =>
  list.map((item, index) => {
    const isOn = grid.some((tile) => tile.name === item.name)
    return { name: item.rawName, sort: isOn ? index : 1000 + index, enabled: isOn ? 1 : 0 }
  })
