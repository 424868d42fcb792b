import { ref, watch, type Ref } from 'vue'
import { useLatest } from '@/utils/latest'
import { askWhile } from '@/utils/request-gate'

/**
 * So much of the debt is for goods that came back without a refund: asked for with each opening of the sheet, whose
 * document `opened` gives. Who pays before it is sent doesn't wait for it.
 */
export function usePaymentReturned<T>(
  tag: string,
  opened: () => T | false | null,
  isPaying: Ref<boolean>,
  fetch: ((record: T) => Promise<number>) | undefined,
) {
  const returned = ref(0)
  const latest = useLatest()
  watch(opened, async (record) => {
    const isLatest = latest()
    const isWanted = () => isLatest() && !isPaying.value
    if (!record) return
    returned.value = 0
    try {
      const sum = await askWhile(isWanted, () => fetch?.(record))
      if (isLatest()) returned.value = sum ?? 0
    } catch (error) {
      if (isWanted()) console.warn(`[${tag} returns]`, error)
    }
  })
  return returned
}
