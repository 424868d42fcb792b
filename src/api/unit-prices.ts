import { roundToCents } from '@/utils/numbers'
import type { PricedUnit, SkuList, SkuRow } from './records'

const isPriced = ({ tierPrices = {} }: PricedUnit) => Object.values(tierPrices).some((price) => price > 0)

/**
 * A unit that was never priced costs what is in it. Goods with variants have prices for their main unit
 * alone: their boxes would be bought and sold for nothing.
 */
export function priceUnits<Row extends Partial<SkuRow> | null>(row: Row): Row {
  const main = row?.units?.find(({ isMain }) => isMain)
  if (!row || !main) return row
  const units = row.units!.map((unit) => {
    const times = (unit.rate ?? 1) / (main.rate || 1)
    const worth = (price = 0) => roundToCents(price * times)
    return {
      ...unit,
      purchasePrice: unit.purchasePrice || worth(main.purchasePrice),
      tierPrices: isPriced(unit)
        ? unit.tierPrices
        : Object.fromEntries(
            Object.entries(main.tierPrices ?? {}).map(([level, price]) => [level, worth(price)]),
          ),
    }
  })
  return { ...row, units }
}

export const priceAllUnits = (reply: SkuList | null): SkuList | null =>
  reply?.list ? { ...reply, list: reply.list.map(priceUnits) } : reply
