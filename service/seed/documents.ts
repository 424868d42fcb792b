/*
 * Fills the books with about two months of trade by sending made-up bodies through the same save
 * functions for trades, settlements, transfers and other money. addDocuments first enters serial
 * goods and daily sales, then buys what ran short, and after that adds special sales, returns,
 * preorders, settlements and money documents. Later steps read what earlier ones left in the
 * books, so their order matters. All chance comes from the one generator in the ground, so an
 * added draw changes the documents after it.
 */
import type { Books } from '../books/books'
import {
  mainPrice,
  skuPlaces,
  type GoodsRecord,
  type PackageRecord,
  type SkuRecord,
} from '../books/catalogue'
import type { TradeKind, TradeRecord } from '../books/documents'
import type { PartyRecord } from '../books/parties'
import { Input } from '../frame/input'
import { cents } from '../frame/numbers'
import { dueOf, standing } from '../ledgers/money'
import { stockOf } from '../ledgers/stock'
import { saveTrade, voidTrade, type Author } from '../trade/save'
import { saveAccountTransfer, saveOther, saveSettlement } from '../trade/settle'
import type { GoodsPlaces } from './goods'
import { composites } from './goods-rows'
import type { Random } from './random'
import { addStockDocuments } from './stock-documents'

export interface SeedGround {
  books: Books
  random: Random
  goods: GoodsRecord[]
  packages: PackageRecord[]
  places: GoodsPlaces
  /** Who enters documents, and the present moment. */
  staff: number[]
  /**
   * Counted in seconds, as the arithmetic with 86400 to a day shows.
   */
  now: number
}

/**
 * The daily loop counts from this down to 0 and so covers 67 days, today included. Purchases that
 * cover shortages are dated on the first of them.
 */
const DAYS_BACK = 66
/** Sold out on purpose, or made in the shop: nobody picks them by chance. */
const KEPT_BACK = ['限量马克杯', '重型订书机', ...composites.map(([name]) => name)]

