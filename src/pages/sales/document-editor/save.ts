import { confirm, showToast } from '@/platform/feedback'
import { isTrackedLine, type DocumentLine } from './document-line'
import { isOn, type Editor } from './editor-state'
import { refreshTotals } from './totals'

/** What keeps a document from being saved, in the order in which a user can mend it; empty when nothing does. */
export function findSaveProblem(editor: Editor): string {
  const { kind, partyKind, partyId, storeId, lines, returnLines } = editor
  if (editor.source === 'loading') return `${kind.noun}加载中，请稍候`
  if (editor.source === 'failed') return `${kind.noun}尚未加载，请重新加载`
  if (editor.uploading) return '图片上传中，请稍候'
  if (!partyId) return partyKind === 'supplier' ? '请选择供应商' : '请选择客户'
  if (!storeId && kind.role !== 'quote') return '请选择门店'
  if (!lines.length && !returnLines.length) return kind.texts.noLines
  refreshTotals(editor)
  const line = lines.find((one) => !isAllocated(editor, one))
  return line ? `「${line.name}」需分配序列号/批次数量` : ''
}

/** Serials are counted, batches are there, goods with a shelf life have a quantity. */
export function isAllocated({ kind }: Editor, line: DocumentLine): boolean {
  if (!isTrackedLine(kind, line)) return true
  const { quantity, snList, batches, enableSerial, enableBatch } = line
  return (
    quantity > 0 &&
    (enableSerial !== 1 || snList.length === quantity) &&
    (enableBatch !== 1 || batches.length > 0)
  )
}

/** False when the user wants to look at a price again. */
export async function confirmLowPrice({ settings, lines }: Editor): Promise<boolean> {
  if (!isOn(settings.lowPriceAlert)) return true
  const line = lines.find(({ price, purchasePrice }) => purchasePrice > 0 && price < purchasePrice)
  if (!line) return true
  return confirm({ title: '低价提醒', content: `「${line.name}」售价低于进货价，确认保存？` })
}

/** Tells a refusal so that the user knows what to change. */
export function tellRefusal(message: string) {
  if (!message) return
  const isStock = message.includes('库存')
  void confirm({
    title: isStock ? '库存不足' : '保存失败',
    content: isStock ? `${message}\n如需继续，请在系统设置开启「允许负库存出库」后重试` : message,
    confirmText: '知道了',
    showCancel: false,
  })
}

export const tellProblem = (problem: string) =>
  showToast(problem, { duration: problem.startsWith('「') ? 3000 : 1500 })
