/*
 * Answers the sales and stock analysis calls by working the figures out anew from documents and
 * ledgers; nothing here writes to the books. The sales tables take the sales of a period, split
 * them into shares by line where goods matter, group them, add up each group and sort before
 * paging. The stock tables start from the movements of the stock ledger instead, either summed for
 * each SKU or listed with a running balance. Totals beside a list are taken from the rows before
 * paging, so they don't depend on the page asked for.
 */
import type { Books } from '../books/books'
import { mainPrice, skuPlaces } from '../books/catalogue'
import type { TradeKind } from '../books/documents'
import type { Call, Calls } from '../frame/call'
import { holds, isOrAny, newestFirst, paged, same } from '../frame/lists'
import { cents, sum, sumCents, sumTidy, tidy } from '../frame/numbers'
import { standing } from '../ledgers/money'
import { percentOf, salesFigures, salesOf, shareOut, type Sale, type SaleShare } from '../ledgers/sales'
import { packageStock, skuStocks, stockOf, type Movement } from '../ledgers/stock'
import { goodsTotal, lineAmount } from '../trade/amounts'

/**
 * Gives a test for a date, not a pair of dates; callers build it once and apply it to each record.
 */
const periodOf = ({ world, input }: Call) => world.days.range(input.whole('dateFrom'), input.whole('dateTo'))

/**
 * Void documents count in no table built on this. The plain sales list calls salesOf itself,
 * because it shows them with a mark.
 */
const liveSales = (call: Call) => salesOf(call.books, periodOf(call)).filter(({ record }) => !record.isVoid)

/**
 * Groups stand in the order of their first row, and no group is empty, which is why callers may
 * read the first element without a check.
 */
function groupBy<T, K>(rows: T[], key: (row: T) => K) {
  const groups = new Map<K, T[]>()
  for (const row of rows) {
    const group = groups.get(key(row))
    if (group) group.push(row)
    else groups.set(key(row), [row])
  }
  return [...groups.values()]
}

const bySaleAmount = (a: { saleAmount: number }, b: { saleAmount: number }) => b.saleAmount - a.saleAmount

function listSales(call: Call) {
  // Void documents stay in here, so that the list can show them with isVoid 1.
  const sales = salesOf(call.books, periodOf(call))
  return {
    ...paged(sales, call.input, ({ record, amount, profit }) => ({
      id: record.id,
      docType: record.kind === 'saleOrder' ? 'sale' : 'return',
      orderNo: record.number,
      bizDate: record.date,
      customerName: call.books.party(record.party)?.name ?? '',
      totalAmount: amount,
      profitAmount: profit,
      profitRate: percentOf(profit, amount),
      payStatus: standing(call.books, record).payStatus,
      isVoid: record.isVoid ? 1 : 0,
    })),
    summary: salesFigures(sales),
  }
}

/** Prices paid for a SKU, one for each line in a live order, the newest first. */
function priceRecords({ books, input }: Call, kind: TradeKind) {
  // Purchases have no customer, so the id is set to 0 there, which switches the customer test
  // below off.
  const customerId = kind === 'saleOrder' ? input.whole('customerId') : 0
  // The orders are sorted before their lines are unfolded, so lines of one order stay together.
  // Only rowType 0 counts: a package line has no price for a single SKU.
  const rows = books.trades
    .all()
    .filter(
      (record) =>
        record.kind === kind &&
        !record.isVoid &&
        (!customerId || (record.party.kind === 'customer' && record.party.id === customerId)),
    )
    .toSorted(newestFirst)
    .flatMap((record) =>
      record.lines
        .filter(
          (line) =>
            line.rowType === 0 &&
            isOrAny(input.whole('refId'), line.goodsId) &&
            isOrAny(input.whole('skuId'), line.skuId),
        )
        .map((line) => ({ record, line })),
    )
  // The price is brought down to the main unit: a box of 12 at 240 is listed as 20, and can be
  // compared with sales by the piece.
  return paged(rows, input, ({ record, line }) => ({
    orderNo: record.number,
    bizDate: record.date,
    price: cents(line.price / line.rate),
    storeName: books.stores.get(record.storeId)?.name ?? '',
  }))
}

