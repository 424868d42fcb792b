/*
 * Drives the state behind transfers and stocktakes without mounting a component: each test makes
 * an entry, brings goods in by sheet, scan cart, drawer or saved document, and reads the lines or
 * what is built from them. Several tests put the same goods through both kinds, since it is their
 * rules that differ. The mocked cart is shared by the whole run, and each scan fills it again
 * before it is taken.
 */
import { expect, test, vi } from 'vitest'
import type { SkuRow, Stocktake, TransferItemRow } from '@/api/records'
import { newCartLine, type ScanCartLine } from '@/pages/common/scan-hand-off'
import { confirmBookStocks } from '../stocktake-add/moved-stock'
import {
  buildStocktake,
  createStocktakeEntry,
  findStocktakeProblem,
  switchCountedWarehouse,
  takeStocktake,
  totalCountDiff,
} from '../stocktake-add/stocktake'
import {
  buildTransfer,
  createTransferEntry,
  findTransferProblem,
  lineFromTransfer,
  newTransfer,
  switchFromWarehouse,
} from '../transfer-add/transfer'
import { applyBatchPick, applySnPick, startsFull } from './allocation'
import { newHead } from './document'
import type { GoodsEntry } from './entry'
import { applyPickerStockMap, takeScanCartLines } from './picking'
import { confirmSkuSheet, openSkuSheet, rowOfSku, setRowQty } from './sheet'

/**
 * Mock factories are lifted above the imports, so what they close over is lifted with them and
 * exists by then.
 */
const cart = vi.hoisted(() => ({ lines: [] as unknown[] }))
vi.mock('@/pages/common/scan-hand-off', async (original) => ({
  ...(await original<object>()),
  takeScanCart: () => cart.lines,
}))
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn(), confirm: vi.fn() }))
// With no stock found anywhere, a book stock that is asked for anew becomes 0, which the warehouse
// tests below count on.
vi.mock('@/api/inventory', () => ({ fetchSkuStocks: () => Promise.resolve({ list: [], total: 0 }) }))

const PIECE = { unitId: 1, unitName: '个', rate: 1, isMain: 1 as const, code: 'P', barcode: '' }
const CARTON = { unitId: 2, unitName: '箱', rate: 12, isMain: 0 as const, code: 'C', barcode: '' }
const HERE = 7

const sku = (skuId: number, more: Partial<SkuRow> = {}) =>
  ({ goodsId: 1, skuId, name: '茶', units: [PIECE, CARTON], ...more }) as SkuRow

function entryAt<Entry extends GoodsEntry>(entry: Entry, stocks: Record<string, number> = {}): Entry {
  return Object.assign(entry, { warehouseId: HERE, stocks })
}

const scan = (entry: GoodsEntry, ...lines: Array<Partial<ScanCartLine>>) => {
  cart.lines = lines.map((line) =>
    newCartLine({ goodsId: 1, skuId: 1, unitName: '个', warehouseId: HERE, ...line }),
  )
  takeScanCartLines(entry)
}

test('a row at 0 takes its line out of a transfer, and is a count of 0', () => {
  const skus = [sku(1), sku(2), sku(3)]
  const moved = entryAt(createTransferEntry(), { 1: 5, 2: 5, 3: 0 })
  openSkuSheet(moved, '茶', skus)
  expect(moved.sheet.rows.map(({ qty }) => qty)).toEqual([0, 0, 0])
  setRowQty(moved.sheet.rows[0]!, 4)
  confirmSkuSheet(moved)
  expect(moved.lines.map(({ skuId, qty }) => [skuId, qty])).toEqual([[1, 4]])
  openSkuSheet(moved, '茶', skus)
  setRowQty(moved.sheet.rows[0]!, 0)
  confirmSkuSheet(moved)
  expect(moved.lines).toEqual([])
  // Alone in the sheet, the same SKU is offered with 1, where among three it got 0.
  openSkuSheet(moved, '茶', [sku(1)])
  expect(moved.sheet.rows[0]!.qty).toBe(1)

  const counted = entryAt(createStocktakeEntry(), { 1: 5, 2: 5, 3: 0 })
  openSkuSheet(counted, '茶', skus)
  // A count is offered with the known stock, so confirming a row untouched says that the books are
  // right.
  expect(counted.sheet.rows.map(({ qty }) => qty)).toEqual([5, 5, 0])
  setRowQty(counted.sheet.rows[0]!, 0)
  confirmSkuSheet(counted)
  // What was neither there nor touched isn't counted.
  expect(counted.lines.map(({ skuId, qty }) => [skuId, qty])).toEqual([
    [1, 0],
    [2, 5],
  ])
})

test('what a count is offered with follows a stock that comes late, whoever has asked for it', () => {
  const entry = entryAt(createStocktakeEntry())
  openSkuSheet(entry, '茶', [sku(1), sku(2)])
  // A touched row is the user's: the 5 that arrives next replaces the offer of SKU 1 but not this
  // 3.
  setRowQty(entry.sheet.rows[1]!, 3)
  applyPickerStockMap(entry, { 1: 5, 2: 5 })
  confirmSkuSheet(entry)
  expect(entry.lines.map(({ skuId, qty }) => [skuId, qty])).toEqual([
    [1, 5],
    [2, 3],
  ])
})

