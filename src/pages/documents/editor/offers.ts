import type { SalePreorder } from '@/api/records'
import { formatNumber, roundToCents } from '@/utils/numbers'
import { sumBatches, type DocumentLine } from './document-line'
import { isEditing, type Editor } from './editor-state'

type Deposit = Partial<Pick<SalePreorder, 'depositPaid' | 'depositAvailable'>>

/** The deposit of a saved preorder. On a copy nothing of it is used yet. */
export function takeDeposit(editor: Editor, { depositPaid = 0, depositAvailable = depositPaid }: Deposit) {
  editor.paidValue = depositPaid
  editor.usedDeposit = isEditing(editor) ? roundToCents(depositPaid - depositAvailable) : 0
}

/** What orders have taken off it can't be given back. */
export const findDepositProblem = ({ paidDisplay, usedDeposit }: Editor): string =>
  paidDisplay < usedDeposit ? `订金不能少于已抵扣的 ¥ ${formatNumber(usedDeposit, 2)}` : ''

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
