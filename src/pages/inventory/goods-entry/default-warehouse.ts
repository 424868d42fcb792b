import type { Profile, UserPreference, Warehouse } from '@/api/records'
import { isStoreStock } from '@/api/warehouses'

/**
 * The user's own warehouse, that of his store, the one that he prefers, else the first store's. Of several that are his
 * own, as all are an owner's, it is the one that he prefers.
 */
export function findDefaultWarehouse(
  warehouses: readonly Warehouse[],
  profile: Profile | null,
  preference: Partial<UserPreference> | null,
): Warehouse | undefined {
  const ofId = (wanted: number) => warehouses.find(({ id }) => id === wanted)
  const ofStore = (store: number) =>
    warehouses.find((warehouse) => isStoreStock(warehouse) && warehouse.storeId === store)
  const { enableDefaultWarehouse, defaultWarehouseId = 0 } = preference ?? {}
  const preferred = enableDefaultWarehouse === 1 ? ofId(defaultWarehouseId) : undefined
  const own = [...(profile?.warehouseIds ?? []).map(ofId), ...(profile?.storeIds ?? []).map(ofStore)]
  return (
    (own.includes(preferred) ? preferred : undefined) ??
    own.find(Boolean) ??
    preferred ??
    warehouses.find(isStoreStock)
  )
}
