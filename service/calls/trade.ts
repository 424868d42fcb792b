/*
 * Serves orders, returns, preorders and quotes for sales and purchases. documentCalls makes the
 * set of calls that the kinds share, and tradeCalls spreads it over a path per kind and adds what
 * belongs to single kinds: payments, returnable goods, prices. Saving, voiding and settling are
 * handed to the trade modules, while small changes to a record are made here on the object itself
 * and followed by books.touch(). What is due or open is worked out by dueOf and standing when
 * asked for.
 */
import type { LineBatch } from '@/api/records'
import type { Books } from '../books/books'
import { mainPrice, skuPlaces } from '../books/catalogue'
import type { TradeKind, TradeLine, TradeRecord } from '../books/documents'
import type { Call, Calls } from '../frame/call'
import type { Input } from '../frame/input'
import { every, holds, isOrAny, newestFirst, paged } from '../frame/lists'
import { cents, sumTidy, tidy } from '../frame/numbers'
import { refuseIf } from '../frame/refusal'
import { dueOf, standing } from '../ledgers/money'
import { soldPrices } from '../ledgers/sales'
import { expiryOf, placeKey, skuStocks, stockOf } from '../ledgers/stock'
import { tradeSpecs } from '../trade/kinds'
import { findTrade, preorderStatus, saveTrade, voidTrade } from '../trade/save'
import { settleOne } from '../trade/settle'
import { viewHead, viewTrade } from '../trade/view'
import { authorOf } from './author'

/** Finds what a list is filtered by; what the kind has no key for lets everything through. */
function isListed({ books, world, input }: Call, kind: TradeKind) {
  // Decides how the request is read: kinds with stock send their dates as whole numbers and are
  // filtered by payStatus, the others send them as text, the first as billDate, and are filtered
  // by status.
  const { stock } = tradeSpecs[kind]
  const [from, to] = stock
    ? [input.whole('startDate'), input.whole('endDate')]
    : [world.days.parse(input.text('billDate')), world.days.parse(input.text('endDate'))]
  const isInRange = world.days.range(from, to)
  const storeIds = input.ids('storeIds')
  // Tells a missing filter from a 0, which is a status in its own right: payStatus 0 finds unpaid
  // orders, no payStatus finds them all.
  const asked = (key: string) => input.text(key) !== ''
  // The kind of party is compared along with the id, since a customer and a supplier may have the
  // same number. If both are asked for, the customer decides.
  const isParty = (record: TradeRecord) => {
    const [customer, supplier] = [input.whole('customerId'), input.whole('supplierId')]
    if (customer) return record.party.kind === 'customer' && record.party.id === customer
    return !supplier || (record.party.kind === 'supplier' && record.party.id === supplier)
  }
  return every<TradeRecord>(
    (record) => record.kind === kind,
    ({ date }) => isInRange(date),
    isParty,
    ({ isVoid }) => !input.on('hideVoid') || !isVoid,
    ({ salesmanId }) => isOrAny(input.whole('salesmanId'), salesmanId),
    ({ salesmanId }) => !asked('salesmanName') || books.personName(salesmanId) === input.text('salesmanName'),
    ({ createdBy }) => isOrAny(input.whole('creatorId'), createdBy),
    ({ storeId }) => isOrAny(input.whole('storeId'), storeId),
    ({ storeId }) => !storeIds.length || storeIds.includes(storeId),
    ({ invoiceStatus }) => !asked('invoiceStatus') || invoiceStatus === input.whole('invoiceStatus'),
    (record) =>
      !stock || !asked('payStatus') || standing(books, record).payStatus === input.whole('payStatus'),
    (record) => Boolean(stock) || !asked('status') || preorderStatus(record) === input.whole('status'),
    (record) => holds(input.text('keyword'), ...wordsOf(books, record)),
  )
}

/**
 * The goods' name is the one written on the line, whereas the barcode comes from the present
 * catalogue and is undefined if the SKU is no longer there.
 */
function wordsOf(books: Books, record: TradeRecord) {
  const goods = record.lines.flatMap((line) => {
    const sku = skuPlaces(books).get(line.skuId)?.sku
    return [line.goodsName, sku && mainPrice(sku)?.barcode]
  })
  return [record.number, books.party(record.party)?.name, record.remark, ...goods]
}

