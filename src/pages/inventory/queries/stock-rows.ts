/*
 * Stock and expiry records become display rows, and the queries for the page behind a stock row
 * are built. A tapped row and a scanned code give queries with the same keys, so that page needn't
 * know which one opened it. The sorting of batches is kept as a plain value: each choice returns a
 * new one.
 */
import type { ExpiryRow, SkuRow, StockRow } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import type { PageQuery } from '@/utils/navigation'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import { formatOneLine } from '@/utils/text'
import { lifeOf } from './life'

/**
 * Pictures come as one text with commas between them: "a,b" gives "a", and none gives an empty
 * text.
 */
const firstPicture = (image = '') => image.split(',')[0] ?? ''

/** "红-大" is two chips; goods without specifications have their own text. */
export function splitSpecChips({ skuKey = '', spec = '' }: Partial<StockRow>): string[] {
  // Blank pieces are dropped: "红 - 大" gives two chips, " - " gives none and falls back to the
  // spec. With that blank too, the list is empty.
  const chips = skuKey
    .trim()
    .split('-')
    .map((piece) => piece.trim())
    .filter(Boolean)
  return chips.length ? chips : [spec.trim()].filter(Boolean)
}

/**
 * Goods count as off when either status is exactly 0; a missing status doesn't mark them. The
 * query keeps the name as it came, while the row shows it on one line.
 */
export const buildStockRow = (row: Partial<StockRow>) => ({
  goodsId: row.id ?? 0,
  skuId: row.skuId ?? 0,
  image: firstPicture(row.image),
  name: formatOneLine(row.name),
  isOff: row.goodsStatus === 0 || row.skuStatus === 0,
  chips: splitSpecChips(row),
  stock: row.stock ?? 0,
  stockText: formatQtyText(row.stock ?? 0),
  unit: row.unitName ?? '',
  valueText: formatMoneyText(row.stockTotalValue ?? 0),
  /** What the page behind it is opened with. */
  query: {
    id: row.id ?? 0,
    skuId: row.skuId ?? 0,
    name: row.name ?? '',
    image: firstPicture(row.image),
    barcode: row.barcode ?? '',
    spec: row.skuKey || (row.spec ?? ''),
    unit: row.unitName ?? '',
  } satisfies PageQuery,
})
export type ShownStock = ReturnType<typeof buildStockRow>

/** The same page, for a code that was scanned. */
export const queryOfScanned = (sku: Partial<SkuRow>, barcode: string): PageQuery => ({
  id: sku.goodsId,
  skuId: sku.skuId ?? 0,
  name: sku.name ?? '',
  image: firstPicture(sku.skuImage || sku.image),
  barcode,
  spec: sku.skuKey || (sku.spec ?? ''),
  unit: (sku.units?.find(({ isMain }) => isMain === 1) ?? sku.units?.[0])?.unitName ?? '',
})

/**
 * The life is null when the day of expiry is unknown, so whoever shows the row has to allow for
 * that. The raw dates are kept beside it as numbers, with 0 for a missing one.
 */
export const buildExpiryRow = (row: Partial<ExpiryRow>) => ({
  goodsId: row.goodsId ?? 0,
  skuId: row.skuId ?? 0,
  image: firstPicture(row.image),
  name: formatOneLine(row.name),
  isOff: row.goodsStatus === 0,
  qty: row.qty ?? 0,
  unit: row.unitName ?? '',
  productionDate: row.productionDate ?? 0,
  expiryDate: row.expiryDate ?? 0,
  made: formatDateFromSeconds(row.productionDate),
  life: lifeOf(row),
})
export type ShownExpiry = ReturnType<typeof buildExpiryRow>

// --- What the batches are sorted by ---

export interface ExpirySorting {
  field: 'expiry' | 'qty' | 'production'
  order: 'asc' | 'desc'
}

export const EXPIRY_SORTINGS = [
  { value: 'expiry', label: '到期时间' },
  { value: 'qty', label: '库存' },
  { value: 'production', label: '生产日期' },
] as const

/** The same field again turns the order. */
export function chooseExpirySorting(now: ExpirySorting, field: ExpirySorting['field']): ExpirySorting {
  // From expiry ascending, a tap on "qty" gives descending, and a second tap ascending.
  if (field === now.field) return { field, order: now.order === 'asc' ? 'desc' : 'asc' }
  // A newly chosen field starts afresh, whatever the order was before: expiry with the earliest
  // day, quantity and production date with the highest value.
  return { field, order: field === 'expiry' ? 'asc' : 'desc' }
}

/** What expires first is on top unless another order is chosen. */
export const isUsualSorting = ({ field, order }: ExpirySorting) => field === 'expiry' && order === 'asc'
