import { fetchAllPages } from './lists'
import type { Paging, Warehouse } from './records'
import { fetchWarehouseList } from './shop'

/** `storeId` 0 is every store. */
export const fetchAllWarehouses = (status: number, includeStore: number, storeId = 0): Promise<Warehouse[]> =>
  fetchAllPages<Warehouse, Paging>(
    ({ page = 1, pageSize = 100 }) => fetchWarehouseList(page, pageSize, '', status, includeStore, storeId),
    {},
  )

/** All that are in use, the stores' own among them; those of one store, if it is named. */
export const fetchEnabledWarehouses = (storeId = 0): Promise<Warehouse[]> => fetchAllWarehouses(1, 1, storeId)

/** A store's own stock: the service makes it with the store. */
export const isStoreStock = ({ warehouseType }: Partial<Pick<Warehouse, 'warehouseType'>>): boolean =>
  warehouseType === 2
