/*
 * Saves stock transfers, stocktakes and assemblies, and confirms or voids them. The save functions
 * share `readItems` for the lines and `documentHead` for the common fields; they read the lines
 * first, so a bad line is refused before a number is drawn. Transfers and assemblies go through
 * `putInStock` with the status that the caller gives. A count is stored with status 0 and a note
 * of the book stock, can be edited while it stays so, and takes effect when `confirmStocktake`
 * sets its status to 1.
 */
import type { Books } from '../books/books'
import { rateOf, skuPlaces } from '../books/catalogue'
import type { AssemblyRecord, DocumentRecord, StocktakeRecord, StockTransferRecord } from '../books/documents'
import type { Table } from '../books/table'
import type { Input } from '../frame/input'
import { tidy } from '../frame/numbers'
import { known, refuseIf } from '../frame/refusal'
import { serialsOf } from '../ledgers/serials'
import { batchKey, placeKey, stockOf } from '../ledgers/stock'
import { listSerials } from './lines'
import { nextNumber, putInStock, type Author } from './save'

/**
 * The quantity's field name varies: a transfer sends `qty`, a count `actualQty`. The result holds
 * it as `qty` either way.
 */
const readBatches = (item: Input, key = 'qty') =>
  item.records('batches').map((batch) => ({
    batchNo: batch.text('batchNo'),
    productionDate: batch.whole('productionDate'),
    qty: batch.quantity(key),
  }))

/** The lines of a body. Those that the document had before keep their id. */
function readItems<T>(
  books: Books,
  input: Input,
  old: { id: number }[] | undefined,
  read: (item: Input, skuId: number) => T,
) {
  const items = input.records('items')
  refuseIf(!items.length, '请添加商品')
  return items.map((item) => {
    const { goods, sku } = known(skuPlaces(books).get(item.whole('skuId')), '商品不存在')
    // An id from the form counts only if the old document has a line with it; any other id, or 0,
    // gets a fresh one.
    const id = old?.find((line) => line.id === item.whole('id'))?.id ?? books.nextId()
    // The ids stand after the spread, so they win over fields of the same name that `read`
    // returns, as it does for assembly lines.
    return { ...read(item, sku.id), id, goodsId: goods.id, skuId: sku.id }
  })
}

