import type { PriceLevel, PricedUnit, TierPrices } from '@/api/records'
import { findRetailLevel, tierPriceAt } from '@/utils/price-levels'
import type { Editor } from './editor-state'

type Levels = Pick<Editor, 'partyLevelId' | 'retailLevelId'>

/** From any reply that holds them. */
export function setPriceLevels(editor: Editor, levels: PriceLevel[]) {
  if (!levels.length) return
  editor.priceLevels = levels
  editor.retailLevelId = findRetailLevel(levels)
}

export const getEffectiveLevelId = ({ partyLevelId, retailLevelId }: Levels): number =>
  partyLevelId > 0 ? partyLevelId : retailLevelId

/** The party's price of a unit, else the retail price. */
export const getLevelPrice = (levels: Levels, unit: PricedUnit | undefined): number =>
  tierPriceAt(unit, getEffectiveLevelId(levels)) || tierPriceAt(unit, levels.retailLevelId)

/** What a unit costs on this document unless somebody says otherwise. */
export const getReferencePrice = (editor: Editor, unit: PricedUnit | undefined): number =>
  editor.kind.side === 'purchase' ? (unit?.purchasePrice ?? 0) : getLevelPrice(editor, unit)

export const getPackagePrice = (
  editor: Editor,
  item: { tierPrices?: TierPrices; retailPrice?: number; wholesalePrice?: number },
): number => tierPriceAt(item, getEffectiveLevelId(editor)) || item.retailPrice || item.wholesalePrice || 0
