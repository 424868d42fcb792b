import { fetchGoodsList, fetchSkuAll } from '@/api/goods'
import type { SkuQuery } from '@/api/records'
import type { SelectionRequest } from './selection'

/** The goods of the catalogue, as they are ticked. */
export const listGoods = ({ page, pageSize, keyword, categoryIds, filter }: SelectionRequest) =>
  fetchGoodsList({
    name: keyword,
    categoryIds: categoryIds.join(','),
    hideDisabled: filter.hideDisabled,
    brand: filter.brand,
    supplierId: filter.supplierId,
    hideNoStock: filter.hideNoStock,
    page,
    pageSize,
  })

/** Their SKUs. */
export const listSkus = (
  { page, pageSize, keyword, categoryIds, filter }: SelectionRequest,
  order: Pick<SkuQuery, 'orderBy'> = {},
) =>
  fetchSkuAll({
    name: keyword,
    ...order,
    hideSoldout: filter.hideNoStock,
    includeDisabled: filter.hideDisabled ? 0 : 1,
    brand: filter.brand,
    origin: filter.origin.trim(),
    supplierId: filter.supplierId,
    page,
    pageSize,
    ...(categoryIds.length ? { categoryIds } : {}),
  })
