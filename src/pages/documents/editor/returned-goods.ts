import type { DocLine } from '@/api/records'
import { showToast } from '@/platform/feedback'
import { formatMultiUnitQty } from '@/utils/units'
import { isOwnRow, lineFromItem, type DocumentLine } from './document-line'
import type { Editor } from './editor-state'
import { fetchSkus } from './lines'
import { findPoolSku, roundToPieces } from './prices'
import { getBaseRate } from './warehouse-stock'

// Goods come back once: an order keeps what returns brought back of it, and they bring no more than it has.

const findSame = (lines: readonly DocumentLine[], { skuId, packageId }: DocumentLine) =>
  lines.filter((line) => line.skuId === skuId && line.packageId === packageId)

/** How much they hold of the line's goods, in base units. */
function countGoods(editor: Editor, lines: readonly DocumentLine[], wanted: DocumentLine): number {
  const counts = findSame(lines, wanted).map(
    (line) => roundToPieces(editor, line, line.quantity) * getBaseRate(editor, line),
  )
  return Number(counts.reduce((sum, count) => sum + count, 0).toFixed(3))
}

/** How much more of it there is than before, in its own unit: what the others hold may not be known yet. */
function countMore({ lines, bookedLines }: Editor, wanted: DocumentLine): number {
  const count = (all: readonly DocumentLine[]) =>
    findSame(all, wanted)
      .filter(({ unitId }) => unitId === wanted.unitId)
      .reduce((sum, { quantity }) => sum + quantity, 0)
  return count(lines) - count(bookedLines)
}

/** Serials of a booked line that have been taken off the document, or given way to others. */
function findDropped({ lines }: Editor, booked: DocumentLine): string[] {
  const kept = new Set(findSame(lines, booked).flatMap(({ snList }) => snList))
  return booked.snList.filter((serial) => !kept.has(serial))
}

/** Goods of other documents, which may be counted in other units there. */
async function readGoods(editor: Editor, items: readonly DocLine[] = []): Promise<DocumentLine[]> {
  if (items.some(({ skuId }) => skuId > 0 && !editor.skuPool.has(skuId))) await fetchSkus(editor)
  return items.filter(isOwnRow).map((item) => lineFromItem(item, item.quantity, false))
}

const formatCount = (editor: Editor, line: DocumentLine, count: number) =>
  formatMultiUnitQty(findPoolSku(editor, line.skuId)?.units ?? [line], count, line.unitId)

/** Nothing is sent before the answer is there: a request that failed has said so itself. */
async function hasNone(editor: Editor, findProblem: () => Promise<string>): Promise<boolean> {
  try {
    const problem = await findProblem()
    if (problem) showToast(problem, { duration: 3000 })
    return !problem
  } catch (error) {
    console.warn(`[${editor.kind.tag} returned]`, error)
    return false
  }
}

/** For an edited order. What came back is asked for only where there is less of something now, or others of it. */
export function keepsReturned(editor: Editor, fetchBack: () => Promise<DocLine[]>): Promise<boolean> {
  const countNow = (line: DocumentLine) => countGoods(editor, editor.lines, line)
  const lowered = editor.bookedLines.filter(
    (line) => countMore(editor, line) < 0 || findDropped(editor, line).length,
  )
  return hasNone(editor, async () => {
    const back = lowered.length ? await readGoods(editor, await fetchBack()) : []
    const short = lowered.find((line) => countNow(line) < countGoods(editor, back, line))
    if (short) {
      return `「${short.name}」已退${formatCount(editor, short, countGoods(editor, back, short))}，不能少于已退数量`
    }
    const cameBack = (line: DocumentLine, serial: string) =>
      findSame(back, line).some(({ snList }) => snList.includes(serial))
    const [dropped] = lowered.flatMap((line) =>
      findDropped(editor, line).filter((serial) => cameBack(line, serial)),
    )
    return dropped ? `序列号 ${dropped} 已退，不能移除` : ''
  })
}

/** What an order had, and what other returns have brought back of it. */
export interface Traded {
  ordered: DocLine[]
  back: DocLine[]
}

/** For a return of an order. Both are asked for only where it brings more than before. */
export function staysReturnable(editor: Editor, fetchTraded: () => Promise<Traded>): Promise<boolean> {
  const countNow = (line: DocumentLine) => countGoods(editor, editor.lines, line)
  const raised = editor.lines.filter((line) => countMore(editor, line) > 0)
  return hasNone(editor, async () => {
    if (!raised.length) return ''
    const traded = await fetchTraded()
    const ordered = await readGoods(editor, traded.ordered)
    const back = await readGoods(editor, traded.back)
    const countLeft = (line: DocumentLine) =>
      Number((countGoods(editor, ordered, line) - countGoods(editor, back, line)).toFixed(3))
    // Goods that the order never had may come back beside its own.
    const over = raised.find((line) => countGoods(editor, ordered, line) && countNow(line) > countLeft(line))
    return over ? `「${over.name}」最多可退 ${formatCount(editor, over, countLeft(over))}` : ''
  })
}
