/** What a list is narrowed to: a category with all below it. */
export interface ChosenCategory {
  /** 0 for all, -1 for what belongs to none. */
  id: number
  name: string
  subIds: number[]
}

export const allCategories = (name: string): ChosenCategory => ({ id: 0, name, subIds: [] })
export const NO_CATEGORY: ChosenCategory = { id: -1, name: '未分类', subIds: [0] }
