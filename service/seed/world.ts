/*
 * Builds the data a service starts with. The first tenant gets an owner and opened books, and a
 * short start ends there. A full start adds two neighbour tenants and then fills the first one
 * step by step, each step using what earlier ones returned or stored: places go into goods, goods
 * into documents, documents into shares. Moving a step can therefore leave a later one without its
 * input.
 */
import { STAFF } from '../books/accounts'
import type { Books } from '../books/books'
import type { World } from '../books/world'
import { beginBooks, addCategories, addStoreCash, addStoreWarehouse } from './beginning'
import { addDocuments } from './documents/documents'
import { addGoods, addPackages } from './goods'
import { longNames, moreGoods, usualGoods } from './goods-rows'
import { addMessages } from './messages'
import { addParties } from './parties'
import { addOwner, addStaff } from './people'
import { addPrinters, addShares } from './printing'
import { Random } from './random'

const GOODS_CATEGORIES = {
  食品: ['饮料', '乳品', '零食', '酒水', '粮油'],
  百货: ['日用百货', '文具办公', '服装'],
  数码: ['数码配件'],
}

/** Stores with their warehouses, ordinary warehouses for several stores, one of each out of use. */
function addPlaces(books: Books) {
  // A store has to be in the books by now. The `!` below only quiets the type checker, and
  // `Object.assign` throws on undefined.
  const [first] = books.stores.all()
  const address = { province: '浙江省', city: '杭州市', remark: '' }
  Object.assign(first!, { ...address, district: '西湖区', address: '文三路478号', phone: '0571-88000000' })
  const store = (name: string, district: string, status: number, storeType: number) => {
    const record = {
      id: books.nextId(),
      name,
      ...address,
      district,
      address: '',
      phone: '',
      status,
      storeType,
    }
    addStoreWarehouse(books, books.stores.put(record))
    return record
  }
  const more = [store('滨江店', '滨江区', 1, 1), store('城西银泰店', '拱墅区', 1, 2)]
  const closed = store('老街店', '上城区', 0, 1)
  const open = [first!, ...more]
  // These warehouses carry their stores in `storeIds` and keep `storeId` at 0, so the search for
  // the first store's own warehouse below looks past them.
  const warehouse = (name: string, stores: { id: number }[], status = 1) =>
    books.warehouses.put({
      id: books.nextId(),
      name,
      status,
      warehouseType: 1,
      storeId: 0,
      storeIds: stores.map(({ id }) => id),
      contact: '老何',
      mobile: '13600136009',
      remark: '',
    })
  const main = warehouse('主仓库', open)
  const cold = warehouse('冷藏仓', open.slice(0, 2))
  warehouse('退货仓', open)
  warehouse('旧仓库', [first!], 0)
  const own = books.warehouses.all().find(({ storeId }) => storeId === first!.id)
  // This must run before the loops below add wallets, or the bank accounts would lose their
  // opening of 60,000 to this figure.
  for (const cash of books.wallets.all()) cash.opening = 46_000
  for (const { id } of [...more, closed]) addStoreCash(books, id, 500)
  for (const { id } of [...open, closed]) {
    // The store id, padded to five digits, ends the card number and keeps it different for each
    // store: id 42 ends in 00042.
    books.wallets.put({
      id: books.nextId(),
      name: '工商银行',
      bankName: '中国工商银行杭州文三支行',
      bankCard: `62220212020${String(id).padStart(5, '0')}`,
      opening: 60_000,
      storeId: id,
      remark: '',
    })
  }
  return { main: main.id, cold: cold.id, store: own?.id ?? 0 }
}

function fillShop(books: Books) {
  Object.assign(books.shop, {
    logo: '/static/logo.webp',
    businessPattern: 'both_wholesale',
    industryId: 1,
    headerPhone: '0571-88000000',
    headerRegion: '浙江省,杭州市,西湖区',
    headerAddress: '文三路478号',
  })
  Object.assign(books.settings, {
    enableBatch: 1,
    enableShelfLife: 1,
    enableSerial: 1,
    enableDualIdentity: 1,
    quoteRefLatest: 1,
    quoteRefCost: 1,
    quoteRefPurchase: 1,
    quoteRefHistory: 1,
    showGrossProfit: 1,
    // Some goods were sold below 0 before this was switched off again.
    allowNegativeStock: 1,
  })
}

/** The world at its start: the demo tenant alone, or a trader's books of two months and some neighbours. */
export function seedWorld(world: World, isFull: boolean, goodsCount = 0) {
  const books = world.addTenant('清和商贸')
  const owner = addOwner(world, books)
  beginBooks(books)
  if (!isFull) return

  const other = world.addTenant('云杉文具店')
  const third = world.addTenant('云杉礼品店')
  for (const shop of [other, third]) beginBooks(shop)

  fillShop(books)
  addCategories(books, books.goodsCategories, GOODS_CATEGORIES)
  const member = { id: books.nextId(), name: '会员价', sort: 2, status: 1, source: 0 }
  books.priceLevels.put(member)
  const cut = ['圆领', 'V领'].map((name) => ({ id: books.nextId(), name }))
  books.specGroups.put({ id: books.nextId(), name: '款式', values: cut })
  const places = addPlaces(books)
  addStaff(world, books, other, third)
  // One generator with a fixed start serves parties first and documents after. If `addParties`
  // draws one number more or less, the documents come out different too.
  const random = new Random()
  addParties(books, random)
  const { now } = world
  const author = { id: owner.id, now }
  const goods = addGoods(books, places, author, usualGoods)
  const packages = addPackages(books, goods)
  // Needs the accounts from `addStaff`. Staff out of use are left out, and the owner is put at the
  // end of the list.
  const clerks = books.accounts
    .filter(({ type, status }) => type === STAFF && status === 1)
    .map(({ id }) => id)
  addDocuments({ books, random, goods, packages, places, staff: [...clerks, owner.id], now })
  // `goodsCount` is the total aimed at. With 500 wanted, 40 usual goods and 10 long names,
  // `moreGoods` is asked for 450. These goods are added after the documents, which were given the
  // usual goods alone.
  const rest = [...moreGoods(goodsCount - goods.length - longNames.length), ...longNames]
  addGoods(books, places, author, rest, goods.length)
  books.settings.allowNegativeStock = 0
  addPrinters(books)
  addShares(books, now)
  for (const account of books.accounts) addMessages(books, account.id, now, account.id === owner.id ? 40 : 8)
  for (const [clientType, deviceName] of [
    ['web', 'Chrome · Windows'],
    ['mp', 'iPhone 15 · ios'],
  ]) {
    // The device name is stored percent-encoded, so the space and the dot become
    // `Chrome%20%C2%B7%20Windows`.
    world.signIns.begin(owner, {
      clientType: clientType!,
      deviceName: encodeURIComponent(deviceName!),
      ip: '192.0.2.18',
    })
  }
  books.touch()
}
