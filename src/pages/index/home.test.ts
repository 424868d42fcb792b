import { beforeEach, expect, test, vi } from 'vitest'
import { STORAGE_KEYS } from '@/config'
import { functionPicture, pushRecentFunction, readRecentFunctions } from '@/store/home-functions'
import { writeUserInfo } from '@/utils/session'
import { readStorage, writeStorage } from '@/utils/storage'
import {
  ALL_STORES,
  allTile,
  applyOverview,
  noFigures,
  readHomeTiles,
  readStoreChoice,
  unreadBadge,
  writeStoreChoice,
} from './home'

const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
  removeItem: (key: string) => void stored.delete(key),
})
beforeEach(() => stored.clear())

const signInto = (tenantId: number) => writeUserInfo({ tenantId })

test('the chosen store survives a sign-out, but counts for its own tenant only', () => {
  signInto(1)
  expect(readStoreChoice()).toBeNull()
  writeStoreChoice({ id: 3, name: '城西店' })
  signInto(2)
  expect(readStoreChoice()).toEqual(ALL_STORES)
  signInto(1)
  expect(readStoreChoice()).toEqual({ id: 3, name: '城西店' })
  writeStoreChoice(ALL_STORES)
  expect(readStorage(STORAGE_KEYS.curStoreId) + readStorage(STORAGE_KEYS.curStoreName)).toBe('')
})

test('a choice that names no tenant is kept by the first who finds it', () => {
  writeStorage(STORAGE_KEYS.curStoreId, '5')
  signInto(1)
  expect(readStoreChoice()).toEqual({ id: 5, name: '全部门店' })
  signInto(2)
  expect(readStoreChoice()).toEqual(ALL_STORES)
})

const day = (...values: Array<number | null>) => values.map((value) => ({ value }))
test.each([
  [day(1234567.891, 12.9, -0.001), ['1,234,567.89', '12', '-0.00', true]],
  [day(0, -2.5, 0), ['0.00', '-2', '0.00', false]],
  [day(1, null, null), ['1.00', '--', '--', false]],
  [
    [null, { value: '4' }, {}],
    ['--', '4', '--', false],
  ],
  [day(7, 8), ['5.00', '5', '-5.00', true]],
])('the figures of %j', (list, shown) => {
  const figures = { ...noFigures }
  applyOverview(figures, { list: day(5, 5, -5), updateTime: '2025-03-08 14:05:09' })
  applyOverview(figures, { list })
  expect([figures.sales, figures.orders, figures.profit, figures.isLoss]).toEqual(shown)
  expect(figures.updated).toBe('2025.03.08 14:05')
})

test.each([
  [0, ''],
  [98, '98'],
  [99, '99+'],
  [150, '99+'],
])('%i unread messages show %j', (count, text) => {
  expect(unreadBadge(count)).toBe(text)
})

test.each(['', '{', '{}', 'null', '[]', '[null, 4, {"route":"/x"}]'])(
  'a stored grid of %j leaves the tiles as they were',
  (text) => {
    writeStorage(STORAGE_KEYS.homeFuncCache, text)
    expect(readHomeTiles()).toBeNull()
  },
)

test('the stored grid keeps its order, each name once, eight at most', () => {
  const saved = [
    { name: '商品', route: '/somewhere', iconImg: 'a.png' },
    { name: '盘点' },
    { name: '盘点' },
    ...Array.from({ length: 7 }, (_, index) => ({ name: `功能${index}`, route: '/x' })),
  ]
  writeStorage(STORAGE_KEYS.homeFuncCache, JSON.stringify(saved))
  const tiles = readHomeTiles()!
  expect(tiles.slice(0, 2)).toEqual([
    { name: '商品', icon: 'a.png', route: '/pages/goods/list' },
    { name: '盘点', icon: functionPicture('all'), route: '' },
  ])
  expect(tiles).toHaveLength(8)
  expect(tiles.at(-1)).toBe(allTile)
})

test('the recent functions: newest first, each once, eight at most', () => {
  writeStorage(STORAGE_KEYS.recentFuncCache, '{"not":"a list"}')
  expect(readRecentFunctions()).toEqual([])
  for (let index = 0; index < 9; index++) pushRecentFunction({ name: `功能${index}`, route: '/x' })
  pushRecentFunction({ name: '功能5', icon: 'five.png' })
  pushRecentFunction({ name: '' })
  const recent = readRecentFunctions()
  expect(recent.map((item) => item.name).join()).toBe('功能5,功能8,功能7,功能6,功能4,功能3,功能2,功能1')
  expect(recent[0]).toEqual({ name: '功能5', iconImg: 'five.png', color: '#E8F8FB', route: '' })
})
