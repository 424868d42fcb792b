/*
 * Handles goods that a customer hands back while buying others. The return lines can be sent back
 * to the scanning cart, are checked before saving, and are turned into a sale return body with the
 * party, store and order discount of the sale. The last two functions word the outcome, since the
 * order and the return are separate steps and one may be booked without the other.
 */
import type { SaleReturnBody } from '@/api/records'
import { newCartLine, openReturnCart } from '@/pages/common/scan-hand-off'
import { refreshLine } from '@/pages/common/scan-lines'
import { confirm } from '@/platform/feedback'
import { roundToCents } from '@/utils/numbers'
import type { Booked } from '@/utils/saves/saves'
import { stampSecond } from '@/utils/saves/second'
import { refundAccountOf } from '@/pages/documents/editor/accounts'
import { isEditing, type Editor, type EditorSetup } from '@/pages/documents/editor/editor-state'
import { buildLineBody, partyBody } from '@/pages/documents/editor/sale-body'
import { getWarehouseName } from '@/pages/documents/editor/stores'
import { normalizeOrderDiscount } from '@/pages/documents/editor/totals'
import { isTrackedGoods } from '@/utils/tracking'

// Goods that come back on a sale order: saved after it as a return of their own.

/** They are changed where they were scanned. */
export function openReturnLinesInCart(editor: Editor) {
  const { returnLines, storeId } = editor
  if (!returnLines.length) return
  // The cart counts in qty, so the line's quantity is passed under that name; docType and
  // warehouseName come after the spread and win over the line's own.
  const cart = returnLines.map((line) => {
    const warehouseName = getWarehouseName(editor, line.warehouseId)
    return refreshLine(newCartLine({ ...line, docType: 'return', warehouseName, qty: line.quantity }))
  })
  void openReturnCart(cart, storeId)
}

export function findExchangeProblem(editor: Editor): string {
  // The first problem found is the answer, and an empty string means there is none. Without return
  // lines nothing here applies, so an edited order passes as well.
  const { returnLines } = editor
  if (!returnLines.length) return ''
  if (isEditing(editor)) return '编辑单据暂不支持同时保存退货商品'
  if (!refundAccountOf(editor)) return '请选择退款账户'
  for (const line of returnLines) {
    if (!line.warehouseId) return '退货商品请选择入库仓库'
    if (isTrackedGoods(line) && line.quantity <= 0) return '退货商品请先分配批次/序列号'
  }
  return ''
}

export function buildExchange(editor: Editor): SaleReturnBody {
  const { discountType, orderDiscountValue, discountedGoods, discountedTotal } = editor
  // What the sold goods cost less the net total is what the returned goods are worth: 100 sold and
  // 70 net give 30, sent both as discountAmount and as refundAmount. Rounding removes floating
  // point residue, such as 0.3 - 0.1 giving 0.19999999999999998.
  const amount = roundToCents(discountedGoods - discountedTotal)
  return {
    ...partyBody(editor),
    customerName: editor.partyName,
    storeId: editor.storeId,
    salesmanId: editor.salesmanId,
    returnDate: stampSecond(editor.bizDate),
    reason: editor.returnReason,
    remark: '',
    discountType: 0,
    discount: discountType === 1 ? 100 : normalizeOrderDiscount(orderDiscountValue),
    discountMoney: 0,
    discountAmount: amount,
    freight: 0,
    wipeAmount: 0,
    refundAmount: amount,
    refundAccountId: refundAccountOf(editor),
    items: editor.returnLines.map((line) => ({
      ...buildLineBody(editor, line),
      warehouseId: line.warehouseId,
      price: line.price,
      discount: 100,
    })),
  }
}

export const describeSaved: EditorSetup['describeSaved'] = ({ order, return: returned }: Booked) => {
  // Without a booked return there is no text from here.
  if (!returned) return undefined
  // Booked without an id, should the service not tell it.
  return order !== undefined
    ? { text: '销售单 + 退货单已保存', id: order, delay: 600 }
    : { text: '退货单已保存', id: 0, delay: 800 }
}

/** The order may be booked all the same: saving again sends the return alone. */
export const tellExchangeRefusal: EditorSetup['tellRefusal'] = ({ step, booked, message }) => {
  // False says that nothing was shown here; true follows once the dialog has been opened, without
  // waiting for it to be closed.
  if (step !== 'return') return false
  const order = booked.order ? `销售单已保存（ID ${booked.order}），` : ''
  void confirm({
    title: '退货单保存失败',
    content: `${order}退货单保存失败：${message || '请稍后重试'}`,
    showCancel: false,
  })
  return true
}
