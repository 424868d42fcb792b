import { fetchCustomerList, fetchCustomerView } from '@/api/customers'
import { type PickedParty } from '@/store/picked-party'
import { openPage } from '@/utils/navigation'
import { findMainUnit } from '@/utils/units'
import { movesStock } from './editor-kinds'
import type { Editor } from './editor-state'
import { getLevelPrice } from './prices'
import { computeOrderTotals, refreshTotals } from './totals'
import { tierPriceAt } from '@/utils/price-levels'
import { getEffectiveLevelId } from './prices'

export function openPartySelect({ kind, partyKind, partyId }: Editor) {
  return openPage('pages/common/party-select', {
    kind: kind.side === 'sale' ? 'customer' : 'supplier',
    sys: movesStock(kind) ? 1 : 0,
    cur: `${partyKind === 'supplier' ? 's' : 'c'}${partyId}`,
  })
}

export type Party = Pick<PickedParty, 'kind' | 'id' | 'name' | 'source' | 'priceLevelId' | 'discount'>

/** Another party brings his prices and his discount. Prices that somebody has typed stay. */
export function applyParty(editor: Editor, party: Party) {
  const isSupplier = party.kind === 1
  const isCustomerOfSale = !isSupplier && editor.kind.side === 'sale'
  Object.assign(editor, {
    partyKind: isSupplier ? 'supplier' : 'customer',
    partyId: party.id,
    partyName: party.name,
    isWalkIn: party.source === 1,
    partyLevelId: isSupplier ? 0 : party.priceLevelId,
  })
  if (isCustomerOfSale) {
    editor.discountType = 0
    editor.orderDiscount = party.discount > 0 && party.discount <= 100 ? party.discount : 100
    editor.orderShare = null
  }
  if (editor.kind.side === 'sale') repriceLines(editor)
  refreshTotals(editor)
}

function repriceLines(editor: Editor) {
  for (const line of editor.lines) {
    if (line.priceEdited) continue
    const sku = editor.skuPool.get(line.skuId)
    const unit = sku?.units?.find(({ unitId }) => unitId === line.unitId) ?? findMainUnit(sku)
    const price =
      line.packageId > 0
        ? tierPriceAt({ tierPrices: line.tierPrices }, getEffectiveLevelId(editor))
        : getLevelPrice(editor, unit)
    if (price > 0) line.price = price
  }
}

const WALK_IN = { customer: '零散客户', supplier: '零散供应商' }

/** Who buys without a name, until somebody is chosen. A late reply never takes a party's place. */
export async function presetWalkInParty(editor: Editor) {
  const { partyId, partyKind, kind } = editor
  if (partyId || kind.side !== 'sale') return
  try {
    const name = WALK_IN[partyKind]
    const query = { status: 1, includeSystem: 1, name, page: 1, pageSize: 8 }
    const row = (await fetchCustomerList(query))?.list?.find((one) => one.name === name && one.source === 1)
    if (!row || editor.partyId) return
    const { id, priceLevelId = 0, discount = 0 } = row
    applyParty(editor, { kind: 0, id, name, source: 1, priceLevelId, discount })
  } catch (error) {
    console.warn(`[${kind.tag} walkIn]`, error)
  }
}

export async function presetCustomer(editor: Editor, id: number, source: number) {
  try {
    const view = await fetchCustomerView(id)
    if (!view) return
    const { name = '', priceLevelId = 0, discount = 0 } = view
    applyParty(editor, { kind: 0, id, name, source, priceLevelId, discount })
  } catch (error) {
    console.warn(`[${editor.kind.tag} preset customer]`, error)
  }
}

/** A loaded document names its customer only. Its prices were agreed and stay. */
export async function refreshCustomerLevel(editor: Editor) {
  const { partyId, partyKind } = editor
  if (partyKind !== 'customer' || partyId <= 0) return
  try {
    const view = await fetchCustomerView(partyId)
    if (!view || editor.partyId !== partyId) return
    editor.partyLevelId = view.priceLevelId ?? 0
    editor.isWalkIn = (view as { source?: number }).source === 1
    computeOrderTotals(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} level refresh]`, error)
  }
}
