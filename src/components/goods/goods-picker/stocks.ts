import { shallowRef } from 'vue'
import type { Extra } from '@/api/call'
import { fetchSkuStocks } from '@/api/inventory'
import { fetchPackageStocks } from '@/api/packages'
import { askWhile } from '@/utils/request-gate'
import type { PickerStockMap } from './types'

/** What one request may ask for. */
const LOT = 200

interface StockReading {
  tag: string
  /** For packages 0 stands for all of them. */
  warehouseId: number
  /** Of SKUs, or of packages. */
  ids: readonly number[]
  ofPackages?: boolean
  /** Gets the figures lot by lot. What the service leaves out has none in stock. */
  take(stocks: PickerStockMap): void
  /** No more once another warehouse was chosen: a reply for the one before says nothing about it. */
  isWanted?(): boolean
  extra?: Extra
}

/** False when not every figure came. */
export async function readStockFigures(reading: StockReading): Promise<boolean> {
  const { tag, warehouseId, ofPackages, take, isWanted = () => true, extra } = reading
  const ids = [...new Set(reading.ids)]
  const read = ofPackages ? fetchPackageStocks : fetchSkuStocks
  try {
    for (let at = 0; at < ids.length; at += LOT) {
      const lot = ids.slice(at, at + LOT)
      const reply = await askWhile(isWanted, () => read(warehouseId, lot, extra))
      if (!isWanted()) return false
      const stocks: PickerStockMap = Object.fromEntries(lot.map((id) => [id, 0]))
      // One id may come in several rows.
      for (const row of reply?.list ?? []) {
        const id = 'packageId' in row ? row.packageId : row.skuId
        if (id in stocks) stocks[id]! += row.stock ?? 0
      }
      take(stocks)
    }
    return true
  } catch (error) {
    if (isWanted()) console.warn(`[${tag}]`, error)
    return false
  }
}

/** Stock figures of one warehouse, asked for as goods are loaded and never for the whole catalogue. */
export function usePickerStocks(options: {
  tag: string
  warehouseId: () => number
  ofPackages?: boolean
  onChange?: (stocks: PickerStockMap) => void
}) {
  const { tag, ofPackages, onChange } = options
  const stocks = shallowRef<PickerStockMap>({})

  async function ask(wanted: readonly number[]) {
    const ids = wanted.filter((id) => id > 0)
    const warehouseId = options.warehouseId()
    if (!ids.length || (!ofPackages && warehouseId <= 0)) return
    const isComplete = await readStockFigures({
      ...{ tag, warehouseId, ids, ofPackages },
      isWanted: () => warehouseId === options.warehouseId(),
      take: (lot) => (stocks.value = { ...stocks.value, ...lot }),
    })
    if (isComplete) onChange?.(stocks.value)
  }

  return {
    stocks,
    ask,
    askMissing: (ids: readonly number[]) => ask(ids.filter((id) => stocks.value[id] === undefined)),
    /** Another warehouse: no figure holds any more. */
    askAnew(ids: readonly number[]) {
      stocks.value = {}
      return ask(ids)
    },
  }
}
