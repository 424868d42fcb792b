import type { Books } from '../books/books'
import type { TradeKind, TradeRecord } from '../books/documents'
import type { PartyRef } from '../books/parties'
import type { Stored, Table } from '../books/table'
import type { Input } from '../frame/input'
import { cents } from '../frame/numbers'
import { known, Refusal, refuseIf } from '../frame/refusal'
import { collectingDiscount, standing } from '../ledgers/money'
import { batchKey, movementsOf, placeKey, stockOf } from '../ledgers/stock'
import { skuPlaces } from '../books/catalogue'
import { discounted, goodsTotal } from './amounts'
import { tradeSpecs, type TradeSpec } from './kinds'
import { allSerials, checkArriving, listSerials, readLines } from './lines'

/** Who saves, and when. */
export interface Author {
  id: number
  now: number
}

/** A number that no other document has: its kind, its day and a running count. */
export function nextNumber(books: Books, prefix: string, time: number) {
  const day = books.world.days.text(time).replaceAll('-', '')
  return `${prefix}${day}${String(books.nextId()).padStart(5, '0')}`
}

function readParty(books: Books, spec: TradeSpec, input: Input): PartyRef {
  const other = spec.side === 'customer' ? 'supplier' : 'customer'
  const kind = input.whole('customerType') === 1 ? other : spec.side
  const party = { kind, id: input.whole(`${kind}Id`) }
  refuseIf(!books.party(party), kind === 'customer' ? '请选择客户' : '请选择供应商')
  return party
}

/** A day, or a time; today when neither was sent. */
function readDate(books: Books, input: Input, key: string, now: number) {
  const value = input.values[key]
  return typeof value === 'string' && value.includes('-')
    ? books.world.days.parse(value)
    : input.whole(key) || now
}

