import type { StockCostRow, StockFlowRow } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import type { Figure } from './parts/figure-columns.vue'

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
  const figures: Figure[] = [
    { label: '单位成本', lines: [money(item.unitCost)] },
    { label: '变动成本', lines: [money(item.totalCost)] },
    { label: '结存数量', lines: [qty(item.balanceQty)] },
    { label: '结存成本', lines: [money(item.balanceCost)] },
  ]
  return {
    ...toHead(item),
    warehouseName: item.warehouseName ?? '',
    kind,
    changeText: item.changeText ?? { in: '增加', out: '减少' }[kind] ?? '',
    qtyText: (kind === 'out' ? '-' : '+') + qty(item.quantity),
    figures,
  }
}

const costFigure = (label: string, count?: number, unit?: number, total?: number): Figure => ({
  label,
  isIdle: !count && !total,
  lines: [qty(count), `单价 ${money(unit)}`, `合计 ${money(total)}`],
})

export const toCostRow = (item: Partial<StockCostRow>) => ({
  ...toHead(item),
  figures: [
    costFigure('入库', item.inQty, item.inUnitCost, item.inTotalCost),
    costFigure('出库', item.outQty, item.outUnitCost, item.outTotalCost),
    costFigure('结存', item.balanceQty, item.balanceUnitCost, item.balanceTotalCost),
  ],
})
