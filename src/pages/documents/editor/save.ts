import { useSaving, type Hold, type Refusal } from '@/components/form-frame/saving'
import { confirmGoneSerials } from '@/components/goods/sn-picker-drawer/gone-serials'
import { confirm, showToast } from '@/platform/feedback'
import { dropTap } from '@/platform/taps'
import { replacePage } from '@/utils/navigation'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { isTrackedGoods } from '@/utils/tracking'
import { loadAccounts } from './accounts'
import { type DocumentLine } from './document-line'
import { movesStock, takesGoodsOut } from './editor-kinds'
import {
  hasParty,
  hasWarehouses,
  isEditing,
  isExchange,
  isTradedBefore,
  takeDraft,
  type Editor,
  type EditorDraft,
} from './editor-state'
import { awaitRefund } from './party'
import { checkUnchanged } from './source'
import { applyDefaultBizDate } from './start-up'
import { loadWarehouses } from './stores'
import { computeDueAmount, isRefundComing, leaveAmountBox, refreshTotals } from './totals'

/** Serials are counted one by one; of batches there must be some. */
function findUnallocated(line: DocumentLine): string {
  const { enableSerial, enableBatch, snList, batches, quantity } = line
  if (!isTrackedGoods(line)) return ''
  const isMissing =
    quantity <= 0 ||
    (enableSerial === 1 && snList.length !== quantity) ||
    (enableBatch === 1 && !batches.length)
  return isMissing ? '需分配序列号/批次数量' : ''
}

/** What is wrong with a line; empty when nothing is. */
export const findLineProblem = ({ kind }: Editor, line: DocumentLine): string =>
  (kind.findLineProblem ?? findUnallocated)(line)

/** What keeps the document from being saved; empty when nothing does. */
export function findSaveProblem(editor: Editor): string {
  const { kind, partyKind, storeId, lines, returnLines, sourceState } = editor
  if (sourceState !== 'ready') return kind.texts.loadFailed
  if (!hasParty(editor)) return partyKind === 1 ? '请选择供应商' : '请选择客户'
  if (!storeId && kind.role !== 'quote') return '请选择门店'
  if (!lines.length && !returnLines.length) return kind.texts.noLines
  if (editor.uploading) return '图片上传中，请稍候'
  const { storeChangedByHand, warehousesState, accountsState, warehouseId, receiveAccountId } = editor
  // The lines still lie in the warehouses of the store before, or in none.
  const isHomeless = hasWarehouses(editor) && !warehouseId && lines.some((line) => !line.warehouseId)
  if (storeChangedByHand || (warehousesState === 'failed' && isHomeless)) return '门店仓库加载失败，请重试'
  // What is paid would be on no account.
  const isPaid = editor.paidDisplay !== 0 && !editor.accountChosen
  if (accountsState === 'failed' && isPaid && !receiveAccountId) return '账户加载失败，请重试'
  if (isRefundComing(editor)) return '客户资料加载失败，请重试'
  for (const line of lines) {
    const problem = findLineProblem(editor, line)
    if (problem) return `「${line.name}」${problem}`
  }
  return kind.findProblem?.(editor) ?? ''
}

/** Asks about the first line that sells below its purchase price. */
export async function confirmLowPrice(editor: Editor): Promise<boolean> {
  if (!editor.settings.lowPriceAlert) return true
  const low = editor.lines.find(
    (line) => line.purchasePrice > 0 && line.price < line.purchasePrice && !isTradedBefore(editor, line),
  )
  return !low || confirm({ title: '低价提醒', content: `「${low.name}」售价低于进货价，确认保存？` })
}

/**
 * Who pays, or gets it back, may be known only after the tap: then the user sees first what that makes of the money. A new
 * sale is paid as its customer pays.
 */
function checkPaid({ kind, opened, paidDisplay }: Editor, shown: number | null): boolean {
  if (paidDisplay === shown || (kind.role !== 'return' && !opened.by)) return true
  showToast(`${kind.texts.paid}金额为 ${formatMoneyText(paidDisplay)}，请核对后再保存`, { duration: 3000 })
  // The second tap of two came before he could.
  dropTap()
  return false
}

/** An edit that makes less due than was paid books the rest out of its account, though nobody has typed that. */
const hasSurplus = ({ bookedPaid, paidValue, paidDisplay }: Editor): boolean =>
  !!bookedPaid && paidDisplay < bookedPaid && paidValue === bookedPaid

