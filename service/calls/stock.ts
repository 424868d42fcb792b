/*
 * Answers queries about stock levels, low or surplus stock, batches, shelf life and serial
 * numbers, and assigns nothing to the books. The handlers are looked up by method and path in
 * stockCalls; they get the books and the request's input from the Call and build their rows
 * afresh. Stock rows start from skuStocks, while the batch and expiry answers start from
 * allBatches, are filtered one warehouse at a time, and are then merged by gather under a key that
 * suits the question. Long lists end in paged, so filters, sums and sorting must come before it.
 */
import { mainPrice, type SkuPlace } from '../books/catalogue'
import type { Call, Calls } from '../frame/call'
import type { Input } from '../frame/input'
import { holds, isOrAny, paged, same } from '../frame/lists'
import { cents, sum, sumCents, sumTidy, tidy } from '../frame/numbers'
import { serialsOf, type Serial } from '../ledgers/serials'
import { expiryOf, skuStocks, stockIn, stockOf, type SkuStock } from '../ledgers/stock'

/**
 * Looks through the codes and barcodes of all the SKU's prices, so a barcode finds its goods even
 * when it is not the one on the main price.
 */
const isAsked = ({ goods, sku }: SkuPlace, keyword: string) =>
  holds(keyword, goods.name, ...sku.prices.flatMap(({ code, barcode }) => [code, barcode]))

/** The stock rows that the filters of the stock query let through. */
function findStocks({ books, input }: Call): SkuStock[] {
  // No warehouseIds means no limit by warehouse. That choice goes into skuStocks, while the
  // filters below judge the finished rows: hideZero and negOnly look at the row's qty.
  const warehouses = input.ids('warehouseIds')
  const skuIds = new Set(input.ids('skuIdsCsv'))
  return skuStocks(books, (id) => !warehouses.length || warehouses.includes(id)).filter(
    ({ place, qty }) =>
      (!skuIds.size || skuIds.has(place.sku.id)) &&
      isAsked(place, input.text('keyword')) &&
      !(input.on('hideZero') && qty === 0) &&
      !(input.on('hideOff') && place.goods.status !== 1) &&
      !(input.on('negOnly') && qty >= 0),
  )
}

/**
 * The row's id is that of the goods, so two SKUs of the same goods share it; skuId tells the rows
 * apart.
 */
const listStocks = (call: Call) =>
  paged(findStocks(call), call.input, ({ place: { goods, sku }, qty, value }) => ({
    id: goods.id,
    skuId: sku.id,
    image: goods.image,
    name: goods.name,
    goodsStatus: goods.status,
    skuStatus: goods.status,
    skuKey: sku.skuKey,
    spec: sku.skuKey,
    barcode: mainPrice(sku)?.barcode ?? '',
    unitName: call.books.units.get(goods.unitId)?.name ?? '',
    stock: qty,
    stockTotalValue: value,
  }))

/**
 * A SKU without a place gives an empty list. The value is reported as it is kept, not as rounded
 * cost times quantity: 3 pieces worth 10 in total show a cost of 3.33 and still a value of 10, not
 * 9.99.
 */
function distribution({ books, input }: Call) {
  const places = [...stockOf(books).places.values()].filter(({ skuId }) => skuId === input.whole('skuId'))
  return {
    list: places.map(({ warehouseId, qty, unitCost, value }) => ({
      warehouseId,
      warehouseName: books.warehouses.get(warehouseId)?.name ?? '',
      stock: qty,
      cost: cents(unitCost),
      stockValue: value,
    })),
    totalQty: sumTidy(places, ({ qty }) => qty),
    totalValue: sumCents(places, ({ value }) => value),
  }
}

/**
 * Pairs SKUs with warehouses of status 1 rather than with existing places, so a warehouse that
 * never held the SKU can still be reported as short.
 */
