import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchBomByGoods, fetchBomView } from '../inventory'
import type { RecipeBody } from '../records'
import { holdsAll } from './recognise'

const QUIET = { quiet: true }
const BOM = '/tenant/inventory/stock/bom'

/** What tells one recipe from another. */
const contentOf = ({ skuId, qty, remark, items }: RecipeBody) => ({
  skuId,
  qty,
  remark,
  items: items.map((item) => ({ skuId: item.skuId, qty: item.qty })),
})

/** Adds one, or replaces the one with that id. */
export const recipeSave: SaveKind<RecipeBody> = {
  name: 'recipe',
  noun: '配方',
  steps: [
    {
      name: 'recipe',
      path: ({ id }) => `${BOM}/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id = 0 }) => id > 0,
      async find(body, isKnown) {
        // The goods' newest recipe is the one that was just sent, or it is missing.
        const { id = 0, ...found } = (await fetchBomByGoods(body.goodsId, body.skuId, QUIET)) ?? {}
        return !body.id && id > 0 && !isKnown(id) && holdsAll(found, contentOf(body)) ? id : null
      },
    },
  ],
  pageOf: ({ recipe }) => pageUrl('pages/inventory/bom-detail', { id: recipe }),
}

export const recipeDeletion: SaveKind<{ id: number }> = {
  name: 'recipe-delete',
  noun: '配方',
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: () => `${BOM}/delete`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id }) => ((await fetchBomView(id, QUIET)) ? null : id),
    },
  ],
  pageOf: () => pageUrl('pages/inventory/bom'),
}
