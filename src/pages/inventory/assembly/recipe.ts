import type { Recipe, RecipeBody } from '@/api/records'
import { newComposition, toCount, type Composition, type Goods } from './composition'

/** A recipe while it is made or changed. Its parts have neither warehouse nor cost. */
export interface RecipeDraft extends Composition {
  id: number
  remark: string
  /** As it was when its editing began. */
  saved: Partial<Recipe> | null
}

export const newRecipe = (): RecipeDraft => ({ ...newComposition(), id: 0, remark: '', saved: null })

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
    saved: recipe,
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

export function buildRecipe({ whole, quantity, parts, remark, id }: Omit<RecipeDraft, 'saved'>): RecipeBody {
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
