import type { Warehouse } from '@/api/records'
import { isStoreStock } from '@/api/warehouses'

/** The warehouse that a store sells from: its own, else the first; 0 when there is none. */
export const ownWarehouse = (warehouses: Warehouse[], storeId: number): number =>
  (warehouses.find((warehouse) => isStoreStock(warehouse) && warehouse.storeId === storeId) ?? warehouses[0])
    ?.id ?? 0
