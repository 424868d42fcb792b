/*
 * Turns documents into a stock ledger of quantities, batches and moving average costs.
 * collectDrafts writes signed drafts in main units and sorts them by day and document; workOut
 * then runs through them once, carrying the state of each SKU and warehouse forward, so the order
 * of drafts decides the costs. The lookups below read that result through stockOf, by place, by
 * SKU, by package or by document.
 */
import type { Books } from '../books/books'
import { mainPrice, packageParts, skuPlaces, type GoodsRecord, type SkuPlace } from '../books/catalogue'
import type { DocumentRecord, StockLineBatch, TradeLine } from '../books/documents'
import { isOrAny } from '../frame/lists'
import { cents, sum, tidy } from '../frame/numbers'
import { assemblyCost } from '../trade/amounts'
import { tradeSpecs } from '../trade/kinds'

/** One change of a SKU's stock in a warehouse, in main units; what goes out is negative. */
export interface Movement {
  sourceType: number
  sourceName: string
  documentId: number
  number: string
  date: number
  skuId: number
  warehouseId: number
  qty: number
  batches: StockLineBatch[]
  /** Of what moved, and by how much the value of the stock there changed. */
  unitCost: number
  value: number
}

/** The stock of a SKU in a warehouse. */
export interface StockPlace {
  skuId: number
  warehouseId: number
  qty: number
  unitCost: number
  value: number
  batches: Map<string, StockLineBatch>
}

export interface StockLedger {
  movements: Movement[]
  places: Map<string, StockPlace>
}

/** A movement on its way into the ledger. Without a cost it comes in at the present one. */
interface Draft extends Movement {
  /**
   * Opening stock has no document and gets -1, which puts it ahead of day indexes from 0 up.
   */
  day: number
  order: number
  /**
   * A cost of 0 is a cost too and is averaged in; only undefined means the present one.
   */
  cost?: number
  /** Comes in at what the draft before it left at. */
  follows?: boolean
}

export const placeKey = (skuId: number, warehouseId: number) => `${skuId}:${warehouseId}`
export const batchKey = ({ batchNo, productionDate }: Pick<StockLineBatch, 'batchNo' | 'productionDate'>) =>
  `${productionDate}:${batchNo}`

export const isBatched = (goods: GoodsRecord) => goods.enableBatch === 1 || goods.enableShelfLife === 1

/** What a line leaves unnamed belongs to the nameless batch, so that batches add up to the stock. */
function allBatches(place: SkuPlace | undefined, qty: number, named: StockLineBatch[]): StockLineBatch[] {
  if (!place || !isBatched(place.goods)) return []
  // With 10 moved and batches of 4 and 3 named, the nameless batch gets 3. Going out, quantity and
  // batches must both be negative for this to hold: -10 with -4 named leaves -6.
  const rest = tidy(qty - sum(named, (batch) => batch.qty))
  return rest ? [...named, { batchNo: '', productionDate: 0, qty: rest }] : named
}

/** What a line of a trade document takes or brings, packages by their components. */
function lineGoods(line: TradeLine) {
  // Three packages with 2 of a component each move 6 of it. Components carry no batches here, so
  // for batched goods the whole quantity falls to the nameless batch.
  if (line.rowType === 1) {
    return line.parts.map(({ skuId, qty }) => ({ skuId, qty: tidy(qty * line.quantity), batches: [] }))
  }
  const batches = line.batches.map(({ batchNo, productionDate, quantity }) => ({
    batchNo,
    productionDate,
    qty: tidy(quantity * line.rate),
  }))
  // The rate is main units per unit of the line: 2 boxes at rate 12 are 24. The batches above are
  // converted likewise.
  return [{ skuId: line.skuId, qty: tidy(line.quantity * line.rate), batches }]
}

