import type { GoodsRow, PackageRow } from '@/api/records'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'

/** A goods or a package as the catalogue shows it. */
export interface CatalogueRow {
  id: number
  image: string
  name: string
  /** 1 enabled, 0 disabled. */
  status: number
  retail: string
  wholesale: string
  /** "/瓶", or empty. */
  per: string
  /** Packages have none. */
  stock?: { text: string; unit: string; isOut: boolean }
}

/** Of goods whose SKUs cost the same the one price, else from the lowest to the highest. */
export const formatPriceRange = (min = 0, max = 0, price = 0): string =>
  min > 0 && max > min ? `${formatMoneyText(min)}-${formatMoneyText(max)}` : formatMoneyText(price)

const perUnit = (unit?: string) => (unit ? `/${unit}` : '')

export function toGoodsRow(goods: Partial<GoodsRow>, warehouseId: number): CatalogueRow {
  const { unitName = '', stock = 0, warehouseStock = 0 } = goods
  const quantity = Math.round(warehouseId > 0 ? warehouseStock : stock)
  return {
    id: goods.id ?? 0,
    image: goods.image ?? '',
    name: goods.name ?? '',
    status: goods.status ?? 0,
    retail: formatPriceRange(goods.retailPriceMin, goods.retailPriceMax, goods.retailPrice),
    wholesale: formatPriceRange(goods.wholesalePriceMin, goods.wholesalePriceMax, goods.wholesalePrice),
    per: perUnit(unitName),
    stock: { text: formatQtyText(quantity), unit: unitName, isOut: quantity <= 0 },
  }
}

export const toPackageRow = (pack: Partial<PackageRow>): CatalogueRow => ({
  id: pack.id ?? 0,
  image: pack.image ?? '',
  name: pack.name ?? '',
  status: pack.status ?? 0,
  retail: formatMoneyText(pack.retailPrice ?? 0),
  wholesale: formatMoneyText(pack.wholesalePrice ?? 0),
  per: perUnit(pack.unitName),
})

export interface Sorting {
  field: string
  order: 'asc' | 'desc'
}

export const sortings = [
  { value: 'createTime', label: '按时间', order: 'desc' },
  { value: 'name', label: '按名称', order: 'asc' },
  { value: 'stock', label: '按库存', order: 'desc' },
  { value: 'code', label: '按货号', order: 'asc' },
] as const

export const sortMark = ({ order }: Sorting): string => (order === 'asc' ? '↑' : '↓')

/** The other way round when it is chosen already. */
export function chooseSorting(present: Sorting, field: string): Sorting {
  if (field === present.field) return { field, order: present.order === 'asc' ? 'desc' : 'asc' }
  return { field, order: sortings.find(({ value }) => value === field)!.order }
}

/** The list's codes are not those of a record. */
export const statusFilter = [
  { value: 0, label: '全部', code: 0 },
  { value: 1, label: '启用', code: 2 },
  { value: 2, label: '停用', code: 1 },
]
export const statusCode = (value: number): number => statusFilter[value]?.code ?? 0
