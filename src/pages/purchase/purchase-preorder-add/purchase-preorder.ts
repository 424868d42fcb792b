import { fetchPurchasePreorderView } from '@/api/purchase'
import type { PurchasePreorder, PurchasePreorderBody } from '@/api/records'
import { purchasePreorderSave } from '@/api/saves/trade-documents'
import { joinBatchRows, type DocumentLine } from '@/pages/documents/editor/document-line'
import { editorKinds } from '@/pages/documents/editor/editor-kinds'
import { isEditing, type Editor, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { findOfferProblem, findPreorderProblem, takePreorder } from '@/pages/documents/editor/offers'
import { buildPurchaseRows } from '@/pages/documents/editor/purchase'
import { takeOffer } from '@/pages/documents/editor/sale-offers'
import { readOwn, takeAccount, takeLines, toSavedLine } from '@/pages/documents/editor/source'
import { normalizeOrderDiscount } from '@/pages/documents/editor/totals'
import { formatDateFromSeconds } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'

async function loadPreorder(editor: Editor): Promise<boolean> {
  const saved = await readOwn<PurchasePreorder>(editor)
  if (!saved) return false
  takeOffer(editor, saved)
  takePreorder(editor, saved)
  takeAccount(editor, saved.receiveAccountId, saved.depositPaid)
  editor.expectedDate = saved.expectedDate ?? 0
  const lines = (saved.items ?? []).map((item) => toSavedLine(editor, item))
  takeLines(editor, joinBatchRows(lines), editor.kind.texts.nothingToEdit)
  return true
}

const buildItems = (editor: Editor, line: DocumentLine): PurchasePreorderBody['items'] =>
  buildPurchaseRows(editor, line).map(
    ({ batchNo = '', productionDate = 0, expiryDate = 0, snList = [], ...row }) => ({
      ...row,
      discount: 100,
      discountPrice: row.price,
      amount: roundToCents(row.price * row.quantity),
      ...{ batchNo, productionDate, expiryDate, snList },
    }),
  )

export function buildPurchasePreorder(editor: Editor): PurchasePreorderBody {
  const { partyKind, partyName, discountType, customerId, supplierId } = editor
  const isCustomer = partyKind === 0
  return {
    billDate: formatDateFromSeconds(editor.bizDate, ''),
    expectedDate: formatDateFromSeconds(editor.expectedDate, ''),
    // 1 is a customer: the other kind of party here.
    customerType: isCustomer ? 1 : 0,
    customerId,
    customerName: isCustomer ? partyName : '',
    supplierId,
    supplierName: isCustomer ? '' : partyName,
    salesmanId: editor.salesmanId,
    salesmanName: editor.salesmanName,
    storeId: editor.storeId,
    discount: discountType === 1 ? 100 : normalizeOrderDiscount(editor.orderDiscountValue),
    discountType,
    discountMoney: editor.discountMoneyValue,
    discountAmount: editor.discountedTotal,
    depositPaid: editor.paidDisplay,
    receiveAccountId: editor.receiveAccountId,
    remark: editor.remark,
    items: editor.lines.flatMap((line) => buildItems(editor, line)),
    ...(isEditing(editor) ? { id: editor.opened.id } : {}),
  }
}

export const purchasePreorderEditor: EditorSetup<PurchasePreorderBody> = {
  ...editorKinds.purchasePreorder,
  loadSource: loadPreorder,
  fetchOwn: fetchPurchasePreorderView,
  saveKind: purchasePreorderSave,
  findLineProblem: findOfferProblem('预订'),
  findProblem: (editor) => findPreorderProblem(editor, buildPurchasePreorder(editor).items),
  buildData: buildPurchasePreorder,
}
