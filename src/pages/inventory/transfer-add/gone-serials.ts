import { checkSn } from '@/api/inventory'
import type { StockTransfer } from '@/api/records'
import { confirm } from '@/platform/feedback'
import { readSerials } from '../goods-entry/serials'
import type { TransferEntry } from './transfer'

/** As many as the user needs to find the others. */
const NAMED = 3

/**
 * What another counter has sold or moved since it was chosen would be in stock again: false when the user looks again.
 * Serials that nobody has registered may go. What the opened transfer itself has moved lies elsewhere by now.
 */
export async function confirmGoneSerials(
  entry: TransferEntry,
  opened: StockTransfer | null,
): Promise<boolean> {
  const gone = await findGone(entry, new Set(opened?.items.flatMap(({ snList }) => snList ?? [])))
  if (!gone.length) return true
  const rest = gone.length > NAMED ? ` 等 ${gone.length} 个` : ''
  return confirm({
    title: '序列号不在调出仓库',
    content: `${gone.slice(0, NAMED).join('、')}${rest} 已出库或已调走。确定仍要调拨吗？`,
    confirmText: '仍然调拨',
    cancelText: '返回修改',
  })
}

/** A warning only: without an answer the transfer is saved all the same. */
async function findGone(entry: TransferEntry, own: ReadonlySet<string>): Promise<string[]> {
  try {
    const missing: string[] = []
    for (const line of entry.lines) {
      const chosen = line.snList.filter((serial) => !own.has(serial))
      const here = new Set(chosen.length ? await readSerials(entry, line) : [])
      missing.push(...chosen.filter((serial) => !here.has(serial)))
    }
    const { exist = [], used = [] } = (missing.length && (await checkSn(missing))) || {}
    return missing.filter((serial) => [...exist, ...used].includes(serial))
  } catch (error) {
    console.warn('[transfer serials]', error)
    return []
  }
}
