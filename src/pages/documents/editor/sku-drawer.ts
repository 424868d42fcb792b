import { fetchSaleOrderPriceSummary } from '@/api/sales'
import type { PricedUnit, PriceSummary, SkuRow } from '@/api/records'
import { confirm, showToast } from '@/platform/feedback'
import { roundToCents } from '@/utils/numbers'
import { findMainUnit, formatMultiUnitQty, sortUnitsByRate } from '@/utils/units'
import {
  allocatedQuantity,
  computeLineAmount,
  copyBatches,
  lineFromSku,
  newLine,
  normalizeLineDiscount,
  type DocumentLine,
} from './document-line'
import { hasWarehouses, isTrackedLine, isTradedBefore, type Editor, type SkuDrawerRow } from './editor-state'
import { addLineOrPending, fetchSkus, findAnyLineBySku, removeLine } from './lines'
import { findPoolSku, findPoolSkuUnit, getReferencePrice, isOwnPrice } from './prices'
import { emptyAllocation, hasWarehouse, pickStoreWarehouse } from './stores'
import { refreshTotals } from './totals'
import { exceedsStock, getSkuStock, loadWarehouseStock, STOCK_EXCEEDED } from './warehouse-stock'

// --- Opening ---

/**
 * Each piece has its own serial: two of them are two pieces, never two cartons. A line that came in cartons has both,
 * so that it can be changed to pieces.
 */
const unitsToChoose = ({ units = [], enableSerial }: SkuRow, line?: DocumentLine): PricedUnit[] =>
  sortUnitsByRate(
    units.filter(({ unitId, rate = 1 }) => enableSerial !== 1 || rate === 1 || unitId === line?.unitId),
  )

/** A unit that the goods no longer have stays on the lines that use it. */
const unitOfLine = (editor: Editor, line: DocumentLine): PricedUnit => {
  const { unitId, unitName, rate, purchasePrice } = line
  return findPoolSkuUnit(editor, line.skuId, unitId) ?? { unitId, unitName, rate, purchasePrice }
}

const rowFromLine = (editor: Editor, line: DocumentLine): SkuDrawerRow => ({
  skuId: line.skuId,
  sku: findPoolSku(editor, line.skuId),
  line,
  specText: line.specText,
  image: line.image,
  unit: unitOfLine(editor, line),
  enableSerial: line.enableSerial,
  enableBatch: line.enableBatch,
  enableShelfLife: line.enableShelfLife,
  price: line.price,
  priceEdited: line.priceEdited,
  discount: line.discount,
  qty: line.quantity,
  snList: [...line.snList],
  batches: copyBatches(line.batches),
  costPrice: line.costPrice,
  isTouched: false,
})

function rowFromSku(editor: Editor, sku: SkuRow, unitId: number): SkuDrawerRow {
  const unit = findPoolSkuUnit(editor, sku.skuId, unitId) ?? findMainUnit(sku)
  const line = { ...lineFromSku(sku, unit), price: getReferencePrice(editor, unit), quantity: 0 }
  return { ...rowFromLine(editor, line), line: undefined }
}

/** Every variant of the goods gets a row. What the document holds of it already stands there. */
export function openSkuDrawer(editor: Editor, goods: { goodsId: number; name: string; image: string }) {
  const skus = [...editor.skuPool.values()].filter(({ goodsId }) => goodsId === goods.goodsId)
  const lines = skus.map(({ skuId }) => findAnyLineBySku(editor, skuId))
  const first = lines.find(Boolean)
  const units = skus[0] ? unitsToChoose(skus[0]) : []
  const isKnown = units.some(({ unitId }) => unitId === first?.unitId)
  const unitId = (isKnown ? first?.unitId : findMainUnit(skus[0])?.unitId) ?? 0
  const rows = skus.map((sku, at) => {
    const line = lines[at]
    return line ? rowFromLine(editor, line) : rowFromSku(editor, sku, unitId)
  })
  const [only] = rows
  // Whoever opens it wants one at least.
  if (rows.length === 1 && only && !only.line && !isTrackedLine(editor, only)) {
    only.qty = 1
    only.isTouched = true
  }
  open(editor, {
    editedLine: undefined,
    drawerGoodsId: goods.goodsId,
    drawerGoodsName: goods.name,
    drawerImage: goods.image,
    drawerUnits: units,
    drawerUnitId: unitId,
    drawerWarehouseId: first?.warehouseId || pickStoreWarehouse(editor),
    drawerRemark: '',
    drawerRows: rows,
  })
}

