import { fetchSkuAll } from '@/api/goods'
import type { Stocktake, StocktakeBody, StocktakeItem } from '@/api/records'
import { readSerials } from '@/components/goods/sn-picker-drawer/stock-serials'
import { confirm, hideLoading, showLoading } from '@/platform/feedback'
import { dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { isTrackedGoods } from '@/utils/tracking'
import { findMainUnit } from '@/utils/units'
import { newHead, readBizDate, type DocumentHead } from '../goods-entry/document'
import {
  createEntry,
  joinBatches,
  stockOf,
  sumBatches,
  type EntryLine,
  type EntryRules,
  type GoodsEntry,
} from '../goods-entry/entry'
import { loadStocks } from '../goods-entry/picking'
import { loadSheetStocks, openSkuSheet } from '../goods-entry/sheet'

/** Goods as they were found, in their main unit. `stock` of a batch is what the books say. */
export interface StocktakeLine extends EntryLine {
  /** Null until it has arrived. */
  bookStock: number | null
}

export type StocktakeEntry = GoodsEntry<StocktakeLine>

// --- Lines ---

/**
 * The count as it stands in the box, whatever serials and batches there are. Counts are whole; ten scanned tenths
 * make one. What was weighed elsewhere stays what it is.
 */
export function readLineQty({ id, qty }: Pick<StocktakeLine, 'id' | 'qty'>): number {
  const count = Number(qty.toFixed(3))
  return id ? count : Math.trunc(count)
}

/** Null until the books are known. */
export const differenceOf = (line: StocktakeLine): number | null =>
  line.bookStock === null ? null : readLineQty(line) - line.bookStock

export const totalCountDiff = ({ lines }: StocktakeEntry): number =>
  lines.reduce((sum, line) => sum + readLineQty(line) - (line.bookStock ?? 0), 0)

export const signed = (value: number): string => `${value > 0 ? '+' : ''}${Number(value.toFixed(3))}`

/** What the books say, for all lines at once. A line that misses it is asked for again with the next occasion. */
export async function loadBookStocks(entry: StocktakeEntry) {
  const isOpen = ({ bookStock }: StocktakeLine) => bookStock === null
  await loadStocks(
    entry,
    entry.lines.filter(isOpen).map(({ skuId }) => skuId),
  )
  for (const line of entry.lines.filter(isOpen)) line.bookStock = stockOf(entry, line.skuId) ?? null
}

/** Lines come by the dozen from the scanner: they are asked for together. */
let isAsking = false
function loadSoon(entry: StocktakeEntry) {
  if (isAsking) return
  isAsking = true
  queueMicrotask(() => {
    isAsking = false
    void loadBookStocks(entry)
  })
}

/** Scanned as a carton, counted in pieces. */
async function nameUnit({ rules }: StocktakeEntry, line: StocktakeLine) {
  try {
    const skus = (await fetchSkuAll({ goodsId: line.goodsId }))?.list ?? []
    line.unitName = findMainUnit(skus.find(({ skuId }) => skuId === line.skuId))?.unitName ?? ''
  } catch (error) {
    console.warn(`[${rules.tag} unit]`, error)
  }
}

async function loadSerials(entry: StocktakeEntry, row: Pick<EntryLine, 'goodsId' | 'skuId'>) {
  const question = {
    title: '序列号加载失败',
    content: '在库序列号没有全部读到，暂时不能登记。',
    confirmText: '重试',
  }
  for (;;) {
    // A short wait needs no word.
    const wait = setTimeout(() => showLoading('正在读取在库序列号', true), 300)
    try {
      return await readSerials(entry, row).finally(() => {
        clearTimeout(wait)
        hideLoading()
      })
    } catch (error) {
      console.warn(`[${entry.rules.tag} serials]`, error)
      if (!(await confirm(question))) return null
    }
  }
}

export const stocktakeRules: EntryRules<StocktakeLine> = {
  scanEditor: 'stocktake',
  tag: 'check',
  noWarehouse: '请先选择盘点仓库',
  stockName: '账面',
  keepsZero: true,
  readLineQty,
  startQty: (stock) => Math.trunc(stock),
  countSerials: (listed, before) => Math.max(before, listed),
  loadSerials,
  newLine: (entry, { sku: _, specText, isTouched: __, ...row }) => ({
    ...row,
    id: 0,
    spec: specText,
    rate: 1,
    unitName: row.rate === 1 ? row.unitName : row.mainUnitName,
    remark: '',
    bookStock: stockOf(entry, row.skuId) ?? null,
    snList: [...row.snList],
    batches: row.batches.map((batch) => ({ ...batch })),
  }),
  afterAdd(entry, line) {
    if (line.bookStock === null) loadSoon(entry)
    if (!line.unitName) void nameUnit(entry, line)
  },
  addScanned({ warehouseId }, line, scanned) {
    const rate = scanned.rate > 0 ? scanned.rate : 1
    const isHere = isTrackedGoods(line) && scanned.warehouseId === warehouseId
    if (isHere && scanned.snList.length) {
      const { length } = line.snList
      line.snList = [...new Set([...line.snList, ...scanned.snList])]
      line.qty += line.snList.length - length
    } else if (isHere && scanned.batches.length) {
      line.batches = joinBatches(line.batches, scanned.batches, rate)
      line.qty += scanned.batches.reduce((sum, { quantity }) => sum + quantity, 0) * rate
    } else line.qty += (scanned.qty > 0 ? scanned.qty : 1) * rate
  },
}

export const createStocktakeEntry = (): StocktakeEntry => createEntry(stocktakeRules)

// --- The counted warehouse ---

export const isCounted = ({ lines }: StocktakeEntry): boolean =>
  lines.some(({ qty, snList, batches }) => qty !== 0 || snList.length > 0 || batches.length > 0)

/**
 * What was found in one warehouse says nothing about another. The lines are counted anew, also when it is the saved
 * warehouse again: with their ids they would be set against the stock that was there when they were saved.
 */
export async function switchCountedWarehouse(entry: StocktakeEntry, id: number, name: string) {
  Object.assign(entry, { warehouseId: id, warehouseName: name, stocks: {} })
  for (const line of entry.lines)
    Object.assign(line, { id: 0, qty: 0, snList: [], batches: [], bookStock: null })
  const { isOpen, title, rows } = entry.sheet
  if (isOpen) {
    openSkuSheet(
      entry,
      title,
      rows.flatMap(({ sku }) => sku ?? []),
    )
    void loadSheetStocks(entry)
  }
  await loadBookStocks(entry)
}

// --- From and to the service ---

const lineFromStocktake = (item: StocktakeItem): StocktakeLine => ({
  id: item.id ?? 0,
  goodsId: item.goodsId ?? 0,
  skuId: item.skuId ?? 0,
  name: item.goodsName ?? '',
  spec: item.goodsSpec || item.skuKey || '',
  image: item.image ?? '',
  unitId: 0,
  unitName: item.unitName ?? '',
  mainUnitName: item.unitName ?? '',
  rate: 1,
  enableSerial: item.enableSerial,
  enableBatch: item.enableBatch,
  enableShelfLife: item.enableShelfLife,
  qty: item.actualStock ?? 0,
  bookStock: item.bookStock ?? 0,
  snList: [...(item.snList ?? [])],
  batches: (item.batches ?? []).map((batch) => ({
    batchNo: batch.batchNo ?? '',
    quantity: batch.actualQty ?? 0,
    productionDate: formatDateFromSeconds(batch.productionDate, ''),
    expiryDate: batch.expiryDate ?? 0,
    stock: batch.bookQty ?? 0,
    remark: batch.remark ?? '',
  })),
  remark: item.remark ?? '',
})

export function takeStocktake(entry: StocktakeEntry, head: DocumentHead, stocktake: Stocktake) {
  const { warehouseId, warehouseName, bizDate, salesmanId, salesmanName, remark, items } = stocktake
  Object.assign(head, {
    ...newHead(),
    date: formatDateFromSeconds(bizDate, ''),
    savedDate: bizDate ?? 0,
    staffId: salesmanId ?? 0,
    staffName: salesmanName ?? '',
    remark: remark ?? '',
  })
  Object.assign(entry, { warehouseId, warehouseName, lines: (items ?? []).map(lineFromStocktake) })
}

function findLineProblem(line: StocktakeLine): string {
  const { name, snList, batches } = line
  const count = readLineQty(line)
  if (count >= 0 && snList.length > count) return `「${name}」序列号数量不能超过实际数`
  const sum = sumBatches(batches)
  return batches.length && sum !== count ? `「${name}」批次实盘合计（${sum}）与实际数不一致` : ''
}

/** What keeps it from being saved; empty when nothing does. */
export function findStocktakeProblem({ warehouseId, lines }: StocktakeEntry, { date }: DocumentHead): string {
  if (!warehouseId) return '请选择盘点仓库'
  if (!dayStartSeconds(date)) return '日期格式应为 YYYY-MM-DD'
  if (!lines.length) return '请添加盘点商品'
  return lines.map(findLineProblem).find(Boolean) ?? ''
}

export function buildStocktake(entry: StocktakeEntry, head: DocumentHead, id: number): StocktakeBody {
  return {
    ...(id ? { id } : {}),
    bizDate: readBizDate(head),
    warehouseId: entry.warehouseId,
    salesmanId: head.staffId,
    salesmanName: head.staffName,
    remark: head.remark,
    items: entry.lines.map((line, sort) => ({
      id: line.id,
      goodsId: line.goodsId,
      skuId: line.skuId,
      actualStock: readLineQty(line),
      batches: line.batches.map(({ batchNo, quantity, productionDate, expiryDate, stock, remark = '' }) => ({
        ...{ batchNo, expiryDate, remark, bookQty: stock, actualQty: quantity },
        productionDate: dayStartSeconds(productionDate),
      })),
      snList: [...line.snList],
      remark: line.remark,
      sort,
    })),
  }
}

/** What would be sent of a saved stocktake that nobody changes. */
export function buildSavedStocktake(stocktake: Stocktake): StocktakeBody {
  const [entry, head] = [createStocktakeEntry(), newHead()]
  takeStocktake(entry, head, stocktake)
  return buildStocktake(entry, head, stocktake.id)
}
