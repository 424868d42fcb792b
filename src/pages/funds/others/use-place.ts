/*
 * Keeps the store of a document and the account rows that split its amount in step. A new storeId
 * in the draft switches the computed accounts, whose watchers load that store's list and preset
 * the first row. Start loads the stores and picks a default where none is set; settle lets a save
 * wait for all of this.
 */
import { computed, nextTick, ref, watch } from 'vue'
import { withAccount } from '@/api/accounts'
import { fetchAllEnabledStores } from '@/api/lists'
import type { Store } from '@/api/records'
import { fetchUserPreference } from '@/api/settings'
import { useStoreAccounts } from '@/components/documents/store-accounts'
import { useChoices } from '@/components/form-frame/choices'
import { showToast } from '@/platform/feedback'
import { chooseDefaultStore } from '@/store/default-store'
import { changeStore, newLine, type OtherDraft, type OtherLine } from './document'

/** The store of a document, and the accounts there that share its amount. */
export function usePlace(draft: OtherDraft) {
  const stores = useChoices<Store>('other stores', async () => (await fetchAllEnabledStores()).list)
  // Keeps accounts that name no store or this one, and all of them while the store's name is
  // unknown. Those of the saved document's rows are joined in for its own store, so that the rows
  // can still show them.
  const accountsOf = useStoreAccounts('other', (list, storeId) => {
    const { saved } = draft
    const name = stores.list.find(({ id }) => id === storeId)?.name
    const ofStore = list.filter(({ storeText }) => !storeText || !name || storeText === name)
    const own = saved?.storeId === storeId ? saved.lines : []
    return own.reduce((all, { accountId, accountName }) => withAccount(all, accountId, accountName), ofStore)
  })
  const accounts = computed(() => accountsOf(draft.storeId))

  /** What no other row has taken. */
  const choicesOf = (line: OtherLine) =>
    accounts.value.list.filter(({ id }) => !draft.lines.some((one) => one !== line && one.accountId === id))

  function chooseAccount(line: OtherLine, id: number) {
    if (draft.lines.some((one) => one !== line && one.accountId === id))
      return showToast('该账户已有一条金额，不能重复选择')
    line.accountName = accounts.value.list.find((account) => account.id === id)?.name ?? ''
    line.accountId = id
  }

  /** The first row begins with the first account. */
  function presetAccount() {
    // A row that already has an account is left alone, so a list that comes again doesn't undo a
    // choice.
    const [first] = draft.lines
    const account = first && !first.accountId ? choicesOf(first)[0] : undefined
    if (first && account) chooseAccount(first, account.id)
  }
  watch(() => accounts.value.list, presetAccount)
  // Sync, so that the load begins within the change of store itself; the watcher above runs later,
  // which is why settle waits a tick.
  watch(accounts, (choices) => void choices.load(), { immediate: true, flush: 'sync' })

  function addLine() {
    if (!draft.lines.at(-1)?.amount) return showToast('请先填写上一行金额')
    // An empty list doesn't count as used up: rows can be added before the accounts have come.
    const { list } = accounts.value
    if (list.length && list.every(({ id }) => draft.lines.some(({ accountId }) => accountId === id)))
      return showToast('本门店账户已全部添加，如需更换请先删除某行')
    draft.lines.push(newLine())
  }

  function removeLine(at: number) {
    if (draft.lines.length > 1) return draft.lines.splice(at, 1)
    draft.lines = [newLine()]
    presetAccount()
  }

  function chooseStore(id: number) {
    if (id <= 0 || id === draft.storeId) return
    changeStore(draft, id, stores.list.find((store) => store.id === id)?.name || `门店${id}`)
  }

  let preferredId = 0
  const isStoreComing = ref(true)
  /** The store of a new document, unless somebody was quicker. */
  async function presetStore() {
    // Should storeId go from 0 to 5 during the wait, the default is dropped.
    const before = draft.storeId
    const id = await chooseDefaultStore(stores.list, preferredId)
    if (draft.storeId === before) chooseStore(id)
  }

  let started: Promise<void> | undefined
  // The promise is kept so that settle can wait for a start already under way.
  const start = () => (started = begin())
  async function begin() {
    // Asked for before the stores are awaited, so both run side by side. Its own catch turns a
    // failure into null, and preferredId falls back to 0.
    const preference = fetchUserPreference().catch((error: unknown) => {
      console.warn('[other userpref]', error)
      return null
    })
    await stores.load()
    preferredId = (await preference)?.defaultStoreId ?? 0
    if (draft.storeId <= 0) await presetStore()
    isStoreComing.value = false
    draft.storeName ||= stores.list.find(({ id }) => id === draft.storeId)?.name ?? ''
  }

  /** A quick document is done before its store and account have come. What didn't come is asked for once more. */
  async function settle() {
    await started
    if (draft.storeId <= 0) await start()
    await accounts.value.load()
    // The first row takes its account with the next tick.
    await nextTick()
  }

  return {
    ...{ stores, isStoreComing, chooseStore, presetStore, start, settle },
    ...{ accounts, choicesOf, chooseAccount, addLine, removeLine },
  }
}
