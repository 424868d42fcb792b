/*
 * Holds one settlement document while it is filled in, for receipts and payments alike, and saves
 * it. A single reactive document is shared with the helpers for bills, place and sellers. On the
 * first show `start` fills it from a restored draft, a saved record or the query, and the place is
 * started before brought bills are fitted to the store. Later shows take in what was picked on the
 * party and bill pages. A save settles the place, checks the document and asks for others' changes
 * before it builds the body.
 */
import { reactive } from 'vue'
import { fetchCustomerView } from '@/api/customers'
import { paymentSave, receiptSave } from '@/api/saves/settlement'
import { fetchSupplierView } from '@/api/suppliers'
import { useNewDay } from '@/components/date-field/new-day'
import { useSellers } from '@/components/documents/sellers'
import { usePlace } from '@/components/documents/use-place'
import { takeOthersChanges } from '@/components/form-frame/others-changes'
import { useRecord } from '@/components/form-frame/record'
import { useSaving, type Refusal } from '@/components/form-frame/saving'
import { tellVoid } from '@/components/form-frame/tell-void'
import { showToast } from '@/platform/feedback'
import { onPageReady, onPageShow, preparePages, usePage } from '@/platform/pages'
import { takePickedParty } from '@/store/picked-party'
import { readId } from '@/utils/fields'
import { useLatest } from '@/utils/latest'
import { openPage } from '@/utils/navigation'
import { readForEdit } from '@/utils/saves/saves'
import { requireLogin } from '@/utils/session'
import {
  buildPayment,
  buildReceipt,
  chosenBills,
  findProblem,
  newDocument,
  readDocument,
  type SettlementDocument,
} from './document'
import type { SettlementKind } from './kinds'
import type { SavedSettlement } from './saved'
import { useBills } from './use-bills'

