/*
 * Answers the tenant calls for goods, SKUs, packages, categories, units, specs and attributes
 * through the table goodsCalls, which maps a method and path to a handler. A listing filters
 * records with predicates built from the input, sorts or reverses them where needed, and gives
 * paged a row builder that turns a record into its answer shape. Stock figures come from the
 * ledger functions, while warning levels and cost are read from the rows stored on each SKU.
 * Handlers that change a stored record in place call books.touch() after their writes; saving
 * goods and packages is left to saveGoods and savePackage.
 */
import type { Books } from '../books/books'
import {
  categoryTree,
  liveSkus,
  mainPrice,
  priceLevels,
  skuImage,
  usualLevels,
  type CategoryRecord,
  type GoodsRecord,
  skuPlaces,
  specNames,
  type PackageRecord,
  type SkuPlace,
  type SkuRecord,
} from '../books/catalogue'
import type { Call, Calls } from '../frame/call'
import type { Input } from '../frame/input'
import { every, holds, isOrAny, paged, same } from '../frame/lists'
import { sumTidy, tidy } from '../frame/numbers'
import { known, refuseIf } from '../frame/refusal'
import { serialsOf } from '../ledgers/serials'
import { expiryOf, packageStock, placeKey, skuStocks, stockIn, stockOf } from '../ledgers/stock'
import { barcodeFacts } from '../seed/barcodes'
import { initials } from '../seed/pinyin'
import { saveGoods, savePackage } from '../trade/goods'

/** Code 0 lets all through, 2 the enabled, 1 the disabled. */
const hasFilterStatus = (code: number) => (row: { status: number }) =>
  code <= 0 || (code === 2 ? row.status === 1 : row.status === 0)

/** Category 0 asks for what has none. An empty list lets everything through. */
const inCategories = (input: Input) => {
  // Read once when the predicate is built, so filtering many rows does not parse the input again.
  const ids = input.ids('categoryIds')
  return (row: { categoryId: number }) => !ids.length || ids.includes(row.categoryId)
}

/**
 * Codes and barcodes of all the SKU's units are included, so a search by the barcode of a carton
 * finds the SKU as well as one by its main unit.
 */
const textsOf = (goods: GoodsRecord, sku: SkuRecord) => [
  goods.name,
  initials(goods.name),
  sku.skuKey,
  ...sku.prices.flatMap(({ code, barcode }) => [code, barcode]),
]

/** The filters that goods and their SKUs share. */
const isWanted = (input: Input) =>
  every<GoodsRecord>(
    inCategories(input),
    ({ brand }) => !input.text('brand') || brand === input.text('brand'),
    ({ attrs }) => holds(input.text('origin'), ...attrs.map(({ attrValue }) => attrValue)),
    ({ supplierId }) => isOrAny(input.whole('supplierId'), supplierId),
  )

/**
 * Follows the unit links of the goods, not the prices of the SKU: a linked unit that the SKU has
 * no price for still appears, with empty codes, price 0 and no tier prices. The SKU may be
 * undefined, which gives that result for all units.
 */
function unitsOf(books: Books, goods: GoodsRecord, sku: SkuRecord | undefined) {
  return goods.unitLinks.map(({ unitId, rate }) => {
    const price = sku?.prices.find((entry) => entry.unitId === unitId)
    return {
      unitId,
      unitName: books.units.get(unitId)?.name ?? '',
      rate,
      isMain: unitId === goods.unitId ? 1 : 0,
      code: price?.code ?? '',
      barcode: price?.barcode ?? '',
      purchasePrice: price?.purchasePrice ?? 0,
      tierPrices: price?.tierPrices ?? {},
    }
  })
}

/**
 * Expects at least one live SKU, since Math.min over no values is Infinity and Math.max is
 * -Infinity. listGoods ensures this, as its name filter uses some(), which is false for an empty
 * list. With retail prices 5, 3 and 8 the row shows retailPrice 5, the first SKU's, with minimum 3
 * and maximum 8.
 */
