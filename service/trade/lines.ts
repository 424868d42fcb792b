/*
 * Reads the goods lines of a trade document and looks after the serials on them. `saveTrade` reads
 * the lines first, checks arriving serials while the books still show the state before the save,
 * and lists the serials once the record is made. Nothing here puts a document into the books.
 */
import type { LineBatch } from '@/api/records'
import type { Books } from '../books/books'
import { packageParts, rateOf, skuPlaces } from '../books/catalogue'
import type { SerialListing, TradeLine, TradeRecord } from '../books/documents'
import type { Input } from '../frame/input'
import { refuseIf } from '../frame/refusal'
import { serialsOf } from '../ledgers/serials'

/**
 * Batches come as a list or as a single batch written on the item itself; the list wins. An item
 * with `batchNo` A and quantity 5 gives one batch of 5, and one that names neither number nor date
 * gives none.
 */
function readBatches(item: Input): LineBatch[] {
  const batches = item.records('batches').map((batch) => ({
    batchNo: batch.text('batchNo'),
    quantity: batch.quantity('quantity'),
    productionDate: batch.whole('productionDate'),
  }))
  if (batches.length || !(item.text('batchNo') || item.whole('productionDate'))) return batches
  const { batchNo, productionDate } = {
    batchNo: item.text('batchNo'),
    productionDate: item.whole('productionDate'),
  }
  return [{ batchNo, productionDate, quantity: item.quantity('quantity') }]
}

/** The lines that a body brings. One that was there before keeps its id and what was noted on it. */
export function readLines(books: Books, input: Input, old: TradeLine[] = [], movesStock = true): TradeLine[] {
  // A copy, because each matched line is taken out of it. With two old lines for the same SKU and
  // unit, the first two such items get one id each and a third gets a new one.
  const known = [...old]
  const sold = books.trades.get(input.whole('orderId') || input.whole('sourceOrderId'))?.lines ?? []
  const items = input.records('items')
  refuseIf(!items.length, '请添加商品')
  return items.map((item) => {
    const line = {
      rowType: item.whole('rowType'),
      packageId: item.whole('packageId'),
      goodsId: item.whole('goodsId'),
      skuId: item.whole('skuId'),
      unitId: item.whole('unitId'),
    }
    const place = skuPlaces(books).get(line.skuId)
    const isKnown = line.rowType === 1 ? books.packages.get(line.packageId) : place
    refuseIf(!isKnown, '商品不存在')
    refuseIf(item.quantity('quantity') <= 0, '商品数量须大于0')
    // Documents that move no stock, such as quotes, may leave the warehouse out.
    refuseIf(movesStock && !books.warehouses.get(item.whole('warehouseId')), '请选择仓库')
    // Warehouse, price and quantity aren't compared, so changing them keeps the line's id.
    const at = known.findIndex(
      (before) =>
        before.rowType === line.rowType &&
        before.packageId === line.packageId &&
        before.skuId === line.skuId &&
        before.unitId === line.unitId,
    )
    const [before] = at < 0 ? [] : known.splice(at, 1)
    const orderItemId = item.whole('orderItemId') || (before?.orderItemId ?? 0)
    // What comes back is what was sold, whatever the package or the box holds by now.
    const held = before ?? sold.find(({ id, unitId }) => id === orderItemId && unitId === line.unitId)
    // If a box was sold at a rate of 12 and the goods now say 10, a return naming that order line
    // still uses 12. `transferred` is carried over too, so an edit doesn't reset what was already
    // taken into orders.
    return {
      ...line,
      goodsId: place?.goods.id ?? 0,
      id: before?.id ?? books.nextId(),
      goodsName:
        item.text('goodsName') || (isKnown && 'name' in isKnown ? isKnown.name : (place?.goods.name ?? '')),
      goodsSpec: item.text('goodsSpec') || (place?.sku.skuKey ?? ''),
      image: item.text('image'),
      unitName: item.text('unitName') || (books.units.get(line.unitId)?.name ?? ''),
      rate: held?.rate ?? (place ? rateOf(place.goods, line.unitId) : 1),
      parts: held?.parts ?? (line.rowType === 1 ? packageParts(books, line.packageId) : []),
      warehouseId: item.whole('warehouseId'),
      quantity: item.quantity('quantity'),
      price: item.money('price'),
      discount: item.number('discount', 100),
      remark: item.text('remark'),
      snList: item.texts('snList'),
      batches: readBatches(item),
      transferred: before?.transferred ?? 0,
      orderItemId,
    }
  })
}

/** When each serial was first listed: a later save of the document does not change that. */
export function listSerials(books: Books, sns: string[], old: SerialListing, time: number): SerialListing {
  // Serials no longer on the document drop out, and a repeated one gets a single entry.
  return Object.fromEntries(sns.map((sn) => [sn, old[sn] ?? { order: books.nextId(), time }]))
}

/** A serial that another document left in stock can't come in again. Those the document had before are its own. */
export function checkArriving(
  books: Books,
  lines: { skuId: number; snList: string[] }[],
  old: SerialListing = {},
) {
  for (const { skuId, snList } of lines) {
    for (const sn of snList) {
      // Serial and SKU must both match, so the same text under another SKU is no conflict.
      const serial = serialsOf(books).find((entry) => entry.sn === sn && entry.skuId === skuId)
      refuseIf(serial?.status === 0 && !old[sn], `序列号${sn}已在库`)
    }
  }
}

/**
 * Needs only the lines, so `saveTrade` can call it before the record's `serials` are filled.
 */
export const allSerials = (record: Pick<TradeRecord, 'lines'>) => record.lines.flatMap((line) => line.snList)
