/*
 * Shapes trade records into the answers that clients read, without changing the records.
 * `viewTrade` joins `viewHead` with a `viewLine` for each line, and adds the returns made against
 * a sale order. `viewHead` builds the fields common to all kinds, then hands kinds without stock
 * to `viewReserve` and splits the rest by kind. What is paid, open and due is asked of the money
 * ledger at each call, so the answer follows later settlements. Many field names depend on the
 * kind, through `tradeSpecs`.
 */
import type { Books } from '../books/books'
import { nameOf } from '../books/books'
import { skuPlaces, skuTexts } from '../books/catalogue'
import type { TradeLine, TradeRecord } from '../books/documents'
import { cents, sumTidy } from '../frame/numbers'
import { collectingDiscount, depositUsed, dueOf, standing } from '../ledgers/money'
import { expiryOf } from '../ledgers/stock'
import { goodsTotal, lineAmount } from './amounts'
import { tradeSpecs } from './kinds'
import { preorderStatus } from './save'

export function viewLine(books: Books, record: TradeRecord, line: TradeLine) {
  const goods = skuPlaces(books).get(line.skuId)?.goods
  const pack = line.rowType === 1 ? books.packages.get(line.packageId) : undefined
  // The catalogue's present name and spec are dropped here, so those stored on the line survive
  // the spread of `texts` below.
  const { goodsName: _name, goodsSpec: _spec, image, ...texts } = skuTexts(books, line.skuId, line.unitId)
  const own = pack?.image || image
  // Takes fields out that are not answered as they stand; `transferred` comes back as
  // `transferredQuantity`, for preorders only.
  const { transferred, orderItemId: _, rate: __, parts: ___, ...rest } = line
  const batches = line.batches.map((batch) => ({
    ...batch,
    expiryDate: goods ? expiryOf(books, goods, batch.productionDate) : 0,
  }))
  // The line tells a batch number and dates of its own only when there is exactly one batch. With
  // none or several they are '' and 0, and `batches` has to be read.
  const [only] = batches.length === 1 ? batches : []
  // The order counts, since later fields replace earlier ones. `image` prefers the line's own
  // picture, while `goodsImage` takes the first of the package's or goods' list: 'a.jpg,b.jpg'
  // gives 'a.jpg'.
  return {
    ...rest,
    ...texts,
    goodsBarcode: pack?.barcode ?? texts.goodsBarcode,
    image: line.image || own,
    goodsImage: own.split(',')[0] ?? '',
    amount: lineAmount(line),
    batches,
    batchNo: only?.batchNo ?? '',
    productionDate: only?.productionDate ?? 0,
    expiryDate: only?.expiryDate ?? 0,
    ...(tradeSpecs[record.kind].isPreorder ? { transferredQuantity: transferred } : {}),
    ...(record.kind === 'saleReturn' ? { goodsUnit: line.unitName, unitPrice: line.price } : {}),
  }
}

/**
 * Id 0 means that no account was picked and is shown as cash.
 */
const accountName = (books: Books, id: number) => (id ? nameOf(books.wallets, id) : '现金')

/** The party's fields. Sales tell any party's name as `customerName`, purchasing as `supplierName`. */
function viewParty(books: Books, { kind, party }: TradeRecord) {
  const { side, isPreorder } = tradeSpecs[kind]
  const name = books.party(party)?.name ?? ''
  // `customerType` is 0 when the party is of the kind usual for this side, and 1 when it is the
  // other, such as a supplier who buys.
  const ids = {
    customerType: party.kind === side ? 0 : 1,
    customerId: party.kind === 'customer' ? party.id : 0,
    supplierId: party.kind === 'supplier' ? party.id : 0,
  }
  if (side === 'customer') return { ...ids, customerName: name }
  const isCustomer = party.kind === 'customer'
  // When goods are purchased from a customer, his name fills both fields, except on a preorder,
  // where `supplierName` stays empty.
  return {
    ...ids,
    customerName: isCustomer ? name : '',
    supplierName: isCustomer && isPreorder ? '' : name,
  }
}