function collectDrafts(books: Books): Draft[] {
  const places = skuPlaces(books)
  const drafts: Draft[] = []
  const add = (
    source: { type: number; name: string; record?: DocumentRecord },
    skuId: number,
    warehouseId: number,
    qty: number,
    batches: StockLineBatch[],
    rest: Pick<Draft, 'cost' | 'follows'> = {},
  ) => {
    // A quantity of 0 still counts when batches are named: a stocktake can find one batch 2 over
    // and another 2 short, which shifts batches but not the stock.
    if (!qty && !batches.length) return
    const { record } = source
    drafts.push({
      sourceType: source.type,
      sourceName: source.name,
      documentId: record?.id ?? 0,
      number: record?.number ?? '',
      date: record?.date ?? 0,
      day: record ? books.world.days.index(record.date) : -1,
      order: record?.id ?? 0,
      skuId,
      warehouseId,
      qty,
      batches: allBatches(places.get(skuId), qty, batches),
      unitCost: 0,
      value: 0,
      ...rest,
    })
  }
  // Copies the batches, so the document's own quantities keep their sign.
  const negative = (batches: StockLineBatch[]) => batches.map((batch) => ({ ...batch, qty: -batch.qty }))

  for (const goods of books.goods.everything()) {
    for (const sku of goods.skus) {
      for (const row of sku.stockRows) {
        add({ type: 1, name: '期初库存' }, sku.id, row.warehouseId, row.stock, row.batches, {
          cost: row.cost,
        })
      }
    }
  }

  for (const record of books.trades.all()) {
    const { stock, sourceType, sourceName } = tradeSpecs[record.kind]
    if (!stock || record.isVoid) continue
    const source = { type: sourceType, name: sourceName, record }
    for (const line of record.lines) {
      for (const { skuId, qty, batches } of lineGoods(line)) {
        // The price is for the line's unit and the ledger wants it for a main unit: 60 for a box
        // of 12 gives 5. Other kinds have no cost of their own, so a sale return comes in at the
        // place's present cost.
        const cost = record.kind === 'purchaseOrder' ? line.price / line.rate : undefined
        const named = stock < 0 ? negative(batches) : batches
        add(source, skuId, line.warehouseId, stock * qty, named, { cost })
      }
    }
  }

  for (const record of books.stocktakes.all()) {
    if (record.isVoid || record.status !== 1) continue
    const source = { type: 6, name: '盘点单', record }
    for (const item of record.items) {
      // Only differences are posted, for batches as for the whole: 8 counted against 10 on the
      // books is -2.
      const batches = item.batches
        .map((batch) => ({ ...batch, qty: tidy(batch.qty - batch.bookQty) }))
        .filter(({ qty }) => qty !== 0)
      add(source, item.skuId, record.warehouseId, tidy(item.actualStock - item.bookStock), batches)
    }
  }

  for (const record of books.stockTransfers.all()) {
    if (record.isVoid || record.status !== 1) continue
    const source = { type: 7, name: '调拨单', record }
    for (const item of record.items) {
      // Batches are given in the item's unit. If 2 boxes are 24 main units, the rate is 12; an
      // item without quantity takes 1 rather than dividing by 0.
      const rate = item.qty ? item.mainQty / item.qty : 1
      const batches = item.batches.map((batch) => ({ ...batch, qty: tidy(batch.qty * rate) }))
      // The outgoing draft must come right before the incoming one, which takes over the unit cost
      // left at the sending warehouse.
      add(source, item.skuId, record.fromWarehouseId, -item.mainQty, negative(batches))
      add(source, item.skuId, record.toWarehouseId, item.mainQty, batches, { follows: true })
    }
  }

  for (const record of books.assemblies.all()) {
    if (record.isVoid || record.status !== 1) continue
    const isAssembly = record.kind === 'assembly'
    const source = { type: isAssembly ? 8 : 9, name: isAssembly ? '组装单' : '拆分单', record }
    // Called before the product's draft when assembling and after it when taking apart, so what is
    // used up leaves before what is made arrives.
    const parts = () => {
      for (const item of record.items) {
        const qty = tidy(item.qty * item.rate)
        if (isAssembly) add(source, item.skuId, item.warehouseId, -qty, [])
        else add(source, item.skuId, item.warehouseId, qty, [], { cost: item.unitCost / item.rate })
      }
    }
    const qty = tidy(record.qty * record.rate)
    if (isAssembly) {
      parts()
      // The product takes on the document's whole cost, spread over its main units: 120 for 10
      // pieces is 12 each.
      add(source, record.skuId, record.warehouseId, qty, [], { cost: qty ? assemblyCost(record) / qty : 0 })
    } else {
      add(source, record.skuId, record.warehouseId, -qty, [])
      parts()
    }
  }
  // Documents of one day run by id. The sort is stable, so the drafts of one document keep the
  // order they were added in, on which transfers rely.
  return drafts.toSorted((a, b) => a.day - b.day || a.order - b.order)
}

/** The unit cost of a SKU that has not moved there yet. */
function firstCost(place: SkuPlace | undefined, warehouseId: number) {
  const row = place?.sku.stockRows.find((entry) => entry.warehouseId === warehouseId)
  // A cost of 0 in the opening row counts as none and gives way to the main purchase price, then
  // to 0.
  return row?.cost || (place && mainPrice(place.sku)?.purchasePrice) || 0
}

