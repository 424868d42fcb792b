/*
 * Serves the calls for transfers, stocktakes, assemblies and disassemblies. Saving, confirming and
 * voiding are handed to the trade module, while the code here reads records from the books and
 * shapes them into list rows and full views. Warehouse names, goods texts and expiry dates are
 * looked up at reading time, so an old document shows a renamed warehouse under its new name. Each
 * view builds on the list row of its kind, which keeps status and totals alike in both.
 */
import type {
  AssemblyOrder,
  AssemblyRow,
  DisassemblyOrder,
  DisassemblyRow,
  Stocktake,
  StocktakeChanges,
  StocktakeRow,
  StockTransfer,
  StockTransferRow,
} from '@/api/records'
import { nameOf, type Books } from '../books/books'
import { skuPlaces, skuTexts } from '../books/catalogue'
import type { AssemblyRecord, DocumentRecord, StocktakeRecord, StockTransferRecord } from '../books/documents'
import type { Call, Calls } from '../frame/call'
import { every, holds, isOrAny, newestFirst, paged } from '../frame/lists'
import { cents, sumTidy, tidy } from '../frame/numbers'
import { expiryOf } from '../ledgers/stock'
import { assemblyCost } from '../trade/amounts'
import {
  confirmStocktake,
  saveAssembly,
  saveStocktake,
  saveStockTransfer,
  voidStockDocument,
} from '../trade/stock-documents'
import { authorOf } from './author'

const VOID = 2
/**
 * isVoid wins over the stored status: a void record whose status is 1 still reads 2.
 */
const statusOf = ({ isVoid, status }: { isVoid: boolean; status: number }) => (isVoid ? VOID : status)

/** Whether a document falls into the days asked for and is not hidden for being void. */
function isShown({ world, input }: Call) {
  // Worked out once per list call and then shared by the returned predicate for all records.
  const isInRange = world.days.range(input.whole('startDate'), input.whole('endDate'))
  return ({ date, isVoid }: DocumentRecord) => isInRange(date) && !(input.on('hideVoid') && isVoid)
}

/**
 * The words of a line that a keyword may match. The unit goes along because the texts are looked
 * up by sku and unit together; a caller without one gets 0.
 */
const goodsWords = (books: Books, { skuId, unitId = 0 }: { skuId: number; unitId?: number }) => {
  const { goodsName, goodsCode, goodsBarcode } = skuTexts(books, skuId, unitId)
  return [goodsName, goodsCode, goodsBarcode]
}

/**
 * Gives 0 when the sku is not found in the catalogue, so the document can still be viewed.
 */
const expiry = (books: Books, skuId: number, productionDate: number) => {
  const goods = skuPlaces(books).get(skuId)?.goods
  return goods ? expiryOf(books, goods, productionDate) : 0
}

// --- Transfers ---

const transferRow = (books: Books, record: StockTransferRecord): StockTransferRow => ({
  id: record.id,
  transferNo: record.number,
  fromWarehouseName: nameOf(books.warehouses, record.fromWarehouseId),
  toWarehouseName: nameOf(books.warehouses, record.toWarehouseId),
  totalQty: sumTidy(record.items, ({ qty }) => qty),
  status: statusOf(record),
})

/**
 * The row's totalQty adds quantities as entered, whatever their units: one box and 3 pieces make
 * 4. Use each line's mainQty where pieces matter.
 */
const viewTransfer = (books: Books, record: StockTransferRecord): StockTransfer => ({
  ...transferRow(books, record),
  bizDate: record.date,
  fromWarehouseId: record.fromWarehouseId,
  toWarehouseId: record.toWarehouseId,
  operatorName: record.operatorName,
  remark: record.remark,
  createdBy: record.createdBy,
  createTime: record.createTime,
  attachments: '',
  items: record.items.map(({ image, batches, ...item }, sort) => {
    // The catalogue's image is taken out of the texts so that it does not go out beside
    // goodsImage; it fills in only when the line has none. The texts are spread after the item, so
    // the catalogue's values win over fields of the same name on the line.
    const { image: own, ...texts } = skuTexts(books, item.skuId, item.unitId)
    return {
      ...item,
      ...texts,
      goodsImage: image || own,
      batches: batches.map((batch) => ({
        ...batch,
        expiryDate: expiry(books, item.skuId, batch.productionDate),
      })),
      sort,
    }
  }),
})

/**
 * A transfer has to pass all the predicates. The keyword also looks through the goods of each
 * line, so one matching line is enough to list the whole document.
 */
function listTransfers(call: Call) {
  const { books, input } = call
  const rows = books.stockTransfers.all().filter(
    every<StockTransferRecord>(
      isShown(call),
      ({ fromWarehouseId }) => isOrAny(input.whole('fromWarehouseId'), fromWarehouseId),
      ({ toWarehouseId }) => isOrAny(input.whole('toWarehouseId'), toWarehouseId),
      ({ number, remark, items }) =>
        holds(input.text('keyword'), number, remark, ...items.flatMap((item) => goodsWords(books, item))),
    ),
  )
  return paged(rows.toSorted(newestFirst), input, (record) => transferRow(books, record))
}

