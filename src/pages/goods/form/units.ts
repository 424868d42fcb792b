import type { Named, UnitLink } from '@/api/records'
import { nameOf, type GoodsForm, type SubUnit } from './record'

export const MOST_SUB_UNITS = 2
export const MAIN_UNIT = '主单位（默认）'

/** Rates are divided on loading and multiplied on saving: 2.5 and a third have to come back as they were. */
const tidy = (rate: number, digits: number) => Number(rate.toFixed(digits))

const rateOf = ({ rate }: SubUnit) => (rate && rate > 0 ? rate : 1)

/** Main units in one unit of that row. A row without a unit doesn't count: nobody sees its rate. */
export const cumulativeRate = ({ subUnits }: GoodsForm, row: number): number =>
  tidy(
    subUnits
      .slice(0, row + 1)
      .filter(({ unitId }) => unitId > 0)
      .reduce((product, unit) => product * rateOf(unit), 1),
    6,
  )

/** The further units that are complete, with what one of them is worth. */
export const subUnitLinks = (form: GoodsForm): UnitLink[] =>
  form.enableMultiUnit
    ? form.subUnits
        .map(({ unitId, rate }, at) => ({ unitId, rate: cumulativeRate(form, at), sort: at + 1, own: rate }))
        .filter(({ unitId, own }) => unitId > 0 && unitId !== form.unitId && own && own > 0)
        .map(({ unitId, rate, sort }) => ({ unitId, rate, sort }))
    : []

export const buildUnitLinks = (form: GoodsForm): UnitLink[] => [
  { unitId: form.unitId, rate: 1, sort: 0 },
  ...subUnitLinks(form),
]

export function readUnitLinks(links: ReadonlyArray<Partial<UnitLink>>, mainUnit: number): SubUnit[] {
  let before = 1
  return links
    .filter(({ unitId = 0 }) => unitId > 0 && unitId !== mainUnit)
    .map(({ unitId = 0, rate = 0 }) => {
      const own = rate > 0 ? tidy(rate / before, 9) : 1
      before = rate > 0 ? rate : before
      return { unitId, rate: own }
    })
}

/** What a row's rate counts. */
export const previousUnitName = (form: GoodsForm, units: readonly Named[], row: number): string =>
  nameOf(units, form.subUnits[row - 1]?.unitId || form.unitId) || '主单位'

/** 1提=6瓶 */
export const describeRate = (form: GoodsForm, units: readonly Named[], row: number): string => {
  const { unitId, rate } = form.subUnits[row]!
  return `1${nameOf(units, unitId)}=${rate}${previousUnitName(form, units, row)}`
}

/** 1提=6瓶，1箱=4提 */
export const describeRates = (form: GoodsForm, units: readonly Named[]): string =>
  subUnitLinks(form)
    .map(({ sort }) => describeRate(form, units, sort - 1))
    .join('，')

/** 瓶 (1提=6瓶，1箱=4提) */
export function unitSummaryText(form: GoodsForm, units: readonly Named[]): string {
  const main = nameOf(units, form.unitId)
  const rates = describeRates(form, units)
  return main && rates ? `${main} (${rates})` : main
}

/** A unit that sales or purchases begin with, as long as the goods has it. */
export const usualUnit = (form: GoodsForm, unitId: number): number =>
  buildUnitLinks(form).some((link) => link.unitId === unitId) ? unitId : 0

/** As a further unit the main one would be sent twice, with two rates. */
export function chooseMainUnit(form: GoodsForm, unitId: number) {
  form.unitId = unitId
  form.subUnits = form.subUnits.filter((unit) => unit.unitId !== unitId)
  if (form.saleUnitId === unitId) form.saleUnitId = 0
  if (form.purchaseUnitId === unitId) form.purchaseUnitId = 0
  pruneUnitPrices(form)
}

export function switchMultiUnit(form: GoodsForm, isOn: boolean, units: readonly Named[]) {
  form.enableMultiUnit = isOn
  if (isOn) form.unitId ||= units[0]?.id ?? 0
  else pruneUnitPrices(form)
}

/** The unit after it was counted in what is gone: a box of 4 packs of 6 has 24 bottles still. */
export function removeSubUnit(form: GoodsForm, row: number) {
  const [gone] = form.subUnits.splice(row, 1)
  const next = form.subUnits[row]
  if (gone?.unitId && next?.rate) next.rate = tidy(next.rate * rateOf(gone), 9)
  pruneUnitPrices(form)
}

/** Prices of units that the goods no longer has. */
export function pruneUnitPrices(form: GoodsForm) {
  const units = form.enableMultiUnit ? form.subUnits.map(({ unitId }) => unitId) : []
  form.unitPrices = form.unitPrices.filter(({ unitId }) => units.includes(unitId) && unitId !== form.unitId)
}

/** What keeps the units from being used as they stand; empty when nothing does. */
export function findUnitProblem({ unitId, subUnits }: GoodsForm): string {
  if (!unitId) return '请选择主单位'
  for (const [at, unit] of subUnits.entries()) {
    if (!unit.unitId) return `请选择辅单位${at + 1}`
    if (!unit.rate || unit.rate <= 0) return `请填写辅单位${at + 1}换算率`
  }
  return ''
}

export interface UnitOption {
  id: number
  label: string
}

const toOption = (units: readonly Named[], id: number): UnitOption => ({ id, label: nameOf(units, id) })

/** Units that a row can take: neither the main one nor those of the other rows. */
export function subUnitOptions(form: GoodsForm, units: readonly Named[], row: number): UnitOption[] {
  const taken = [form.unitId, ...form.subUnits.filter((_, at) => at !== row).map(({ unitId }) => unitId)]
  return units.filter(({ id }) => !taken.includes(id)).map(({ id }) => toOption(units, id))
}

export const usualUnitOptions = (form: GoodsForm, units: readonly Named[]): UnitOption[] => [
  { id: 0, label: MAIN_UNIT },
  ...[form.unitId, ...form.subUnits.map(({ unitId }) => unitId)]
    .filter((id) => id > 0)
    .map((id) => toOption(units, id)),
]
