import { showToast } from '@/platform/feedback'

/** Voided elsewhere while its page was open: better known before anything is typed than after. */
export function tellVoid({ isVoid }: { isVoid?: number }) {
  if (isVoid === 1) showToast('单据已作废，不能修改', { duration: 3000 })
}
