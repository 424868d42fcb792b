/*
 * Lists, shows, saves and deletes recipes. Names, images and costs are looked up in the catalogue
 * when a recipe is read, so they follow later changes to the goods. `describe` does this for the
 * made SKU and for its parts alike, `recipeRow` gives the short form for lists, and `viewRecipe`
 * lays both over the stored record. Checking and storing what is sent is left to `saveRecipe`.
 */
import type { Recipe, RecipeRow } from '@/api/records'
import type { Books } from '../books/books'
import { skuPlaces, skuTexts } from '../books/catalogue'
import type { RecipeRecord } from '../books/documents'
import type { Call, Calls } from '../frame/call'
import { holds, paged } from '../frame/lists'
import { known } from '../frame/refusal'
import { saveRecipe } from '../trade/recipes'

/** A recipe keeps its units by name alone: the unit of that name, else the main one. */
function describe(books: Books, { skuId, unitName }: { skuId: number; unitName: string }) {
  const place = skuPlaces(books).get(skuId)
  // Units are compared by their current name, so after a renaming the match fails and the main
  // unit stands in, with its cost.
  const link = place?.goods.unitLinks.find(({ unitId }) => books.units.get(unitId)?.name === unitName)
  // A SKU that is not found ends with unit 0 and, below, a cost of 0.
  const unitId = link?.unitId ?? place?.goods.unitId ?? 0
  const { goodsName, goodsSpec, skuKey, goodsCode, image } = skuTexts(books, skuId, unitId)
  return {
    ...{ goodsName, goodsSpec, goodsCode, goodsBarcode: '', image, unitId, skuKey },
    unitCost: place?.sku.prices.find((price) => price.unitId === unitId)?.purchasePrice ?? 0,
  }
}

function recipeRow(books: Books, { id, skuId, qty, createTime, items }: RecipeRecord): RecipeRow {
  const { goodsName, goodsSpec, goodsCode } = skuTexts(books, skuId)
  // A part with the goods name 糖 and a quantity of 2 reads 糖×2.
  const parts = items.map((item) => `${skuTexts(books, item.skuId).goodsName}×${item.qty}`)
  return {
    ...{ id, goodsName, goodsSpec, goodsCode, qty, createTime },
    itemCount: items.length,
    subItemsText: parts.join('、'),
  }
}

function viewRecipe(books: Books, record: RecipeRecord): Recipe {
  const { deleted: _, ...own } = record
  // The cost of the made SKU is dropped; just the items carry one.
  const { skuKey: __, unitCost: ___, ...texts } = describe(books, record)
  // Later entries win, so `items` has to follow `own`, or the stored items would go out without
  // names and costs. Their `sort` is their place in the list, from 0.
  return {
    ...own,
    ...texts,
    ...recipeRow(books, record),
    items: record.items.map((item, sort) => ({ ...item, ...describe(books, item), sort })),
  }
}

/**
 * The order matters beyond the list: `byGoods` takes the first match as the latest recipe for a
 * SKU. Equal times fall back to the higher id.
 */
const newestRecipes = (books: Books) =>
  books.recipes.all().toSorted((a, b) => b.createTime - a.createTime || b.id - a.id)

function listRecipes({ books, input }: Call) {
  // The texts have to be fetched before filtering, since they come from the catalogue by SKU.
  const rows = newestRecipes(books).filter(({ skuId }) => {
    const { goodsName, goodsCode, goodsBarcode } = skuTexts(books, skuId)
    return holds(input.text('keyword'), goodsName, goodsCode, goodsBarcode)
  })
  return paged(rows, input, (record) => recipeRow(books, record))
}

const BOM = '/tenant/inventory/stock/bom'

export const recipeCalls: Calls = {
  [`GET ${BOM}/list`]: listRecipes,
  [`GET ${BOM}/view`]: ({ books, input }) => {
    const record = books.recipes.live(input.whole('id'))
    return record ? viewRecipe(books, record) : null
  },
  [`GET ${BOM}/byGoods`]: ({ books, input }) => {
    const found = newestRecipes(books).find(({ skuId }) => skuId === input.whole('skuId'))
    return found ? viewRecipe(books, found) : null
  },
  [`POST ${BOM}/add`]: ({ books, input, now }) => ({ id: saveRecipe(books, input, now).id }),
  // A missing id goes on as -1, which sets the call apart from the one above that passes no id.
  [`POST ${BOM}/edit`]: ({ books, input, now }) => ({
    id: saveRecipe(books, input, now, input.whole('id') || -1).id,
  }),
  // An unknown recipe is refused before anything is marked, and a deleted one keeps its record.
  [`POST ${BOM}/delete`]: ({ books, input }) => {
    known(books.recipes.live(input.whole('id')), '配方不存在').deleted = true
    books.touch()
  },
}
