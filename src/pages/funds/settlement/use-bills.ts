import { ref } from 'vue'
import { isSameBill, loadOpenBills, readWhatIsLeft, wholeDebt, type PendingBillRow } from '@/api/open-bills'
import { showToast } from '@/platform/feedback'
import { setPendingBillPreselection, takePendingBillPick } from '@/store/select-pending'
import { useLatest } from '@/utils/latest'
import { openPage } from '@/utils/navigation'
import { chosenBills, ownBills, type SettlementDocument } from './document'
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
      // The store itself may have come meanwhile.
      if (document.storeId !== storeId) return await fit()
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

  /** After a refusal: others may have settled or voided some of them. */
  async function renew() {
    if (!document.bills.length) return
    const isLatest = latest()
    state.value = 'loading'
    try {
      const left = await readWhatIsLeft(chosenBills(kind, document))
      if (isLatest()) replace(left)
    } catch (error) {
      // The next attempt is checked all the same.
      if (isLatest()) state.value = 'ready'
      console.warn(`[${kind.name} bills]`, error)
    }
  }

  let isChoosing = false

  function choose() {
    const { partyKind, partyId, storeId, saved, bills } = document
    if (partyId <= 0 && !saved) return showToast(partyKind === 1 ? '请先选择供应商' : '请先选择客户')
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

  return { state, replace, fit, renew, choose, take }
}
