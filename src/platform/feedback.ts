import { shallowReactive, type Component } from 'vue'
import { topPage, type Page } from './pages'

export type ToastIcon = 'none' | 'success' | 'error'

interface Dialog {
  key: number
  /** The page that was on top when it was asked. */
  page?: Page
  title: string
  content: string
  body?: Component
  confirmText: string
  cancelText: string
  showCancel: boolean
  confirmColor: string
  settle: (confirmed: boolean) => void
}

interface Choice {
  page?: Page
  title: string
  items: readonly string[]
  settle: (index: number) => void
}

/** What `FeedbackHost` shows over every page. */
export const feedback = shallowReactive({
  toast: null as { text: string; icon: ToastIcon; position: 'middle' | 'bottom' } | null,
  loading: null as { title: string; mask: boolean } | null,
  dialogs: [] as Dialog[],
  choice: null as Choice | null,
})

let lastKey = 0
let toastTimer: ReturnType<typeof setTimeout> | undefined

export function showToast(
  text: string,
  options: { icon?: ToastIcon; duration?: number; position?: 'middle' | 'bottom' } = {},
) {
  const { icon = 'none', duration = 1500, position = 'middle' } = options
  clearTimeout(toastTimer)
  feedback.toast = { text, icon, position }
  toastTimer = setTimeout(() => (feedback.toast = null), Math.max(duration, readingTime(text)))
}

/** A long message stays long enough to be read. */
const readingTime = (text: string) => (text.length > 14 ? Math.min(5000, 1000 + text.length * 70) : 0)

/** The indicator stays until `hideLoading`; toasts come and go below it. */
export function showLoading(title: string, mask = false) {
  feedback.loading = { title, mask }
}

export function hideLoading() {
  feedback.loading = null
}

export interface ConfirmOptions {
  title?: string
  content: string
  /** Shows what `content` says, where that is more than a sentence. */
  body?: Component
  confirmText?: string
  cancelText?: string
  /** False for a message with one button. */
  showCancel?: boolean
  /** For actions that destroy something. */
  confirmColor?: string
}

/** Asks and waits: true only for the confirming button. */
export function confirm(options: ConfirmOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const key = ++lastKey
    const settle = (confirmed: boolean) => {
      feedback.dialogs = feedback.dialogs.filter((dialog) => dialog.key !== key)
      resolve(confirmed)
    }
    const dialog: Dialog = {
      key,
      page: topPage(),
      title: options.title ?? '',
      content: options.content,
      body: options.body,
      confirmText: options.confirmText ?? '确定',
      cancelText: options.cancelText ?? '取消',
      showCancel: options.showCancel ?? true,
      confirmColor: options.confirmColor ?? '',
      settle,
    }
    feedback.dialogs = [...feedback.dialogs, dialog]
  })
}

/** An action sheet: the index of the tapped entry, -1 when dismissed. */
export function chooseAction(items: readonly string[], title = ''): Promise<number> {
  feedback.choice?.settle(-1)
  return new Promise((resolve) => {
    feedback.choice = {
      page: topPage(),
      title,
      items,
      settle: (index) => {
        feedback.choice = null
        resolve(index)
      },
    }
  })
}

/** Answers open questions with "no": all of them, or those that were asked over other pages than this. */
export function dismissQuestions(except?: Page) {
  const isMeant = ({ page }: { page?: Page }) => !except || page !== except
  for (const dialog of feedback.dialogs.filter(isMeant)) dialog.settle(false)
  if (feedback.choice && isMeant(feedback.choice)) feedback.choice.settle(-1)
}

/** A short tick under the finger, where the phone can. */
export function vibrateShort() {
  navigator.vibrate?.(15)
}
