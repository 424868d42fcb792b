import { fetchBomByGoods } from '@/api/inventory'
import type { Recipe, RecipeBody } from '@/api/records'
import { recipeSave } from '@/api/saves/recipe'
import { confirm, showToast } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import { beginSave } from '@/utils/saves/saves'
import { newComposition, toCount, type Composition, type Goods } from './composition'

/** A recipe while it is made or changed. Its parts have neither warehouse nor cost. */
export interface RecipeDraft extends Composition {
  id: number
  remark: string
}

export const newRecipe = (): RecipeDraft => ({ ...newComposition(), id: 0, remark: '' })

export function readRecipe(recipe: Partial<Recipe>): RecipeDraft {
  const readGoods = (goods: Partial<Recipe['items'][number]>): Goods => ({
    goodsId: goods.goodsId ?? 0,
    skuId: goods.skuId ?? 0,
    goodsName: goods.goodsName ?? '',
    specText: goods.skuKey || goods.goodsSpec || '',
    goodsCode: goods.goodsCode ?? '',
    image: goods.image ?? '',
    unitId: 0,
    unitName: goods.unitName ?? '',
  })
  const { items, ...whole } = recipe
  return {
    ...newRecipe(),
    id: recipe.id ?? 0,
    whole: readGoods(whole),
    quantity: toCount(recipe.qty, 1),
    remark: recipe.remark ?? '',
    parts: (items ?? []).map((item) => ({
      ...readGoods(item),
      ...{ id: item.id, warehouseId: 0, warehouseName: '', unitCost: 0, remark: '' },
      quantity: toCount(item.qty),
    })),
  }
}

const buildGoods = ({ goodsId, skuId, goodsName, specText, goodsCode, unitName }: Goods, qty: number) => ({
  ...{ goodsId, skuId, goodsName, goodsSpec: specText, goodsCode, goodsBarcode: '', unitName, qty },
})

export function buildRecipe({ whole, quantity, parts, remark, id }: RecipeDraft): RecipeBody {
  return {
    ...buildGoods(whole!, quantity),
    remark,
    items: parts.map((part, sort) => ({ id: part.id, ...buildGoods(part, part.quantity), sort })),
    ...(id ? { id } : {}),
  }
}

/** What a document has put together or taken apart, as a recipe: the ids of its lines stay behind. */
export function toRecipe(composition: Composition, remark: string): RecipeBody {
  const body = buildRecipe({ ...composition, id: 0, remark })
  return { ...body, items: body.items.map(({ id: _, ...item }) => item) }
}

/**
 * Saves it as the recipe of its goods. The document's page closes meanwhile: only when it `isGone` do a question and
 * a word about the outcome stay on the screen.
 */
export async function keepAsRecipe(recipe: RecipeBody, isGone: Promise<void>) {
  let id = 0
  try {
    id = (await fetchBomByGoods(recipe.goodsId, recipe.skuId))?.id ?? 0
  } catch (error) {
    return console.warn('[bom by goods]', error)
  }
  if (id) {
    await isGone
    const content = '该组合件已有配方，是否替换为新配方？'
    if (!(await confirm({ title: '存为配方', content }))) return
  }
  const data = id ? { ...recipe, id } : recipe
  const ending = await beginSave(recipeSave, { data, name: recipe.goodsName }, topPage()!)
  await isGone
  if (ending.state === 'saved') showToast(id ? '配方已替换' : '已存为配方')
  if (ending.state === 'refused') showToast(ending.message)
}
