import type { BatchChoice, Flag } from '@/api/records'
import { dayStartSeconds, formatDateFromSeconds } from '@/utils/dates'
import { parseNumber, tidyQty } from '@/utils/numbers'

/** So much of one batch, as the drawer hands it over. */
export interface PickedBatch {
  batchNo: string
  quantity: number
  /** YYYY-MM-DD, or empty. */
  productionDate: string
  /** Epoch seconds; 0 for none. */
  expiryDate: number
  stock: number
}

/** What a line holds already; lines that come from a saved document have their dates as texts. */
export type HeldBatch = Omit<PickedBatch, 'expiryDate' | 'stock'> & {
  expiryDate: number | string
  stock?: number
}

export interface BatchPickRow {
  batchNo: string
  productionDate: string
  expiryDate: number
  remainDays: number
  stock: number
  selectQty: number
  /** 1 for a batch made by hand. */
  custom: Flag
}

/** What the host allows and asks for. */
export interface BatchRules {
  /** "shelf" tells batches apart by production date alone. */
  mode: string
  enableShelfLife: boolean
  allowAdd: boolean
  /** What lies there without its number or date isn't offered, unless the line holds it: more can't come in so. */
  namedOnly?: boolean
  defaultFull: boolean
  allowNegative: boolean
  /** What the document had taken when it was opened again, in main units: it can be taken once more. */
  ownBatches?: readonly OwnBatch[]
}
export type OwnBatch = Pick<HeldBatch, 'batchNo' | 'productionDate' | 'quantity'>

const DAY = 86_400

const keyOf = ({ batchNo, productionDate }: Pick<BatchPickRow, 'batchNo' | 'productionDate'>) =>
  `${productionDate} ${batchNo.trim()}`

function sumByBatch<T extends Pick<BatchPickRow, 'batchNo' | 'productionDate'>>(
  batches: readonly T[],
  count: (batch: T) => number,
) {
  const sums = new Map<string, number>()
  for (const batch of batches) sums.set(keyOf(batch), tidyQty((sums.get(keyOf(batch)) ?? 0) + count(batch)))
  return sums
}

/** The line's own batches as rows, each batch once. */
export function toHeldRows(batches: readonly HeldBatch[]): BatchPickRow[] {
  const rows = new Map<string, BatchPickRow>()
  for (const { batchNo, quantity, productionDate, expiryDate, stock = 0 } of batches) {
    const row = {
      batchNo: (batchNo ?? '').trim(),
      productionDate: productionDate ?? '',
      expiryDate: typeof expiryDate === 'string' ? dayStartSeconds(expiryDate) : (expiryDate ?? 0),
      remainDays: 0,
      stock,
      selectQty: quantity ?? 0,
      custom: 0,
    }
    const same = rows.get(keyOf(row))
    if (same) same.selectQty = tidyQty(same.selectQty + row.selectQty)
    else rows.set(keyOf(row), row)
  }
  return [...rows.values()].map(withRemainingDays)
}

/** Lays what the line holds over the batches that the warehouse offers. */
export function buildBatchRows(
  offered: readonly Partial<BatchChoice>[],
  held: readonly BatchPickRow[],
  rules: BatchRules,
): BatchPickRow[] {
  const { allowAdd, namedOnly, defaultFull, ownBatches = [] } = rules
  const taken = sumByBatch(held, ({ selectQty }) => selectQty)
  const own = sumByBatch(ownBatches, ({ quantity }) => quantity)
  const all = offered.map((choice) => {
    const row = withRemainingDays({
      batchNo: choice.batchNo ?? '',
      productionDate: formatDateFromSeconds(parseNumber(choice.productionDate), ''),
      expiryDate: parseNumber(choice.expiryDate),
      remainDays: parseNumber(choice.remainingDays),
      stock: parseNumber(choice.qty),
      selectQty: 0,
      custom: 0,
    })
    row.stock = tidyQty(row.stock + (own.get(keyOf(row)) ?? 0))
    row.selectQty = taken.get(keyOf(row)) || (defaultFull ? Math.trunc(row.stock) : 0)
    taken.delete(keyOf(row))
    return row
  })
  const rows = namedOnly ? all.filter((row) => row.selectQty || !findGap({ ...row, custom: 1 }, rules)) : all
  if (allowAdd)
    rows.push(...held.filter((row) => taken.has(keyOf(row))).map((row) => ({ ...row, custom: 1 })))
  return rows
}

function withRemainingDays(row: BatchPickRow): BatchPickRow {
  if (row.remainDays > 0) return row
  const left = row.expiryDate - Math.floor(Date.now() / 1000)
  return { ...row, remainDays: row.expiryDate > 0 && left > 0 ? Math.floor(left / DAY) : 0 }
}

export const newCustomRow = (): BatchPickRow => ({
  batchNo: '',
  productionDate: '',
  expiryDate: 0,
  remainDays: 0,
  stock: 0,
  selectQty: 1,
  custom: 1,
})

const isTaken = ({ selectQty }: BatchPickRow, { allowNegative }: BatchRules) =>
  selectQty > 0 || (allowNegative && selectQty < 0)

/** What a batch made by hand still lacks. */
function findGap(row: BatchPickRow, { mode, enableShelfLife }: BatchRules): string {
  if (!row.custom) return ''
  if (mode !== 'shelf' && !row.batchNo.trim()) return '请输入批次号'
  return enableShelfLife && !row.productionDate ? '请选择生产日期' : ''
}

/** Why the rows can't be confirmed yet; empty when they can. */
export const findMissing = (rows: readonly BatchPickRow[], rules: BatchRules): string =>
  rows.map((row) => (isTaken(row, rules) ? findGap(row, rules) : '')).find(Boolean) ?? ''

export function collectPickedBatches(rows: readonly BatchPickRow[], rules: BatchRules): PickedBatch[] {
  const picked = new Map<string, PickedBatch>()
  for (const row of rows) {
    if (!isTaken(row, rules) || findGap(row, rules)) continue
    const { productionDate, expiryDate, stock, selectQty } = row
    const same = picked.get(keyOf(row))
    // Typed by hand what stands in the list too: it is one batch.
    if (same) same.quantity = tidyQty(same.quantity + selectQty)
    else
      picked.set(keyOf(row), {
        batchNo: row.batchNo.trim(),
        quantity: selectQty,
        productionDate,
        expiryDate,
        stock,
      })
  }
  return [...picked.values()].filter(({ quantity }) => quantity)
}