function goodsRow(books: Books, goods: GoodsRecord, warehouseId: number) {
  const { wholesale, retail } = usualLevels(books)
  const skus = liveSkus(goods)
  const prices = (level: string) => skus.map((sku) => mainPrice(sku)?.tierPrices[level] ?? 0)
  const wholesales = prices(wholesale)
  const retails = prices(retail)
  // The Set drops codes shared by several SKUs, and the filter drops missing and empty ones, so
  // the joined text has no stray commas.
  const codes = [...new Set(skus.map((sku) => mainPrice(sku)?.code).filter(Boolean))]
  return {
    id: goods.id,
    name: goods.name,
    image: goods.image,
    status: goods.status,
    enableMultiSpec: goods.enableMultiSpec,
    unitName: books.units.get(goods.unitId)?.name ?? '',
    spec: goods.spec,
    specNames: specNames(books, goods),
    mainCodes: codes.join(','),
    retailPrice: retails[0] ?? 0,
    wholesalePrice: wholesales[0] ?? 0,
    retailPriceMin: Math.min(...retails),
    retailPriceMax: Math.max(...retails),
    wholesalePriceMin: Math.min(...wholesales),
    wholesalePriceMax: Math.max(...wholesales),
    stock: goodsStock(books, goods, 0),
    warehouseStock: warehouseId ? goodsStock(books, goods, warehouseId) : 0,
  }
}

/**
 * Adds up all SKU stocks by goods in one pass, so that a lookup without a warehouse does not have
 * to sum the SKUs of each goods again. tidy is applied at every addition, not just to the final
 * total.
 */
const indexStocks = (books: Books) => {
  const totals = new Map<number, number>()
  for (const { place, qty } of skuStocks(books)) {
    totals.set(place.goods.id, tidy((totals.get(place.goods.id) ?? 0) + qty))
  }
  return totals
}

/**
 * Warehouse 0 means the total from the index, where goods without an entry count as 0. Any other
 * id sums the live SKUs in that one warehouse.
 */
const goodsStock = (books: Books, goods: GoodsRecord, warehouseId: number) =>
  warehouseId
    ? sumTidy(liveSkus(goods), (sku) => stockIn(books, sku.id, warehouseId))
    : (books.derive(indexStocks).get(goods.id) ?? 0)

function listGoods({ books, input }: Call) {
  const warehouseId = input.whole('warehouseId')
  // Shared by the hideNoStock filter and the stock sort, so both judge by the warehouse asked for,
  // or by the total when none is given.
  const stock = (goods: GoodsRecord) => goodsStock(books, goods, warehouseId)
  const rows = books.goods.all().filter(
    every<GoodsRecord>(
      isWanted(input),
      hasFilterStatus(input.whole('status')),
      ({ status }) => !input.on('hideDisabled') || status === 1,
      (goods) => liveSkus(goods).some((sku) => holds(input.text('name'), ...textsOf(goods, sku))),
      (goods) => !input.on('hideNoStock') || stock(goods) > 0,
    ),
  )
  const compare: Record<string, (a: GoodsRecord, b: GoodsRecord) => number> = {
    name: (a, b) => a.name.localeCompare(b.name, 'zh'),
    stock: (a, b) => stock(a) - stock(b),
    code: (a, b) => code(a).localeCompare(code(b)),
  }
  // Declared after the comparators that use it, which works because they first run in toSorted
  // below, when this constant is set.
  const code = (goods: GoodsRecord) => (goods.skus[0] && mainPrice(goods.skus[0])?.code) ?? ''
  // Without a known sort field the order is by creation time, with the id settling ties so that
  // pages stay stable.
  const inOrder = compare[input.text('sortField')] ?? ((a, b) => a.createTime - b.createTime || a.id - b.id)
  // Anything but 'asc' sorts descending. For creation times 10 and 20 the comparator gives -10,
  // the sign turns it into 10, and the newer goods comes first.
  const sign = input.text('sortOrder', 'desc') === 'asc' ? 1 : -1
  return paged(
    rows.toSorted((a, b) => sign * inOrder(a, b)),
    input,
    (goods) => goodsRow(books, goods, warehouseId),
  )
}

