import type { Extra } from '@/api/call'
import type { StocktakeBody, StockTransferBody, Warehouse } from '@/api/records'
import { fetchEnabledWarehouses } from '@/api/warehouses'
import { useNewDay } from '@/components/date-field/new-day'
import { useChoices, type Choices } from '@/components/form-frame/choices'
import { readPresent, useRecord } from '@/components/form-frame/record'
import { useSaving } from '@/components/form-frame/saving'
import { showToast } from '@/platform/feedback'
import { onPageShow } from '@/platform/pages'
import { goBackToPage } from '@/utils/navigation'
import { readForEdit, type SaveKind } from '@/utils/saves/saves'
import { requireLogin } from '@/utils/session'
import { presetStaff, type DocumentHead } from './document'
import type { EntryLine, GoodsEntry } from './entry'
import { mergeDocuments } from './merge'
import { takeScanCartLines } from './picking'

interface EntryDocument<Line extends EntryLine, Head extends DocumentHead, Saved, Body> {
  entry: GoodsEntry<Line>
  doc: Head
  saveKind: SaveKind<Body>
  /** The page that is returned to. */
  list: string
  fetch(id: number, extra?: Extra): Promise<Saved | null>
  take(saved: Saved): void
  /** Where a new document begins. */
  findWarehouse(warehouses: Choices<Warehouse>): Promise<Warehouse | undefined>
  /** With every show, after what was scanned has been taken over. */
  onShow?(): void
  /** What keeps it from being saved; empty when nothing does. */
  findProblem(): string
  /** The last question before it is sent. `opened`: as it was when its editing began. */
  confirm?(opened: Saved | null): Promise<boolean>
  build(id: number): Body
  /** What would be sent of a saved document that nobody changes. */
  buildSaved(saved: Saved): Body
  /** What its save is told by. */
  nameOf(): string
}

/** A page that writes such a document: a new one, or the one that its `id` names. */
export function useEntryDocument<
  Line extends EntryLine,
  Head extends DocumentHead,
  Saved extends object,
  Body extends StockTransferBody | StocktakeBody,
>(document: EntryDocument<Line, Head, Saved, Body>) {
  const { entry, doc } = document
  const { tag } = entry.rules
  const renewDay = useNewDay(doc)

  /** The document as it was when it was opened. */
  let opened: Saved | null = null
  const takeDraft = () => {
    const { warehouseId, warehouseName, lines } = entry
    return { doc: { ...doc }, goods: { warehouseId, warehouseName, lines }, opened }
  }
  const { isSaving, restored, save, leave } = useSaving<ReturnType<typeof takeDraft>>(`${tag} save`)
  const { id, state, load } = useRecord(
    `${tag} view`,
    readForEdit(document.saveKind, document.fetch),
    (saved) => {
      opened = saved
      document.take(saved)
    },
  )
  if (restored) {
    Object.assign(doc, restored.draft.doc)
    Object.assign(entry, restored.draft.goods)
    opened = restored.draft.opened
    state.value = 'ready'
  } else if (id) void load()

  const warehouses = useChoices(`${tag} warehouses`, fetchEnabledWarehouses)

  async function presetWarehouse() {
    const found = await document.findWarehouse(warehouses)
    // The user may have been faster.
    if (found && !entry.warehouseId)
      Object.assign(entry, { warehouseId: found.id, warehouseName: found.name })
  }

  onPageShow(async () => {
    if (!requireLogin()) return
    if (!id) presetStaff(doc)
    // Scanned serials and batches lie in a warehouse: the document's is known first.
    if (!id && !entry.warehouseId) await presetWarehouse()
    else void warehouses.load()
    // What is still to arrive would replace it.
    if (state.value === 'ready') takeScanCartLines(entry)
    document.onShow?.()
  })

  /** With what somebody else has saved of it meanwhile. */
  async function buildBody() {
    const body = document.build(id)
    const present = await readPresent(document.fetch, id, opened)
    if (!opened || !present.read) return { data: body }
    const data = mergeDocuments(document.buildSaved(opened), body, document.buildSaved(present.read))
    if (!data) showToast('该单据已有变动，请返回后重新打开', { duration: 3000 })
    return data && { data, ...present }
  }

  async function saveDocument() {
    const saved = await save(document.saveKind, async (hold) => {
      renewDay()
      const problem = document.findProblem()
      if (problem) showToast(problem, { duration: problem.includes('「') ? 3000 : 1500 })
      if (!problem) hold(document.nameOf(), takeDraft())
      if (problem || (document.confirm && !(await document.confirm(opened)))) return null
      const built = await buildBody()
      return built && { ...built, name: document.nameOf(), draft: takeDraft() }
    })
    if (saved) leave('已保存', () => goBackToPage(document.list), 700)
  }

  return { id, state, load, warehouses, isSaving, saveDocument }
}