// --- Stocktakes ---

const difference = (item: StocktakeRecord['items'][number]) => tidy(item.actualStock - item.bookStock)

/**
 * totalProfitLoss adds counted less booked over the lines, as quantities and not as money: lines
 * at -3 and +1 give -2.
 */
const stocktakeRow = (books: Books, record: StocktakeRecord): StocktakeRow => ({
  id: record.id,
  checkNo: record.number,
  warehouseName: nameOf(books.warehouses, record.warehouseId),
  bizDate: record.date,
  totalProfitLoss: sumTidy(record.items, difference),
  status: statusOf(record),
})

/**
 * The booked batches and serials are pulled out of each line only to keep them from the answer.
 * diffQty therefore goes back to the whole line by its index. A batch's qty is what was counted
 * and goes out as actualQty: 13 counted against 12 booked give a diffQty of 1. The unit shown is
 * the goods' own, or that of id 0 when the sku is not found.
 */
const viewStocktake = (books: Books, record: StocktakeRecord): Stocktake => ({
  ...stocktakeRow(books, record),
  warehouseId: record.warehouseId,
  salesmanId: record.salesmanId,
  salesmanName: books.personName(record.salesmanId),
  remark: record.remark,
  attachments: '',
  items: record.items.map(({ bookBatches: _, bookSerials: __, batches, ...item }, sort) => ({
    ...item,
    ...skuTexts(books, item.skuId),
    unitName: nameOf(books.units, skuPlaces(books).get(item.skuId)?.goods.unitId ?? 0),
    diffQty: difference(record.items[sort]!),
    batches: batches.map(({ qty, ...batch }) => ({
      ...batch,
      expiryDate: expiry(books, item.skuId, batch.productionDate),
      actualQty: qty,
      diffQty: tidy(qty - batch.bookQty),
    })),
    sort,
  })),
})

/**
 * hideZero looks at the document's total and not at its lines, so a count with +2 and -2 is hidden
 * too. The keyword searches the warehouse name here, not the goods.
 */
function listStocktakes(call: Call) {
  const { books, input } = call
  const rows = books.stocktakes.all().filter(
    every<StocktakeRecord>(
      isShown(call),
      ({ warehouseId }) => isOrAny(input.whole('warehouseId'), warehouseId),
      ({ items }) => !input.on('hideZero') || sumTidy(items, difference) !== 0,
      ({ number, remark, warehouseId }) =>
        holds(input.text('keyword'), number, remark, nameOf(books.warehouses, warehouseId)),
    ),
  )
  // The order has to be settled before paging cuts the list, or newer documents could land on
  // later pages.
  return paged(rows.toSorted(newestFirst), input, (record) => stocktakeRow(books, record))
}

// --- Assembly and disassembly ---

type Kind = AssemblyRecord['kind']

/**
 * Both kinds share one record type and one set of columns; kind decides only under which name the
 * number goes out.
 */
function assemblyRow(books: Books, record: AssemblyRecord): AssemblyRow | DisassemblyRow {
  const row = {
    id: record.id,
    goodsName: skuTexts(books, record.skuId).goodsName,
    qty: record.qty,
    warehouseName: nameOf(books.warehouses, record.warehouseId),
    storeName: nameOf(books.stores, record.storeId),
    totalCost: assemblyCost(record),
    operatorName: books.personName(record.operatorId),
    bizDate: record.date,
    status: statusOf(record),
  }
  return record.kind === 'assembly'
    ? { ...row, assemblyNo: record.number }
    : { ...row, disassemblyNo: record.number }
}

function viewAssembly(books: Books, record: AssemblyRecord): AssemblyOrder | DisassemblyOrder {
  // Serves the product as well as each part, since both have goods, unit, warehouse, quantity and
  // unit cost. id and remark are left out of the parameter type because they are not read here;
  // the caller adds them.
  const describe = (entry: Omit<AssemblyRecord['items'][number], 'id' | 'remark'>) => {
    const { goodsName, goodsSpec, goodsCode, image } = skuTexts(books, entry.skuId, entry.unitId)
    // Picked by name instead of spread: for the product the entry is the whole record, whose
    // items, date and kind would otherwise slip into the answer.
    const { goodsId, skuId, unitId, unitName, warehouseId, qty, unitCost } = entry
    return {
      ...{ goodsId, skuId, unitId, unitName, warehouseId, qty, unitCost },
      ...{ goodsName, goodsSpec, goodsCode, goodsBarcode: '' },
      image: entry.image || image,
      warehouseName: nameOf(books.warehouses, warehouseId),
    }
  }
  const { kind, fee, accountId, operatorId, storeId, createdBy, remark } = record
  // The row is spread after describe, so its values stand for the fields that both have, such as
  // goodsName. Each part's totalCost is its own: 4 at 7.5 give 30.
  const view = {
    ...describe(record),
    ...assemblyRow(books, record),
    ...{ storeId, accountId, operatorId, createdBy, remark },
    accountName: nameOf(books.wallets, accountId),
    items: record.items.map((item, sort) => ({
      ...describe(item),
      id: item.id,
      totalCost: cents(item.qty * item.unitCost),
      remark: item.remark,
      sort,
    })),
  }
  // The record keeps one fee for both kinds, named here by kind. The number is set once more
  // because the spread row is a union type that does not tell which of the two names it holds.
  return kind === 'assembly'
    ? { ...view, assemblyNo: record.number, assemblyFee: fee }
    : { ...view, disassemblyNo: record.number, disassemblyFee: fee }
}

