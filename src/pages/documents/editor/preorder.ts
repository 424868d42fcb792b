import { readDocument, sourceTypes, type ViewOptions } from '@/api/documents'
import type { DocLine, DocView, PurchasePreorder, SaleOrder, SalePreorder } from '@/api/records'
import { describeDocument } from '@/api/saves/recognise'
import type { Transfer } from '@/api/saves/trade-steps'
import { showToast } from '@/platform/feedback'
import { roundToCents } from '@/utils/numbers'
import { readSave, readSaveKeys } from '@/utils/saves/kept'
import { allocatedQuantity, isOwnRow, joinBatchRows, type DocumentLine } from './document-line'
import { partyKey, type Editor } from './editor-state'
import { fetchSkus } from './lines'
import { countIn, countLeft, roundToPieces } from './prices'
import {
  readSource,
  takeDate,
  takeDiscount,
  takeLines,
  takeParty,
  takeSeller,
  takeStore,
  toLine,
} from './source'
import { refreshTotals } from './totals'

// Orders take over what a preorder still has to hand over, and its deposit.

const FRESH = { fresh: true }

type Preorder = SalePreorder | PurchasePreorder
type ViewPreorder = (id: number, options: ViewOptions) => Promise<DocView<Preorder> | null>

/** What orders of this phone take over of it that may not be noted there yet. */
function readKeptTransfers({ kind }: Editor, id: number): Transfer[] {
  return readSaveKeys().flatMap((key) => {
    const save = readSave(key)
    if (save?.kind !== `${kind.side}-order` || 'transfer' in save.booked) return []
    const { transfer } = (save.data ?? {}) as { transfer?: Transfer }
    const isLost = save.ending && save.ending.state !== 'saved' && !save.booked.order
    return transfer?.preorderId === id && !isLost ? [transfer] : []
  })
}

/** Goods that an order has taken are gone, though the note of it is still on its way: they would be sold twice. */
async function readPreorder(editor: Editor, view: ViewPreorder, id: number): Promise<Preorder | null> {
  const kept = readKeptTransfers(editor, id)
  const preorder = readDocument<Preorder>(await view(id, FRESH))
  if (!preorder?.items || !kept.length) return preorder
  const items = preorder.items.map((item) => {
    const taken = kept.flatMap(({ items: rows, before }) =>
      rows.flatMap(({ itemId, quantity }, at) => (itemId === item.id ? [(before[at] ?? 0) + quantity] : [])),
    )
    return { ...item, transferredQuantity: Math.max(item.transferredQuantity ?? 0, ...taken) }
  })
  return { ...preorder, items }
}

/** What was allocated for all of it says nothing about a part, unless there is but one batch. */
function dropForeignAllocation(line: DocumentLine): DocumentLine {
  const { snList, batches, quantity } = line
  const allocated = allocatedQuantity(line)
  if (allocated === null || allocated === quantity) return line
  const [only] = batches.length === 1 && !snList.length ? batches : []
  return { ...line, snList: [], batches: only ? [{ ...only, quantity }] : [] }
}

const worthOf = (rows: ReadonlyArray<{ price: number; quantity: number }>) =>
  rows.reduce((sum, { price, quantity }) => sum + roundToCents(price * quantity), 0)

const leftOf = ({ quantity = 0, transferredQuantity = 0 }: Partial<DocLine>) => quantity - transferredQuantity

