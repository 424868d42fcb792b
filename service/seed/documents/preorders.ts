/*
 * Enters eighteen rounds, each with a sale preorder, a quote and a purchase preorder. Remainders
 * of the round's index decide which are voided or taken over, so the mix of states does not hang
 * on chance. A takeover saves a real order through sell or buy that names its source, and then
 * notes the moved quantity on the preorder's own lines.
 */
import { voidTrade } from '../../trade/save'
import { boughtLine, buy, moment, save, sell, soldLine, take, walletOf, type Ground } from './ground'

/** Preorders and quotes in every state: open, taken over in half and in full, void. */
export function addPreorders(ground: Ground) {
  for (let index = 0; index < 18; index++) {
    const time = moment(ground, index * 3)
    const store = ground.random.pick(ground.stores)
    addSalePreorder(ground, index, time, store.id)
    addPurchasePreorder(ground, index, time, store.id)
  }
}

function addSalePreorder(ground: Ground, index: number, time: number, storeId: number) {
  const { books, random, customers, sold, staff } = ground
  const daysAgo = index * 3
  // Goes round the customers in turn, starting over when there are fewer than eighteen; the list
  // must not be empty.
  const customer = customers[index % customers.length]!
  const customerId = customer.id
  const items = [10, 6].map((quantity) => soldLine(ground, random.pick(sold), quantity, customer))
  const head = {
    billDate: books.world.days.text(time),
    customerId,
    storeId,
    saleUserId: random.pick(staff),
    discount: 100,
    items,
  }
  const depositPaid = index % 3 ? 50 : 0
  const account = { depositPaid, receiveAccountId: walletOf(ground, storeId) }
  const preorder = save(ground, 'salePreorder', { ...head, ...account }, time)
  const quote = save(ground, 'saleQuote', { ...head, freight: index % 4 ? 0 : 20 }, time)
  if (index % 6 === 5) voidTrade(books, 'saleQuote', quote.id)
  // Index 4 has no share below, so no order is taken from the void preorder. Likewise the quote
  // sold at index 3 is not among those voided at 5, 11 and 17.
  if (index === 4) voidTrade(books, 'salePreorder', preorder.id)
  // Indexes 1, 6, 11 and 16 are taken over in full, 2, 7, 12 and 17 in half, and the rest stay
  // open. Half turns the lines of 10 and 6 into 5 and 3.
  const share = index % 5 === 1 ? 1 : index % 5 === 2 ? 0.5 : 0
  if (share) {
    // The whole deposit is deducted even from a half order, and paidAmount 0 replaces the payment
    // that sell works out.
    const source = { sourceType: 2, sourceId: preorder.id, depositDeduct: depositPaid, paidAmount: 0 }
    const taken = items.map((item) => take(item, item.quantity * share))
    sell(ground, daysAgo, { ...source, customerId }, taken)
    // Must use the same share as the lines sold above, or the preorder would show another
    // remainder than was taken.
    for (const entry of preorder.lines) entry.transferred = entry.quantity * share
  }
  if (index === 3) sell(ground, daysAgo, { sourceType: 3, sourceId: quote.id, customerId }, items)
}

function addPurchasePreorder(ground: Ground, index: number, time: number, storeId: number) {
  const { books, random, suppliers, sold } = ground
  const { days } = books.world
  const supplierId = suppliers[index % suppliers.length]!.id
  const items = [100, 60].map((quantity) => boughtLine(ground, random.pick(sold), quantity))
  const body = {
    billDate: days.text(time),
    expectedDate: days.text(time + 5 * 86400),
    supplierId,
    storeId,
    receiveAccountId: walletOf(ground, storeId),
    discount: 100,
    depositPaid: index % 4 ? 0 : 200,
    items,
  }
  const preorder = save(ground, 'purchasePreorder', body, time)
  // Full at 2 and 10, half at 5 and 13, where 100 and 60 become 50 and 30. Index 7, voided below,
  // has no share.
  const share = index % 8 === 2 ? 1 : index % 8 === 5 ? 0.5 : 0
  if (share) {
    const taken = items.map((item) => take(item, item.quantity * share))
    buy(ground, index * 3, taken, 0, { sourceType: 2, sourceId: preorder.id, supplierId })
    for (const entry of preorder.lines) entry.transferred = entry.quantity * share
  }
  if (index === 7) voidTrade(books, 'purchasePreorder', preorder.id)
}