function saleDetail(call: Call) {
  const { books, input } = call
  // The meaning of refId hangs on type: a goods id here, the id of a document below.
  if (input.text('type') === 'by-goods') return priceRecords(call, 'saleOrder')
  // An unknown or deleted document gives an empty page and no refusal.
  const order = books.trades.live(input.whole('refId'))
  return paged(order?.lines ?? [], input, (line) => ({
    goodsName: line.goodsName,
    goodsSpec: line.goodsSpec,
    unitName: line.unitName,
    quantity: line.quantity,
    price: line.price,
    amount: lineAmount(line),
  }))
}

function byCustomer(call: Call) {
  const { books } = call
  // The kind belongs to the key because a sale's party may be a supplier as well as a customer.
  const rows = groupBy(liveSales(call), ({ record }) => `${record.party.kind}:${record.party.id}`).map(
    (sales) => {
      const { party } = sales[0]!.record
      const record = books.party(party)
      // The category has to be looked up in the table that fits the party's kind.
      const categories = party.kind === 'customer' ? books.customerCategories : books.supplierCategories
      // What is still open on a return lowers the debt: 393 open on orders and 30 on a return
      // leave 363.
      const open = (sale: Sale) =>
        (sale.record.kind === 'saleOrder' ? 1 : -1) * standing(books, sale.record).open
      return {
        customerName: record?.name ?? '',
        categoryName: categories.get(record?.categoryId ?? 0)?.name ?? '',
        saleQty: sumTidy(
          sales.flatMap((sale) => shareOut(books, sale)),
          (share) => share.qty,
        ),
        debtAmount: sumCents(sales, open),
        ...salesFigures(sales),
      }
    },
  )
  // Sorted before paging, so the first page holds the largest amounts of the whole period.
  return paged(rows.toSorted(bySaleAmount), call.input, same)
}

/**
 * One entry for each share of a live sale. Quantities are in pieces and negative for returns, so
 * plain sums give net figures.
 */
const sharesOf = (call: Call): SaleShare[] => liveSales(call).flatMap((sale) => shareOut(call.books, sale))

const isPackage = ({ line }: SaleShare) => line.rowType === 1
/**
 * Counts distinct sale orders: two lines of one order count once, and returns don't count.
 */
const ordersIn = (shares: SaleShare[]) =>
  new Set(shares.filter(({ sale }) => sale.record.kind === 'saleOrder').map(({ sale }) => sale.record.id))
    .size

/** What goods are called in a table: a package goes by its own name. */
function goodsFacts(books: Books, share: SaleShare) {
  const { line } = share
  const pack = isPackage(share) ? books.packages.get(line.packageId) : undefined
  // May find nothing, as for a package line. The name then falls back to the package's or to the
  // one kept on the line, and goodsId to 0.
  const place = skuPlaces(books).get(line.skuId)
  return {
    goodsId: place?.goods.id ?? 0,
    goodsName: pack?.name ?? place?.goods.name ?? line.goodsName,
    goodsSpec: place?.sku.skuKey ?? '',
    skuKey: place?.sku.skuKey ?? '',
    categoryName: books.goodsCategories.get(pack?.categoryId ?? place?.goods.categoryId ?? 0)?.name ?? '',
    unitName: books.units.get(pack?.unitId ?? place?.goods.unitId ?? 0)?.name ?? '',
  }
}

function byGoods(call: Call) {
  // The letters keep package ids and SKU ids apart in one set of keys. Two specs of the same goods
  // make two rows here, unlike in the ranking of hot goods.
  const rows = groupBy(sharesOf(call), (share) =>
    isPackage(share) ? `p${share.line.packageId}` : `s${share.line.skuId}`,
  ).map((shares) => {
    // The rate is worked out from the summed amounts; an average of the rates of single lines
    // would weigh small sales too heavily.
    const saleAmount = sumCents(shares, (share) => share.amount)
    const profitAmount = sumCents(shares, (share) => share.profit)
    // goodsId is taken out because the rows of this table don't carry it.
    const { goodsId: _, ...facts } = goodsFacts(call.books, shares[0]!)
    return {
      ...facts,
      saleQty: sumTidy(shares, (share) => share.qty),
      orderCnt: ordersIn(shares),
      saleAmount,
      profitAmount,
      profitRate: percentOf(profitAmount, saleAmount),
    }
  })
  return paged(rows.toSorted(bySaleAmount), call.input, same)
}

