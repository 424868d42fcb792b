import type { DocLine, SalePreorder } from '@/api/records'
import { formatNumber, roundToCents } from '@/utils/numbers'
import { sumBatches, type DocumentLine } from './document-line'
import { isEditing, type Editor } from './editor-state'

type Preorder = Partial<Pick<SalePreorder, 'depositPaid' | 'depositAvailable'> & { items: DocLine[] }>
type Row = Pick<DocLine, 'skuId' | 'unitId'>

const isSame = (one: Row, other: Row) => one.skuId === other.skuId && one.unitId === other.unitId

/** The deposit of a saved preorder, and what orders have taken of it. On a copy that is nothing yet. */
export function takePreorder(editor: Editor, saved: Preorder) {
  const { depositPaid = 0, depositAvailable = depositPaid, items = [] } = saved
  editor.paidValue = depositPaid
  if (!isEditing(editor)) return
  editor.usedDeposit = roundToCents(depositPaid - depositAvailable)
  editor.takenGoods = items.flatMap((item) => {
    const { skuId, unitId, unitName, transferredQuantity = 0 } = item
    const place = items.filter((one) => isSame(one, item)).indexOf(item) + 1
    return skuId > 0 && transferredQuantity > 0 ? [{ skuId, unitId, unitName, place }] : []
  })
}

/**
 * The service knows goods again by their unit, and the second row of them as the second. What was taken of one that it
 * doesn't find would be handed over once more.
 */
function findForgotten({ takenGoods }: Editor, rows: ReadonlyArray<Row & { goodsName: string }>): string {
  for (const taken of takenGoods) {
    const { unitName, place } = taken
    const row = rows.find(({ skuId }) => skuId === taken.skuId)
    if (!row || rows.filter((one) => isSame(one, taken)).length >= place) continue
    const wanted =
      place > 1 ? `请保留原有的 ${place} 行「${unitName}」，可返回重新编辑` : `单位请改回「${unitName}」`
    return `「${row.goodsName}」已部分转单，${wanted}`
  }
  return ''
}

/** What orders have taken off the deposit can't be given back. `rows` are the goods as they are sent. */
export function findPreorderProblem(
  editor: Editor,
  rows: ReadonlyArray<Row & { goodsName: string }>,
): string {
  const { paidDisplay, usedDeposit } = editor
  if (paidDisplay < usedDeposit) return `订金不能少于已抵扣的 ¥ ${formatNumber(usedDeposit, 2)}`
  return findForgotten(editor, rows)
}

/** Offers need serials and batches only where somebody has chosen them. `noun` names the quantity. */
export const findOfferProblem =
  (noun: string) =>
  (line: DocumentLine): string => {
    const { quantity, batches, snList } = line
    if (quantity <= 0) return '数量必须大于 0，请重填或删掉该行'
    if (!line.isPackage && (line.skuId <= 0 || line.goodsId <= 0)) return '为多规格商品，请选择具体规格'
    for (const { batchNo, productionDate } of batches) {
      if (line.enableBatch === 1 && !batchNo.trim()) return '已分配批次，请填写批次号'
      if (line.enableShelfLife === 1 && !productionDate) return '启用保质期，已分配批次需填生产日期'
    }
    const sum = sumBatches(batches)
    if (batches.length && sum !== quantity) return `各批次数量合计（${sum}）必须等于数量（${quantity}）`
    return snList.length > quantity ? `序列号数量（${snList.length}）不能大于${noun}数量（${quantity}）` : ''
  }
