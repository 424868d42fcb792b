import { reactive, ref, shallowRef, watch } from 'vue'
import { fetchAccounts, presetAccount, withAccount, type AccountChoice } from '@/api/accounts'
import { fetchCustomerView } from '@/api/customers'
import { fetchAllEnabledStores } from '@/api/lists'
import type { Store, UserPreference } from '@/api/records'
import { paymentSave, receiptSave } from '@/api/saves/settlement'
import { fetchUserPreference } from '@/api/settings'
import { fetchSupplierView } from '@/api/suppliers'
import { useChoices, type Choices } from '@/components/form-frame/choices'
import { useRecord } from '@/components/form-frame/record'
import { useSaving } from '@/components/form-frame/saving'
import { showToast } from '@/platform/feedback'
import { onPageShow, usePage } from '@/platform/pages'
import { takePickedParty } from '@/store/picked-party'
import { isSameBill, setPendingBillPreselection, takePendingBillPick } from '@/store/select-pending'
import { readId } from '@/utils/fields'
import { useLatest } from '@/utils/latest'
import { openPage } from '@/utils/navigation'
import { readForEdit } from '@/utils/saves/saves'
import { requireLogin } from '@/utils/session'
import { useSellers } from '../parts/sellers'
import { loadOpenBills, wholeDebt } from './bills'
import {
  buildPayment,
  buildReceipt,
  findProblem,
  newDocument,
  readDocument,
  type SettlementDocument,
} from './document'
import type { SettlementKind } from './kinds'