export function openLineEditor(editor: Editor, line: DocumentLine) {
  const { unitId, goodsId, warehouseId, remark } = line
  const row = rowFromLine(editor, line)
  open(editor, {
    editedLine: line,
    drawerGoodsId: goodsId,
    drawerGoodsName: line.name,
    drawerImage: line.image,
    drawerUnits: row.sku ? unitsToChoose(row.sku, line) : [row.unit],
    drawerUnitId: unitId,
    drawerWarehouseId: warehouseId || pickStoreWarehouse(editor),
    drawerRemark: remark,
    drawerRows: [row],
  })
  if (!row.sku && !line.isPackage) void learnUnits(editor, line)
}

/** Goods that were scanned, or stand on an old document, may not have been met yet. */
async function learnUnits(editor: Editor, line: DocumentLine) {
  try {
    await fetchSkus(editor, line.goodsId)
  } catch (error) {
    console.warn(`[${editor.kind.tag} skuPool]`, error)
  }
  const [row] = editor.drawerRows
  const sku = findPoolSku(editor, line.skuId)
  if (!sku || !row || editor.editedLine !== line) return
  row.sku = sku
  row.unit = unitOfLine(editor, line)
  editor.drawerUnits = unitsToChoose(sku, line)
}

function open(
  editor: Editor,
  fields: Pick<
    Editor,
    | 'editedLine'
    | 'drawerGoodsId'
    | 'drawerGoodsName'
    | 'drawerImage'
    | 'drawerUnits'
    | 'drawerUnitId'
    | 'drawerWarehouseId'
    | 'drawerRemark'
    | 'drawerRows'
  >,
) {
  Object.assign(editor, fields, { unitChosen: false, warehouseChosen: false, skuDrawerVisible: true })
  loadDrawerFigures(editor)
}

function loadDrawerFigures(editor: Editor) {
  for (const row of editor.drawerRows) void loadRowCost(editor, row)
  const skuIds = editor.drawerRows.map(({ skuId }) => skuId)
  const places = editor.drawerRows.map((row) => placeOfRow(editor, row))
  for (const id of new Set([editor.drawerWarehouseId, ...places])) void loadWarehouseStock(editor, id, skuIds)
}

/** The store's warehouses may come after the drawer has opened. Goods may cost something else there. */
export function settleDrawerWarehouse(editor: Editor) {
  const { skuDrawerVisible, warehouses, drawerWarehouseId } = editor
  if (!skuDrawerVisible || !warehouses.length || hasWarehouse(editor, drawerWarehouseId)) return
  editor.drawerWarehouseId = pickStoreWarehouse(editor)
  for (const row of editor.drawerRows) row.costPrice = null
  loadDrawerFigures(editor)
}

// --- What is shown ---

export const computeRowAmount = (editor: Editor, row: SkuDrawerRow): number =>
  computeLineAmount({ ...row, quantity: row.qty }, editor.settings.enableUnitDiscount)

/** What the rows have in stock there; "--" until all of it is known, and where one has less than none. */
export function formatDrawerStock(
  editor: Editor,
  warehouseId: number,
  rows: readonly SkuDrawerRow[],
): string {
  let sum = 0
  for (const { skuId } of rows) {
    const stock = getSkuStock(editor, warehouseId, skuId)
    if (stock === undefined || stock < 0) return '--'
    sum += stock
  }
  return formatMultiUnitQty(editor.drawerUnits, sum, editor.drawerUnitId)
}

export const filledRows = ({ drawerRows }: Editor): SkuDrawerRow[] => drawerRows.filter(({ qty }) => qty > 0)

