import { shallowReactive } from 'vue'
import { fetchPriceLevels } from '@/api/customers'
import { fetchSkuAll } from '@/api/goods'
import { fetchPackageList } from '@/api/packages'
import type { PackageRow, PricedUnit, SkuRow } from '@/api/records'
import { emitAppEvent } from '@/platform/events'
import { showToast, vibrateShort } from '@/platform/feedback'
import { topPage, type Page } from '@/platform/pages'
import { goBackOrHome, openPage } from '@/utils/navigation'
import { pickRetailLevelId, priceAtLevel } from '@/utils/price-levels'
import { readStorage, removeStorageKey, writeStorage } from '@/utils/storage'
import { isTrackedGoods } from '@/utils/tracking'
import { tidyQty } from '@/utils/numbers'
import { createRepeatFilter } from './repeat-filter'
import {
  newCartLine,
  parseScanCart,
  SCAN_KEYS,
  storePendingGoods,
  storeScanCart,
  type PendingScanGoods,
  type ScanCartLine,
  type ScanTab,
  type SimpleScanPick,
} from './scan-hand-off'
import { isSingleDocument, refreshLine } from './scan-lines'

const TRACKED_REFUSED = '该商品启用了批次/序列号/保质期，不能在此添加'
const PACKAGE_REFUSED = '这是套餐的条码，此处只能添加商品'
/** A second tap on finish that soon means the first. */
const FINISH_GAP = 1000

/** The documents that hold packages; '' is the sale order. */
const WITH_PACKAGES = ['', 'preorder', 'sale_return', 'quote']

/** What the scanning screen knows. */
export interface Scanner {
  page: Page
  levelId: number
  retailLevelId: number
  warehouseId: number
  /** The editor that opened it; empty for the sale order. */
  biz: string
  atPurchasePrice: boolean
  /** "simple" hands back one goods, "barcode" one code; neither has a cart. */
  mode: string
  tab: ScanTab
  lines: ScanCartLine[]
  /** The line that was scanned last. */
  lastKey: string
  /** The code that is being looked up: one at a time. */
  lookup: Promise<void> | null
  /** What was asked for is handed back, the page is about to close. */
  isDone: boolean
  /** A code that the catalogue lacks, and whether its sheet is open. */
  unlistedCode: string
  isUnlisted: boolean
  /** Finish was tapped while a code was still being looked up. */
  isFinishing: boolean
  lastFinish: number
  filter: ReturnType<typeof createRepeatFilter>
}

const numberOf = (text: string | undefined) => Number.parseInt(text ?? '', 10) || 0

export function initScanPage(page: Page): Scanner {
  const { query } = page
  // A form asks for one code, perhaps above a scanning screen whose cart waits for new goods.
  if (query.mode !== 'barcode') {
    // What an earlier run left must not come in with this one.
    for (const key of [SCAN_KEYS.cart, SCAN_KEYS.editMode, SCAN_KEYS.createdCode]) removeStorageKey(key)
    writeStorage(SCAN_KEYS.store, String(Math.max(0, numberOf(query.storeId))))
    writeStorage(SCAN_KEYS.tab, 'sale')
  }
  const scanner = shallowReactive<Scanner>({
    page,
    levelId: numberOf(query.levelId),
    retailLevelId: numberOf(query.retailLevelId),
    warehouseId: numberOf(query.warehouseId),
    biz: query.biz ?? '',
    atPurchasePrice: query.priceMode === 'purchase',
    mode: query.mode === 'simple' || query.mode === 'barcode' ? query.mode : '',
    tab: 'sale',
    lines: [],
    lastKey: '',
    lookup: null,
    isDone: false,
    unlistedCode: '',
    isUnlisted: false,
    isFinishing: false,
    lastFinish: -FINISH_GAP,
    filter: createRepeatFilter(),
  })
  void loadRetailLevel(scanner)
  return scanner
}

/** Goods without a price at the party's level would come in for nothing otherwise. */
async function loadRetailLevel(scanner: Scanner) {
  if (scanner.mode || scanner.atPurchasePrice || scanner.retailLevelId > 0) return
  try {
    scanner.retailLevelId = pickRetailLevelId((await fetchPriceLevels(1, 100))?.list ?? [])
  } catch (error) {
    console.warn('[scan price levels]', error)
  }
}

export const hasTabs = ({ mode, biz }: Scanner) => !mode && !isSingleDocument(biz)
export const linesOfTab = ({ lines, tab }: Scanner) => lines.filter(({ docType }) => docType === tab)

/** A reply for a page that was left must not fill a cart that the editor has taken. */
const isOpen = ({ page }: Scanner) => topPage() === page

function leave(scanner: Scanner) {
  if (isOpen(scanner)) goBackOrHome()
}

// --- Codes ---

/** The camera read a code, again and again while it is held before it. */
export function acceptScannedCode(scanner: Scanner, text: string) {
  const code = text.trim()
  const isBlocked = scanner.isUnlisted || scanner.isDone || scanner.lookup !== null
  if (code && scanner.filter.accept(code, Date.now(), isBlocked)) void resolveScannedCode(scanner, code)
}