function listTrades(call: Call, kind: TradeKind) {
  // isListed runs once and returns the test, so dates and store ids are read from the input once,
  // not per record.
  const rows = call.books.trades.all().filter(isListed(call, kind))
  return paged(rows.toSorted(newestFirst), call.input, (record) => viewHead(call.books, record))
}

function changeHead(call: Call, kind: TradeKind, change: (record: TradeRecord, input: Input) => void) {
  const ids = call.input.has('ids') ? call.input.ids('ids') : [call.input.whole('id')]
  // All records are looked up before the first is changed, so an id that findTrade refuses leaves
  // the others as they were.
  const records = ids.map((id) => findTrade(call.books, kind, id))
  for (const record of records) change(record, call.input)
  call.books.touch()
}

/**
 * The position is the paymentType, so the order of the entries matters.
 */
const PAYMENT_TYPES = ['', '现金', '银行转账', '微信', '支付宝', '其他']

/** The money that went with a document, then what receipts and payments settled of it. */
function paymentsOf(books: Books, record: TradeRecord) {
  // Money entered in the document itself has no discount or type of its own; type 1 is the first
  // named entry of PAYMENT_TYPES.
  const own = { discount: 0, paymentType: 1, bizDate: record.date, remark: record.remark }
  const first = record.paid
    ? [{ ...own, number: record.number, amount: record.paid, accountId: record.accountId }]
    : []
  // The discount is given for the settlement as a whole. It is shown only when there is a single
  // item: one of 6 over two documents appears as 0 on both, since no share of it is known here.
  const later = books.settlements
    .all()
    .filter(({ isVoid }) => !isVoid)
    .toSorted((a, b) => a.date - b.date || a.id - b.id)
    .flatMap((settlement) =>
      settlement.items
        .filter(({ sourceId }) => sourceId === record.id)
        .map(({ amount }) => ({
          number: settlement.number,
          amount,
          discount: settlement.items.length === 1 ? settlement.discount : 0,
          accountId: settlement.accountId,
          paymentType: settlement.paymentType,
          bizDate: settlement.date,
          remark: settlement.remark,
        })),
    )
  // The account's id is replaced by its name. No account at all reads as cash, an id that is not
  // found as an empty name.
  return [...first, ...later].map(({ accountId, ...payment }) => ({
    ...payment,
    accountName: accountId ? (books.wallets.get(accountId)?.name ?? '') : '现金',
    paymentTypeText: PAYMENT_TYPES[payment.paymentType] ?? '',
  }))
}

/** How each kind names its payments and their sums. */
function listPayments({ books, input }: Call, kind: TradeKind, idKey: string) {
  const record = books.trades.get(input.whole(idKey))
  // Ids of all kinds share one collection, so the kind is checked; a wrong or unknown id answers
  // null instead of refusing.
  if (record?.kind !== kind) return null
  const { paid, open } = standing(books, record)
  const due = dueOf(books, record)
  const list = paymentsOf(books, record)
  // Due, paid and open are the same figures for all kinds; the cases differ in the names that they
  // give them.
  switch (kind) {
    case 'saleOrder':
      return {
        totalAmount: due,
        paidAmount: paid,
        debtAmount: open,
        list: list.map(({ number, amount, ...rest }) => ({
          billNo: number,
          saleOrderNo: record.number,
          collectionAmount: amount,
          totalAmount: amount,
          ...rest,
        })),
      }
    case 'saleReturn':
      return {
        receivableAmount: due,
        refundAmount: paid,
        debtAmount: open,
        list: list.map(({ number, ...rest }) => ({ refundNo: number, returnNo: record.number, ...rest })),
      }
    case 'purchaseReturn':
      return {
        receivableAmount: due,
        receiptAmount: paid,
        debtAmount: open,
        list: list.map(({ number, ...rest }) => ({ receiptNo: number, ...rest })),
      }
    // Of the kinds that tradeCalls passes in, purchaseOrder is the one that ends up here.
    default:
      return {
        totalAmount: due,
        paidAmount: paid,
        debtAmount: open,
        list: list.map(({ number, ...rest }) => ({ billNo: number, ...rest })),
      }
  }
}

