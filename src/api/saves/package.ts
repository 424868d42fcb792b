import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchPackageList, fetchPackageView } from '../packages'
import type { PackageBody } from '../records'
import { findEqual, holdsAll } from './recognise'

const QUIET = { quiet: true }

/** What tells two packages of one name apart. The texts of the parts are the service's own. */
const describe = ({ name, barcode, categoryId, unitId, image, remark, tierPrices, items }: PackageBody) => ({
  ...{ name, barcode, categoryId, unitId, image, remark, tierPrices },
  items: items.map(({ goodsId, unitId: unit, quantity, purchasePrice }) => ({
    goodsId,
    unitId: unit,
    quantity,
    purchasePrice,
  })),
})

/** Adds one, or replaces the one with that id. */
export const packageSave: SaveKind<PackageBody> = {
  name: 'package',
  noun: '套餐',
  steps: [
    {
      name: 'package',
      path: ({ id }) => `/tenant/goods/goods/package/${id ? 'edit' : 'add'}`,
      body: (body) => body,
      isRepeatable: ({ id }) => !!id,
      async find(sent, isKnown) {
        if (sent.id) return null
        const query = { keyword: sent.name, status: -1, page: 1, size: 100 }
        const rows = (await fetchPackageList(query, QUIET))?.list ?? []
        return findEqual(
          rows.filter((row) => row.name === sent.name && !isKnown(row.id)),
          async (found) => holdsAll(await fetchPackageView(found, QUIET), describe(sent)),
        )
      },
    },
  ],
  pageOf: ({ package: id }) => pageUrl('pages/package/form', { id, mode: 'view' }),
}
