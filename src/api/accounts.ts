import { fetchAccountOverviewList } from './funds'
import { fetchAllPages } from './lists'

/** A settlement account that money comes into or leaves. */
export interface AccountChoice {
  id: number
  name: string
  /** The store that it belongs to, where several are listed. */
  storeText: string
  balance: number
}

/** The enabled accounts of one store; 0 is every store. */
export async function fetchAccounts(storeId = 0): Promise<AccountChoice[]> {
  const accounts = await fetchAllPages(fetchAccountOverviewList, {
    keyword: '',
    status: 1,
    ...(storeId > 0 ? { storeIds: [storeId] } : {}),
  })
  return accounts.map(({ id, name = '', storeName = '', balance = 0 }) => ({
    id,
    name,
    storeText: storeName,
    balance,
  }))
}

export const accountLabel = ({ name, storeText }: AccountChoice): string =>
  storeText ? `${name}（${storeText}）` : name

/** A saved document's account stays on offer, whatever became of it since. */
export const withAccount = (accounts: AccountChoice[], id: number, name = ''): AccountChoice[] =>
  id <= 0 || accounts.some((account) => account.id === id)
    ? accounts
    : [...accounts, { id, name: name || `账户#${id}`, storeText: '', balance: 0 }]

/** What is chosen until somebody chooses: the user's own default, else cash, else the first. */
export const presetAccount = (accounts: AccountChoice[], preferredId = 0): AccountChoice | undefined =>
  accounts.find(({ id }) => preferredId > 0 && id === preferredId) ??
  accounts.find(({ name }) => name.includes('现金')) ??
  accounts[0]
