/*
 * Holds what the document generators share: the choices open to chance, and the builders that turn
 * goods into saved trades. openGround narrows the seed to usable stores, parties and goods;
 * soldLine and boughtLine make lines; sell and buy wrap lines in an order; save hands it to
 * saveTrade with a drawn author. All draws come from the one `random` carried along, so an added,
 * dropped or moved draw changes what later ones give.
 */
import type { Books } from '../../books/books'
import { mainPrice, type GoodsRecord, type PackageRecord, type SkuRecord } from '../../books/catalogue'
import type { TradeKind, TradeRecord } from '../../books/documents'
import type { PartyRecord } from '../../books/parties'
import type { StoreRecord } from '../../books/shop'
import { Input } from '../../frame/input'
import { cents } from '../../frame/numbers'
import { saveTrade, type Author } from '../../trade/save'
import type { GoodsPlaces } from '../goods'
import { composites } from '../goods-rows'
import type { Random } from '../random'

export interface SeedGround {
  books: Books
  random: Random
  goods: GoodsRecord[]
  packages: PackageRecord[]
  places: GoodsPlaces
  /** Who enters documents, and the present moment. */
  staff: number[]
  /**
   * In seconds, as the arithmetic with 28800 and 86400 in these modules requires.
   */
  now: number
}

/** What the documents choose from by chance. */
export interface Ground extends SeedGround {
  stores: StoreRecord[]
  customers: PartyRecord[]
  suppliers: PartyRecord[]
  sold: GoodsRecord[]
}

/** Sold out on purpose, or made in the shop: nobody picks them by chance. */
const KEPT_BACK = ['限量马克杯', '重型订书机', ...composites.map(([name]) => name)]

/**
 * Parties with a `source` are left out, so the source 1 customer that sell takes for walk-ins is
 * not drawn as a regular one. Goods with serials are left out because soldLine and boughtLine give
 * no snList; buySerials adds its own.
 */
export function openGround(seed: SeedGround): Ground {
  const { books, goods } = seed
  const isUsual = ({ status, source }: PartyRecord) => status === 1 && !source
  return {
    ...seed,
    stores: books.stores.all().filter(({ status }) => status === 1),
    customers: books.customers.all().filter(isUsual),
    suppliers: books.suppliers.all().filter(isUsual),
    sold: goods.filter(
      ({ status, enableSerial, categoryId, name }) =>
        status === 1 && !enableSerial && categoryId && !KEPT_BACK.includes(name),
    ),
  }
}

/**
 * Throws on an unknown name, so renaming goods in the catalogue stops the seeding here instead of
 * passing undefined on into a line.
 */
export function findGoods({ goods }: SeedGround, name: string): GoodsRecord {
  const found = goods.find((entry) => entry.name === name)
  if (!found) throw new Error(`no goods ${name}`)
  return found
}

/** Their serials are the same whatever else the shop begins with: people and tests know them by heart. */
export const serialGoods = (ground: SeedGround) =>
  ['无线鼠标', '蓝牙耳机', '移动电源'].map((name, place) => ({
    entry: findGoods(ground, name),
    sns: Array.from({ length: 12 }, (_, at) => `SN${430 + 2 * place}${String(at + 1).padStart(3, '0')}`),
  }))

/** A moment in opening hours; today none that lies ahead. */
export function moment({ books, random, now }: SeedGround, daysAgo: number): number {
  const start = books.world.days.start(now, -daysAgo)
  // On earlier days the result lies 28800 to 72000 seconds after the start, 8:00 to 20:00. Today
  // the seconds gone by are scaled instead: at 16:00 a draw of 0.75 gives 12:00.
  return daysAgo
    ? start + 28800 + random.between(0, 43200)
    : start + Math.floor((now - start) * random.next())
}

/**
 * Draws a member of staff on each call, so even building an author uses up randomness.
 */
export const author = ({ random, staff }: SeedGround, time: number): Author => ({
  id: random.pick(staff),
  now: time,
})

/**
 * Reads `.id` straight off the pick, so a store that documents are entered for must have a wallet.
 */
export const walletOf = ({ books, random }: SeedGround, storeId: number): number =>
  random.pick(books.wallets.all().filter((wallet) => wallet.storeId === storeId)).id

/**
 * The time becomes the author's `now`, so a trade is entered at its own past moment and not at the
 * ground's present.
 */
export const save = (ground: SeedGround, kind: TradeKind, body: object, time: number): TradeRecord =>
  saveTrade(ground.books, kind, new Input(body), author(ground, time))

// --- Lines ---

interface Line {
  price: number
  quantity: number
}

/**
 * Puts each product and each running total through cents, so fractions do not pile up over many
 * lines. 4 at 2.5 and 5 at 1.2 give 10, then 16; no lines give 0.
 */
export const sum = (lines: Line[]) =>
  lines.reduce((total, { price, quantity }) => cents(total + cents(price * quantity)), 0)

/** The newest batch: it is bought again, and sold from. */
export const batchesOf = (sku: SkuRecord | undefined, quantity: number) =>
  (sku?.stockRows[0]?.batches ?? [])
    .slice(-1)
    .map(({ batchNo, productionDate }) => ({ batchNo, productionDate, quantity }))

