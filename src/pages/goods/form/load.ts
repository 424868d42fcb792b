/*
 * Turns a stored goods into the state that the form edits. Each stored SKU is read first, then the
 * batches, which come as one list for the whole goods, are handed to their SKUs. The result fills
 * either the single SKU or the variants, and variants are finally matched to the spec groups.
 * Missing fields get the form's blanks, and the record itself is kept as `stored`.
 */
import type { Goods, Sku } from '@/api/records'
import { splitPictures } from '@/components/attachment-strip/pictures'
import { formatDateFromSeconds } from '@/utils/dates'
import { newGoodsForm, newSku, orUnset, type FormSku, type GoodsForm, type LevelPrices } from './record'
import { readUnitLinks } from './units'
import { rebuildSkus } from './variants'

/**
 * Levels keep their keys even when unset: { 3: 0, 5: 12 } becomes { 3: null, 5: 12 }.
 */
const readTiers = (tierPrices: Record<string, number> | undefined): LevelPrices =>
  Object.fromEntries(Object.entries(tierPrices ?? {}).map(([level, price]) => [level, orUnset(price)]))

/**
 * Takes barcode and prices from the main unit's row alone. `followedCost` stays null, so a stored
 * cost above 0 isn't mistaken for one that follows the purchase price.
 */
function readSku(sku: Partial<Sku>, unitId: number): FormSku {
  const main = sku.prices?.find((price) => price.unitId === unitId)
  return {
    ...newSku(sku.specValueIds),
    code: main?.code ?? '',
    barcode: main?.barcode ?? '',
    purchasePrice: orUnset(main?.purchasePrice),
    tierPrices: readTiers(main?.tierPrices),
    warehouses: Object.fromEntries(
      (sku.stockRows ?? []).map((row) => [
        row.warehouseId,
        {
          stock: orUnset(row.stock),
          cost: orUnset(row.cost),
          minStock: orUnset(row.minStock),
          safetyStock: orUnset(row.safetyStock),
          maxStock: orUnset(row.maxStock),
        },
      ]),
    ),
  }
}

/** A stored goods in the form. */
export function readGoods(goods: Goods): GoodsForm {
  const { unitId = 0, skus = [], batchData = [], specs = [] } = goods
  const isMulti = goods.enableMultiSpec === 1
  // Must keep the order of `skus`: batches find their SKU here by its index there.
  const read = skus.map((sku) => readSku(sku, unitId))
  for (const batch of batchData) {
    // Without variants there is one SKU, whatever its id.
    const sku = read[isMulti ? skus.findIndex(({ id }) => id === batch.skuId) : 0]
    // A batch whose SKU isn't found gets index -1, hence undefined, and is left out.
    sku?.batches.push({
      warehouseId: batch.warehouseId,
      batchNo: batch.batchNo ?? '',
      productionDay: batch.productionDate > 0 ? formatDateFromSeconds(batch.productionDate, '') : '',
      qty: orUnset(batch.qty),
    })
  }
  const single = isMulti ? newSku() : { ...(read[0] ?? newSku()), valueIds: [] }
  // Only the first flagged group keeps its pictures switched on; -1 matches no group.
  const withPictures = specs.findIndex(({ hasImage }) => hasImage === 1)
  const form: GoodsForm = {
    ...newGoodsForm(),
    id: goods.id,
    name: goods.name ?? '',
    status: goods.status === 0 ? 0 : 1,
    categoryId: goods.categoryId ?? 0,
    supplierId: goods.supplierId ?? 0,
    pictures: splitPictures(goods.image),
    remark: goods.remark ?? '',
    spec: goods.spec ?? '',
    unitId,
    enableMultiUnit: goods.enableMultiUnit === 1,
    subUnits: readUnitLinks(goods.unitLinks ?? [], unitId),
    saleUnitId: goods.saleUnitId ?? 0,
    purchaseUnitId: goods.purchaseUnitId ?? 0,
    unitPrices: isMulti
      ? []
      : (skus[0]?.prices ?? [])
          .filter((price) => price.unitId > 0 && price.unitId !== unitId)
          .map((price) => ({
            unitId: price.unitId,
            barcode: price.barcode ?? '',
            purchasePrice: orUnset(price.purchasePrice),
            tierPrices: readTiers(price.tierPrices),
            followed: {},
          })),
    enableMultiSpec: isMulti,
    groups: specs.map(({ specId, valueIds = [], specImages }, at) => ({
      specId,
      valueIds: [...valueIds],
      hasImage: at === withPictures,
      images: { ...specImages },
    })),
    single,
    variants: isMulti ? read : [],
    enableSerial: goods.enableSerial === 1,
    enableBatch: goods.enableBatch === 1,
    enableShelfLife: goods.enableShelfLife === 1,
    shelfLifeDays: orUnset(goods.shelfLifeDays),
    expiryWarnEnabled: (goods.expiryWarnDays ?? 0) > 0,
    expiryWarnDays: orUnset(goods.expiryWarnDays),
    enableStockWarning: goods.enableStockWarning === 1,
    attrs: (goods.attrs ?? []).map((attr) => ({ ...attr })),
    stored: { ...goods, skus },
  }
  // Needs groups and variants in place. Combinations without a stored SKU get a blank one, and
  // SKUs that fit no combination drop out of `variants`.
  if (isMulti) rebuildSkus(form)
  return form
}
