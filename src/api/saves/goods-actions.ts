/*
 * Changes goods and packages without their forms. Status and deletion of a single record are built
 * from a `RecordKind` by shared helpers, while batch calls send a list of ids to one address under
 * the goods path. `countChanged` takes the number of changed goods from a reply, or 0 without one.
 */
import type { SaveKind } from '@/utils/saves/saves'
import { fetchGoodsView } from '../goods'
import { fetchPackageView } from '../packages'
import type { WarningsBody } from '../records'
import { deletionOf, statusOf, type RecordKind } from './record-actions'

const goods: RecordKind = {
  name: 'goods',
  noun: '商品',
  path: '/tenant/goods/goods/mgr',
  view: fetchGoodsView,
}
const pack: RecordKind = {
  name: 'package',
  noun: '套餐',
  path: '/tenant/goods/goods/package',
  view: fetchPackageView,
}

export const goodsStatus = statusOf(goods)
export const goodsDeletion = deletionOf(goods)
export const packageStatus = statusOf(pack)
export const packageDeletion = deletionOf(pack)

/** Many goods at once: sent again without an answer, since that changes nothing more. The reply counts them. */
const manyOf = <Body extends { ids: number[] }>(call: string, noun: string): SaveKind<Body> => ({
  name: `goods-${call}`,
  noun,
  steps: [
    { name: call, path: () => `${goods.path}/${call}`, body: (body) => body, isRepeatable: () => true },
  ],
  // Many goods have no single page to show, so it leads to the list.
  pageOf: () => '/pages/goods/list',
})

/**
 * The spread must come first; `verb` then adds the wording, 启用 for 1 and 停用 for 0.
 */
export const goodsStatuses: SaveKind<{ ids: number[]; status: 0 | 1 }> = {
  ...manyOf('batchStatus', '商品'),
  verb: ({ status }) => (status ? '启用' : '停用'),
}
export const goodsWarnings = manyOf<WarningsBody>('batchWarning', '库存预警')
/** How many goods were changed. */
export const countChanged = (reply: unknown): number =>
  (reply as { success?: number } | null | undefined)?.success ?? 0
