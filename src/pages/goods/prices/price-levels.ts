import type { PriceLevel, SkuRow } from '@/api/records'
import { findMainUnit } from '@/utils/units'

/**
 * The system's own levels in the order of their places; the second is retail, a single one too. Levels of equal
 * place keep the order in which the shop's other programs show them, which this exchange gives.
 */
export function pickRetailLevelId(levels: ReadonlyArray<Partial<PriceLevel>>): number {
  const own = levels.filter(({ source, status }) => source === 1 && status !== 0)
  const placeOf = (at: number) => own[at]!.sort ?? 0
  for (let at = 0; at < own.length; at++) {
    for (let later = at + 1; later < own.length; later++) {
      if (placeOf(later) < placeOf(at)) [own[at], own[later]] = [own[later]!, own[at]!]
    }
  }
  return (own[1] ?? own[0])?.id ?? 0
}

export const mainUnitOf = (sku: Partial<SkuRow> | undefined) => findMainUnit(sku)

/** What one main unit of it costs at a level; 0 when it has no price there. */
export const levelPriceOf = (sku: Partial<SkuRow> | undefined, levelId: number): number =>
  (levelId > 0 && mainUnitOf(sku)?.tierPrices?.[levelId]) || 0
