import { computed, nextTick, watch } from 'vue'
import { presetAccount, withAccount } from '@/api/accounts'
import { fetchAllEnabledStores } from '@/api/lists'
import type { Store, UserPreference } from '@/api/records'
import { fetchUserPreference } from '@/api/settings'
import { useChoices } from '@/components/form-frame/choices'
import { chooseDefaultStore } from '@/store/default-store'
import { useStoreAccounts } from './store-accounts'

/** A document that stands in a store and moves money there. */
export interface Placed {
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  /** As it was saved. */
  saved: { storeId: number; accountId: number; accountName: string } | null
}

/** The store of a document, and the account there that its money comes into or leaves. */
export function usePlace(tag: string, document: Placed) {
  let preference: Partial<UserPreference> = {}
  const stores = useChoices<Store>(`${tag} stores`, async () => (await fetchAllEnabledStores()).list)
  const accountsOf = useStoreAccounts(tag, (list, storeId) => {
    const { saved } = document
    return saved?.storeId === storeId ? withAccount(list, saved.accountId, saved.accountName) : list
  })
  const accounts = computed(() => accountsOf(document.storeId))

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

  watch(accounts, (choices) => void choices.load(), { immediate: true, flush: 'sync' })

  function chooseAccount(id: number) {
    const account = accounts.value.list.find((one) => one.id === id)
    Object.assign(document, { accountId: id, accountName: account?.name ?? '' })
  }

  function chooseStore(id: number) {
    const store = stores.list.find((one) => one.id === id)
    Object.assign(document, { storeId: id, storeName: store?.name ?? '', accountId: 0, accountName: '' })
  }

  let started: Promise<void> | undefined
  const start = () => (started = begin())
  /** Until somebody chooses: the user's own store, else the first. A saved document has one. */
  async function begin() {
    try {
      preference = (await fetchUserPreference()) ?? {}
    } catch (error) {
      console.warn(`[${tag} pref]`, error)
    }
    await stores.load()
    const find = (wanted = 0) => stores.list.find(({ id }) => id === wanted)
    if (document.storeId <= 0) {
      const id = await chooseDefaultStore(stores.list, preference.defaultStoreId ?? 0)
      // Somebody may have been quicker.
      if (document.storeId <= 0 && id) return chooseStore(id)
    }
    document.storeName ||= find(document.storeId)?.name ?? ''
  }

  /** A quick document is done before its store and account have come. What didn't come is asked for once more. */
  async function settle() {
    await started
    if (document.storeId <= 0) await start()
    await accounts.value.load()
    // The document takes its account with the next tick.
    await nextTick()
  }

  return { stores, accounts, chooseAccount, chooseStore, start, settle }
}