/**
 * Answers null when no live goods has the id. Each SKU lists the enabled warehouses plus disabled
 * ones whose stock is not 0, negative stock included, so that leftovers remain visible. Units go
 * out without prices here, because each SKU carries its own price list.
 */
function viewGoods({ books, input }: Call) {
  const goods = books.goods.live(input.whole('id'))
  if (!goods) return null
  // Takes the two internal fields out of the answer. The rest is spread first, so the skus built
  // below replace the stored ones.
  const { deleted: _, createTime: __, ...record } = goods
  // Source of batchData below: a SKU and warehouse with no ledger place give no batches, and
  // batches with quantity 0 are left out.
  const ledger = stockOf(books)
  return {
    ...record,
    units: unitsOf(books, goods, goods.skus[0]).map(({ purchasePrice: _, tierPrices: __, ...unit }) => unit),
    skus: liveSkus(goods).map((sku) => ({
      id: sku.id,
      skuKey: sku.skuKey,
      specValueIds: sku.specValueIds,
      status: 1,
      prices: sku.prices,
      stockRows: books.warehouses
        .all()
        .filter((warehouse) => warehouse.status === 1 || stockIn(books, sku.id, warehouse.id) !== 0)
        .map(({ id: warehouseId }) => {
          // Supplies cost and warning levels alone; the stock beside them comes from stockIn. A
          // warehouse without a row shows zeros.
          const row = sku.stockRows.find((entry) => entry.warehouseId === warehouseId)
          return {
            warehouseId,
            stock: stockIn(books, sku.id, warehouseId),
            cost: row?.cost ?? 0,
            minStock: row?.minStock ?? 0,
            safetyStock: row?.safetyStock ?? 0,
            maxStock: row?.maxStock ?? 0,
          }
        }),
    })),
    batchData: liveSkus(goods).flatMap((sku) =>
      books.warehouses.all().flatMap(({ id: warehouseId }) =>
        [...(ledger.places.get(placeKey(sku.id, warehouseId))?.batches.values() ?? [])]
          .filter(({ qty }) => qty !== 0)
          .map((batch) => ({
            skuId: sku.id,
            warehouseId,
            ...batch,
            expiryDate: expiryOf(books, goods, batch.productionDate),
          })),
      ),
    ),
  }
}

/** A SKU as pickers read it. */
export function skuRow(books: Books, place: SkuPlace) {
  const { goods, sku } = place
  // May be undefined, hence the fallbacks below: empty codes, retail price 0 and the price text
  // "0.00". That text is the purchase price, so 3.5 reads "3.50".
  const main = mainPrice(sku)
  // The row is expressed in the main unit, which is why both rates below are 1. Other units and
  // their rates are found under units.
  const unit = { id: goods.unitId, name: books.units.get(goods.unitId)?.name ?? '' }
  const { enableSerial, enableBatch, enableShelfLife } = goods
  return {
    skuId: sku.id,
    goodsId: goods.id,
    name: goods.name,
    status: goods.status,
    skuKey: sku.skuKey,
    spec: sku.skuKey,
    specText: sku.skuKey,
    image: goods.image,
    skuImage: skuImage(place),
    code: main?.code ?? '',
    goodsCode: main?.code ?? '',
    barcode: main?.barcode ?? '',
    specValueIds: sku.specValueIds,
    enableSerial,
    enableBatch,
    enableShelfLife,
    isSerial: enableSerial,
    isBatch: enableBatch,
    isShelf: enableShelfLife,
    unitId: unit.id,
    unitName: unit.name,
    rate: 1,
    mainUnitId: unit.id,
    mainUnitName: unit.name,
    mainRate: 1,
    retailPrice: main?.tierPrices[usualLevels(books).retail] ?? 0,
    priceText: (main?.purchasePrice ?? 0).toFixed(2),
    units: unitsOf(books, goods, sku),
  }
}

