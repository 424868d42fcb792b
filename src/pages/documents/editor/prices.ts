import type { PricedUnit, PriceLevel, SkuRow, TierPrices } from '@/api/records'
import { roundToCents, tidyQty } from '@/utils/numbers'
import { pickRetailLevelId, priceAtLevel, tierPriceAt } from '@/utils/price-levels'
import { sortUnitsByRate } from '@/utils/units'
import type { DocumentLine } from './document-line'
import type { Editor } from './editor-state'

export function setPriceLevels(editor: Editor, levels: readonly PriceLevel[] = []) {
  if (!levels.length) return
  editor.priceLevels = [...levels]
  editor.retailLevelId = pickRetailLevelId(levels)
}

/** The party's, else retail. */
export const getEffectiveLevelId = ({ partyLevelId, retailLevelId }: Editor): number =>
  partyLevelId > 0 ? partyLevelId : retailLevelId

export const getLevelPrice = (editor: Editor, unit: PricedUnit | undefined): number =>
  priceAtLevel(unit, editor.partyLevelId, editor.retailLevelId)

/** What a unit costs on this document until somebody types another price. */
export const getReferencePrice = (editor: Editor, unit: PricedUnit | undefined): number =>
  editor.kind.side === 'purchase' ? (unit?.purchasePrice ?? 0) : getLevelPrice(editor, unit)

/** As the goods picker lists it; lines know the prices of the levels alone. */
export interface PackageChoice {
  pkgId: number
  name: string
  image: string
  unitId: number
  unitName: string
  tierPrices: TierPrices
  retailPrice?: number
  wholesalePrice?: number
  addWarehouseId?: number
}

export function getPackagePrice(editor: Editor, card: Omit<PackageChoice, 'pkgId'>): number {
  const price = tierPriceAt(card, getEffectiveLevelId(editor))
  if (price > 0) return price
  return (card.retailPrice ?? 0) > 0 ? card.retailPrice! : (card.wholesalePrice ?? 0)
}

// --- Units of the goods met so far ---

export const findPoolSku = ({ skuPool }: Editor, skuId: number): SkuRow | undefined => skuPool.get(skuId)

export const findPoolSkuUnit = (editor: Editor, skuId: number, unitId: number): PricedUnit | undefined =>
  findPoolSku(editor, skuId)?.units?.find((unit) => unit.unitId === unitId)

/** How much a line holds, in another unit of its goods. */
export function countIn(
  editor: Editor,
  { skuId, unitId, rate, quantity }: Pick<DocumentLine, 'skuId' | 'unitId' | 'rate' | 'quantity'>,
  wantedId: number,
): number {
  const wanted = unitId === wantedId ? undefined : findPoolSkuUnit(editor, skuId, wantedId)
  return wanted ? Number(((quantity * rate) / (wanted.rate || 1)).toFixed(3)) : quantity
}

/** Parts of a box don't add up exactly: some are kept with three decimals. */
const NOISE = 0.0005

/** Goods go by the piece: a part of a box stands for so many whole ones, unless it was weighed. */
export function roundToPieces(
  editor: Editor,
  { skuId, unitId }: Pick<DocumentLine, 'skuId' | 'unitId'>,
  quantity: number,
): number {
  const { rate = 1 } = findPoolSkuUnit(editor, skuId, unitId) ?? {}
  const [{ rate: least = 1 } = {}] = sortUnitsByRate(findPoolSku(editor, skuId)?.units ?? [])
  const pieces = rate / least
  const whole = Math.round(quantity * pieces) / pieces
  // Two parts may have been added up.
  return pieces > 1 && Math.abs(quantity - whole) < 3 * NOISE ? whole : quantity
}

/** So much of a unit, counted in another that is such a part of it. */
export function countParts(quantity: number, part: number): number {
  const count = Math.round(quantity / part)
  if (Math.abs(quantity - count * part) <= NOISE) return count
  return part < 1 ? Number((quantity / part).toFixed(3)) : tidyQty(quantity)
}

type Counted = Pick<DocumentLine, 'skuId' | 'unitId' | 'unitName'>

/** So much, in the largest unit in which it is a whole number; what was weighed, in the smallest. */
export function countWhole(editor: Editor, { skuId, unitId, unitName }: Counted, quantity: number) {
  const { rate: ownRate = 1 } = findPoolSkuUnit(editor, skuId, unitId) ?? {}
  const units = sortUnitsByRate(findPoolSku(editor, skuId)?.units ?? [])
  const smaller = units.filter(({ rate = 1 }) => rate < ownRate)
  const counts = [...smaller, { unitId, unitName, rate: ownRate }].map((unit) => {
    /** What it is of the goods' own unit. */
    const part = (unit.rate ?? 1) / ownRate
    const { unitId: id = 0, unitName: name = '' } = unit
    return { unitId: id, unitName: name, quantity: countParts(quantity, part), part }
  })
  return counts.findLast((count) => Number.isInteger(count.quantity)) ?? counts[0]!
}

/**
 * What is left of goods that went in parts: whole boxes, and what is less than one by the piece. Of what was weighed
 * nothing stays behind: while none has gone, 2.5 boxes are 2.5 boxes.
 */
export function countLeft(
  editor: Editor,
  goods: Counted & { price: number; quantity: number },
  left: number,
) {
  const { unitId, unitName, price } = goods
  const pieces = countWhole(editor, goods, left)
  if (pieces.part === 1) return { ...pieces, price }
  const boxes = left === goods.quantity ? left : Math.floor(left)
  if (boxes > 0) return { unitId, unitName, price, quantity: boxes, part: 1 }
  // Code and barcode were those of the box.
  return { ...pieces, price: roundToCents(price * pieces.part), goodsCode: '', goodsBarcode: '' }
}

/** Whether a typed price is another than the usual one. */
export const isOwnPrice = (editor: Editor, unit: PricedUnit | undefined, price: number): boolean =>
  Math.abs(price - getReferencePrice(editor, unit)) > 0.001
