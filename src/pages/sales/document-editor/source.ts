import type { DocDiscount, DocLine, DocParty } from '@/api/records'
import { showToast } from '@/platform/feedback'
import { dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { lineFromItem, type DocumentLine } from './document-line'
import { isOn, type Editor } from './editor-state'
import { loadSkuPool } from './lines'
import { refreshCustomerLevel } from './party'
import { fixLineWarehouses, selectStore } from './stores'
import { refreshTotals } from './totals'
import { holdTakenStock } from './warehouse-stock'

// What the loads of all editors share: each editor says in its own file which of it a source document brings.

/**
 * Reads the document that the editor was opened for. Until it has come nothing can be saved, or a second document
 * would be made, or the stored one replaced by an empty one.
 */
export async function loadNamed(editor: Editor, noun: string, load: () => Promise<boolean>) {
  editor.source = 'loading'
  try {
    editor.source = (await load()) ? 'ready' : 'failed'
  } catch (error) {
    console.warn(`[${editor.kind.tag} load]`, error)
    editor.source = 'failed'
  }
  if (editor.source === 'failed') showToast(`${noun}数据加载失败`)
}

/** In sales `customerType` 1 is a supplier, in purchasing a customer. */
export function takeParty(editor: Editor, doc: Partial<DocParty>) {
  const isOther = doc.customerType === 1 || (!doc.customerId && !!doc.supplierId)
  const isSupplier = editor.kind.side === 'sale' ? isOther : !(doc.customerType === 1)
  Object.assign(editor, {
    partyKind: isSupplier ? 'supplier' : 'customer',
    partyId: (isSupplier ? doc.supplierId : doc.customerId) ?? 0,
    partyName: doc.customerName ?? '',
    partyLevelId: 0,
    isWalkIn: false,
  })
  void refreshCustomerLevel(editor)
}

/** `part`: how much of a source's goods is taken; its money discount goes along in the same part. */
export function takeDiscount(editor: Editor, doc: Partial<DocDiscount>, part = 1) {
  editor.discountType = doc.discountType === 1 ? 1 : 0
  editor.orderDiscount = doc.discount ?? 100
  editor.discountMoney = Math.round((doc.discountMoney ?? 0) * part * 100) / 100
}

export function takeDate(editor: Editor, date: number | string | undefined) {
  const day = typeof date === 'number' ? formatDateFromSeconds(date, '') : (date ?? '').slice(0, 10)
  if (dayStartSeconds(day)) Object.assign(editor, { bizDate: day, dateChosen: true })
}

export function takeSalesman(editor: Editor, id: number | undefined, name: string | undefined) {
  if (id) Object.assign(editor, { salesmanId: id, salesmanName: name ?? '' })
}

/** Rows of type 2 are parts of a package. */
export const toLines = (editor: Editor, items: readonly DocLine[] | undefined): DocumentLine[] =>
  (items ?? [])
    .filter(({ rowType }) => rowType !== 2)
    .map((item) => lineFromItem(item, isOn(editor.settings.enableUnitDiscount)))

/** The lines, and the store that they belong to. */
export async function takeLines(editor: Editor, lines: DocumentLine[], storeId: number | undefined) {
  editor.lines = lines
  if (editor.editId) holdTakenStock(editor, lines)
  editor.linesToMove = 'lost'
  const isKnown = editor.stores.some(({ id }) => id === storeId)
  if (storeId && isKnown) void selectStore(editor, storeId, false)
  else fixLineWarehouses(editor)
  refreshTotals(editor)
  await loadSkuPool(editor)
}

export const splitPaths = (text: string | undefined): string[] =>
  (text ?? '')
    .split(',')
    .map((path) => path.trim())
    .filter(Boolean)
