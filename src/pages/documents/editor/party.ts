import { fetchCustomerList, fetchCustomerView } from '@/api/customers'
import { sourceTypes } from '@/api/documents'
import { fetchSupplierList } from '@/api/suppliers'
import { showToast } from '@/platform/feedback'
import type { PickedParty } from '@/store/picked-party'
import { openPage } from '@/utils/navigation'
import { findMainUnit } from '@/utils/units'
import type { DocumentLine } from './document-line'
import { movesStock } from './editor-kinds'
import { allLines, hasParty, partyKey, type Editor, type EditorDraft } from './editor-state'
import { loadSkuPool } from './lines'
import { findPoolSku, findPoolSkuUnit, getLevelPrice, getReferencePrice } from './prices'
import { computeOrderTotals, isRefundComing, refreshTotals } from './totals'

export type PartyChoice = Pick<PickedParty, 'kind' | 'id' | 'name' | 'source' | 'priceLevelId' | 'discount'>

const SUPPLIER = 1
/** Customers of the shop's own may be called so, too. */
export const WALK_IN = '零散客户'

export function openPartySelect(editor: Editor) {
  const { kind } = editor
  return openPage('pages/common/party-select', {
    kind: kind.side === 'purchase' ? 'supplier' : 'customer',
    // Nobody orders ahead without a name.
    sys: kind.role === 'preorder' ? 0 : 1,
    cur: partyKey(editor),
  })
}

/** The one thing to do first. */
export const isPartyAwaited = (editor: Editor): boolean =>
  editor.kind.role === 'preorder' && !hasParty(editor)

/** What an offer asks for its goods depends on whom it is made to. */
export function requirePartyFirst(editor: Editor): boolean {
  const { partyFirst } = editor.kind.texts
  if (!partyFirst || hasParty(editor)) return true
  showToast(partyFirst)
  return false
}

/** What a return takes over from its order goes with the goods; what was offered stays offered. */
const keepsDiscount = ({ kind, keptShare, opened }: Editor) =>
  !!keptShare || (!movesStock(kind) && ['id', 'copyId'].includes(opened.by))

/** Where nobody has brought one yet it was typed, or is about to be. */
const hasTypedDiscount = ({ discountType, orderDiscountValue }: Partial<EditorDraft>) =>
  discountType === 1 || orderDiscountValue !== 100

/**
 * Another party brings its prices along, and a customer his discount. Prices that somebody typed stay, and so do those
 * of a purchase. A party that comes by itself, not `isChosen`, leaves a typed discount alone, too.
 */
export function applyParty(editor: Editor, party: PartyChoice, isChosen = true) {
  const { kind, id, name, source, priceLevelId, discount } = party
  editor.latest.party.drop()
  const isSupplier = kind === SUPPLIER
  const isPurchase = editor.kind.side === 'purchase'
  Object.assign(editor, {
    partyKind: isSupplier ? 1 : 0,
    customerId: isSupplier ? 0 : id,
    supplierId: isSupplier ? id : 0,
    partyName: name,
    partyLevelId: isSupplier || isPurchase ? 0 : priceLevelId,
    isWalkInParty: (isPurchase || !isSupplier) && source === 1,
    isPaidBack: false,
  })
  if (isPurchase) return refreshTotals(editor)
  // What is being saved costs what was shown at the tap.
  if (!editor.isSaving) {
    // Typing that is deleted again leads back to his discount, not to the one before him.
    for (const held of isSupplier || keepsDiscount(editor) ? [] : [editor, editor.beforeTyping]) {
      if (!held || (!isChosen && hasTypedDiscount(held))) continue
      held.discountType = 0
      held.orderDiscountValue = discount > 0 && discount <= 100 ? discount : 100
    }
    repriceLines(editor)
    // Scanned goods may not be known yet, or couldn't be read.
    if (editor.lines.some((line) => isPriceUnknown(editor, line))) void learnPrices(editor)
  }
  refreshTotals(editor)
  editor.kind.afterParty?.(editor)
}

const isPriceUnknown = (editor: Editor, { skuId, priceEdited }: DocumentLine) =>
  skuId > 0 && !priceEdited && !findPoolSku(editor, skuId)

