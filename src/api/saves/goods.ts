import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchGoodsList, fetchGoodsView } from '../goods'
import type { GoodsBody } from '../records'
import { findEqual, holdsAll } from './recognise'

const QUIET = { quiet: true }

/** What tells two goods of one name apart. Stock may have moved since. */
const describe = ({ name, categoryId, supplierId, spec, unitId, unitLinks, image, skus }: GoodsBody) => ({
  name,
  categoryId,
  supplierId,
  spec,
  unitId,
  unitLinks,
  image,
  skus: skus.map(({ specValueIds, prices }) => ({ specValueIds, prices })),
})

/** The goods form: adds one with its opening stock, or replaces the one with that id. */
export const goodsSave: SaveKind<GoodsBody> = {
  name: 'goods',
  noun: '商品',
  steps: [
    {
      name: 'goods',
      path: ({ id }) => `/tenant/goods/goods/mgr/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id }) => !!id,
      async find(sent, isKnown) {
        if (sent.id) return null
        const query = { page: 1, pageSize: 100, name: sent.name, sortField: 'createTime', sortOrder: 'desc' }
        const rows = (await fetchGoodsList(query, QUIET))?.list ?? []
        return findEqual(
          rows.filter((row) => row.name === sent.name && !isKnown(row.id)),
          async (found) => holdsAll(await fetchGoodsView(found, QUIET), describe(sent)),
        )
      },
    },
  ],
  pageOf: ({ goods }) => pageUrl('pages/goods/detail', { id: goods }),
}
