/*
 * Describes how a shop's stores, warehouses and staff accounts are added, changed and deleted, and
 * how the shop's own info is updated, each as a `SaveKind` of one step. For the first three, one
 * name picks both the list that is read and the end of the path that is called. These lists serve
 * as the record of what is there: saves look up rows in them by id or by key, and deletions look
 * for an id that is gone.
 */
import type { SaveKind } from '@/utils/saves/saves'
import type { ShopInfoBody, StaffBody, Store, WarehouseBody } from '../records'
import { fetchShopParts, type ShopPart } from '../lists'
import { fetchShopInfo, fetchWarehouseView } from '../shop'
import { holdsAll, judgePatch } from './recognise'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

const QUIET = { quiet: true }
const SHOP = '/tenant/settings/shop'

interface Row {
  id: number
}

/**
 * `factsOf`: what its list shows of what was sent, or `fetchMore` adds. `keyOf` tells a new one from all others by the
 * list.
 */
const saveOf = <Body extends Row>(
  name: ShopPart,
  noun: string,
  factsOf: (record: Partial<Body>) => object,
  isSecret = false,
  keyOf = factsOf,
  fetchMore?: (id: number) => Promise<object | null>,
): SaveKind<Body> => ({
  name,
  noun,
  isSecret,
  steps: [
    recordStep<Body, Body>(name, `${SHOP}/${name}`, (body) => body, {
      async view(id) {
        // The record is picked out of the full list, and both reads run at once. Extra fields win
        // over the row's own; if the row is missing the result is null, whatever `fetchMore`
        // found.
        const [rows, more] = await Promise.all([fetchShopParts<Row>(name, QUIET), fetchMore?.(id)])
        const found = rows.find((row) => row.id === id)
        return found ? { ...found, ...more } : null
      },
      factsOf,
      keyOf,
      async findRows(body) {
        const rows = await fetchShopParts<Row>(name, QUIET)
        // Only list rows are searched here, without `fetchMore`, so `keyOf` has to keep to fields
        // that the list itself has.
        return rows.filter((row) => holdsAll(row, keyOf(body)))
      },
    }),
  ],
})

const deletionOf = (name: ShopPart, noun: string): SaveKind<Row> => ({
  name: `${name}-delete`,
  noun,
  verb: () => '删除',
  steps: [
    actionStep('delete', `${SHOP}/${name}`, async ({ id }) => {
      const rows = await fetchShopParts<Row>(name, QUIET)
      // Absence counts as done, so an id that was never in the list also passes.
      return !rows.some((row) => row.id === id)
    }),
  ],
})

/**
 * The id is left out because these facts double as the key by which a new store is sought.
 */
export const storeSave = saveOf<Store>('store', '门店', ({ id: _, ...facts }) => facts)

const listedOf = ({ name, contact, mobile, status, remark }: Partial<WarehouseBody>) => ({
  ...{ name, contact, mobile, status, remark },
})
/**
 * Store ids are sorted so that their order doesn't matter: '3,1' and '1,3' both become '1,3'. The
 * sort is by text, which is enough for comparing. They are missing from the key, as they come with
 * `fetchWarehouseView`.
 */
export const warehouseSave = saveOf<WarehouseBody>(
  'warehouse',
  '仓库',
  ({ storeIds, ...rest }) => ({ ...listedOf(rest), storeIds: storeIds?.split(',').toSorted().join() }),
  false,
  listedOf,
  (id) => fetchWarehouseView(id, QUIET),
)
export const staffSave = saveOf<StaffBody>(
  'staff',
  '员工',
  ({ mobile, realName, nickname, roleId, status }) => ({ mobile, realName, nickname, roleId, status }),
  true,
  // Two accounts never share a mobile number.
  ({ mobile }) => ({ mobile }),
)

export const storeDeletion = deletionOf('store', '门店')
export const warehouseDeletion = deletionOf('warehouse', '仓库')
export const staffDeletion = deletionOf('staff', '员工')

/**
 * There is no list to search and no id in the path: the info as it now stands is read and judged
 * against the body.
 */
export const shopInfoSave: SaveKind<ShopInfoBody> = {
  name: 'shop-info',
  noun: '店铺信息',
  steps: [
    {
      name: 'shop',
      path: () => `${SHOP}/shop-info/update`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async (body, _, read) => judgePatch(1, body, read, await fetchShopInfo()),
    },
  ],
}
