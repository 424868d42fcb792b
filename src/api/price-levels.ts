import type { Extra } from './call'
import { fetchPriceLevels } from './customers'
import type { PriceLevel } from './records'

const PAGE = 100

/** A new customer buys at the system's wholesale level, where there is one. */
export function chooseDefaultPriceLevel(levels: PriceLevel[]): number {
  const system = levels.filter(({ source }) => source === 1).toSorted((a, b) => a.sort - b.sort)
  return (system.find(({ name }) => name.includes('批发')) ?? system[0] ?? levels[0])?.id ?? 0
}

/** `isComplete` tells whether a level that is not among them exists no more. */
export async function loadPriceLevels(extra?: Extra): Promise<{ levels: PriceLevel[]; isComplete: boolean }> {
  const first = await fetchPriceLevels(1, PAGE, extra)
  let levels = mergePriceLevels([], first?.list ?? [])
  let total = first?.total ?? 0
  if (total > levels.length) {
    try {
      const second = await fetchPriceLevels(2, PAGE, extra)
      levels = mergePriceLevels(levels, second?.list ?? [])
      total = second?.total ?? 0
    } catch (error) {
      console.warn('[price levels p2]', error)
    }
  }
  return { levels, isComplete: levels.length >= total }
}

function mergePriceLevels(levels: PriceLevel[], more: PriceLevel[]): PriceLevel[] {
  const known = new Set(levels.map(({ id }) => id))
  return [...levels, ...more.filter(({ id, name }) => id > 0 && name && !known.has(id))]
}

/** 0 when there is none. */
export const loadDefaultPriceLevel = async (extra?: Extra): Promise<number> =>
  chooseDefaultPriceLevel((await loadPriceLevels(extra)).levels)
