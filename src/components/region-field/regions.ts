import type { Region } from '@/api/records'

/** Province, city and district by name; empty where none was chosen. */
export interface RegionNames {
  province: string
  city: string
  district: string
}

export const formatRegion = ({ province, city, district }: RegionNames, separator = ''): string =>
  [province, city, district].filter((name) => name.trim()).join(separator)

/** The names of each level, below the first two indexes. */
export function buildRegionColumns(tree: Region[], [province = 0, city = 0]: readonly number[]): string[][] {
  const cities = tree[province]?.children ?? []
  const districts = cities[city]?.children ?? []
  return [tree, cities, districts].map((level) => level.map(({ name }) => name))
}

/** Where saved names stand in the tree; a name that it lacks counts as the first, and so does what is below it. */
export function locateRegion(tree: Region[], { province, city, district }: RegionNames): number[] {
  let level = tree
  return [province, city, district].map((name) => {
    const index = level.findIndex((region) => region.name === name)
    level = level[index]?.children ?? []
    return Math.max(0, index)
  })
}

export function readRegion(tree: Region[], indexes: readonly number[]): RegionNames {
  const columns = buildRegionColumns(tree, indexes)
  const name = (level: number) => columns[level]?.[indexes[level] ?? 0] ?? ''
  return { province: name(0), city: name(1), district: name(2) }
}