function warnings({ books, input }: Call) {
  const categories = input.ids('categoryIds')
  const wanted = input.ids('warehouseIds')
  const warehouses = books.warehouses
    .all()
    .filter(({ id, status }) => status === 1 && (!wanted.length || wanted.includes(id)))
  const rows = skuStocks(books).flatMap(({ place: { goods, sku } }) => {
    if (goods.status !== 1 || !goods.enableStockWarning) return []
    if (categories.length && !categories.includes(goods.categoryId)) return []
    return warehouses.flatMap((warehouse) => {
      // Limits are set per warehouse. Without a row for this one both become 0, and a limit of 0
      // is switched off, so no warning arises.
      const levels = sku.stockRows.find(({ warehouseId }) => warehouseId === warehouse.id)
      const currentStock = stockIn(books, sku.id, warehouse.id)
      const { safetyStock = 0, maxStock = 0 } = levels ?? {}
      // Shortage is tested before surplus, and a stock equal to a limit is fine. With limits 10
      // and 50, a stock of 9 gives 1, 10 to 50 give 0, and 51 gives 2.
      const status =
        safetyStock > 0 && currentStock < safetyStock ? 1 : maxStock > 0 && currentStock > maxStock ? 2 : 0
      if (!status || !isOrAny(input.whole('status'), status)) return []
      // Fills up to the maximum, or to the safety stock if there is no maximum: with 4 in stock
      // and limits 10 and 50 it suggests 46, without the 50 it suggests 6.
      const suggestQty = status === 1 ? tidy((maxStock || safetyStock) - currentStock) : 0
      return {
        name: goods.name,
        spec: sku.skuKey,
        warehouseName: warehouse.name,
        currentStock,
        safetyStock,
        suggestQty,
        suggestAmount: cents(suggestQty * (mainPrice(sku)?.purchasePrice ?? 0)),
        status,
      }
    })
  })
  // The totals run over all matching rows, not just the page that is returned.
  return {
    ...paged(rows, input, same),
    totalQty: sumTidy(rows, (row) => row.suggestQty),
    totalAmount: sumCents(rows, (row) => row.suggestAmount),
  }
}

/**
 * One batch in one warehouse. An expiryDate of 0 stands for none, and remainingDays is then 0 too,
 * so expiryDate has to be looked at first.
 */
interface BatchRow {
  place: SkuPlace
  warehouseId: number
  batchNo: string
  productionDate: number
  qty: number
  expiryDate: number
  remainingDays: number
}

/** Every batch of every live SKU, by warehouse, empty ones included. */
function allBatches({ books, world, now }: Call): BatchRow[] {
  // Places whose SKU is not among these are skipped; the map also supplies the goods that expiryOf
  // needs.
  const live = new Map(skuStocks(books).map(({ place }) => [place.sku.id, place]))
  return [...stockOf(books).places.values()].flatMap(({ skuId, warehouseId, batches }) => {
    const place = live.get(skuId)
    if (!place) return []
    return [...batches.values()].map((batch) => {
      const expiryDate = expiryOf(books, place.goods, batch.productionDate)
      // A difference of day numbers: 0 on the day of expiry itself, negative once it has passed.
      const remainingDays = expiryDate ? world.days.index(expiryDate) - world.days.index(now) : 0
      return { place, warehouseId, ...batch, expiryDate, remainingDays }
    })
  })
}

/** Rows of one key as one, with the sum of their quantities; those of 0 go. */
function gather(rows: BatchRow[], key: (row: BatchRow) => string) {
  // Despite its name, first need not be the row met first: it is the one whose dates and goods
  // speak for the group.
  const groups = new Map<string, { first: BatchRow; qty: number; warehouses: Set<number> }>()
  for (const row of rows) {
    const group = groups.get(key(row)) ?? { first: row, qty: 0, warehouses: new Set() }
    // Tidied at each step because the last line compares with exactly 0, and 0.1 + 0.2 - 0.3 in
    // binary fractions is not quite 0.
    group.qty = tidy(group.qty + row.qty)
    // A warehouse counts only for a positive quantity: 5 in one and -2 in another make a quantity
    // of 3 in one warehouse.
    if (row.qty > 0) group.warehouses.add(row.warehouseId)
    // The earliest known expiry wins. Rows with 0 never displace another: 0, then 20, then 10 ends
    // with 10.
    if (row.expiryDate && (!group.first.expiryDate || row.expiryDate < group.first.expiryDate))
      group.first = row
    groups.set(key(row), group)
  }
  // Negative sums stay in the result.
  return [...groups.values()].filter(({ qty }) => qty !== 0)
}

const batchHead = ({ place: { goods, sku }, productionDate, expiryDate, remainingDays }: BatchRow) => ({
  goodsId: goods.id,
  skuId: sku.id,
  name: goods.name,
  productionDate,
  expiryDate,
  remainingDays,
})

