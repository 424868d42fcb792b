/*
 * Moves preorders and quotes into the editor and back out as request data. On the way in, the head
 * fields are set on the editor, while the lines of a whole offer are returned for the caller to
 * place. On the way out, buildOffer writes the head and extends each shared line body with an
 * amount.
 */
import type { BillLineBody, PurchasePreorder, SalePreorder, SaleQuote } from '@/api/records'
import { splitPictures } from '@/components/attachment-strip/pictures'
import { formatDateFromSeconds } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'
import { isOwnRow, type DocumentLine } from './document-line'
import { isEditing, type Editor } from './editor-state'
import { buildLineBody } from './sale-body'
import { takeDate, takeDiscount, takeParty, takeSeller, takeStore, toSavedLine } from './source'
import { normalizeOrderDiscount } from './totals'

// What preorders and quotes have in common.

export function takeOffer(editor: Editor, offer: SalePreorder | SaleQuote | PurchasePreorder) {
  takeParty(editor, offer)
  takeDiscount(editor, offer)
  takeDate(editor, offer.billDate)
  takeSeller(editor, offer)
  takeStore(editor, offer.storeId, offer.storeName)
  editor.remark = offer.remark ?? ''
}

/** Of one that is edited or copied. */
export function takeWholeOffer(editor: Editor, offer: SalePreorder | SaleQuote): DocumentLine[] {
  takeOffer(editor, offer)
  editor.attachments = splitPictures(offer.attachments)
  // An offer without items gives an empty list.
  return (offer.items ?? []).filter(isOwnRow).map((item) => toSavedLine(editor, item))
}

function buildItem(editor: Editor, line: DocumentLine): BillLineBody {
  const body = buildLineBody(editor, line)
  // Batch fields are lifted onto the item only when the line has exactly one batch; several travel
  // in batches alone.
  const [only] = body.batches?.length === 1 ? body.batches : []
  const { batchNo = '', productionDate = 0, expiryDate = 0 } = only ?? {}
  return {
    ...body,
    amount: roundToCents(body.price * body.quantity),
    ...(only ? { batchNo, productionDate, expiryDate } : {}),
  }
}

/**
 * With discountType 1 a sum is taken off: discount goes out as 100 and the sum as discountMoney.
 * Otherwise the normalized order discount is sent and discountMoney is 0. The id goes along only
 * when isEditing holds.
 */
export function buildOffer(editor: Editor) {
  const { partyKind, customerId, supplierId, discountType } = editor
  const isSupplier = partyKind === 1
  return {
    billDate: formatDateFromSeconds(editor.bizDate, ''),
    customerId: isSupplier ? supplierId : customerId,
    customerName: editor.partyName,
    // By his id alone a supplier would become the customer who happens to have the same.
    ...(isSupplier ? { customerType: 1, supplierId } : {}),
    saleUserId: editor.salesmanId,
    saleUserName: editor.salesmanName,
    storeId: editor.storeId,
    discount: discountType === 1 ? 100 : normalizeOrderDiscount(editor.orderDiscountValue),
    discountType,
    discountMoney: discountType === 1 ? editor.discountMoneyValue : 0,
    discountAmount: editor.discountedTotal,
    remark: editor.remark,
    attachments: editor.attachments.join(','),
    items: editor.lines.map((line) => buildItem(editor, line)),
    ...(isEditing(editor) ? { id: editor.opened.id } : {}),
  }
}