export async function resolveScannedCode(scanner: Scanner, code: string) {
  // For boxes that take new barcodes and serials: the catalogue need not know the code.
  if (scanner.mode === 'barcode') return returnBarcodeResult(scanner, code)
  scanner.lookup = lookUp(scanner, code)
  await scanner.lookup
  scanner.lookup = null
}

async function lookUp(scanner: Scanner, code: string) {
  let tag = 'scan goods'
  try {
    const match = matchSku((await fetchSkuAll({ name: code }))?.list ?? [], code)
    if (match) {
      await loadRetailLevel(scanner)
      if (isOpen(scanner)) takeSku(scanner, match)
      return
    }
    tag = 'scan pkg'
    const packages = await fetchPackageList({ keyword: code, status: 2, page: 1, size: 8 })
    const found = packages?.list?.find(({ barcode }) => barcode === code)
    if (found) await loadRetailLevel(scanner)
    if (!isOpen(scanner)) return
    if (found) addScannedPackageLine(scanner, found)
    else openUnlistedCodeSheet(scanner, code)
  } catch (error) {
    console.warn(`[${tag}]`, error)
  }
}

interface SkuMatch {
  sku: SkuRow
  unit: PricedUnit
}

/** The unit that carries the code; a SKU's own code stands for its first unit. */
export function matchSku(rows: readonly SkuRow[], code: string): SkuMatch | null {
  for (const sku of rows) {
    const units = sku.units ?? []
    const unit =
      units.find(({ barcode }) => barcode === code) ?? (sku.barcode === code ? units[0] : undefined)
    if (unit) return { sku, unit }
  }
  return null
}

function takeSku(scanner: Scanner, match: SkuMatch) {
  // Neither of them can hold serials or batches: the stock would fall while the serials stay.
  const isRefused = (scanner.mode === 'simple' || scanner.biz === 'assembly') && isTrackedGoods(match.sku)
  if (isRefused) showToast(TRACKED_REFUSED, { duration: 2500 })
  else if (scanner.mode === 'simple') pickForSimpleMode(scanner, match)
  else addScannedSkuLine(scanner, match)
}

function pickForSimpleMode(scanner: Scanner, { sku, unit }: SkuMatch) {
  scanner.isDone = true
  const pick: SimpleScanPick = {
    goodsId: sku.goodsId,
    skuId: sku.skuId,
    name: sku.name,
    specText: sku.skuKey || sku.spec,
    goodsCode: sku.goodsCode || sku.code,
    image: sku.skuImage || sku.image,
    unitId: unit.unitId ?? 0,
    unitName: unit.unitName ?? '',
    qty: 1,
  }
  writeStorage(SCAN_KEYS.simplePick, JSON.stringify(pick))
  showToast('已选择，返回中', { duration: 800 })
  setTimeout(() => leave(scanner), 400)
}

function returnBarcodeResult(scanner: Scanner, code: string) {
  scanner.isDone = true
  vibrateShort()
  writeStorage(SCAN_KEYS.barcode, code)
  emitAppEvent('scan-barcode-result', code)
  showToast('已扫描', { duration: 600 })
  setTimeout(() => leave(scanner), 300)
}

// --- The cart ---

const rateOf = ({ rate }: PricedUnit) => rate ?? 1

/** A carton's code adds what is in it, in the unit that the goods are counted in. Less than one has no serial. */
export function countedUnit({ sku, unit }: SkuMatch): { unit: PricedUnit; step: number } {
  const isCounted = sku.enableSerial === 1 ? rateOf(unit) === 1 : rateOf(unit) <= 1
  const base = !isCounted && sku.units.find((other) => rateOf(other) === 1 && (other.unitId ?? 0) > 0)
  return base ? { unit: base, step: rateOf(unit) } : { unit, step: 1 }
}

export function priceForUnit(
  { atPurchasePrice, levelId, retailLevelId }: Pick<Scanner, 'atPurchasePrice' | 'levelId' | 'retailLevelId'>,
  unit: PricedUnit,
): number {
  return atPurchasePrice ? (unit.purchasePrice ?? 0) : priceAtLevel(unit, levelId, retailLevelId)
}

function addScannedSkuLine(scanner: Scanner, match: SkuMatch) {
  const { sku } = match
  const { unit, step } = countedUnit(match)
  const tracked = isTrackedGoods(sku)
  const line = newCartLine({
    docType: scanner.tab,
    goodsId: sku.goodsId,
    skuId: sku.skuId,
    name: sku.name,
    specText: sku.skuKey || sku.spec,
    image: sku.skuImage || sku.image,
    unitId: unit.unitId,
    unitName: unit.unitName,
    rate: rateOf(unit),
    purchasePrice: unit.purchasePrice ?? 0,
    enableSerial: sku.enableSerial,
    enableBatch: sku.enableBatch,
    enableShelfLife: sku.enableShelfLife,
    warehouseId: scanner.warehouseId,
    price: priceForUnit(scanner, unit),
    // Comes from the serials or batches that are chosen in the cart.
    qty: tracked ? 0 : step,
  })
  if (addLine(scanner, line)) showToast(tracked ? '需分配批次/序列号' : '已添加', { duration: 600 })
}