/** Works the whole ledger out: what comes in on stock above 0 is averaged in, else it sets the cost. */
function workOut(books: Books): StockLedger {
  const skus = skuPlaces(books)
  const places = new Map<string, StockPlace>()
  const movements: Movement[] = []
  // Unit cost at the place of the draft just handled; a draft that follows arrives at it.
  let left = 0
  for (const draft of collectDrafts(books)) {
    const { cost, follows } = draft
    const key = placeKey(draft.skuId, draft.warehouseId)
    let place = places.get(key)
    if (!place) {
      const { skuId, warehouseId } = draft
      const unitCost = firstCost(skus.get(skuId), warehouseId)
      place = { skuId, warehouseId, qty: 0, unitCost, value: 0, batches: new Map() }
      places.set(key, place)
    }
    const after = tidy(place.qty + draft.qty)
    const arriving = follows ? left : (cost ?? place.unitCost)
    // While stock stays at or below 0 after an arrival, the old unit cost remains: from -5, 3
    // coming in change nothing, but 8 bring it to 3 and set the cost anew.
    if (draft.qty > 0 && after > 0) {
      // 10 held at 5 and 10 arriving at 7 make (50 + 70) / 20 = 6.
      place.unitCost = place.qty > 0 ? (place.qty * place.unitCost + draft.qty * arriving) / after : arriving
    }
    left = place.unitCost
    const value = cents(after * place.unitCost)
    // The movement gets the difference between the place's new value and its old one, so it agrees
    // with the balance: 10 held at 6 are worth 60, and 4 going out leave 36, a change of -24.
    const change = cents(value - place.value)
    place.qty = after
    place.value = value
    for (const batch of draft.batches) {
      const held = place.batches.get(batchKey(batch))
      // The held batch is changed in place. That is why a new one goes in as a copy below;
      // otherwise later drafts would alter the batches of an earlier movement.
      if (held) held.qty = tidy(held.qty + batch.qty)
      else place.batches.set(batchKey(batch), { ...batch })
    }
    draft.unitCost = draft.qty > 0 ? arriving : place.unitCost
    draft.value = change
    movements.push(draft)
  }
  return { movements, places }
}

/** The stock ledger of these books. */
export const stockOf = (books: Books): StockLedger => books.derive(workOut)

export interface SkuStock {
  place: SkuPlace
  qty: number
  value: number
}

/** Stock and value of every SKU that still stands in the catalogue, in one warehouse or in all. */
export function skuStocks(books: Books, isWanted: (warehouseId: number) => boolean = () => true): SkuStock[] {
  const totals = new Map<number, { qty: number; value: number }>()
  for (const { skuId, warehouseId, qty, value } of stockOf(books).places.values()) {
    if (!isWanted(warehouseId)) continue
    // The map has SKUs with movements only; the others get 0 and 0 when the catalogue is walked
    // below.
    const total = totals.get(skuId) ?? { qty: 0, value: 0 }
    totals.set(skuId, { qty: tidy(total.qty + qty), value: cents(total.value + value) })
  }
  return books.goods
    .all()
    .flatMap((goods) =>
      goods.skus
        .filter((sku) => !sku.deleted)
        .map((sku) => ({ place: { goods, sku }, ...(totals.get(sku.id) ?? { qty: 0, value: 0 }) })),
    )
}

/** Whole packages that the scarcest component allows, in one warehouse or in all. */
export function packageStock(books: Books, packageId: number, warehouseId = 0) {
  const parts = packageParts(books, packageId)
  // Without components Math.min would have nothing to compare and give Infinity.
  if (!parts.length) return 0
  const held = (skuId: number) =>
    sum(stockOf(books).places.values(), (place) =>
      place.skuId === skuId && isOrAny(warehouseId, place.warehouseId) ? place.qty : 0,
    )
  // With 7 and 5 held and 2 and 1 needed, the components allow 3 and 5 packages, so 3. Negative
  // stock counts as 0 packages.
  return Math.max(0, Math.min(...parts.map(({ skuId, qty }) => Math.floor(tidy(held(skuId) / qty)))))
}

export const stockIn = (books: Books, skuId: number, warehouseId: number) =>
  stockOf(books).places.get(placeKey(skuId, warehouseId))?.qty ?? 0

const indexMovements = (books: Books) => {
  const byDocument = new Map<number, Movement[]>()
  for (const movement of stockOf(books).movements) {
    // Opening stock has no document, so its movements gather under id 0.
    const list = byDocument.get(movement.documentId)
    if (list) list.push(movement)
    else byDocument.set(movement.documentId, [movement])
  }
  return byDocument
}

/** What a document moved. */
export const movementsOf = (books: Books, documentId: number): Movement[] =>
  books.derive(indexMovements).get(documentId) ?? []

/** The day on which a batch runs out; 0 when it does not. */
export function expiryOf(books: Books, goods: GoodsRecord, productionDate: number) {
  if (!goods.enableShelfLife || !goods.shelfLifeDays || !productionDate) return 0
  return books.world.days.start(productionDate, goods.shelfLifeDays)
}