/** What the editor of receipts and the one of payments do. */
export function useSettlementEditor(kind: SettlementKind) {
  const { query } = usePage()
  const tag = kind.name
  const document = reactive(newDocument(kind))
  const { isSaving, restored, save, leave } = useSaving<SettlementDocument>(`${tag} save`)

  const record = useRecord(
    `${tag} view`,
    kind.name === 'receipt'
      ? readForEdit(receiptSave, kind.fetchView)
      : readForEdit(paymentSave, kind.fetchView),
    (saved) => void Object.assign(document, readDocument(kind, saved)),
  )

  // --- The party ---

  const latestParty = useLatest()
  async function loadPartyFacts() {
    const { partyKind, partyId } = document
    if (partyId <= 0) return
    const isLatest = latestParty()
    try {
      const party = await (partyKind === 1 ? fetchSupplierView(partyId) : fetchCustomerView(partyId))
      if (!isLatest() || !party) return
      document.partyDebt = party.debtAmount ?? 0
      document.partyName ||= party.name
    } catch (error) {
      console.warn(`[${tag} party debt]`, error)
    }
  }

  function chooseParty() {
    const code = document.partyKind === 1 ? 's' : 'c'
    void openPage('pages/common/party-select', { kind: kind.partyKind, cur: `${code}${document.partyId}` })
  }

  function takeParty() {
    const picked = takePickedParty()
    if (!picked || picked.id <= 0) return
    const { kind: partyKind, id: partyId, name: partyName, debt: partyDebt } = picked
    if (partyKind === document.partyKind && partyId === document.partyId) return
    latestParty.drop()
    Object.assign(document, { partyKind, partyId, partyName, partyDebt })
    replaceBills([])
  }

  // --- The bills ---

  /** Of the bills: nothing is saved until they are known to belong to the store. */
  const billsState = ref<'ready' | 'loading' | 'failed'>('ready')
  const latestBills = useLatest()
  let isToldOfRemoved = false

  /** What was on its way for the bills before is dropped. */
  function replaceBills(bills: SettlementDocument['bills']) {
    latestBills.drop()
    billsState.value = 'ready'
    Object.assign(document, { bills, isBringing: false })
  }

  /** Takes in all open bills of the party in this store, or leaves those that were chosen and lie in it. */
  async function fitBills() {
    const isLatest = latestBills()
    const { partyKind, partyId, storeId, saved, isBringing } = document
    billsState.value = 'ready'
    if (partyId <= 0 || (!isBringing && !document.bills.length)) return
    billsState.value = 'loading'
    try {
      const open = await loadOpenBills(kind.name, partyKind, partyId, storeId)
      if (!isLatest()) return
      billsState.value = 'ready'
      if (isBringing) {
        const bills = open.map((bill, sort) => ({ ...bill, sort, collectionAmount: wholeDebt(bill) }))
        return void Object.assign(document, { bills, isBringing: false })
      }
      // What the saved document itself has settled isn't listed any more.
      const known = saved?.storeId === storeId ? [...open, ...saved.own] : open
      const kept = document.bills.filter((bill) => known.some((one) => isSameBill(one, bill)))
      const removed = document.bills.length - kept.length
      document.bills = kept
      if (removed && isToldOfRemoved)
        showToast(`门店已变更，已移除 ${removed} 条不属于该门店的核销单据`, { duration: 3000 })
    } catch (error) {
      if (!isLatest()) return
      billsState.value = 'failed'
      console.warn(`[${tag} store resync]`, error)
    }
  }

  let isChoosing = false
  function chooseBills() {
    const { partyKind, partyId, storeId, saved, bills } = document
    if (partyId <= 0 && !saved) return showToast(partyKind === 1 ? '请选择供应商' : '请选择客户')
    const own = saved?.storeId === storeId ? saved.own : []
    setPendingBillPreselection(
      bills.map((bill) => ({ ...bill })),
      own.map((bill) => ({ ...bill })),
    )
    isChoosing = true
    void openPage('pages/funds/pending-bills', { mode: kind.name, kind: partyKind, id: partyId, storeId })
  }

  function takeBills() {
    const picked = takePendingBillPick()
    // One that was left by an editor before is nobody's.
    if (picked && isChoosing) replaceBills(picked)
    isChoosing = false
  }

  // --- Store and account ---

  let preference: Partial<UserPreference> = {}
  const stores = useChoices<Store>(`${tag} stores`, async () => (await fetchAllEnabledStores()).list)
  const accounts = shallowRef<Choices<AccountChoice>>(useChoices(`${tag} accounts`, async () => []))

  /** Each store has its own: a late list of the one before fills nothing. */
  async function loadAccounts() {
    const { storeId } = document
    accounts.value = useChoices(`${tag} accounts`, async () => {
      const list = await fetchAccounts(storeId)
      const { saved } = document
      return saved?.storeId === storeId ? withAccount(list, saved.accountId, saved.accountName) : list
    })
    await accounts.value.load()
  }

  watch(
    () => accounts.value.list,
    (list) => {
      const { saved, storeId, accountId } = document
      const isSaved = saved?.storeId === storeId && saved.accountId === accountId
      if (!list.length || isSaved) return
      const { enableDefaultReceiptAccount, defaultReceiptAccountId } = preference
      const preferred = enableDefaultReceiptAccount === 1 ? defaultReceiptAccountId : 0
      const account = list.find(({ id }) => id === accountId) ?? presetAccount(list, preferred)
      if (account) chooseAccount(account.id)
    },
  )

  function chooseAccount(id: number) {
    const account = accounts.value.list.find((one) => one.id === id)
    Object.assign(document, { accountId: id, accountName: account?.name ?? '' })
  }

  function useStore(id: number) {
    const store = stores.list.find((one) => one.id === id)
    Object.assign(document, { storeId: id, storeName: store?.name ?? '', accountId: 0, accountName: '' })
    void loadAccounts()
  }

  function chooseStore(id: number) {
    if (id === document.storeId) return
    useStore(id)
    isToldOfRemoved = true
    void fitBills()
  }

  async function startStore() {
    try {
      preference = (await fetchUserPreference()) ?? {}
    } catch (error) {
      console.warn(`[${tag} pref]`, error)
    }
    await stores.load()
    const { defaultStoreId } = preference
    const store = stores.list.find(({ id }) => id === defaultStoreId) ?? stores.list[0]
    if (document.storeId > 0) {
      document.storeName ||= stores.list.find(({ id }) => id === document.storeId)?.name ?? ''
      void loadAccounts()
    } else if (store) useStore(store.id)
    else void loadAccounts()
  }

  // --- The way through ---

  const sellers = useSellers(tag, document)

  async function start() {
    if (restored) {
      Object.assign(document, restored.draft)
      record.state.value = 'ready'
    } else if (record.id) {
      await record.load()
      if (record.state.value !== 'ready') return
    } else {
      document.partyId = readId(query[`${kind.partyKind}Id`])
      document.isBringing = document.partyId > 0
      if (document.isBringing) billsState.value = 'loading'
    }
    sellers.presetUser()
    void loadPartyFacts()
    await startStore()
    // Whoever chose another party or bills meanwhile has dropped them.
    if (document.isBringing) await fitBills()
    void sellers.source.load()
  }

  let isStarted = false
  onPageShow(() => {
    if (!requireLogin()) return
    if (!isStarted) void start()
    isStarted = true
    takeParty()
    takeBills()
  })

  function takeDocument() {
    const problem = findProblem(kind, document)
    const isWaiting = billsState.value !== 'ready'
    // Without its bills there is no amount yet either.
    if (isWaiting && (!problem || document.isBringing)) {
      if (billsState.value === 'failed') void fitBills()
      showToast('欠款单据加载中，请稍候')
      return null
    }
    if (problem) showToast(problem)
    return problem ? null : document
  }

  async function submit() {
    const take =
      <Body>(build: (document: SettlementDocument) => Body) =>
      () => {
        const draft = takeDocument()
        return draft && { data: build(draft), name: draft.partyName, draft }
      }
    const saved =
      kind.name === 'receipt'
        ? await save(receiptSave, take(buildReceipt))
        : await save(paymentSave, take(buildPayment))
    if (saved) leave('已保存', undefined, 700)
  }

  return {
    document,
    state: record.state,
    retry: start,
    isSaving,
    submit,
    chooseParty,
    billsState,
    fitBills,
    chooseBills,
    stores,
    chooseStore,
    accounts,
    chooseAccount,
    sellers,
  }
}