function listBatches(call: Call) {
  const { input } = call
  const rows = allBatches(call).filter(
    ({ place, batchNo }) =>
      place.goods.enableBatch === 1 &&
      !(input.on('hideDisabled') && place.goods.status !== 1) &&
      (isAsked(place, input.text('keyword')) || holds(input.text('keyword'), batchNo)),
  )
  // The key leaves the production date out, so batches of one number but different dates become
  // one row, with the dates of the one that expires first.
  return paged(
    gather(rows, ({ place, batchNo }) => `${place.sku.id}:${batchNo}`),
    input,
    ({ first, qty, warehouses }) => ({
      ...batchHead(first),
      batchNo: first.batchNo,
      spec: first.place.sku.skuKey,
      qty,
      warehouseCount: warehouses.size,
    }),
  )
}

function optionalBatches(call: Call) {
  const { input } = call
  const warehouseId = input.whole('warehouseId')
  const rows = allBatches(call).filter(({ place }) => place.sku.id === input.whole('skuId'))
  const groups = new Map<string, BatchRow>()
  for (const row of rows) {
    const key = `${row.productionDate}:${row.batchNo}`
    // Batches in other warehouses add 0 instead of being dropped, so they are still offered: with
    // 4 of A here and 3 of B elsewhere, the list has A with 4 and B with 0.
    const here = row.warehouseId === warehouseId ? row.qty : 0
    groups.set(key, { ...row, qty: tidy((groups.get(key)?.qty ?? 0) + here) })
  }
  // Batches in stock here come first, then the earlier expiry.
  const list = [...groups.values()].toSorted(
    (a, b) => Number(b.qty > 0) - Number(a.qty > 0) || a.expiryDate - b.expiryDate,
  )
  return {
    list: list.map(({ batchNo, productionDate, expiryDate, remainingDays, qty }) => ({
      batchNo,
      productionDate,
      expiryDate,
      remainingDays,
      qty,
    })),
  }
}

/**
 * The caller's test picks the batches of the SKU; gather then adds up what lies in one warehouse.
 */
function whereBatchesLie(call: Call, isWanted: (row: BatchRow, input: Input) => boolean) {
  const rows = allBatches(call).filter(
    (row) => row.place.sku.id === call.input.whole('skuId') && isWanted(row, call.input),
  )
  return {
    list: gather(rows, ({ warehouseId }) => String(warehouseId)).map(({ first, qty }) => ({
      warehouseName: call.books.warehouses.get(first.warehouseId)?.name ?? '',
      qty,
    })),
  }
}

/**
 * Days of warning for goods whose own expiryWarnDays is 0 or not set.
 */
const EXPIRY_SOON = 7

function listExpiry(call: Call) {
  const { books, input } = call
  const warehouses = input.ids('warehouseIds')
  const rows = allBatches(call).filter(
    ({ place, warehouseId }) =>
      place.goods.enableShelfLife === 1 &&
      !(input.on('hideDisabled') && place.goods.status !== 1) &&
      isAsked(place, input.text('keyword')) &&
      (!warehouses.length || warehouses.includes(warehouseId)),
  )
  const statusOf = ({ expiryDate, remainingDays, place }: BatchRow) => {
    // Without this check the 0 in remainingDays would read as expiring today. With 7 days of
    // warning, -1 gives 2, 0 to 6 give 1, and 7 gives 3.
    if (!expiryDate) return 3
    if (remainingDays < 0) return 2
    return remainingDays < (place.goods.expiryWarnDays || EXPIRY_SOON) ? 1 : 3
  }
  const keys = {
    // Rows without an expiry go last in ascending order instead of leading it as 0.
    expiry: ({ first }: { first: BatchRow }) => first.expiryDate || Infinity,
    production: ({ first }: { first: BatchRow }) => first.productionDate,
    qty: ({ qty }: { qty: number }) => qty,
  }
  const key = keys[input.text('sortField') as keyof typeof keys] ?? keys.expiry
  // The sort below compares instead of subtracting, since Infinity - Infinity is NaN.
  const sign = input.text('sortOrder') === 'desc' ? -1 : 1
  const groups = gather(rows, ({ place, productionDate }) => `${place.sku.id}:${productionDate}`)
    .filter(({ first }) => isOrAny(input.whole('expiryStatus'), statusOf(first)))
    .toSorted((a, b) => (key(a) === key(b) ? 0 : sign * (key(a) < key(b) ? -1 : 1)))
  return paged(groups, input, ({ first, qty }) => ({
    ...batchHead(first),
    image: first.place.goods.image,
    goodsStatus: first.place.goods.status,
    unitName: books.units.get(first.place.goods.unitId)?.name ?? '',
    qty,
    expiryWarnDays: first.place.goods.expiryWarnDays,
  }))
}

