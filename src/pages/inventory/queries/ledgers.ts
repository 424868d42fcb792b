/*
 * Raw ledger rows become what the stock and cost ledgers show, and the figures of their head are
 * worked out. Both row builders share one part for date, source and balance, then add their own
 * kind and signed text. The source kept there has the shape that the lookup of a document's page
 * takes, so a row can be followed to what caused it.
 */
import type { StockCostRow, StockFlowRow } from '@/api/records'
import type { Route } from '@/routes'
import { formatDayHeading } from '@/utils/dates'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'

const OPENING = 1
const OUT = 2

/** The document that moved the stock, by its kind. */
const documents: Partial<Record<number, Route>> = {
  2: 'pages/purchase/order-detail',
  3: 'pages/purchase/purchase-return-detail',
  4: 'pages/sales/sale-order-detail',
  5: 'pages/sales/sale-return-detail',
  6: 'pages/inventory/stocktake-detail',
  7: 'pages/inventory/transfer-detail',
  8: 'pages/inventory/assembly-detail',
  9: 'pages/inventory/disassembly-detail',
}

/**
 * Null for an id of 0 and for a kind that is not in the table, such as 1 (opening) or 10.
 */
export const sourceDocument = ({ type, id }: { type: number; id: number }): Route | null =>
  (id > 0 && documents[type]) || null

const toHead = (row: Partial<StockFlowRow & StockCostRow>) => ({
  /** What was there before everything has no day. */
  dateText: formatDayHeading(row.bizDate, '期初'),
  source: { type: row.sourceType ?? 0, id: row.sourceId ?? 0 },
  sourceName: row.sourceName ?? '',
  sourceNo: row.sourceNo ?? '',
  balance: row.balanceQty ?? 0,
})

export function buildFlowRow(row: Partial<StockFlowRow>) {
  // The opening kind is tested first, so its change type doesn't matter. Anything else that isn't
  // marked as out counts as in, also when the change type is absent.
  const kind = row.sourceType === OPENING ? 'opening' : row.changeType === OUT ? 'out' : 'in'
  const sign = { opening: '', out: '- ', in: '+ ' }[kind]
  return { ...toHead(row), kind, text: sign + formatQtyText(row.quantity ?? 0) }
}

export function buildCostRow(row: Partial<StockCostRow>) {
  const { inQty = 0, outQty = 0, inTotalCost = 0, outTotalCost = 0 } = row
  // The incoming quantity decides first: a row with both quantities shows only its incoming cost.
  const isIn = inQty > 0
  const text = outQty > 0 ? `-${formatMoneyText(outTotalCost)}` : formatMoneyText(0)
  return {
    ...toHead(row),
    kind: isIn ? 'in' : 'out',
    text: isIn ? `+${formatMoneyText(inTotalCost)}` : text,
    unitCost: formatMoneyText(row.balanceUnitCost ?? 0),
    totalCost: formatMoneyText(row.balanceTotalCost ?? 0),
  }
}

export type ShownFlow = ReturnType<typeof buildFlowRow>
export type ShownCost = ReturnType<typeof buildCostRow>

interface Place {
  warehouseId: number
  stock: number
  cost: number
  stockValue: number
}

/** The head's three figures: of one warehouse, or of all of them (0). */
export function headerFigures(places: Place[], totals: { qty: number; value: number }, warehouseId: number) {
  // For 0 the result isn't used: the totals are taken, and 100 of value over 8 pieces gives a cost
  // of 12.50. A warehouse that isn't listed shows zeros instead of the totals.
  const place = places.find((listed) => listed.warehouseId === warehouseId)
  const { qty, cost, value } =
    warehouseId > 0
      ? { qty: place?.stock ?? 0, cost: place?.cost ?? 0, value: place?.stockValue ?? 0 }
      : { ...totals, cost: totals.qty > 0 ? totals.value / totals.qty : 0 }
  return { qty: formatQtyText(qty), cost: formatMoneyText(cost), value: formatMoneyText(value) }
}
