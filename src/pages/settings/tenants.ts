import { readStoredJson } from '@/utils/storage'

/** A tenant as the sign-in offered it. */
interface TenantItem {
  tenantId?: number
  name?: string
}

export interface TenantRow {
  tenantId: number
  name: string
  isCurrent: boolean
}

export function readRememberedTenants(key: string): TenantItem[] {
  const stored = readStoredJson<TenantItem[]>(key)
  return Array.isArray(stored) ? stored : []
}

/** Staff find the tenant in use as the first row; the owner sees it above the list. */
export function listTenants(
  remembered: TenantItem[],
  current: { id: number; name: string },
  isStaff: boolean,
): TenantRow[] {
  const others = remembered
    .filter(({ tenantId = 0 }) => !(tenantId > 0 && tenantId === current.id))
    .map(({ tenantId = 0, name }) => ({ tenantId, name: name ?? `租户${tenantId}`, isCurrent: false }))
  return isStaff && current.id > 0
    ? [{ tenantId: current.id, name: current.name, isCurrent: true }, ...others]
    : others
}
