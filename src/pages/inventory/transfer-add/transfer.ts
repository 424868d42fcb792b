import type { Extra } from '@/api/call'
import { fetchTransferView } from '@/api/inventory'
import type {
  Flag,
  PricedUnit,
  SkuRow,
  StockTransfer,
  StockTransferBody,
  TransferItemRow,
} from '@/api/records'
import type { Choices } from '@/components/form-frame/choices'
import { dayStartSeconds, formatDateFromSeconds, today } from '@/utils/dates'
import { isTrackedGoods } from '@/utils/tracking'
import { findMainUnit } from '@/utils/units'
import { newHead, readBizDate } from '../goods-entry/document'
import {
  createEntry,
  joinBatches,
  stockOf,
  sumBatches,
  type EntryBatch,
  type EntryLine,
  type EntryRules,
  type GoodsEntry,
} from '../goods-entry/entry'

export interface TransferLine extends EntryLine {
  /** Of the line's unit. */
  code: string
  barcode: string
  /** In stock where it left, when it was saved. */
  fromStock: number
}

export type TransferEntry = GoodsEntry<TransferLine>

/** Goods leave `entry.warehouseId`. */
export const newTransfer = () => ({ ...newHead(), toWarehouseId: 0, toWarehouseName: '' })
export type Transfer = ReturnType<typeof newTransfer>

// --- Lines ---

/** Serials and batches tell how many they are. */
function readLineQty({ enableSerial, enableBatch, enableShelfLife, qty, snList, batches }: TransferLine) {
  if (enableSerial === 1) return Math.max(snList.length, qty)
  const hasBatches = (enableBatch === 1 || enableShelfLife === 1) && batches.length > 0
  return hasBatches ? sumBatches(batches) : qty
}

const codesOf = (units: readonly PricedUnit[] = [], unitId: number) => {
  const { code = '', barcode = '' } = units.find((unit) => unit.unitId === unitId) ?? units[0] ?? {}
  return { code, barcode }
}

const isWhole = (value: number) => Math.abs(value - Math.round(value)) < 1e-6

/** Pieces join a line of cartons as cartons where they fill them, else the line is told in the smaller unit. */
export function addUnits(
  line: TransferLine,
  qty: number,
  { unitId = 0, unitName = '', rate = 1 }: PricedUnit,
) {
  const total = line.qty * line.rate + qty * rate
  if (!isWhole(total / line.rate) && rate < line.rate)
    Object.assign(line, { unitId, unitName, rate, code: '', barcode: '' })
  line.qty = Number((total / line.rate).toFixed(3))
}

export const transferRules: EntryRules<TransferLine> = {
  scanEditor: 'transfer',
  tag: 'transfer',
  noWarehouse: '请先选择调出仓库',
  stockName: '库存',
  keepsZero: false,
  readLineQty,
  startQty: (_, isAlone) => (isAlone ? 1 : 0),
  countSerials: (listed) => listed,
  newLine: (_, { sku, specText, isTouched: __, ...row }) => ({
    ...row,
    id: 0,
    spec: specText,
    remark: '',
    fromStock: 0,
    ...codesOf(sku?.units, row.unitId),
    snList: [...row.snList],
    batches: row.batches.map((batch) => ({ ...batch })),
  }),
  addScanned({ warehouseId }, line, scanned) {
    const rate = scanned.rate > 0 ? scanned.rate : 1
    if (!isTrackedGoods(line)) {
      const { unitId, unitName } = scanned
      return addUnits(line, scanned.qty > 0 ? scanned.qty : 1, { unitId, unitName, rate })
    }
    // What was chosen in another warehouse doesn't lie in this one.
    if (scanned.warehouseId !== warehouseId) return
    line.snList = [...new Set([...line.snList, ...scanned.snList])]
    line.batches = joinBatches(line.batches, scanned.batches, rate / line.rate)
    line.qty = line.enableSerial === 1 ? line.snList.length : sumBatches(line.batches)
  },
}

export const createTransferEntry = (): TransferEntry => createEntry(transferRules)

// --- Warehouses ---

