import { ref } from 'vue'
import type { Extra } from '@/api/call'
import { usePage } from '@/platform/pages'
import { useLatest } from '@/utils/latest'

/**
 * The record that the page's `id` (or another `key`) names, read from the service and handed to `take`. Of several requests
 * the latest counts. A page without an id has nothing to wait for.
 */
export function useRecord<T>(
  tag: string,
  fetch: (id: number) => Promise<T | null>,
  take: (record: T) => void,
  key = 'id',
) {
  const id = Math.max(0, Number.parseInt(usePage().query[key] ?? '', 10) || 0)
  const state = ref<'ready' | 'loading' | 'failed'>(id ? 'loading' : 'ready')
  const latest = useLatest()

  async function load() {
    const isLatest = latest()
    // What is shown stays until the reply.
    if (state.value === 'failed') state.value = 'loading'
    try {
      const record = await fetch(id)
      if (!isLatest()) return
      if (record) take(record)
      state.value = record ? 'ready' : 'failed'
    } catch (error) {
      if (!isLatest()) return
      state.value = 'failed'
      console.warn(`[${tag}]`, error)
    }
  }

  return { id, state, load }
}

/**
 * An edit goes out over its record as others have left it by now, or over what was `opened` while nobody answers. This
 * is what its save is to know of it; a new one has no id.
 */
export async function readPresent<T extends object>(
  fetch: (id: number, extra: Extra) => Promise<T | null>,
  id: number,
  opened: T | null,
) {
  const present = id ? await fetch(id, { quiet: true }).catch(() => null) : null
  return { read: present ?? opened, isCompared: present !== null }
}
