import { computed, ref } from 'vue'
import { useRecord } from '@/components/form-frame/record'
import { showToast } from '@/platform/feedback'
import { useFreshness, watchWrites, type DataDomain } from '@/utils/page-return'

/** "missing" when the page was opened without an id, or somebody has deleted the record: nothing to load again. */
export type RecordState = 'loading' | 'ready' | 'failed' | 'missing'

/**
 * For pages that show a record: read with every show, and as soon as something of `domains` is written while it
 * is in sight.
 */
export function useShownRecord<T>(
  noun: string,
  domains: DataDomain[],
  ...[tag, fetch, take]: Parameters<typeof useRecord<T>>
) {
  const isGone = ref(false)
  const read: typeof fetch = async (recordId) => {
    const record = await fetch(recordId)
    isGone.value = !record
    return record
  }
  const { id, state: loading, load } = useRecord(tag, read, take)
  const state = computed((): RecordState => {
    const isMissing = !id || (isGone.value && loading.value === 'failed')
    return isMissing ? 'missing' : loading.value
  })
  const written = watchWrites(domains)

  async function show() {
    written.sent()
    if (id) await load()
    else showToast(`${noun}ID缺失`)
  }
  useFreshness(written.isBehind, () => void show(), true)

  return { id, state, load: show }
}
