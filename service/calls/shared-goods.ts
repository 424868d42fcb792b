/*
 * Prices goods for a price list, stores a list as a share and builds what the share shows.
 * `shareGoods` keeps goods ids and settings but no prices, so `viewGoodsShare` works them out at
 * each opening and later price changes show. It and `priceGoods` both get a pricing function from
 * `pricesFor` and hand it to `viewGoods`, so a preview and a share follow the same price rules.
 */
import type { ShareCodeView, SharedGoods, SharePricing } from '@/api/records'
import type { Books } from '../books/books'
import { liveSkus, mainPrice, skuImage, specNames, usualLevels, type GoodsRecord } from '../books/catalogue'
import { newSecret, shopFace, type GoodsShareRecord } from '../books/printing'
import type { Call } from '../frame/call'
import { Input } from '../frame/input'
import { Refusal } from '../frame/refusal'
import { soldPrices } from '../ledgers/sales'

/** Keeps a price list as it was set, behind a code of its own. */
export function shareGoods(call: Call, expireAt: number): GoodsShareRecord {
  const { books, input } = call
  // The settings arrive as JSON inside a text field. Wrapping them in an `Input` lets them be read
  // like other fields; text that does not parse is refused before anything is stored.
  let extra = new Input({})
  try {
    extra = new Input(JSON.parse(input.text('extra', '{}')))
  } catch {
    throw new Refusal('分享设置有误')
  }
  // Ids without live goods are dropped silently. The names of the level and the customer are kept
  // as sent, so a later renaming does not reach the share.
  return books.goodsShares.put({
    id: books.nextId(),
    secret: newSecret(true),
    expireAt,
    goodsIds: input.ids('ids').filter((id) => books.goods.live(id)),
    levelId: extra.whole('level'),
    levelName: extra.text('levelName'),
    showPrice: extra.flag('showPrice'),
    from: extra.text('from'),
    customerId: extra.whole('customerId'),
    customerName: extra.text('customerName'),
  })
}

/** What a unit of a SKU costs: at a price level, or as the customer paid it last; else the retail price. */
type PriceOf = (sku: GoodsRecord['skus'][number], unitId: number, rate: number) => number

function pricesFor(books: Books, levelId: number, customerId: number): PriceOf {
  const { retail } = usualLevels(books)
  return (sku, unitId, rate) => {
    // A unit without a price entry gets an empty set of tiers, so both lookups below find nothing.
    const tiers = sku.prices.find((price) => price.unitId === unitId)?.tierPrices ?? {}
    // A level takes precedence: when one is given, the customer's past prices are not looked at.
    const own = levelId
      ? tiers[levelId]
      : customerId && soldPrices(books, customerId, rate, (line) => line.skuId === sku.id)[0]
    // `||` treats 0 as no price: a level price of 0 beside a retail price of 12 gives 12. With
    // neither, the result is 0.
    return own || tiers[retail] || 0
  }
}

function viewGoods(books: Books, goods: GoodsRecord, priceOf: PriceOf | undefined): SharedGoods {
  // The range is for the main unit, hence the rate of 1. Without a pricing function a single 0
  // stands for the prices, so both ends are 0.
  const prices = priceOf ? liveSkus(goods).map((sku) => priceOf(sku, goods.unitId, 1)) : [0]
  const [priceMin, priceMax] = [Math.min(...prices), Math.max(...prices)]
  // The set folds equal ends into one: 12 and 12 give "12.00", while 12 and 15.5 give "12.00 ~
  // 15.50".
  const range = [...new Set([priceMin, priceMax])].map((price) => price.toFixed(2)).join(' ~ ')
  return {
    id: goods.id,
    name: goods.name,
    image: goods.image.split(',')[0] ?? '',
    spec: goods.spec,
    unitName: books.units.get(goods.unitId)?.name ?? '',
    enableMultiSpec: goods.enableMultiSpec,
    priceMin,
    priceMax,
    priceText: priceOf ? range : '',
  }
}

/** Hidden prices never leave the shop. */
export function viewGoodsShare(books: Books, share: GoodsShareRecord): ShareCodeView {
  const { showPrice, levelId, levelName, customerId, customerName, from } = share
  // With prices hidden no pricing function exists at all, so the reply holds 0 and an empty text
  // instead of leaving the hiding to the page.
  const priceOf = showPrice ? pricesFor(books, levelId, customerId) : undefined
  const { phone, logo } = shopFace(books)
  const items = share.goodsIds.flatMap((id) => {
    const goods = books.goods.live(id)
    // Covers goods deleted since the sharing as well as those whose status is no longer 1; both
    // vanish from the list.
    if (goods?.status !== 1) return []
    const skus = liveSkus(goods).map((sku) => ({
      skuKey: sku.skuKey,
      image: skuImage({ goods, sku }),
      barcode: mainPrice(sku)?.barcode ?? '',
      units: goods.unitLinks.map(({ unitId, rate }) => ({
        unitId,
        unitName: books.units.get(unitId)?.name ?? '',
        barcode: sku.prices.find((price) => price.unitId === unitId)?.barcode ?? '',
        price: priceOf?.(sku, unitId, rate) ?? 0,
      })),
    }))
    return [{ ...viewGoods(books, goods, priceOf), specNames: specNames(books, goods), skus }]
  })
  const goods = { showPrice, levelId, levelName, customerName, fromName: from }
  return { goods: { ...goods, shopPhone: phone, shopLogo: logo, items } }
}

export function priceGoods({ books, input }: Call): SharePricing {
  // An unknown level becomes 0, so the price then goes by the customer or by retail, and the
  // reply's `levelId` of 0 says so.
  const level = books.priceLevels.live(input.whole('levelId'))
  const priceOf = pricesFor(books, level?.id ?? 0, input.whole('customerId'))
  // Goods are priced here whatever their status, while a share shows only those with status 1.
  const items = input.ids('ids').flatMap((id) => books.goods.live(id) ?? [])
  return {
    levelId: level?.id ?? 0,
    levelName: level?.name ?? '',
    items: items.map((goods) => viewGoods(books, goods, priceOf)),
  }
}
