/*
 * Produces sales orders, sale returns and one exchange for the ground it is given, passing each
 * order to `sell` and each return to `save`. `sellOnDay` and `sellSerials` hand back the records
 * made, and `addSaleReturns` takes a list of such records and derives each return from an order's
 * first line. Days are counted backwards from the ground's present. Special goods are found by
 * name, so those names must exist among the ground's goods.
 */
import type { PackageRecord } from '../../books/catalogue'
import type { TradeRecord } from '../../books/documents'
import { cents } from '../../frame/numbers'
import { voidTrade } from '../../trade/save'
import { findGoods, save, sell, serialGoods, soldLine, sum, take, walletOf, type Ground } from './ground'

/**
 * Day 0 has a fixed 5 orders; an earlier day draws its number once, from 2 to 6, before the first
 * sale.
 */
export const sellOnDay = (ground: Ground, daysAgo: number): TradeRecord[] =>
  Array.from({ length: daysAgo ? ground.random.between(2, 6) : 5 }, () => sell(ground, daysAgo))

/**
 * `slice(3, 6)` takes the fourth to sixth serial number, as many as the 3 passed to `soldLine`,
 * provided the goods have at least six.
 */
export const sellSerials = (ground: Ground): TradeRecord[] =>
  serialGoods(ground).map(({ entry, sns }, index) => {
    // The first ones go back to the supplier.
    const line = { ...soldLine(ground, entry, 3), unitId: entry.unitId, snList: sns.slice(3, 6) }
    return sell(ground, 20 - index, {}, [line])
  })

/** Packages, deliveries, goods that ran out and goods sold below 0. */
export function sellTheUnusual(ground: Ground) {
  const { books, packages, places } = ground
  // The package lines below carry no batch or production date, so one tracked component rules the
  // package out. A component missing from the books counts as plain.
  const isPlain = (pack: PackageRecord) =>
    pack.items.every(({ goodsId }) => {
      const entry = books.goods.get(goodsId)
      return !entry?.enableBatch && !entry?.enableShelfLife
    })
  // Filtering comes before slicing, so up to six plain packages are sold, 3 to 8 days ago.
  for (const [index, pack] of packages.filter(isPlain).slice(0, 6).entries()) {
    // The price is the package's own at the second price level, or 0 if it has none there.
    const item = {
      rowType: 1,
      packageId: pack.id,
      unitId: pack.unitId,
      warehouseId: places.main,
      quantity: 2,
      price: pack.tierPrices[books.priceLevels.all()[1]?.id ?? 0] ?? 0,
    }
    sell(ground, 3 + index, {}, [item])
  }
  const receiver = {
    receiverName: '张老板',
    receiverPhone: '13500000000',
    receiverProvince: '浙江省',
    receiverCity: '杭州市',
    receiverDistrict: '西湖区',
    receiverAddress: '文三路100号',
  }
  const express = { expressNo: 'SF1234567890', expressCompany: '顺丰速运' }
  sell(ground, 2, { enableDelivery: 1, deliveryType: 1, ...receiver })
  sell(ground, 1, { enableDelivery: 1, deliveryType: 2, ...express })
  sell(ground, 6, {}, [soldLine(ground, findGoods(ground, '重型订书机'), 46)])
  sell(ground, 5, {}, [soldLine(ground, findGoods(ground, '限量马克杯'), 31)])
}

/** Suppliers buy, too. */
export function sellToSuppliers(ground: Ground) {
  for (const [index, { id: supplierId }] of ground.suppliers.slice(0, 3).entries()) {
    sell(ground, 9 + index, { customerType: 1, supplierId, attachments: ground.goods[index]?.image })
  }
}

export function addSaleReturns(ground: Ground, orders: TradeRecord[]) {
  const { books, now } = ground
  // The index counts void orders too: places 3, 20, 37 and so on qualify, and a void one there is
  // not replaced by its neighbour. Testing `lines[0]` is what permits the `!` below.
  const returned = orders.filter(({ isVoid, lines }, index) => !isVoid && index % 17 === 3 && lines[0])
  for (const [index, order] of returned.entries()) {
    const first = order.lines[0]!
    // Half of the line, rounded down but at least one: 5 gives 2, and 1 gives 1.
    const quantity = Math.max(1, Math.floor(first.quantity / 2))
    // A day later in seconds, held at now so that returns of today's orders are not dated in the
    // future.
    const time = Math.min(order.date + 86400, now)
    const refund = cents(first.price * quantity)
    const snList = first.snList.slice(0, quantity)
    // Refunds rotate through nothing, the full amount and half of it, so a return worth 20 pays
    // back 0, 20 or 10.
    const body = {
      returnDate: time,
      customerId: order.party.id,
      storeId: order.storeId,
      salesmanId: order.salesmanId,
      orderId: order.id,
      discount: 100,
      refundAmount: [0, refund, cents(refund / 2)][index % 3],
      refundAccountId: walletOf(ground, order.storeId),
      reason: ['包装破损', '买多了', '口味不合适'][index % 3],
      items: [{ ...take(first, quantity), orderItemId: first.id, snList }],
    }
    const made = save(ground, 'saleReturn', body, time)
    // Voiding needs the id that saving gives, so the third return is saved like the others first.
    if (index === 2) voidTrade(books, 'saleReturn', made.id)
  }
}

/** Goods taken back with the order that replaces them. */
export function addExchange(ground: Ground) {
  // The replacing order is made first because the return needs its id, customer, store and date.
  const { id: linkOrderId, party, storeId, date } = sell(ground, 4)
  const items = [soldLine(ground, findGoods(ground, '海苔脆'), 2)]
  const body = {
    customerId: party.id,
    storeId,
    returnDate: date,
    linkOrderId,
    refundAmount: sum(items),
    items,
  }
  save(ground, 'saleReturn', body, date)
}
