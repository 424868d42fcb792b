/*
 * Saves the form of a package. The step compares what the form says with what the service holds,
 * or looks for a package of the same name, to tell whether a save got through.
 */
import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import { fetchPackageList, fetchPackageView } from '../packages'
import type { PackageBody, PackageItem, PackageView } from '../records'
import { recordStep } from './record-step'

const QUIET = { quiet: true }

/** What a package says itself. The texts of the parts are the service's own. */
function factsOf({ id: _, items = [], ...facts }: Partial<PackageBody | PackageView>) {
  // Picking the same six fields from both sides lets a sent body be compared with a view that
  // carries more.
  const parts = (items as Array<Partial<PackageItem>>).map(
    ({ goodsId, skuId, unitId, quantity, purchasePrice, remark }) => ({
      ...{ goodsId, skuId, unitId, quantity, purchasePrice, remark },
    }),
  )
  return { ...facts, items: parts }
}

/** Adds one, or replaces the one with that id. */
export const packageSave: SaveKind<PackageBody> = {
  name: 'package',
  noun: '套餐',
  steps: [
    recordStep('package', '/tenant/goods/goods/package', (body) => body, {
      view: (id) => fetchPackageView(id, QUIET),
      factsOf,
      async findRows({ name }) {
        const query = { keyword: name, status: -1, page: 1, size: 100 }
        const rows = (await fetchPackageList(query, QUIET))?.list ?? []
        // The keyword may also match longer names, so only exact ones are kept.
        return rows.filter((row) => row.name === name)
      },
    }),
  ],
  // `package` is a reserved word in strict code and can't name a variable, hence `id`.
  pageOf: ({ package: id }) => pageUrl('pages/package/form', { id, mode: 'view' }),
}
