import { reactive } from 'vue'
import type { SkuRow } from '@/api/records'
import type { PickedBatch } from '@/components/batch-picker-drawer/batches'
import { findMainUnit } from '@/utils/units'
import { sumBatches, type DocumentLine } from './document-line'
import type { Editor } from './editor-state'
import { addSkuLine, findLineBySku, removeLine } from './lines'
import type { DrawerRow, SkuDrawerControl } from './sku-drawer'
import { getWarehouseName } from './stores'
import { refreshTotals } from './totals'

/** What the serial and batch drawers are open for: a row of the SKU drawer, or goods tapped in the picker. */
export function useAllocation(editor: Editor, sku: SkuDrawerControl) {
  const context = reactive({
    open: '' as '' | 'serials' | 'batches',
    row: null as DrawerRow | null,
    sku: null as SkuRow | null,
    ...{ goodsId: 0, skuId: 0, warehouseId: 0, name: '', specText: '', unitName: '' },
    ...{ enableBatch: 0, enableShelfLife: 0 },
    snList: [] as string[],
    batches: [] as DocumentLine['batches'],
  })

  function openForRow(row: DrawerRow) {
    const { goodsId, skuId, name, specText, enableBatch, enableShelfLife, snList, batches } = row
    const { drawer } = sku
    Object.assign(context, {
      ...{ row, sku: null, goodsId: goodsId || drawer.goodsId, skuId, name: name || drawer.name, specText },
      ...{ enableBatch, enableShelfLife, snList, batches },
      warehouseId: drawer.warehouseId || editor.warehouseId,
      unitName: sku.unitOf(row)?.unitName ?? '',
      open: row.enableSerial === 1 ? 'serials' : 'batches',
    })
  }

  /** What a line of it holds already lies in that line's warehouse. */
  function openForSku(row: SkuRow, open: 'serials' | 'batches') {
    const line = findLineBySku(editor, row.skuId)
    Object.assign(context, {
      ...{ row: null, sku: row, goodsId: row.goodsId, skuId: row.skuId, name: row.name },
      specText: row.skuKey || row.spec || '',
      ...{ enableBatch: row.enableBatch, enableShelfLife: row.enableShelfLife },
      ...{ snList: line?.snList ?? [], batches: line?.batches ?? [] },
      warehouseId: line?.warehouseId || editor.warehouseId,
      unitName: findMainUnit(row)?.unitName ?? '',
      open,
    })
  }

  function onWarehouse(id: number) {
    context.warehouseId = id
    if (context.row) return sku.switchWarehouse(id)
    const line = findLineBySku(editor, context.skuId)
    if (line) line.warehouseId = id
  }

  const applySnSelection = (snList: string[]) => {
    context.snList = snList
    apply({ snList }, snList.length)
  }
  const applyBatchSelection = (batches: PickedBatch[]) => apply({ batches }, sumBatches(batches))

  function apply(allocation: Partial<Pick<DocumentLine, 'snList' | 'batches'>>, quantity: number) {
    if (context.row) return sku.setAllocation(context.row, allocation, quantity)
    const known = findLineBySku(editor, context.skuId)
    if (quantity <= 0) return known && removeLine(editor, known)
    const unit = findMainUnit(context.sku)
    const line = known ?? (context.sku && unit && addSkuLine(editor, context.sku, unit))
    if (!line) return
    Object.assign(line, allocation, { quantity, warehouseId: context.warehouseId || line.warehouseId })
    refreshTotals(editor)
  }

  const warehouseName = () => getWarehouseName(editor, context.warehouseId)
  return {
    context,
    openForRow,
    openForSku,
    onWarehouse,
    applySnSelection,
    applyBatchSelection,
    warehouseName,
  }
}
