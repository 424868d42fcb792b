/*
 * Keeps the state of the cart page in step with the stored cart that the editor later takes. A
 * cart starts from the stored keys, so these must be written before the page opens; the warehouses
 * follow in the background and fill in lines that lack one. Edits build new lines and pass through
 * `saveCartLines`, which refreshes and stores them. Confirming stores the cart once more and goes
 * back to the page that takes it.
 */
import { shallowReactive } from 'vue'
import type { Warehouse } from '@/api/records'
import { fetchEnabledWarehouses, isStoreStock } from '@/api/warehouses'
import { showToast } from '@/platform/feedback'
import { goBack, pageStack, topPage, type Page } from '@/platform/pages'
import { goBackOrHome } from '@/utils/navigation'
import { readStorage, writeStorage } from '@/utils/storage'
import { isTrackedGoods } from '@/utils/tracking'
import { tidyQty } from '@/utils/numbers'
import {
  parseScanCart,
  SCAN_KEYS,
  storeScanCart,
  type ScanCartBatch,
  type ScanCartLine,
  type ScanTab,
} from './scan-hand-off'
import { isSingleDocument, refreshLine } from './scan-lines'

/**
 * Milliseconds in which another confirm is ignored; a double tap could otherwise go back twice.
 */
const CONFIRM_GAP = 1000

export interface ScanCart {
  page: Page
  /** Whose warehouses are offered; 0 for all. */
  storeId: number
  /** The editor that takes the cart. */
  biz: string
  /**
   * When true, `docType` is ignored and all lines show together.
   */
  isSingle: boolean
  /** Opened over the camera, which adds more. */
  isOverScanner: boolean
  tab: ScanTab
  /**
   * Replace the array instead of changing it or a line in place: the cart is only shallowly
   * reactive, so a push would not be noticed.
   */
  lines: ScanCartLine[]
  /**
   * Empty until the request is answered, and still empty when it fails.
   */
  warehouses: Warehouse[]
  search: string
  lastConfirm: number
}

/**
 * Undefined when the cart is the only page.
 */
const pageBelow = () => pageStack().at(-2)

/**
 * The page must already be on top of the stack, since the page below it is looked up here. The
 * cart is returned before its warehouses are there.
 */
export function initScanCart(page: Page): ScanCart {
  const biz = readStorage(SCAN_KEYS.biz)
  const cart = shallowReactive<ScanCart>({
    page,
    storeId: Number.parseInt(readStorage(SCAN_KEYS.store), 10) || 0,
    biz,
    isSingle: isSingleDocument(biz),
    isOverScanner: pageBelow()?.route === 'pages/common/scan-code',
    tab: (readStorage(SCAN_KEYS.tab) as ScanTab) || 'sale',
    lines: [],
    warehouses: [],
    search: '',
    lastConfirm: -CONFIRM_GAP,
  })
  loadScanCart(cart)
  void loadWarehouses(cart)
  return cart
}

/**
 * Stored lines that can't be parsed give an empty cart. The refreshed lines are not written back
 * until something changes.
 */
export function loadScanCart(cart: ScanCart) {
  cart.lines = (parseScanCart(readStorage(SCAN_KEYS.cart), 'scan-cart load') ?? []).map(refreshLine)
  autoSwitchCartTab(cart)
}

/** Every change is stored at once: the editor gets the cart however this page is left. */
function saveCartLines(cart: ScanCart, lines: ScanCartLine[]) {
  cart.lines = lines.map(refreshLine)
  storeScanCart(cart.lines)
}

// --- What is shown ---

export const linesOfDocument = ({ lines, isSingle, tab }: ScanCart) =>
  isSingle ? lines : lines.filter(({ docType }) => docType === tab)

/**
 * An empty search matches every line. Positions in this result are not the indexes that the edits
 * below take; those count in `cart.lines`.
 */
export function visibleLines(cart: ScanCart) {
  const wanted = cart.search.trim().toLowerCase()
  return linesOfDocument(cart).filter(
    ({ name, specText }) => name.toLowerCase().includes(wanted) || specText.toLowerCase().includes(wanted),
  )
}

export function switchCartTab(cart: ScanCart, tab: ScanTab) {
  if (tab === cart.tab) return
  // A search left over from the other tab could hide the lines of this one.
  cart.search = ''
  cart.tab = tab
  writeStorage(SCAN_KEYS.tab, tab)
}

/** An empty tab gives way to the one that has lines. */
function autoSwitchCartTab(cart: ScanCart) {
  // A single document never gets here with lines, because `linesOfDocument` then returns them all.
  if (cart.lines.length && !linesOfDocument(cart).length) {
    switchCartTab(cart, cart.tab === 'sale' ? 'return' : 'sale')
  }
}

// --- Warehouses ---

async function loadWarehouses(cart: ScanCart) {
  try {
    const warehouses = await fetchEnabledWarehouses(cart.storeId)
    // The editor may have taken the cart meanwhile.
    if (topPage() !== cart.page) return
    cart.warehouses = warehouses
    placeLines(cart)
  } catch (error) {
    // The cart stays usable without the list; its lines keep the warehouses they came with.
    console.warn('[scan-cart warehouses]', error)
  }
}

