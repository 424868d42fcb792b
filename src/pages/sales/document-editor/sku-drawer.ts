import { computed, reactive } from 'vue'
import type { PricedUnit, PriceSummary } from '@/api/records'
import { fetchSaleOrderPriceSummary } from '@/api/sales'
import { matchesChosenSpecs, useSpecChoice } from '@/components/spec-chips/spec-dimensions'
import { confirm, showToast } from '@/platform/feedback'
import { roundToCents } from '@/utils/numbers'
import { findMainUnit, sortUnitsByRate } from '@/utils/units'
import {
  computeLineAmount,
  copyBatches,
  hasAllocation,
  isTracked,
  newLine,
  normalizeLineDiscount,
  skuFacts,
  unitFacts,
  type BatchAllocation,
  type DocumentLine,
} from './document-line'
import { movesStock } from './editor-kinds'
import { allLines, isOn, type Editor } from './editor-state'
import { addLineOrPending, findUnit, removeLine } from './lines'
import { getReferencePrice } from './prices'
import { leaveAllocation, pickStoreWarehouse } from './stores'
import { refreshTotals } from './totals'
import {
  exceedsStock,
  isStockMapLoaded,
  loadWarehouseStock,
  OUT_OF_STOCK,
  sumSkuQuantity,
} from './warehouse-stock'

/** One variant in the drawer, or the line that is being changed. */
export interface DrawerRow extends Pick<
  DocumentLine,
  | 'goodsId'
  | 'skuId'
  | 'name'
  | 'specText'
  | 'image'
  | 'enableSerial'
  | 'enableBatch'
  | 'enableShelfLife'
  | 'price'
  | 'priceEdited'
  | 'discount'
  | 'snList'
  | 'costPrice'
  | 'costLoading'
> {
  qty: number
  batches: BatchAllocation[]
  unitId: number
  /** What the document holds of it already. */
  line: DocumentLine | null
  /** Only rows that somebody changed are written. */
  isTouched: boolean
}

export interface SkuDrawer {
  visible: boolean
  /** One line, in place of all variants of its goods. */
  isEdit: boolean
  goodsId: number
  name: string
  image: string
  units: PricedUnit[]
  unitId: number
  warehouseId: number
  /** Another warehouse was chosen here: it goes for every row that is written. */
  warehouseChosen: boolean
  remark: string
  rows: DrawerRow[]
}

export type SkuDrawerControl = ReturnType<typeof useSkuDrawer>

export const rowAmount = (editor: Editor, row: DrawerRow): number =>
  computeLineAmount(editor.kind, { ...row, quantity: row.qty }, isOn(editor.settings.enableUnitDiscount))

