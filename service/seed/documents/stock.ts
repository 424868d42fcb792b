/*
 * Fills the books with stock transfers, stocktakes, assemblies, disassemblies and recipes, spread
 * backwards over about two months. Each loop derives the date and the special cases from its index
 * and draws goods, quantities and staff from the ground's random source. The bodies go through
 * `Input` into the save functions; some returned records then get a status or void flag set
 * directly. Goods must already be in the ground with their SKUs, since ids, costs and batches are
 * read from them.
 */
import { mainPrice, type GoodsRecord } from '../../books/catalogue'
import { Input } from '../../frame/input'
import { placeKey, stockOf } from '../../ledgers/stock'
import { saveRecipe } from '../../trade/recipes'
import { saveAssembly, saveStocktake, saveStockTransfer } from '../../trade/stock-documents'
import { composites } from '../goods-rows'
import { author, moment, walletOf, type Ground } from './ground'

/** Transfers, counts, assemblies and recipes of two months. */
export function addStockDocuments(ground: Ground) {
  addTransfers(ground)
  addStocktakes(ground)
  addAssemblies(ground)
}

/** Some different goods, in the order of chance. */
function pickSome({ random, sold }: Ground, count: number) {
  const picked = new Set<GoodsRecord>()
  // A repeated pick leaves the set unchanged, so the loop runs until `count` different goods are
  // found. `sold` must hold at least that many, or it never ends; the largest request here is 9.
  while (picked.size < count) picked.add(random.pick(sold))
  return [...picked]
}

function addTransfers(ground: Ground) {
  const { books, random, places } = ground
  for (let index = 0; index < 18; index++) {
    // The `+ 1` keeps transfers one step away from the stocktakes, which use 0, 3 and so on up to
    // 51.
    const time = moment(ground, index * 3 + 1)
    const items = pickSome(ground, random.between(1, 4)).map((entry) => {
      const [sku] = entry.skus
      // Transfers 1, 5, 9, 13 and 17 try to move whole boxes of 2 to 12 pieces; goods without such
      // a unit fall back to the base unit at rate 1.
      const box = index % 4 === 1 ? entry.unitLinks.find(({ rate }) => rate > 1 && rate <= 12) : undefined
      const { unitId, rate } = box ?? { unitId: entry.unitId, rate: 1 }
      // Boxes are drawn in smaller numbers, as `mainQty` multiplies by the rate: 2 boxes of 12 are
      // 24 pieces.
      const qty = box ? random.between(1, 2) : random.between(4, 12)
      // Only the last batch of the first stock row is sent, as a copy, so the goods' own batch
      // keeps its quantity.
      const batches = sku?.stockRows[0]?.batches.slice(-1).map((batch) => ({ ...batch, qty }))
      return {
        skuId: sku?.id,
        unitId,
        qty,
        mainQty: qty * rate,
        fromStock: sku?.stockRows[0]?.stock,
        batches,
      }
    })
    const body = {
      bizDate: time,
      fromWarehouseId: places.main,
      toWarehouseId: index % 2 ? places.store : places.cold,
      operatorName: '王磊',
      remark: index % 6 === 2 ? '周末补货' : '',
      items,
    }
    const made = saveStockTransfer(books, new Input(body), author(ground, time), 0, index % 5 === 0 ? 0 : 1)
    if (index === 7) made.isVoid = true
  }
}

/** Counts that find a little more or less than the books say; a third of them still to be confirmed. */
function addStocktakes(ground: Ground) {
  const { books, random, places, staff, goods } = ground
  const { places: stock } = stockOf(books)
  const tracked = goods.find(({ enableSerial }) => enableSerial === 1)
  for (let index = 0; index < 18; index++) {
    const time = moment(ground, index * 3)
    const counted = pickSome(ground, random.between(2, 9))
    // Added by hand so that one count includes goods with serial numbers, whatever chance picked.
    if (index === 3 && tracked) counted.push(tracked)
    const items = counted.map((entry) => {
      const skuId = entry.skus[0]?.id ?? 0
      const place = stock.get(placeKey(skuId, places.main))
      // Half of the choices are 0, so about half of the goods match the books. Serial goods get no
      // difference.
      const found = entry.enableSerial ? 0 : random.pick([-3, -1, 0, 0, 0, 2])
      // The whole difference lands on the first batch still in stock, and the others are counted
      // as booked. A batch of 2 with a difference of -3 is counted as 0, not -1.
      const batches = [...(place?.batches.values() ?? [])]
        .filter(({ qty }) => qty > 0)
        .map((batch, at) => ({ ...batch, actualQty: Math.max(0, batch.qty + (at ? 0 : found)) }))
      const total = batches.reduce((sum, { actualQty }) => sum + actualQty, 0)
      // With batches the total must be their sum, because the floor at 0 may have swallowed part
      // of the difference. Without them the booked quantity is rounded and shifted: 7 with -1
      // gives 6.
      const actualStock = batches.length ? total : Math.max(0, Math.round(place?.qty ?? 0) + found)
      return { skuId, actualStock, batches }
    })
    const head = { bizDate: time, warehouseId: places.main, salesmanId: random.pick(staff) }
    const made = saveStocktake(books, new Input({ ...head, items }), author(ground, time))
    // Counts 0, 3, 6 and so on keep the status that saving gave them; the other twelve are set to
    // 1.
    if (index % 3) made.status = 1
    if (index === 6) made.isVoid = true
  }
}

function addAssemblies(ground: Ground) {
  const { books, random, places, staff, goods } = ground
  const storeId = books.stores.all()[0]!.id
  // Finds goods by name and uses their first SKU; for an unknown name `skuId` and `unitCost` stay
  // undefined.
  const part = (name: string, qty: number) => {
    const sku = goods.find((entry) => entry.name === name)?.skus[0]
    const unitCost = sku && mainPrice(sku)?.purchasePrice
    return { skuId: sku?.id, warehouseId: places.main, qty, unitCost }
  }
  for (let index = 0; index < 27; index++) {
    const time = moment(ground, index * 2 + 2)
    const kind = index % 3 === 2 ? 'disassembly' : 'assembly'
    // Even turns take composite 0, turns 1, 5, 9 take composite 2 and turns 3, 7, 11 take
    // composite 1.
    const [name, parts] = composites[index % 4 === 3 ? 1 : index % 2 ? 2 : 0]!
    // Assemblies make 2 or 4 pieces, disassemblies take apart 1.
    const made = kind === 'assembly' ? 2 + (index % 3) * 2 : 1
    // The fee's key follows the kind, `assemblyFee` or `disassemblyFee`. Fee and paying account go
    // together: even turns have both, odd turns have 0 for both. Part quantities grow with the
    // number made, so 3 per piece becomes 12 for 4 pieces.
    const body = {
      ...part(name, made),
      bizDate: time,
      storeId,
      [`${kind}Fee`]: index % 2 ? 0 : 15,
      accountId: index % 2 ? 0 : walletOf(ground, storeId),
      operatorId: random.pick(staff),
      items: parts.map(([component, qty]) => part(component, qty * made)),
    }
    const record = saveAssembly(books, kind, new Input(body), author(ground, time), 0, index === 4 ? 0 : 1)
    if (index === 7) record.isVoid = true
  }
  // Recipes describe a single piece, so the part quantities are used unscaled here.
  for (const [index, [name, parts]] of composites.entries()) {
    const items = parts.map(([component, qty]) => part(component, qty))
    saveRecipe(books, new Input({ ...part(name, 1), items }), moment(ground, index))
  }
}
