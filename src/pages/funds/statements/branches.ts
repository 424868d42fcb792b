import { flattenCategoryTree, type CategoryNode } from '@/utils/category-tree'

/** A category to narrow by, with all that hang below it. */
export interface Branch {
  id: number
  name: string
  /** The name, moved in by its depth. */
  label: string
  ids: number[]
}

export const allBranches: Branch = { id: 0, name: '', label: '全部', ids: [] }

export const toBranches = (tree: readonly CategoryNode[] | null | undefined): Branch[] =>
  flattenCategoryTree(tree).map(({ id, name, level, subIds }) => ({
    id,
    name,
    label: level ? `${'\u3000'.repeat(level)}└ ${name}` : name,
    ids: subIds,
  }))
