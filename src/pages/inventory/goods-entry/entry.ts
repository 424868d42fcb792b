import { markRaw, reactive } from 'vue'
import type { Flag, SkuRow } from '@/api/records'
import type { PickedBatch } from '@/components/goods/batch-picker-drawer/batches'
import type { PickerStockMap } from '@/components/goods/goods-picker/types'
import type { ScanCartLine, ScanEditor } from '@/pages/common/scan-hand-off'
import { tidyQty } from '@/utils/numbers'

/** So much of one batch. */
export interface EntryBatch extends PickedBatch {
  /** Of the batch in a saved count: goes back as it came. */
  remark?: string
}

/** What transfers and stocktakes both know of a line. There is one line for each SKU. */
export interface EntryLine {
  /** 0 until it has been saved. */
  id: number
  goodsId: number
  skuId: number
  name: string
  spec: string
  image: string
  unitId: number
  unitName: string
  /** Base units in one of the line's unit. */
  rate: number
  /** That stock is told in; empty while it isn't known. */
  mainUnitName: string
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
  qty: number
  snList: string[]
  batches: EntryBatch[]
  remark: string
}

/** A SKU in the sheet where it gets its quantity. */
export interface SkuSheetRow extends Omit<EntryLine, 'id' | 'spec' | 'remark'> {
  /** Undefined for a line that is edited by itself. */
  sku: SkuRow | undefined
  specText: string
  /** The quantity was set here, and not only offered. */
  isTouched: boolean
}

/** Whose serials or batches are being chosen. */
export interface DrawerContext {
  row: SkuSheetRow
  /** Opened without the sheet: the document follows at once. */
  isLive: boolean
  /** The quantity when the drawer was opened, and whether somebody had set it. */
  qty: number
  isCounted: boolean
  /** Held then. */
  snList: string[]
  batches: EntryBatch[]
}

/** What transfers and stocktakes do each in their own way. */
export interface EntryRules<Line extends EntryLine> {
  scanEditor: ScanEditor & ('transfer' | 'stocktake')
  tag: string
  noWarehouse: string
  /** What the stock beside a quantity is called. */
  stockName: string
  /** What a line counts, wherever lines are counted. */
  readLineQty(line: Line): number
  /** What goods without a line are offered with. */
  startQty(stock: number, isAlone: boolean): number
  /** Goods at 0 stay on the document: none were found. */
  keepsZero: boolean
  newLine(entry: GoodsEntry<Line>, row: SkuSheetRow): Line
  /** What a new line still has to learn. */
  afterAdd?(entry: GoodsEntry<Line>, line: Line): void
  /** What serials come to; `before` stood there when they were opened. */
  countSerials(listed: number, before: number): number
  /** What the drawer begins with for goods that hold no serials yet; null when that didn't come. */
  loadSerials?(entry: GoodsEntry<Line>, row: SkuSheetRow): Promise<string[] | null>
  /** Once more the same goods; a line that was made for them holds nothing yet. */
  addScanned(entry: GoodsEntry<Line>, line: Line, scanned: ScanCartLine): void
}

/** How goods get onto the document: shared by its line list, the picker, the sheet and the drawers. */
export interface GoodsEntry<Line extends EntryLine = EntryLine> {
  rules: EntryRules<Line>
  /** The stock that lines are taken from, or counted in. */
  warehouseId: number
  warehouseName: string
  lines: Line[]

  isPicking: boolean
  /** As the picker reported them last: its cards point into the first by place. */
  skuPool: SkuRow[]
  stocks: PickerStockMap

  sheet: { isOpen: boolean; title: string; rows: SkuSheetRow[]; edited: Line | null }
  allocating: '' | 'serials' | 'batches'
  drawer: DrawerContext | null
  /** The serials that a drawer begins with are on their way. */
  isLoadingSerials: boolean
}

export const createEntry = <Line extends EntryLine>(rules: EntryRules<Line>): GoodsEntry<Line> =>
  reactive({
    rules: markRaw(rules),
    warehouseId: 0,
    warehouseName: '',
    lines: [],
    isPicking: false,
    skuPool: [],
    stocks: {},
    sheet: { isOpen: false, title: '', rows: [], edited: null },
    allocating: '',
    drawer: null,
    isLoadingSerials: false,
  }) as unknown as GoodsEntry<Line>

type SkuKey = Pick<EntryLine, 'goodsId' | 'skuId'>

export const findLine = <Line extends EntryLine>({ lines }: GoodsEntry<Line>, { goodsId, skuId }: SkuKey) =>
  lines.find((line) => line.skuId === skuId && line.goodsId === goodsId)

export function removeLine<Line extends EntryLine>(entry: GoodsEntry<Line>, line: Line) {
  const at = entry.lines.indexOf(line)
  if (at >= 0) entry.lines.splice(at, 1)
}

export const copyBatches = (batches: readonly EntryBatch[]): EntryBatch[] =>
  batches.map((batch) => ({ ...batch }))

export const sumBatches = (batches: readonly EntryBatch[]): number =>
  tidyQty(batches.reduce((sum, { quantity }) => sum + quantity, 0))

/** What the goods are tracked by, in a word. */
export const trackingMark = ({ enableSerial, enableBatch, enableShelfLife }: EntryLine): string =>
  enableShelfLife === 1 ? '保质期' : enableBatch === 1 ? '批次' : enableSerial === 1 ? '序列号' : ''

/** Values joined by any of the usual marks. */
export const splitSpecTags = (spec: string, marks = /[-,/、|]/): string[] =>
  spec
    .split(marks)
    .map((tag) => tag.trim())
    .filter(Boolean)

/** Undefined while it isn't known. */
export const stockOf = ({ stocks }: GoodsEntry, skuId: number): number | undefined => stocks[skuId]

/** What is held and more of it, each batch once; `rate` of the held unit are in one of the other. */
export function joinBatches(
  held: readonly EntryBatch[],
  more: ReadonlyArray<Omit<EntryBatch, 'stock'>>,
  rate = 1,
): EntryBatch[] {
  const joined = copyBatches(held)
  for (const batch of more) {
    const quantity = batch.quantity * rate
    const same = joined.find(
      ({ batchNo, productionDate }) => batchNo === batch.batchNo && productionDate === batch.productionDate,
    )
    if (same) same.quantity += quantity
    else joined.push({ stock: 0, ...batch, quantity })
  }
  return joined
}
