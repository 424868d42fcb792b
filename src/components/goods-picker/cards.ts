import type { PackageRow, PriceLevel } from '@/api/records'
import { findRetailLevel, tierPriceAt } from '@/utils/price-levels'
import { filterNamedUnits, findMainUnit, formatMultiUnitQty, sortUnitsByRate } from '@/utils/units'
import type { PickerMode } from './modes'
import type {
  GoodsCard,
  GoodsPickerCard,
  GoodsSkuRow,
  PackageCard,
  PickerStockMap,
  PickerViewItem,
} from './types'

/** What the texts of the cards depend on besides their goods. */
export interface CardContext {
  mode: PickerMode
  plainQty: boolean
  levelId: number
  levels: readonly PriceLevel[]
  stocks: PickerStockMap
}

function priceOf(sku: GoodsSkuRow, { mode, levelId, levels }: CardContext): number {
  const unit = findMainUnit(sku)
  if (!mode.isSale) return unit?.purchasePrice ?? 0
  const price = tierPriceAt(unit, levelId)
  return price > 0 ? price : tierPriceAt(unit, findRetailLevel(levels))
}

/** Undefined until the stock of every SKU is known. */
function stockOf(skus: GoodsSkuRow[], stocks: PickerStockMap): number | undefined {
  let sum = 0
  for (const { skuId } of skus) {
    const stock = stocks[skuId]
    if (stock === undefined) return undefined
    sum += stock
  }
  return sum
}

function buildCard(rows: readonly GoodsSkuRow[], skuIndexes: number[], context: CardContext): GoodsCard {
  const [firstSkuIndex = 0] = skuIndexes
  const first = rows[firstSkuIndex]!
  const multiSku = skuIndexes.length > 1
  const isManaged = [first.enableSerial, first.enableShelfLife, first.enableBatch].includes(1)
  const stock = stockOf(
    skuIndexes.map((index) => rows[index]!),
    context.stocks,
  )
  const [smallest] = sortUnitsByRate(filterNamedUnits(first.units))
  return {
    isPkg: 0,
    goodsId: first.goodsId,
    name: first.name,
    image: first.skuImage || first.image,
    multiSku,
    tagSerial: first.enableSerial === 1,
    tagShelf: first.enableShelfLife === 1,
    tagBatch: first.enableBatch === 1,
    skuIndexes,
    firstSkuIndex,
    firstSkuId: first.skuId,
    specText: `${first.skuKey || first.spec || ''}${multiSku ? ` 等${skuIndexes.length}种规格` : ''}`,
    priceText: priceOf(first, context).toFixed(2),
    stockLabel:
      stock === undefined ? '' : `库存 ${formatMultiUnitQty(first.units, stock, smallest?.unitId ?? 0)}`,
    isSoldOut: stock !== undefined && stock <= 0,
    addedCount: 0,
    qtyDisplay: '',
    canStepper: multiSku || (isManaged && !context.plainQty) ? 0 : 1,
  }
}

/**
 * One card for each goods, in the order of its first SKU. While more rows are to come the last goods waits:
 * a page may have ended among its SKUs, and a tap would take it for goods with one.
 */
export function buildGoodsCards(
  rows: readonly GoodsSkuRow[],
  isComplete: boolean,
  context: CardContext,
): GoodsCard[] {
  const groups = new Map<number, number[]>()
  for (const [index, { goodsId }] of rows.entries()) {
    const group = groups.get(goodsId)
    if (group) group.push(index)
    else groups.set(goodsId, [index])
  }
  if (!isComplete) groups.delete(rows.at(-1)?.goodsId ?? 0)
  return [...groups.values()].map((skuIndexes) => buildCard(rows, skuIndexes, context))
}

/** At the party's level, or at the retail level for a party without one. */
function packagePrice(row: PackageRow, { levelId, levels }: CardContext): number {
  const price = tierPriceAt(row, levelId > 0 ? levelId : findRetailLevel(levels))
  if (price > 0) return price
  return row.retailPrice > 0 ? row.retailPrice : (row.wholesalePrice ?? 0)
}

