import type { DocLine, PurchaseLineBody, PurchaseOrder, PurchaseReturn } from '@/api/records'
import { stampSecond } from '@/utils/saves/second'
import { isTrackedGoods } from '@/utils/tracking'
import { joinBatchRows, priceAfterDiscount, toRequestBatches, type DocumentLine } from './document-line'
import { movesStock, takesGoodsOut } from './editor-kinds'
import { isEditing, type Editor } from './editor-state'
import { findPoolSkuUnit } from './prices'
import { takeBooked, takeLines, takeParty, toSavedLine } from './source'
import { normalizeOrderDiscount } from './totals'

// What purchases have in common.

/** Each batch is a row of its own, with its share of the serials; the last takes what is left of them. */
export function buildPurchaseRows(editor: Editor, line: DocumentLine): Array<Omit<PurchaseLineBody, 'sort'>> {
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
  return batches.map(({ batchNo, quantity, productionDate, expiryDate }, at) => ({
    ...goods,
    ...{ quantity, batchNo, productionDate },
    // Where goods move it follows from the day of production.
    expiryDate: movesStock(editor.kind) ? 0 : expiryDate,
    ...takeSerials(at === batches.length - 1 ? serials.length : Math.floor(quantity)),
  }))
}

/** Managed goods come in, or go back, with what tells them apart. `way` is 入库 or 出库. */
export function findPurchaseProblem(line: DocumentLine, way: string): string {
  const { warehouseId, enableSerial, enableBatch, enableShelfLife, snList, batches, quantity } = line
  if (warehouseId <= 0) return `请选择${way}仓库`
  if (!isTrackedGoods(line)) return ''
  if (enableSerial === 1 && !snList.length) return '请录入序列号'
  if (enableSerial !== 1 && quantity <= 0) return '数量必须大于 0'
  if ((enableBatch === 1 || enableShelfLife === 1) && !batches.length) return '需分配批次数量'
  const filled = batches.filter((batch) => batch.quantity > 0)
  for (const { batchNo, productionDate } of filled) {
    const isNameless = enableBatch === 1 && !batchNo.trim()
    // What lies there without a number goes back without one.
    if (isNameless && way === '出库') continue
    if (isNameless) return '启用批次管理，请输入批次号'
    if (enableShelfLife === 1 && !productionDate) return '启用保质期管理，请选择生产日期'
  }
  return ''
}

/** The head of an order or return as it was saved. Its lines come with `takePurchaseLines`. */
export function takePurchase(editor: Editor, saved: PurchaseOrder | PurchaseReturn) {
  const { bizDate: date, paidAmount: paid } = saved
  const { receiveAccountId: accountId, receiveAccountName: accountName } = saved
  takeParty(editor, saved)
  takeBooked(editor, saved, { date, paid, accountId, accountName })
}

/** What went back without a number is a batch like others. */
const withBatch = (item: DocLine): DocLine => {
  const { batchNo, productionDate, quantity } = item
  const nameless = { batchNo: '', quantity, productionDate: 0, expiryDate: 0 }
  return batchNo || productionDate ? item : { ...item, batches: [nameless] }
}

export function takePurchaseLines(editor: Editor, items: readonly DocLine[] = [], asCopy = false): boolean {
  const rows = takesGoodsOut(editor.kind) ? items.map(withBatch) : items
  const lines = joinBatchRows(rows.map((item) => toSavedLine(editor, item)))
  if (!asCopy) editor.bookedLines = lines.map((line) => ({ ...line }))
  return takeLines(editor, lines, editor.kind.texts.nothingToEdit)
}

/** Amounts are as the totals pass left them. */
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
    wipeAmount: editor.wipeAmount,
    remark: editor.remark,
    items: editor.lines
      .flatMap((line) => buildPurchaseRows(editor, line))
      .map((row, sort) => ({ ...row, sort })),
    ...(isEditing(editor) ? { id: opened.id } : {}),
  }
}