/** Makes a trade document, or replaces the one with that id. Nothing is booked: the ledgers read it. */
export function saveTrade(books: Books, kind: TradeKind, input: Input, author: Author, id = 0): TradeRecord {
  const spec = tradeSpecs[kind]
  const old = id ? known(books.trades.live(id), '单据不存在') : undefined
  refuseIf(old !== undefined && (old.kind !== kind || old.isVoid), '单据已作废，不能修改')
  const party = readParty(books, spec, input)
  const lines = readLines(books, input, old?.lines, spec.stock !== 0)
  const discountType = input.whole('discountType')
  const discount = discountType === 1 ? 100 : input.number('discount', 100)
  const discountMoney = discountType === 1 || input.has('discountMoney') ? input.money('discountMoney') : 0
  const order = { discountType, discount, discountMoney }
  const date = readDate(books, input, spec.dateKey, author.now)
  const recordId = old?.id ?? books.nextId()
  if (spec.stock > 0) checkArriving(books, lines, old?.serials)

  const orderId = input.whole('orderId') || input.whole('sourceOrderId') || (old?.orderId ?? 0)
  const record: TradeRecord = {
    id: recordId,
    kind,
    number: old?.number ?? nextNumber(books, spec.prefix, date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
    party,
    storeId: input.whole('storeId'),
    salesmanId: input.whole(spec.salesmanKey),
    attachments: input.text('attachments'),
    ...order,
    // A sale order's total follows from its lines, whatever else a body says.
    discountAmount:
      kind !== 'saleOrder' && input.has('discountAmount')
        ? input.money('discountAmount')
        : discounted(goodsTotal(lines), order),
    freight: input.money('freight'),
    wipeAmount: input.money('wipeAmount'),
    takenDiscount: old?.takenDiscount ?? takeDiscount(books, kind, orderId),
    paid: input.money(spec.paidKey),
    accountId: input.whole(spec.accountKey) || input.whole('receiveAccountId'),
    depositDeduct: input.money('depositDeduct'),
    invoiceStatus: old?.invoiceStatus ?? 0,
    delivery: {
      type: input.whole('deliveryType'),
      receiverName: input.text('receiverName'),
      receiverPhone: input.text('receiverPhone'),
      receiverProvince: input.text('receiverProvince'),
      receiverCity: input.text('receiverCity'),
      receiverDistrict: input.text('receiverDistrict'),
      receiverAddress: input.text('receiverAddress'),
      expressNo: input.text('expressNo'),
      expressCompany: input.text('expressCompany'),
    },
    sourceType: input.whole('sourceType') || (old?.sourceType ?? 0),
    sourceId: input.whole('sourceId') || (old?.sourceId ?? 0),
    orderId,
    linkOrderId: input.whole('linkOrderId') || (old?.linkOrderId ?? 0),
    reason: input.text('reason'),
    expectedDate: books.world.days.parse(input.text('expectedDate')),
    lines,
    serials: {},
  }
  record.serials = listSerials(books, allSerials(record), old?.serials ?? {}, author.now)
  // The paid amount comes as the total so far: what receipts and payments settled is theirs.
  if (old && spec.money && !spec.isPreorder) {
    record.paid = cents(record.paid - (standing(books, old).paid - old.paid))
  }
  return spec.stock ? putInStock(books, books.trades, record, old) : books.trades.put(record)
}

/** The first live return against an order takes its collecting discount over. */
function takeDiscount(books: Books, kind: TradeKind, orderId: number) {
  if (kind !== 'saleReturn' || !orderId) return 0
  const hasReturn = books.trades
    .all()
    .some((other) => other.kind === kind && other.orderId === orderId && !other.isVoid)
  return hasReturn ? 0 : collectingDiscount(books, orderId)
}

/** Puts a document into its table unless it would take out more than is there. */
export function putInStock<T extends Stored>(
  books: Books,
  table: Table<T>,
  record: T,
  old: T | undefined,
): T {
  if (books.settings.allowNegativeStock) return table.put(record)
  const before = stockOf(books).places
  table.put(record)
  const short = findShortage(books, before) || findBatchShortage(books, record.id, before)
  if (short) {
    if (old) table.put(old)
    else table.drop(record.id)
    throw new Refusal(`${short}库存不足`)
  }
  return record
}

type Places = ReturnType<typeof stockOf>['places']

function nameSku(books: Books, skuId: number) {
  const place = skuPlaces(books).get(skuId)
  return `${place?.goods.name ?? ''}${place?.sku.skuKey ? `（${place.sku.skuKey}）` : ''}`
}

/** The goods whose stock somewhere is now below 0 and lower than before. */
function findShortage(books: Books, before: Places) {
  for (const { skuId, warehouseId, qty } of stockOf(books).places.values()) {
    if (qty >= 0 || qty >= (before.get(placeKey(skuId, warehouseId))?.qty ?? 0)) continue
    return nameSku(books, skuId)
  }
  return ''
}

/**
 * The batch from which the document takes more than lay there. What names none, as packages do, is bound by the goods'
 * stock alone; a batch that comes in under another number is a correction.
 */
function findBatchShortage(books: Books, documentId: number, before: Places) {
  for (const { skuId, warehouseId, batches } of movementsOf(books, documentId)) {
    const key = placeKey(skuId, warehouseId)
    for (const batch of batches) {
      if (batch.qty >= 0 || !(batch.batchNo || batch.productionDate)) continue
      const leftIn = (places: Places) => places.get(key)?.batches.get(batchKey(batch))?.qty ?? 0
      const left = leftIn(stockOf(books).places)
      if (left >= 0 || left >= leftIn(before)) continue
      return `${nameSku(books, skuId)}批次${batch.batchNo || books.world.days.text(batch.productionDate)}`
    }
  }
  return ''
}

export function voidTrade(books: Books, kind: TradeKind, id: number) {
  const record = findTrade(books, kind, id)
  refuseIf(record.isVoid, '单据已作废')
  record.isVoid = true
  books.touch()
}

export function findTrade(books: Books, kind: TradeKind, id: number): TradeRecord {
  const record = books.trades.live(id)
  return known(record?.kind === kind ? record : undefined, '单据不存在')
}

/** 1 open, 2 taken into orders, 0 void. */
export function preorderStatus(record: TradeRecord) {
  if (record.isVoid) return 0
  if (record.kind === 'saleQuote') return 1
  return record.lines.every((line) => line.transferred >= line.quantity) ? 2 : 1
}
