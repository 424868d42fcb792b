import { ref } from 'vue'
import { showToast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'
import { useFreshness, watchWrites, type DataDomain } from './page-return'

/**
 * The record that the page's `id` names, read from the service and handed to `take`. Of several requests
 * the latest counts. A page without an id has nothing to wait for.
 */
export function useRecord<T>(
  tag: string,
  fetch: (id: number) => Promise<T | null>,
  take: (record: T) => void,
) {
  const id = Math.max(0, Number.parseInt(usePage().query.id ?? '', 10) || 0)
  const state = ref<'ready' | 'loading' | 'failed'>(id ? 'loading' : 'ready')
  let turn = 0

  async function load() {
    const mine = ++turn
    // What is shown stays until the reply.
    if (state.value === 'failed') state.value = 'loading'
    try {
      const record = await fetch(id)
      if (mine !== turn) return
      if (record) take(record)
      state.value = record ? 'ready' : 'failed'
    } catch (error) {
      if (mine !== turn) return
      state.value = 'failed'
      console.warn(`[${tag}]`, error)
    }
  }

  return { id, state, load }
}

/**
 * For pages that show a record: read with every show, and as soon as something of `domains` is written while it
 * is in sight.
 */
export function useShownRecord<T>(
  noun: string,
  domains: DataDomain[],
  ...[tag, fetch, take]: Parameters<typeof useRecord<T>>
) {
  const { id, state, load } = useRecord(tag, fetch, take)
  const written = watchWrites(domains)

  async function show() {
    written.sent()
    if (id) return load()
    state.value = 'failed'
    showToast(`${noun}ID缺失`)
  }
  useFreshness(written.isBehind, () => void show(), true)

  return { id, state, load: show }
}
