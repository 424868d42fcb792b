/*
 * Ties a document's warehouses and accounts to its store. selectStore empties both lists and loads
 * them side by side; the warehouse reply sets the document's warehouse and then moves lines, the
 * account reply presets an account. What has to wait between these steps is kept on the editor:
 * linesToMove says which lines still have to go, and the two loaded flags tell an empty list from
 * one that hasn't arrived. A failed load is logged and leaves its flag false.
 */
import { fetchAccounts, presetAccount, withAccount } from '@/api/accounts'
import { fetchAllWarehouses } from '@/api/lists'
import { showToast } from '@/platform/feedback'
import { useLatest } from '@/utils/latest'
import { hasAllocation, isTracked, type DocumentLine } from './document-line'
import { movesStock } from './editor-kinds'
import { isOn, type Editor } from './editor-state'
import { refreshTotals } from './totals'

/**
 * Keyed by the heldStock object, so that object has to stay the same for as long as the editor
 * lives. With a new one, a late reply for the former store would still pass as the latest.
 */
const latests = new WeakMap<Editor['heldStock'], ReturnType<typeof useLatest>>()
/** One store at a time: what belongs to the one before is dropped when it comes. */
function beginStore({ heldStock }: Editor) {
  const latest = latests.get(heldStock) ?? useLatest()
  latests.set(heldStock, latest)
  return latest()
}

export const getWarehouseName = ({ warehouses }: Editor, id: number): string =>
  warehouses.find((warehouse) => warehouse.id === id)?.name ?? '--'

/** Makes a store the document's, with its warehouses and accounts. `byHand`: the lines go there too. */
export async function selectStore(editor: Editor, storeId: number, byHand: boolean) {
  // An id that isn't listed leaves the document's store as it is, and the loads below then run for
  // that one.
  const store = editor.stores.find(({ id }) => id === storeId)
  if (store) Object.assign(editor, { storeId, storeName: store.name })
  // Set before the loads start, because applyStoreWarehouse reads it as soon as the warehouses
  // arrive.
  if (byHand) editor.linesToMove = 'all'
  const isLatest = beginStore(editor)
  Object.assign(editor, { warehouses: [], warehousesLoaded: false, accounts: [], accountsLoaded: false })
  // Lets the new store's default replace the account. A refund account that was chosen separately
  // is kept.
  if (byHand) editor.accountChosen = false
  await Promise.all([loadWarehouses(editor, isLatest), loadAccounts(editor, isLatest)])
}

