/*
 * Reads a saved sale quote into the editor and builds the body to save from it. Terms and lines go
 * through the helpers shared by offers; freight is handled here in both directions.
 */
import type { SaleQuote, SaleQuoteBody } from '@/api/records'
import { fetchSaleQuoteView } from '@/api/sales'
import { saleQuoteSave } from '@/api/saves/trade-documents'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import type { Editor, EditorSetup } from '@/pages/documents/editor/editor-state'
import { findOfferProblem } from '@/pages/documents/editor/offers'
import { buildOffer, takeWholeOffer } from '@/pages/documents/editor/sale-offers'
import { readOwn, takeLines } from '@/pages/documents/editor/source'

async function loadQuote(editor: Editor): Promise<boolean> {
  const saved = await readOwn<SaleQuote>(editor)
  if (!saved) return false
  const lines = takeWholeOffer(editor, saved)
  // A quote saved without freight counts as 0, which also replaces whatever the editor held
  // before.
  editor.freightValue = saved.freight ?? 0
  takeLines(editor, lines, editor.kind.texts.nothingToEdit)
  return true
}

/**
 * Freight follows the spread, so the editor's value is the one that is sent.
 */
export const buildSaleQuote = (editor: Editor): SaleQuoteBody => ({
  ...buildOffer(editor),
  freight: editor.freightValue,
})

export const saleQuoteEditor: EditorSetup<SaleQuoteBody> = {
  ...editorKinds.saleQuote,
  loadSource: loadQuote,
  fetchOwn: fetchSaleQuoteView,
  saveKind: saleQuoteSave,
  findLineProblem: findOfferProblem('报价'),
  buildData: buildSaleQuote,
}