/** `done` is said when nothing is left of it. */
export async function loadPreorder(editor: Editor, view: ViewPreorder, done: string): Promise<boolean> {
  const { id, itemIds } = editor.opened
  const preorder = await readSource('预订单数据加载失败', () => readPreorder(editor, view, id))
  if (!preorder) return false
  const items = (preorder.items ?? []).filter(isOwnRow)
  // Perhaps at another counter, after its page was opened here.
  const isVoid = !preorder.status
  const wanted = items.filter((item) => !isVoid && (!itemIds.length || itemIds.includes(item.id)))
  // Of a box some may have been handed over by the piece.
  const isParted = wanted.some((item) => !Number.isInteger(leftOf(item)))
  if (isParted && !(await readSource('预订单数据加载失败', () => fetchSkus(editor)))) return false
  const taken = wanted
    .map((item) => ({
      ...item,
      ...countLeft(editor, item, roundToPieces(editor, item, leftOf(item))),
      ordered: item,
    }))
    .filter(({ quantity }) => quantity > 0)
  const lines = taken.map(({ ordered: { id: itemId, unitId, unitName }, part, ...item }) => {
    const left = Number((item.quantity * part).toFixed(3))
    return {
      ...dropForeignAllocation(toLine(editor, item, item.quantity)),
      poItems: [{ itemId, left }],
      poRemain: left,
      poUnit: { unitId, unitName },
    }
  })
  takeParty(editor, preorder)
  const part = worthOf(taken) / (worthOf(items) || 1)
  takeDiscount(editor, preorder, part)
  takeDate(editor, preorder.billDate)
  takeSeller(editor, preorder)
  takeStore(editor, preorder.storeId)
  const { billNo: sourceNo = '', remark = '', depositAvailable = 0 } = preorder
  Object.assign(editor, { sourceType: sourceTypes.preorder, sourceId: id, sourceNo, remark })
  editor.sourceReadAs = describeDocument(preorder)
  editor.transferredBefore = Object.fromEntries(items.map((item) => [item.id, item.transferredQuantity ?? 0]))
  if (!takeLines(editor, joinBatchRows(lines), isVoid ? '该预订单已作废' : done)) return true
  const { goodsTotal: goods } = editor
  const money = (preorder.discountMoney ?? 0) * part
  if (goods > 0 && money > 0) editor.orderedDiscount = { goods, money }
  editor.availableDeposit = depositAvailable
  editor.depositParty = partyKey(editor)
  editor.depositDeductValue = Math.max(0, Math.min(depositAvailable, editor.receivable))
  refreshTotals(editor)
  return true
}

/** Others may have taken from it or changed it meanwhile: goods and deposit would be handed over that it hasn't. */
export async function checkPreorder(editor: Editor, view: ViewPreorder): Promise<boolean> {
  const { opened, booked, sourceId, sourceReadAs } = editor
  if (opened.by !== 'preorderId' || Object.keys(booked).length) return true
  try {
    const preorder = await readPreorder(editor, view, sourceId)
    if (preorder && describeDocument(preorder) === sourceReadAs) return true
    showToast('该预订单已有变动，请返回后重新转单', { duration: 3000 })
  } catch (error) {
    console.warn(`[${editor.kind.tag} preorder]`, error)
  }
  return false
}

type Origin = Pick<SaleOrder, 'sourceType' | 'sourceId' | 'sourceNo' | 'depositDeduct'>

/** Of an order that is edited. The deposit that it has used is its own to use again. */
export function takeOrigin(editor: Editor, order: Origin, view: ViewPreorder) {
  const { sourceType = 0, sourceId = 0, sourceNo = '', depositDeduct = 0 } = order
  Object.assign(editor, { sourceType, sourceId, sourceNo })
  if (sourceType !== sourceTypes.preorder || !sourceId) return
  editor.availableDeposit = depositDeduct
  editor.depositParty = partyKey(editor)
  editor.depositDeductValue = depositDeduct
  void loadDeposit(editor, view, depositDeduct)
}

async function loadDeposit(editor: Editor, view: ViewPreorder, used: number) {
  try {
    const preorder = await readPreorder(editor, view, editor.sourceId)
    if (!preorder) return
    editor.availableDeposit = roundToCents((preorder.depositAvailable ?? 0) + used)
    refreshTotals(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} edit preorder]`, error)
  }
}

/** What a new order has taken over, to be noted on the preorder. */
export function buildTransfer(editor: Editor): Transfer {
  const { lines, sourceId, transferredBefore } = editor
  const totals = new Map<number, number>()
  for (const line of lines) {
    const { skuId, poItems, poUnit } = line
    let rest = countIn(editor, line, poUnit.unitId)
    for (const [at, { itemId, left }] of poItems.entries()) {
      // What was added to the line comes on top of the last.
      const taken = at === poItems.length - 1 ? rest : Math.min(rest, left)
      const before = totals.get(itemId) ?? transferredBefore[itemId] ?? 0
      // What several orders took of one box adds up to all of it.
      if (taken > 0) totals.set(itemId, roundToPieces(editor, { skuId, ...poUnit }, before + taken))
      rest -= taken
    }
  }
  const before = [...totals.keys()].map((itemId) => transferredBefore[itemId] ?? 0)
  const items = [...totals].map(([itemId, total], at) => ({
    itemId,
    quantity: Number((total - before[at]!).toFixed(3)),
  }))
  return { preorderId: sourceId, items, before }
}
