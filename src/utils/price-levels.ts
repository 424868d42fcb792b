import type { PriceLevel, TierPrices } from '@/api/records'

/** The system's own levels come wholesale first, retail second; a single one is both. 0 when there is none. */
export function findRetailLevel(levels: ReadonlyArray<Partial<PriceLevel>>): number {
  const own = levels
    .filter(({ id = 0, source }) => source === 1 && id > 0)
    .toSorted((a, b) => (a.sort ?? 0) - (b.sort ?? 0))
  return (own[1] ?? own[0])?.id ?? 0
}

/** What a unit or a package costs at a level; 0 when it has no price there. */
export const tierPriceAt = (item: { tierPrices?: TierPrices } | undefined, levelId: number): number =>
  (levelId > 0 && item?.tierPrices?.[levelId]) || 0

/** In the shop's own order. Levels of equal rank stand as its back office shows them: by exchange, not as they came. */
export function sortPriceLevels<Level extends { sort: number }>(levels: readonly Level[]): Level[] {
  const sorted = [...levels]
  for (let at = 0; at < sorted.length; at++)
    for (let later = at + 1; later < sorted.length; later++)
      if (sorted[later]!.sort < sorted[at]!.sort) [sorted[at], sorted[later]] = [sorted[later]!, sorted[at]!]
  return sorted
}