function addScannedPackageLine(scanner: Scanner, pack: PackageRow) {
  if (!(pack.id > 0)) return
  if (scanner.mode || !WITH_PACKAGES.includes(scanner.biz)) {
    return showToast(PACKAGE_REFUSED, { duration: 2500 })
  }
  const line = newCartLine({
    docType: scanner.tab,
    packageId: pack.id,
    isPackage: 1,
    name: pack.name,
    image: pack.image,
    unitId: pack.unitId,
    unitName: pack.unitName,
    warehouseId: scanner.warehouseId,
    price: priceAtLevel(pack, scanner.levelId, scanner.retailLevelId) || pack.retailPrice || 0,
    tierPrices: pack.tierPrices ?? {},
    qty: 1,
  })
  if (addLine(scanner, line)) showToast('已添加套餐', { duration: 600 })
}

/** False when the cart has such a line already: it grows by the new one's quantity. */
function addLine(scanner: Scanner, line: ScanCartLine): boolean {
  vibrateShort()
  const known = scanner.lines.some(({ key }) => key === line.key)
  scanner.lines = known
    ? scanner.lines.map((old) => (old.key === line.key ? { ...old, qty: tidyQty(old.qty + line.qty) } : old))
    : [...scanner.lines, line]
  scanner.lastKey = line.key
  recomputeScanCart(scanner)
  return !known
}

function recomputeScanCart(scanner: Scanner) {
  scanner.lines = scanner.lines.map(refreshLine)
  saveScanCart(scanner)
}

function saveScanCart({ mode, lines }: Scanner) {
  // An editor tells of every cart that comes back: one that never held a line is none.
  if (!mode && (lines.length || readStorage(SCAN_KEYS.cart))) storeScanCart(lines)
}

function showLastLine(scanner: Scanner) {
  scanner.lastKey = linesOfTab(scanner).at(-1)?.key ?? ''
}

export function switchScanTab(scanner: Scanner, tab: ScanTab) {
  if (tab === scanner.tab) return
  scanner.tab = tab
  // The cart is read again when the program comes back to the front: in the tab it was in.
  writeStorage(SCAN_KEYS.tab, tab)
  showLastLine(scanner)
  recomputeScanCart(scanner)
}

/** For every show but the first: the cart as it was left, and goods that were made of a scanned code. */
export function restoreScanCart(scanner: Scanner) {
  if (scanner.mode === 'barcode') return
  const created = readStorage(SCAN_KEYS.createdCode)
  removeStorageKey(SCAN_KEYS.createdCode)
  removeStorageKey(SCAN_KEYS.pendingCode)
  if (created) {
    // The goods may still lie before the camera: they count once.
    scanner.filter.accept(created, Date.now(), false)
    return void resolveScannedCode(scanner, created)
  }
  const lines = parseScanCart(readStorage(SCAN_KEYS.cart), 'scan load draft')
  if (scanner.mode || !lines) return
  scanner.lines = lines
  scanner.tab = (readStorage(SCAN_KEYS.tab) as ScanTab) || scanner.tab
  showLastLine(scanner)
  recomputeScanCart(scanner)
}

function handOver(scanner: Scanner) {
  saveScanCart(scanner)
  writeStorage(SCAN_KEYS.tab, scanner.tab)
  writeStorage(SCAN_KEYS.biz, scanner.biz || 'sale')
}

export async function openScanCart(scanner: Scanner) {
  // What was just scanned comes along.
  await scanner.lookup
  if (scanner.isUnlisted || !isOpen(scanner) || !linesOfTab(scanner).length) return
  handOver(scanner)
  await openPage('pages/common/scan-cart')
}

export async function finishScanning(scanner: Scanner) {
  const now = Date.now()
  if (scanner.isFinishing || now - scanner.lastFinish < FINISH_GAP) return
  scanner.lastFinish = now
  scanner.isFinishing = true
  await scanner.lookup
  scanner.isFinishing = false
  if (scanner.isUnlisted || !isOpen(scanner)) return
  if (!scanner.lines.length) return showToast('请先扫码添加商品')
  handOver(scanner)
  goBackOrHome()
}

// --- Codes that the catalogue lacks ---

function openUnlistedCodeSheet(scanner: Scanner, code: string) {
  vibrateShort()
  scanner.unlistedCode = code
  scanner.isUnlisted = true
}

export function createGoodsFromCode(scanner: Scanner, facts: Omit<PendingScanGoods, 'barcode'>) {
  const barcode = scanner.unlistedCode
  writeStorage(SCAN_KEYS.pendingCode, barcode)
  storePendingGoods({ barcode, ...facts })
  scanner.isUnlisted = false
  void openPage('pages/goods/form', { from: 'scan', barcode })
}
