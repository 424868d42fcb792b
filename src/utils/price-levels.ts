import type { PriceLevel, TierPrices } from '@/api/records'

/** What a unit or a package costs at a level; 0 when it has no price there. */
export const tierPriceAt = (item: { tierPrices?: TierPrices } | undefined, levelId: number): number =>
  (levelId > 0 && item?.tierPrices?.[levelId]) || 0

/** What a customer of that level pays for it; where it has no price at his level, what everybody does. */
export function priceAtLevel(
  item: { tierPrices?: TierPrices } | undefined,
  levelId: number,
  retailLevelId: number,
): number {
  const price = tierPriceAt(item, levelId)
  return price > 0 ? price : tierPriceAt(item, retailLevelId)
}

/** Where it stands: at 0 when the service leaves that out. */
const placeOf = ({ sort = 0 }: { sort?: number }) => sort

/** In the shop's own order. Levels of equal rank stand as its back office shows them: by exchange, not as they came. */
export function sortPriceLevels<Level extends { sort: number }>(levels: readonly Level[]): Level[] {
  const sorted = [...levels]
  for (let at = 0; at < sorted.length; at++)
    for (let later = at + 1; later < sorted.length; later++)
      if (placeOf(sorted[later]!) < placeOf(sorted[at]!))
        [sorted[at], sorted[later]] = [sorted[later]!, sorted[at]!]
  return sorted
}

/** Of the system's own levels that are in use the second is retail; a single one is too. 0 when there is none. */
export function pickRetailLevelId(levels: readonly PriceLevel[]): number {
  const own = sortPriceLevels(levels.filter(({ source, status }) => source === 1 && status !== 0))
  return (own[1] ?? own[0])?.id ?? 0
}