test('serials that are found make the count, and never lower one that was typed', () => {
  const entry = entryAt(createStocktakeEntry(), { 1: 20 })
  const row = rowOfSku(entry, sku(1, { enableSerial: 1 }), true)
  const offered = Array.from({ length: 20 }, (_, at) => `S${at}`)
  const open = (qty: number) =>
    (entry.drawer = { row, isLive: true, isCounted: false, qty, snList: offered, batches: [] })
  open(0)
  // The drawer reports each step, so 19 comes before 3. Measured against the 0 at opening the
  // count can fall to 3; measured against the line's last quantity it would stick at 19.
  for (const left of [19, 3]) applySnPick(entry, offered.slice(0, left))
  expect(entry.lines).toMatchObject([{ qty: 3, snList: ['S0', 'S1', 'S2'] }])
  open(8)
  applySnPick(entry, offered.slice(0, 5))
  expect(entry.lines[0]!.qty).toBe(8)
  applySnPick(entry, offered.slice(0, 10))
  expect(entry.lines[0]!.qty).toBe(10)
})

test('batches that are all gone are a count of 0, also when they are looked at again', () => {
  const entry = entryAt(createStocktakeEntry(), { 1: 20 })
  const row = rowOfSku(entry, sku(1, { enableBatch: 1 }), true)
  entry.drawer = { row, isLive: true, isCounted: false, qty: 0, snList: [], batches: [] }
  expect(startsFull(entry)).toBe(true)
  applyBatchPick(entry, [])
  expect(entry.lines).toMatchObject([{ qty: 0, batches: [] }])
  // Somebody has now counted the 0. Without this flag the drawer would begin full again and offer
  // the whole stock once more.
  entry.drawer = { ...entry.drawer, isCounted: true }
  expect(startsFull(entry)).toBe(false)
})

test('scanned units are converted: to those of the line, and to pieces in a count', () => {
  const moved = entryAt(createTransferEntry())
  const [carton, piece] = [
    { unitId: 2, unitName: '箱', rate: 12 },
    { unitId: 1, unitName: '个', rate: 1 },
  ]
  scan(moved, { ...carton, qty: 2 }, { ...piece, qty: 12 })
  expect(moved.lines).toMatchObject([{ qty: 3, unitName: '箱', rate: 12 }])
  // The 12 pieces before made one whole carton, 2 + 1 = 3. These 5 make none, so the line turns to
  // pieces: 3 × 12 + 5 = 41.
  scan(moved, { ...piece, qty: 5 })
  expect(moved.lines).toMatchObject([{ qty: 41, unitName: '个', rate: 1 }])
  const counted = entryAt(createStocktakeEntry(), { 1: 5 })
  scan(counted, { ...piece, qty: 0 }, { ...carton, qty: 2 })
  // Two cartons are 24 pieces, and the scan given with 0 adds 1. The stock of 5 is only what the
  // count is set against.
  expect(counted.lines).toMatchObject([{ qty: 25, unitName: '个', bookStock: 5 }])
})

test('goods sold by weight are counted whole, unless they were counted elsewhere', () => {
  const entry = entryAt(createStocktakeEntry(), { 1: 157.3 })
  openSkuSheet(entry, '话梅', [sku(1)])
  expect(entry.sheet.rows[0]!.qty).toBe(157)
  const tenth = { skuId: 2, unitId: 3, unitName: '两', rate: 0.1 }
  // 1 and ten times 0.1 come to 2. Rounding after each scan would lose every tenth and leave 1.
  // SKU 1 gives no item, as its sheet was not confirmed.
  scan(entry, { skuId: 2 }, ...Array.from({ length: 10 }, () => tenth))
  expect(buildStocktake(entry, newHead(), 0).items).toMatchObject([{ actualStock: 2 }])
  const head = newHead()
  const batches = [{ actualQty: 0.1 }, { actualQty: 0.2 }]
  // As floats 0.1 + 0.2 is 0.30000000000000004, yet the saved 0.3 has to pass the check and go
  // back unchanged.
  const saved = { warehouseId: HERE, bizDate: 1797782400, items: [{ id: 3, actualStock: 0.3, batches }] }
  takeStocktake(entry, head, saved as Stocktake)
  expect(findStocktakeProblem(entry, head)).toBe('')
  expect(buildStocktake(entry, head, 5).items).toMatchObject([{ actualStock: 0.3 }])
})

test('part of a main unit does not move, unless it was moved so elsewhere', () => {
  const tenth = { unitId: 3, unitName: '两', rate: 0.1 }
  const entry = entryAt(createTransferEntry())
  const doc = { ...newTransfer(), toWarehouseId: 8 }
  scan(entry, { ...tenth, name: '话梅', qty: 13 })
  expect(findTransferProblem(entry, doc)).toBe('「话梅」13两折合 1.3，须为整数')
  // 13 × 0.1 is 1.3 main units and is refused; 20 × 0.1 is 2 and passes.
  entry.lines[0]!.qty = 20
  expect(findTransferProblem(entry, doc)).toBe('')
  expect(buildTransfer(entry, doc, 0).items).toMatchObject([{ qty: 20, mainQty: 2 }])
  // The same 13, now from a saved document: a fraction that already stands there is let through
  // and sent back.
  entry.lines = [lineFromTransfer({ id: 3, ...tenth, qty: 13, mainQty: 1.3 } as unknown as TransferItemRow)]
  expect(findTransferProblem(entry, doc)).toBe('')
  expect(buildTransfer(entry, doc, 5).items).toMatchObject([{ qty: 13, mainQty: 1.3 }])
})