/** Goods get their quantities, prices, warehouse, serials and batches here before they become lines. */
export function useSkuDrawer(editor: Editor) {
  const drawer = reactive<SkuDrawer>({
    visible: false,
    isEdit: false,
    goodsId: 0,
    name: '',
    image: '',
    units: [],
    unitId: 0,
    warehouseId: 0,
    warehouseChosen: false,
    remark: '',
    rows: [],
  })
  const { specs, loadSpecDimensions, clearSpecDimensions } = useSpecChoice(editor.kind.tag)
  const visibleRows = computed(() => drawer.rows.filter((row) => matchesChosenSpecs(specs, row)))

  /** All variants of a goods; those on the document show what stands there. */
  function openSkuDrawer(item: { goodsId: number; name?: string; image?: string }) {
    const skus = [...editor.skuPool.values()].filter(({ goodsId }) => goodsId === item.goodsId)
    const lines = allLines(editor)
    const held = skus.map(({ skuId }) => lines.find((line) => line.skuId === skuId))
    const first = held.find(Boolean)
    const units = sortUnitsByRate(skus[0]?.units ?? [])
    const mainUnit = findMainUnit(skus[0])
    const unitId = units.some((unit) => unit.unitId === first?.unitId)
      ? first!.unitId
      : (mainUnit?.unitId ?? 0)
    const rows = skus.map((sku, at) => {
      const line = held[at]
      if (line) return rowOfLine(line)
      const unit = sku.units?.find((one) => one.unitId === unitId) ?? findMainUnit(sku)
      return newRow({ ...skuFacts(sku), unitId: unit?.unitId ?? 0, price: getReferencePrice(editor, unit) })
    })
    const [only] = rows
    if (rows.length === 1 && only && !only.line && !isCounted(only))
      Object.assign(only, { qty: 1, isTouched: true })
    open({
      isEdit: false,
      ...{ goodsId: item.goodsId, name: item.name ?? '', image: item.image ?? '' },
      ...{ units, unitId, rows, remark: '' },
      warehouseId: first?.warehouseId || pickStoreWarehouse(editor) || editor.warehouseId,
    })
    if (rows.length > 1) void loadSpecDimensions(item.goodsId)
    else clearSpecDimensions()
  }

  function openLineEditor(line: DocumentLine) {
    const sku = editor.skuPool.get(line.skuId)
    const own = {
      unitId: line.unitId,
      unitName: line.unitName,
      rate: line.rate,
      purchasePrice: line.purchasePrice,
    }
    clearSpecDimensions()
    open({
      isEdit: true,
      ...{ goodsId: line.goodsId, name: line.name, image: line.image, remark: line.remark },
      // A line keeps its own unit when the goods no longer has it.
      units: sku?.units?.some(({ unitId }) => unitId === line.unitId) ? sortUnitsByRate(sku.units) : [own],
      unitId: line.unitId,
      rows: [rowOfLine(line)],
      warehouseId: line.warehouseId || pickStoreWarehouse(editor) || editor.warehouseId,
    })
  }

  function open(known: Omit<SkuDrawer, 'visible' | 'warehouseChosen'>) {
    Object.assign(drawer, known, { visible: true, warehouseChosen: false })
    if (movesStock(editor.kind) || editor.kind.side === 'sale') loadStock()
    for (const row of drawer.rows) void loadRowCost(row)
  }

  function loadStock() {
    if (!isStockMapLoaded(editor, drawer.warehouseId)) void loadWarehouseStock(editor, drawer.warehouseId)
  }

  const isCounted = (row: Parameters<typeof isTracked>[0]) => movesStock(editor.kind) && isTracked(row)

  // --- What is changed in it ---

  const unitOf = (row: DrawerRow): PricedUnit | undefined =>
    findUnit(editor, row.skuId, row.unitId) ?? drawer.units.find(({ unitId }) => unitId === row.unitId)

  function chooseUnit(unitId: number) {
    drawer.unitId = unitId
    for (const row of drawer.rows) {
      const unit = findUnit(editor, row.skuId, unitId)
      if (!unit || row.unitId === unitId) continue
      const price = getReferencePrice(editor, unit)
      Object.assign(row, { unitId, price, priceEdited: false, costPrice: null, costLoading: false })
      if (row.qty > 0) row.isTouched = true
      void loadRowCost(row)
    }
  }

  function typeQty(row: DrawerRow, qty: number) {
    row.qty = Math.max(0, Math.trunc(qty))
    row.isTouched = true
    void loadRowCost(row)
  }

  function typePrice(row: DrawerRow, price: number | null) {
    row.price = price ?? 0
    row.priceEdited = Math.abs(row.price - getReferencePrice(editor, unitOf(row))) > 0.001
    row.isTouched = true
  }

  function typeDiscount(row: DrawerRow, discount: number | null) {
    Object.assign(row, { discount: discount ?? 100, priceEdited: true, isTouched: true })
  }

  /** The amount of the one row that has a quantity gives its price. */
  const amountRow = computed(() => {
    const taken = drawer.rows.filter(({ qty }) => qty > 0)
    const [only] = visibleRows.value
    return visibleRows.value.length === 1 && taken.every((row) => row === only) ? only : undefined
  })
  function typeAmount(amount: number | null) {
    const row = amountRow.value
    if (!row) return
    if (row.qty <= 0) return showToast('请先填写数量')
    const discount = isOn(editor.settings.enableUnitDiscount) ? normalizeLineDiscount(row.discount) : 100
    row.price = roundToCents(((amount ?? 0) * 100) / (row.qty * discount))
    row.priceEdited = row.isTouched = true
  }

  function setAllocation(
    row: DrawerRow,
    allocation: Partial<Pick<DrawerRow, 'snList' | 'batches'>>,
    qty: number,
  ) {
    Object.assign(row, allocation, { isTouched: true })
    if (qty > 0 || isCounted(row)) row.qty = qty
  }

  /** Serials and batches stay in the warehouse that they were taken from. */
  function switchWarehouse(warehouseId: number) {
    if (warehouseId === drawer.warehouseId || warehouseId <= 0) return
    Object.assign(drawer, { warehouseId, warehouseChosen: true })
    let emptied = 0
    for (const row of drawer.rows) {
      if (hasAllocation(row)) {
        emptied++
        Object.assign(row, { snList: [], batches: [], isTouched: true })
        if (isCounted(row)) row.qty = 0
      }
      Object.assign(row, { costPrice: null, costLoading: false })
      if (row.qty > 0) row.isTouched = true
      void loadRowCost(row)
    }
    if (emptied) showToast(`仓库已切换，${emptied} 行的批次/序列号已清空，请重新分配`)
    loadStock()
  }

  // --- Costs and reference prices ---

  const priceQuery = (row: DrawerRow) => ({
    ...{ skuId: row.skuId, goodsId: row.goodsId, unitId: row.unitId, warehouseId: drawer.warehouseId },
    customerId: editor.partyKind === 'customer' ? editor.partyId : 0,
  })

  async function loadRowCost(row: DrawerRow) {
    if (!isOn(editor.settings.showGrossProfit) || editor.kind.side === 'purchase') return
    if (row.qty <= 0 || row.costPrice !== null || row.costLoading) return
    row.costLoading = true
    const query = priceQuery(row)
    try {
      const reply = await fetchSaleOrderPriceSummary(query)
      if (reply && query.unitId === row.unitId && query.warehouseId === drawer.warehouseId)
        row.costPrice = reply.costPrice ?? 0
    } catch (error) {
      console.warn(`[${editor.kind.tag} sku cost]`, error)
    }
    row.costLoading = false
  }

  const total = computed(() =>
    roundToCents(drawer.rows.reduce((sum, row) => (row.qty > 0 ? sum + rowAmount(editor, row) : sum), 0)),
  )
  /** Null while a cost is on its way. */
  const profit = computed(() => {
    const taken = drawer.rows.filter(({ qty }) => qty > 0)
    if (taken.some(({ costPrice, costLoading }) => costPrice === null && costLoading)) return null
    return roundToCents(
      taken.reduce((sum, row) => sum + rowAmount(editor, row) - (row.costPrice ?? 0) * row.qty, 0),
    )
  })

  async function loadReferencePrices(row: DrawerRow): Promise<PriceSummary | null> {
    try {
      const reply = await fetchSaleOrderPriceSummary(priceQuery(row))
      if (reply) row.costPrice = reply.costPrice ?? 0
      return reply
    } catch (error) {
      console.warn(`[${editor.kind.tag} priceSummary]`, error)
      return null
    }
  }

  const referencePrices = (row: DrawerRow, summary: PriceSummary | null) => {
    const { settings, priceLevels } = editor
    const unit = unitOf(row)
    const rows = [
      isOn(settings.quoteRefLatest ?? 1) && { name: '最新报价', price: summary?.latestPrice ?? 0 },
      isOn(settings.quoteRefCost) && { name: '成本价', price: summary?.costPrice ?? row.costPrice ?? 0 },
      isOn(settings.quoteRefPurchase) && { name: '进货价', price: unit?.purchasePrice ?? 0 },
      ...priceLevels
        .filter(({ status }) => status !== 0)
        .map(({ id, name }) => ({ name: name || '等级价', price: unit?.tierPrices?.[id] ?? 0 })),
      isOn(settings.quoteRefHistory) && { name: '历史最高价', price: summary?.historyHigh ?? 0 },
      isOn(settings.quoteRefHistory) && { name: '历史最低价', price: summary?.historyLow ?? 0 },
    ]
    return rows.filter((entry) => entry !== false)
  }

  function takeReferencePrice(row: DrawerRow, price: number) {
    Object.assign(row, { price, priceEdited: true, isTouched: true })
  }

  // --- Into the document ---

  const warehouseOf = (row: DrawerRow) =>
    drawer.warehouseChosen || !row.line?.warehouseId ? drawer.warehouseId : row.line.warehouseId

  function isOutOfStock(row: DrawerRow) {
    const warehouseId = warehouseOf(row)
    const others = sumSkuQuantity(editor, row.skuId, warehouseId, row.line ? [row.line] : [])
    return exceedsStock(editor, row.skuId, others + row.qty * (unitOf(row)?.rate || 1), warehouseId)
  }

  async function confirmSkuDrawer() {
    const written = drawer.isEdit ? drawer.rows : drawer.rows.filter(({ isTouched }) => isTouched)
    if (!drawer.isEdit && !drawer.rows.some(({ qty, line }) => qty > 0 || line)) {
      return showToast(movesStock(editor.kind) ? '请先填写数量或分配批次' : '请先填写数量')
    }
    if (written.some((row) => row.qty > 0 && isOutOfStock(row))) return showToast(OUT_OF_STOCK)
    // Serials that the line holds lie in the warehouse that it leaves.
    const left = written.filter(
      ({ line }) =>
        line && drawer.warehouseChosen && line.warehouseId !== drawer.warehouseId && hasAllocation(line),
    )
    if (left.length && !(await askToLeave(left.map(({ line }) => line!)))) return
    let removed = 0
    for (const row of written) {
      if (row.qty > 0) writeRow(row)
      else if (row.line && !(left.includes(row) && drawer.isEdit)) {
        removeLine(editor, row.line)
        removed++
      } else if (row.line) moveEmptied(row)
    }
    drawer.visible = false
    refreshTotals(editor)
    if (removed && drawer.isEdit) showToast('数量已清零，已移除该行')
  }

  /** It waits in its new warehouse for what is allocated there. */
  function moveEmptied({ line }: DrawerRow) {
    if (!line) return
    leaveAllocation(editor, line)
    line.warehouseId = drawer.warehouseId
    showToast('已清空批次/序列号，请重新分配')
  }

  function writeRow(row: DrawerRow) {
    const unit = unitOf(row)
    const isSameUnit = row.line?.unitId === row.unitId
    const hasDiscount = isOn(editor.settings.enableUnitDiscount)
    const written = {
      ...(isSameUnit ? {} : unitFacts(unit)),
      warehouseId: warehouseOf(row),
      price: row.price,
      discount: hasDiscount ? normalizeLineDiscount(row.discount) : 100,
      quantity: row.qty,
      priceEdited: row.priceEdited || (row.line?.priceEdited ?? false),
      snList: [...row.snList],
      batches: copyBatches(row.batches),
    }
    const remark = drawer.isEdit || drawer.remark ? drawer.remark : (row.line?.remark ?? '')
    if (!row.line) {
      const sku = editor.skuPool.get(row.skuId)
      if (sku && unit) addLineOrPending(editor, newLine({ ...skuFacts(sku), ...written, remark }))
      return
    }
    const keepsCost = isSameUnit && row.line.warehouseId === written.warehouseId
    Object.assign(row.line, written, { remark }, keepsCost ? {} : { costPrice: null, costLoading: false })
  }

  return reactive({
    ...{ drawer, specs, visibleRows, total, profit, amountRow },
    ...{ openSkuDrawer, openLineEditor, chooseUnit, typeQty, typePrice, typeDiscount, typeAmount },
    ...{ setAllocation, switchWarehouse, unitOf, isCounted, confirmSkuDrawer },
    ...{ loadReferencePrices, referencePrices, takeReferencePrice },
  })
}