/** What the editor of receipts and the one of payments do. */
export function useSettlementEditor(kind: SettlementKind) {
  const page = usePage()
  const { query } = page
  const document = reactive(newDocument(kind))
  const bills = useBills(kind, document)
  const place = usePlace(kind.name, document)
  const sellers = useSellers(kind.name, document)
  const renewDay = useNewDay(document)
  const { isSaving, restored, save, leave } = useSaving<SettlementDocument>(`${kind.name} save`)

  const { saveKind, build } =
    kind.name === 'receipt'
      ? { saveKind: receiptSave, build: buildReceipt }
      : { saveKind: paymentSave, build: buildPayment }

  // The saved values are assigned into the existing object, because the helpers keep a reference
  // to it. A new object would leave them working on the old one.
  const record = useRecord(`${kind.name} view`, readForEdit(saveKind, kind.fetchView), (saved) => {
    Object.assign(document, readDocument(kind, saved))
    tellVoid(saved)
  })

  // A reply counts only while no later request or `drop` has come, so a slow answer for one party
  // can't put its debt on the next.
  const latestParty = useLatest()
  async function loadPartyFacts() {
    const { partyKind, partyId } = document
    if (partyId <= 0) return
    const isLatest = latestParty()
    try {
      const party = await (partyKind === 1 ? fetchSupplierView(partyId) : fetchCustomerView(partyId))
      if (!isLatest() || !party) return
      document.partyDebt = party.debtAmount ?? 0
      // The debt is always taken anew, the name only where there is none yet, as when just an id
      // came with the query.
      document.partyName ||= party.name
    } catch (error) {
      console.warn(`[${kind.name} party debt]`, error)
    }
  }

  function chooseParty() {
    // The present choice travels as a letter and an id: supplier 12 is `s12`, customer 12 is
    // `c12`.
    const code = document.partyKind === 1 ? 's' : 'c'
    void openPage('pages/common/party-select', { kind: kind.partyKind, cur: `${code}${document.partyId}` })
  }

  function takeParty() {
    const picked = takePickedParty()
    if (!picked || picked.id <= 0) return
    const { kind: partyKind, id: partyId, name: partyName, debt: partyDebt } = picked
    // Picking the same party again keeps its bills. Kind and id are compared together, since
    // supplier 5 and customer 5 are different parties.
    if (partyKind === document.partyKind && partyId === document.partyId) return
    latestParty.drop()
    Object.assign(document, { partyKind, partyId, partyName, partyDebt })
    // Besides emptying the list this ends `isBringing`, so a `start` still under way won't bring
    // in all open bills of the new party.
    bills.replace([])
  }

  function chooseStore(id: number) {
    if (id === document.storeId) return
    // The place goes first: `fit` reads the store id of the document as soon as it is called.
    place.chooseStore(id)
    void bills.fit()
  }

  async function start() {
    if (restored) {
      Object.assign(document, restored.draft)
      // With a draft the record isn't loaded, so nothing else would set its state to ready.
      record.state.value = 'ready'
      void bills.renew()
    } else if (record.id) {
      await record.load()
      // `retry` is this same function, so after a failed load it begins again from the top.
      if (record.state.value !== 'ready') return
    } else {
      document.partyId = readId(query[`${kind.partyKind}Id`])
      document.isBringing = document.partyId > 0
    }
    // Set before the place is awaited: a save tapped meanwhile is told to wait instead of finding
    // a document without bills.
    if (document.isBringing) bills.state.value = 'loading'
    sellers.presetUser()
    void loadPartyFacts()
    await place.start()
    // Whoever chose another party, or bills, meanwhile wants no others.
    if (document.isBringing) await bills.fit()
    void sellers.source.load()
  }

  onPageReady(() => void preparePages(['/pages/funds/pending-bills', '/pages/common/party-select']))
  // Shows also come on the way back from other pages. Without a login this stays false, so the
  // start waits for the first show that has one.
  let isStarted = false
  onPageShow(() => {
    if (!requireLogin()) return
    if (!isStarted) void start()
    isStarted = true
    // The party comes before the bills: a new party empties the list, which would wipe out a pick
    // taken earlier.
    takeParty()
    bills.take()
  })

  /** What is saved, as it stands at the tap. Without its bills there is no amount yet. */
  function takeDocument(): SettlementDocument | null {
    const problem = findProblem(kind, document)
    // While bills that were already chosen are checked, another problem is told first. While they
    // are being brought, the wait is told instead, since the problem may only be that they aren't
    // there yet.
    const isWaiting = bills.state.value !== 'ready' && (!problem || document.isBringing)
    // After a failed load the tap itself starts the next attempt; the user taps again once it is
    // through.
    if (isWaiting && bills.state.value === 'failed') void bills.fit()
    if (isWaiting || problem) showToast(isWaiting ? '欠款单据加载中，请稍候' : problem)
    return isWaiting || problem ? null : document
  }

  async function submit() {
    const onRefused = ({ message }: Refusal) => {
      showToast(message, { duration: 3000 })
      void loadPartyFacts()
      void bills.renew()
    }
    const saved = await save(
      saveKind,
      async (hold) => {
        renewDay()
        hold(document.partyName, document)
        const { storeId } = document
        await place.settle()
        // Those that came before the store may belong to others: the user sees what is left.
        if (document.storeId !== storeId && !document.isBringing) void bills.fit()
        // `fit` sets its state to loading before its first await, so a refit begun just above
        // already stops this save here.
        const draft = takeDocument()
        if (!draft) return null
        const opened = draft.saved?.record ?? null
        const read = (one: SavedSettlement) => readDocument(kind, one)
        const edited = { page, draft, opened, fetch: kind.fetchView, read, build }
        const present = await takeOthersChanges<SettlementDocument, SavedSettlement>(edited)
        if (!present) {
          void loadPartyFacts()
          return null
        }
        const data = { ...build(draft), chosen: chosenBills(kind, draft) }
        // `present` is spread last, so its fields win over those of the same name before it.
        return { data, name: draft.partyName, draft, ...present }
      },
      onRefused,
    )
    if (saved) leave('已保存', undefined, 700)
  }

  return {
    document,
    state: record.state,
    retry: start,
    isSaving,
    submit,
    chooseParty,
    chooseStore,
    place,
    bills,
    sellers,
  }
}