export async function confirmSurplus(editor: Editor): Promise<boolean> {
  const { kind, bookedPaid, paidDisplay } = editor
  if (!hasSurplus(editor)) return true
  const { party, paid, total } = kind.texts
  const rest = formatMoneyText(roundToCents(bookedPaid - paidDisplay))
  // Money comes in for what goes out.
  const question = takesGoodsOut(kind) ? `多收的 ${rest} 已退给${party}？` : `多付的 ${rest} ${party}已退回？`
  return confirm({
    title: `${total}少于${paid}`,
    content: `${paid} ${formatMoneyText(bookedPaid)}，改后${total} ${formatMoneyText(computeDueAmount(editor))}。${question}`,
    confirmText: '已退，保存',
    cancelText: '返回修改',
  })
}

/** Of an exchange the order may be booked already: then its serials have gone with it. */
const confirmSerials = async ({ kind, booked, lines, bookedLines }: Editor): Promise<boolean> =>
  !takesGoodsOut(kind) ||
  !!booked.order ||
  confirmGoneSerials(lines, bookedLines, { place: '出库仓库', act: '保存' })

/** False when that has told why it can't be sent. Other counters may have changed what it stands on. */
const isAllowed = async (editor: Editor): Promise<boolean> =>
  (await checkUnchanged(editor)) && (!editor.kind.beforeSend || (await editor.kind.beforeSend(editor)))

/** The service's own words; where goods are sold or taken back, with what can be done about their stock. */
export function tellRefusal({ kind }: Editor, { message }: Pick<Refusal, 'message'>) {
  if (!message) return
  const isStock = message.includes('库存') && kind.side === 'sale' && movesStock(kind)
  const hint = '如需继续，请在系统设置开启「允许负库存出库」后重试'
  void confirm({
    title: isStock ? '库存不足' : '保存失败',
    content: isStock ? `${message}\n${hint}` : message,
    showCancel: false,
  })
}

/** Called in a page's setup: `saveDocument` is what its button does. */
export function useDocumentSaving(editor: Editor) {
  const { kind } = editor
  const { isSaving, restored, save, leave } = useSaving<EditorDraft>(`${kind.tag} submit`)
  // The editor goes on telling what this ref holds.
  Object.assign(editor, { isSaving })
  if (restored) {
    Object.assign(editor, restored.draft, { booked: restored.booked, sourceState: 'ready' })
    refreshTotals(editor)
  }

  async function takeDocument(hold: Hold) {
    leaveAmountBox(editor)
    const shown = isRefundComing(editor) ? null : editor.paidDisplay
    // What is booked of an exchange is kept with its refusal.
    if (!Object.keys(editor.booked).length) hold(editor.partyName, takeDraft(editor))
    // A quick sale is done before its store, warehouse and account have come.
    await editor.loads.stores
    // What didn't come is asked for once more: goods leave a warehouse, and money goes into an account.
    if (editor.warehousesState === 'failed') editor.loads.warehouses = loadWarehouses(editor)
    if (editor.accountsState === 'failed') editor.loads.accounts = loadAccounts(editor)
    await editor.loads.warehouses
    await editor.loads.accounts
    await awaitRefund(editor)
    // Left in sight overnight, the editor still stands on yesterday.
    applyDefaultBizDate(editor)
    refreshTotals(editor)
    const problem = findSaveProblem(editor)
    if (problem) showToast(problem, { duration: problem.startsWith('「') ? 3000 : 1500 })
    if (problem || !checkPaid(editor, shown) || !(await confirmLowPrice(editor))) return null
    // Nobody gives money back for an edit that is refused.
    if (hasSurplus(editor) && !(await isAllowed(editor))) return null
    if (!(await confirmSerials(editor)) || !(await confirmSurplus(editor))) return null
    // Last: other counters go on while a question stands.
    if (!(await isAllowed(editor))) return null
    const { partyName: name, readAs, booked, opened } = editor
    const read = readAs ? (JSON.parse(readAs) as object) : null
    const known = opened.by === 'copyId' ? [opened.id] : []
    const data = kind.buildData(editor)
    return { data, name, draft: takeDraft(editor), read, isCompared: true, known, booked }
  }

  function refuse(refusal: Refusal) {
    editor.booked = refusal.booked
    if (!kind.tellRefusal?.(refusal)) tellRefusal(editor, refusal)
  }

  async function saveDocument() {
    const saved = await save(kind.saveKind, takeDocument, refuse)
    if (!saved) return
    const [edited, told] = movesStock(kind) ? (['保存成功', 800] as const) : (['已保存', 700] as const)
    if (isEditing(editor)) return leave(edited, undefined, told)
    const { text = '', id = saved.id, delay = 0 } = kind.describeSaved?.(saved.booked) ?? {}
    if (id <= 0) return leave(text || kind.texts.saved, undefined, told)
    // Both documents are booked in full: what changes hands at the counter is their difference.
    const difference = isExchange(editor) ? editor.paidDisplay : undefined
    const completed = { docType: kind.completedAs, id, difference }
    leave(text, () => replacePage('pages/common/doc-success', completed), delay)
  }

  return { isSaving, saveDocument }
}
