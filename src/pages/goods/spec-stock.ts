import type { Goods, Named } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import { daysUntil, lifeStateOf, type LifeState } from '@/utils/shelf-life'

export interface ShownBatch {
  no: string
  quantity: string
  /** Empty when the batch has neither day. */
  life: { made: string; expiry: string; left: number; state: LifeState } | null
}

export interface StockPlace {
  id: number
  name: string
  stock: number
  text: string
  batches: ShownBatch[]
}

export interface SkuStockRow {
  id: number
  name: string
  stock: string
  price: string
  places: StockPlace[]
}

function describeLife(made: number, expiry: number, warnDays: number): ShownBatch['life'] {
  if (!made && !expiry) return null
  const now = Date.now() / 1000
  const share = made && expiry > made ? (expiry - now) / (expiry - made) : 1
  const state = expiry > 0 ? lifeStateOf(daysUntil(expiry), warnDays) : 'normal'
  return {
    made: formatDateFromSeconds(made),
    expiry: formatDateFromSeconds(expiry),
    left: state === 'expired' ? 0 : Math.min(1, Math.max(0, share)),
    state,
  }
}

/** Each SKU with its stock, place by place. */
export function buildSpecStockRows(goods: Goods, unit: string, warehouses: readonly Named[]): SkuStockRow[] {
  return (goods.skus ?? []).map(({ id, skuKey, prices = [], stockRows = [] }) => {
    const batches = (goods.batchData ?? []).filter(({ skuId }) => skuId === id)
    const nameOfPlace = (place: number) =>
      warehouses.find((other) => other.id === place)?.name || `仓库${place}`
    const places = stockRows.map(({ warehouseId, stock = 0 }) => ({ warehouseId, stock }))
    // A batch is shown even where the goods itself has no row.
    for (const { warehouseId } of batches) {
      if (!places.some((place) => place.warehouseId === warehouseId)) places.push({ warehouseId, stock: 0 })
    }
    return {
      id,
      name: skuKey || unit || '默认',
      stock: formatQtyText(stockRows.reduce((sum, { stock = 0 }) => sum + stock, 0)),
      price: formatMoneyText(prices[0]?.purchasePrice ?? 0),
      places: places.map(({ warehouseId, stock }) => ({
        id: warehouseId,
        name: nameOfPlace(warehouseId),
        stock,
        text: formatQtyText(stock),
        batches: batches
          .filter((batch) => batch.warehouseId === warehouseId)
          .map(({ batchNo, qty, productionDate, expiryDate }) => ({
            no: batchNo || '无批次号',
            quantity: formatQtyText(qty ?? 0),
            life: describeLife(productionDate, expiryDate, goods.expiryWarnDays),
          })),
      })),
    }
  })
}
