import { chooseAction } from '@/platform/feedback'
import type { Part } from './composition'
import type { OrderKind } from './kinds'
import type { Order } from './order'

/** Parts that still stand at the recipe's count while the order makes more, or less, than the recipe does. */
function findUnscaled({ recipe, whole, quantity, parts }: Order): Part[] {
  const isOfRecipe = recipe && whole?.skuId === recipe.skuId && whole.unitName === recipe.unitName
  if (!isOfRecipe || quantity === recipe.quantity) return []
  return parts.filter((part) => part.quantity === part.recipeQuantity)
}

/** Counts are whole: what is put together lacks nothing, what is taken apart gives no more than there is. */
function scale({ name }: OrderKind, count: number): number {
  return name === 'assembly' ? Math.ceil(count) : Math.max(1, Math.floor(count))
}

/**
 * The parts of one would leave, and ten come in. Asked once for each recipe: false when nobody answers, and when the
 * parts were counted anew, so that they are seen before they are saved.
 */
export async function confirmRecipeCounts(kind: OrderKind, order: Order): Promise<boolean> {
  const { recipe, quantity } = order
  const parts = findUnscaled(order)
  if (!recipe || !parts.length) return true
  const made = `${quantity} ${recipe.unitName}`
  const answer = await chooseAction(
    [`${kind.part}按 ${made}计算`, '按现在的数量保存'],
    `配方是 ${recipe.quantity} ${recipe.unitName}的用量，本单 ${made}`,
  )
  if (answer < 0) return false
  order.recipe = null
  if (answer === 1) return true
  for (const part of parts) part.quantity = scale(kind, (part.quantity * quantity) / recipe.quantity)
  return false
}