async function loadWarehouses(editor: Editor, isLatest: () => boolean) {
  try {
    const warehouses = await fetchAllWarehouses(1, 1, editor.storeId)
    // Checked after the wait and before anything is written: another store may have been selected
    // in the meantime.
    if (!isLatest()) return
    editor.warehouses = warehouses
    editor.warehousesLoaded = true
    applyStoreWarehouse(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} warehouse scope]`, error)
  }
}

/** The store's own stock, else the user's default, else the first. */
export function pickStoreWarehouse({ warehouses, storeId, preference }: Editor): number {
  // With storeId 5 and two warehouses of type 2, one of store 9 and one of store 5, the second
  // wins. Without it the one of store 9 is taken, even before the user's default.
  const own = warehouses.filter(({ warehouseType }) => warehouseType === 2)
  const preferred = isOn(preference.enableDefaultWarehouse) ? preference.defaultWarehouseId : 0
  const found =
    own.find((warehouse) => storeId > 0 && warehouse.storeId === storeId) ??
    own[0] ??
    warehouses.find(({ id }) => id === preferred) ??
    warehouses[0]
  // 0 stands for no warehouse; fixLineWarehouses then leaves the lines alone and linesToMove
  // pending.
  return found?.id ?? 0
}

export function applyStoreWarehouse(editor: Editor) {
  // A warehouse that is still listed stays, unless the whole document moves to another store.
  const isListed = editor.warehouses.some(({ id }) => id === editor.warehouseId)
  if (editor.linesToMove === 'all' || !isListed) editor.warehouseId = pickStoreWarehouse(editor)
  fixLineWarehouses(editor)
}

/** Lines go along with a store change, and out of warehouses that are no more. */
export function fixLineWarehouses(editor: Editor) {
  const { warehouseId, linesToMove, warehouses, warehousesLoaded } = editor
  // Returns before linesToMove is reset, so the move is still carried out by a later call, once
  // there is a warehouse to go to.
  if (linesToMove === 'none' || !warehousesLoaded || warehouseId <= 0) return
  editor.linesToMove = 'none'
  const known = new Set(warehouses.map(({ id }) => id))
  moveLines(
    editor,
    editor.lines.filter((line) => linesToMove === 'all' || !known.has(line.warehouseId)),
  )
}

/** Serials and batches lie in a warehouse: a line that leaves it leaves them there. */
export function leaveAllocation(
  editor: Editor,
  line: Pick<DocumentLine, 'snList' | 'batches' | 'quantity'> & Parameters<typeof isTracked>[0],
): boolean {
  if (!hasAllocation(line)) return false
  line.snList = []
  line.batches = []
  // The quantity goes with the serials or batches only in kinds that move stock; elsewhere it
  // stays. computeOrderTotals lets tracked lines stand at 0, while it raises others to at least 1.
  if (movesStock(editor.kind) && isTracked(line)) line.quantity = 0
  return true
}

function moveLines(editor: Editor, lines: DocumentLine[]) {
  const { warehouseId, kind } = editor
  let emptied = 0
  for (const line of lines) {
    if (line.warehouseId === warehouseId) continue
    line.warehouseId = warehouseId
    if (leaveAllocation(editor, line)) emptied++
  }
  // Needed even when no allocation was lost: a cost belongs to a warehouse, so moved lines have
  // theirs loaded again where gross profit is shown.
  refreshTotals(editor)
  if (!emptied) return
  const name = getWarehouseName(editor, warehouseId)
  const what = movesStock(kind) ? '行需重新分配批次/序列号' : '行的批次/序列号已清空（可重新分配）'
  showToast(`仓库已重置为「${name}」，${emptied} ${what}`, { duration: 3000 })
}

// --- Accounts ---

async function loadAccounts(editor: Editor, isLatest: () => boolean) {
  // Quotes never get accountsLoaded, which also makes pickDefaultAccount do nothing for them.
  if (editor.kind.role === 'quote') return
  try {
    const accounts = await fetchAccounts(editor.storeId)
    if (!isLatest()) return
    editor.accounts = accounts
    editor.accountsLoaded = true
    pickDefaultAccount(editor)
  } catch (error) {
    console.warn(`[${editor.kind.tag} accounts]`, error)
  }
}

/** Until somebody chooses. A saved document's account stays, whatever became of it. */
export function pickDefaultAccount(editor: Editor) {
  // Called both when the settings arrive and when the accounts do. Whichever comes last finds the
  // preference and the list together, so the order of the replies doesn't matter.
  if (!editor.accountsLoaded) return
  if (editor.accountChosen && editor.accountId > 0) {
    editor.accounts = withAccount(editor.accounts, editor.accountId)
    return
  }
  const { preference } = editor
  const preferred = isOn(preference.enableDefaultReceiptAccount) ? preference.defaultReceiptAccountId : 0
  setAccount(editor, presetAccount(editor.accounts, preferred)?.id ?? 0)
}

function setAccount(editor: Editor, id: number) {
  editor.accountId = id
  // The refund account follows until it is chosen itself: account 7 sets both to 7; after refund
  // account 9 is chosen, account 8 leaves the 9.
  if (!editor.refundAccountChosen) editor.refundAccountId = id
}

export function chooseAccount(editor: Editor, id: number) {
  editor.accountChosen = true
  setAccount(editor, id)
}

export function chooseRefundAccount(editor: Editor, id: number) {
  editor.refundAccountChosen = true
  editor.refundAccountId = id
}
