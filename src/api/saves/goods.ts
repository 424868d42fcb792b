import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchGoodsList, fetchGoodsView } from '../goods'
import type { Goods, GoodsBody } from '../records'
import { recordStep } from './record-step'

const QUIET = { quiet: true }

/** What the form says: stock and its batches move with every sale. */
function factsOf(goods: Partial<GoodsBody & Goods>) {
  const { id: _, units: _units, stock: _stock, stockRows: _rows, skus = [], ...rest } = goods
  const { snDrafts: _serials, batchData: _batches, ...facts } = rest
  return {
    ...facts,
    skus: skus.map(({ specValueIds, prices, stockRows }) => ({
      specValueIds,
      prices,
      // A warehouse that is left out keeps its figures.
      limits: Object.fromEntries(
        stockRows.map(({ warehouseId, stock: _now, ...limits }) => [warehouseId, limits]),
      ),
    })),
  }
}

/** The goods form: adds one with its opening stock, or replaces the one with that id. */
export const goodsSave: SaveKind<GoodsBody> = {
  name: 'goods',
  noun: '商品',
  steps: [
    recordStep('goods', '/tenant/goods/goods/mgr', (body) => body, {
      view: (id) => fetchGoodsView(id, QUIET),
      factsOf,
      async findRows({ name }) {
        const query = { page: 1, pageSize: 100, name, sortField: 'createTime', sortOrder: 'desc' }
        const rows = (await fetchGoodsList(query, QUIET))?.list ?? []
        return rows.filter((row) => row.name === name)
      },
    }),
  ],
  pageOf: ({ goods }) => pageUrl('pages/goods/detail', { id: goods }),
}
