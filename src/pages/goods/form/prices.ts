import type { PriceLevel } from '@/api/records'
import { roundToCents } from '@/utils/numbers'
import { newFigures, type FormSku, type GoodsForm, type LevelPrices, type UnitPrices } from './record'
import { subUnitLinks } from './units'
import { storedSku } from './variants'

export function unitPricesOf(form: GoodsForm, unitId: number): UnitPrices {
  const known = form.unitPrices.find((row) => row.unitId === unitId)
  if (known) return known
  // Prices can be worked out anew; what is printed on the cartons can't.
  const barcode = storedSku(form, form.single)?.prices.find((price) => price.unitId === unitId)?.barcode ?? ''
  form.unitPrices.push({ unitId, barcode, purchasePrice: null, tierPrices: {}, followed: {} })
  // As the form holds it, not as it was put in: a change has to be seen.
  return form.unitPrices.at(-1)!
}

/** One row for each further unit, to be typed in. */
export function readyUnitPrices(form: GoodsForm) {
  for (const { unitId } of subUnitLinks(form)) unitPricesOf(form, unitId)
}

/**
 * Prices of further units follow from those of the main unit until they have some of their own. What was worked out
 * from a slip of the finger, or before the rate was right, is worked out anew.
 */
export function fillSubUnitPrices(form: GoodsForm) {
  if (form.enableMultiSpec) return
  const { purchasePrice, tierPrices } = form.single
  for (const { unitId, rate } of subUnitLinks(form)) {
    const row = unitPricesOf(form, unitId)
    const follow = (level: string, main: number | null, own: number | null = null) => {
      if (own && own !== row.followed[level]) return own
      return (row.followed[level] = roundToCents((main ?? 0) * rate) || null)
    }
    row.purchasePrice = follow('0', purchasePrice, row.purchasePrice)
    for (const [level, price] of Object.entries(tierPrices)) {
      row.tierPrices[level] = follow(level, price, row.tierPrices[level])
    }
  }
}

/** An opening cost that nobody has typed is the purchase price, and follows it. One that was stored already changes none. */
export function fillBlankInitialCosts(
  form: GoodsForm,
  sku: FormSku,
  price: number | null,
  warehouses: ReadonlyArray<{ id: number }>,
) {
  const stored = storedSku(form, sku)?.prices.find(({ unitId }) => unitId === form.stored?.unitId)
  const cost = price && price > 0 && price !== stored?.purchasePrice ? price : null
  for (const { id } of warehouses) {
    const figures = (sku.warehouses[id] ??= newFigures())
    if (!figures.cost || figures.cost === sku.followedCost) figures.cost = cost
  }
  sku.followedCost = cost
}

export const unitPriceSummary = (form: GoodsForm): string => {
  const units = subUnitLinks(form).map(({ unitId }) => unitId)
  const priced = form.unitPrices.filter((row) => units.includes(row.unitId) && (row.purchasePrice ?? 0) > 0)
  return priced.length ? `已设置 ${priced.length} 个单位` : ''
}

/** For goods that came without one: 14 digits of the present moment. */
export const makeBarcode = (now = Date.now()): string =>
  `69${String(now + Math.floor(Math.random() * 1000)).slice(-12)}`

/** Where a price from a scanned code belongs: the shop's retail level. */
export function findScannedLevel(levels: readonly PriceLevel[]): number {
  const named = levels.find(({ name }) => name.includes('零售'))
  const own = levels.filter(({ source }) => source === 1)
  return (named ?? own[1] ?? own[0] ?? levels[0])?.id ?? 0
}

// --- One SKU, or several at once ---

/** Null keeps what each SKU has. */
export interface PriceChange {
  purchasePrice: number | null
  tierPrices: LevelPrices
}

const common = (values: Array<number | null | undefined>): number | null =>
  values.every((value) => value === values[0]) ? (values[0] ?? null) : null

/** What the SKUs have in common. */
export const readPrices = (skus: readonly FormSku[], levels: readonly PriceLevel[]): PriceChange => ({
  purchasePrice: common(skus.map((sku) => sku.purchasePrice)),
  tierPrices: Object.fromEntries(levels.map(({ id }) => [id, common(skus.map((sku) => sku.tierPrices[id]))])),
})

export function applyPrices(
  form: GoodsForm,
  skus: readonly FormSku[],
  change: PriceChange,
  warehouses: ReadonlyArray<{ id: number }>,
) {
  const prices = Object.entries(change.tierPrices).filter(([, price]) => price !== null)
  for (const sku of skus) {
    sku.purchasePrice = change.purchasePrice ?? sku.purchasePrice
    fillBlankInitialCosts(form, sku, sku.purchasePrice, warehouses)
    for (const [level, price] of prices) sku.tierPrices[level] = price
  }
}
