import type { StockCostRow, StockFlowRow } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'

const money = (value = 0) => formatMoneyText(value)
const qty = (value = 0) => formatQtyText(value)

const toHead = (item: Partial<StockFlowRow & StockCostRow>) => ({
  id: item.id ?? 0,
  sourceName: item.sourceName ?? '',
  sourceNo: item.sourceNo ?? '',
  skuKey: item.skuKey ?? '',
  dateText: formatDateFromSeconds(item.bizDate),
})

export function toFlowRow(item: Partial<StockFlowRow>) {
  const kind = { 1: 'in', 2: 'out' }[item.changeType ?? 0] ?? 'other'
  return {
    ...toHead(item),
    warehouseName: item.warehouseName ?? '',
    kind,
    changeText: item.changeText ?? { in: '增加', out: '减少' }[kind] ?? '',
    qtyText: (kind === 'out' ? '-' : '+') + qty(item.quantity),
    unitCost: money(item.unitCost),
    totalCost: money(item.totalCost),
    balanceQty: qty(item.balanceQty),
    balanceCost: money(item.balanceCost),
  }
}

const costLine = (label: string, count?: number, unit?: number, total?: number) => ({
  label,
  isIdle: !count && !total,
  countText: qty(count),
  unitText: money(unit),
  totalText: money(total),
})

export const toCostRow = (item: Partial<StockCostRow>) => ({
  ...toHead(item),
  lines: [
    costLine('入库', item.inQty, item.inUnitCost, item.inTotalCost),
    costLine('出库', item.outQty, item.outUnitCost, item.outTotalCost),
    costLine('结存', item.balanceQty, item.balanceUnitCost, item.balanceTotalCost),
  ],
})
