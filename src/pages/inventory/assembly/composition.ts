import type { SkuRow } from '@/api/records'
import { roundToCents, tidyQty } from '@/utils/numbers'
import { findMainUnit } from '@/utils/units'

/** A variant of goods, in one of its units. */
export interface Goods {
  goodsId: number
  skuId: number
  goodsName: string
  specText: string
  goodsCode: string
  image: string
  unitId: number
  unitName: string
}

/** Goods that are taken, and what one of them costs in its unit. */
export interface Pick extends Goods {
  quantity: number
  unitCost: number
}

export interface Warehouse {
  warehouseId: number
  warehouseName: string
}

export interface Part extends Pick, Warehouse {
  /** 0 until it is saved. */
  id: number
  /** Nobody sees it here; it goes back as it came. */
  remark: string
  /** What the recipe has of it. */
  recipeQuantity?: number
}

/** So much of one goods equals these parts: put together, taken apart, or only written down. Counts are whole. */
export interface Composition extends Warehouse {
  whole: Goods | null
  /** At least 1. */
  quantity: number
  /** Somebody has set the quantity: no recipe changes it. */
  isCounted: boolean
  parts: Part[]
}

export const newComposition = (): Composition => ({
  whole: null,
  quantity: 1,
  isCounted: false,
  parts: [],
  warehouseId: 0,
  warehouseName: '',
})

/** What is typed, pasted or sent, as the count that is saved. */
export const toCount = (value: number | null | undefined, least = 0): number =>
  Math.max(least, Math.trunc(value ?? 0))

/** One of a SKU, at the purchase price of this very unit. */
export function toPick(sku: SkuRow, unit = findMainUnit(sku)): Pick {
  return {
    goodsId: sku.goodsId,
    skuId: sku.skuId,
    goodsName: sku.name,
    specText: sku.skuKey || sku.spec || '',
    goodsCode: sku.goodsCode || sku.code || '',
    image: sku.skuImage || sku.image || '',
    unitId: unit?.unitId ?? 0,
    unitName: unit?.unitName || '件',
    quantity: 1,
    unitCost: roundToCents(unit?.purchasePrice ?? 0),
  }
}

export const isSame = (one: Goods, other: Goods): boolean =>
  one.skuId === other.skuId && one.unitId === other.unitId

/** Nothing is made of itself: the parts lose it. */
export function setWhole(composition: Composition, goods: Goods) {
  const { goodsId, skuId, goodsName, specText, goodsCode, image, unitId, unitName } = goods
  composition.whole = { goodsId, skuId, goodsName, specText, goodsCode, image, unitId, unitName }
  if (skuId > 0) composition.parts = composition.parts.filter((part) => part.skuId !== skuId)
}

/** False for the goods themselves, which can't be their own part. Without a warehouse it lies in the document's. */
export function addPart(composition: Composition, pick: Pick & Partial<Warehouse>): boolean {
  const { whole, parts, warehouseId, warehouseName } = composition
  if (pick.skuId > 0 && pick.skuId === whole?.skuId) return false
  const known = parts.find((part) => isSame(part, pick))
  if (known) known.quantity = tidyQty(known.quantity + pick.quantity)
  else parts.push({ warehouseId, warehouseName, ...pick, id: 0, remark: '' })
  return true
}

export function addPick(picks: Pick[], pick: Pick) {
  const known = picks.find((one) => isSame(one, pick))
  if (known) known.quantity += pick.quantity
  else picks.push(pick)
}

/**
 * The picker's stepper names the new count of what holds the SKU first. What would go below nothing there is taken
 * from what holds it next, so that the card shows what was stepped to.
 */
export function stepHeld(held: readonly Pick[], skuId: number, quantity: number) {
  const [first, ...others] = held.filter((pick) => pick.skuId === skuId)
  if (first) first.quantity = Math.max(0, quantity)
  let missing = Math.min(0, quantity)
  for (const pick of others) {
    const left = pick.quantity + missing
    pick.quantity = Math.max(0, left)
    missing = Math.min(0, left)
  }
}

export interface Costs {
  parts: number
  fee: number
  total: number
  each: number
}

export function costOf({ parts, quantity }: Composition, fee: number): Costs {
  const sum = roundToCents(parts.reduce((cost, part) => cost + part.unitCost * part.quantity, 0))
  const total = roundToCents(sum + fee)
  return { parts: sum, fee, total, each: roundToCents(total / quantity) }
}
