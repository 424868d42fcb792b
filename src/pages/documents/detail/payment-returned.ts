import { ref, watch, type Ref } from 'vue'
import { useLatest } from '@/utils/latest'
import { askWhile } from '@/utils/request-gate'

/**
 * So much of the debt is for goods that came back without a refund, where the document itself doesn't tell: asked for
 * with each opening of the sheet. Who pays before it is sent doesn't wait for it.
 */
export function usePaymentReturned(
  tag: string,
  isOpen: Ref<boolean>,
  isPaying: Ref<boolean>,
  fetch: () => Promise<number> | undefined,
) {
  const returned = ref(0)
  const latest = useLatest()
  watch(isOpen, async () => {
    const isLatest = latest()
    const isWanted = () => isLatest() && !isPaying.value
    if (!isOpen.value) return
    returned.value = 0
    try {
      const sum = await askWhile(isWanted, fetch)
      if (isLatest()) returned.value = sum ?? 0
    } catch (error) {
      if (isWanted()) console.warn(`[${tag} returns]`, error)
    }
  })
  return returned
}
