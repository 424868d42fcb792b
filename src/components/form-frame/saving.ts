import { ref } from 'vue'
import '@/components/save-notice/road'
import { showToast } from '@/platform/feedback'
import { closePage, pageStack, usePage, whenOnTop } from '@/platform/pages'
import {
  beginSave,
  holdTyped,
  takeRestored,
  type Ending,
  type SaveKind,
  type SaveRequest,
} from '@/utils/saves/saves'

type Saved = Extract<Ending, { state: 'saved' }>
export type Refusal = Extract<Ending, { state: 'refused' }>
/**
 * Keeps what was typed, with the record's own name, until the save itself is kept. `read` is the edited record, where
 * the draft doesn't hold it; `data` what is known of the save, for a kind that names itself by it.
 */
export type Hold = (name: string, draft: unknown, read?: object | null, data?: unknown) => void

/**
 * Saves what a page holds, once: busy from the tap until the page is gone. The caller gets the reply and decides
 * what follows. Whoever leaves before that hears of the outcome above all pages. `utils/saves` shows the use.
 */
export function useSaving<Draft = unknown>(tag: string) {
  const page = usePage()
  const isSaving = ref(false)

  /**
   * `take` gives what is saved, as it stands at the tap, or null when there is nothing to send (its own checks and
   * questions have said why). One that has to ask the service first calls `hold` before. Null comes back unless it
   * was saved.
   */
  async function save<Data>(
    kind: SaveKind<Data>,
    take: (hold: Hold) => SaveRequest<Data> | null | Promise<SaveRequest<Data> | null>,
    onRefused: (refusal: Refusal) => void = ({ message }) => showToast(message),
  ): Promise<Saved | null> {
    if (isSaving.value) return null
    isSaving.value = true
    let letGo: ReturnType<typeof holdTyped> = () => {}
    try {
      const request = await take((...typed) => (letGo = holdTyped(kind, page, ...typed)))
      const way = request && beginSave(kind, request, page)
      letGo(!request && !pageStack().includes(page))
      const ending = await way
      if (ending?.state === 'saved') return ending
      isSaving.value = false
      if (ending?.state === 'refused') onRefused(ending)
    } catch (error) {
      letGo()
      isSaving.value = false
      console.error(`[${tag}]`, error)
      reportError(error)
      showToast('保存时出错，请重试')
    }
    return null
  }

  /** Says that it is done and goes on: at once, or when the page is on top again. */
  function leave(text: string, next: () => unknown = () => closePage(page), delay = 600) {
    if (text) showToast(text, { icon: 'success' })
    setTimeout(async () => {
      // Left in that very moment: the page that would have told it doesn't open.
      if (!text && !pageStack().includes(page)) showToast('已保存', { icon: 'success' })
      if (await whenOnTop(page)) void next()
    }, delay)
  }

  return {
    isSaving,
    /**
     * The user comes back to a refused save: what was typed then, and which of its steps are booked already. Given
     * once, to the part of the page that asks for it.
     */
    get restored() {
      return takeRestored<Draft>(page)
    },
    save,
    leave,
  }
}
