import type { PurchaseLineBody } from '@/api/records'
import { isEditing, type Editor } from './editor-state'
import { priceAfterDiscount, toRequestBatches, type DocumentLine } from './document-line'
import { findPoolSkuUnit } from './prices'
import { normalizeOrderDiscount } from './totals'
import { stampSecond } from '@/utils/saves/second'

/** Each batch is a row of its own, with its share of the serials; the last takes what is left of them. */
function buildRows(editor: Editor, line: DocumentLine): Array<Omit<PurchaseLineBody, 'sort'>> {
  const unit = findPoolSkuUnit(editor, line.skuId, line.unitId)
  const goods = {
    goodsId: line.goodsId,
    skuId: line.skuId,
    goodsName: line.name,
    goodsSpec: line.specText,
    goodsCode: line.goodsCode || unit?.code || '',
    goodsBarcode: line.goodsBarcode || unit?.barcode || '',
    unitId: line.unitId,
    unitName: line.unitName,
    warehouseId: line.warehouseId || editor.warehouseId,
    price: priceAfterDiscount(line, editor.settings.enableUnitDiscount),
    remark: line.remark,
    image: line.image,
  }
  const serials = [...line.snList]
  const takeSerials = (count: number) => {
    const snList = serials.splice(0, count)
    return snList.length ? { snList } : {}
  }
  const batches = toRequestBatches(line.batches).filter(({ quantity }) => quantity > 0)
  if (!batches.length) return [{ ...goods, quantity: line.quantity, ...takeSerials(serials.length) }]
  return batches.map(({ batchNo, quantity, productionDate }, at) => ({
    ...goods,
    ...{ quantity, batchNo, productionDate, expiryDate: 0 },
    ...takeSerials(at === batches.length - 1 ? serials.length : Math.floor(quantity)),
  }))
}

/** What orders and returns have in common. Amounts are as the totals pass left them. */
export function buildPurchase(editor: Editor) {
  const { kind, opened, partyKind, discountType } = editor
  return {
    // The second tells this save from all others.
    bizDate: isEditing(editor) ? editor.bizDate : stampSecond(editor.bizDate),
    // 1 is a customer: the other kind of party here.
    customerType: partyKind === 1 ? 0 : 1,
    customerId: editor.customerId,
    supplierId: editor.supplierId,
    storeId: editor.storeId,
    salesmanId: editor.salesmanId,
    receiveAccountId: editor.receiveAccountId,
    attachments: editor.attachments.join(','),
    discount: discountType === 1 ? 100 : normalizeOrderDiscount(editor.orderDiscountValue, kind),
    discountType,
    discountMoney: discountType === 1 ? editor.discountMoneyValue : 0,
    discountAmount: editor.discountedTotal,
    freight: editor.freightValue,
    wipeAmount: Math.max(0, editor.wipeAmountValue),
    remark: editor.remark,
    items: editor.lines.flatMap((line) => buildRows(editor, line)).map((row, sort) => ({ ...row, sort })),
    ...(isEditing(editor) ? { id: opened.id } : {}),
  }
}
