import { computed, provide, ref, type InjectionKey, type Ref } from 'vue'
import { useRecord } from '@/components/form-frame/record'
import { showToast } from '@/platform/feedback'
import { useFreshness, watchWrites, type DataDomain } from '@/utils/page-return'

/** "missing" when the page was opened without an id, or somebody has deleted the record: nothing to load again. */
export type RecordState = 'loading' | 'ready' | 'failed' | 'missing'

/** What was just booked on the record, until it is shown as it is now: "收款成功". */
export const doneKey: InjectionKey<Ref<string>> = Symbol('done')

/**
 * For pages that show a record: read with every show, and as soon as something of `domains` is written while it
 * is in sight.
 */
export function useShownRecord<T>(
  noun: string,
  domains: DataDomain[],
  ...[tag, fetch, take]: Parameters<typeof useRecord<T>>
) {
  const written = watchWrites(domains)
  const done = ref('')
  provide(doneKey, done)
  const isGone = ref(false)
  let hasCome = false
  const read: typeof fetch = async (recordId) => {
    const record = await fetch(recordId)
    isGone.value = !record
    return record
  }
  const showRecord: typeof take = (record) => {
    written.came()
    hasCome = true
    done.value = ''
    take(record)
  }
  const { id, state: loading, load } = useRecord(tag, read, showRecord)
  const state = computed((): RecordState => {
    // Also while it is looked for again.
    const isMissing = !id || (isGone.value && loading.value !== 'ready')
    return isMissing ? 'missing' : loading.value
  })
  /** Something was written since, and it could not be read again: what the page holds is no longer true. */
  const isObsolete = computed(() => loading.value !== 'ready' && written.isObsolete())
  /** For pages whose record stays in sight when reading it again fails, as long as it holds. */
  const keptState = computed((): RecordState =>
    hasCome && !isObsolete.value && state.value !== 'missing' ? 'ready' : state.value,
  )

  /** `booked` is told with the failure, should the record not come. */
  async function show(booked = done.value) {
    written.sent()
    done.value = booked
    if (id) await load()
    else showToast(`${noun}ID缺失`)
  }
  useFreshness(written.isBehind, () => void show(), true)

  return { id, state, keptState, isObsolete, load: show }
}
