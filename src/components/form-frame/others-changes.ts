import type { Extra } from '@/api/call'
import { showToast } from '@/platform/feedback'
import { pageStack, type Page } from '@/platform/pages'
import { mergeChanges } from '@/utils/merge-changes'
import { readPresent } from './record'

interface Edited<Draft, Saved> {
  page: Page
  draft: Draft
  /** The document as it was read; null for a new one. */
  opened: (Saved & { id?: number }) | null
  fetch(id: number, extra: Extra): Promise<Saved | null>
  read(saved: Saved): Draft
  /** What would be sent: its names may change without it. */
  build(draft: Draft): object
}

const keyOf = (entry: unknown) => {
  const { sourceType, sourceId, accountId, skuId, unitId } = entry as Record<string, unknown>
  return [sourceType, sourceId, accountId, skuId, unitId].join(':')
}

/**
 * An edit replaces the whole document, its amounts too. What somebody else has saved of it meanwhile comes into the
 * form first, where it is seen before it is booked: then it gives null, else what `readPresent` does.
 */
export async function takeOthersChanges<Draft extends object, Saved extends object>(
  edited: Edited<Draft, Saved>,
) {
  const { page, draft, opened, fetch, read, build } = edited
  const present = await readPresent(fetch, opened?.id ?? 0, opened)
  if (!opened || !present.read) return present
  const [before, now] = [read(opened), read(present.read)]
  if (JSON.stringify(build(before)) === JSON.stringify(build(now))) return present
  Object.assign(draft, mergeChanges(before, draft, now, keyOf))
  const isLeft = !pageStack().includes(page)
  const next = isLeft ? '你的修改没有保存，请重新编辑' : '已更新，请核对后再保存'
  showToast(`单据刚在别处改过，${next}`, { duration: 3000 })
  return null
}
