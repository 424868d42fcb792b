import { computed, reactive, ref, watch } from 'vue'
import { fetchAccounts, presetAccount, withAccount, type AccountChoice } from '@/api/accounts'
import { fetchUserPreference } from '@/api/settings'
import { useChoices } from '@/components/form-frame/choices'
import type { OpenMoney } from './shown'

/** Stands in where a store has no accounts at all. */
const cash = (storeText: string): AccountChoice => ({ id: 0, name: '现金', storeText, balance: 0 })

/** The account that money comes into or leaves: the document's own, until somebody chooses another. */
export function usePaymentAccount(tag: string, money: () => OpenMoney | undefined) {
  const source = useChoices(`${tag} accounts`, async () => {
    const { storeId = 0, storeName = '' } = money() ?? {}
    const accounts = await fetchAccounts(storeId)
    return accounts.length ? accounts : [cash(storeName)]
  })
  // An edit may move the document to another store, which has its own.
  watch(
    () => money()?.storeId,
    () => (source.list = []),
    { flush: 'sync' },
  )
  const list = computed(() => {
    const { accountId = 0, accountName = '' } = money() ?? {}
    return source.list.length ? withAccount(source.list, accountId, accountName) : []
  })

  const preferred = ref(0)
  async function load() {
    const [preference] = await Promise.all([fetchUserPreference().catch(() => null), source.load()])
    const isOn = preference?.enableDefaultReceiptAccount === 1
    preferred.value = isOn ? (preference?.defaultReceiptAccountId ?? 0) : 0
  }

  /** Stays while the sheet is open, also when the user looks into another program in between. */
  const chosen = ref<number | null>(null)
  const id = computed(
    () => chosen.value ?? (money()?.accountId || (presetAccount(list.value, preferred.value)?.id ?? 0)),
  )

  const name = computed(() => source.list.find((account) => account.id === id.value)?.name ?? '')

  return reactive({
    source,
    list,
    id,
    name,
    load,
    choose: (account: number | null) => (chosen.value = account),
  })
}
