import type { Category } from '@/api/records'

export interface PickerCategoryTab {
  /** "all", "pkg", or "c" and the category's id. */
  key: string
  name: string
  /** The category and all below it. */
  categoryIds: number[]
}

const idsBelow = ({ id, children }: Category): number[] => [id, ...(children ?? []).flatMap(idsBelow)]

const flatten = (tree: readonly Category[]): PickerCategoryTab[] =>
  tree.flatMap((category) => [
    { key: `c${category.id}`, name: category.name, categoryIds: idsBelow(category) },
    ...flatten(category.children ?? []),
  ])

/** Parents stand before their children. */
export const buildCategoryTabs = (
  tree: readonly Category[],
  offersPackages: boolean,
): PickerCategoryTab[] => [
  { key: 'all', name: '全部类别', categoryIds: [] },
  ...(offersPackages ? [{ key: 'pkg', name: '套餐', categoryIds: [] }] : []),
  ...flatten(tree),
]