/** SKUs by goods, the newest goods first. */
const allSkus = (books: Books): SkuPlace[] =>
  books.goods
    .all()
    .toReversed()
    .flatMap((goods) => liveSkus(goods).map((sku) => ({ goods, sku })))

/**
 * Combines the input filters with isOffered, through which a caller narrows the list further; the
 * default lets every SKU through.
 */
function listSkus({ books, input }: Call, isOffered: (place: SkuPlace) => boolean = () => true) {
  const barcode = input.text('barcode')
  const storeId = input.whole('storeId')
  // The store does not filter SKUs by itself. It limits which warehouses the hideSoldout sum
  // covers: stock of 4 held in another store's warehouse leaves the SKU sold out for this store.
  const warehouses = books.warehouses.all().filter(({ storeIds }) => !storeId || storeIds.includes(storeId))
  const rows = allSkus(books).filter(
    every<SkuPlace>(
      ({ goods }) => isWanted(input)(goods),
      ({ goods }) => input.on('includeDisabled') || goods.status === 1,
      ({ goods }) => isOrAny(input.whole('goodsId'), goods.id),
      ({ goods, sku }) => holds(input.text('name'), ...textsOf(goods, sku)),
      ({ sku }) => !barcode || sku.prices.some((price) => price.barcode === barcode),
      ({ goods }) =>
        !input.on('excludeManaged') || !(goods.enableSerial || goods.enableBatch || goods.enableShelfLife),
      ({ sku }) =>
        !input.on('hideSoldout') || sumTidy(warehouses, ({ id }) => stockIn(books, sku.id, id)) > 0,
      isOffered,
    ),
  )
  return {
    ...paged(rows, input, (place) => skuRow(books, place)),
    priceLevels: priceLevels(books).map(({ deleted: _, ...level }) => level),
  }
}

/** With a customer only what that customer has bought. */
function pickSkus(call: Call) {
  const { books, input } = call
  const customerId = input.whole('customerId')
  if (!customerId) return listSkus(call)
  // Gathers SKU ids from the customer's sale orders that are not void. A customer with no such
  // orders gets an empty set and so an empty list, not the full one.
  const bought = new Set(
    books.trades
      .all()
      .filter(
        ({ kind, isVoid, party }) =>
          kind === 'saleOrder' && !isVoid && party.kind === 'customer' && party.id === customerId,
      )
      .flatMap(({ lines }) => lines.map((line) => line.skuId)),
  )
  return listSkus(call, ({ sku }) => bought.has(sku.id))
}

function findByBarcode({ books, input }: Call) {
  // Trimmed before the exact comparison. An empty code matches nothing, because the filter below
  // tests it first.
  const code = input.text('barcode').trim()
  // allSkus gives the newest goods first and toSorted is stable, so enabled goods win and the
  // newest wins among equals. If disabled goods 5 and older enabled goods 3 share a barcode, goods
  // 3 is found.
  const found = allSkus(books)
    .filter(({ sku }) => code && sku.prices.some(({ barcode }) => barcode === code))
    .toSorted((a, b) => b.goods.status - a.goods.status)
  // goodsId 0 tells the caller that nothing matched. A match on another unit's barcode still
  // returns the row of the main unit.
  return found[0] ? skuRow(books, found[0]) : { goodsId: 0 }
}

/**
 * Serves both the single and the batch path: the presence of ids decides which input is read and
 * whether a count is returned.
 */
