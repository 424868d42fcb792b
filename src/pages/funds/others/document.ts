import type { OtherExpenseBody, OtherIncomeBody } from '@/api/records'
import { dayStartSeconds, formatDateFromSeconds, parseDay, today } from '@/utils/dates'
import { roundToCents } from '@/utils/numbers'
import { stampSecond } from '@/utils/saves/second'
import { typeOf, type OtherDocument } from './kinds'

/** One account, and what came into it or went out of it. */
export interface OtherLine {
  accountId: number
  accountName: string
  amount: number | null
}

/** An income or expense while it is made or changed. */
export interface OtherDraft {
  kind: 'income' | 'expense'
  /** By its name: that is what the document keeps. */
  type: string
  storeId: number
  storeName: string
  salesmanId: number
  salesmanName: string
  /** 0 customer, 1 supplier. */
  partyKind: number
  partyId: number
  partyName: string
  /** "YYYY-MM-DD" */
  date: string
  remark: string
  lines: OtherLine[]
  /** What it was when its editing began. */
  saved: { record: OtherDocument; id: number; bizDate: number; storeId: number; lines: OtherLine[] } | null
}

export const newLine = (): OtherLine => ({ accountId: 0, accountName: '', amount: null })

export const newDraft = (kind: OtherDraft['kind']): OtherDraft => ({
  kind,
  type: '',
  storeId: 0,
  storeName: '',
  salesmanId: 0,
  salesmanName: '',
  partyKind: 0,
  partyId: 0,
  partyName: '',
  date: today(),
  remark: '',
  lines: [newLine()],
  saved: null,
})

export function readDraft(kind: OtherDraft['kind'], document: OtherDocument): OtherDraft {
  const { id = 0, bizDate = 0, storeId = 0, customerId = 0, supplierId = 0 } = document
  const lines = (document.items ?? []).map(({ accountId = 0, accountName = '', amount = 0 }) => ({
    accountId,
    accountName,
    amount,
  }))
  return {
    ...newDraft(kind),
    type: typeOf(document),
    storeId,
    storeName: document.storeName ?? '',
    salesmanId: document.salesmanId ?? 0,
    salesmanName: document.salesmanName ?? '',
    partyKind: supplierId > 0 ? 1 : 0,
    partyId: supplierId || customerId,
    partyName: document.customerName || document.supplierName || '',
    date: formatDateFromSeconds(bizDate, today()),
    remark: document.remark ?? '',
    lines: lines.length ? lines : [newLine()],
    saved: { record: document, id, bizDate, storeId, lines: lines.map((line) => ({ ...line })) },
  }
}

/** Where the store changes, its accounts go; what was typed stays. */
export function changeStore(draft: OtherDraft, storeId: number, storeName: string) {
  if (draft.storeId !== storeId)
    for (const line of draft.lines) Object.assign(line, newLine(), { amount: line.amount })
  Object.assign(draft, { storeId, storeName })
}

const centsOf = ({ amount }: OtherLine) => roundToCents(amount ?? 0)

/** What keeps a document from being saved; empty when nothing does. */
export function findProblem({ type, date, storeId, lines }: OtherDraft): string {
  if (!type) return '请选择类型'
  if (!parseDay(date)) return '请选择单据日期'
  if (storeId <= 0) return '请选择门店'
  for (const [at, line] of lines.entries()) {
    const hasAmount = centsOf(line) > 0
    if (hasAmount && line.accountId <= 0) return `第 ${at + 1} 行请选择账户`
    if (!hasAmount && line.accountId > 0) return `第 ${at + 1} 行请填写金额`
  }
  return lines.some((line) => centsOf(line) > 0) ? '' : '请输入金额'
}

/** The day that is shown, with the second of the tap; a saved one keeps its own. */
const readDate = ({ date, saved }: OtherDraft): number =>
  saved && formatDateFromSeconds(saved.bizDate) === date ? saved.bizDate : stampSecond(dayStartSeconds(date))

export function buildOther(draft: OtherDraft): OtherIncomeBody | OtherExpenseBody {
  const { kind, type, partyKind, partyId, storeId, salesmanId, remark, saved } = draft
  const items = draft.lines
    .filter((line) => centsOf(line) > 0)
    .map((line, sort) => ({ accountId: line.accountId, amount: centsOf(line), sort }))
  return {
    bizDate: readDate(draft),
    customerId: partyKind === 0 ? partyId : 0,
    supplierId: partyKind === 1 ? partyId : 0,
    storeId,
    accountId: items[0]?.accountId ?? 0,
    amount: roundToCents(items.reduce((sum, { amount }) => sum + amount, 0)),
    salesmanId,
    remark: remark.trim(),
    items,
    ...(kind === 'income' ? { incomeType: type } : { expenseType: type }),
    ...(saved ? { id: saved.id } : {}),
  }
}
