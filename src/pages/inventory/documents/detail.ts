import { useSaving } from '@/components/form-frame/saving'
import { confirm, showToast } from '@/platform/feedback'
import type { SaveKind } from '@/utils/saves/saves'

/** What can be done with a document of the stock, each after its question. Busy until the outcome is seen. */
export function useDocumentStep(tag: string, id: number, load: () => Promise<void>) {
  const { isSaving, save } = useSaving(tag)

  /** What the service answered, in `reply`; null unless it was done. */
  async function take(
    kind: SaveKind<{ id: number }>,
    question: { title: string; content: string },
    name: string,
  ): Promise<{ reply?: unknown } | null> {
    const saved = await save(
      kind,
      async () => ((await confirm(question)) ? { data: { id }, name } : null),
      ({ message }) => {
        showToast(message)
        // Somebody else may have been faster: the page shows what can still be done.
        void load()
      },
    )
    if (!saved) return null
    void load().finally(() => (isSaving.value = false))
    return saved
  }

  async function voidDocument(...asked: Parameters<typeof take>) {
    if (await take(...asked)) showToast('已作废', { icon: 'success' })
  }

  return { isSaving, take, voidDocument }
}

const STATES = {
  0: 'wait',
  1: 'done',
  2: 'off',
} as const

/** How far a document is; what isn't known counts as not begun. */
export const stateOf = (status: number): 'wait' | 'done' | 'off' => STATES[status as 0] ?? 'wait'

export const COUNT_LABELS = { wait: '待盘点', done: '已完成', off: '已作废' }

/** A count that agrees with the books is told as "+0". */
export const profitLossText = (value: number): string => `${value >= 0 ? '+' : ''}${value}`
