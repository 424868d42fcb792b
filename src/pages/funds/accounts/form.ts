/*
 * Holds the fields of a settlement account while it is typed, and turns them into the change to
 * save. An id of 0 makes a new account; another id changes that one.
 */
import type { SettlementAccount } from '@/api/records'
import type { AccountChange } from '@/api/saves/account'
import { roundToCents } from '@/utils/numbers'

export interface AccountForm {
  name: string
  /** Of a new one: an account never changes its store. */
  storeId: number
  balance: number | null
  /** As it was read. While nobody types another, money that is booked meanwhile counts. */
  savedBalance: number | null
  bankName: string
  bankCard: string
  remark: string
}

export const newAccountForm = (): AccountForm => ({
  name: '',
  storeId: 0,
  balance: null,
  savedBalance: null,
  bankName: '',
  bankCard: '',
  remark: '',
})

export function readAccount(account: Partial<SettlementAccount>): AccountForm {
  const { name = '', balance = 0, bankName = '', bankCard = '', remark = '' } = account
  return { name, storeId: 0, balance, savedBalance: balance, bankName, bankCard, remark }
}

export function buildAccount(form: AccountForm, id: number): AccountChange {
  const { savedBalance, storeId } = form
  // Read as 100 and left at 100, the balance isn't sent at all; typed over with 120, it goes out
  // as 120 with a balanceBefore of 100.
  const isTyped = form.balance !== savedBalance
  const balance = roundToCents(form.balance ?? 0)
  const texts = {
    name: form.name.trim(),
    bankName: form.bankName.trim(),
    bankCard: form.bankCard.trim(),
    remark: form.remark.trim(),
  }
  // Only a new account sends its store, and its balance goes along even when untouched: an empty
  // one counts as 0.
  if (!id) return { ...texts, balance, storeIds: [storeId] }
  return { id, ...texts, ...(isTyped ? { balance, balanceBefore: savedBalance ?? 0 } : {}) }
}
