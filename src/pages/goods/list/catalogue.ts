import { reactive, ref } from 'vue'
import { fetchGoodsList } from '@/api/goods'
import { fetchPackageList } from '@/api/packages'
import type { GoodsQuery, GoodsRow, PackageQuery, PackageRow } from '@/api/records'
import { allCategories } from '@/components/drop-bar/categories'
import { usePagedList } from '@/components/paged-list/paged-list'
import { statusCode, toGoodsRow, toPackageRow, type CatalogueRow, type Sorting } from './rows'

/** The first tab; the second holds packages. */
export const GOODS = 0
export const ALL = allCategories('全部类别')

/** Both lists of the catalogue, with what they are narrowed and sorted by. */
export function useCatalogue() {
  /** Each tab has its own, and what is chosen holds from the next load on. */
  const categories = reactive([ALL, ALL])
  const status = reactive([0, 0])
  const filter = reactive({ brand: '', supplierId: 0, supplierName: '', hideNoStock: 0 as 0 | 1 })
  const warehouseId = ref(0)
  const sorting = ref<Sorting>({ field: 'createTime', order: 'desc' })

  // Further pages belong to the first one, whatever has been chosen since.
  let askedGoods: GoodsQuery = {}
  const goods = usePagedList<GoodsRow, CatalogueRow>({
    tag: 'goods list',
    load({ keyword, page: number, pageSize }) {
      if (number === 1) {
        askedGoods = {
          name: keyword,
          categoryIds: categories[GOODS]!.subIds,
          status: statusCode(status[GOODS]!),
          brand: filter.brand.trim(),
          supplierId: filter.supplierId,
          hideNoStock: filter.hideNoStock,
          warehouseId: warehouseId.value,
          sortField: sorting.value.field,
          sortOrder: sorting.value.order,
        }
      }
      return fetchGoodsList({ ...askedGoods, page: number, pageSize })
    },
    toRow: (row) => toGoodsRow(row, warehouseId.value),
    key: ({ id }) => id,
    domains: ['goods'],
  })
  let askedPackages: PackageQuery = {}
  const packages = usePagedList<PackageRow, CatalogueRow>({
    tag: 'package list',
    load({ keyword, page: number, pageSize }) {
      if (number === 1) {
        askedPackages = { keyword, status: statusCode(status[1]!), categoryIds: categories[1]!.subIds }
      }
      return fetchPackageList({ ...askedPackages, page: number, size: pageSize })
    },
    toRow: toPackageRow,
    key: ({ id }) => id,
    domains: ['goods'],
  })

  return { categories, status, filter, warehouseId, sorting, goods, packages }
}