/**
 * The amount's key is a parameter because orders send it as actualAmount and returns as amount.
 */
function settle(call: Call, kind: TradeKind, amountKey: string) {
  const { books, input } = call
  const money = {
    amount: input.money(amountKey),
    discount: input.money('discount'),
    accountId: input.whole('accountId'),
    salesmanId: input.whole('salesmanId'),
    remark: input.text('remark'),
  }
  settleOne(books, findTrade(books, kind, input.whole('id')), money, authorOf(call))
}

function setPreorderStatus({ books, input }: Call, kind: TradeKind) {
  const record = findTrade(books, kind, input.whole('id'))
  // Status 0 means void and leaves before the check below. Any other status is not stored: the
  // status shown follows from the quantities noted on the lines.
  if (input.whole('status') === 0) return voidTrade(books, kind, record.id)
  refuseIf(record.isVoid, '单据已作废')
  for (const item of input.records('transferItems')) {
    const line = record.lines.find(({ id }) => id === item.whole('itemId'))
    refuseIf(!line, '商品明细不存在')
    // Adds to what was noted before, so the client sends just the new part: 3 noted and 2 sent
    // make 5.
    line!.transferred = tidy(line!.transferred + item.quantity('quantity'))
  }
  return books.touch()
}

/** Each serial came back for the line that had it; one that none had, for the line that it was returned for. */
const splitSerials = (back: TradeLine): TradeLine[] =>
  back.snList.length
    ? back.snList.map((sn) => ({ ...back, snList: [sn], quantity: back.quantity / back.snList.length }))
    : [back]

/**
 * What came back of each line of an order, and how much of it is still out, in main units. An edit may leave less on a line
 * than came back, or put a new one in its place: then so much less is out of the others of its goods.
 */
function countOut({ lines }: TradeRecord, returns: TradeLine[]) {
  // Main units make pieces and boxes comparable: 0.5 of a box at a rate of 12 is 6. The rate is
  // the one on the line.
  const count = ({ quantity, rate }: TradeLine) => quantity * rate
  const sold = lines.map((line) => ({ line, out: count(line), back: [] as TradeLine[] }))
  for (const back of returns.flatMap(splitSerials)) {
    // A shared serial weighs more than the line that the return names, so the order of preference
    // is both, serial, named line, neither.
    const likeness = ({ line }: { line: TradeLine }) =>
      (back.snList.some((sn) => line.snList.includes(sn)) ? 2 : 0) + (line.id === back.orderItemId ? 1 : 0)
    // Lines of the same SKU inside a package and outside it are kept apart. The sort is stable, so
    // equal lines are used up in the order's own sequence.
    const same = sold
      .filter(({ line }) => line.skuId === back.skuId && line.packageId === back.packageId)
      .toSorted((a, b) => likeness(b) - likeness(a))
    // The returned line is noted once, with the best match, even if its quantity spills over to
    // others below.
    same[0]?.back.push(back)
    let rest = count(back)
    // Takes what the best line still has out and carries the rest on: 5 back against lines with 3
    // and 12 out leave 0 and 10.
    for (const one of same) {
      const taken = Math.min(rest, one.out)
      one.out = tidy(one.out - taken)
      rest -= taken
      // Less is the noise of parts of a box.
      if (rest < 0.01) break
    }
  }
  return sold
}

