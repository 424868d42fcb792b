import { confirm } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import { pageUrl } from '@/utils/navigation'
import type { SaveKind, SaveStep } from '@/utils/saves/saves'
import { isLoggedIn } from '@/utils/session'
import { fetchBomByGoods, fetchBomView } from '../inventory'
import type { RecipeBody } from '../records'
import { actionStep } from './record-actions'
import { recordStep } from './record-step'

const QUIET = { quiet: true }
const BOM = '/tenant/inventory/stock/bom'

/** What tells one recipe from another. */
const contentOf = ({ skuId, qty, remark, items }: RecipeBody) => ({
  skuId,
  qty,
  remark,
  items: items.map((item) => ({ skuId: item.skuId, qty: item.qty })),
})

/** Adds one, or replaces the one with that id. */
const recipeStep = <Data>(recipeOf: (data: Data) => RecipeBody | null): SaveStep<Data> =>
  recordStep<Data, RecipeBody>('recipe', BOM, recipeOf, {
    view: (id) => fetchBomView(id, QUIET),
    factsOf: (recipe) => contentOf(recipe as RecipeBody),
    // The goods' newest recipe is the one that was just sent, or it is missing.
    async findRows({ goodsId, skuId }) {
      const recipe = await fetchBomByGoods(goodsId, skuId, QUIET)
      return recipe?.id ? [{ id: recipe.id }] : []
    },
  })

export const recipeSave: SaveKind<RecipeBody> = {
  name: 'recipe',
  noun: '配方',
  steps: [recipeStep((body) => body)],
  pageOf: ({ recipe }) => pageUrl('pages/inventory/bom-detail', { id: recipe }),
}

/** The user may be anywhere by now. A page that closes takes its questions with it: the next one is asked over. */
async function askToReplace(): Promise<boolean> {
  const page = topPage()
  const content = '该组合件已有配方，是否替换为新配方？'
  const isWanted = await confirm({ title: '存为配方', content })
  return isWanted || topPage() === page || !isLoggedIn() ? isWanted : askToReplace()
}

/** Keeps what an order was made of as the recipe of its goods; one that they have is replaced if the user wants. */
export const keptRecipeStep = <Data extends { recipe?: RecipeBody | null }>(
  afterwards: string,
): SaveStep<Data> => ({
  ...recipeStep<Data>(({ recipe }) => recipe ?? null),
  afterwards,
  async settle(data) {
    const { recipe } = data
    const known = recipe && (await fetchBomByGoods(recipe.goodsId, recipe.skuId, QUIET))
    if (!known?.id) return data
    return { ...data, recipe: (await askToReplace()) ? { ...recipe, id: known.id } : null }
  },
  success: ({ recipe }) => (recipe?.id ? '配方已替换' : '已存为配方'),
})

export const recipeDeletion: SaveKind<{ id: number }> = {
  name: 'recipe-delete',
  noun: '配方',
  verb: () => '删除',
  steps: [actionStep('delete', BOM, async ({ id }) => !(await fetchBomView(id, QUIET)))],
  pageOf: () => pageUrl('pages/inventory/bom'),
}
