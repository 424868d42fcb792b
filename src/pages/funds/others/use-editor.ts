/*
 * Runs the form in which one other income or expense is made or changed. The store and accounts,
 * the sellers and the renewal of the day share one reactive draft, whose kind decides which types
 * and which save are used. The first page show after login calls start, which loads an existing
 * record or presets a new one. Submit waits for the store and accounts, checks the draft, passes
 * it through takeOthersChanges and leaves the page once it is saved.
 */
import { computed, reactive } from 'vue'
import { fetchFundTypes } from '@/api/funds'
import type { FundType } from '@/api/records'
import { otherMoney } from '@/api/saves/other-money'
import { useNewDay } from '@/components/date-field/new-day'
import { useSellers } from '@/components/documents/sellers'
import { useChoices } from '@/components/form-frame/choices'
import { takeOthersChanges } from '@/components/form-frame/others-changes'
import { useRecord } from '@/components/form-frame/record'
import { useSaving } from '@/components/form-frame/saving'
import { tellVoid } from '@/components/form-frame/tell-void'
import { showToast } from '@/platform/feedback'
import { onPageReady, onPageShow, onPageUnload, preparePages, usePage } from '@/platform/pages'
import { takePickedParty } from '@/store/picked-party'
import { openPage } from '@/utils/navigation'
import { readForEdit } from '@/utils/saves/saves'
import { requireLogin } from '@/utils/session'
import { useAccountLines } from './account-lines'
import { buildOther, findProblem, newDraft, readDraft, type OtherDraft } from './document'
import { otherKinds, readKind, savedTab, type OtherDocument } from './kinds'

/** The editor of other incomes and expenses. */
export function useOtherEditor() {
  const page = usePage()
  const { query } = page
  const { isSaving, restored, save, leave } = useSaving<OtherDraft>('other save')
  const draft = reactive(restored?.draft ?? newDraft(readKind(query.kind).name))
  const kind = computed(() => readKind(draft.kind))
  const place = useAccountLines(draft)
  const sellers = useSellers('other', draft)
  const renewDay = useNewDay(draft)

  const loadTypes = (name: OtherDraft['kind']) =>
    useChoices<FundType>('other types', async () => (await fetchFundTypes(name))?.list)
  const allTypes = { income: loadTypes('income'), expense: loadTypes('expense') }
  const types = computed(() => allTypes[draft.kind])

  // Read once at setup. An existing record can't switch kinds afterwards, so its fetcher stays the
  // right one.
  const { fetchView } = kind.value
  const record = useRecord('other view', readForEdit(otherMoney[draft.kind].save, fetchView), (saved) => {
    Object.assign(draft, readDraft(draft.kind, saved))
    tellVoid(saved)
  })

  async function start() {
    // A restored draft skips the load, whose callback would write the saved record over what was
    // typed.
    if (restored) record.state.value = 'ready'
    else if (record.id) await record.load()
    if (record.state.value !== 'ready') return
    if (!draft.saved) sellers.presetUser()
    void types.value.load()
    await place.start()
    void sellers.source.load()
  }

  onPageReady(() => void preparePages(['/pages/common/party-select']))
  // The page is shown again after a return from party-select, but start may run only once from
  // here. Without a login it isn't marked as started, so a later show can still do it.
  let isStarted = false
  onPageShow(() => {
    if (!requireLogin()) return
    if (!isStarted) void start()
    isStarted = true
    const picked = takePickedParty()
    if (!picked || picked.id <= 0) return
    Object.assign(draft, { partyKind: picked.kind === 1 ? 1 : 0, partyId: picked.id, partyName: picked.name })
  })

  function chooseParty() {
    // Party 12 becomes s12 for kind 1 and c12 otherwise; without a party the text stays empty.
    const code = draft.partyKind === 1 ? 's' : 'c'
    const cur = draft.partyId > 0 ? `${code}${draft.partyId}` : ''
    void openPage('pages/common/party-select', { kind: 'customer', cur })
  }

  /** Type, store and salesman begin anew; what was typed stays. */
  function switchKind(tab: number) {
    if (record.id || draft.saved) return showToast('编辑时不能切换单据类型')
    // Set first, because types follows the kind: the load below then fetches the list of the new
    // one.
    draft.kind = otherKinds[tab === 1 ? 1 : 0].name
    Object.assign(draft, { type: '', salesmanId: 0, salesmanName: '' })
    sellers.presetUser()
    void types.value.load()
    void place.presetStore()
  }

  async function submit() {
    const saved = await save(otherMoney[draft.kind].save, async (hold) => {
      renewDay()
      hold(draft.type, draft)
      await place.settle()
      const problem = findProblem(draft)
      if (problem) showToast(problem)
      if (problem) return null
      const opened = draft.saved?.record ?? null
      const read = (one: OtherDocument) => readDraft(draft.kind, one)
      const edited = { page, draft, opened, fetch: fetchView, read, build: buildOther }
      const present = await takeOthersChanges(edited)
      // Built last, so that whatever takeOthersChanges put into the draft is sent too.
      return present && { data: buildOther(draft), name: draft.type, draft, ...present }
    })
    if (!saved) return
    isSaved = true
    leave('已保存', undefined, 700)
  }
  let isSaved = false
  // A new expense leaves 1, its place in otherKinds. An edited document leaves nothing, as its
  // kind can't have changed, nor does a page closed without saving.
  onPageUnload(() => isSaved && !record.id && savedTab.put(otherKinds.indexOf(kind.value)))

  return {
    draft,
    kind,
    state: record.state,
    retry: start,
    place,
    sellers,
    types,
    chooseParty,
    switchKind,
    isSaving,
    submit,
  }
}
