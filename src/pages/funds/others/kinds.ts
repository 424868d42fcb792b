import type { Extra } from '@/api/call'
import {
  fetchOtherExpenseList,
  fetchOtherExpenseView,
  fetchOtherIncomeList,
  fetchOtherIncomeView,
} from '@/api/funds'
import type { MoneyDocQuery, OtherExpense, OtherIncome, PagedList } from '@/api/records'
import { otherMoney } from '@/api/saves/other-money'
import { handOff } from '@/store/hand-off'

/** As either kind is read: each has its own name for its type. */
export type OtherDocument = Partial<OtherIncome & OtherExpense>

/** Money that came in beside the goods, or went out. */
export interface OtherKind {
  name: 'income' | 'expense'
  /** "收入" */
  noun: string
  /** "收款", what is done with the accounts. */
  act: string
  fetchList(query: MoneyDocQuery): Promise<PagedList<OtherDocument> | null>
  fetchView(id: number, extra?: Extra): Promise<OtherDocument | null>
  voiding: (typeof otherMoney)['income']['voiding']
}

export const incomeKind: OtherKind = {
  name: 'income',
  noun: '收入',
  act: '收款',
  fetchList: fetchOtherIncomeList,
  fetchView: fetchOtherIncomeView,
  voiding: otherMoney.income.voiding,
}

export const expenseKind: OtherKind = {
  name: 'expense',
  noun: '支出',
  act: '付款',
  fetchList: fetchOtherExpenseList,
  fetchView: fetchOtherExpenseView,
  voiding: otherMoney.expense.voiding,
}

export const otherKinds = [incomeKind, expenseKind] as const
export const otherTabs = otherKinds.map(({ noun }, value) => ({ label: `其他${noun}`, value }))

/** By a page's query. */
export const readKind = (name = ''): OtherKind => (name === 'expense' ? expenseKind : incomeKind)

/** The tab of a new document that was saved, for the list that follows: the editor may have switched kinds. */
export const savedTab = handOff<number>()

export const typeOf = ({ incomeType, expenseType }: OtherDocument): string => incomeType || expenseType || ''