function setStatus({ books, input }: Call) {
  const ids = input.has('ids') ? input.ids('ids') : [input.whole('id')]
  // All ids are looked up before any status is written, so a lookup that is refused leaves no
  // half-applied batch. Keep the two loops apart.
  const goods = ids.map((id) => known(books.goods.live(id), '商品不存在'))
  for (const entry of goods) entry.status = input.flag('status')
  books.touch()
  return input.has('ids') ? { success: goods.length } : undefined
}

function deleteGoods({ books, input }: Call) {
  // Sets a flag and leaves the record in the books, along with its SKUs and prices.
  known(books.goods.live(input.whole('id')), '商品不存在').deleted = true
  books.touch()
}

/**
 * Shared by reading and saving, so both handle the same three fields. The const assertion keeps
 * the names as literal types, which lets them index a stock row.
 */
const LEVELS = ['minStock', 'safetyStock', 'maxStock'] as const

/** The warning levels that are the same everywhere asked for. */
function commonLevels(rows: { minStock: number; safetyStock: number; maxStock: number }[]) {
  // A level is left out when the rows differ or the value is not above 0. Rows with minStock 5 and
  // 5, safetyStock 8 and 9, and maxStock 0 and 0 give just minStock 5.
  return Object.fromEntries(
    LEVELS.flatMap((key) => {
      // The default 0 covers an empty list of rows, which would otherwise pass every() with an
      // undefined value.
      const [first = 0] = rows.map((row) => row[key])
      return first > 0 && rows.every((row) => row[key] === first) ? [[key, first]] : []
    }),
  )
}

function readWarnings({ books, input }: Call) {
  const skus = input.ids('ids').flatMap((id) => liveSkus(known(books.goods.live(id))))
  const none = { minStock: 0, safetyStock: 0, maxStock: 0 }
  const warehouses = books.warehouses.all().filter(({ status }) => status === 1)
  // A SKU without a row here counts as all zeros instead of being skipped. One SKU with minStock 5
  // and another without a row therefore have no common minStock.
  const at = (warehouseId: number) =>
    skus.map((sku) => sku.stockRows.find((row) => row.warehouseId === warehouseId) ?? none)
  // The top level compares all enabled warehouses together, the list each one alone. With minStock
  // 5 in one warehouse and 7 in the other, the top level omits it while the list shows 5 and 7.
  return {
    ...commonLevels(warehouses.flatMap(({ id }) => at(id))),
    list: warehouses.map(({ id }) => ({ warehouseId: id, ...commonLevels(at(id)) })),
  }
}

function saveWarnings({ books, input }: Call) {
  const goods = input.ids('ids').map((id) => known(books.goods.live(id)))
  // With allSame the levels are read from the top of the input and applied to every listed
  // warehouse, disabled ones included. Otherwise each warehouse record in the input brings its own
  // levels.
  const everywhere = books.warehouses.all().map(({ id }) => ({ warehouseId: id, levels: input }))
  const rows = input.on('allSame')
    ? everywhere
    : input.records('warehouses').map((row) => ({ warehouseId: row.whole('warehouseId'), levels: row }))
  for (const entry of goods) {
    // Saving levels also switches the warning on for the goods, even if all the levels sent are 0.
    entry.enableStockWarning = 1
    for (const sku of liveSkus(entry)) {
      for (const { warehouseId, levels } of rows) {
        let row = sku.stockRows.find((stock) => stock.warehouseId === warehouseId)
        // A SKU may have no row for a warehouse yet, so one is made with zero stock and cost to
        // hold the levels.
        if (!row) {
          row = {
            warehouseId,
            stock: 0,
            cost: 0,
            minStock: 0,
            safetyStock: 0,
            maxStock: 0,
            batches: [],
            sns: [],
          }
          // The array holds this same object, so the levels written next reach the stored row.
          sku.stockRows.push(row)
        }
        // Overwrites all three levels, so the earlier values do not survive a save.
        for (const key of LEVELS) row[key] = levels.number(key)
      }
    }
  }
  books.touch()
  return { success: goods.length }
}

