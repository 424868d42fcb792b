import type { StocktakeChanges } from '@/api/records'
import { useSaving } from '@/components/form-frame/saving'
import { confirm, showToast } from '@/platform/feedback'
import type { SaveKind } from '@/utils/saves/saves'

/** What can be done with a document of the stock, each after its question. Busy until the outcome is seen. */
export function useDocumentStep(tag: string, id: number, load: () => Promise<void>) {
  const { isSaving, save } = useSaving(tag)

  /** What the service answered, in `reply`; null unless it was done. */
  async function take(
    kind: SaveKind<{ id: number }>,
    question: { title: string; content: string },
    name: string,
  ): Promise<{ reply?: unknown } | null> {
    const saved = await save(kind, async () => ((await confirm(question)) ? { data: { id }, name } : null))
    if (!saved) return null
    void load().finally(() => (isSaving.value = false))
    return saved
  }

  async function voidDocument(...asked: Parameters<typeof take>) {
    if (await take(...asked)) showToast('已作废', { icon: 'success' })
  }

  return { isSaving, take, voidDocument }
}

const STATES = {
  0: 'wait',
  1: 'done',
  2: 'off',
} as const

/** How far a document is; what isn't known counts as not begun. */
export const stateOf = (status: number): 'wait' | 'done' | 'off' => STATES[status as 0] ?? 'wait'

export const COUNT_LABELS = { wait: '待盘点', done: '已完成', off: '已作废' }

/** A count that agrees with the books is told as "+0". */
export const profitLossText = (value: number): string => `${value >= 0 ? '+' : ''}${value}`

/** Whose stock has moved between the count and its confirmation; empty when none has. */
export function tellChanges(changes: Partial<StocktakeChanges> | null | undefined): string {
  const { changedCount = 0, changedItems } = changes ?? {}
  if (changedCount <= 0) return ''
  const named = (changedItems ?? [])
    .map(
      ({ goodsName, bookStock, currentStock }) =>
        `${goodsName}（录入时 ${bookStock} → 当前 ${currentStock}）`,
    )
    .join('；')
  const more = changedCount > 5 ? ' 等' : ''
  return `盘点期间有 ${changedCount} 个商品的库存发生了变动（如销售/进货）：${named}${more}。差异已按「实盘 − 账面快照」增量回写，请复核。`
}