/**
 * Both kinds lie in books.assemblies, hence the test of kind. The keyword matches the product's
 * name and code, not those of the parts.
 */
function listAssemblies(call: Call, kind: Kind) {
  const { books, input } = call
  const rows = books.assemblies.all().filter(
    every<AssemblyRecord>(
      (record) => record.kind === kind,
      isShown(call),
      ({ storeId }) => isOrAny(input.whole('storeId'), storeId),
      ({ operatorId }) => isOrAny(input.whole('operatorId'), operatorId),
      ({ createdBy }) => isOrAny(input.whole('creatorId'), createdBy),
      ({ number, remark, skuId }) => {
        const { goodsName, goodsCode } = skuTexts(books, skuId)
        return holds(input.text('keyword'), number, remark, goodsName, goodsCode)
      },
    ),
  )
  return paged(rows.toSorted(newestFirst), input, (record) => assemblyRow(books, record))
}

const STOCK = '/tenant/inventory/stock'

/**
 * Builds the same five calls for either kind. The kind is fixed here by the path and not read from
 * the input, so a client cannot mix them up.
 */
const assemblyCalls = (path: string, kind: Kind): Calls => ({
  [`POST ${path}/add`]: (call) => ({ id: saveAssembly(call.books, kind, call.input, authorOf(call)).id }),
  // A missing or zero id becomes -1, so that an edit without one does not reach the save looking
  // like an add, which passes no id.
  [`POST ${path}/edit`]: (call) => ({
    id: saveAssembly(call.books, kind, call.input, authorOf(call), call.input.whole('id') || -1).id,
  }),
  [`GET ${path}/list`]: (call) => listAssemblies(call, kind),
  [`GET ${path}/view`]: ({ books, input }) => {
    const record = books.assemblies.live(input.whole('id'))
    // An id of the other kind is answered with null, just like an unknown one.
    return record?.kind === kind ? viewAssembly(books, record) : null
  },
  // The predicate keeps one kind's path from voiding a document of the other.
  [`POST ${path}/void`]: ({ books, input }) =>
    voidStockDocument(books, books.assemblies, input.whole('id'), 1, (record) => record.kind === kind),
})

/**
 * Keys join method and path and have to stay distinct: the spreads at the end would silently
 * replace an earlier entry of the same key.
 */
export const stockDocumentCalls: Calls = {
  [`POST ${STOCK}/transfer/add`]: (call) => ({
    id: saveStockTransfer(call.books, call.input, authorOf(call)).id,
  }),
  [`POST ${STOCK}/transfer/edit`]: (call) => ({
    id: saveStockTransfer(call.books, call.input, authorOf(call), call.input.whole('id') || -1).id,
  }),
  [`GET ${STOCK}/transfer/list`]: listTransfers,
  [`GET ${STOCK}/transfer/view`]: ({ books, input }) => {
    // live still finds a transfer that is void, which is how its view can show status 2.
    const record = books.stockTransfers.live(input.whole('id'))
    return record ? viewTransfer(books, record) : null
  },
  [`POST ${STOCK}/transfer/void`]: ({ books, input }) =>
    voidStockDocument(books, books.stockTransfers, input.whole('id'), 1),

  [`POST ${STOCK}/check/add`]: (call) => ({
    id: saveStocktake(call.books, call.input, authorOf(call)).id,
  }),
  [`POST ${STOCK}/check/edit`]: (call) => ({
    id: saveStocktake(call.books, call.input, authorOf(call), call.input.whole('id') || -1).id,
  }),
  [`GET ${STOCK}/check/list`]: listStocktakes,
  [`GET ${STOCK}/check/view`]: ({ books, input }) => {
    const record = books.stocktakes.live(input.whole('id'))
    return record ? viewStocktake(books, record) : null
  },
  // Only this step moves stock; saving a count does not. It adds each line's difference to what is
  // there by then, and the answer names goods whose stock has changed since they were counted.
  [`POST ${STOCK}/check/confirm`]: ({ books, input, now }): StocktakeChanges =>
    confirmStocktake(books, input.whole('id'), now),
  // Works only until the count is confirmed, unlike a transfer, which books stock when saved and
  // can be taken back afterwards.
  [`POST ${STOCK}/check/void`]: ({ books, input }) =>
    voidStockDocument(books, books.stocktakes, input.whole('id'), 0),

  ...assemblyCalls(`${STOCK}/assemble`, 'assembly'),
  ...assemblyCalls(`${STOCK}/disassemble`, 'disassembly'),
}