async function learnPrices(editor: Editor) {
  await loadSkuPool(editor)
  if (editor.isSaving) return
  repriceLines(editor)
  refreshTotals(editor)
}

function repriceLines(editor: Editor) {
  // Picker and drawer may be open as he comes.
  for (const line of allLines(editor)) repriceLine(editor, line)
  for (const row of editor.drawerRows) {
    if (!row.priceEdited) row.price = getReferencePrice(editor, row.unit) || row.price
  }
}

function repriceLine(editor: Editor, line: DocumentLine) {
  if (line.priceEdited) return
  const { skuId, unitId } = line
  const price = line.isPackage
    ? getLevelPrice(editor, line)
    : getReferencePrice(
        editor,
        findPoolSkuUnit(editor, skuId, unitId) ?? findMainUnit(findPoolSku(editor, skuId)),
      )
  if (price > 0) line.price = price
}

/** Who buys or sells without a name. */
async function fetchWalkIn(isSupplier: boolean): Promise<PartyChoice | undefined> {
  const name = isSupplier ? '零散供应商' : WALK_IN
  const query = { status: 1, includeSystem: 1, name, page: 1, pageSize: 8 }
  const isIt = (party: { name: string; source: number }) => party.name === name && party.source === 1
  if (isSupplier) {
    const supplier = (await fetchSupplierList(query))?.list.find(isIt)
    return supplier && { ...supplier, kind: SUPPLIER, priceLevelId: 0, discount: 0 }
  }
  const customer = (await fetchCustomerList(query))?.list.find(isIt)
  return customer && { ...customer, kind: 0 }
}

/** Until there is a party. What a purchase is made from says who sells, or leaves the choice to the user. */
export async function presetWalkInParty(editor: Editor) {
  const { kind, opened } = editor
  const isPurchase = kind.side === 'purchase'
  const isForNewOnes = isPurchase || kind.role === 'quote'
  if (hasParty(editor) || kind.role === 'preorder' || (isForNewOnes && opened.by)) return
  try {
    const walkIn = await fetchWalkIn(isPurchase)
    if (walkIn && !hasParty(editor)) applyParty(editor, walkIn, false)
  } catch (error) {
    console.warn(`[${editor.kind.tag} walkIn]`, error)
  }
}

/** The customer that the page was opened for, unless another was chosen meanwhile. False when he is still to come. */
export async function loadPresetCustomer(editor: Editor, id: number, source: number): Promise<boolean> {
  if (editor.kind.role === 'preorder' && source === 1) {
    showToast('预订单不能选择系统生成客户')
    return true
  }
  const isLatest = editor.latest.party()
  try {
    const customer = await fetchCustomerView(id)
    if (!customer || !isLatest()) return false
    const { name, priceLevelId = 0, discount = 0 } = customer
    applyParty(editor, { kind: 0, id, name, source, priceLevelId, discount }, false)
    return true
  } catch (error) {
    console.warn(`[${editor.kind.tag} preset customer]`, error)
    return false
  }
}

/** A document names its customer, not his level. Its prices stay as they are. */
export const refreshCustomerLevel = (editor: Editor) => (editor.loads.customer = readCustomer(editor))

async function readCustomer(editor: Editor) {
  const { customerId } = editor
  if (!customerId) return
  const isLatest = editor.latest.party()
  try {
    const customer = await fetchCustomerView(customerId)
    if (!customer || !isLatest()) return
    editor.partyLevelId = customer.priceLevelId ?? 0
    const isWalkIn = customer.source === 1
    // What comes back from an order needn't be refunded at once.
    editor.isWalkInParty = isWalkIn && editor.sourceType !== sourceTypes.order
    if (editor.isPaidBack === null) editor.isPaidBack = isWalkIn
    computeOrderTotals(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} level refresh]`, error)
  }
}

/** A customer's record on which a refund depends: asked for once more where it didn't come. */
export async function awaitRefund(editor: Editor) {
  if (isRefundComing(editor)) await editor.loads.customer
  if (isRefundComing(editor)) await refreshCustomerLevel(editor)
}
