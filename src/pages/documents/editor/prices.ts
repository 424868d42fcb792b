import type { PricedUnit, PriceLevel, SkuRow, TierPrices } from '@/api/records'
import { roundToCents } from '@/utils/numbers'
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

/** Goods go by the piece: a part of a box, kept with three decimals, stands for so many whole ones. */
export function roundToPieces(
  editor: Editor,
  { skuId, unitId }: Pick<DocumentLine, 'skuId' | 'unitId'>,
  quantity: number,
): number {
  const { rate = 1 } = findPoolSkuUnit(editor, skuId, unitId) ?? {}
  const [{ rate: least = 1 } = {}] = sortUnitsByRate(findPoolSku(editor, skuId)?.units ?? [])
  const pieces = rate / least
  return pieces > 1 ? Math.round(quantity * pieces) / pieces : quantity
}

type Counted = Pick<DocumentLine, 'skuId' | 'unitId' | 'unitName'>

/** Parts of a box don't add up exactly: some are kept with three decimals. */
const NOISE = 0.0005
const isWhole = (quantity: number, noise = NOISE) => Math.abs(quantity - Math.round(quantity)) <= noise

/** So much, in the largest unit in which it is a whole number. `part` is what that is of the goods' own unit. */
export function countWhole(editor: Editor, goods: Counted, quantity: number) {
  const { skuId } = goods
  const own = { unitId: goods.unitId, unitName: goods.unitName, part: 1 }
  if (isWhole(quantity)) return { ...own, quantity: Math.round(quantity) }
  const { rate: ownRate = 1 } = findPoolSkuUnit(editor, skuId, own.unitId) ?? {}
  const smaller = sortUnitsByRate(findPoolSku(editor, skuId)?.units ?? [])
    .map(({ unitId = 0, unitName = '', rate = 1 }) => ({ unitId, unitName, part: rate / ownRate }))
    .filter(({ part }) => part < 1)
  const even = smaller.findLast(({ part }) => isWhole(quantity / part, NOISE / part))
  if (even) return { ...even, quantity: Math.round(quantity / even.part) }
  // Some was weighed. Whole ones go first, at last what is less than one of the smallest unit.
  const [least = own] = smaller
  const whole = Math.floor(quantity)
  if (whole || least === own) return { ...own, quantity: whole || Number(quantity.toFixed(3)) }
  return { ...least, quantity: Math.floor(quantity / least.part) }
}

/** What is left of goods that went in parts: whole boxes, and what is less than one by the piece. */
export function countLeft(editor: Editor, goods: Counted & { price: number }, left: number) {
  const { unitId, unitName, price } = goods
  const whole = Math.floor(left + NOISE)
  if (whole > 0) return { unitId, unitName, price, quantity: whole, part: 1 }
  const pieces = countWhole(editor, goods, left)
  // Code and barcode were those of the box.
  return { ...pieces, price: roundToCents(price * pieces.part), goodsCode: '', goodsBarcode: '' }
}

/** Whether a typed price is another than the usual one. */
export const isOwnPrice = (editor: Editor, unit: PricedUnit | undefined, price: number): boolean =>
  Math.abs(price - getReferencePrice(editor, unit)) > 0.001
