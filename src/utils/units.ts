import type { GoodsUnit } from '@/api/records/goods'
import { formatNumber, roundToCents, toText } from './numbers'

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

/** The label of a unit to choose, told by the named unit before it: 箱(1箱 = 12个). */
export function formatUnitChipLabel(named: readonly GoodsUnit[], index: number): string {
  const unit = named[index]
  const before = named[index - 1]
  const name = unit?.unitName ?? ''
  if (!unit || !before) return name
  const ratio = roundToCents(rateOf(before) > 0 ? rateOf(unit) / rateOf(before) : rateOf(unit))
  const count = ratio > 0 ? formatNumber(ratio, Number.isInteger(ratio) ? 0 : 2) : '1'
  return `${name}(1${name} = ${count}${before.unitName})`
}

/** Named units as chips: what one holds stands smaller behind its name. */
export const unitChips = (named: readonly GoodsUnit[]) =>
  named.map(({ unitId = 0, unitName = '' }, at) => ({
    value: unitId,
    label: unitName,
    note: formatUnitChipLabel(named, at).slice(unitName.length),
  }))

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
