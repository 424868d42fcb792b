import { getByUrl, post } from './call'
import type { PackageQuery, PackageRow, PagedList } from './records'

/** Paged with `size`, not `pageSize`. */
export const fetchPackageList = (params: PackageQuery) =>
  getByUrl<PagedList<PackageRow> | null>('/tenant/goods/goods/package/list', params)

export const updatePackageStatus = (body: { id: number; status: number }) =>
  post('/tenant/goods/goods/package/status', body)

export const deletePackage = (id: number) => post('/tenant/goods/goods/package/delete', { id })
