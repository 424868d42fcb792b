/*
 * Turns request bodies into goods and package records and puts them into the books. Saving goods
 * matches the SKUs sent against the old record by their spec values, so that ids and booked stock
 * survive an edit, and marks the missing ones as deleted. Opening stock, batches and serials are
 * read only when the goods are new. Refusals come before the `put`, so a refused body leaves the
 * table as it was.
 */
import type { SkuPrice, TierPrices } from '@/api/records'
import type { Books } from '../books/books'
import type { GoodsRecord, SkuRecord, SkuStockRecord } from '../books/catalogue'
import type { Input } from '../frame/input'
import { known, refuseIf } from '../frame/refusal'

/**
 * The levels are whatever keys the body sends; each value is read as money under its own key.
 */
const readTiers = (input: Input, key = 'tierPrices'): TierPrices =>
  Object.fromEntries(
    Object.keys(input.record(key).values).map((level) => [level, input.record(key).money(level)]),
  )

const readPrices = (sku: Input): SkuPrice[] =>
  sku.records('prices').map((price) => ({
    unitId: price.whole('unitId'),
    purchasePrice: price.money('purchasePrice'),
    code: price.text('code'),
    barcode: price.text('barcode'),
    tierPrices: readTiers(price),
  }))

/** Warning levels and opening costs; the stock itself is booked once, with the goods. */
function readStockRows(sku: Input, old: SkuRecord | undefined, isNew: boolean): SkuStockRecord[] {
  // On an edit the `stock` sent is ignored: with 20 on record and 35 in the body, 20 stays. Cost
  // and warning levels do follow the body. A SKU first added in an edit has no earlier row and
  // starts at 0.
  const rows = sku.records('stockRows').map((row) => {
    const warehouseId = row.whole('warehouseId')
    const before = old?.stockRows.find((entry) => entry.warehouseId === warehouseId)
    return {
      warehouseId,
      stock: isNew ? row.quantity('stock') : (before?.stock ?? 0),
      cost: row.number('cost'),
      minStock: row.number('minStock'),
      safetyStock: row.number('safetyStock'),
      maxStock: row.number('maxStock'),
      batches: before?.batches ?? [],
      sns: before?.sns ?? [],
    }
  })
  // Rows of warehouses the body leaves out are carried over, so a partial list doesn't lose their
  // opening stock.
  const isSent = (warehouseId: number) => rows.some((row) => row.warehouseId === warehouseId)
  return [...rows, ...(old?.stockRows ?? []).filter((row) => !isSent(row.warehouseId))]
}

/**
 * Order doesn't matter: `[1, 2]` matches `[2, 1]`. Two empty lists match as well, which is how
 * goods without specs find their SKU again.
 */
const sameValues = (a: number[], b: number[]) => a.length === b.length && a.every((id) => b.includes(id))

