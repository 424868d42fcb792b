import { reactive } from 'vue'
import { fetchGoodsCategoryList } from '@/api/goods'
import { useChoices, type Choices } from '@/components/form-frame/choices'
import { flattenCategoryTree, type CategoryRow } from '@/utils/category-tree'

/** What a list is narrowed to: a category with all below it. */
export interface ChosenCategory {
  /** 0 for all, -1 for what belongs to none. */
  id: number
  name: string
  subIds: number[]
}

export const allCategories = (name: string): ChosenCategory => ({ id: 0, name, subIds: [] })
export const NO_CATEGORY: ChosenCategory = { id: -1, name: '未分类', subIds: [0] }

/** What the menu of categories shows. Whoever opens it again finds it as it was left. */
export interface CategoryMenu extends Choices<CategoryRow> {
  unfolded: Set<string>
}

/** `isOpen`: with all that is below each category to be seen from the start. */
export function useCategoryMenu(tag: string, isOpen = false): CategoryMenu {
  const unfolded = reactive(new Set<string>())
  const choices = useChoices(tag, async () => {
    const rows = flattenCategoryTree((await fetchGoodsCategoryList())?.list)
    if (isOpen) for (const { key } of rows) unfolded.add(key)
    return rows
  })
  return Object.assign(choices, { unfolded })
}
