import { fetchEnabledWarehouses, isStoreStock } from '@/api/warehouses'
import { showToast } from '@/platform/feedback'
import { askFirst } from '@/utils/request-gate'
import { loadAccounts } from './accounts'
import { allocatedQuantity, type DocumentLine } from './document-line'
import { hasWarehouses, isTrackedLine, type Editor } from './editor-state'
import { refreshTotals } from './totals'

export const getWarehouseName = ({ warehouses }: Editor, id: number): string =>
  warehouses.find((warehouse) => warehouse.id === id)?.name ?? '--'

/** An edited document stays in its store, whatever became of it since. */
export const withOwnStore = ({ ownStore }: Editor, stores: Editor['stores']): Editor['stores'] =>
  !ownStore || stores.some(({ id }) => id === ownStore.id) ? stores : [...stores, ownStore]

/** A return that belongs to an order stays in the order's store. */
export function openStorePicker(editor: Editor) {
  const { fixedStore } = editor.kind.texts
  if (fixedStore && editor.sourceId) showToast(fixedStore)
  else editor.optionSheetMode = 'store'
}

export const hasWarehouse = ({ warehouses }: Editor, id: number): boolean =>
  warehouses.some((warehouse) => warehouse.id === id)

/** Makes the store the document's. By hand, the lines follow it. */
export function selectStore(editor: Editor, storeId: number, byHand: boolean) {
  editor.storeId = storeId
  editor.storeChangedByHand ||= byHand
  editor.warehouses = []
  editor.accounts = []
  if (byHand) editor.accountChosen = false
  editor.loads.warehouses = loadWarehouses(editor)
  editor.loads.accounts = loadAccounts(editor)
}

export async function loadWarehouses(editor: Editor) {
  const isLatest = editor.latest.warehouses()
  editor.warehousesState = 'loading'
  try {
    const warehouses = await askFirst(() => fetchEnabledWarehouses(editor.storeId))
    if (!isLatest()) return
    editor.warehouses = warehouses
    editor.warehousesState = 'ready'
    applyStoreWarehouse(editor)
  } catch (error) {
    if (!isLatest()) return
    console.warn(`[${editor.kind.tag} warehouse scope]`, error)
    editor.warehousesState = 'failed'
  }
}

/** The store's own stock, else another store's, else the user's default, else the first. */
export function pickStoreWarehouse(editor: Editor): number {
  const { warehouses, storeId, preference } = editor
  const own = warehouses.filter(isStoreStock)
  const { enableDefaultWarehouse, defaultWarehouseId = 0 } = preference
  const preferred = enableDefaultWarehouse === 1 && hasWarehouse(editor, defaultWarehouseId)
  return (
    own.find((warehouse) => warehouse.storeId === storeId)?.id ??
    own[0]?.id ??
    (preferred ? defaultWarehouseId : (warehouses[0]?.id ?? 0))
  )
}

function applyStoreWarehouse(editor: Editor) {
  const { storeChangedByHand, warehouseId } = editor
  if (storeChangedByHand || !hasWarehouse(editor, warehouseId))
    editor.warehouseId = pickStoreWarehouse(editor)
  editor.storeChangedByHand = false
  if (editor.warehouseId && storeChangedByHand) moveLines(editor)
  else fixLineWarehouses(editor)
}

/** Serials and batches lie in the warehouse that a line leaves. True when it held any. */
export function emptyAllocation(line: Pick<DocumentLine, 'snList' | 'batches'>): boolean {
  const held = allocatedQuantity(line) !== null
  line.snList = []
  line.batches = []
  return held
}

function moveLines(editor: Editor) {
  let emptied = 0
  // What comes back brings its serials and batches along.
  for (const line of editor.returnLines) line.warehouseId = editor.warehouseId
  for (const line of editor.lines) {
    if (line.warehouseId === editor.warehouseId) continue
    line.warehouseId = editor.warehouseId
    if (!emptyAllocation(line)) continue
    if (isTrackedLine(editor, line)) line.quantity = 0
    emptied += 1
  }
  refreshTotals(editor)
  if (!emptied) return
  const name = getWarehouseName(editor, editor.warehouseId)
  const what = hasWarehouses(editor) ? '需重新分配批次/序列号' : '的批次/序列号已清空（可重新分配）'
  showToast(`仓库已重置为「${name}」，${emptied} 行${what}`, { duration: 3000 })
}

/** Lines without a warehouse get the document's; those of a loaded document also when the store lacks theirs. */
export function fixLineWarehouses(editor: Editor) {
  const { warehouseId, warehousesState, pendingWarehouseFix } = editor
  if (warehousesState !== 'ready' || !warehouseId) return
  for (const line of [...editor.lines, ...editor.pendingPicks]) {
    const isLost = pendingWarehouseFix && !hasWarehouse(editor, line.warehouseId)
    if (!line.warehouseId || isLost) line.warehouseId = warehouseId
  }
  editor.pendingWarehouseFix = false
  refreshTotals(editor)
}
