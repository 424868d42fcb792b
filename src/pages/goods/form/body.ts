/*
 * Turns the goods form into the body that is sent for saving, with the questions that are asked
 * around saving. buildGoodsBody takes the SKUs that skusOf gives, builds prices and stock rows for
 * each, and sums those rows into the total stock. For stored goods, buildChangedBody runs the same
 * conversion on the goods as opened and as they are now, so that three bodies of one shape can be
 * merged. findProblem isn't called by the builders: a body can be built from an incomplete form,
 * and the caller has to ask first.
 */
import type { Flag, Goods, GoodsAttr, GoodsBody, SkuPrice, SkuStock } from '@/api/records'
import { dayStartSeconds } from '@/utils/dates'
import { mergeChanges } from '@/utils/merge-changes'
import { BRAND, readAttribute } from './facts'
import { readGoods } from './load'
import { skusOf, type FormSku, type GoodsForm, type GoodsLists, type LevelPrices } from './record'
import { figuresAt, findRepeatedSerial, hasBatches, stockAt } from './stock'
import { buildUnitLinks, subUnitLinks, usualUnit } from './units'
import { activeGroups, skuKey, skuText, storedSku } from './variants'

const flag = (isOn: boolean): Flag => (isOn ? 1 : 0)
/**
 * Cuts off parts of a day: 9.7 becomes 9. A null, or a setting that is off, becomes 0.
 */
const wholeDays = (isOn: boolean, days: number | null) => (isOn && days ? Math.floor(days) : 0)

/** What keeps the goods from being saved; empty when nothing does. */
export function findProblem(form: GoodsForm): string {
  // The first problem found is the only one told, so the order here is the order in which the user
  // is asked.
  if (!form.name.trim()) return '请输入商品名称'
  if (!form.unitId) return '请选择单位'
  if (form.enableMultiSpec) {
    if (!activeGroups(form.groups).length) return '请配置至少一个规格值'
    if (!form.variants.length) return '规格组合为空'
  }
  if (form.enableShelfLife) {
    // Half a day is refused as well, since wholeDays would cut 0.5 down to 0.
    if ((form.shelfLifeDays ?? 0) < 1) return '已开启保质期，请填写保质期天数'
    if (form.expiryWarnEnabled && (form.expiryWarnDays ?? 0) < 1) {
      return '已开启保质期预警，请填写提前预警天数'
    }
  }
  // Serials typed before tracking was switched off stay in the form and must not block saving. An
  // empty result falls through the && below as "no problem".
  const repeated = form.enableSerial ? findRepeatedSerial(form) : ''
  return repeated && `序列号【${repeated}】重复，请检查`
}

/**
 * An empty price becomes 0, while a level without an entry stays absent.
 */
const buildTiers = (prices: LevelPrices) =>
  Object.fromEntries(Object.entries(prices).map(([level, price]) => [level, price ?? 0]))

/**
 * Prices of one SKU, the main unit first, then further units, then stored prices of units that the
 * form doesn't send.
 */
