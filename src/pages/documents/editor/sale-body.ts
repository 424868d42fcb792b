/*
 * Turns one line of the editor, and its party, into the fields that a request carries; preorders
 * and quotes build their items on the same line body.
 */
import type { SaleLineBody } from '@/api/records'
import {
  normalizeLineDiscount,
  priceAfterDiscount,
  toRequestBatches,
  type DocumentLine,
} from './document-line'
import type { Editor } from './editor-state'

/** Amounts as the totals pass left them. */
export function buildLineBody(editor: Editor, line: DocumentLine): SaleLineBody {
  const { enableUnitDiscount } = editor.settings
  const { snList, batches } = line
  // A line without a warehouse goes out under the document's. Serials are copied, and neither they
  // nor batches are mentioned when there are none.
  return {
    goodsId: line.goodsId,
    skuId: line.skuId,
    goodsName: line.name,
    goodsSpec: line.specText,
    unitId: line.unitId,
    unitName: line.unitName,
    warehouseId: line.warehouseId || editor.warehouseId,
    quantity: line.quantity,
    price: priceAfterDiscount(line, enableUnitDiscount),
    discount: enableUnitDiscount ? normalizeLineDiscount(line.discount) : 100,
    packageId: line.packageId,
    rowType: line.isPackage,
    remark: line.remark,
    image: line.image,
    ...(snList.length ? { snList: [...snList] } : {}),
    ...(batches.length ? { batches: toRequestBatches(batches) } : {}),
  }
}

/**
 * Both ids are sent as they stand; customerType is 1 for a supplier.
 */
export const partyBody = ({ partyKind, customerId, supplierId }: Editor) => ({
  customerId,
  supplierId,
  customerType: partyKind,
})
