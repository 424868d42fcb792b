import type { Category } from '@/api/records'
import { flattenCategoryTree } from '@/utils/category-tree'

export interface PickerCategoryTab {
  /** "all", "pkg", or "c" and the category's id. */
  key: string
  name: string
  /** The category and all below it. */
  categoryIds: number[]
}

/** Parents stand before their children. */
export const buildCategoryTabs = (
  tree: readonly Category[],
  offersPackages: boolean,
): PickerCategoryTab[] => [
  { key: 'all', name: '全部类别', categoryIds: [] },
  ...(offersPackages ? [{ key: 'pkg', name: '套餐', categoryIds: [] }] : []),
  ...flattenCategoryTree(tree).map(({ id, name, subIds }) => ({ key: `c${id}`, name, categoryIds: subIds })),
]