/** Nothing that was chosen in one warehouse can leave from another. True when something was. */
export function switchFromWarehouse(entry: TransferEntry, doc: Transfer, id: number, name: string): boolean {
  const isSame = entry.warehouseId === id
  Object.assign(entry, { warehouseId: id, warehouseName: name })
  if (isSame) return false
  if (doc.toWarehouseId === id) Object.assign(doc, { toWarehouseId: 0, toWarehouseName: '' })
  const wasHeld = entry.lines.some(({ snList, batches }) => snList.length || batches.length)
  for (const item of [...entry.lines, ...entry.sheet.rows]) {
    if (isTrackedGoods(item)) Object.assign(item, { snList: [], batches: [], qty: 0 })
  }
  entry.stocks = {}
  return wasHeld
}

// --- From and to the service ---

/**
 * A transfer that doesn't tell what it moved in main units needs the catalogue for it: 1 carton would go out again as 1
 * piece. Goods that are no longer listed count 1.
 */
export async function fetchTransfer(
  catalogue: Choices<SkuRow>,
  id: number,
  extra?: Extra,
): Promise<StockTransfer | null> {
  const transfer = await fetchTransferView(id, extra)
  if (!transfer?.items?.some(({ mainQty }) => !mainQty)) return transfer
  await catalogue.load()
  if (catalogue.hasFailed) throw new Error('the catalogue is missing')
  const items = transfer.items.map((item) => {
    const sku = catalogue.list.find(({ skuId }) => skuId === item.skuId)
    const unit = sku?.units.find(({ unitId }) => unitId === item.unitId) ?? findMainUnit(sku)
    if (item.mainQty || !unit) return item
    const { unitId = 0, unitName = '', rate = 1 } = unit
    return { ...item, unitId, unitName, mainQty: item.qty * (rate > 0 ? rate : 1) }
  })
  return { ...transfer, items }
}

/** What one of the line's unit holds is told by the line itself: the goods may have changed since. */
const rateOf = ({ qty, mainQty }: TransferItemRow) => (qty > 0 && mainQty > 0 ? mainQty / qty : 1)

export const lineFromTransfer = (item: TransferItemRow): TransferLine => ({
  id: item.id,
  goodsId: item.goodsId,
  skuId: item.skuId,
  name: item.goodsName ?? '',
  spec: item.goodsSpec || item.skuKey || '',
  image: item.goodsImage ?? '',
  unitId: item.unitId ?? 0,
  unitName: item.unitName ?? '',
  rate: rateOf(item),
  mainUnitName: rateOf(item) === 1 ? (item.unitName ?? '') : '',
  enableSerial: readFlag(item.enableSerial),
  enableBatch: readFlag(item.enableBatch),
  enableShelfLife: readFlag(item.enableShelfLife),
  qty: item.qty ?? 0,
  snList: [...(item.snList ?? [])],
  batches: (item.batches ?? [])
    .filter(({ qty }) => qty > 0)
    .map(({ batchNo, qty, productionDate, expiryDate }) => ({
      batchNo: batchNo ?? '',
      quantity: qty,
      productionDate: formatDateFromSeconds(productionDate, ''),
      expiryDate: expiryDate ?? 0,
      stock: 0,
    })),
  remark: item.remark ?? '',
  code: item.goodsCode ?? '',
  barcode: item.goodsBarcode ?? '',
  fromStock: item.fromStock ?? 0,
})

/** Services of different age send 1, true or "true". */
const readFlag = (value: unknown): Flag => (value && value !== '0' && value !== 'false' ? 1 : 0)

export function takeTransfer(entry: TransferEntry, doc: Transfer, transfer: StockTransfer) {
  const { fromWarehouseId: warehouseId, fromWarehouseName: warehouseName } = transfer
  Object.assign(doc, {
    date: formatDateFromSeconds(transfer.bizDate, today()),
    savedDate: transfer.bizDate ?? 0,
    staffId: 0,
    staffName: transfer.operatorName ?? '',
    remark: transfer.remark ?? '',
    toWarehouseId: transfer.toWarehouseId ?? 0,
    toWarehouseName: transfer.toWarehouseName ?? '',
  })
  const lines = (transfer.items ?? []).map(lineFromTransfer)
  Object.assign(entry, { warehouseId, warehouseName, lines })
}