/**
 * The goods id must match exactly, while SKU and warehouse are optional filters through isOrAny.
 * Rows are ordered by ascending status.
 */
function listSerials({ books, input }: Call) {
  const rows = serialsOf(books)
    .filter(
      ({ place, warehouseId, skuId }) =>
        place.goods.id === input.whole('goodsId') &&
        isOrAny(input.whole('skuId'), skuId) &&
        isOrAny(input.whole('warehouseId'), warehouseId),
    )
    .toSorted((a, b) => a.status - b.status)
  return paged(rows, input, ({ sn, status, place, warehouseId }) => ({
    sn,
    status,
    skuKey: place.sku.skuKey,
    warehouseId,
  }))
}

function packageRow(books: Books, pack: PackageRecord) {
  const { wholesale, retail } = usualLevels(books)
  // Scans all trades for each package row. Order lines quantities of 2 and 3 for this package give
  // soldCount 5, and a line of 4 on a void order adds nothing.
  const sold = books.trades
    .all()
    .filter(({ kind, isVoid }) => kind === 'saleOrder' && !isVoid)
    .flatMap(({ lines }) => lines.filter((line) => line.rowType === 1 && line.packageId === pack.id))
  const { id, name, barcode, image, status, unitId, tierPrices } = pack
  return {
    id,
    name,
    barcode,
    image,
    status,
    unitId,
    tierPrices,
    unitName: books.units.get(unitId)?.name ?? '',
    retailPrice: tierPrices[retail] ?? 0,
    wholesalePrice: tierPrices[wholesale] ?? 0,
    categoryName: books.goodsCategories.get(pack.categoryId)?.name ?? '',
    itemsDesc: pack.items.map((item) => `${item.goodsName}×${item.quantity}${item.unitName}`).join('、'),
    soldCount: sumTidy(sold, (line) => line.quantity),
  }
}

/**
 * Reuses the status and category filters of goods, which ask no more of a row than its status or
 * categoryId. Reversing after filtering turns round the order in which the books hold the
 * packages.
 */
function listPackages({ books, input }: Call) {
  const rows = books.packages
    .all()
    .filter(
      every<PackageRecord>(
        ({ id }) => isOrAny(input.whole('id'), id),
        ({ name, barcode }) => holds(input.text('keyword'), name, barcode),
        hasFilterStatus(input.whole('status')),
        inCategories(input),
      ),
    )
    .toReversed()
  return paged(rows, input, (pack) => packageRow(books, pack), 'size')
}

/**
 * Gives one entry per requested id in the order asked, repeated ids included.
 */
function packageStocks({ books, input }: Call) {
  const warehouseId = input.whole('warehouseId')
  return {
    list: input.ids('packageIds').map((packageId) => ({
      packageId,
      stock: packageStock(books, packageId, warehouseId),
    })),
  }
}

/** What a package is made of, under the names that its goods have now. */
function presentItem(books: Books, item: PackageRecord['items'][number]) {
  const place = skuPlaces(books).get(item.skuId)
  // Prefers the price of the unit used in the package and falls back to the SKU's main price, so
  // the code shown may belong to another unit.
  const price =
    place && (place.sku.prices.find(({ unitId }) => unitId === item.unitId) ?? mainPrice(place.sku))
  // When the SKU can no longer be found the item is returned as stored, keeping the names saved
  // with the package.
  if (!place) return item
  return {
    ...item,
    goodsName: place.goods.name,
    goodsSpec: place.sku.skuKey,
    goodsCode: price?.code ?? '',
    goodsBarcode: price?.barcode ?? '',
  }
}

const GOODS = '/tenant/goods/goods'

