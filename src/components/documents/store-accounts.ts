import { fetchAccounts, type AccountChoice } from '@/api/accounts'
import { useChoices, type Choices } from '@/components/form-frame/choices'

/**
 * The accounts of any store, each store's read once: a late list fills no other store's. `fit` adds what a saved
 * document holds.
 */
export function useStoreAccounts(
  tag: string,
  fit: (accounts: AccountChoice[], storeId: number) => AccountChoice[] = (accounts) => accounts,
) {
  const known = new Map<number, Choices<AccountChoice>>()

  return (storeId: number): Choices<AccountChoice> => {
    const accounts =
      known.get(storeId) ??
      useChoices<AccountChoice>(`${tag} accounts`, async () =>
        storeId > 0 ? fit(await fetchAccounts(storeId), storeId) : [],
      )
    known.set(storeId, accounts)
    return accounts
  }
}
