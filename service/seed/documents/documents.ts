/*
 * Runs the generators in turn over one shared ground: serials come in, the days are walked from
 * the oldest to today, shortages are covered, and then come the documents that build on trades
 * already saved. Returns, settlements and purchase returns look back at earlier orders, so they
 * must stay behind the steps that save them.
 */
import type { TradeRecord } from '../../books/documents'
import { voidTrade } from '../../trade/save'
import { openGround, type SeedGround } from './ground'
import { addAccountTransfers, addOtherMoney, addSettlements } from './money'
import { addPreorders } from './preorders'
import {
  addPurchaseReturns,
  buyFromCustomers,
  buyOnDay,
  buySerials,
  buyWhatRanShort,
  restock,
} from './purchases'
import { addExchange, addSaleReturns, sellOnDay, sellSerials, sellTheUnusual, sellToSuppliers } from './sales'
import { addStockDocuments } from './stock'

const DAYS_BACK = 66

/** The documents of two months, entered as the shop's people would. In this order alone chance gives the same books. */
export function addDocuments(seed: SeedGround) {
  const ground = openGround(seed)
  buySerials(ground)
  const orders: TradeRecord[] = []
  for (let daysAgo = DAYS_BACK; daysAgo >= 0; daysAgo--) {
    orders.push(...sellOnDay(ground, daysAgo))
    // Purchases fall on 65, 61, 57 days ago and so on down to 1, each after that day's sales.
    if (daysAgo % 4 === 1) buyOnDay(ground, daysAgo)
  }
  buyWhatRanShort(ground, DAYS_BACK)
  orders.push(...sellSerials(ground))
  sellTheUnusual(ground)
  for (const order of orders.filter((_, index) => index % 9 === 4)) order.invoiceStatus = 1
  // Takes positions 7, 48, 89 and so on. Voiding comes before addSettlements, which passes over
  // void trades.
  for (const order of orders.filter((_, index) => index % 41 === 7))
    voidTrade(seed.books, 'saleOrder', order.id)

  restock(ground)
  sellToSuppliers(ground)
  buyFromCustomers(ground)
  addSaleReturns(ground, orders)
  addExchange(ground)
  addPurchaseReturns(ground)
  addPreorders(ground)
  addSettlements(ground)
  addStockDocuments(ground)
  addOtherMoney(ground)
  addAccountTransfers(ground)
}
