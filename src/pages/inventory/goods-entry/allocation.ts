import type { SkuRow } from '@/api/records'
import type { PickedBatch } from '@/components/goods/batch-picker-drawer/batches'
import { cleanSerials } from '@/components/goods/sn-picker-drawer/serials'
import { copyBatches, findLine, type EntryLine, type GoodsEntry, type SkuSheetRow } from './entry'
import { hasWarehouse } from './picking'
import { rowOfLine, rowOfSku, setRowBatches, setRowSerials, writeRow } from './sheet'

/** From a row of the sheet, which keeps the outcome until it is confirmed. */
export const allocateRow = (entry: GoodsEntry, row: SkuSheetRow) => open(entry, row, false)

/** Straight from the goods picker. */
export const allocateSku = (entry: GoodsEntry, sku: SkuRow) => open(entry, rowOfSku(entry, sku, true), true)

/** Straight from the line. */
export const allocateLine = (entry: GoodsEntry, line: EntryLine) => open(entry, rowOfLine(entry, line), true)

async function open(entry: GoodsEntry, row: SkuSheetRow, isLive: boolean) {
  if (!hasWarehouse(entry) || entry.isLoadingSerials) return
  const isSerial = row.enableSerial === 1
  const { qty, snList, batches } = row
  const isCounted = row.isTouched || !!findLine(entry, row)
  const context = { row, isLive, qty, isCounted, snList: [...snList], batches: copyBatches(batches) }
  if (isSerial && !snList.length && entry.rules.loadSerials) {
    const { warehouseId } = entry
    entry.isLoadingSerials = true
    const serials = await entry.rules.loadSerials(entry, row)
    entry.isLoadingSerials = false
    if (!serials || entry.warehouseId !== warehouseId) return
    context.snList = serials
  }
  entry.drawer = context
  entry.allocating = isSerial ? 'serials' : 'batches'
}

/** The drawer tells of every change: a line follows it while the user works there. */
export function applySnPick(entry: GoodsEntry, serials: readonly string[]) {
  if (!entry.drawer) return
  const { row, isLive, qty } = entry.drawer
  setRowSerials(entry, row, cleanSerials(serials), qty)
  if (isLive) writeRow(entry, row, true)
}

export function applyBatchPick(entry: GoodsEntry, batches: readonly PickedBatch[]) {
  if (!entry.drawer) return
  const { row, isLive, batches: held } = entry.drawer
  const remarkOf = ({ batchNo, productionDate }: PickedBatch) =>
    held.find((batch) => batch.batchNo === batchNo && batch.productionDate === productionDate)?.remark
  setRowBatches(
    row,
    batches.map((batch) => ({ ...batch, remark: remarkOf(batch) })),
  )
  if (isLive) writeRow(entry, row, true)
}

/**
 * In a count that names no batches yet each of them begins with its whole stock. Goods that were counted 0 stay
 * there.
 */
export const startsFull = ({ rules, drawer }: GoodsEntry): boolean =>
  rules.keepsZero && !drawer?.batches.length && !(drawer?.isCounted && drawer.qty === 0)
