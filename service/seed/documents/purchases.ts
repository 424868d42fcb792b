/*
 * Brings goods into stock through purchase orders and sends part of them back. Lines come from
 * boughtLine, or for shortages from the stock ledger itself, and go through buy or save. Two steps
 * depend on what is already in the books: buyWhatRanShort needs the day sales behind it, and
 * addPurchaseReturns goes through the purchase orders saved so far.
 */
import { mainPrice, skuPlaces } from '../../books/catalogue'
import { cents } from '../../frame/numbers'
import { stockOf } from '../../ledgers/stock'
import { voidTrade } from '../../trade/save'
import { batchesOf, boughtLine, buy, moment, save, serialGoods, take, type Ground } from './ground'

/** Serials come in first and go out later; one comes back. */
export function buySerials(ground: Ground) {
  for (const { entry, sns } of serialGoods(ground)) {
    // The quantity of 12 must match the number of serials that serialGoods makes for each entry.
    const line = { ...boughtLine(ground, entry, 12), snList: sns }
    buy(ground, 60, [line])
  }
}

export function buyOnDay(ground: Ground, daysAgo: number) {
  const { random, sold } = ground
  const items = Array.from({ length: random.between(2, 5) }, () =>
    boughtLine(ground, random.pick(sold), random.between(30, 200)),
  )
  buy(ground, daysAgo, items, random.pick([1, 1, 0.5, 0]))
}

/** What ran short was bought in time, whoever forgot it. */
export function buyWhatRanShort(ground: Ground, daysAgo: number) {
  const { books, random } = ground
  // Copied into an array first, so the purchases saved below cannot disturb the walk over the
  // places.
  const short = [...stockOf(books).places.values()].filter(({ qty }) => qty < 0)
  const missing = short.map(({ skuId, warehouseId, qty }) => {
    const place = skuPlaces(books).get(skuId)
    const price = (place && mainPrice(place.sku)?.purchasePrice) ?? 0
    const names = { goodsId: place?.goods.id, skuId, unitId: place?.goods.unitId, warehouseId }
    // Rounds the shortage up and adds a reserve: a balance of -7.5 buys 8 and 40 to 160 more.
    const quantity = Math.ceil(-qty) + random.between(40, 160)
    return { ...names, price, quantity, batches: batchesOf(place?.sku, quantity) }
  })
  // At most five lines go into an order, so 12 shortages make orders of 5, 5 and 2; none make no
  // order.
  for (let from = 0; from < missing.length; from += 5) buy(ground, daysAgo, missing.slice(from, from + 5))
}

/** Small deliveries through the weeks, some with a picture of the paper that came along. */
export function restock(ground: Ground) {
  const { books, random, sold } = ground
  for (let index = 0; index < 20; index++) {
    const entry = random.pick(sold)
    const items = [boughtLine(ground, entry, random.between(10, 60))]
    const order = buy(ground, index * 3 + 1, items, random.pick([1, 0.5, 0]))
    if (index % 6 === 2) order.attachments = entry.image
    if (index % 4 === 1) order.invoiceStatus = 1
    if (index % 9 === 5) voidTrade(books, 'purchaseOrder', order.id)
  }
}

/** Customers sell, too. */
export function buyFromCustomers(ground: Ground) {
  const { random, stores, customers, sold } = ground
  // The fifth and sixth customers, or fewer if the list is shorter, sell 12 and 13 days ago.
  for (const [index, customer] of customers.slice(4, 6).entries()) {
    const time = moment(ground, 12 + index)
    const body = {
      bizDate: time,
      customerType: 1,
      customerId: customer.id,
      storeId: stores[0]!.id,
      items: [boughtLine(ground, random.pick(sold), 20)],
    }
    save(ground, 'purchaseOrder', body, time)
  }
}

export function addPurchaseReturns(ground: Ground) {
  const { books, now } = ground
  // The kind filter runs first, so `place` counts purchase orders alone. Every second one is
  // taken, and those bought from customers then drop out.
  const returned = books.trades
    .all()
    .filter(({ kind }) => kind === 'purchaseOrder')
    .filter(({ party }, place) => place % 2 === 1 && party.kind === 'supplier')
  for (const [index, order] of returned.entries()) {
    const first = order.lines[0]!
    // Asks for 2 to 7 but no more than was bought: at index 3 a line of 4 returns 4, not 5.
    const quantity = Math.min(2 + (index % 6), first.quantity)
    const time = Math.min(order.date + 2 * 86400, now)
    // The refund goes round none, all and half of the value, so 3 at 10 pay back 0, 30 or 15.
    // Serials are cut to the returned quantity to keep both in step.
    const body = {
      bizDate: time,
      supplierId: order.party.id,
      storeId: order.storeId,
      sourceOrderId: order.id,
      discount: 100,
      paidRefund: cents(first.price * quantity * [0, 1, 0.5][index % 3]!),
      items: [{ ...take(first, quantity), snList: first.snList.slice(0, quantity) }],
    }
    const made = save(ground, 'purchaseReturn', body, time)
    if (index === 4) voidTrade(books, 'purchaseReturn', made.id)
  }
}