function listSerials({ books, input }: Call) {
  const sn = input.text('sn')
  const warehouses = input.ids('warehouseIds')
  const isFound = (serial: Serial) =>
    input.text('keyword')
      ? holds(sn || input.text('keyword'), serial.sn) || isAsked(serial.place, input.text('keyword'))
      : holds(sn, serial.sn)
  // The status asked for is one above the stored one, which leaves 0 free for no filter: 1 finds
  // serials of status 0. An exact match of sn leads the list, then higher ids.
  const rows = serialsOf(books)
    .filter(
      (serial) =>
        isFound(serial) &&
        (!input.whole('status') || serial.status === input.whole('status') - 1) &&
        (!warehouses.length || warehouses.includes(serial.warehouseId)) &&
        isOrAny(input.whole('goodsId'), serial.place.goods.id) &&
        isOrAny(input.whole('skuId'), serial.skuId),
    )
    .toSorted((a, b) => Number(b.sn === sn) - Number(a.sn === sn) || b.id - a.id)
  return paged(
    rows,
    input,
    ({ id, sn: text, skuId, status, warehouseId, place: { goods, sku }, records }) => ({
      id,
      sn: text,
      goodsId: goods.id,
      skuId,
      name: goods.name,
      spec: sku.skuKey,
      skuKey: sku.skuKey,
      image: goods.image,
      warehouseName: books.warehouses.get(warehouseId)?.name ?? '',
      status,
      createTime: records[0]?.time ?? 0,
    }),
  )
}

/**
 * Numbers unknown to the ledger turn up in neither list. One number may belong to several serials;
 * if one of them has status 0, it is reported in exist alone.
 */
function checkSerials({ books, input }: Call) {
  const sns = input.texts('sns')
  const withStatus = (status: number) =>
    sns.filter((sn) => serialsOf(books).some((serial) => serial.sn === sn && serial.status === status))
  const exist = withStatus(0)
  return { exist, used: withStatus(1).filter((sn) => !exist.includes(sn)) }
}

function serialFlow({ books, input }: Call) {
  const records = serialsOf(books).find(({ id }) => id === input.whole('snId'))?.records ?? []
  const rows = records.map((record, index) => {
    // A record holds just the state after it, so the state before is taken from its predecessor,
    // and 0 for the first. Three records ending in 0, 1, 0 without a transfer get the change types
    // 1, 2, 3.
    const before = records[index - 1]?.after ?? 0
    const cameIn = index === 0 ? 1 : 3
    return {
      orderType: record.orderType,
      changeType: record.isTransfer ? 5 : record.after === 1 ? 2 : cameIn,
      beforeStatus: before,
      afterStatus: record.after,
      remark: record.number,
      operatorName: books.personName(record.createdBy),
      createdBy: record.createdBy,
      createTime: record.time,
    }
  })
  // Reversed only now, because the loop above relies on the stored order.
  return paged(rows.toReversed(), input, same)
}

const QUERY = '/tenant/inventory/query'

export const stockCalls: Calls = {
  [`GET ${QUERY}/stock/list`]: listStocks,
  // Uses the same filters as the list but no paging, so the sums cover the rows of all pages.
  [`GET ${QUERY}/stock/stats`]: (call) => {
    const rows = findStocks(call)
    return {
      totalStock: tidy(sum(rows, ({ qty }) => qty)),
      totalStockValue: sumCents(rows, ({ value }) => value),
    }
  },
  [`GET ${QUERY}/stock/distribution`]: distribution,
  [`GET ${QUERY}/warning/list`]: warnings,
  [`GET ${QUERY}/batch/list`]: listBatches,
  [`GET ${QUERY}/batch/optional`]: optionalBatches,
  [`GET ${QUERY}/batch/warehouseDetail`]: (call) =>
    whereBatchesLie(call, ({ batchNo }, input) => batchNo === input.text('batchNo')),
  [`GET ${QUERY}/expiry/list`]: listExpiry,
  [`GET ${QUERY}/expiry/warehouseDetail`]: (call) =>
    whereBatchesLie(call, ({ productionDate }, input) => productionDate === input.whole('productionDate')),
  [`GET ${QUERY}/sn/list`]: listSerials,
  [`POST ${QUERY}/sn/check`]: checkSerials,
  [`GET ${QUERY}/sn/flow/list`]: serialFlow,
}
