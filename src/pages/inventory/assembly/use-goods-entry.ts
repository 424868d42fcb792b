import { computed, reactive, ref } from 'vue'
import { fetchSkuAll } from '@/api/goods'
import type { SkuRow } from '@/api/records'
import { leavePicks } from '@/components/goods/goods-picker/leave-picks'
import { matchSku } from '@/pages/common/scan-code'
import { openScanPage, openSimpleScan, takeScanCart, takeSimplePick } from '@/pages/common/scan-hand-off'
import { showToast } from '@/platform/feedback'
import { findMainUnit } from '@/utils/units'
import {
  addPart,
  addPick,
  isSame,
  setWhole,
  stepHeld,
  toCount,
  toPick,
  type Composition,
  type Pick,
} from './composition'
import type { CompositionKind } from './kinds'

export type GoodsEntry = ReturnType<typeof useGoodsEntry>

/** How goods get into a composition: from the picker, by their codes and from the scanning screen. */
export function useGoodsEntry(kind: CompositionKind, composition: Composition) {
  const picker = reactive({
    isOpen: false,
    /** What is being chosen: the one goods above, or parts. */
    chooses: 'parts' as 'whole' | 'parts',
    /** Taken in the picker, not yet confirmed. */
    picks: [] as Pick[],
    /** Lines got another count in it: that is done already. */
    hasStepped: false,
    /** What the picker lists. */
    skus: [] as SkuRow[],
  })

  /** The parts are unfolded. */
  const showsParts = ref(true)

  /** Everything that the picker's cards count. */
  const held = computed((): Pick[] =>
    picker.chooses === 'parts' ? [...composition.parts, ...picker.picks] : picker.picks,
  )

  function openPicker(chooses: 'whole' | 'parts') {
    Object.assign(picker, { chooses, picks: [], hasStepped: false, isOpen: true })
  }

  async function closePicker() {
    if (await leavePicks(picker.picks.length)) leavePicker()
  }

  function leavePicker() {
    Object.assign(picker, { picks: [], isOpen: false })
  }

  function step(skuId: number, quantity: number) {
    // The card counts in the main unit: of parts that are there by the box and by the piece, one more is a piece.
    const main = findMainUnit(picker.skus.find((sku) => sku.skuId === skuId))?.unitId
    const isMain = ({ unitId }: Pick) => Number(unitId === main)
    const mainFirst = held.value.toSorted((one, other) => isMain(other) - isMain(one))
    stepHeld(mainFirst, skuId, quantity)
    const isLeft = (pick: Pick) => pick.skuId !== skuId || pick.quantity > 0
    picker.picks = picker.picks.filter(isLeft)
    if (picker.chooses === 'whole') return
    composition.parts = composition.parts.filter(isLeft)
    picker.hasStepped = true
  }

  /** From the sheet of variants: what they count now. */
  function setPicks(picks: Pick[]) {
    for (const pick of picks) {
      const known = picker.picks.find((one) => isSame(one, pick))
      if (known) known.quantity = pick.quantity
      else if (pick.quantity > 0) picker.picks.push(pick)
    }
    picker.picks = picker.picks.filter(({ quantity }) => quantity > 0)
    showToast(picks.some(({ quantity }) => quantity > 0) ? '已加入待选' : '未填写数量')
  }

  function add(pick: Pick) {
    if (!addPart(composition, pick)) showToast(kind.ownPart)
  }

  function confirmPicker() {
    const { picks, chooses, hasStepped } = picker
    const chosen = picks.at(-1)
    if (!chosen && !hasStepped) return showToast('请先选择商品')
    if (chooses === 'parts') picks.forEach(add)
    else if (chosen) {
      setWhole(composition, chosen)
      // More than one was counted on purpose; one is what a tap takes.
      if (chosen.quantity > 1) Object.assign(composition, { quantity: chosen.quantity, isCounted: true })
    }
    leavePicker()
  }

  /** Adds one of the unit that carries the code. */
  async function addByCode(code: string) {
    try {
      const list = (await fetchSkuAll({ barcode: code, excludeManaged: 1 }))?.list ?? []
      const match = matchSku(list, code)
      const pick = match ? toPick(match.sku, match.unit) : list[0] && toPick(list[0])
      if (pick) add(pick)
      else showToast('未找到条码对应商品')
    } catch (error) {
      console.warn('[assembly scan]', error)
    }
  }

  const scanWhole = () => void openSimpleScan(kind.name)
  const scanParts = () => void openScanPage('assembly', { warehouseId: composition.warehouseId })

  /** With every show: what the scanning screen brings. */
  function takeScanned() {
    for (const line of (kind.name === 'assembly' && takeScanCart('assembly')) || []) {
      const { goodsId, skuId, name, specText, image, unitId, unitName, qty, price } = line
      const { warehouseId, warehouseName } = line
      addPart(composition, {
        ...{ goodsId, skuId, goodsName: name, specText, goodsCode: '', image, unitId },
        unitName: unitName || '件',
        quantity: toCount(qty, 1),
        unitCost: price,
        // It can be moved in the cart.
        ...(warehouseId > 0 && warehouseName ? { warehouseId, warehouseName } : {}),
      })
    }
    const pick = takeSimplePick()
    if (!pick) return
    setWhole(composition, { ...pick, goodsName: pick.name, unitName: pick.unitName || '件' })
    showToast(kind.wholeTaken)
  }

  return {
    picker,
    showsParts,
    held,
    openPicker,
    closePicker,
    step,
    take: (sku: SkuRow) => addPick(picker.picks, toPick(sku)),
    setPicks,
    confirmPicker,
    addByCode,
    scanWhole,
    scanParts,
    takeScanned,
  }
}
