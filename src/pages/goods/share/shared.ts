/*
 * Prepares shared goods for display to customers. `toShareCard` evens out the SKUs, then derives
 * the kind, units, prices and texts of a card from them. Prices pass through `priceOrNone`, or are
 * tested for zero beforehand, so that a missing one reads as a dash. The card keeps its evened
 * SKUs, from which `priceInUnit` gives a price once a unit is chosen.
 */
import type { ShareCodeView, SharedGoods, ShopInfo } from '@/api/records'
import { STORAGE_KEYS } from '@/config'
import { readStoredJson } from '@/utils/storage'

/** Stands for a picture that is missing. */
export const NO_PICTURE = '/static/images/common/goods-fallback.png'

/** Goods that were ticked to be shared. */
export interface GoodsSharePick {
  id: number
  name: string
  image: string
  price: number
  unitName: string
}

export function readSharePicks(): GoodsSharePick[] {
  const stored = readStoredJson<GoodsSharePick[]>(STORAGE_KEYS.sharePicks)
  // Anything stored that is not a list counts as no picks, and entries without a positive id are
  // dropped.
  return Array.isArray(stored) ? stored.filter(({ id }) => id > 0) : []
}

/** "--" stands for none. */
export const shopPhoneOf = (shop: Partial<ShopInfo> | null): string =>
  (shop?.headerPhone === '--' ? '' : shop?.headerPhone) || (shop?.mobile ?? '')

type SharedList = NonNullable<ShareCodeView['goods']>
type SharedSku = NonNullable<SharedGoods['skus']>[number]

/** "颜色：红,蓝|尺码：S,M" varies in colour and size. */
export const parseSpecNames = (text = ''): string[] =>
  text
    .split('|')
    .map((piece) => piece.split(/[：:]/)[0]!.trim())
    .filter(Boolean)

/**
 * The first unit speaks for the whole SKU; 0 when it has no units or no price.
 */
const firstPrice = ({ units }: SharedSku) => units[0]?.price ?? 0

/** What has no price comes as 0: no customer should read that it costs nothing. */
export const NO_PRICE = '--'
const priceOrNone = (price: number) => (price > 0 ? price.toFixed(2) : NO_PRICE)

export interface GoodsShareCard {
  id: number
  name: string
  image: string
  kind: 'none' | 'single' | 'multi'
  chips: string[]
  specText: string
  barcode: string
  priceText: string
  /** On the page of the one goods. */
  priceLine: string
  units: Array<{ unitId: number; unitName: string }>
  skus: SharedSku[]
}

export function toShareCard(item: Partial<SharedGoods>): GoodsShareCard {
  // From here on each SKU has a `units` array and a barcode, its first unit's before its own.
  const skus = (item.skus ?? []).map((sku) => ({
    ...sku,
    units: sku.units ?? [],
    barcode: sku.units?.[0]?.barcode ?? sku.barcode ?? '',
  }))
  const first = skus[0]
  // Several SKUs count as variants even when the flag is not set.
  const isMulti = item.enableMultiSpec === 1 || skus.length > 1
  // "single" is one SKU with a key of its own, "none" one without, or no SKU at all.
  const kind = isMulti ? 'multi' : first?.skuKey ? 'single' : 'none'
  const names = parseSpecNames(item.specNames)

  // Units of all SKUs, each id once, in the order they are met; the first name found for an id
  // stays.
  const units = new Map<number, { unitId: number; unitName: string }>()
  for (const { unitId, unitName } of skus.flatMap((sku) => sku.units)) {
    if (!units.has(unitId)) units.set(unitId, { unitId, unitName: unitName || '默认' })
  }
  // Keeps the map from being empty, which reading its first entry below relies on.
  if (!units.size) units.set(0, { unitId: 0, unitName: '默认' })

  // Unpriced SKUs are left out, or one of them would pull the lowest price down to 0.
  const priced = skus.map(firstPrice).filter((price) => price > 0)
  // Also replaces a `priceText` that starts at zero: "0.00 ~ 12.50" parses as 0, so with SKUs at 0
  // and 12.5 the card says 12.50.
  const lowest = priced.length ? Math.min(...priced) : 0
  // The bounds that came with the goods go first, each by itself; one that is 0 or missing is
  // worked out from the SKUs.
  const least = (item.priceMin ?? 0) > 0 ? item.priceMin! : lowest
  // The 0 covers a list without prices, where `Math.max` alone would give -Infinity.
  const most = (item.priceMax ?? 0) > 0 ? item.priceMax! : Math.max(0, ...priced)
  // The range is given per first unit, the same one that `firstPrice` reads in the first SKU that
  // has units.
  const unit = [...units.values()][0]!.unitName
  return {
    id: item.id ?? 0,
    name: item.name ?? '',
    image: first?.image || (item.image ?? ''),
    kind,
    chips: { multi: names, single: [first?.skuKey ?? ''], none: [] }[kind],
    specText: kind === 'single' ? first!.skuKey : kind === 'multi' ? names.join(' / ') : (item.spec ?? ''),
    barcode: isMulti ? '' : (first?.barcode ?? ''),
    priceText: Number.parseFloat(item.priceText || '0') === 0 ? priceOrNone(lowest) : item.priceText!,
    priceLine:
      isMulti && most > least
        ? `¥${least.toFixed(2)} ~ ¥${most.toFixed(2)} /${unit}`
        : `${least > 0 ? '¥' : ''}${priceOrNone(least)}`,
    units: [...units.values()],
    skus,
  }
}

/** In the chosen unit; a SKU that isn't sold in it shows its first. Boxes of variants are seldom priced. */
export function priceInUnit({ units }: SharedSku, unitId: number): string {
  // The fallback is for a missing unit, not a missing price: a unit that is there at 0 gives the
  // dash. A SKU without units gives it too.
  const unit = units.find((other) => other.unitId === unitId) ?? units[0]
  return priceOrNone(unit?.price ?? 0)
}

/**
 * With one of the two names missing the other stands alone, without brackets; with neither the
 * line is empty.
 */
export const levelLine = ({ levelName = '', customerName = '' }: Partial<SharedList>): string =>
  levelName && customerName ? `${levelName}（${customerName}）` : levelName || customerName
