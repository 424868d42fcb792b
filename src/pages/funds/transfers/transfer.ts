import type { AccountTransferBody } from '@/api/records'
import { dayStartSeconds, parseDay, today } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'
import { stampSecond } from '@/utils/saves/second'

/** Where the money leaves, or where it comes in. */
export interface TransferSide {
  storeId: number
  accountId: number
}

/** A transfer while it is made. */
export interface TransferDraft {
  from: TransferSide
  to: TransferSide
  amount: number | null
  /** "YYYY-MM-DD" */
  date: string
  remark: string
}
export type SideName = 'from' | 'to'

export const sideWords = { from: '转出', to: '转入' } as const

export const newTransfer = (): TransferDraft => ({
  from: { storeId: 0, accountId: 0 },
  to: { storeId: 0, accountId: 0 },
  amount: null,
  date: today(),
  remark: '',
})

/** One account never stands on both sides: the latest choice holds. */
export function chooseAccount(transfer: TransferDraft, side: SideName, accountId: number) {
  const other = transfer[side === 'from' ? 'to' : 'from']
  if (accountId > 0 && other.accountId === accountId) other.accountId = 0
  transfer[side].accountId = accountId
}

/** What keeps a transfer from being saved; empty when nothing does. */
export function findProblem({ from, to, amount, date }: TransferDraft): string {
  if (from.storeId <= 0) return '请选择转出门店'
  if (to.storeId <= 0) return '请选择转入门店'
  if (from.accountId <= 0) return '请选择转出账户'
  if (to.accountId <= 0) return '请选择转入账户'
  if (from.accountId === to.accountId) return '转入账户不能与转出账户相同'
  if (roundToCents(amount ?? 0) <= 0) return '请输入转账金额'
  return parseDay(date) ? '' : '请选择转账日期'
}

export const buildTransfer = ({ from, to, amount, date, remark }: TransferDraft): AccountTransferBody => ({
  transferDate: stampSecond(dayStartSeconds(date)),
  fromStoreId: from.storeId,
  toStoreId: to.storeId,
  fromAccountId: from.accountId,
  toAccountId: to.accountId,
  amount: roundToCents(amount ?? 0),
  remark: remark.trim(),
})