export const goodsCalls: Calls = {
  [`GET ${GOODS}/mgr/list`]: listGoods,
  [`GET ${GOODS}/mgr/view`]: viewGoods,
  [`POST ${GOODS}/mgr/add`]: ({ books, input, now }) => ({ id: saveGoods(books, input, now).id }),
  // An id of 0 becomes -1, so an edit hands saveGoods a non-zero id, whereas add passes none. void
  // discards the saved record, leaving the answer empty.
  [`POST ${GOODS}/mgr/edit`]: ({ books, input, now }) =>
    void saveGoods(books, input, now, input.whole('id') || -1),
  [`POST ${GOODS}/mgr/status`]: setStatus,
  [`POST ${GOODS}/mgr/batchStatus`]: setStatus,
  [`POST ${GOODS}/mgr/delete`]: deleteGoods,
  [`POST ${GOODS}/mgr/batchWarningData`]: readWarnings,
  [`POST ${GOODS}/mgr/batchWarning`]: saveWarnings,
  [`GET ${GOODS}/mgr/sn/list`]: listSerials,

  // The wrapper passes on the call alone, so no further argument from the dispatcher can land in
  // isOffered.
  [`GET ${GOODS}/sku/all`]: (call) => listSkus(call),
  [`GET ${GOODS}/sku/page`]: pickSkus,
  [`GET ${GOODS}/sku/byBarcode`]: findByBarcode,

  [`GET ${GOODS}/package/list`]: listPackages,
  [`GET ${GOODS}/package/view`]: ({ books, input }) => {
    const pack = books.packages.live(input.whole('id'))
    if (!pack) return null
    // Sorts a copy, so the stored order of the items stays as it is.
    const items = pack.items.toSorted((a, b) => a.sort - b.sort).map((item) => presentItem(books, item))
    return { ...pack, items }
  },
  [`POST ${GOODS}/package/add`]: ({ books, input }) => ({ id: savePackage(books, input).id }),
  [`POST ${GOODS}/package/edit`]: ({ books, input }) =>
    void savePackage(books, input, input.whole('id') || -1),
  [`POST ${GOODS}/package/status`]: ({ books, input }) => {
    known(books.packages.live(input.whole('id'))).status = input.flag('status')
    books.touch()
  },
  [`POST ${GOODS}/package/delete`]: ({ books, input }) => {
    known(books.packages.live(input.whole('id'))).deleted = true
    books.touch()
  },
  [`POST ${GOODS}/package/stock`]: packageStocks,

  [`GET ${GOODS}/category/list`]: ({ books }) => ({ list: categoryTree(books.goodsCategories.all()) }),
  [`POST ${GOODS}/category/add`]: ({ books, input }) => {
    // Trimmed first, so a name of blanks is refused like an empty one. The refusal comes before
    // nextId, and a refused call uses up no id.
    const name = input.text('name').trim()
    refuseIf(!name, '请输入分类名称')
    const parentId = input.whole('parentId')
    const category: CategoryRecord = { id: books.nextId(), name, parentId, status: 1 }
    return { id: books.goodsCategories.put(category).id }
  },
  [`GET ${GOODS}/unit/list`]: ({ books, input }) => paged(books.units.all(), input, same),
  // Each value carries its name a second time as value, written after the spread so that it
  // replaces any field of that name.
  [`GET ${GOODS}/spec/list`]: ({ books }) => ({
    list: books.specGroups.all().map(({ id, name, values }) => ({
      id,
      name,
      values: values.map((value) => ({ ...value, value: value.name })),
    })),
  }),
  // Here status is an on/off switch for showing enabled attributes alone, unlike the numeric code
  // that filters goods and packages.
  [`GET ${GOODS}/attribute/list`]: ({ books, input }) =>
    paged(
      books.attributes.all().filter(({ status }) => !input.on('status') || status === 1),
      input,
      same,
    ),
  [`POST ${GOODS}/attribute/edit`]: ({ books, input }) => {
    const attribute = known(books.attributes.live(input.whole('id')))
    attribute.values = input.text('values')
    // Editing also enables the attribute, whatever its status was before.
    attribute.status = 1
    books.touch()
  },
  'GET /tenant/barcode/query': ({ input }) => barcodeFacts(input.text('code')),
}
