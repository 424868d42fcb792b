/*
 * Reads a recipe from a request body, the product and its components alike, and puts it into the
 * books, replacing the old one as a whole.
 */
import type { Books } from '../books/books'
import { skuPlaces } from '../books/catalogue'
import type { RecipeRecord } from '../books/documents'
import type { Input } from '../frame/input'
import { known, refuseIf } from '../frame/refusal'

/** Notes what goods are made of, or replaces the recipe with that id. It books nothing. */
export function saveRecipe(books: Books, input: Input, now: number, id = 0): RecipeRecord {
  const old = id ? known(books.recipes.live(id), '配方不存在') : undefined
  // Shared by the recipe itself and its items, so both need a known SKU and a whole quantity of at
  // least 1.
  const read = (entry: Input) => {
    const { goods, sku } = known(skuPlaces(books).get(entry.whole('skuId')), '商品不存在')
    const unitName = entry.text('unitName') || (books.units.get(goods.unitId)?.name ?? '')
    const qty = entry.whole('qty')
    refuseIf(qty < 1, '数量至少为1')
    return { goodsId: goods.id, skuId: sku.id, unitName, qty }
  }
  // An item keeps its id only if the old recipe has it; otherwise it gets a new one.
  const items = input.records('items').map((item) => ({
    ...read(item),
    id: old?.items.find((line) => line.id === item.whole('id'))?.id ?? books.nextId(),
  }))
  refuseIf(!items.length, '请添加子件')
  return books.recipes.put({
    ...read(input),
    id: old?.id ?? books.nextId(),
    remark: input.text('remark'),
    createTime: old?.createTime ?? now,
    items,
  })
}
