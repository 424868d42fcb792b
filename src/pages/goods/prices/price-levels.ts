import type { PriceLevel, SkuRow } from '@/api/records'
import { sortPriceLevels, tierPriceAt } from '@/utils/price-levels'
import { findMainUnit } from '@/utils/units'

/** Of the system's own levels the second is retail; a single one is too. 0 when there is none. */
export function pickRetailLevelId(levels: readonly PriceLevel[]): number {
  const own = sortPriceLevels(levels.filter(({ source, status }) => source === 1 && status !== 0))
  return (own[1] ?? own[0])?.id ?? 0
}

export const mainUnitOf = (sku: Partial<SkuRow> | undefined) => findMainUnit(sku)

/** What one main unit of it costs at a level; 0 when it has no price there. */
export const levelPriceOf = (sku: Partial<SkuRow> | undefined, levelId: number): number =>
  tierPriceAt(mainUnitOf(sku), levelId)
