import { STORAGE_KEYS } from '@/config'
import { functionPicture, readSavedGrid } from '@/store/home-functions'
import { formatMoneyText } from '@/utils/numbers'
import { readUserInfo } from '@/utils/session'
import { readStorage, removeStorageKey, writeStorage } from '@/utils/storage'

// --- The grid ---

export interface HomeTile {
  name: string
  icon: string
  route: string
}

const tile = (name: string, key: string, route: string): HomeTile => ({
  name,
  icon: functionPicture(key),
  route,
})

export const allTile = tile('全部', 'all', '/pages/index/feature-list')

/** Until the user arranges a grid. The function menu begins with another selection. */
export const defaultTiles: readonly HomeTile[] = [
  tile('销售', 'sales', '/pages/sales/sale-order'),
  tile('商品', 'goods', '/pages/goods/list'),
  tile('客户', 'customer', '/pages/customer/mgr'),
  tile('进货', 'purchase', '/pages/purchase/order'),
  tile('收付款', 'payment', '/pages/funds/account'),
  tile('库存查询', 'inventory', '/pages/inventory/stock'),
  tile('序列号查询', 'serial', '/pages/inventory/sn'),
  tile('日常收支', 'daily', '/pages/funds/other'),
  allTile,
]

/** Pages that hold whatever a stored tile says. */
const fixedRoutes: Record<string, string> = {
  商品: '/pages/goods/list',
  套餐管理: '/pages/goods/list?tab=1',
  保质期查询: '/pages/inventory/stock?tab=1',
}

/** The grid that the user arranged, or null. */
export function readHomeTiles(): HomeTile[] | null {
  const saved = readSavedGrid()
  if (!saved.length) return null
  const tiles = saved.map(({ name, iconImg, route }) => ({
    name,
    icon: iconImg || allTile.icon,
    route: fixedRoutes[name] ?? route,
  }))
  return [...tiles, allTile]
}

/** The two big cards, beside each other under the thumb. */
export const quickCards = [
  {
    key: 'price',
    title: '商品查价',
    text: '实时查询价格',
    action: '查看详情',
    route: '/pages/goods/price-query',
  },
  {
    key: 'sale',
    title: '销售开单',
    text: '一键开单成交',
    action: '极速开单',
    route: '/pages/sales/sale-order-add',
  },
]

/** Where the user may go from here, the likeliest first. */
export const nextPages = (tiles: readonly HomeTile[]): string[] =>
  [...quickCards.toReversed(), ...tiles].map(({ route }) => route)

// --- The chosen store ---

export interface StoreChoice {
  /** 0 for all stores. */
  id: number
  name: string
}

export const ALL_STORES: StoreChoice = { id: 0, name: '全部门店' }

const currentTenant = () => String(readUserInfo()?.tenantId ?? 0)

/** The choice outlives a sign-out, but a store of one tenant means nothing under another. Null: none was made. */
export function readStoreChoice(): StoreChoice | null {
  const id = Number.parseInt(readStorage(STORAGE_KEYS.curStoreId), 10)
  if (!(id > 0)) return null
  const tenant = readStorage(STORAGE_KEYS.curStoreTenant)
  // A choice from before tenants were noted belongs to the one who finds it.
  if (!tenant) writeStorage(STORAGE_KEYS.curStoreTenant, currentTenant())
  else if (tenant !== currentTenant()) return ALL_STORES
  return { id, name: readStorage(STORAGE_KEYS.curStoreName) || ALL_STORES.name }
}

export function writeStoreChoice({ id, name }: StoreChoice) {
  if (id > 0) {
    writeStorage(STORAGE_KEYS.curStoreId, String(id))
    writeStorage(STORAGE_KEYS.curStoreName, name)
    writeStorage(STORAGE_KEYS.curStoreTenant, currentTenant())
  } else {
    removeStorageKey(STORAGE_KEYS.curStoreId)
    removeStorageKey(STORAGE_KEYS.curStoreName)
    removeStorageKey(STORAGE_KEYS.curStoreTenant)
  }
}

// --- The day's figures ---

export interface Overview {
  /** Elsewhere a `value` is a text: these may come as one. */
  list?: Array<{ value?: number | string | null } | null> | null
  updateTime?: string | null
}

export interface Figures {
  sales: string
  orders: string
  profit: string
  isLoss: boolean
  /** Which part of the sales the profit is, 0 to 1. */
  share: number
  updated: string
}

const UNKNOWN = '--'
export const noFigures: Readonly<Figures> = {
  sales: UNKNOWN,
  orders: UNKNOWN,
  profit: UNKNOWN,
  isLoss: false,
  share: 0,
  updated: '',
}

export function applyOverview(figures: Figures, reply: Overview | null) {
  if (!reply?.list) return
  if (reply.list.length >= 3) {
    const [sales, orders, profit] = reply.list.map((item) =>
      item?.value == null ? null : Number(item.value),
    )
    figures.sales = sales == null ? UNKNOWN : formatMoneyText(sales)
    figures.orders = orders == null ? UNKNOWN : formatWholeCount(orders)
    figures.profit = profit == null ? UNKNOWN : formatMoneyText(profit)
    figures.isLoss = (profit ?? 0) < 0
    figures.share = sales && profit ? Math.min(Math.max(profit / sales, 0), 1) : 0
  }
  if (reply.updateTime) figures.updated = formatOverviewTime(reply.updateTime)
}

/** Roughly how wide a figure is, in heights of its letters: points and commas are narrow. */
export const textWidth = (text: string): number =>
  [...text].reduce((sum, char) => sum + (/\d/.test(char) ? 0.6 : 0.35), 0)

export const formatWholeCount = (value: number): string =>
  value < 0 ? `-${formatWholeCount(-value)}` : String(Math.floor(value))

/** "2025-03-08 14:05:09" as "2025.03.08 14:05". */
export function formatOverviewTime(text: string): string {
  const [day = '', time = ''] = text.split(' ')
  return day.replaceAll('-', '.') + (time.length >= 5 ? ` ${time.slice(0, 5)}` : '')
}

/** What the badge tells; empty for none. */
export const unreadBadge = (count: number): string => {
  if (count <= 0) return ''
  return count >= 99 ? '99+' : String(count)
}