export function buildPackageCards(
  rows: readonly PackageRow[],
  hidesSoldOut: boolean,
  context: CardContext,
  stocks: PickerStockMap,
): PackageCard[] {
  return rows
    .filter(({ id }) => !hidesSoldOut || (stocks[id] ?? 1) > 0)
    .map((row) => {
      const stock = stocks[row.id]
      return {
        isPkg: 1,
        goodsId: 0,
        pkgId: row.id,
        name: row.name,
        image: (row.image ?? '').split(',')[0]!.trim(),
        specText: row.itemsDesc ?? '',
        priceText: packagePrice(row, context).toFixed(2),
        stockLabel: stock === undefined ? '' : `可售 ${stock}${row.unitName ?? ''}`,
        isSoldOut: stock !== undefined && stock <= 0,
        addedCount: 0,
        qtyDisplay: '0',
        canStepper: 1,
        unitId: row.unitId ?? 0,
        unitName: row.unitName ?? '',
        tierPrices: row.tierPrices ?? {},
        retailPrice: row.retailPrice ?? 0,
        wholesalePrice: row.wholesalePrice ?? 0,
      }
    })
}

/** The packages stand where the goods ended when they came; goods that are loaded later follow them. */
export function insertPackageCards(
  goods: readonly GoodsCard[],
  packages: readonly PackageCard[],
  position: number,
): GoodsPickerCard[] {
  const at = position >= 0 && position <= goods.length ? position : goods.length
  return [...goods.slice(0, at), ...packages, ...goods.slice(at)]
}

/** How much of something the document holds, and how much of that is in its first line. */
interface Taken {
  sum: number
  first: number
  /** Of its lines; empty when they differ. */
  unit: string
}

export interface TakenGoods {
  skus: Map<number, Taken>
  packages: Map<number, Taken>
}

export function countTaken(items: readonly PickerViewItem[]): TakenGoods {
  const taken: TakenGoods = { skus: new Map(), packages: new Map() }
  for (const { isPackage, packageId = 0, skuId = 0, quantity = 0, unitName: unit = '' } of items) {
    const [map, id] = isPackage === 1 ? [taken.packages, packageId] : [taken.skus, skuId]
    const known = map.get(id)
    if (!known) map.set(id, { sum: quantity, first: quantity, unit })
    else {
      known.sum += quantity
      if (known.unit !== unit) known.unit = ''
    }
  }
  return taken
}

export function countCard(card: GoodsPickerCard, rows: readonly GoodsSkuRow[], taken: TakenGoods): number {
  if (card.isPkg) return taken.packages.get(card.pkgId)?.sum ?? 0
  let sum = 0
  for (const index of card.skuIndexes) sum += taken.skus.get(rows[index]?.skuId ?? 0)?.sum ?? 0
  return Number(sum.toFixed(6))
}

/** What a card counts in when that isn't the unit of its stock and price: one more of a carton is a carton. */
export function otherUnit(card: GoodsPickerCard, rows: readonly GoodsSkuRow[], taken: TakenGoods): string {
  if (card.isPkg || card.multiSku) return ''
  const unit = taken.skus.get(card.firstSkuId)?.unit ?? ''
  return unit === findMainUnit(rows[card.firstSkuIndex])?.unitName ? '' : unit
}

/**
 * The host sets the first line. Goods may stand on several, in other units or warehouses: what those hold
 * is not counted twice.
 */
export function quantityOfFirstLine(card: GoodsPickerCard, wanted: number, taken: TakenGoods): number {
  const held = card.isPkg ? taken.packages.get(card.pkgId) : taken.skus.get(card.firstSkuId)
  return held ? Number((wanted - held.sum + held.first).toFixed(6)) : wanted
}
