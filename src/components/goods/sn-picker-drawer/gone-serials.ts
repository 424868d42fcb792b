import { checkSn } from '@/api/inventory'
import { confirm } from '@/platform/feedback'
import { readSerials } from './stock-serials'

/** Goods that leave a warehouse. */
interface LeavingLine {
  goodsId: number
  skuId: number
  warehouseId: number
  snList: readonly string[]
}

/** As many as the user needs to find the others. */
const NAMED = 3

/**
 * What another counter has sold or moved since it was chosen would leave the stock twice: false when the user looks
 * again. Serials that nobody has registered may go, and so may those that the document itself had `taken` before it was
 * opened again.
 */
export async function confirmGoneSerials(
  lines: readonly LeavingLine[],
  taken: readonly Pick<Partial<LeavingLine>, 'snList'>[],
  { place, act }: { place: string; act: string },
): Promise<boolean> {
  const gone = await findGone(lines, new Set(taken.flatMap(({ snList = [] }) => snList)))
  if (!gone.length) return true
  const rest = gone.length > NAMED ? ` 等 ${gone.length} 个` : ''
  return confirm({
    title: `序列号不在${place}`,
    content: `${gone.slice(0, NAMED).join('、')}${rest} 已出库或已调走。确定仍要${act}吗？`,
    confirmText: `仍然${act}`,
    cancelText: '返回修改',
  })
}

/** The save waits for it, and tells of a lost line itself. */
const QUIET = { quiet: true }

/** A warning only: without an answer the document is saved all the same. */
async function findGone(lines: readonly LeavingLine[], own: ReadonlySet<string>): Promise<string[]> {
  try {
    const missing: string[] = []
    for (const line of lines) {
      const chosen = line.snList.filter((serial) => !own.has(serial))
      const here = new Set(chosen.length ? await readSerials(line, line, QUIET) : [])
      missing.push(...chosen.filter((serial) => !here.has(serial)))
    }
    const { exist = [], used = [] } = (missing.length && (await checkSn(missing, QUIET))) || {}
    return missing.filter((serial) => [...exist, ...used].includes(serial))
  } catch (error) {
    console.warn('[gone serials]', error)
    return []
  }
}