test('what a count misses is set off against what it has too much', () => {
  const entry = entryAt(createStocktakeEntry(), { 1: 5, 2: 5, 3: 5 })
  scan(entry, { qty: 1 }, { skuId: 2, qty: 8 }, { skuId: 3, qty: 5 })
  // 1 − 5 = −4, 8 − 5 = 3 and 5 − 5 = 0 come to −1.
  expect(totalCountDiff(entry)).toBe(-1)
})

test.each([
  ['this warehouse', HERE, ['A', 'B'], 2],
  ['another one', 9, [], 0],
])('scanned serials of %s', (_, warehouseId, snList, qty) => {
  const scanned = { enableSerial: 1 as const, warehouseId, snList: ['A', 'B'], qty: 2 }
  const moved = entryAt(createTransferEntry())
  scan(moved, scanned)
  // Serials said to lie elsewhere can't leave from here, yet the line itself stays, at 0.
  expect(moved.lines).toMatchObject([{ snList, qty }])
  // What was found counts, wherever its serials were said to lie.
  const counted = entryAt(createStocktakeEntry(), { 1: 5 })
  scan(counted, scanned)
  expect(counted.lines).toMatchObject([{ snList, qty: 2 }])
})

test('a saved line keeps what its unit held, and what was written with it', () => {
  const item = {
    id: 3,
    goodsId: 1,
    skuId: 1,
    unitId: 99,
    unitName: '旧箱',
    qty: 3,
    mainQty: 36,
    remark: '轻放',
  }
  const entry = entryAt(createTransferEntry())
  // The item brings no rate: 36 main units in 3 of the old unit give 12. Unit 99 is not among the
  // goods' units, so it can't be looked up there.
  entry.lines = [lineFromTransfer(item as TransferItemRow)]
  const [sent] = buildTransfer(entry, newTransfer(), 5).items
  expect(sent).toMatchObject({ unitId: 99, qty: 3, mainQty: 36, remark: '轻放' })
  // The sheet shows the line's own unit, though the goods have it no more.
  expect(rowOfSku(entry, sku(1), true)).toMatchObject({ qty: 3, unitName: '旧箱', rate: 12 })
})

test('another warehouse has other serials; a count begins anew there', async () => {
  const serial = { enableSerial: 1 as const, snList: ['A'], qty: 1 }
  const moved = entryAt(createTransferEntry())
  const doc = { ...newTransfer(), toWarehouseId: 8, toWarehouseName: '冷藏仓' }
  scan(moved, serial, { skuId: 2, qty: 4 })
  // The serials lay in the old warehouse, so their line falls to 0; the plain quantity of 4 goes
  // along.
  expect(switchFromWarehouse(moved, doc, 8, '冷藏仓')).toBe(true)
  expect(moved.lines.map(({ qty, snList }) => [qty, snList.length])).toEqual([
    [0, 0],
    [4, 0],
  ])
  // 8 was the destination and is now the source, so the destination is emptied rather than left
  // the same.
  expect(doc.toWarehouseId).toBe(0)
  const counted = entryAt(createStocktakeEntry(), { 1: 5, 2: 5 })
  scan(counted, serial, { skuId: 2, qty: 4 })
  // Here even goods without serials lose their 4: a count in one warehouse says nothing of the
  // next.
  await switchCountedWarehouse(counted, 8, '冷藏仓')
  expect(counted.lines).toMatchObject([
    { qty: 0, snList: [], bookStock: 0 },
    { qty: 0, bookStock: 0 },
  ])
})

test('a saved count keeps the stock that it was set against, until it moves to another warehouse', async () => {
  const entry = entryAt(createStocktakeEntry(), { 1: 5, 2: 5 })
  scan(entry, { skuId: 1 }, { skuId: 2 })
  entry.lines[0]!.id = 11
  const book = () => entry.lines.map(({ bookStock }) => bookStock)
  // Array items are evaluated in order, so `book()` sees the lines after the confirmation. The new
  // line's stock went from 5 to 0, which gives false; the one with an id keeps its 5.
  expect([await confirmBookStocks(entry), book()]).toEqual([false, [5, 0]])
  expect(await confirmBookStocks(entry)).toBe(true)
  await switchCountedWarehouse(entry, HERE + 1, '冷藏仓')
  // Back where it began, the line has still lost its id: leaving the warehouse once makes it a new
  // one.
  await switchCountedWarehouse(entry, HERE, '总店')
  expect(entry.lines).toMatchObject([{ id: 0, bookStock: 0 }, { bookStock: 0 }])
})