/** The store's own stock comes first, then any store's. */
export function defaultWarehouse(warehouses: readonly Warehouse[], storeId: number): Warehouse | undefined {
  // With stock of stores 5 and 6, in that order, `storeId` 6 takes the second, while 0 or an
  // unknown store takes the first. Without any store stock the first warehouse of the list serves,
  // and an empty list gives undefined.
  const ofStores = warehouses.filter(isStoreStock)
  return (
    ofStores.find((warehouse) => storeId > 0 && warehouse.storeId === storeId) ?? ofStores[0] ?? warehouses[0]
  )
}

function placeLines(cart: ScanCart) {
  const usual = defaultWarehouse(cart.warehouses, cart.storeId)
  if (!usual) return
  const placed = cart.lines.map((line) => {
    if (line.warehouseId <= 0) return { ...line, warehouseId: usual.id, warehouseName: usual.name }
    // A line that has a name, or whose warehouse is not in the list, gives no name here and stays
    // as it is.
    const name = !line.warehouseName && cart.warehouses.find(({ id }) => id === line.warehouseId)?.name
    return name ? { ...line, warehouseName: name } : line
  })
  // Untouched lines are still the same objects, so comparing references tells whether there is
  // anything to store.
  if (placed.some((line, at) => line !== cart.lines[at])) saveCartLines(cart, placed)
}

// --- Changes of a line ---

export type LineWarehouse = Pick<ScanCartLine, 'warehouseId' | 'warehouseName'>
export type LineEdit = Pick<ScanCartLine, 'price' | 'qty'> & LineWarehouse

/**
 * The index counts in all of `cart.lines`, whatever tab or search is active.
 */
const changeLine = (cart: ScanCart, index: number, change: (line: ScanCartLine) => ScanCartLine) =>
  saveCartLines(
    cart,
    cart.lines.map((line, at) => (at === index ? change(line) : line)),
  )

export const removeCartLine = (cart: ScanCart, index: number) =>
  saveCartLines(
    cart,
    cart.lines.filter((_, at) => at !== index),
  )

/** Serials and batches lie in one warehouse: a line that moves leaves them there. */
export function saveLineEdit(cart: ScanCart, index: number, edit: LineEdit) {
  // The document takes one at least of every line.
  if (edit.qty <= 0 && !isTrackedGoods(cart.lines[index]!)) {
    // Tracked goods don't come here: they may stand at 0 until serials or batches are chosen.
    removeCartLine(cart, index)
    return showToast('数量已清零，已移除该行')
  }
  changeLine(cart, index, (old) => {
    // Once set, the mark stays, even if a later edit brings the old price back.
    const line = { ...old, priceEdited: old.priceEdited || edit.price !== old.price }
    const isMoved = edit.warehouseId !== line.warehouseId
    const leaves = isMoved && (line.snList.length > 0 || line.batches.length > 0)
    if (!leaves) return { ...line, ...edit }
    showToast(`仓库已更换，请重新分配${line.snList.length ? '序列号' : '批次'}`, { duration: 2500 })
    // The zero must follow `edit`, which carries a quantity of its own for the serials or batches
    // that are now dropped.
    return { ...line, ...edit, qty: 0, snList: [], batches: [] }
  })
}

export const applyCartSerials = (cart: ScanCart, index: number, snList: string[], warehouse: LineWarehouse) =>
  changeLine(cart, index, (line) => ({ ...line, ...warehouse, snList, qty: snList.length }))

export function applyCartBatches(
  cart: ScanCart,
  index: number,
  picked: ReadonlyArray<Partial<ScanCartBatch>>,
  warehouse: LineWarehouse,
) {
  // A pick without a quantity counts as 0 and is dropped with the empty ones.
  const batches = picked
    .map(({ batchNo = '', quantity = 0, productionDate = '', expiryDate = 0 }) => ({
      batchNo,
      quantity,
      productionDate,
      expiryDate,
    }))
    .filter(({ quantity }) => quantity > 0)
  // Sums of fractions drift, as 0.1 + 0.2 gives 0.30000000000000004, so the total is tidied.
  const qty = tidyQty(batches.reduce((total, { quantity }) => total + quantity, 0))
  changeLine(cart, index, (line) => ({ ...line, ...warehouse, batches, qty }))
}

// --- Leaving ---

/** Straight to the editor, past the camera. */
export function confirmScanCart(cart: ScanCart) {
  const now = Date.now()
  if (now - cart.lastConfirm < CONFIRM_GAP) return
  // Set before the check for an empty cart, so a refused tap starts the gap too.
  cart.lastConfirm = now
  // Without the camera below, an empty cart passes: it tells the editor that all lines were
  // removed.
  if (!cart.lines.length && cart.isOverScanner) return showToast('请先扫码添加商品')
  storeScanCart(cart.lines)
  const depth = pageStack().length
  if (depth < 2) return goBackOrHome()
  // From editor, camera and cart, two steps reach the editor. With the camera at the bottom of the
  // stack there is only one step to go.
  void goBack(cart.isOverScanner && depth > 2 ? 2 : 1)
}