/** What an order's lines can still give back. */
function returnable({ books, input }: Call) {
  const order = findTrade(books, 'saleOrder', input.whole('orderId'))
  // Void returns are left out, so voiding one makes its goods returnable again.
  const returns = books.trades
    .all()
    .filter(({ kind, isVoid, orderId }) => kind === 'saleReturn' && !isVoid && orderId === order.id)
    .flatMap(({ lines }) => lines)
  const sold = countOut(order, returns)
  const { items } = viewTrade(books, order)
  return {
    customerId: order.party.id,
    customerName: books.party(order.party)?.name ?? '',
    storeId: order.storeId,
    items: items.map((item, index) => {
      // Matched by position: countOut keeps the sequence of the order's lines, and the items of
      // viewTrade have to follow the same one.
      const { line, out, back } = sold[index]!
      const { rate } = line
      const goods = skuPlaces(books).get(item.skuId)?.goods
      const { rowType, packageId, goodsId, skuId, goodsName, goodsSpec, unitId, warehouseId } = item
      const { enableSerial, enableBatch, enableShelfLife } = item
      // Looks at all returns of the order, not just those noted for this line, so a serial that
      // came back under another line is not offered again.
      const isBack = (sn: string) => returns.some((one) => one.skuId === skuId && one.snList.includes(sn))
      const snList = item.snList.filter((sn) => !isBack(sn))
      return {
        orderItemId: item.id,
        availableQuantity: tidy(out / rate),
        ...{ rowType, packageId, goodsId, skuId, goodsName, goodsSpec, unitId, warehouseId },
        ...{ enableSerial, enableBatch, enableShelfLife },
        goodsUnit: item.unitName,
        unitPrice: item.price,
        snList,
        batches: item.batches.map(({ batchNo, productionDate, quantity }) => {
          const isSame = (batch: LineBatch) =>
            batch.batchNo === batchNo && batch.productionDate === productionDate
          // Converted to main units with the returned line's rate and back with the sold line's: 2
          // boxes of 12 less 6 pieces leave 2 - 6 / 12 = 1.5.
          const gone = sumTidy(
            back,
            (line) => sumTidy(line.batches.filter(isSame), (batch) => batch.quantity) * line.rate,
          )
          return {
            batchNo,
            productionDate,
            expiryDate: goods ? expiryOf(books, goods, productionDate) : 0,
            availableQty: tidy(quantity - gone / rate),
            warehouseId,
          }
        }),
      }
    }),
  }
}

/** What a unit costs now, and what it was sold for. */
function priceSummary({ books, input }: Call) {
  const [customerId, packageId, skuId] = ['customerId', 'packageId', 'skuId'].map((key) => input.whole(key))
  const place = skuPlaces(books).get(skuId ?? 0)
  // A unit that the goods do not have counts as the main unit, at a rate of 1.
  const rate = place?.goods.unitLinks.find(({ unitId }) => unitId === input.whole('unitId'))?.rate ?? 1
  // Asked for a package, its own lines count; otherwise lines of rowType 0 with that SKU, so that
  // a package's price is not taken for that of the goods. The first price is used as the latest
  // below.
  const prices = soldPrices(books, customerId ?? 0, rate, (line) =>
    packageId ? line.packageId === packageId : line.rowType === 0 && line.skuId === skuId,
  )
  const items = packageId ? (books.packages.get(packageId)?.items ?? []) : []
  // A package costs what its contents cost: 2 boxes of 12 at 10 a piece add 240. An unknown
  // package has no items and costs 0.
  const cost = packageId
    ? items.reduce((sum, item) => {
        const unit = books.goods.get(item.goodsId)?.unitLinks.find(({ unitId }) => unitId === item.unitId)
        return (
          sum + unitCost(books, item.skuId, input.whole('warehouseId')) * (unit?.rate ?? 1) * item.quantity
        )
      }, 0)
    : unitCost(books, skuId ?? 0, input.whole('warehouseId')) * rate
  // Without a sale the prices are 0; Math.max of nothing would be -Infinity.
  return {
    costPrice: cents(cost),
    latestPrice: prices[0] ?? 0,
    historyHigh: prices.length ? Math.max(...prices) : 0,
    historyLow: prices.length ? Math.min(...prices) : 0,
  }
}

/** The present unit cost in a warehouse, or over all of them. */
export function unitCost(books: Books, skuId: number, warehouseId: number) {
  const sku = skuPlaces(books).get(skuId)?.sku
  const usual = (sku && mainPrice(sku)?.purchasePrice) ?? 0
  // A cost of 0 in the warehouse is kept, since only a missing place falls back to the purchase
  // price.
  if (warehouseId) return stockOf(books).places.get(placeKey(skuId, warehouseId))?.unitCost ?? usual
  const stock = skuStocks(books).find(({ place }) => place.sku.id === skuId)
  // Over all warehouses it is the average, 250 for 20 pieces being 12.5. With no stock or less
  // than none, the division would fail or mislead, so the purchase price stands in.
  return stock && stock.qty > 0 ? stock.value / stock.qty : usual
}

