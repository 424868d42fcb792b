import type { SaveKind } from '@/utils/saves/saves'
import type { ShopInfoBody, StaffBody, Store, WarehouseBody } from '../records'
import { fetchPlaces, type PlaceName } from '../lists'
import { fetchShopInfo } from '../shop'
import { holdsAll } from './recognise'

const QUIET = { quiet: true }
const SHOP = '/tenant/settings/shop'

interface Row {
  id: number
}

/** `visible`: what its list shows of what was sent. */
const saveOf = <Body extends Row>(
  name: PlaceName,
  noun: string,
  visible: (body: Body) => object,
  isSecret = false,
): SaveKind<Body> => ({
  name,
  noun,
  isSecret,
  steps: [
    {
      name,
      path: ({ id }) => `${SHOP}/${name}/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id }) => id > 0,
      async find(body, isKnown) {
        if (body.id) return null
        const rows = await fetchPlaces<Row>(name, QUIET)
        return rows.find((row) => !isKnown(row.id) && holdsAll(row, visible(body)))?.id ?? null
      },
    },
  ],
})

const deletionOf = (name: PlaceName, noun: string): SaveKind<Row> => ({
  name: `${name}-delete`,
  noun,
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: () => `${SHOP}/${name}/delete`,
      body: (body) => body,
      isRepeatable: () => true,
      async find({ id }) {
        const rows = await fetchPlaces<Row>(name, QUIET)
        return rows.some((row) => row.id === id) ? null : id
      },
    },
  ],
})

export const storeSave = saveOf<Store>('store', '门店', ({ id: _, ...sent }) => sent)
export const warehouseSave = saveOf<WarehouseBody>(
  'warehouse',
  '仓库',
  ({ id: _, storeIds: _links, ...sent }) => sent,
)
/** Two accounts never share a mobile number. */
export const staffSave = saveOf<StaffBody>('staff', '员工', ({ mobile }) => ({ mobile }), true)

export const storeDeletion = deletionOf('store', '门店')
export const warehouseDeletion = deletionOf('warehouse', '仓库')
export const staffDeletion = deletionOf('staff', '员工')

export const shopInfoSave: SaveKind<ShopInfoBody> = {
  name: 'shop-info',
  noun: '店铺信息',
  steps: [
    {
      name: 'shop',
      path: () => `${SHOP}/shop-info/update`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async (body) => (holdsAll(await fetchShopInfo(), body) ? 1 : null),
    },
  ],
}
