import { shallowRef } from 'vue'
import { askWhile } from '@/utils/request-gate'
import type { PickerStockMap } from './types'

/** What one request may ask for. */
const LOT = 200

/**
 * Stock figures of one warehouse, asked for as goods are loaded and never for the whole catalogue.
 * `read` gives the figures of some ids; one that is missing there has none in stock.
 */
export function usePickerStocks(options: {
  tag: string
  warehouseId: () => number
  /** Without a warehouse there is nothing to ask; else 0 stands for all of them. */
  needsWarehouse?: boolean
  read: (ids: number[], warehouseId: number) => Promise<Map<number, number>>
  onChange?: (stocks: PickerStockMap) => void
}) {
  const stocks = shallowRef<PickerStockMap>({})

  async function ask(wanted: readonly number[]) {
    const ids = [...new Set(wanted)].filter((id) => id > 0)
    const place = options.warehouseId()
    const isPlace = () => place === options.warehouseId()
    if (!ids.length || (options.needsWarehouse && place <= 0)) return
    try {
      for (let at = 0; at < ids.length; at += LOT) {
        const lot = ids.slice(at, at + LOT)
        const found = await askWhile(isPlace, () => options.read(lot, place))
        // A reply for the warehouse before says nothing about this one.
        if (!isPlace()) return
        const figures = lot.map((id) => [String(id), found.get(id) ?? 0] as const)
        stocks.value = { ...stocks.value, ...Object.fromEntries(figures) }
      }
      options.onChange?.(stocks.value)
    } catch (error) {
      if (!isPlace()) return
      console.warn(`[${options.tag}]`, error)
    }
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
