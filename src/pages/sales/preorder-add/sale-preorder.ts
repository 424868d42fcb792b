/*
 * Fills the editor for a sale preorder and builds the body that is saved from it. A quote brings
 * its terms and lines and may be noted as the origin; anything else is read as a saved preorder
 * along with its deposit and account. Both loaders answer false when the read gives nothing and
 * true otherwise, even if no line could be taken over.
 */
import { readDocument, sourceTypes } from '@/api/documents'
import type { SalePreorder, SalePreorderBody } from '@/api/records'
import { fetchSalePreorderView, fetchSaleQuoteView } from '@/api/sales'
import { salePreorderSave } from '@/api/saves/trade-documents'
import { isOwnRow } from '@/pages/documents/editor/document-line'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import type { Editor, EditorSetup } from '@/pages/documents/editor/editor-state'
import { findOfferProblem, findPreorderProblem, takePreorder } from '@/pages/documents/editor/offers'
import { buildOffer, takeOffer, takeWholeOffer } from '@/pages/documents/editor/sale-offers'
import { readOwn, readSource, takeAccount, takeLines, toSavedLine } from '@/pages/documents/editor/source'

const FRESH = { fresh: true }

const loadSource: EditorSetup['loadSource'] = (editor) =>
  editor.opened.by === 'quoteId' ? loadQuote(editor) : loadPreorder(editor)

async function loadPreorder(editor: Editor): Promise<boolean> {
  const saved = await readOwn<SalePreorder>(editor)
  if (!saved) return false
  // The defaults stand in for absent fields: a preorder without a deposit goes in with 0 paid on
  // account 0.
  const { depositPaid = 0, receiveAccountId = 0 } = saved
  const lines = takeWholeOffer(editor, saved)
  takePreorder(editor, saved)
  takeAccount(editor, receiveAccountId, depositPaid)
  takeLines(editor, lines, editor.kind.texts.nothingToEdit)
  return true
}

async function loadQuote(editor: Editor): Promise<boolean> {
  const { opened } = editor
  const quote = await readSource('报价单数据加载失败', async () =>
    readDocument(await fetchSaleQuoteView(opened.id, FRESH)),
  )
  if (!quote) return false
  takeOffer(editor, quote)
  const isVoid = quote.status === 0
  const items = isVoid ? [] : (quote.items ?? []).filter(isOwnRow)
  const lines = items.map((item) => toSavedLine(editor, item))
  // The origin is written only if takeLines answers true. A void quote (status 0) is handed over
  // with no lines and a message of its own; when the lines are not taken, the editor also stops
  // pointing at the quote.
  if (takeLines(editor, lines, isVoid ? '该报价单已作废' : '该报价单没有可转预订的商品')) {
    const { billNo: sourceNo = '' } = quote
    Object.assign(editor, { sourceType: sourceTypes.quote, sourceId: opened.id, sourceNo })
  } else {
    // It goes on as any new one.
    editor.opened = { by: '', id: 0, itemIds: [] }
  }
  return true
}

export const buildSalePreorder = (editor: Editor): SalePreorderBody => ({
  ...buildOffer(editor),
  depositPaid: editor.paidDisplay,
  receiveAccountId: editor.receiveAccountId,
})

export const salePreorderEditor: EditorSetup<SalePreorderBody> = {
  ...editorKinds.salePreorder,
  loadSource,
  fetchOwn: fetchSalePreorderView,
  saveKind: salePreorderSave,
  findLineProblem: findOfferProblem('预订'),
  // The items come from a newly built body, so the check sees what would be sent rather than the
  // editor's own lines.
  findProblem: (editor) => findPreorderProblem(editor, buildSalePreorder(editor).items),
  buildData: buildSalePreorder,
}
