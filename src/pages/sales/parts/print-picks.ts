import { computed, reactive, ref } from 'vue'

export interface PrintPick {
  id: number
  copies: number
}

/** The documents to be printed, in the order in which they were chosen, whatever the list shows by now. */
export function usePrintPicks() {
  const picks = ref<PrintPick[]>([])
  const find = (id: number) => picks.value.find((pick) => pick.id === id)

  function toggle(id: number) {
    picks.value = find(id)
      ? picks.value.filter((pick) => pick.id !== id)
      : [...picks.value, { id, copies: 1 }]
  }
  /** Adds the rows that are missing; once all count as chosen they go, also those of an earlier search. */
  function toggleAll(ids: number[]) {
    const missing = ids.filter((id) => id > 0 && !find(id)).map((id) => ({ id, copies: 1 }))
    picks.value = isAll(ids) ? [] : [...picks.value, ...missing]
  }
  /** As many as are listed. */
  const isAll = (ids: number[]) => ids.length > 0 && picks.value.length >= ids.length
  const setAll = (copies: number) => picks.value.forEach((pick) => (pick.copies = copies))
  const total = computed(() => picks.value.reduce((sum, { copies }) => sum + copies, 0))

  return reactive({ list: picks, total, find, toggle, toggleAll, isAll, setAll })
}
