import { computed, ref, watch } from 'vue'
import { fetchAccountOverviewView } from '@/api/funds'
import { fetchAllEnabledStores } from '@/api/lists'
import type { Store } from '@/api/records'
import { fetchUserPreference } from '@/api/settings'
import { useStoreAccounts } from '@/components/documents/store-accounts'
import { useChoices } from '@/components/form-frame/choices'
import { chooseDefaultStore } from '@/store/default-store'
import { chooseAccount, type SideName, type TransferDraft } from './transfer'

const sideNames = ['from', 'to'] as const

/** The stores and accounts of both sides. A store's accounts are read once for both. */
export function useSides(transfer: TransferDraft, preset: { storeId: number; accountId: number }) {
  const stores = useChoices<Store>('transfer stores', async () => (await fetchAllEnabledStores()).list)
  const accountsOf = useStoreAccounts('transfer')

  const sides = computed(() =>
    sideNames.map((name) => {
      const { storeId, accountId } = transfer[name]
      const choices = accountsOf(storeId)
      const account = choices.list.find(({ id }) => id === accountId)
      return {
        name,
        // A closed store isn't listed: its account names it.
        storeName: stores.list.find(({ id }) => id === storeId)?.name ?? account?.storeText ?? '',
        accounts: choices,
        account,
      }
    }),
  )
  for (const name of sideNames)
    watch(
      () => transfer[name].storeId,
      (storeId) => void accountsOf(storeId).load(),
    )

  /** The account that the page was opened for; whoever chooses first wants no other. */
  let awaited = preset.accountId
  async function choosePreset() {
    const { storeId } = transfer.from
    const choices = accountsOf(storeId)
    await choices.load()
    const isWanted = () => awaited > 0 && transfer.from.storeId === storeId && !transfer.from.accountId
    if (isWanted() && !choices.list.some(({ id }) => id === awaited)) {
      try {
        const account = await fetchAccountOverviewView(awaited)
        if (account && isWanted()) {
          const { id, name, storeName, balance } = account
          choices.list = [...choices.list, { id, name, storeText: storeName, balance }]
        }
      } catch (error) {
        console.warn('[transfer preset account]', error)
      }
    }
    if (isWanted() && choices.list.some(({ id }) => id === awaited)) chooseAccount(transfer, 'from', awaited)
    awaited = 0
  }

  const isStoreComing = ref(true)
  /**
   * Both sides begin in one store: that of the preset account, the user's own, else the first. Out of a closed store
   * money goes to one that is open.
   */
  async function start() {
    transfer.from.storeId ||= preset.storeId
    const preferred = fetchUserPreference().catch((error: unknown) => {
      console.warn('[transfer pref]', error)
      return null
    })
    const wanted = (await preferred)?.defaultStoreId
    await stores.load()
    const own = await chooseDefaultStore(stores.list, wanted ?? 0)
    const isOpen = !stores.list.length || stores.list.some(({ id }) => id === preset.storeId)
    for (const name of sideNames) transfer[name].storeId ||= (isOpen && preset.storeId) || own
    isStoreComing.value = false
    if (awaited > 0) await choosePreset()
  }

  function chooseStore(side: SideName, storeId: number) {
    if (transfer[side].storeId === storeId) return
    if (side === 'from') awaited = 0
    transfer[side] = { storeId, accountId: 0 }
  }

  return { stores, isStoreComing, sides, start, chooseStore }
}
