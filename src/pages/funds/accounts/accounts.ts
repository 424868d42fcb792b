import type { SettlementAccount } from '@/api/records'
import { formatMoneyText } from '@/utils/numbers'

export interface AccountRow {
  id: number
  name: string
  balance: number
  balanceText: string
  storeName: string
  storeId: number
}

export const toAccountRow = (account: Partial<SettlementAccount>): AccountRow => {
  const { id = 0, name = '', balance = 0, storeName = '', storeIds = [] } = account
  return { id, name, balance, balanceText: formatMoneyText(balance), storeName, storeId: storeIds[0] ?? 0 }
}

/** Each store has one, and documents fall back on it. */
export const isCash = ({ name }: AccountRow): boolean => name === '现金'

/** What lies where. Accounts of one name in several stores are one share; an overdrawn one has none. */
export function sharesOf(accounts: AccountRow[]): Array<{ name: string; sum: number }> {
  const shares = new Map<string, number>()
  for (const { name, balance } of accounts) shares.set(name, (shares.get(name) ?? 0) + balance)
  return [...shares].map(([name, sum]) => ({ name, sum })).filter(({ sum }) => sum > 0)
}