/** The same goods, in another quantity. */
export const take = <Line extends { batches: object[] }>(line: Line, quantity: number) => ({
  ...line,
  quantity,
  batches: line.batches.map((batch) => ({ ...batch, quantity })),
})

export function soldLine(ground: SeedGround, entry: GoodsRecord, quantity: number, customer?: PartyRecord) {
  const { books, random, places } = ground
  const sku = random.pick(entry.skus)
  // With `||` a level of 0 counts as none and falls to the second price level in the list, or to 0
  // if there is no second.
  const level = customer?.priceLevelId || (books.priceLevels.all()[1]?.id ?? 0)
  const bigUnit = entry.unitLinks[1]
  // The chance comes last in the condition, so goods without a fitting second unit use no draw.
  // When the big unit is chosen the quantity is not converted: 3 then means three big units.
  const isBig = bigUnit !== undefined && bigUnit.rate > 1 && bigUnit.rate <= 12 && random.chance(0.2)
  const unitId = isBig ? bigUnit.unitId : entry.unitId
  const discount = customer?.discount ?? 100
  // Looks up the price for the chosen unit at the customer's level; a missing row or level gives
  // 0. The discount below is a percentage paid, so 50 at 95 becomes 47.5.
  const price = sku.prices.find((row) => row.unitId === unitId)?.tierPrices[level] ?? 0
  return {
    rowType: 0,
    goodsId: entry.id,
    skuId: sku.id,
    unitId,
    warehouseId: places.main,
    quantity,
    price: cents((price * discount) / 100),
    discount,
    batches: batchesOf(sku, quantity),
  }
}

export function boughtLine({ random, places }: SeedGround, entry: GoodsRecord, quantity: number) {
  const sku = random.pick(entry.skus)
  // Varies the main purchase price between 96 and 104 percent, so 10 becomes something from 9.60
  // to 10.40. Without a main price the line costs 0.
  const price = cents((mainPrice(sku)?.purchasePrice ?? 0) * (0.96 + random.next() * 0.08))
  const names = { goodsId: entry.id, skuId: sku.id, unitId: entry.unitId, warehouseId: places.main }
  return { ...names, quantity, price, batches: batchesOf(sku, quantity) }
}

// --- Orders ---

/** An order of chance, but for what is given. */
export function sell(ground: Ground, daysAgo: number, more: object = {}, lines?: Line[]): TradeRecord {
  const { books, random, stores, customers, sold, staff } = ground
  const time = moment(ground, daysAgo)
  const isWalkIn = random.chance(0.3)
  // Walk-ins share the one customer with source 1. They also buy at most 3 of a line, where others
  // buy up to 12.
  const customer = isWalkIn
    ? books.customers.all().find(({ source }) => source === 1)
    : random.pick(customers)
  const store = random.pick(stores)
  const items =
    lines ??
    Array.from({ length: random.between(1, 4) }, () =>
      soldLine(ground, random.pick(sold), random.between(1, isWalkIn ? 3 : 12), customer),
    )
  // Walk-ins pay in full. For the others three of the six entries pay all, one half and two
  // nothing, which leaves the open balances that addSettlements looks for.
  const share = isWalkIn ? 1 : random.pick([1, 1, 1, 0.5, 0, 0])
  const freight = random.chance(0.06) ? 10 : 0
  const discount = random.chance(0.1) ? 95 : 100
  // Freight is added after the discount and is not reduced by it: goods for 200 at 95 with freight
  // 10 make 200 due, and a share of 0.5 pays 100.
  const due = cents((sum(items) * discount) / 100) + freight
  // `more` is spread last and so wins over the customer, payment or other fields drawn here. The
  // draws are made all the same, so overriding a field does not shift the later ones.
  const body = {
    bizDate: time,
    customerId: customer?.id,
    storeId: store.id,
    salesmanId: random.chance(0.85) ? random.pick(staff) : 0,
    receiveAccountId: walletOf(ground, store.id),
    discountType: 0,
    discount,
    freight,
    paidAmount: cents(due * share),
    remark: random.chance(0.08) ? '客户自提' : '',
    items,
    ...more,
  }
  return save(ground, 'saleOrder', body, time)
}

/** Paid in the `share` that is given. */
export function buy(ground: Ground, daysAgo: number, items: Line[], share = 1, more: object = {}) {
  const { random, stores, suppliers, staff } = ground
  const time = moment(ground, daysAgo)
  const supplier = random.pick(suppliers)
  // Purchases made here go to the first open store, while sell draws one.
  const store = stores[0]!
  // As in sell, `more` wins: addPurchasePreorder replaces the drawn supplier with the one of its
  // preorder.
  const body = {
    bizDate: time,
    supplierId: supplier.id,
    storeId: store.id,
    salesmanId: random.pick(staff),
    receiveAccountId: walletOf(ground, store.id),
    discount: 100,
    paidAmount: cents(sum(items) * share),
    items,
    ...more,
  }
  return save(ground, 'purchaseOrder', body, time)
}
