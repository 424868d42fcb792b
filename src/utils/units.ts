import type { GoodsUnit } from '@/api/records/goods'
import { toText } from './numbers'

const rateOf = (unit: GoodsUnit) => unit.rate ?? 1

export const filterNamedUnits = <T extends GoodsUnit>(units: readonly T[] | null | undefined): T[] =>
  (units ?? []).filter((unit) => unit.unitName)

export const sortUnitsByRate = <T extends GoodsUnit>(units: readonly T[]): T[] =>
  units.toSorted((a, b) => rateOf(a) - rateOf(b))

export function findMainUnit<T extends GoodsUnit>(
  record: { units?: T[] | null } | null | undefined,
): T | undefined {
  const units = record?.units ?? []
  return units.find((unit) => unit.isMain === 1) ?? units[0]
}

/** A stock of 250 pieces as 2箱5盒, beginning with the given unit or else the largest. */
export function formatMultiUnitQty(units: readonly GoodsUnit[], quantity: number, unitId: number): string {
  const named = sortUnitsByRate(filterNamedUnits(units))
  const [smallest] = named
  if (!smallest) return toText(quantity)
  if (quantity === 0) return `0${smallest.unitName}`
  const wanted = named.findIndex((unit) => unit.unitId === unitId)
  let rest = quantity
  let text = ''
  for (const unit of named.slice(0, wanted < 0 ? named.length : wanted + 1).toReversed()) {
    const rate = rateOf(unit) > 0 ? rateOf(unit) : 1
    // Rates may be fractions: 0.3 ÷ 0.1 must be 3.
    const count = Math.trunc(Number((rest / rate).toFixed(6)))
    if (count !== 0) text += `${count}${unit.unitName}`
    rest = Number((rest - count * rate).toFixed(6))
  }
  return text || `${toText(quantity)}${smallest.unitName}`
}