/** The documents of two months, entered as the shop's people would. */
export function addDocuments(ground: SeedGround) {
  const { books, random, goods, packages, places, staff, now } = ground
  const { days } = books.world
  const stores = books.stores.all().filter(({ status }) => status === 1)
  // The walk-in parties carry source 1 and are left out here, so a random pick yields a named
  // customer or supplier.
  const customers = books.customers.all().filter(({ status, source }) => status === 1 && !source)
  const suppliers = books.suppliers.all().filter(({ status, source }) => status === 1 && !source)
  const walkIn = books.customers.all().find(({ source }) => source === 1)
  const find = (name: string) => {
    const found = goods.find((entry) => entry.name === name)
    // A renamed article stops the seeding here with its name, instead of failing later on a
    // missing record.
    if (!found) throw new Error(`no goods ${name}`)
    return found
  }
  // Serial goods are left out because their lines need serial numbers, which line does not supply;
  // they are sold separately further down.
  const sold = goods.filter(
    ({ status, enableSerial, categoryId, name }) =>
      status === 1 && !enableSerial && categoryId && !KEPT_BACK.includes(name),
  )

  /** A moment in opening hours; today none that lies ahead. */
  const moment = (daysAgo: number) => {
    // Past days give a time from 8:00 to 20:00, as 28800 seconds are eight hours and 43200 are
    // twelve. Today takes a share of the time gone by: at 10:00, a draw of 0.5 gives half of 36000
    // seconds after midnight.
    const start = days.start(now, -daysAgo)
    return daysAgo
      ? start + 28800 + random.between(0, 43200)
      : start + Math.floor((now - start) * random.next())
  }
  // The author's clock is set to the document's own time and not to the present, so a document
  // dated weeks ago is also entered weeks ago.
  const author = (time: number): Author => ({ id: random.pick(staff), now: time })
  const walletOf = (storeId: number) => {
    const own = books.wallets.all().filter((wallet) => wallet.storeId === storeId)
    // Money is paid into an account of the same store, so every store used here must own at least
    // one wallet.
    return random.pick(own).id
  }
  const save = (kind: TradeKind, body: object, time: number, id = 0) =>
    saveTrade(books, kind, new Input(body), author(time), id)

  // Builds one sales line at the customer's price level and discount. Line is hoisted but
  // batchesOf is a constant further down, so nothing may call line, or sell without lines, before
  // that constant is set.
  function line(
    entry: GoodsRecord,
    quantity: number,
    customer: PartyRecord | undefined,
    warehouseId = places.main,
  ) {
    const sku = random.pick(entry.skus)
    // A party without a level has 0 there, which is why the fallback uses || and not ??. It leads
    // to the second price level, which is retail.
    const level = customer?.priceLevelId || (books.priceLevels.all()[1]?.id ?? 0)
    const bigUnit = entry.unitLinks[1]
    // One line in five uses the second unit, if that holds more than 1 and at most 12 of the main
    // one. The quantity is not converted: 3 then means three of the bigger unit.
    const isBig = bigUnit !== undefined && bigUnit.rate > 1 && bigUnit.rate <= 12 && random.chance(0.2)
    const unitId = isBig ? bigUnit.unitId : entry.unitId
    const discount = customer?.discount ?? 100
    // The price must belong to the chosen unit as well as the level; without such a row or tier
    // the line costs 0.
    const price = sku.prices.find((row) => row.unitId === unitId)?.tierPrices[level] ?? 0
    return {
      rowType: 0,
      goodsId: entry.id,
      skuId: sku.id,
      unitId,
      warehouseId,
      quantity,
      price: cents((price * discount) / 100),
      discount,
      batches: batchesOf(sku, quantity),
    }
  }
  type Line = ReturnType<typeof line>
  // Rounds each line and then the running total, so the payment derived from it matches amounts in
  // cents: 3 at 1.33 and 2 at 2.50 give 3.99 and then 8.99.
  const sum = (lines: { price: number; quantity: number }[]) =>
    lines.reduce((total, { price, quantity }) => cents(total + cents(price * quantity)), 0)

  // Saves one sale for a random store and customer. Given lines replace the random ones, and
  // whatever stands in more is spread last, so it overrides any field, the customer and the
  // payment included.
  function sell(daysAgo: number, more: object = {}, lines?: Line[]): TradeRecord {
    const time = moment(daysAgo)
    const isWalkIn = random.chance(0.3)
    const customer = isWalkIn ? walkIn : random.pick(customers)
    const store = random.pick(stores)
    const items =
      lines ??
      Array.from({ length: random.between(1, 4) }, () =>
        line(random.pick(sold), random.between(1, isWalkIn ? 3 : 12), customer),
      )
    const total = sum(items)
    // Walk-in customers pay everything at once, as nobody could be asked for the rest. Of the six
    // choices for the others three pay in full, one pays half and two pay nothing.
    const share = isWalkIn ? 1 : random.pick([1, 1, 1, 0.5, 0, 0])
    const freight = random.chance(0.06) ? 10 : 0
    const discountType = 0
    const discount = random.chance(0.1) ? 95 : 100
    // The discount applies to the goods and not to the freight. A total of 200 at 95 with freight
    // 10 is due at 190 + 10 = 200, and a share of 0.5 pays 100.
    const due = cents((total * discount) / 100) + freight
    return save(
      'saleOrder',
      {
        bizDate: time,
        customerId: customer?.id,
        storeId: store.id,
        salesmanId: random.chance(0.85) ? random.pick(staff) : 0,
        receiveAccountId: walletOf(store.id),
        discountType,
        discount,
        freight,
        paidAmount: cents(due * share),
        remark: random.chance(0.08) ? '客户自提' : '',
        items,
        ...more,
      },
      time,
    )
  }

  // Saves a purchase for the first store from a random supplier. The payment is worked out before
  // more is spread, so more can replace the supplier but should then fit the amount already paid.
  function buy(daysAgo: number, lines: object[], share = 1, more: object = {}) {
    const time = moment(daysAgo)
    const supplier = random.pick(suppliers)
    const store = stores[0]!
    const total = sum(lines as Line[])
    const body = {
      bizDate: time,
      supplierId: supplier.id,
      storeId: store.id,
      salesmanId: random.pick(staff),
      receiveAccountId: walletOf(store.id),
      discount: 100,
      paidAmount: cents(total * share),
      items: lines,
      ...more,
    }
    return save('purchaseOrder', body, time)
  }
  /** The newest batch: it is bought again, and sold from. */
  const batchesOf = (sku: SkuRecord | undefined, quantity: number) =>
    (sku?.stockRows[0]?.batches ?? [])
      .slice(-1)
      .map(({ batchNo, productionDate }) => ({ batchNo, productionDate, quantity }))
  const bought = (entry: GoodsRecord, quantity: number, more: object = {}) => {
    const sku = random.pick(entry.skus)
    // The cost wavers by four percent either way: an article bought at 10 costs between 9.60 and
    // 10.40.
    const price = cents((mainPrice(sku)?.purchasePrice ?? 0) * (0.96 + random.next() * 0.08))
    const names = { goodsId: entry.id, skuId: sku.id, unitId: entry.unitId, warehouseId: places.main }
    return { ...names, quantity, price, batches: batchesOf(sku, quantity), ...more }
  }

  // Serials come in first and go out later; one comes back.
  const serials = ['无线鼠标', '蓝牙耳机', '移动电源'].map(find)
  /** The same whatever else the shop begins with: people and tests know them by heart. */
  const sns = (entry: GoodsRecord) => {
    // The three kinds get 430, 432 and 434 by their place in serials, so the first mouse is
    // SN430001. Reordering the list changes the numbers.
    const kind = 430 + 2 * serials.indexOf(entry)
    return Array.from({ length: 12 }, (_, index) => `SN${kind}${String(index + 1).padStart(3, '0')}`)
  }
  // Twelve pieces of each kind arrive 60 days ago, well before the sales of serial goods 20 to 18
  // days ago.
  for (const entry of serials) buy(60, [bought(entry, 12, { snList: sns(entry) })])

  const orders: TradeRecord[] = []
  // Runs from the oldest day to today, so documents enter the books roughly in the order of their
  // dates.
  for (let daysAgo = DAYS_BACK; daysAgo >= 0; daysAgo--) {
    const count = daysAgo === 0 ? 5 : random.between(2, 6)
    for (let index = 0; index < count; index++) orders.push(sell(daysAgo))
    // Larger purchases fall on days 65, 61 and so on down to 1, each with two to five lines.
    if (daysAgo % 4 === 1) {
      const lines = Array.from({ length: random.between(2, 5) }, () =>
        bought(random.pick(sold), random.between(30, 200)),
      )
      buy(daysAgo, lines, random.pick([1, 1, 0.5, 0]))
    }
  }

  // What ran short was bought in time, whoever forgot it.
  const short = [...stockOf(books).places.values()].filter(({ qty }) => qty < 0)
  // The shortage is rounded up and a reserve is added: a stock of -7.5 buys 8 pieces and 40 to 160
  // more. The warehouse is the one that ran short.
  const missing = short.flatMap(({ skuId, warehouseId, qty }) => {
    const place = skuPlaces(books).get(skuId)
    const cost = place && mainPrice(place.sku)?.purchasePrice
    const names = { goodsId: place?.goods.id, skuId, unitId: place?.goods.unitId, warehouseId }
    const quantity = Math.ceil(-qty) + random.between(40, 160)
    return [{ ...names, price: cost ?? 0, quantity, batches: batchesOf(place?.sku, quantity) }]
  })
  // Dated on the first day, so the goods lie there before the sales that needed them, with at most
  // five lines to a purchase.
  for (let from = 0; from < missing.length; from += 5) buy(DAYS_BACK, missing.slice(from, from + 5))

  // Serial goods, a package, deliveries, goods that ran out and goods sold below 0.
  const withSerial = (entry: GoodsRecord, count: number) => ({
    ...line(entry, count, undefined),
    unitId: entry.unitId,
    // The first ones go back to the supplier.
    snList: sns(entry).slice(3, 3 + count),
  })
  // Each sale takes the numbers ending in 004 to 006. Being in orders, these sales can also be
  // picked for invoices, voiding and returns.
  for (const [index, entry] of serials.entries()) orders.push(sell(20 - index, {}, [withSerial(entry, 3)]))
  const isPlain = (pack: PackageRecord) =>
    pack.items.every(({ goodsId }) => {
      // A package line names no batches, so packages holding goods with batches or a shelf life
      // are passed over.
      const entry = books.goods.get(goodsId)
      return !entry?.enableBatch && !entry?.enableShelfLife
    })
  for (const [index, pack] of packages.filter(isPlain).slice(0, 6).entries()) {
    const price = pack.tierPrices[books.priceLevels.all()[1]?.id ?? 0] ?? 0
    const item = {
      rowType: 1,
      packageId: pack.id,
      unitId: pack.unitId,
      warehouseId: places.main,
      quantity: 2,
      price,
    }
    // The cast is needed because a package line has no article or batches; sell itself reads no
    // more than its price and quantity. These sales are kept out of orders.
    sell(3 + index, {}, [item as unknown as Line])
  }
  const receiver = {
    receiverName: '张老板',
    receiverPhone: '13500000000',
    receiverProvince: '浙江省',
    receiverCity: '杭州市',
    receiverDistrict: '西湖区',
    receiverAddress: '文三路100号',
  }
  sell(2, { enableDelivery: 1, deliveryType: 1, ...receiver })
  sell(1, { enableDelivery: 1, deliveryType: 2, expressNo: 'SF1234567890', expressCompany: '顺丰速运' })
  // This sale and the next come after the shortages were bought, so what they take from the stock
  // is not filled up again there.
  sell(6, {}, [line(find('重型订书机'), 46, undefined)])
  sell(5, {}, [line(find('限量马克杯'), 31, undefined)])

  for (const order of orders.filter((_, index) => index % 9 === 4)) order.invoiceStatus = 1
  // Voids orders 7, 48, 89 and so on. It must run before addReturns, which skips void orders when
  // it looks for sales to take back.
  for (const order of orders.filter((_, index) => index % 41 === 7)) voidTrade(books, 'saleOrder', order.id)

  // Purchases come before the returns that pick from them, and the settlements wait until returns
  // and preorders have had their effect on what is still open.
  restock()
  addDualParties()
  addReturns()
  addReserves()
  addSettlements()
  addStockDocuments({ ...ground, sold, moment, author, walletOf })
  addMoneyDocuments()

  /** Small deliveries through the weeks, some with a picture of the paper that came along. */
  function restock() {
    for (let index = 0; index < 20; index++) {
      const entry = random.pick(sold)
      // The days run from 58 ago to yesterday in steps of three, though index 0 is the latest, so
      // these are entered from new to old.
      const order = buy(index * 3 + 1, [bought(entry, random.between(10, 60))], random.pick([1, 0.5, 0]))
      if (index % 6 === 2) order.attachments = entry.image
      if (index % 4 === 1) order.invoiceStatus = 1
      if (index % 9 === 5) voidTrade(books, 'purchaseOrder', order.id)
    }
  }

  /** A supplier who buys, and a customer who sells. */
  function addDualParties() {
    for (const [index, supplier] of suppliers.slice(0, 3).entries()) {
      // The line prices still follow the random customer drawn in sell, whose id stays in the body
      // beside the supplier's.
      sell(9 + index, { customerType: 1, supplierId: supplier.id, attachments: goods[index]?.image })
    }
    for (const [index, customer] of customers.slice(4, 6).entries()) {
      const time = moment(12 + index)
      const body = {
        bizDate: time,
        customerType: 1,
        customerId: customer.id,
        storeId: stores[0]!.id,
        items: [bought(random.pick(sold), 20)],
      }
      // Saved directly and not through buy, which would add a supplier and a payment.
      save('purchaseOrder', body, time)
    }
  }

  function addReturns() {
    const returned = orders.filter(({ isVoid, lines }, index) => !isVoid && index % 17 === 3 && lines[0])
    for (const [index, order] of returned.entries()) {
      const [first] = order.lines
      // Half of the first line comes back, rounded down but at least one: 5 gives 2, and 1 gives
      // 1.
      const quantity = Math.max(1, Math.floor(first!.quantity / 2))
      // A return follows its sale by a day, but for a sale of today it is held at the present
      // moment.
      const time = Math.min(order.date + 86400, now)
      // The value of the goods returned. By turns nothing, all or half of it is paid back, so
      // returns with an open amount exist too.
      const refund = cents(first!.price * quantity)
      const body = {
        returnDate: time,
        customerId: order.party.id,
        storeId: order.storeId,
        salesmanId: order.salesmanId,
        orderId: order.id,
        discount: 100,
        refundAmount: [0, refund, cents(refund / 2)][index % 3],
        refundAccountId: walletOf(order.storeId),
        reason: ['包装破损', '买多了', '口味不合适'][index % 3],
        items: [
          {
            ...first,
            orderItemId: first!.id,
            quantity,
            batches: first!.batches.map((batch) => ({ ...batch, quantity })),
            snList: first!.snList.slice(0, quantity),
          },
        ],
      }
      const made = save('saleReturn', body, time)
      if (index === 2) voidTrade(books, 'saleReturn', made.id)
    }
    // An exchange: goods taken back with the order that replaces them.
    const swap = sell(4)
    // Without a customer the line takes the retail level and no discount. Its whole value is
    // refunded at the moment of the new sale.
    const back = line(find('海苔脆'), 2, undefined)
    const party = { customerId: swap.party.id, storeId: swap.storeId }
    save(
      'saleReturn',
      { ...party, returnDate: swap.date, linkOrderId: swap.id, refundAmount: sum([back]), items: [back] },
      swap.date,
    )

    const orderOf = books.trades.all().filter(({ kind }) => kind === 'purchaseOrder')
    // Every second purchase is taken by its place among all of them, and those bought from a
    // customer are dropped afterwards.
    for (const [index, order] of orderOf
      .filter(({ party }, place) => place % 2 === 1 && party.kind === 'supplier')
      .entries()) {
      const [first] = order.lines
      // Two to seven pieces go back, but no more than the line had.
      const quantity = Math.min(2 + (index % 6), first!.quantity)
      const time = Math.min(order.date + 2 * 86400, now)
      const body = {
        bizDate: time,
        supplierId: order.party.id,
        storeId: order.storeId,
        sourceOrderId: order.id,
        discount: 100,
        paidRefund: cents(first!.price * quantity * [0, 1, 0.5][index % 3]!),
        items: [
          {
            ...first,
            quantity,
            snList: first!.snList.slice(0, quantity),
            batches: first!.batches.map((batch) => ({ ...batch, quantity })),
          },
        ],
      }
      const made = save('purchaseReturn', body, time)
      if (index === 4) voidTrade(books, 'purchaseReturn', made.id)
    }
  }

  /** Preorders and quotes in every state: open, taken over in half and in full, void. */
  function addReserves() {
    for (let index = 0; index < 18; index++) {
      const daysAgo = index * 3
      const time = moment(daysAgo)
      const customer = customers[index % customers.length]!
      const store = random.pick(stores)
      const items = [line(random.pick(sold), 10, customer), line(random.pick(sold), 6, customer)]
      const head = {
        billDate: days.text(time),
        customerId: customer.id,
        storeId: store.id,
        saleUserId: random.pick(staff),
        discount: 100,
        items,
      }
      // Every third preorder has no deposit, the others 50.
      const deposit = index % 3 ? 50 : 0
      const preorder = save(
        'salePreorder',
        { ...head, depositPaid: deposit, receiveAccountId: walletOf(store.id) },
        time,
      )
      const quote = save('saleQuote', { ...head, freight: index % 4 ? 0 : 20 }, time)
      if (index % 6 === 5) voidTrade(books, 'saleQuote', quote.id)
      // Number 4 has a share of 0 below, so no sale builds on the preorder voided here.
      if (index === 4) voidTrade(books, 'salePreorder', preorder.id)
      // Numbers 1, 6, 11 and 16 are taken over in full and 2, 7, 12 and 17 in half; the rest stay
      // open. Half turns the lines of 10 and 6 into 5 and 3.
      const share = index % 5 === 1 ? 1 : index % 5 === 2 ? 0.5 : 0
      if (share) {
        const taken = items.map((item) => {
          const quantity = item.quantity * share
          return { ...item, quantity, batches: item.batches.map((batch) => ({ ...batch, quantity })) }
        })
        // The deposit is deducted from the sale, and the payment of 0 replaces the one sell works
        // out, leaving the rest as debt.
        const source = { sourceType: 2, sourceId: preorder.id, depositDeduct: deposit, paidAmount: 0 }
        sell(daysAgo, { ...source, customerId: customer.id }, taken)
        // What was taken over is noted on the lines of the saved preorder itself, in the same
        // proportion as the sale.
        for (const entry of preorder.lines) entry.transferred = entry.quantity * share
      }
      if (index === 3) sell(daysAgo, { sourceType: 3, sourceId: quote.id, customerId: customer.id }, items)

      const supplier = suppliers[index % suppliers.length]!
      const ordered = {
        billDate: days.text(time),
        expectedDate: days.text(time + 5 * 86400),
        supplierId: supplier.id,
      }
      const wanted = [bought(random.pick(sold), 100), bought(random.pick(sold), 60)]
      const account = { storeId: store.id, receiveAccountId: walletOf(store.id) }
      const purchase = save(
        'purchasePreorder',
        { ...ordered, ...account, discount: 100, depositPaid: index % 4 ? 0 : 200, items: wanted },
        time,
      )
      // Numbers 2 and 10 arrive in full, 5 and 13 in half. Number 7, voided at the end of the
      // round, never arrives.
      const arrived = index % 8 === 2 ? 1 : index % 8 === 5 ? 0.5 : 0
      if (arrived) {
        const lines = wanted.map((entry) => ({
          ...entry,
          quantity: entry.quantity * arrived,
          batches: entry.batches.map((batch) => ({ ...batch, quantity: entry.quantity * arrived })),
        }))
        const source = { sourceType: 2, sourceId: purchase.id, supplierId: supplier.id }
        buy(daysAgo, lines, 0, source)
        for (const entry of purchase.lines) entry.transferred = entry.quantity * arrived
      }
      if (index === 7) voidTrade(books, 'purchasePreorder', purchase.id)
    }
  }

  /** Receipts and payments that settle several documents; one pays too much, one in advance. */
  function addSettlements() {
    // Gathers the documents of one kind that still have something open, grouped by party. Parties
    // keep the order in which they first appear, and settle chooses by that order.
    const open = (kind: TradeKind) => {
      const byParty = new Map<number, TradeRecord[]>()
      for (const record of books.trades.all()) {
        if (record.kind !== kind || record.isVoid || standing(books, record).open <= 0) continue
        byParty.set(record.party.id, [...(byParty.get(record.party.id) ?? []), record])
      }
      return [...byParty.entries()]
    }
    const settle = (kind: 'receipt' | 'payment', tradeKind: TradeKind) => {
      const [prefix, amountKey] =
        kind === 'receipt' ? ['sale', 'collectionAmount'] : ['purchase', 'paymentAmount']
      const bodies = open(tradeKind).flatMap(([partyId, records], index) => {
        // Every third party settles nothing, so that debts remain in the books.
        if (index % 3 === 2) return []
        const settled = records.slice(0, 3)
        // The latest date among the settled documents, so that no document is paid before it
        // exists.
        const time = Math.max(...settled.map(({ date }) => date))
        const items = settled.map((record) => {
          const state = standing(books, record)
          // With 80 open, the first party pays 100 for each document, parties 3 and 7 pay 40, and
          // the others exactly 80.
          const amount = index % 4 === 3 ? cents(state.open / 2) : state.open + (index === 0 ? 20 : 0)
          return {
            sourceType: 1,
            sourceId: record.id,
            [amountKey]: amount,
            [`${prefix}Amount`]: dueOf(books, record),
            [`${prefix}Paid`]: state.paid,
            [`${prefix}Debt`]: state.open,
          }
        })
        const storeId = settled[0]!.storeId
        const head = { bizDate: days.start(time), storeId, accountId: walletOf(storeId), type: 1 }
        const party = kind === 'receipt' ? { customerId: partyId } : { supplierId: partyId }
        return [
          { ...head, ...party, paymentType: 1 + (index % 4), salesmanId: random.pick(staff), items, time },
        ]
      })
      // All bodies are complete before the first is saved, so their open amounts do not yet
      // reflect settlements of this round. The time is split off because it belongs to the author
      // and not to the body.
      return bodies.map(({ time, ...body }) => saveSettlement(books, kind, new Input(body), author(time)))
    }
    const made = [...settle('receipt', 'saleOrder'), ...settle('payment', 'purchaseOrder')]
    for (const record of made.filter((_, index) => index % 11 === 6)) record.isVoid = true
    const store = stores[0]!
    const advance = {
      storeId: store.id,
      accountId: walletOf(store.id),
      type: 2,
      amount: 500,
      remark: '预收货款',
    }
    const ahead = { ...advance, customerId: customers[5]?.id, bizDate: days.start(now, -8), items: [] }
    // An advance settles no document: its items are empty, and the amount of 500 stands in the
    // head instead.
    saveSettlement(books, 'receipt', new Input(ahead), author(now - 8 * 86400))
  }

  function addMoneyDocuments() {
    // Saves one amount on one account of a random store. The type is given by name and matches the
    // names that beginBooks enters. The record is returned so that the caller can void it.
    const entry = (kind: 'income' | 'expense', typeName: string, amount: number, daysAgo: number) => {
      const store = random.pick(stores)
      const accountId = walletOf(store.id)
      const time = moment(daysAgo)
      const body = {
        bizDate: days.start(time),
        storeId: store.id,
        [`${kind}Type`]: typeName,
        items: [{ accountId, amount }],
      }
      return saveOther(books, kind, new Input(body), author(time))
    }
    for (let month = 0; month < 2; month++) {
      entry('expense', '房租', 4800, month * 30 + 1)
      // The bill differs from month to month: 612.35 three days ago and 632.35 thirty days
      // earlier.
      entry('expense', '水电费', 612.35 + month * 20, month * 30 + 3)
      entry('expense', '工资', 9600, month * 30 + 5)
    }
    for (let week = 0; week < 10; week++) {
      entry('income', '废品收入', 18 + week * 3, week * 6)
      entry('expense', '运费', 35 + week, week * 6 + 1)
    }
    entry('income', '租金收入', 800, 12).isVoid = true
    // Relies on the order of the wallets: the first store's first one gives the cash and its
    // second one receives it.
    const [cash, bank] = books.wallets.all().filter(({ storeId }) => storeId === stores[0]!.id)
    for (let week = 0; week < 18; week++) {
      const time = moment(week * 3 + 1)
      const accounts = { fromAccountId: cash?.id, toAccountId: bank?.id }
      // Hides the outer places, which holds warehouses, inside this loop. Both sides name the same
      // store, as the money only changes accounts.
      const places = { fromStoreId: stores[0]!.id, toStoreId: stores[0]!.id }
      const body = {
        transferDate: days.start(time),
        ...accounts,
        ...places,
        amount: 400 + week * 50,
        remark: '存入银行',
      }
      saveAccountTransfer(books, new Input(body), author(time))
    }
  }
}