/** What the goods are called and tracked by today. Their line keeps its unit and what that holds. */
export async function completeLines(entry: TransferEntry, catalogue: Choices<SkuRow>) {
  await catalogue.load()
  for (const line of entry.lines) {
    const sku = catalogue.list.find(({ skuId }) => skuId === line.skuId)
    if (!sku) continue
    const { enableSerial, enableBatch, enableShelfLife } = sku
    const unit = sku.units.find(({ unitId }) => unitId === line.unitId)
    Object.assign(line, {
      ...{ enableSerial, enableBatch, enableShelfLife },
      name: line.name || sku.name,
      spec: line.spec || sku.skuKey || sku.spec || '',
      image: line.image || sku.skuImage || sku.image || '',
      unitName: unit?.unitName || line.unitName,
      mainUnitName: findMainUnit(sku)?.unitName ?? '',
      code: unit?.code || line.code,
      barcode: unit?.barcode || line.barcode,
    })
  }
}

/** What moves, in main units. */
const countMain = (line: TransferLine) => Number((readLineQty(line) * line.rate).toFixed(3))

function findLineProblem(line: TransferLine): string {
  const qty = readLineQty(line)
  if (qty <= 0) return `请输入「${line.name}」调拨数量`
  // Only whole main units move: of 13 tenths the document would tell 13 and the stock 10.
  if (!line.id && !isWhole(countMain(line))) {
    return `「${line.name}」${qty}${line.unitName}折合 ${countMain(line)}${line.mainUnitName}，须为整数`
  }
  const hasBatches = (line.enableBatch === 1 || line.enableShelfLife === 1) && line.batches.length > 0
  const sum = sumBatches(line.batches)
  return hasBatches && sum !== qty ? `「${line.name}」批次分配合计（${sum}）与调拨数量不一致` : ''
}

/** What keeps it from being saved; empty when nothing does. */
export function findTransferProblem({ warehouseId, lines }: TransferEntry, doc: Transfer): string {
  if (!warehouseId) return '请选择调出仓库'
  if (!doc.toWarehouseId) return '请选择调入仓库'
  if (doc.toWarehouseId === warehouseId) return '调入仓库不能与调出仓库相同'
  if (!dayStartSeconds(doc.date)) return '日期格式应为 YYYY-MM-DD'
  if (!lines.length) return '请添加调拨商品'
  return lines.map(findLineProblem).find(Boolean) ?? ''
}

const toBatchPayload = (batches: readonly EntryBatch[]) =>
  batches
    .filter(({ quantity }) => quantity > 0)
    .map(({ batchNo, productionDate, expiryDate, quantity }) => ({
      ...{ batchNo, expiryDate, qty: quantity },
      productionDate: dayStartSeconds(productionDate),
    }))

export function buildTransfer(entry: TransferEntry, doc: Transfer, id: number): StockTransferBody {
  return {
    ...(id ? { id } : {}),
    bizDate: readBizDate(doc),
    fromWarehouseId: entry.warehouseId,
    toWarehouseId: doc.toWarehouseId,
    operatorName: doc.staffName,
    remark: doc.remark,
    items: entry.lines.map((line, sort) => {
      const { goodsId, skuId, unitId, unitName, image, code, barcode, remark } = line
      const stock = stockOf(entry, skuId) ?? -1
      const qty = readLineQty(line)
      return {
        ...{ goodsId, skuId, unitId, unitName, remark, sort, qty },
        goodsImage: image.split(',')[0]!.trim(),
        goodsCode: code,
        goodsBarcode: barcode,
        fromStock: stock >= 0 ? stock : line.fromStock,
        // Goods sold by weight may have been moved elsewhere: 2.5 stays 2.5.
        mainQty: line.id ? countMain(line) : Math.round(countMain(line)),
        snList: [...line.snList],
        batches: toBatchPayload(line.batches),
      }
    }),
  }
}

/** What would be sent of a saved transfer that nobody changes. */
export function buildSavedTransfer(transfer: StockTransfer): StockTransferBody {
  const [entry, doc] = [createTransferEntry(), newTransfer()]
  takeTransfer(entry, doc, transfer)
  return buildTransfer(entry, doc, transfer.id)
}
