import { computed } from 'vue'
import { useRecord } from '@/components/form-frame/record'
import { showToast } from '@/platform/feedback'
import { useFreshness, watchWrites, type DataDomain } from '@/utils/page-return'

/** "missing" when the page was opened without an id: there is nothing to load again. */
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
  const { id, state: loading, load } = useRecord(tag, fetch, take)
  const state = computed((): RecordState => (id ? loading.value : 'missing'))
  const written = watchWrites(domains)

  async function show() {
    written.sent()
    if (id) await load()
    else showToast(`${noun}ID缺失`)
  }
  useFreshness(written.isBehind, () => void show(), true)

  return { id, state, load: show }
}
