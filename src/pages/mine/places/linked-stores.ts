/*
 * Splits the stores linked to a warehouse by what the user may choose, and words the result for a
 * row. sortLinkedStores gives each locked store a label with its reason, so that a form can show
 * it; describeLinkedStores only counts those.
 */
import type { Named, WarehouseView } from '@/api/records'

export interface LockedStore {
  id: number
  label: string
}

/** The stores of a warehouse: those that this user may choose, and others, which stay linked. */
export interface LinkedStores {
  chosen: number[]
  locked: LockedStore[]
}

const whyLocked = (status: number) => {
  if (status < 0) return '（已失效）'
  return status === 0 ? '（已停用）' : '（超出权限范围）'
}

export function sortLinkedStores(
  { storeIds, storeList }: Partial<WarehouseView>,
  choices: Named[],
): LinkedStores {
  const linked: LinkedStores = { chosen: [], locked: [] }
  // A blank becomes 0 and other text NaN. `!(id > 0)` skips both, where `id <= 0` would let NaN
  // through.
  for (const id of (storeIds ?? '').split(',').map(Number)) {
    if (!(id > 0)) continue
    if (choices.some((choice) => choice.id === id)) {
      linked.chosen.push(id)
      continue
    }
    const store = storeList?.find((listed) => listed.id === id)
    // A store that isn't listed gets status -1, which whyLocked words as no longer valid.
    linked.locked.push({ id, label: (store?.name || `门店#${id}`) + whyLocked(store?.status ?? -1) })
  }
  return linked
}

/** "A、B 等 3 家，（已锁定 1 家）"; empty when there is none. */
export function describeLinkedStores({ chosen, locked }: LinkedStores, choices: Named[]): string {
  // Chosen ids without a name among the choices drop out, from the count too.
  const names = chosen.flatMap((id) => choices.find((choice) => choice.id === id)?.name || [])
  const some = names.length < 3 ? names.join('、') : `${names[0]}、${names[1]} 等 ${names.length} 家`
  return [some, locked.length ? `（已锁定 ${locked.length} 家）` : ''].filter(Boolean).join('，')
}
