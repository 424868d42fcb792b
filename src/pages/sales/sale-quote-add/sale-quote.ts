import { readDocument } from '@/api/documents'
import type { SaleQuoteBody } from '@/api/records'
import { fetchSaleQuoteView } from '@/api/sales'
import { saleQuoteSave } from '@/api/saves/trade-documents'
import { readForEdit } from '@/utils/saves/saves'
import { editorKinds } from '../document-editor/editor-kinds'
import type { Editor, EditorSetup } from '../document-editor/editor-state'
import { findOfferProblem } from '../document-editor/offers'
import { buildOffer, takeWholeOffer } from '../document-editor/sale-offers'
import { readSource, takeLines } from '../document-editor/source'

async function loadQuote(editor: Editor): Promise<boolean> {
  const { loadFailed, nothingToEdit } = editor.kind.texts
  const view = readForEdit(saleQuoteSave, (id) => fetchSaleQuoteView(id, { fresh: true }))
  const saved = await readSource(loadFailed, async () => readDocument(await view(editor.opened.id)))
  if (!saved) return false
  const lines = takeWholeOffer(editor, saved)
  editor.freightValue = saved.freight ?? 0
  takeLines(editor, lines, nothingToEdit)
  return true
}

export const buildSaleQuote = (editor: Editor): SaleQuoteBody => ({
  ...buildOffer(editor),
  freight: editor.freightValue,
})

export const saleQuoteEditor: EditorSetup<SaleQuoteBody> = {
  ...editorKinds.saleQuote,
  loadSource: loadQuote,
  saveKind: saleQuoteSave,
  findLineProblem: findOfferProblem('报价'),
  buildData: buildSaleQuote,
}
