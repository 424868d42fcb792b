import { checkSn } from '@/api/inventory'
import { cleanSerials } from '@/components/goods/sn-picker-drawer/serials'
import { listOwnSerials } from '@/pages/documents/editor/allocation'
import type { Editor } from '@/pages/documents/editor/editor-state'
import { confirm, showToast } from '@/platform/feedback'

/** As many as the user needs to find the others. */
const NAMED = 3

/** What comes in can't be in stock already, unless this very order has put it there. */
export async function confirmNewSerials(editor: Editor): Promise<boolean> {
  const rows = editor.lines
    .filter(({ enableSerial }) => enableSerial === 1)
    .map(({ name, snList }) => ({ name, serials: cleanSerials(snList) }))
  const own = new Set(listOwnSerials(editor))
  const fresh = cleanSerials(rows.flatMap(({ serials }) => serials)).filter((serial) => !own.has(serial))
  if (!fresh.length) return true
  try {
    const held = new Set(cleanSerials((await checkSn(fresh))?.exist ?? []))
    const content = describeHeld(rows, held)
    if (!content) return true
    void confirm({ title: '序列号已被使用', content, showCancel: false })
  } catch (error) {
    console.warn('[purchase-add sn check]', error)
    showToast('序列号校验失败，请重试')
  }
  return false
}

/** By line; empty when none of them holds any. */
export const describeHeld = (
  rows: ReadonlyArray<{ name: string; serials: string[] }>,
  held: ReadonlySet<string>,
): string =>
  rows
    .map(({ name, serials }) => ({ name, found: serials.filter((serial) => held.has(serial)) }))
    .filter(({ found }) => found.length)
    .map(({ name, found }) => {
      const rest = found.length > NAMED ? ` 等 ${found.length} 个` : ''
      return `商品【${name}】的序列号 ${found.slice(0, NAMED).join('、')}${rest} 已被使用，不能重复入库`
    })
    .join('；')