function buildPrices(form: GoodsForm, sku: FormSku, lists: GoodsLists): SkuPrice[] {
  const { unitId, enableMultiSpec } = form
  const code = sku.code.trim()
  // Whoever saw an empty box has said that there is no price.
  const shown = enableMultiSpec ? {} : Object.fromEntries(lists.levels.map(({ id }) => [id, null]))
  // The SKU's own prices are spread over the nulls of the shown levels. With levels 1 and 2 shown,
  // { 1: 3.333, 9: 4 } is sent as { 1: 3.333, 2: 0, 9: 4 }: level 9 has no box and keeps its
  // price.
  const main = {
    unitId,
    purchasePrice: sku.purchasePrice ?? 0,
    code,
    barcode: sku.barcode.trim(),
    tierPrices: buildTiers({ ...shown, ...sku.tierPrices }),
  }
  const links = enableMultiSpec ? [] : subUnitLinks(form)
  const further = links.flatMap((link) => {
    const row = form.unitPrices.find((prices) => prices.unitId === link.unitId)
    // A linked unit without a price row isn't sent from here, so a stored price of it still gets
    // through below.
    if (!row) return []
    const { purchasePrice, barcode, tierPrices } = row
    return {
      unitId: link.unitId,
      purchasePrice: purchasePrice ?? 0,
      code,
      barcode: barcode.trim(),
      tierPrices: buildTiers(tierPrices),
    }
  })
  const sent = [main, ...further]
  // Without these, switching further units off would drop their stored prices and barcodes on
  // saving. They take the SKU's present code, as all prices of a SKU share it.
  const rest = (storedSku(form, sku)?.prices ?? [])
    .filter((price) => !sent.some((own) => own.unitId === price.unitId))
    .map(({ unitId: unit, purchasePrice, barcode, tierPrices }) => ({
      unitId: unit,
      purchasePrice: purchasePrice ?? 0,
      code,
      barcode: barcode ?? '',
      tierPrices: tierPrices ?? {},
    }))
  return [...sent, ...rest]
}

/**
 * Gives one row for each listed warehouse, also where nothing was typed.
 */
const buildStock = (form: GoodsForm, sku: FormSku, { warehouses }: GoodsLists): SkuStock[] =>
  warehouses.map(({ id }) => {
    const { cost, minStock, safetyStock, maxStock } = figuresAt(sku, id)
    // While warnings are off the three limits go out as 0, whatever the form still holds.
    const isWarned = form.enableStockWarning
    return {
      warehouseId: id,
      stock: stockAt(form, sku, id),
      cost: cost ?? 0,
      minStock: (isWarned && minStock) || 0,
      safetyStock: (isWarned && safetyStock) || 0,
      maxStock: (isWarned && maxStock) || 0,
    }
  })

/** Values of attributes that the shop has disabled go back as they came. */
function buildAttrs(form: GoodsForm, { attributes }: GoodsLists): GoodsAttr[] {
  // An attribute left blank is not sent at all, rather than sent with an empty value.
  const shown = attributes.flatMap((attribute) => {
    const attrValue = readAttribute(form, attribute).trim()
    return attrValue ? { attrId: attribute.id, attrName: attribute.name, attrValue } : []
  })
  return [...shown, ...form.attrs.filter(({ attrId }) => !attributes.some(({ id }) => id === attrId))]
}

