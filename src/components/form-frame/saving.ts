import { ref } from 'vue'
import { confirm, showToast } from '@/platform/feedback'
import { closePage, firePageEvent, topPage, usePage } from '@/platform/pages'
import { mayBeBooked } from '@/utils/request'

/**
 * Saves a form once: busy from the tap until the page is gone. A save that nobody answered may have been
 * booked all the same, so before a new record is sent again the user is asked.
 */
export function useSaving(tag: string) {
  const page = usePage()
  const isSaving = ref(false)
  let isUncertain = false

  /** Whoever left while the save was under way sees a page that doesn't know of it yet. */
  function tellTopPage() {
    if (topPage() !== page) firePageEvent(topPage(), 'show')
  }

  async function save(options: {
    isNew: boolean
    /** What can only be said once something else has arrived; a text keeps the form from being sent. */
    findProblem?: () => Promise<string>
    send: () => Promise<unknown>
    done: string
  }) {
    if (isSaving.value) return
    isSaving.value = true
    const problem = await options.findProblem?.()
    if (problem) {
      isSaving.value = false
      if (topPage() === page) showToast(problem)
      return
    }
    if (isUncertain && options.isNew && !(await askAgain())) {
      isSaving.value = false
      return
    }
    try {
      await options.send()
    } catch (error) {
      isSaving.value = false
      // A refusal says nothing of the attempt before it.
      if (mayBeBooked(error)) {
        isUncertain = true
        tellTopPage()
      }
      console.warn(`[${tag}]`, error)
      return
    }
    showToast(options.done, { icon: 'success' })
    tellTopPage()
    setTimeout(() => void closePage(page), 600)
  }

  return { isSaving, save }
}

const askAgain = () =>
  confirm({
    title: '可能已经保存',
    content: '上次保存没有收到回复，记录可能已经保存成功。再次保存可能会重复，确定继续吗？',
    confirmText: '继续保存',
  })
