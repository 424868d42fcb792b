import { checkSn } from '@/api/inventory'
import { confirm } from '@/platform/feedback'
import { cleanSerials } from '@/components/sn-picker-drawer/serials'
import type { StocktakeLine } from './stocktake'

/** Serials that have gone out before may be back, or were read wrong: false when the user looks again. */
export async function confirmUsedSerials(lines: readonly StocktakeLine[]): Promise<boolean> {
  const serials = cleanSerials(lines.flatMap(({ snList }) => snList))
  if (!serials.length) return true
  const used = await readUsed(serials)
  if (!used.length) return true
  const named = used.slice(0, 3).join('、')
  return confirm({
    title: '序列号使用校验',
    content: `序列号 ${named}${used.length > 3 ? ` 等 ${used.length} 个` : ''} 已被使用过（已出库）。确定要保存登记这些序列号吗？`,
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