/** What an edit keeps of the document, and what a new one begins with. */
function documentHead(
  books: Books,
  input: Input,
  author: Author,
  old: DocumentRecord | undefined,
  prefix: string,
): DocumentRecord {
  // The date matters to the number only on a first save. An edit may move the date, but the number
  // stays as it was.
  const date = input.whole('bizDate') || author.now
  return {
    id: old?.id ?? books.nextId(),
    number: old?.number ?? nextNumber(books, prefix, date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
  }
}

/** Moves goods from one warehouse to another, or replaces the transfer with that id. */
export function saveStockTransfer(
  books: Books,
  input: Input,
  author: Author,
  id = 0,
  status = 1,
): StockTransferRecord {
  const old = id ? known(books.stockTransfers.live(id), '单据不存在') : undefined
  refuseIf(old?.isVoid ?? false, '单据已作废，不能修改')
  const [from, to] = [input.whole('fromWarehouseId'), input.whole('toWarehouseId')]
  refuseIf(!books.warehouses.live(from) || !books.warehouses.live(to), '请选择仓库')
  refuseIf(from === to, '调出和调入仓库不能相同')
  const items = readItems(books, input, old?.items, (item, skuId) => {
    const qty = item.quantity('qty')
    refuseIf(qty <= 0, '调拨数量须大于0')
    const goods = skuPlaces(books).get(skuId)?.goods
    // Falls back to the goods' own unit when the line names none.
    const unitId = item.whole('unitId') || (goods?.unitId ?? 0)
    // `mainQty` is worked out only when the form sends 0 or nothing: 3 of a unit with rate 12 give
    // 36. If the goods are not found, the rate is 1.
    return {
      unitId,
      unitName: item.text('unitName') || (books.units.get(unitId)?.name ?? ''),
      image: item.text('goodsImage'),
      fromStock: item.quantity('fromStock'),
      qty,
      mainQty: item.quantity('mainQty') || tidy(qty * (goods ? rateOf(goods, unitId) : 1)),
      snList: item.texts('snList'),
      batches: readBatches(item),
      remark: item.text('remark'),
    }
  })
  // The serials of all lines go into one list, because the document keeps one `serials` record for
  // the whole transfer. Those of the old document are handed on to `listSerials` as well.
  const sns = items.flatMap((item) => item.snList)
  const record: StockTransferRecord = {
    ...documentHead(books, input, author, old, 'DB'),
    fromWarehouseId: from,
    toWarehouseId: to,
    operatorName: input.text('operatorName'),
    status,
    items,
    serials: listSerials(books, sns, old?.serials ?? {}, author.now),
  }
  return putInStock(books, books.stockTransfers, record, old)
}

/** Counts a warehouse. What stands in the books there is noted when a line is first saved. */
export function saveStocktake(books: Books, input: Input, author: Author, id = 0): StocktakeRecord {
  const old = id ? known(books.stocktakes.live(id), '单据不存在') : undefined
  refuseIf(old !== undefined && (old.isVoid || old.status !== 0), '盘点已完成，不能修改')
  const warehouseId = input.whole('warehouseId')
  refuseIf(!books.warehouses.live(warehouseId), '请选择仓库')
  const items = readItems(books, input, old?.items, (item, skuId) => {
    // A line that was saved before keeps its first note of the books, so the difference stays
    // measured from the moment of counting. If the warehouse changes, the old note no longer fits,
    // and `noteBooks` makes a new one.
    const counted = old?.warehouseId === warehouseId && old.items.find(({ id }) => id === item.whole('id'))
    const book = counted || noteBooks(books, skuId, warehouseId)
    const actualStock = item.quantity('actualStock')
    // `readBatches` leaves out the remark, so it is fetched again by position. This holds because
    // `readBatches` returns one entry for each batch sent, in the same order.
    const sent = readBatches(item, 'actualQty').map((batch, place) => ({
      ...batch,
      remark: item.records('batches')[place]?.text('remark') ?? '',
    }))
    // A batch that is not sent counts 0, once any is sent or nothing was found at all.
    const missing = sent.length || actualStock === 0 ? book.bookBatches : []
    // Say the books hold batch A with 5 and B with 3, and only A is sent, with 4. The list becomes
    // A 4 and B 0, and the step below gives them `bookQty` 5 and 3. If no batch is sent but
    // `actualStock` is 8, the list stays empty, since nothing tells how the 8 are spread.
    const batches = [
      ...sent,
      ...missing
        .filter((batch) => !sent.some((entry) => batchKey(entry) === batchKey(batch)))
        .map((batch) => ({ ...batch, qty: 0, remark: '' })),
    ]
    // A batch found in the count but absent from the books gets `bookQty` 0, so all of it is
    // surplus.
    return {
      bookStock: book.bookStock,
      bookBatches: book.bookBatches,
      bookSerials: book.bookSerials,
      actualStock,
      batches: batches.map((batch) => ({
        ...batch,
        bookQty: book.bookBatches.find((entry) => batchKey(entry) === batchKey(batch))?.qty ?? 0,
      })),
      snList: item.texts('snList'),
      remark: item.text('remark'),
    }
  })
  return books.stocktakes.put({
    ...documentHead(books, input, author, old, 'PD'),
    warehouseId,
    salesmanId: input.whole('salesmanId'),
    status: 0,
    items,
    serials: {},
  })
}

/** What the books hold of a SKU in a warehouse at this moment. */
function noteBooks(books: Books, skuId: number, warehouseId: number) {
  // A SKU that has no place in this warehouse is noted as 0, with no batches.
  const place = stockOf(books).places.get(placeKey(skuId, warehouseId))
  const isHere = (serial: { skuId: number; status: number; warehouseId: number }) =>
    serial.skuId === skuId && serial.status === 0 && serial.warehouseId === warehouseId
  // Each batch is copied, so the stocktake holds its own objects instead of sharing the ledger's.
  return {
    bookStock: place?.qty ?? 0,
    bookBatches: [...(place?.batches.values() ?? [])]
      .filter(({ qty }) => qty !== 0)
      .map((batch) => ({ ...batch })),
    bookSerials: serialsOf(books)
      .filter(isHere)
      .map(({ sn }) => sn),
  }
}

/** Books what a count found, as differences to the present stock. Tells whose stock has moved since the count. */
export function confirmStocktake(books: Books, id: number, now: number) {
  const record = known(books.stocktakes.live(id), '单据不存在')
  refuseIf(record.isVoid || record.status !== 0, '盘点已完成或已作废')
  const ledger = stockOf(books)
  // Compares before the status changes, so this count's own effect cannot show up as a movement.
  // Lines noted at 10 and now at 8 are reported, but they do not stop the confirmation.
  const changed = record.items.flatMap(({ skuId, bookStock }) => {
    const currentStock = ledger.places.get(placeKey(skuId, record.warehouseId))?.qty ?? 0
    if (currentStock === bookStock) return []
    return [{ goodsName: skuPlaces(books).get(skuId)?.goods.name ?? '', bookStock, currentStock }]
  })
  record.status = 1
  // Serials move now, not when they were counted.
  const sns = record.items.flatMap((item) => [...item.snList, ...item.bookSerials])
  // Takes the book serials as well as the counted ones, so that a serial which the books expected
  // but nobody found is listed too.
  record.serials = listSerials(books, sns, {}, now)
  // The record was changed in place and not put again, so `books` has to be told.
  books.touch()
  // The count covers all lines that moved, the list only the first five: 12 moved lines give
  // `changedCount` 12 and 5 items.
  return { changedCount: changed.length, changedItems: changed.slice(0, 5) }
}

/** Puts goods together, or takes them apart. */
export function saveAssembly(
  books: Books,
  kind: AssemblyRecord['kind'],
  input: Input,
  author: Author,
  id = 0,
  status = 1,
): AssemblyRecord {
  const old = id ? known(books.assemblies.live(id), '单据不存在') : undefined
  refuseIf(old !== undefined && (old.kind !== kind || old.isVoid), '单据已作废，不能修改')
  // Serves both the lines and the document itself, whose own goods, warehouse and quantity stand
  // at the top level of the form.
  const read = (entry: Input, skuId: number) => {
    const { goods } = known(skuPlaces(books).get(skuId), '商品不存在')
    refuseIf(!books.warehouses.get(entry.whole('warehouseId')), '请选择仓库')
    refuseIf(entry.quantity('qty') <= 0, '数量须大于0')
    const unitId = entry.whole('unitId') || goods.unitId
    return {
      goodsId: goods.id,
      skuId,
      image: entry.text('image'),
      unitId,
      unitName: entry.text('unitName') || (books.units.get(unitId)?.name ?? ''),
      rate: rateOf(goods, unitId),
      warehouseId: entry.whole('warehouseId'),
      qty: entry.quantity('qty'),
      unitCost: entry.number('unitCost'),
    }
  }
  const items = readItems(books, input, old?.items, (item, skuId) => ({
    ...read(item, skuId),
    remark: item.text('remark'),
  }))
  // `read` runs before `documentHead`, so bad main goods are refused before a number is drawn. The
  // fee's field name follows the kind, as in `assemblyFee`.
  const record: AssemblyRecord = {
    ...read(input, input.whole('skuId')),
    ...documentHead(books, input, author, old, kind === 'assembly' ? 'ZH' : 'CF'),
    kind,
    storeId: input.whole('storeId'),
    fee: input.money(`${kind}Fee`),
    accountId: input.whole('accountId'),
    operatorId: input.whole('operatorId'),
    status,
    items,
  }
  return putInStock(books, books.assemblies, record, old)
}

/** Transfers and assemblies are void only once they are done, counts only before. */
export function voidStockDocument<T extends DocumentRecord & { status: number }>(
  books: Books,
  table: Table<T>,
  id: number,
  from: number,
  isWanted: (record: T) => boolean = () => true,
) {
  // A record that `isWanted` turns down is answered like one that does not exist.
  const found = table.live(id)
  const record = known(found && isWanted(found) ? found : undefined, '单据不存在')
  refuseIf(record.isVoid, '单据已作废')
  // `from` is the one status that may be voided, and it also picks the message: with 1 an
  // unfinished document is refused, with 0 a finished one.
  refuseIf(record.status !== from, from ? '单据尚未完成，不能作废' : '单据已完成，不能作废')
  record.isVoid = true
  books.touch()
}
