import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import type { AccountChoice } from '@/api/accounts'
import { fetchAllEnabledStores } from '@/api/lists'
import type { Store, UserPreference } from '@/api/records'
import { fetchUserPreference } from '@/api/settings'
import { useChoices } from '@/components/form-frame/choices'
import { chooseDefaultStore } from '@/store/default-store'
import { useStoreAccounts } from './store-accounts'

/** The store of a document, and the accounts there. `fit` adds those that a saved document holds to its store's. */
export function useDocumentStore(
  tag: string,
  document: { storeId: number; storeName: string },
  fit: (accounts: AccountChoice[], storeId: number) => AccountChoice[],
  change: (storeId: number, storeName: string) => void,
) {
  const stores = useChoices<Store>(`${tag} stores`, async () => (await fetchAllEnabledStores()).list)
  const nameOf = (id: number) => stores.list.find((store) => store.id === id)?.name ?? ''
  const accountsOf = useStoreAccounts(tag, fit)
  const accounts = computed(() => accountsOf(document.storeId))
  watch(accounts, (choices) => void choices.load(), { immediate: true, flush: 'sync' })

  function chooseStore(id: number) {
    if (id > 0 && id !== document.storeId) change(id, nameOf(id))
  }

  const preference = shallowRef<Partial<UserPreference>>({})
  /** The user's own, else the first, unless somebody was quicker. */
  async function presetStore() {
    const before = document.storeId
    const id = await chooseDefaultStore(stores.list, preference.value.defaultStoreId ?? 0)
    if (document.storeId === before) chooseStore(id)
  }

  const isStoreComing = ref(true)
  let started: Promise<void> | undefined
  const start = () => (started = begin())
  async function begin() {
    const reading = fetchUserPreference().then(
      (reply) => (preference.value = reply ?? {}),
      (error: unknown) => console.warn(`[${tag} pref]`, error),
    )
    await stores.load()
    await reading
    // A saved document has one.
    if (document.storeId <= 0) await presetStore()
    isStoreComing.value = false
    document.storeName ||= nameOf(document.storeId)
  }

  /** A quick document is done before its store and account have come. What didn't come is asked for once more. */
  async function settle() {
    await started
    if (document.storeId <= 0) await start()
    await accounts.value.load()
    // The document takes its account with the next tick.
    await nextTick()
  }

  return { stores, accounts, preference, isStoreComing, chooseStore, presetStore, start, settle }
}