/** What is saved. */
export function buildGoodsBody(form: GoodsForm, lists: GoodsLists): GoodsBody {
  const { enableMultiSpec: isMulti } = form
  const spec = isMulti ? '' : form.spec.trim()
  const rows = skusOf(form)
  // Stock drafts point to their SKU by this text, so it has to equal the skuKey of the SKU below;
  // without variants both sides use their own plain value.
  const textOf = (sku: FormSku) => (isMulti ? skuText(sku, form.groups, lists.specs) : '')
  const skus = rows.map((sku) => ({
    skuKey: isMulti ? textOf(sku) : spec,
    specValueIds: [...sku.valueIds],
    status: 1 as const,
    prices: buildPrices(form, sku, lists),
    stockRows: buildStock(form, sku, lists),
  }))
  const attrs = buildAttrs(form, lists)
  // Where the brand is on the form, a blank one clears the saved brand. Where it isn't, the user
  // never saw it, and the stored brand is kept.
  const hasBrand = lists.attributes.some(({ name }) => name === BRAND)
  return {
    categoryId: form.categoryId,
    // Pasted names may come in lines.
    name: form.name.trim().replace(/\s*\n\s*/g, ' '),
    status: form.status,
    spec,
    unitId: form.unitId,
    enableMultiUnit: flag(form.enableMultiUnit),
    saleUnitId: usualUnit(form, form.saleUnitId),
    purchaseUnitId: usualUnit(form, form.purchaseUnitId),
    enableMultiSpec: flag(isMulti),
    stock: skus.flatMap(({ stockRows }) => stockRows).reduce((total, { stock }) => total + stock, 0),
    enableStockWarning: flag(form.enableStockWarning),
    enableShelfLife: flag(form.enableShelfLife),
    enableBatch: flag(form.enableBatch),
    enableSerial: flag(form.enableSerial),
    shelfLifeDays: wholeDays(form.enableShelfLife, form.shelfLifeDays),
    expiryWarnDays: wholeDays(form.enableShelfLife && form.expiryWarnEnabled, form.expiryWarnDays),
    image: form.pictures.join(','),
    remark: form.remark.trim(),
    brand: hasBrand
      ? (attrs.find(({ attrName }) => attrName === BRAND)?.attrValue ?? '')
      : (form.stored?.brand ?? ''),
    supplierId: form.supplierId,
    stockRows: [],
    skus,
    attrs,
    specs: isMulti
      ? activeGroups(form.groups).map(({ specId, valueIds, hasImage, images }) => ({
          specId,
          valueIds: [...valueIds],
          hasImage: flag(hasImage),
          specImages: Object.fromEntries(
            hasImage ? valueIds.filter((id) => images[id]).map((id) => [id, images[id]!]) : [],
          ),
        }))
      : [],
    unitLinks: buildUnitLinks(form),
    snDrafts: form.enableSerial
      ? rows.flatMap((sku) =>
          lists.warehouses.flatMap(({ id }) => {
            // A warehouse without serials gets no draft.
            const sns = sku.serials[id] ?? []
            return sns.length ? { warehouseId: id, skuKey: textOf(sku), sns: [...sns] } : []
          }),
        )
      : [],
    batchData: hasBatches(form)
      ? rows.flatMap((sku) =>
          sku.batches.map(({ warehouseId, batchNo, productionDay, qty }) => ({
            warehouseId,
            skuKey: textOf(sku),
            batchNo: batchNo.trim(),
            productionDate: dayStartSeconds(productionDay),
            expiryDate: 0,
            qty: qty ?? 0,
          })),
        )
      : [],
    ...(form.id ? { id: form.id } : {}),
  }
}

/** Tells SKUs, prices, stock rows, attributes and variant groups apart within their lists. */
function keyOf(entry: unknown): string {
  // An empty list of value ids is truthy, so the one SKU of goods without variants is keyed by
  // skuKey, too.
  const { specValueIds, attrId, specId, unitId, warehouseId } = entry as Record<string, unknown>
  if (specValueIds) return skuKey(specValueIds as number[])
  return String(attrId ?? specId ?? unitId ?? warehouseId ?? entry)
}

/** What is saved of stored goods: what somebody else has changed since they were opened stays. */
export function buildChangedBody(form: GoodsForm, lists: GoodsLists, present: Goods): GoodsBody {
  const sent = buildGoodsBody(form, lists)
  // Stored goods go through the form and back so that defaults and trimming apply to them as well;
  // otherwise those would look like changes made by somebody.
  const asRead = (goods: Goods) => buildGoodsBody(readGoods(goods), lists)
  return form.stored ? mergeChanges(asRead(form.stored), sent, asRead(present), keyOf) : sent
}

/** What the goods has in stock of SKUs that it would no longer have. */
export function countLostStock({ skus }: Goods, body: GoodsBody): number {
  // SKUs are matched by their value ids, not by text. If [11] is kept and [12] has 4 in stock, the
  // answer is 4. Negative stock counts as 0 and can't offset what is lost elsewhere.
  const kept = new Set(body.skus.map(({ specValueIds }) => skuKey(specValueIds)))
  return skus
    .filter(({ specValueIds }) => !kept.has(skuKey(specValueIds ?? [])))
    .flatMap(({ stockRows }) => stockRows ?? [])
    .reduce((total, { stock }) => total + Math.max(0, stock), 0)
}
