import type { SkuRow } from '@/api/records'
import { tierPriceAt } from '@/utils/price-levels'
import { findMainUnit } from '@/utils/units'

export const mainUnitOf = (sku: Partial<SkuRow> | undefined) => findMainUnit(sku)

/** What one main unit of it costs at a level; 0 when it has no price there. */
export const levelPriceOf = (sku: Partial<SkuRow> | undefined, levelId: number): number =>
  tierPriceAt(mainUnitOf(sku), levelId)
