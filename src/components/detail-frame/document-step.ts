import { useSaving } from '@/components/form-frame/saving'
import { confirm, showToast } from '@/platform/feedback'
import type { SaveKind } from '@/utils/saves/saves'

/** What can be done with a document that is shown, each after its question. Busy until the outcome is seen. */
export function useDocumentStep(tag: string, id: number, load: (done?: string) => Promise<void>) {
  const { isSaving, save } = useSaving(tag)

  /** What the service answered, in `reply`; null unless it was done. `done` says so, should the page not be read. */
  async function take(
    kind: SaveKind<{ id: number }>,
    question: { title: string; content: string },
    name: string,
    done = '已作废',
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
    void load(done).finally(() => (isSaving.value = false))
    return saved
  }

  async function voidDocument(...asked: Parameters<typeof take>) {
    if (await take(...asked)) showToast('已作废', { icon: 'success' })
  }

  return { isSaving, take, voidDocument }
}
