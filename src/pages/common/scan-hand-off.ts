import { showToast } from '@/platform/feedback'
import type { Flag, TierPrices } from '@/api/records'
import { openPage } from '@/utils/navigation'
import { readUserInfo } from '@/utils/session'
import { readStorage, removeStorageKey, writeStorage } from '@/utils/storage'

/** What was scanned travels between the screens through the device's store, so that a reload loses nothing. */
export const SCAN_KEYS = {
  cart: 'scan_cart_sale',
  owner: 'scan_cart_owner',
  tab: 'scan_cart_doc',
  biz: 'scan_cart_biz',
  store: 'scan_cart_store',
  editMode: 'scan_cart_edit_mode',
  waitingEditor: 'scan_draft_pending',
  simplePick: 'scan_simple_pick',
  barcode: 'scan_barcode_result',
  pendingCode: 'scan_pending_code',
  pendingGoods: 'scan_pending_goods',
  createdCode: 'scan_created_code',
} as const

/** Goods that go out on the document, or come back. */
export type ScanTab = 'sale' | 'return'

export interface ScanCartBatch {
  batchNo: string
  quantity: number
  /** YYYY-MM-DD */
  productionDate: string
  /** Epoch seconds. */
  expiryDate: number
}

export interface ScanCartLine {
  /** See `cartLineKey`. */
  key: string
  docType: ScanTab
  /** Goods and SKU are 0 on a package's line, the package is 0 on the others. */
  goodsId: number
  skuId: number
  packageId: number
  isPackage: Flag
  name: string
  specText: string
  /** May hold several paths joined by ",". */
  image: string
  unitId: number
  unitName: string
  /** Base units in one of the line's unit. */
  rate: number
  purchasePrice: number
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
  /** 0 is not chosen yet. */
  warehouseId: number
  warehouseName: string
  price: number
  /** Typed in the cart: another customer doesn't change it. */
  priceEdited: boolean
  /** Packages: what it costs at each level, should another customer be chosen. */
  tierPrices: TierPrices
  priceText: string
  /** In the line's unit. Comes from the serials or batches where there are any: 0 until they are chosen. */
  qty: number
  qtyText: string
  amountText: string
  remark: string
  batches: ScanCartBatch[]
  snList: string[]
}

const emptyLine = (): ScanCartLine => ({
  key: '',
  docType: 'sale',
  goodsId: 0,
  skuId: 0,
  packageId: 0,
  isPackage: 0,
  name: '',
  specText: '',
  image: '',
  unitId: 0,
  unitName: '',
  rate: 1,
  purchasePrice: 0,
  enableSerial: 0,
  enableBatch: 0,
  enableShelfLife: 0,
  warehouseId: 0,
  warehouseName: '',
  price: 0,
  priceEdited: false,
  tierPrices: {},
  priceText: '0.00',
  qty: 0,
  qtyText: '0',
  amountText: '0.00',
  remark: '',
  batches: [],
  snList: [],
})

/** A cart line of what is known; `key` follows from it. */
export function newCartLine(fields: Partial<Omit<ScanCartLine, 'key'>>): ScanCartLine {
  const line = { ...emptyLine(), ...fields }
  return { ...line, key: cartLineKey(line) }
}

export const cartLineKey = ({
  docType,
  isPackage,
  packageId,
  skuId,
  unitId,
}: Pick<ScanCartLine, 'docType' | 'isPackage' | 'packageId' | 'skuId' | 'unitId'>): string =>
  isPackage ? `${docType}_pkg_${packageId}` : `${docType}_sku_${skuId}_${unitId}`

/** The lines of a stored cart; null for a text that is none. */
export function parseScanCart(text: string, tag: string): ScanCartLine[] | null {
  try {
    const lines = (JSON.parse(text || '[]') ?? []) as Array<Partial<ScanCartLine>>
    return lines.map((stored) => {
      const line = { ...emptyLine(), ...stored }
      return /^(sale|return)_/.test(line.key) ? line : { ...line, key: `${line.docType}_${line.key}` }
    })
  } catch (error) {
    console.warn(`[${tag}]`, error)
    return null
  }
}

export function storeScanCart(lines: readonly ScanCartLine[]) {
  writeStorage(SCAN_KEYS.cart, JSON.stringify(lines))
  writeStorage(SCAN_KEYS.owner, readOwner())
}

const readOwner = () => `${readUserInfo()?.tenantId ?? 0}:${readUserInfo()?.userId ?? 0}`

/** A cart that was left behind holds goods of the shop that it was scanned in, and of no other. */
const isOwnCart = () => [readOwner(), ''].includes(readStorage(SCAN_KEYS.owner))

// --- What an editor does ---

/** The editors that take a cart. Each names itself, so that no other takes it. */
export type ScanEditor =
  | 'sale'
  | 'preorder'
  | 'sale_return'
  | 'quote'
  | 'purchase'
  | 'purchase_preorder'
  | 'purchase_return'
  | 'transfer'
  | 'stocktake'
  | 'assembly'

