import { computed, ref, watch } from 'vue'
import type { Route } from '@/routes'
import type { OpenDocument } from './document'

/** The lines of a preorder that go into the next order; none means all that are left. */
export function useTransfer(document: OpenDocument, text: string, editor: Route) {
  const picked = ref<number[]>([])
  // Ticks stay while the user looks into another program; what went into an order meanwhile has none.
  watch(
    () => document.shown?.lines,
    (lines = []) => {
      picked.value = picked.value.filter((id) => lines.some((line) => line.id === id && line.left))
    },
  )
  function run() {
    const itemIds = (document.shown?.lines ?? [])
      .map((line) => line.id)
      .filter((line) => picked.value.includes(line))
    // Whoever comes back chooses anew.
    picked.value = []
    document.open(editor, { preorderId: document.id, itemIds: itemIds.join(',') || undefined })
  }
  const main = computed(() => ({
    text: picked.value.length ? `${text}(${picked.value.length})` : text,
    run,
  }))
  return { picked, main }
}
