import { h } from 'vue'
import { checkSn } from '@/api/inventory'
import { cleanSerials } from '@/components/goods/sn-picker-drawer/serials'
import { confirm } from '@/platform/feedback'
import type { StocktakeLine } from './stocktake'
import UsedSerials from './used-serials.vue'

/** Serials that have gone out before may be back, or were read wrong: false when the user looks again. */
export async function confirmUsedSerials(lines: readonly StocktakeLine[]): Promise<boolean> {
  const serials = cleanSerials(lines.flatMap(({ snList }) => snList))
  if (!serials.length) return true
  const used = await readUsed(serials)
  if (!used.length) return true
  return confirm({
    title: '序列号使用校验',
    content: '',
    body: () => h(UsedSerials, { serials: used }),
    confirmText: '仍然登记',
    cancelText: '返回修改',
  })
}

/** A warning only: without an answer the count is saved all the same. */
async function readUsed(serials: string[]): Promise<string[]> {
  try {
    return cleanSerials((await checkSn(serials))?.used ?? [])
  } catch (error) {
    console.warn('[sn precheck]', error)
    return []
  }
}
