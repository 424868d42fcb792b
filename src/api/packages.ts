/*
 * Reads goods packages from the tenant service: pages of rows, one package with its items, and how
 * many whole packages stock allows. Each reply may be null, so callers must check it before
 * reading `list`.
 */
import { get, post, type Extra } from './call'
import type { PackageQuery, PackageRow, PackageStock, PackageView, PagedList } from './records'

/** Paged with `size`, not `pageSize`. */
export const fetchPackageList = (params: PackageQuery, extra?: Extra) =>
  get<PagedList<PackageRow> | null>('/tenant/goods/goods/package/list', params, extra)

/** A look-up. `warehouseId` 0 is all warehouses together. */
export const fetchPackageStocks = (warehouseId: number, packageIds: number[]) =>
  post<{ list: PackageStock[] } | null>('/tenant/goods/goods/package/stock', { packageIds, warehouseId })

export const fetchPackageView = (id: number, extra?: Extra) =>
  get<PackageView | null>('/tenant/goods/goods/package/view', { id }, extra)
