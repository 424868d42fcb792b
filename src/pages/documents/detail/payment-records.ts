import { reactive, ref, shallowRef } from 'vue'
import { fetchPayments, type PayableType, type Payments } from '@/api/payments'
import { useLatest } from '@/utils/latest'

/** What was booked on a document so far: always from the service, whatever a copy of the document says. */
export function usePaymentRecords(of: PayableType, id: number, onPaid: (paid: number) => void) {
  const payments = shallowRef<Payments | null>(null)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const isOpen = ref(false)
  const latest = useLatest()
  let lastPaid = -1

  async function load() {
    const isLatest = latest()
    try {
      const reply = await fetchPayments(of, id)
      if (!isLatest()) return
      payments.value = reply
      state.value = 'ready'
      // Once for each sum: the list and the document may never agree.
      if (reply && reply.paid !== lastPaid) onPaid((lastPaid = reply.paid))
    } catch (error) {
      if (!isLatest()) return
      payments.value = null
      state.value = 'failed'
      console.warn(`[${of} payments]`, error)
    }
  }

  function open() {
    isOpen.value = true
    void load()
  }

  return reactive({ payments, state, isOpen, load, open })
}