/** Makes goods with their opening stock, or replaces the record of those with that id. */
export function saveGoods(books: Books, input: Input, now: number, id = 0): GoodsRecord {
  // An id of 0 means new goods; any other id must be found or the save is refused.
  const old = id ? known(books.goods.live(id), '商品不存在') : undefined
  refuseIf(!input.text('name').trim(), '请输入商品名称')
  const spec = input.text('spec')
  const names = new Map(
    books.specGroups.all().flatMap((group) => group.values.map(({ id, name }) => [id, name])),
  )
  // Includes SKUs that an earlier save marked deleted, so a combination that comes back gets its
  // old id and stock rows again.
  const before = [...(old?.skus ?? [])]
  // The SKU's text joins the names of its values in the order sent, such as `红-L`; without values
  // it is the goods' own `spec`.
  const skus = input.records('skus').map((sku): SkuRecord => {
    const specValueIds = sku.ids('specValueIds')
    // Inside this callback `known` is the matching old SKU and hides the imported helper of that
    // name.
    const known = before.find((entry) => sameValues(entry.specValueIds, specValueIds))
    return {
      id: known?.id ?? books.nextId(),
      skuKey: specValueIds.length ? specValueIds.map((value) => names.get(value) ?? '').join('-') : spec,
      specValueIds,
      prices: readPrices(sku),
      stockRows: readStockRows(sku, known, !old),
    }
  })
  refuseIf(!skus.length, '请设置商品价格')
  const kept = new Set(skus.map((sku) => sku.id))
  // Removed SKUs stay in the record as marked copies, so their ids can still be found there. The
  // spread leaves the old record's own objects untouched.
  const gone = before.filter((sku) => !kept.has(sku.id)).map((sku) => ({ ...sku, deleted: true }))

  if (!old) {
    // Opening batches and serials name their SKU by its text.
    const rowOf = (entry: Input) =>
      (
        skus.find((sku) => sku.specValueIds.length && sku.skuKey === entry.text('skuKey')) ?? skus[0]
      )?.stockRows.find((row) => row.warehouseId === entry.whole('warehouseId'))
    // A batch goes to the SKU with that text, or to the first SKU when none matches or the goods
    // have no spec values. Without a stock row for its warehouse, nothing is added.
    for (const batch of input.records('batchData')) {
      rowOf(batch)?.batches.push({
        batchNo: batch.text('batchNo'),
        productionDate: batch.whole('productionDate'),
        qty: batch.quantity('qty'),
      })
    }
    for (const draft of input.records('snDrafts')) rowOf(draft)?.sns.push(...draft.texts('sns'))
  }

  // The whole record is replaced: apart from the id, `createTime` and what matched SKUs carry
  // over, a field missing from the body falls back to its default, not to its old value. Current
  // SKUs stand before deleted ones, which keeps `skus[0]` a current one.
  return books.goods.put({
    id: old?.id ?? books.nextId(),
    createTime: old?.createTime ?? now,
    name: input.text('name').trim(),
    status: input.flag('status', 1),
    categoryId: input.whole('categoryId'),
    supplierId: input.whole('supplierId'),
    image: input.text('image'),
    remark: input.text('remark'),
    spec,
    brand: input.text('brand'),
    unitId: input.whole('unitId'),
    enableMultiUnit: input.flag('enableMultiUnit'),
    saleUnitId: input.whole('saleUnitId'),
    purchaseUnitId: input.whole('purchaseUnitId'),
    unitLinks: input.records('unitLinks').map((link, sort) => ({
      unitId: link.whole('unitId'),
      rate: link.number('rate', 1),
      sort: link.whole('sort', sort),
    })),
    enableMultiSpec: input.flag('enableMultiSpec'),
    enableBatch: input.flag('enableBatch'),
    enableSerial: input.flag('enableSerial'),
    enableShelfLife: input.flag('enableShelfLife'),
    enableStockWarning: input.flag('enableStockWarning'),
    shelfLifeDays: input.whole('shelfLifeDays'),
    expiryWarnDays: input.whole('expiryWarnDays'),
    attrs: input.records('attrs').map((attr) => ({
      attrId: attr.whole('attrId'),
      attrName: attr.text('attrName'),
      attrValue: attr.text('attrValue'),
    })),
    specs: input.records('specs').map((entry) => ({
      specId: entry.whole('specId'),
      valueIds: entry.ids('valueIds'),
      hasImage: entry.flag('hasImage'),
      specImages: Object.fromEntries(
        Object.keys(entry.record('specImages').values).map((key) => [
          key,
          entry.record('specImages').text(key),
        ]),
      ),
    })),
    skus: [...skus, ...gone],
  })
}

/** Makes a package, or replaces the one with that id. Its items name their SKU by its text. */
export function savePackage(books: Books, input: Input, id = 0) {
  const old = id ? known(books.packages.live(id)) : undefined
  refuseIf(!input.text('name').trim(), '请输入套餐名称')
  const items = input.records('items').map((item, sort) => {
    const goods = known(books.goods.get(item.whole('goodsId')), '商品不存在')
    // An unmatched text falls back to the first SKU. Where a current and a deleted SKU share a
    // text, the current one is found first.
    const sku = known(goods.skus.find(({ skuKey }) => skuKey === item.text('goodsSpec')) ?? goods.skus[0])
    // Names and spec text are copied into the item, so renaming the goods later doesn't change a
    // saved package.
    return {
      goodsId: goods.id,
      skuId: sku.id,
      goodsName: goods.name,
      goodsSpec: sku.skuKey,
      goodsCode: item.text('goodsCode'),
      goodsBarcode: item.text('goodsBarcode'),
      unitId: item.whole('unitId') || goods.unitId,
      unitName: item.text('unitName') || (books.units.get(item.whole('unitId') || goods.unitId)?.name ?? ''),
      quantity: item.quantity('quantity'),
      purchasePrice: item.money('purchasePrice'),
      remark: item.text('remark'),
      sort: item.whole('sort', sort),
    }
  })
  refuseIf(!items.length, '请添加商品')
  return books.packages.put({
    id: old?.id ?? books.nextId(),
    name: input.text('name').trim(),
    barcode: input.text('barcode'),
    image: input.text('image'),
    remark: input.text('remark'),
    status: input.flag('status', 1),
    categoryId: input.whole('categoryId'),
    unitId: input.whole('unitId'),
    tierPrices: readTiers(input),
    items,
  })
}