const AT_PURCHASE_PRICE: ScanEditor[] = ['purchase', 'purchase_preorder', 'purchase_return', 'assembly']

/** The sale order's name is empty. */
const waitingAs = (editor: ScanEditor): string => (editor === 'sale' ? '' : editor)

/** Opens the camera. When the editor is shown again, `takeScanCart` has what was scanned. */
export function openScanPage(
  editor: ScanEditor,
  /** What new lines are priced at and taken from. */
  context: { levelId?: number; retailLevelId?: number; storeId?: number; warehouseId?: number } = {},
) {
  writeStorage(SCAN_KEYS.waitingEditor, waitingAs(editor))
  return openPage('pages/common/scan-code', {
    biz: editor === 'sale' ? null : editor,
    priceMode: AT_PURCHASE_PRICE.includes(editor) ? 'purchase' : null,
    ...context,
  })
}

/** For every show of an editor: the lines that came back, told to the user, or null when none did. */
export function takeScanCart(editor: ScanEditor): ScanCartLine[] | null {
  if (readStorage(SCAN_KEYS.waitingEditor) !== waitingAs(editor)) return null
  removeStorageKey(SCAN_KEYS.waitingEditor)
  const text = readStorage(SCAN_KEYS.cart)
  if (!text) return null
  removeStorageKey(SCAN_KEYS.cart)
  if (!isOwnCart()) return null
  const lines = parseScanCart(text, 'scan cart')
  if (lines) showToast(`已带回 ${lines.length} 条`)
  return lines
}

/** The sale order's goods that come back, to be changed in the cart. Make them with `newCartLine`. */
export function openReturnCart(lines: readonly ScanCartLine[], storeId: number) {
  storeScanCart(lines)
  removeStorageKey(SCAN_KEYS.waitingEditor)
  writeStorage(SCAN_KEYS.editMode, 'return')
  writeStorage(SCAN_KEYS.tab, 'return')
  writeStorage(SCAN_KEYS.store, String(storeId))
  return openPage('pages/common/scan-cart')
}

/** True once after `openReturnCart`, asked before `takeScanCart`: its return lines replace those of the order. */
export function takeReturnEdit(): boolean {
  const mode = readStorage(SCAN_KEYS.editMode)
  if (mode) removeStorageKey(SCAN_KEYS.editMode)
  return mode === 'return'
}

// --- One goods for a document that has only one ---

export interface SimpleScanPick {
  goodsId: number
  skuId: number
  name: string
  specText: string
  goodsCode: string
  image: string
  unitId: number
  unitName: string
  qty: number
}

export const openSimpleScan = (biz: 'assembly' | 'disassembly' | 'bom') =>
  openPage('pages/common/scan-code', { mode: 'simple', biz })

/** For every show of the editor: the goods that was scanned, or null. */
export function takeSimplePick(): SimpleScanPick | null {
  const text = readStorage(SCAN_KEYS.simplePick)
  if (!text) return null
  removeStorageKey(SCAN_KEYS.simplePick)
  try {
    const pick = JSON.parse(text) as SimpleScanPick | null
    if (pick?.skuId || pick?.goodsId) return pick
    showToast('扫码数据无效，请重新扫描')
  } catch {
    showToast('扫码数据解析失败')
  }
  return null
}

// --- Goods made from a code that the catalogue lacks ---

/** What is publicly known of the code; empty texts and 0 where nothing is. */
export interface PendingScanGoods {
  barcode: string
  name: string
  /** A full address. */
  image: string
  price: number
  spec: string
}

export const storePendingGoods = (goods: PendingScanGoods) =>
  writeStorage(SCAN_KEYS.pendingGoods, JSON.stringify(goods))

/** For the goods form that was opened with `from` "scan": what it begins with. */
export function takePendingGoods(): PendingScanGoods | null {
  const text = readStorage(SCAN_KEYS.pendingGoods)
  removeStorageKey(SCAN_KEYS.pendingGoods)
  try {
    return JSON.parse(text || 'null') as PendingScanGoods | null
  } catch (error) {
    console.warn('[goods scan pending]', error)
    return null
  }
}

/** Whether the goods form goes back to the screen that it was opened from, instead of to the list. */
export const isGoodsAwaited = (from: string): boolean =>
  from === 'scan' || readStorage(SCAN_KEYS.pendingCode) !== ''

/** A scanning screen that waits for it looks the new goods up as if it had been scanned. */
export function handBackCreatedCode(from: string, barcode: string) {
  const isScreenWaiting = from === 'scan' && readStorage(SCAN_KEYS.pendingCode) !== ''
  if (isScreenWaiting && barcode.trim()) writeStorage(SCAN_KEYS.createdCode, barcode.trim())
}