function byStaff(call: Call) {
  const { books } = call
  // Goods totals carry no sign of their own, so those of returns are turned negative before they
  // are added up.
  const signed = (sale: Sale, value: number) => (sale.record.kind === 'saleOrder' ? value : -value)
  // Sales whose salesman has no name to show get the label 未指定 instead of an empty cell.
  const rows = groupBy(liveSales(call), ({ record }) => record.salesmanId).map((sales) => {
    // The rate made from these is a fraction, not a percentage: a profit of 50 on 200 is 0.25.
    // With no sale amount it is 0, which avoids a division by zero.
    const { saleAmount, orderCnt, profitAmount } = salesFigures(sales)
    const freight = sumCents(sales, (sale) => sale.record.freight)
    // Example: goods of 240 + 156 − 30 = 366 and freight of 7 against 363 received leave a
    // discount of 10.
    const goods = sumCents(sales, (sale) => signed(sale, goodsTotal(sale.record.lines)))
    return {
      staffName: books.personName(sales[0]!.record.salesmanId) || '未指定',
      orderCnt,
      saleAmount,
      receivedAmount: saleAmount,
      // All that was let off: goods totals − discount + freight = received.
      discountAmount: cents(goods + freight - saleAmount),
      freight,
      grossProfit: profitAmount,
      grossProfitRate: saleAmount ? tidy(profitAmount / saleAmount) : 0,
    }
  })
  return paged(rows.toSorted(bySaleAmount), call.input, same)
}

function hotGoods(call: Call) {
  const { books, input } = call
  // Stock on hand now for each goods, summed over its SKUs; the period of the call has no part in
  // it.
  const stocks = new Map<number, number>()
  for (const { place, qty } of skuStocks(books)) {
    stocks.set(place.goods.id, tidy((stocks.get(place.goods.id) ?? 0) + qty))
  }
  // Goods with nothing sold on balance drop out first, then equal quantities are ordered by
  // amount. Ranks are given before the search by name, so goods in third place still show rank 3
  // when they are the only hit.
  const ranked = groupBy(sharesOf(call), (share) =>
    isPackage(share) ? `p${share.line.packageId}` : `g${share.line.goodsId}`,
  )
    .map((shares) => {
      const { skuKey: _, goodsSpec, ...facts } = goodsFacts(books, shares[0]!)
      // A spec is shown only when all shares are of one SKU; with several, the first one's spec
      // would mislead.
      const isOne = shares.every(({ line }) => line.skuId === shares[0]!.line.skuId)
      return {
        ...facts,
        goodsSpec: isOne ? goodsSpec : '',
        stock: isPackage(shares[0]!)
          ? packageStock(books, shares[0]!.line.packageId)
          : (stocks.get(facts.goodsId) ?? 0),
        saleQty: sumTidy(shares, (share) => share.qty),
        saleAmount: sumCents(shares, (share) => share.amount),
      }
    })
    .filter(({ saleQty }) => saleQty > 0)
    .toSorted((a, b) => b.saleQty - a.saleQty || b.saleAmount - a.saleAmount)
    .map((row, index) => ({ ...row, rank: index + 1 }))
    .filter(({ goodsName }) => holds(input.text('goodsName'), goodsName))
  // Both totals cover the goods that match the search, on all pages.
  return {
    ...paged(ranked, input, same),
    totalQty: sumTidy(ranked, (row) => row.saleQty),
    totalAmount: sumCents(ranked, (row) => row.saleAmount),
  }
}

function trend(call: Call) {
  const { world, input } = call
  const { days } = world
  const [from, to] = [input.whole('dateFrom'), input.whole('dateTo')]
  // Keyed by day index, so that sales at different hours of a day fall together.
  const profits = new Map<number, number>()
  for (const { record, profit } of liveSales(call)) {
    const day = days.index(record.date)
    profits.set(day, cents((profits.get(day) ?? 0) + profit))
  }
  // Both ends count: 8 to 10 March makes 3 days. An end before the start gives 0, and the cap of
  // 4000 bounds the list however far apart the dates lie.
  const count = Math.min(Math.max(days.index(to) - days.index(from) + 1, 0), 4000)
  // Goes by the calendar and not by the sales, so a day without any still gets a point, with
  // profit 0.
  return {
    list: Array.from({ length: count }, (_, index) => ({
      date: days.text(days.start(from, index)),
      profit: profits.get(days.index(from) + index) ?? 0,
    })),
  }
}