function askToLeave(lines: DocumentLine[]): Promise<boolean> {
  const held = [
    lines.some(({ batches }) => batches.length) && '批次分配',
    lines.some(({ snList }) => snList.length) && '序列号',
  ].filter(Boolean)
  return confirm({
    title: '切换仓库',
    content: `切换仓库将清空该行已选择的${held.join(' / ')}（批次与序列号均按仓库维度），确定继续吗？`,
    confirmText: '确定切换',
  })
}

const newRow = (known: Partial<DrawerRow>): DrawerRow => ({
  ...{ goodsId: 0, skuId: 0, name: '', specText: '', image: '' },
  ...{ enableSerial: 0, enableBatch: 0, enableShelfLife: 0 },
  ...{ price: 0, priceEdited: false, discount: 100, qty: 0, unitId: 0 },
  ...{ snList: [], batches: [], costPrice: null, costLoading: false, line: null, isTouched: false },
  ...known,
})

const rowOfLine = (line: DocumentLine): DrawerRow => {
  const { goodsId, skuId, name, specText, image, enableSerial, enableBatch, enableShelfLife } = line
  const { price, priceEdited, discount, quantity: qty, unitId, costPrice } = line
  return newRow({
    ...{ goodsId, skuId, name, specText, image, enableSerial, enableBatch, enableShelfLife },
    ...{ price, priceEdited, discount, qty, unitId, costPrice, line },
    ...{ snList: [...line.snList], batches: copyBatches(line.batches) },
  })
}