/** Null while a cost isn't known. */
export function computeDrawerProfit(editor: Editor): number | null {
  let profit = 0
  for (const row of filledRows(editor)) {
    if (row.costPrice === null) return null
    profit += computeRowAmount(editor, row) - row.costPrice * row.qty
  }
  return roundToCents(profit)
}

/** What a row costs and used to cost, in its unit and warehouse. */
const askPrices = (editor: Editor, row: SkuDrawerRow): Promise<PriceSummary | null> =>
  fetchSaleOrderPriceSummary({
    skuId: row.skuId,
    goodsId: editor.drawerGoodsId,
    unitId: row.unit.unitId ?? 0,
    warehouseId: placeOfRow(editor, row),
    customerId: editor.customerId,
  })

async function loadRowCost(editor: Editor, row: SkuDrawerRow) {
  if (!editor.settings.showGrossProfit || row.qty <= 0 || row.costPrice !== null) return
  const { unit } = row
  const place = placeOfRow(editor, row)
  try {
    const summary = await askPrices(editor, row)
    const isSame = row.unit === unit && placeOfRow(editor, row) === place
    if (summary && isSame) row.costPrice = summary.costPrice ?? 0
  } catch (error) {
    console.warn(`[${editor.kind.tag} sku cost]`, error)
  }
}

export interface PriceReference {
  name: string
  price: number
  isLevel?: boolean
}

/** What the price can be compared with, as far as the shop wants it shown. */
export function buildPriceReferenceRows(
  { settings, priceLevels }: Editor,
  { unit, costPrice }: SkuDrawerRow,
  summary: PriceSummary | null,
): PriceReference[] {
  const { latestPrice = 0, historyHigh = 0, historyLow = 0 } = summary ?? {}
  const when = (isShown: boolean, ...rows: PriceReference[]) => (isShown ? rows : [])
  return [
    ...when(settings.quoteRefLatest, { name: '最新报价', price: latestPrice }),
    ...when(settings.quoteRefCost, { name: '成本价', price: summary?.costPrice ?? costPrice ?? 0 }),
    ...when(settings.quoteRefPurchase, { name: '进货价', price: unit.purchasePrice ?? 0 }),
    ...priceLevels
      .filter(({ status }) => status !== 0)
      .map(({ id, name }) => ({ name: name || '等级价', price: unit.tierPrices?.[id] ?? 0, isLevel: true })),
    ...when(
      settings.quoteRefHistory,
      { name: '历史最高价', price: historyHigh },
      { name: '历史最低价', price: historyLow },
    ),
  ]
}

export async function loadPriceReferences(editor: Editor, row: SkuDrawerRow): Promise<PriceSummary | null> {
  try {
    const summary = await askPrices(editor, row)
    if (summary) row.costPrice = summary.costPrice ?? 0
    return summary
  } catch (error) {
    console.warn(`[${editor.kind.tag} priceSummary]`, error)
    return null
  }
}

// --- Typing ---

/** From now on the row is written; a unit and a warehouse that were chosen for the drawer hold for it too. */
function touch(editor: Editor, row: SkuDrawerRow) {
  if (row.isTouched) return
  const place = placeOfRow(editor, row)
  row.isTouched = true
  if (placeOfRow(editor, row) !== place) {
    row.costPrice = null
    void loadRowCost(editor, row)
  }
  if (editor.unitChosen) setRowUnit(editor, row)
}

function setRowUnit(editor: Editor, row: SkuDrawerRow) {
  const unit = findPoolSkuUnit(editor, row.skuId, editor.drawerUnitId)
  if (!unit || unit.unitId === row.unit.unitId) return
  const isReturned = isTradedBefore(editor, row.line)
  const sold = (row.price * (unit.rate ?? 1)) / (row.unit.rate ?? 1)
  row.price = isReturned ? roundToCents(sold) : getReferencePrice(editor, unit)
  row.priceEdited = isReturned
  row.unit = unit
  row.costPrice = null
  void loadRowCost(editor, row)
}

