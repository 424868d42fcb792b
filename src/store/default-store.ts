import { getProfile } from '@/api/auth'
import { readUserInfo, refreshUserInfo } from '@/utils/session'

async function readUserStores(): Promise<number[]> {
  const stored = readUserInfo()?.storeIds
  if (stored) return stored
  try {
    return (await refreshUserInfo(getProfile))?.storeIds ?? []
  } catch (error) {
    console.warn('[default-store] profile', error)
    return []
  }
}

/** The store of a new document: the preferred one, else the user's first that is usable, else the first. */
export async function chooseDefaultStore(
  stores: ReadonlyArray<{ id?: number }>,
  preferredId: number,
): Promise<number> {
  const ids = stores.map((store) => store.id ?? 0).filter((id) => id > 0)
  const [first = 0] = ids
  if (!first || ids.includes(preferredId)) return first && preferredId
  return (await readUserStores()).find((id) => ids.includes(id)) ?? first
}
