/*
 * Keeps the number of labels for ticked rows and turns it into the parameters of the print page.
 * Counts belong to row ids, while printing goes by goods id, so `takePrints` adds up the rows of
 * the same goods.
 */
import { computed, reactive, ref } from 'vue'
import { showToast } from '@/platform/feedback'
import type { Selection } from './selection'

const MOST_PRINTED = 50

/** How many labels each ticked row gets; one unless told otherwise. */
export function useLabels(selection: () => Selection, noun: '商品' | '套餐') {
  // Holds just the counts that were set; those of rows no longer ticked stay until `forget`.
  const counts = ref<Record<number, number>>({})
  const isAsking = ref(false)
  const countOf = (id: number) => counts.value[id] ?? 1
  const total = computed(() => selection().rows.reduce((sum, { id }) => sum + countOf(id), 0))
  const isNothingTicked = () => {
    if (selection().rows.length) return false
    showToast(`请先勾选${noun}`)
    return true
  }

  function ask() {
    if (!isNothingTicked()) isAsking.value = true
  }

  function setCount(count: number) {
    // Reaches the rows ticked at this moment; one ticked later starts with 1 again.
    for (const { id } of selection().rows) counts.value[id] = count
  }

  /** What the print page is opened with: each of them once, with the labels of all its rows. */
  function takePrints(): { ids: string; docCopies: string } | null {
    if (isNothingTicked()) return null
    // Two SKUs of goods 8 with 1 and 3 labels give ids "8" and docCopies "4". Both lists come from
    // this one map, so their positions match.
    const copies = new Map<number, number>()
    for (const { id, goodsId } of selection().rows) {
      if (goodsId > 0) copies.set(goodsId, (copies.get(goodsId) ?? 0) + countOf(id))
    }
    // The limit counts different goods, not labels.
    if (!copies.size) showToast(`所选${noun}没有可打印的标签数据`)
    else if (copies.size > MOST_PRINTED) showToast(`一次最多批量打印 ${MOST_PRINTED} 个${noun}`)
    else return { ids: [...copies.keys()].join(','), docCopies: [...copies.values()].join(',') }
    return null
  }

  return reactive({
    isAsking,
    total,
    countOf,
    ask,
    setCount,
    takePrints,
    forget: () => (counts.value = {}),
  })
}
export type Labels = ReturnType<typeof useLabels>
