import type { PackageRow, PriceLevel } from '@/api/records'
import { pickRetailLevelId, priceAtLevel, tierPriceAt } from '@/utils/price-levels'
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
  return priceAtLevel(unit, levelId, pickRetailLevelId(levels))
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
  const price = tierPriceAt(row, levelId > 0 ? levelId : pickRetailLevelId(levels))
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

/** What the document holds of something, line by line. */
type Taken = Array<{ quantity: number; unit: string }>

export interface TakenGoods {
  skus: Map<number, Taken>
  packages: Map<number, Taken>
}

export function countTaken(items: readonly PickerViewItem[]): TakenGoods {
  const taken: TakenGoods = { skus: new Map(), packages: new Map() }
  for (const { isPackage, packageId = 0, skuId = 0, quantity = 0, unitName: unit = '' } of items) {
    const [map, id] = isPackage === 1 ? [taken.packages, packageId] : [taken.skus, skuId]
    const known = map.get(id)
    if (known) known.push({ quantity, unit })
    else map.set(id, [{ quantity, unit }])
  }
  return taken
}

const sumOf = (lines: Taken = []) => lines.reduce((sum, { quantity }) => sum + quantity, 0)

export function countCard(card: GoodsPickerCard, rows: readonly GoodsSkuRow[], taken: TakenGoods): number {
  if (card.isPkg) return sumOf(taken.packages.get(card.pkgId))
  let sum = 0
  for (const index of card.skuIndexes) sum += sumOf(taken.skus.get(rows[index]?.skuId ?? 0))
  return Number(sum.toFixed(6))
}

/** The unit that a card's stock and price are told in. */
const unitOf = (card: GoodsPickerCard, rows: readonly GoodsSkuRow[]) =>
  card.isPkg ? '' : findMainUnit(rows[card.firstSkuIndex])?.unitName

/** What a card counts in when that is another unit: one more of a carton is a carton. */
export function otherUnit(card: GoodsPickerCard, rows: readonly GoodsSkuRow[], taken: TakenGoods): string {
  const lines = card.isPkg || card.multiSku ? [] : (taken.skus.get(card.firstSkuId) ?? [])
  const unit = lines[0]?.unit ?? ''
  return unit === unitOf(card, rows) || lines.some((line) => line.unit !== unit) ? '' : unit
}

/**
 * The host sets one line: that in the card's own unit, else the first. What others hold, in other units or
 * warehouses, is not counted twice.
 */
export function quantityOfSetLine(
  card: GoodsPickerCard,
  rows: readonly GoodsSkuRow[],
  wanted: number,
  taken: TakenGoods,
): number {
  const lines = (card.isPkg ? taken.packages.get(card.pkgId) : taken.skus.get(card.firstSkuId)) ?? []
  const set = lines.find(({ unit }) => unit === unitOf(card, rows)) ?? lines[0]
  return Number((wanted - sumOf(lines) + (set?.quantity ?? 0)).toFixed(6))
}