/** Rows whose line nobody has changed here stay as they are: 3 pieces must not become 3 boxes. */
export function chooseDrawerUnit(editor: Editor, unitId: number) {
  editor.drawerUnitId = unitId
  editor.unitChosen = true
  const isAlone = editor.drawerRows.length === 1
  for (const row of editor.drawerRows) {
    if (isAlone) touch(editor, row)
    if (!row.line || row.isTouched) setRowUnit(editor, row)
  }
}

export function setRowQty(editor: Editor, row: SkuDrawerRow, qty: number) {
  touch(editor, row)
  row.qty = Math.max(0, qty)
  void loadRowCost(editor, row)
}

export function setRowPrice(editor: Editor, row: SkuDrawerRow, price: number) {
  touch(editor, row)
  row.price = price
  row.priceEdited = isOwnPrice(editor, row.unit, price)
}

export function setRowDiscount(editor: Editor, row: SkuDrawerRow, discount: number) {
  touch(editor, row)
  // What is no discount shows as none.
  row.discount = normalizeLineDiscount(discount)
  row.priceEdited = true
}

/** A reference price is a decision, even where it is the usual one. */
export function takeReferencePrice(editor: Editor, row: SkuDrawerRow, price: number) {
  setRowPrice(editor, row, price)
  row.priceEdited = true
}

/** The price that makes the row come to this amount. */
export function setRowAmount(editor: Editor, row: SkuDrawerRow, amount: number) {
  if (row.qty <= 0) return showToast('请先填写数量')
  const discount = editor.settings.enableUnitDiscount ? normalizeLineDiscount(row.discount) : 100
  takeReferencePrice(editor, row, roundToCents(amount / ((row.qty * discount) / 100)))
}

export function setRowAllocation(
  editor: Editor,
  row: SkuDrawerRow,
  held: Partial<Pick<SkuDrawerRow, 'snList' | 'batches'>>,
) {
  Object.assign(row, held)
  setRowQty(editor, row, allocatedQuantity(row) ?? 0)
}

/** Where stock moves nothing is left of the quantity; in an offer it no longer depends on them. */
export function clearAllocation(editor: Editor, row: SkuDrawerRow) {
  const { qty } = row
  setRowAllocation(editor, row, { snList: [], batches: [] })
  if (!hasWarehouses(editor)) setRowQty(editor, row, qty)
}

/** Serials and batches stay behind in the warehouse that they lie in. */
export function switchDrawerWarehouse(editor: Editor, warehouseId: number) {
  if (warehouseId === editor.drawerWarehouseId) return
  editor.drawerWarehouseId = warehouseId
  editor.warehouseChosen = true
  const isAlone = editor.drawerRows.length === 1
  let emptied = 0
  for (const row of editor.drawerRows) {
    row.costPrice = null
    if (isAlone) row.isTouched = true
    if (!emptyAllocation(row)) continue
    if (isTrackedLine(editor, row)) row.qty = 0
    row.isTouched = true
    emptied += 1
  }
  if (emptied) showToast(`仓库已切换，${emptied} 行的批次/序列号已清空，请重新分配`)
  loadDrawerFigures(editor)
}

// --- Into the document ---

export const warehouseOfRow = (
  { warehouseChosen, drawerWarehouseId }: Editor,
  { line, isMoved }: SkuDrawerRow,
): number => (!warehouseChosen && !isMoved && line?.warehouseId) || drawerWarehouseId

/** Where its goods lie as it stands: a line that nobody has changed here stays where it is. */
export const placeOfRow = (editor: Editor, row: SkuDrawerRow): number =>
  (!row.isTouched && row.line?.warehouseId) || warehouseOfRow(editor, row)

/** What a line holds is lost when it leaves its warehouse. */
function confirmMove({ snList, batches }: DocumentLine): Promise<boolean> {
  const held = [batches.length && '批次分配', snList.length && '序列号'].filter(Boolean).join(' / ')
  return confirm({
    title: '切换仓库',
    content: `切换仓库将清空该行已选择的${held}（批次与序列号均按仓库维度），确定继续吗？`,
    confirmText: '确定切换',
    cancelText: '取消',
  })
}

