import type { Books } from '../books/books'
import { rateOf, skuPlaces } from '../books/catalogue'
import type { AssemblyRecord, StocktakeRecord, StockTransferRecord } from '../books/documents'
import type { Input } from '../frame/input'
import { known, refuseIf } from '../frame/refusal'
import { serialsOf } from '../ledgers/serials'
import { batchKey, placeKey, stockOf } from '../ledgers/stock'
import { listSerials } from './lines'
import { nextNumber, putInStock, type Author } from './save'

const readBatches = (item: Input, key = 'qty') =>
  item.records('batches').map((batch) => ({
    batchNo: batch.text('batchNo'),
    productionDate: batch.whole('productionDate'),
    qty: batch.quantity(key),
  }))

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
  const items = input.records('items').map((item) => ({
    id: item.whole('id') || books.nextId(),
    goodsId: item.whole('goodsId'),
    skuId: item.whole('skuId'),
    unitId: item.whole('unitId'),
    unitName: item.text('unitName'),
    fromStock: item.quantity('fromStock'),
    qty: item.quantity('qty'),
    mainQty: item.quantity('mainQty', item.quantity('qty')),
    snList: item.texts('snList'),
    batches: readBatches(item),
    remark: item.text('remark'),
  }))
  refuseIf(!items.length, '请添加商品')
  const date = input.whole('bizDate') || author.now
  const sns = items.flatMap((item) => item.snList)
  const record: StockTransferRecord = {
    id: old?.id ?? books.nextId(),
    number: old?.number ?? nextNumber(books, 'DB', date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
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
  const ledger = stockOf(books)
  const items = input.records('items').map((item) => {
    const skuId = item.whole('skuId')
    const before =
      old?.warehouseId === warehouseId ? old.items.find((line) => line.id === item.whole('id')) : undefined
    const place = ledger.places.get(placeKey(skuId, warehouseId))
    const held = before
      ? before.batches.map(({ bookQty, ...batch }) => ({ ...batch, qty: bookQty }))
      : [...(place?.batches.values() ?? [])]
    const counted = item.records('batches').map((batch) => ({
      batchNo: batch.text('batchNo'),
      productionDate: batch.whole('productionDate'),
      qty: batch.quantity('actualQty'),
      remark: batch.text('remark'),
    }))
    const actualStock = item.quantity('actualStock')
    // A batch that is not sent counts 0, once any is sent or nothing was found at all.
    const missing = counted.length || actualStock === 0 ? held : []
    const all = [
      ...counted,
      ...missing
        .filter((batch) => !counted.some((entry) => batchKey(entry) === batchKey(batch)))
        .map((batch) => ({ ...batch, qty: 0, remark: '' })),
    ]
    return {
      id: item.whole('id') || books.nextId(),
      goodsId: item.whole('goodsId'),
      skuId,
      bookStock: before?.bookStock ?? place?.qty ?? 0,
      actualStock,
      batches: all.map((batch) => ({
        ...batch,
        bookQty: held.find((entry) => batchKey(entry) === batchKey(batch))?.qty ?? 0,
      })),
      bookSerials:
        before?.bookSerials ??
        serialsOf(books)
          .filter(
            (serial) => serial.skuId === skuId && serial.status === 0 && serial.warehouseId === warehouseId,
          )
          .map(({ sn }) => sn),
      snList: item.texts('snList'),
      remark: item.text('remark'),
    }
  })
  refuseIf(!items.length, '请添加商品')
  const date = input.whole('bizDate') || author.now
  const sns = items.flatMap((item) => [...item.snList, ...item.bookSerials])
  return books.stocktakes.put({
    id: old?.id ?? books.nextId(),
    number: old?.number ?? nextNumber(books, 'PD', date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
    warehouseId,
    salesmanId: input.whole('salesmanId'),
    status: 0,
    items,
    serials: listSerials(books, sns, old?.serials ?? {}, author.now),
  })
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
  const read = (input: Input) => {
    const { goods } = known(skuPlaces(books).get(input.whole('skuId')), '商品不存在')
    refuseIf(!books.warehouses.get(input.whole('warehouseId')), '请选择仓库')
    const unitId = input.whole('unitId') || goods.unitId
    return {
      goodsId: goods.id,
      skuId: input.whole('skuId'),
      unitId,
      unitName: input.text('unitName'),
      rate: rateOf(goods, unitId),
      warehouseId: input.whole('warehouseId'),
      qty: input.quantity('qty'),
      unitCost: input.number('unitCost'),
    }
  }
  const items = input
    .records('items')
    .map((item) => ({ id: item.whole('id') || books.nextId(), ...read(item) }))
  refuseIf(!items.length, '请添加商品')
  refuseIf(input.quantity('qty') < 1, '数量至少为1')
  const date = input.whole('bizDate') || author.now
  const record: AssemblyRecord = {
    ...read(input),
    id: old?.id ?? books.nextId(),
    kind,
    number: old?.number ?? nextNumber(books, kind === 'assembly' ? 'ZH' : 'CF', date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
    storeId: input.whole('storeId'),
    fee: input.money(`${kind}Fee`),
    accountId: input.whole('accountId'),
    operatorId: input.whole('operatorId'),
    status,
    items,
  }
  return putInStock(books, books.assemblies, record, old)
}