/** The calls that every trade document has. */
const documentCalls = (path: string, kind: TradeKind): Calls => ({
  [`POST ${path}/add`]: (call) => ({ id: saveTrade(call.books, kind, call.input, authorOf(call)).id }),
  // An edit without an id passes -1, whereas add passes no id at all, so the two stay distinct for
  // saveTrade.
  [`POST ${path}/edit`]: (call) => ({
    id: saveTrade(call.books, kind, call.input, authorOf(call), call.input.whole('id') || -1).id,
  }),
  [`GET ${path}/list`]: (call) => listTrades(call, kind),
  // An id that belongs to another kind answers null, just like one that is not found.
  [`GET ${path}/view`]: ({ books, input }) => {
    const record = books.trades.live(input.whole('id'))
    return record?.kind === kind ? viewTrade(books, record) : null
  },
  [`POST ${path}/void`]: ({ books, input }) => voidTrade(books, kind, input.whole('id')),
  [`POST ${path}/status`]: (call) => setPreorderStatus(call, kind),
  [`POST ${path}/update-remark`]: (call) =>
    changeHead(call, kind, (record, input) => (record.remark = input.text('remark'))),
  // Closed once a document is void, whereas its remark may still be changed.
  [`POST ${path}/update-attachments`]: (call) =>
    changeHead(call, kind, (record, input) => {
      refuseIf(record.isVoid, '单据已作废，不能修改')
      record.attachments = input.text('attachments')
    }),
  [`POST ${path}/update-invoice`]: (call) =>
    changeHead(call, kind, (record, input) => (record.invoiceStatus = input.flag('invoiceStatus'))),
})

const SALES = '/tenant/sales/sales'
const PURCHASE = '/tenant/purchase/purchase'

export const tradeCalls: Calls = {
  ...documentCalls(`${SALES}/sale-order`, 'saleOrder'),
  // Marks the orders as invoiced whatever else the body says; ids may name several at once.
  [`POST ${SALES}/sale-order/batch-invoice`]: (call) =>
    changeHead(call, 'saleOrder', (record) => (record.invoiceStatus = 1)),
  // The id's key is passed along because the calls name it differently: orderId here, returnId for
  // returns, id for purchases.
  [`GET ${SALES}/sale-order/receipt-list`]: (call) => listPayments(call, 'saleOrder', 'orderId'),
  [`POST ${SALES}/sale-order/save-payment`]: (call) => settle(call, 'saleOrder', 'actualAmount'),
  [`GET ${SALES}/sale-order/price-summary`]: priceSummary,

  ...documentCalls(`${SALES}/sale-return`, 'saleReturn'),
  [`GET ${SALES}/sale-return/returnable`]: returnable,
  [`POST ${SALES}/sale-return/batch-void`]: (call) =>
    changeHead(call, 'saleReturn', (record) => (record.isVoid = true)),
  [`GET ${SALES}/sale-return/refund-list`]: (call) => listPayments(call, 'saleReturn', 'returnId'),
  [`POST ${SALES}/sale-return/save-refund`]: (call) => settle(call, 'saleReturn', 'amount'),

  ...documentCalls(`${SALES}/preorder`, 'salePreorder'),
  ...documentCalls(`${SALES}/quote`, 'saleQuote'),

  ...documentCalls(`${PURCHASE}/purchase`, 'purchaseOrder'),
  [`GET ${PURCHASE}/purchase/payment-list`]: (call) => listPayments(call, 'purchaseOrder', 'id'),
  [`POST ${PURCHASE}/purchase/save-payment`]: (call) => settle(call, 'purchaseOrder', 'actualAmount'),

  ...documentCalls(`${PURCHASE}/return`, 'purchaseReturn'),
  [`GET ${PURCHASE}/return/receipt-list`]: (call) => listPayments(call, 'purchaseReturn', 'returnId'),
  [`POST ${PURCHASE}/return/save-receipt`]: (call) => settle(call, 'purchaseReturn', 'amount'),

  ...documentCalls(`${PURCHASE}/preorder`, 'purchasePreorder'),
}