/** No more comes back than the order has let out, whatever unit it is counted in. */
export function exceedsOrder(
  editor: Editor,
  { skuId, line, qty, unit }: Pick<SkuDrawerRow, 'skuId' | 'line' | 'qty' | 'unit'>,
): boolean {
  if (!line?.returnable) return false
  const { quantity, unitId } = line.returnable
  const isSameUnit = unit.unitId === unitId
  const part = isSameUnit ? 1 : (findPoolSkuUnit(editor, skuId, unitId)?.rate ?? 1) / (unit.rate ?? 1)
  // A part of a box may have three decimals.
  return Number((qty - quantity * part).toFixed(3)) > 0
}

export async function confirmSkuDrawer(editor: Editor) {
  const { editedLine, drawerRows } = editor
  const rows = editedLine ? drawerRows : drawerRows.filter(({ isTouched }) => isTouched)
  if (!drawerRows.some(({ qty, line }) => qty > 0 || line)) {
    return showToast(hasWarehouses(editor) ? '请先填写数量或分配批次' : '请先填写数量')
  }
  const tooMany = rows.find((row) => row.qty > 0 && exceedsOrder(editor, row))?.line?.returnable
  if (tooMany) return showToast(`最多可退 ${tooMany.quantity}${tooMany.unitName}`)
  const isShort = (row: SkuDrawerRow) => {
    const place = { skuId: row.skuId, warehouseId: warehouseOfRow(editor, row) }
    return (
      row.qty > 0 && exceedsStock(editor, { ...place, quantity: row.qty * (row.unit.rate ?? 1) }, row.line)
    )
  }
  if (rows.some(isShort)) return showToast(STOCK_EXCEEDED)
  if (editedLine && allocatedQuantity(editedLine) !== null) {
    const isLeaving = warehouseOfRow(editor, rows[0]!) !== editedLine.warehouseId
    if (isLeaving && !(await confirmMove(editedLine))) return
  }
  for (const row of rows) writeRow(editor, row)
  // A remark typed alone is meant for all variants that the document holds.
  const remark = editor.drawerRemark.trim()
  if (remark && !rows.length) for (const { line } of drawerRows) if (line) line.remark = remark
  editor.skuDrawerVisible = false
  refreshTotals(editor)
}

function writeRow(editor: Editor, row: SkuDrawerRow) {
  const { line, unit, qty } = row
  const warehouseId = warehouseOfRow(editor, row)
  // In another warehouse a tracked line waits for what is chosen there.
  const isMoved = !!line && isTrackedLine(editor, row) && line.warehouseId !== warehouseId
  if (qty <= 0 && !isMoved) {
    if (!line) return
    removeLine(editor, line)
    return showToast('数量已清零，已移除该行')
  }
  if (qty <= 0) showToast('已清空批次/序列号，请重新分配')
  const { enableUnitDiscount } = editor.settings
  const remark = editor.drawerRemark.trim()
  const written = {
    unitId: unit.unitId ?? 0,
    unitName: unit.unitName ?? '',
    rate: unit.rate ?? 1,
    purchasePrice: unit.purchasePrice ?? 0,
    warehouseId,
    price: row.price,
    priceEdited: row.priceEdited,
    discount: enableUnitDiscount ? normalizeLineDiscount(row.discount) : 100,
    quantity: qty,
    snList: [...row.snList],
    batches: copyBatches(row.batches),
  }
  if (!line) {
    const goods = row.sku ? lineFromSku(row.sku, unit) : {}
    addLineOrPending(editor, newLine({ ...goods, ...written, remark }))
    return
  }
  const isSameUnit = line.unitId === written.unitId
  const isSameCost = isSameUnit && line.warehouseId === written.warehouseId
  Object.assign(
    line,
    written,
    isSameCost ? {} : { costPrice: null, costWh: -1 },
    isSameUnit ? {} : { goodsCode: '', goodsBarcode: '' },
  )
  // Several variants share the box: left empty it says nothing about their remarks.
  if (remark || editor.editedLine) line.remark = remark
}
