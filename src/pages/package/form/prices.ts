import type { PricedUnit, PriceLevel } from '@/api/records'
import { roundToCents } from '@/utils/numbers'
import { tierPriceAt } from '@/utils/price-levels'
import { findMainUnit } from '@/utils/units'
import type { PackageForm, PackageLine } from './record'

/** Undefined when it isn't known what it costs: 5 boxes must not be priced as 5 bottles. */
export const unitOfLine = ({ units, unitId }: PackageLine): PricedUnit | undefined =>
  units.find((unit) => unit.unitId === unitId) ?? (unitId ? undefined : findMainUnit({ units }))

/** What the parts cost at a level when they are bought one by one; null while a part isn't known. */
export function computeReferenceTotal(lines: readonly PackageLine[], levelId: number): number | null {
  if (!lines.every(unitOfLine)) return null
  return roundToCents(lines.reduce((sum, line) => sum + tierPriceAt(unitOfLine(line), levelId) * line.qty, 0))
}

/** Sets the prices anew after the lines have changed. Until all parts and levels are known they stay. */
export function settlePrices(form: PackageForm, levels: readonly PriceLevel[]) {
  if (!form.arePricesDue || !levels.length) return
  const due = levels.filter(({ id }) => !form.pricedLevels.includes(id))
  if (due.length && !form.lines.every(unitOfLine)) return
  for (const { id } of due) form.tierPrices[id] = computeReferenceTotal(form.lines, id) ?? 0
  form.arePricesDue = false
}

/** What somebody types counts, until the lines change again. */
export function setPrice(form: PackageForm, levelId: number, price: number | null) {
  form.tierPrices[levelId] = price ?? 0
  if (!form.pricedLevels.includes(levelId)) form.pricedLevels.push(levelId)
}

export const computePurchaseTotal = (lines: readonly PackageLine[]): number =>
  roundToCents(lines.reduce((sum, { purchasePrice, qty }) => sum + purchasePrice * qty, 0))

export const countPieces = (lines: readonly PackageLine[]): number =>
  Number(lines.reduce((sum, { qty }) => sum + qty, 0).toFixed(6))