/**
 * A movement that changes only the value has qty 0 and falls into neither this group nor the next.
 */
const inward = (movements: Movement[]) => movements.filter(({ qty }) => qty > 0)
const outward = (movements: Movement[]) => movements.filter(({ qty }) => qty < 0)

/** What came in and went out, at cost. A movement may change the value alone. */
function stockStats(call: Call) {
  const { books, input, world } = call
  // Without a start date no dated movement can lie before the period.
  const first = input.whole('dateFrom') > 0 ? world.days.index(input.whole('dateFrom')) : -Infinity
  const isInPeriod = periodOf(call)
  // Grouped once, so that the rows below needn't search all movements for each SKU. All warehouses
  // are taken together.
  const bySku = new Map(
    groupBy(stockOf(books).movements, ({ skuId }) => skuId).map((rows) => [rows[0]!.skuId, rows]),
  )
  const rows = skuStocks(books)
    .filter(({ place: { goods, sku } }) => holds(input.text('keyword'), goods.name, mainPrice(sku)?.code))
    .map(({ place: { goods, sku } }) => {
      const movements = bySku.get(sku.id) ?? []
      // A movement without a date counts as opening stock, whatever the period, and is kept out of
      // the period itself.
      const before = movements.filter(({ date }) => !date || world.days.index(date) < first)
      const within = movements.filter(({ date }) => date > 0 && isInPeriod(date))
      const qty = (list: Movement[]) => sumTidy(list, (movement) => movement.qty)
      const value = (list: Movement[]) => sumCents(list, (movement) => movement.value)
      // The end figures add up `within` and not came and went, so changes of value alone are
      // included. That's why beginAmount + inAmount − outAmount can differ from endAmount.
      const [begin, came, went] = [before, inward(within), outward(within)]
      return {
        goodsId: goods.id,
        skuId: sku.id,
        name: goods.name,
        spec: sku.skuKey,
        barcode: mainPrice(sku)?.barcode ?? '',
        unitName: books.units.get(goods.unitId)?.name ?? '',
        categoryName: books.goodsCategories.get(goods.categoryId)?.name ?? '',
        beginQty: qty(begin),
        beginAmount: value(begin),
        inQty: qty(came),
        inAmount: value(came),
        outQty: tidy(-qty(went)),
        outAmount: cents(-value(went)),
        endQty: tidy(qty(begin) + qty(within)),
        endAmount: cents(value(begin) + value(within)),
      }
    })
  const keys = ['Begin', 'In', 'Out', 'End'] as const
  // Rows also hold text fields, so the value is turned into a number for the type's sake; only Qty
  // and Amount fields are asked for.
  const total = (key: keyof (typeof rows)[number]) => sum(rows, (row) => Number(row[key]))
  return {
    ...paged(rows, input, same),
    ...Object.fromEntries(
      keys.flatMap((key) => {
        // Builds the row's field name from the total's: Begin reads beginQty for totalBeginQty.
        const name = key.toLowerCase() as Lowercase<typeof key>
        return [
          [`total${key}Qty`, tidy(total(`${name}Qty`))],
          [`total${key}Amount`, cents(total(`${name}Amount`))],
        ]
      }),
    ),
  }
}

/** A SKU's movements with what was on hand after each, newest first, opening stock last. */
function ledgerRows(call: Call, isWanted: (warehouseId: number) => boolean) {
  const { books, input } = call
  const isInPeriod = periodOf(call)
  // Undated opening stock is listed only when no period is asked for.
  const hasPeriod = input.whole('dateFrom') > 0 || input.whole('dateTo') > 0
  // Carried from one movement to the next, so the movements must be walked from oldest to newest.
  // Source type and period are filtered only afterwards: hidden rows still count in the balances
  // of those shown.
  let [balanceQty, balanceValue] = [0, 0]
  return stockOf(books)
    .movements.filter(({ skuId, warehouseId }) => {
      const place = skuPlaces(books).get(skuId)
      // If several SKUs match, for instance all of one goods, they share one running balance.
      const isSku =
        isOrAny(input.whole('skuId'), skuId) && isOrAny(input.whole('goodsId'), place?.goods.id ?? 0)
      return isSku && isWanted(warehouseId)
    })
    .map((movement, index) => {
      // With 20 opening cups, a sale of 5 and a return of 1, the balances are 20, 15 and 16; the
      // list is turned round at the end.
      balanceQty = tidy(balanceQty + movement.qty)
      balanceValue = cents(balanceValue + movement.value)
      return { movement, index, balanceQty, balanceValue }
    })
    .filter(
      ({ movement }) =>
        isOrAny(input.whole('sourceType'), movement.sourceType) &&
        (!hasPeriod || (movement.date > 0 && isInPeriod(movement.date))),
    )
    .toReversed()
}

