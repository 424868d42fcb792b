import { readDocument, sourceTypes } from '@/api/documents'
import type { DocDiscount, DocLine, DocParty, OrderReturn, SaleOrder } from '@/api/records'
import { describeDocument } from '@/api/saves/recognise'
import { splitPictures } from '@/components/attachment-strip/pictures'
import { tellVoid } from '@/components/form-frame/tell-void'
import { showToast } from '@/platform/feedback'
import { dayStartSeconds } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'
import { readForEdit } from '@/utils/saves/saves'
import { lineFromItem, type DocumentLine } from './document-line'
import { movesStock } from './editor-kinds'
import { isEditing, type Editor, type Opened } from './editor-state'
import { loadSkuPool } from './lines'
import { refreshCustomerLevel, WALK_IN } from './party'
import { needSettings } from './settings'
import { selectStore, withOwnStore } from './stores'
import { refreshTotals } from './totals'

// What editors take over from the documents that they are opened for.

/** Nothing can be saved before it is there: else it would be overwritten by an empty one. */
export async function loadSourceDocument(editor: Editor) {
  if (!['waiting', 'failed'].includes(editor.sourceState)) return
  editor.sourceState = 'loading'
  try {
    // Whether lines have discounts decides what their saved prices mean.
    const isRead = (await needSettings(editor)) && (await editor.kind.loadSource(editor))
    editor.sourceState = isRead ? 'ready' : 'failed'
  } catch (error) {
    console.warn(`[${editor.kind.tag} source load]`, error)
    editor.sourceState = 'failed'
  }
}

const nouns: Partial<Record<Opened['by'], string>> = {
  preorderId: '预订单',
  quoteId: '报价单',
  orderId: '原单',
  fromSaleId: '销售单',
}

/** Of the editor's own documents, or of what one is to be made from. */
export const loadFailedText = ({ kind, opened }: Editor): string =>
  nouns[opened.by] ? `${nouns[opened.by]}数据加载失败` : kind.texts.loadFailed

/** Without one there is nothing to go on with, which `failed` says. */
export async function readSource<T>(failed: string, ask: () => Promise<T | null>): Promise<T | null> {
  try {
    const found = await ask()
    if (!found) showToast(failed)
    return found
  } catch (error) {
    showToast(failed)
    throw error
  }
}

const FRESH = { fresh: true }

/** Its serials have moved with it, unless it is void: they can't go the same way twice. */
const withoutMoved = (saved: Partial<SaleOrder>) =>
  saved.isVoid === 1 ? saved : { ...saved, items: saved.items?.map((item) => ({ ...item, snList: [] })) }

/** The saved document that the editor was opened for, to be changed or copied. */
export async function readOwn<T extends object>(editor: Editor): Promise<T | null> {
  const { kind, opened } = editor
  const view = readForEdit(kind.saveKind, (id) => kind.fetchOwn(id, FRESH))
  const saved = await readSource(kind.texts.loadFailed, async () => readDocument(await view(opened.id)))
  if (!saved) return null
  if (!isEditing(editor)) return (movesStock(kind) ? withoutMoved(saved) : saved) as T
  editor.readAs = describeDocument(saved)
  const { isVoid, status } = saved as { isVoid?: number; status?: number }
  tellVoid({ isVoid: status === 0 ? 1 : isVoid })
  return saved as T
}

/**
 * An edit replaces all of the document: what happened to it at another counter meanwhile, such as money that came in,
 * would be undone.
 */
export async function checkUnchanged({ kind, opened, readAs }: Editor): Promise<boolean> {
  if (!readAs) return true
  try {
    // Quiet, it goes like a save before what else is still being read.
    const saved = readDocument(await kind.fetchOwn(opened.id, { fresh: true, quiet: true }))
    if (saved && describeDocument(saved) === readAs) return true
    showToast('该单据已有变动，请返回后重新打开', { duration: 3000 })
  } catch (error) {
    console.warn(`[${kind.tag} unchanged]`, error)
    showToast('网络异常，没有保存，请重试')
  }
  return false
}

/**
 * `customerType` 1 is the other kind of party: a supplier in sales, a customer in purchasing. `isPaid`: nothing is open
 * on the order of which goods come back.
 */
export function takeParty(editor: Editor, party: DocParty & { supplierName?: string }, isPaid = false) {
  const { customerType, customerId, supplierId, customerName, supplierName } = party
  const isPurchase = editor.kind.side === 'purchase'
  const isSupplier = (customerType === 1) !== isPurchase
  const isNameless = !isPurchase && !isSupplier && customerName === WALK_IN
  Object.assign(editor, {
    partyKind: isSupplier ? 1 : 0,
    customerId: isSupplier ? 0 : customerId,
    supplierId: isSupplier ? supplierId : 0,
    partyName: supplierName || customerName,
    partyLevelId: 0,
    // He pays at once, though his record may not come.
    isWalkInParty: isNameless && editor.sourceType !== sourceTypes.order,
    // Whoever has a name of his own isn't waited for.
    isPaidBack: isNameless && isPaid ? null : false,
  })
  if (!isPurchase) void refreshCustomerLevel(editor)
}

/** `part` of the goods brings the same part of what is taken off in money. */
export function takeDiscount(editor: Editor, source: Partial<DocDiscount>, part = 1) {
  const { discountType, discount = 100, discountMoney = 0 } = source
  editor.discountType = discountType === 1 ? 1 : 0
  editor.orderDiscountValue = discount
  editor.discountMoneyValue = roundToCents(discountMoney * part)
}

