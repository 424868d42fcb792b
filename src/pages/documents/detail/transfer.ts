import { computed, ref, watch } from 'vue'
import type { Route } from '@/routes'
import type { OpenDocument } from './document'

/** The lines of a preorder that go into the next order; none means all that are left. */
export function useTransfer(document: OpenDocument & { record: unknown }, text: string, editor: Route) {
  const picked = ref<number[]>([])
  watch(
    () => document.record,
    () => (picked.value = []),
  )
  function run() {
    const itemIds = (document.shown?.lines ?? [])
      .map((line) => line.id)
      .filter((line) => picked.value.includes(line))
    document.open(editor, { preorderId: document.id, itemIds: itemIds.join(',') || undefined })
  }
  const main = computed(() => ({
    text: picked.value.length ? `${text}(${picked.value.length})` : text,
    run,
  }))
  return { picked, main }
}
