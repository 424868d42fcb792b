import { ref } from 'vue'
import { showToast } from '@/platform/feedback'
import {
  isSameBill,
  setPendingBillPreselection,
  takePendingBillPick,
  type PendingBillRow,
} from '@/store/select-pending'
import { useLatest } from '@/utils/latest'
import { openPage } from '@/utils/navigation'
import { leftOfBills, loadOpenBills, wholeDebt, withOwnBills } from './bills'
import { ownBills, type SettlementDocument } from './document'
import type { SettlementKind } from './kinds'

/** The bills of a document that is being made: brought with the party, kept to the store, chosen on their screen. */
export function useBills(kind: SettlementKind, document: SettlementDocument) {
  /** Nothing is saved until the bills are known to be those of party and store. */
  const state = ref<'ready' | 'loading' | 'failed'>('ready')
  const latest = useLatest()

  /** What was on its way for the bills before is dropped. */
  function replace(bills: PendingBillRow[]) {
    latest.drop()
    state.value = 'ready'
    Object.assign(document, { bills, isBringing: false })
  }

  /** Takes in all open bills of the party in this store, or leaves those that were chosen and lie in it. */
  async function fit() {
    const isLatest = latest()
    const { partyKind, partyId, storeId, isBringing } = document
    state.value = 'ready'
    if (partyId <= 0 || (!isBringing && !document.bills.length)) return
    state.value = 'loading'
    try {
      const open = await loadOpenBills(kind.name, partyKind, partyId, storeId)
      if (!isLatest()) return
      if (isBringing)
        return replace(open.map((bill, sort) => ({ ...bill, sort, collectionAmount: wholeDebt(bill) })))
      // What the saved document itself has settled isn't listed any more.
      const known = [...open, ...ownBills(document)]
      const kept = document.bills.filter((bill) => known.some((one) => isSameBill(one, bill)))
      const removed = document.bills.length - kept.length
      replace(kept)
      if (removed) showToast(`门店已变更，已移除 ${removed} 条不属于该门店的核销单据`, { duration: 3000 })
    } catch (error) {
      if (!isLatest()) return
      state.value = 'failed'
      console.warn(`[${kind.name} store resync]`, error)
    }
  }

  /** Whether all of them are still open as they were when they were chosen. If not, they are put right. */
  async function areOpen(): Promise<boolean> {
    const { partyKind, partyId, storeId, bills } = document
    if (partyId <= 0 || !bills.length) return true
    const open = await loadOpenBills(kind.name, partyKind, partyId, storeId)
    const left = leftOfBills(bills, withOwnBills(open, ownBills(document)))
    if (left.length === bills.length && left.every((bill, at) => bill === bills[at])) return true
    replace(left)
    showToast('有单据刚在别处结算或作废，已更新，请核对后再提交', { duration: 3000 })
    return false
  }

  let isChoosing = false

  function choose() {
    const { partyKind, partyId, storeId, saved, bills } = document
    if (partyId <= 0 && !saved) return showToast(partyKind === 1 ? '请选择供应商' : '请选择客户')
    const copy = (rows: PendingBillRow[]) => rows.map((bill) => ({ ...bill }))
    setPendingBillPreselection(copy(bills), copy(ownBills(document)))
    isChoosing = true
    void openPage('pages/funds/pending-bills', { mode: kind.name, kind: partyKind, id: partyId, storeId })
  }

  /** With every show. One that was left by an editor before is nobody's. */
  function take() {
    const picked = takePendingBillPick()
    if (picked && isChoosing) replace(picked)
    isChoosing = false
  }

  return { state, replace, fit, areOpen, choose, take }
}