type Returned = Pick<OrderReturn, 'isVoid'> & Partial<Pick<SaleOrder, 'freight' | 'wipeAmount'>>

/**
 * What was added to an order or let off it once goes back once, with the first return. When that one was voided beside
 * others, the next brings it, unless it went with one of them. Who took it out by hand isn't offered it again.
 */
export function takeBackOnce(
  { freight = 0, wipeAmount = 0 }: Partial<SaleOrder>,
  returns: readonly Returned[],
): Pick<Editor, 'freightValue' | 'wipeAmountValue'> {
  const live = returns.filter(({ isVoid }) => !isVoid)
  const isDue = (hadIt: (one: Returned) => boolean) =>
    !live.length || (returns.some(hadIt) && !live.some(hadIt))
  return {
    freightValue: freight && isDue((one) => (one.freight ?? 0) < 0) ? -freight : 0,
    wipeAmountValue: isDue((one) => (one.wipeAmount ?? 0) > 0) ? wipeAmount : 0,
  }
}

/** Sales call him otherwise on preorders and quotes. */
export function takeSeller(
  editor: Editor,
  source: { saleUserId?: number; saleUserName?: string; salesmanId?: number; salesmanName?: string },
) {
  const { saleUserId, saleUserName, salesmanId = saleUserId, salesmanName = saleUserName } = source
  if (!salesmanId) return
  editor.salesmanId = salesmanId
  editor.salesmanName = salesmanName ?? ''
}

/** Orders have a time, the others a day. */
export function takeDate(editor: Editor, date: number | string | undefined) {
  const seconds = typeof date === 'number' ? date : dayStartSeconds((date ?? '').slice(0, 10))
  if (seconds <= 0) return
  editor.bizDate = seconds
  editor.dateChosenByHand = true
}

/** A store or warehouse that is closed by now leaves its place to the user's own, but an edit moves no booked goods. */
export function takeStore(editor: Editor, storeId = 0, name = '') {
  if (isEditing(editor) && storeId) {
    editor.ownStore = { id: storeId, name }
    editor.stores = withOwnStore(editor, editor.stores)
  } else if (editor.stores.some(({ id }) => id === storeId)) {
    editor.pendingWarehouseFix = true
  } else return
  selectStore(editor, storeId, false)
}

/** Purchases keep the price alone: what was off it shows no more. */
export const toLine = ({ kind, settings }: Editor, item: Partial<DocLine>, quantity: number): DocumentLine =>
  lineFromItem(item, quantity, kind.side === 'sale' && settings.enableUnitDiscount)

/** Whole numbers are typed here, but goods may have been weighed elsewhere: 2.5 stays 2.5. */
export const toSavedLine = (editor: Editor, item: Partial<DocLine>): DocumentLine =>
  toLine(editor, item, item.quantity || 1)

/** What orders and returns have in common, whatever they call the money that went with them. */
export function takeBooked(
  editor: Editor,
  saved: Partial<BookedDocument>,
  { date, paid = 0, accountId = 0, accountName = '' }: BookedMoney,
) {
  const isEdited = isEditing(editor)
  takeDate(editor, date)
  takeDiscount(editor, saved)
  takeStore(editor, saved.storeId, saved.storeName)
  takeAccount(editor, accountId, paid, accountName)
  Object.assign(editor, {
    salesmanId: saved.salesmanId ?? 0,
    salesmanName: saved.salesmanName ?? '',
    remark: saved.remark ?? '',
    attachments: splitPictures(saved.attachments),
    freightValue: saved.freight ?? 0,
    wipeAmountValue: saved.wipeAmount ?? 0,
    paidValue: paid,
    // What is owed on a document stays owed when it is edited.
    paidTyped: isEdited || paid > 0,
    // Nothing was let off on a copy.
    collectionDiscount: isEdited ? (saved.collectionDiscount ?? 0) : 0,
    overpaid: isEdited ? Math.min(paid, Math.max(0, -(saved.debtAmount ?? 0))) : 0,
    bookedPaid: isEdited ? paid : 0,
  })
}

interface BookedMoney {
  date?: number
  paid?: number
  accountId?: number
  accountName?: string
}

type BookedDocument = Pick<
  SaleOrder,
  | 'storeId'
  | 'storeName'
  | 'salesmanId'
  | 'salesmanName'
  | 'remark'
  | 'attachments'
  | 'freight'
  | 'wipeAmount'
  | 'debtAmount'
  | 'collectionDiscount'
> &
  DocDiscount

/** Money that is booked stays where it is, even in no account. */
export function takeAccount(editor: Editor, accountId = 0, paid = 0, name = '') {
  editor.receiveAccountId = accountId
  editor.ownAccountName = name
  editor.accountChosen = accountId > 0 || (isEditing(editor) && paid > 0)
}

/** False when there were none, which `nothing` says. */
export function takeLines(editor: Editor, lines: DocumentLine[], nothing: string): boolean {
  if (!lines.length) showToast(nothing)
  editor.lines = lines
  refreshTotals(editor)
  if (lines.length) void loadSkuPool(editor)
  return lines.length > 0
}

/** Nobody sells the shop its own packages, or takes them back. */
export function tellPackagesSkipped({ kind }: Editor, count: number) {
  if (count) showToast(`套餐不能${kind.role === 'return' ? '退货' : '进货'}，已略过 ${count} 条`)
}
