import { STORAGE_KEYS } from '@/config'
import { readStoredJson, writeStorage } from '@/utils/storage'

/** One tile of the home grid, as the device keeps it. No two entries of the grid share a name. */
export interface FunctionEntry {
  name: string
  /** What the service calls the function. */
  rawName: string
  /** Shown in the tile when there is no picture. */
  icon: string
  iconImg: string
  color: string
  /** With its query; empty for a function without a screen. */
  route: string
  enabled: boolean
}

export interface RecentFunction {
  name: string
  iconImg?: string
  color?: string
  route?: string
}

export const GRID_LIMIT = 8
const RECENT_LIMIT = 8
export const TILE_COLOR = '#E8F8FB'

/** Without its host: what the device keeps must outlive a move of the pictures. */
export const functionPicture = (key: string): string => `/static/images/home/home_func_${key}.png`

/** A stored list of records; what is none counts as empty. */
function readRecords<T>(key: string): Array<Partial<T>> {
  const value = readStoredJson<unknown>(key)
  return Array.isArray(value) ? value.filter((item) => item && typeof item === 'object') : []
}

/** The grid that the user arranged; empty while there is none. */
export function readSavedGrid(): FunctionEntry[] {
  const entries = new Map<string, FunctionEntry>()
  const records = readRecords<FunctionEntry>(STORAGE_KEYS.homeFuncCache)
  for (const saved of records.slice(0, GRID_LIMIT)) {
    const { name, iconImg, color, route } = saved
    if (!name || typeof name !== 'string' || entries.has(name)) continue
    entries.set(name, {
      name,
      rawName: name,
      icon: '',
      iconImg: iconImg || '',
      color: color || TILE_COLOR,
      route: route || '',
      enabled: true,
    })
  }
  return [...entries.values()]
}

export function writeSavedGrid(grid: readonly FunctionEntry[]) {
  writeStorage(STORAGE_KEYS.homeFuncCache, JSON.stringify(grid))
}

/** Newest first. */
export const readRecentFunctions = (): RecentFunction[] =>
  readRecords<RecentFunction>(STORAGE_KEYS.recentFuncCache) as RecentFunction[]

export const getFunctionIcon = (entry: { iconImg?: string; icon?: string } | null): string =>
  entry?.iconImg || entry?.icon || ''

/** Puts a function that was just opened in front of the recent ones. Gives the new list. */
export function pushRecentFunction(entry: RecentFunction & { icon?: string }): RecentFunction[] {
  const recent = readRecentFunctions()
  if (!entry.name) return recent
  const newest = {
    name: entry.name,
    iconImg: getFunctionIcon(entry),
    color: entry.color || TILE_COLOR,
    route: entry.route || '',
  }
  const list = [newest, ...recent.filter((item) => item.name !== entry.name)].slice(0, RECENT_LIMIT)
  writeStorage(STORAGE_KEYS.recentFuncCache, JSON.stringify(list))
  return list
}
