import { getByUrl, post } from './call'
import type { PackageQuery, PackageRow, PackageStock, PagedList } from './records'

/** Paged with `size`, not `pageSize`. */
export const fetchPackageList = (params: PackageQuery) =>
  getByUrl<PagedList<PackageRow> | null>('/tenant/goods/goods/package/list', params)

/** A look-up. `warehouseId` 0 is all warehouses together. */
export const fetchPackageStocks = (packageIds: number[], warehouseId: number) =>
  post<{ list: PackageStock[] } | null>('/tenant/goods/goods/package/stock', { packageIds, warehouseId })

export const updatePackageStatus = (body: { id: number; status: number }) =>
  post('/tenant/goods/goods/package/status', body)

export const deletePackage = (id: number) => post('/tenant/goods/goods/package/delete', { id })