/**
 * The id is the movement's place before the period filter, so another period leaves it alone,
 * while another SKU or warehouse may change it.
 */
const ledgerHead = (
  books: Books,
  { movement, index, balanceQty }: ReturnType<typeof ledgerRows>[number],
) => ({
  id: index + 1,
  sourceType: movement.sourceType,
  sourceName: movement.sourceName,
  sourceNo: movement.number,
  sourceId: movement.documentId,
  bizDate: movement.date,
  skuKey: skuPlaces(books).get(movement.skuId)?.sku.skuKey ?? '',
  balanceQty,
})

function stockFlow(call: Call) {
  const { books, input } = call
  const warehouseId = input.whole('warehouseId')
  // Amounts are shown without a sign and changeType tells the direction: 2 for out, 1 for the
  // rest, including a change of value alone. balanceCost is the value of all that is on hand, not
  // a unit cost.
  return paged(
    ledgerRows(call, (id) => isOrAny(warehouseId, id)),
    input,
    (row) => ({
      ...ledgerHead(books, row),
      warehouseName: books.warehouses.get(row.movement.warehouseId)?.name ?? '',
      changeType: row.movement.qty < 0 ? 2 : 1,
      quantity: Math.abs(row.movement.qty),
      unitCost: cents(row.movement.unitCost),
      totalCost: Math.abs(row.movement.value),
      balanceCost: row.balanceValue,
    }),
  )
}

function stockCost(call: Call) {
  const { books, input } = call
  const stores = input.ids('storeIds')
  // Deleted warehouses are included, because their old movements still belong to the store.
  const own = new Set(
    books.warehouses
      .everything()
      .filter(({ storeId }) => stores.includes(storeId))
      .map(({ id }) => id),
  )
  return paged(
    ledgerRows(call, (id) => !stores.length || own.has(id)),
    input,
    (row) => {
      const { qty, unitCost, value } = row.movement
      // The movement fills one side and zeros fill the other: −5 pieces worth −50 give outQty 5
      // and outTotalCost 50. The balance's unit cost is 0 when nothing is left, which avoids a
      // division by zero.
      const side = { qty: Math.abs(qty), unit: cents(unitCost), total: Math.abs(value) }
      const none = { qty: 0, unit: 0, total: 0 }
      const [came, went] = qty < 0 ? [none, side] : [side, none]
      return {
        ...ledgerHead(books, row),
        inQty: came.qty,
        inUnitCost: came.unit,
        inTotalCost: came.total,
        outQty: went.qty,
        outUnitCost: went.unit,
        outTotalCost: went.total,
        balanceUnitCost: row.balanceQty ? cents(row.balanceValue / row.balanceQty) : 0,
        balanceTotalCost: row.balanceValue,
      }
    },
  )
}

const SALES = '/tenant/analytics/sales'
const STOCK = '/tenant/analytics/stock'

/**
 * Keys are the method and the path; each value is the function that answers the call.
 */
export const analyticsCalls: Calls = {
  [`GET ${SALES}/sales-stat/list`]: listSales,
  [`GET ${SALES}/sales-stat/detail`]: saleDetail,
  [`GET ${SALES}/sales-stat/by-customer`]: byCustomer,
  [`GET ${SALES}/sales-stat/by-goods`]: byGoods,
  [`GET ${SALES}/staff-perf/list`]: byStaff,
  [`GET ${SALES}/hot/list`]: hotGoods,
  'GET /tenant/analytics/trend': trend,
  // Shares the price list with sales by goods but reads purchase orders, where a customerId in the
  // call has no effect.
  [`GET ${STOCK}/purchase-stat/detail`]: (call) => priceRecords(call, 'purchaseOrder'),
  [`GET ${STOCK}/stock-stat/list`]: stockStats,
  [`GET ${STOCK}/stock-stat/flow`]: stockFlow,
  [`GET ${STOCK}/stock-stat/cost`]: stockCost,
}