/** The head of a document, as lists answer it. */
export function viewHead(books: Books, record: TradeRecord) {
  const spec = tradeSpecs[record.kind]
  const { id, number, date, createTime, remark, storeId, salesmanId, freight, wipeAmount } = record
  const common = {
    id,
    [spec.numberKey]: number,
    ...viewParty(books, record),
    storeId,
    storeName: nameOf(books.stores, storeId),
    createdByName: books.personName(record.createdBy),
    remark,
    attachments: record.attachments,
    totalAmount: goodsTotal(record.lines),
    discountType: record.discountType,
    discount: record.discount,
    discountMoney: record.discountMoney,
    discountAmount: record.discountAmount,
  }
  // Kinds without stock leave here, before anything is asked about payment or debt.
  if (!spec.stock) return { ...common, ...viewReserve(books, record) }

  const { paid, open, payStatus } = standing(books, record)
  const due = dueOf(books, record)
  const source = {
    sourceType: record.sourceType,
    sourceId: record.sourceId,
    sourceNo: numberOf(books, record.sourceId),
  }
  const head = {
    ...common,
    salesmanId,
    salesmanName: books.personName(salesmanId),
    createTime,
    [spec.dateKey]: date,
    isVoid: record.isVoid ? 1 : 0,
    payStatus,
    freight,
    wipeAmount,
    debtAmount: open,
  }
  const account = {
    receiveAccountId: record.accountId,
    receiveAccountName: accountName(books, record.accountId),
  }
  const invoice = { invoiceStatus: record.invoiceStatus, depositDeduct: record.depositDeduct }
  switch (record.kind) {
    case 'saleReturn': {
      const order = numberOf(books, record.orderId)
      // The source fields tell the order that the goods came from, and `sourceType` is 1 only if
      // its number was found. `collectionDiscount` adds the discount taken on the return itself to
      // that of its settlements.
      return {
        ...head,
        orderNo: order,
        linkOrderNo: numberOf(books, record.linkOrderId),
        reason: record.reason,
        collectionDiscount: cents(record.takenDiscount + collectingDiscount(books, id)),
        receivableAmount: due,
        refundAmount: paid,
        refundAccountId: record.accountId,
        refundAccountName: accountName(books, record.accountId),
        sourceType: order ? 1 : 0,
        sourceId: 0,
        sourceNo: order,
      }
    }
    case 'purchaseReturn':
      return {
        ...head,
        ...account,
        actualAmount: due,
        paidAmount: paid,
        sourceOrderId: record.orderId,
        sourceOrderNo: numberOf(books, record.orderId),
      }
    case 'purchaseOrder':
      return { ...head, ...account, ...invoice, ...source, actualAmount: due, paidAmount: paid }
    // Sale orders end up here, and so would a new stock kind without a case of its own.
    default:
      return {
        ...head,
        ...account,
        ...invoice,
        ...source,
        ...viewDelivery(record),
        collectionDiscount: collectingDiscount(books, id),
        actualAmount: due,
        paidAmount: paid,
      }
  }
}

function viewDelivery({ delivery }: TradeRecord) {
  // The receiver's fields keep their keys but are blanked unless the type is 1, so the answer has
  // the same shape for each type. Courier details are given for type 2 only.
  const { type, expressNo, expressCompany, ...receiver } = delivery
  const isAddress = type === 1
  return {
    enableDelivery: type ? 1 : 0,
    deliveryType: type,
    ...Object.fromEntries(Object.entries(receiver).map(([key, value]) => [key, isAddress ? value : ''])),
    expressOrder: type === 2 ? { expressNo, expressCompany } : null,
  }
}

/** Preorders and quotes: dated by the day, owed by nobody. */
function viewReserve(books: Books, record: TradeRecord) {
  const { id, kind, lines, salesmanId, createTime, freight } = record
  const isSale = tradeSpecs[kind].side === 'customer'
  const status = preorderStatus(record)
  const person = books.personName(salesmanId)
  const head = {
    billDate: books.world.days.text(record.date),
    status,
    quantity: sumTidy(lines, (line) => line.quantity),
    ...(isSale ? { saleUserId: salesmanId, saleUserName: person } : { salesmanId, salesmanName: person }),
  }
  // A quote takes no deposit, so it is answered before the deposit is worked out.
  if (kind === 'saleQuote') return { ...head, createdAt: createTime, freight }
  // A deposit of 100 of which 30 is used leaves 70, told both as remaining and as available.
  const left = cents(record.paid - depositUsed(books, id))
  const target = isSale ? '销售' : '进货'
  // The status is the index into the names: 1 is not yet transferred, 2 is transferred, 0 gives an
  // empty name.
  return {
    ...head,
    statusName: ['', `未转${target}`, `已转${target}`][status],
    depositPaid: record.paid,
    depositRemain: left,
    depositAvailable: left,
    receiveAccountId: record.accountId,
    transferredQuantity: sumTidy(lines, (line) => line.transferred),
    ...(isSale ? { createTime } : { createdAt: createTime, expectedDate: record.expectedDate }),
  }
}

/**
 * Gives '' for an unknown id or 0; the sale return's `sourceType` relies on that being falsy.
 */
export const numberOf = (books: Books, id: number) => books.trades.get(id)?.number ?? ''

/** The whole record, at the top level and once more under `item`. */
export function viewTrade(books: Books, record: TradeRecord) {
  const view = {
    ...viewHead(books, record),
    items: record.lines.map((line) => viewLine(books, record, line)),
    ...(record.kind === 'saleOrder' ? { returnOrders: viewReturns(books, record) } : {}),
  }
  // `item` points to the same `view` object, while the outer one is a new copy, so the answer
  // holds no cycle and can be serialized.
  return { ...view, item: view }
}

function viewReturns(books: Books, order: TradeRecord) {
  // Void returns stay in the list, marked by `isVoid`, so a reader who sums up refunds must look
  // at that field.
  return books.trades
    .all()
    .filter(({ kind, orderId }) => kind === 'saleReturn' && orderId === order.id)
    .map((record) => ({
      id: record.id,
      returnNo: record.number,
      isVoid: record.isVoid ? 1 : 0,
      discountAmount: record.discountAmount,
      refundAmount: standing(books, record).paid,
      items: record.lines.map((line) => {
        const { goodsName, goodsSpec, image, quantity, amount } = viewLine(books, record, line)
        return {
          goodsName,
          goodsSpec,
          goodsUnit: line.unitName,
          image,
          quantity,
          unitPrice: line.price,
          amount,
        }
      }),
    }))
}
