import { ref } from 'vue'
import { useSaving } from '@/components/form-frame/saving'
import { confirm, showToast } from '@/platform/feedback'
import type { SaveKind } from '@/utils/saves/saves'

interface Row {
  id: number
  name: string
  /** 1 enabled, 0 disabled. */
  status: number
}

/** What can be disabled and deleted from a list, and what the questions call it. */
export interface RowKind {
  noun: string
  status: SaveKind<{ id: number; status: number }>
  deletion: SaveKind<{ id: number }>
  /** Asked before a row is deleted. */
  ask(row: Row): string
  /** Stands before the reason why it was not. */
  failure?: string
}

/**
 * Enables, disables and deletes goods and packages from their lists, one at a time. What is refused was changed by
 * somebody else: `renew` reads the rows again.
 */
export function useRowChanges(tag: string, renew: () => unknown) {
  const { isSaving, save } = useSaving(tag)
  /** The row that is being changed. */
  const busyId = ref(0)

  async function run<Data>(kind: SaveKind<Data>, data: Data, { id, name }: Row, done: string, failure = '') {
    if (isSaving.value) return false
    busyId.value = id
    const saved = await save(
      kind,
      () => ({ data, name }),
      ({ message }) => {
        showToast(failure + message)
        void renew()
      },
    )
    isSaving.value = false
    busyId.value = 0
    if (saved) showToast(done, { icon: 'success' })
    return !!saved
  }

  async function toggleStatus(row: Row, { noun, status }: RowKind) {
    const next = row.status === 1 ? 0 : 1
    if (!(await confirm({ title: '提示', content: `${next ? '启用' : '停用'}该${noun}？` }))) return
    // At once, whatever becomes of reading the list again.
    if (await run(status, { id: row.id, status: next }, row, '已更新')) row.status = next
  }

  /** True once it is gone. */
  async function remove(row: Row, { deletion, ask, failure }: RowKind) {
    const content = ask(row)
    const isSure = await confirm({
      title: '提示',
      content,
      confirmText: '删除',
      confirmColor: 'var(--danger)',
    })
    return isSure && (await run(deletion, { id: row.id }, row, '已删除', failure))
  }

  return { isSaving, busyId, toggleStatus, remove }
}
