import { computed, reactive, ref } from 'vue'
import { documentChange } from '@/api/saves/document-change'
import { useSaving } from '@/components/form-frame/saving'
import { confirm, showToast } from '@/platform/feedback'
import { openPage } from '@/utils/navigation'
import type { BatchAction } from './kinds'

/** More would keep the printer, and its paper, busy for too long. */
export const MOST_PRINTED = 50

export interface BatchTexts {
  /** Says what to do once rows can be ticked. */
  hint: string
  nothing: string
}

/** Ticks rows and does one thing with all of them. */
export function useBatch({ hint, nothing }: BatchTexts) {
  const action = ref<BatchAction | null>(null)
  /** In the order in which they were ticked; some may be out of the list by now. */
  const ids = ref<number[]>([])
  const { isSaving, save } = useSaving('batch')

  function start(chosen: BatchAction) {
    if ('page' in chosen) return void openPage(chosen.page)
    if (!action.value) {
      ids.value = []
      showToast(hint)
    }
    action.value = chosen
  }

  function stop() {
    action.value = null
    ids.value = []
  }

  function toggle(id: number) {
    // What is ticked by now would not be among those that are being changed.
    if (isSaving.value) return
    ids.value = ids.value.includes(id) ? ids.value.filter((other) => other !== id) : [...ids.value, id]
  }

  async function run() {
    const { value: chosen } = action
    const count = ids.value.length
    if (!chosen || 'page' in chosen || isSaving.value) return
    if (!count) return showToast(nothing)
    if ('print' in chosen) {
      if (count > MOST_PRINTED) return showToast(`一次最多批量打印 ${MOST_PRINTED} 单`)
      const query = { ids: ids.value.join(','), ...chosen.query }
      stop()
      return void openPage(chosen.print, query)
    }
    const saved = await save(documentChange, async () =>
      (await confirm({ title: '提示', content: chosen.question(count) }))
        ? { data: chosen.change(ids.value), name: `${count} 单` }
        : null,
    )
    isSaving.value = false
    if (!saved) return
    showToast(chosen.done)
    stop()
  }

  return reactive({
    action,
    ids,
    isBusy: isSaving,
    isOn: computed(() => !!action.value),
    ...{ start, stop, toggle, run },
  })
}
