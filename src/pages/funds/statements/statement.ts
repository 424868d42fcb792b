import { endOfDaySeconds, formatDayHeading, today, toSeconds } from '@/utils/dates'
import { formatMoneyText, roundToCents } from '@/utils/numbers'

/** What one document did to one bill, in the words of both kinds of statement. */
export interface StatementEntry {
  billType?: number
  billTypeName?: string
  /** Of the debt from before alone. */
  openDebt?: number
  no?: string
  id?: number
  date?: number
  due?: number
  paidAmount?: number
}

/** A bill with what is still open on it, or the debt from before. */
export interface StatementRow {
  billType: number
  name: string
  no: string
  id: number
  date: number
  amount: number
}

export interface Statement {
  name: string
  openDebt: number
  periodTotal: number
  grandTotal: number
  days: Array<{ heading: string; rows: StatementRow[] }>
}

const OPENING = 4

/** A bill is one row, however many documents touched it: newest day first, and the latest of a day. */
function toRows(entries: StatementEntry[]): StatementRow[] {
  const bills = new Map<string, StatementRow>()
  const openings: StatementRow[] = []
  for (const entry of entries) {
    const { billType = 0, billTypeName = '', no = '', id = 0, date = 0, due = 0, paidAmount = 0 } = entry
    if (billType === OPENING) {
      const name = billTypeName || '期初欠款'
      openings.push({ billType, name, no: '', id: 0, date: 0, amount: roundToCents(entry.openDebt ?? 0) })
      continue
    }
    const key = no || `id:${id}`
    const bill = bills.get(key) ?? { billType, name: billTypeName, no, id, date, amount: 0 }
    bill.amount = roundToCents(bill.amount + due - paidAmount)
    bills.set(key, bill)
  }
  // Headings sort like their days; what has none comes last.
  const byDay = [...bills.values()].toSorted((a, b) => {
    const [one, other] = [formatDayHeading(a.date), formatDayHeading(b.date)]
    return one < other ? -1 : Number(one > other)
  })
  return [...byDay.toReversed(), ...openings]
}

function toDays(rows: StatementRow[]): Statement['days'] {
  const days: Statement['days'] = []
  for (const row of rows) {
    const heading = formatDayHeading(row.date)
    if (days.at(-1)?.heading !== heading) days.push({ heading, rows: [] })
    days.at(-1)!.rows.push(row)
  }
  return days
}

export function readStatement(
  { openDebt = 0, periodTotal = 0, grandTotal = 0 }: Partial<Statement>,
  name = '',
  entries: StatementEntry[] = [],
): Statement {
  return { name, openDebt, periodTotal, grandTotal, days: toDays(toRows(entries)) }
}

/** "+1,200.00", "-50.00", "0.00" */
export const signedMoney = (amount: number): string => (amount > 0 ? '+' : '') + formatMoneyText(amount)

export const thisMonth = (): string => today().slice(0, 7)

/** The first and last second of a month ("YYYY-MM"); the present one goes up to today. */
export function monthRange(month: string, now = new Date()) {
  const [year = 0, number = 1] = month.split('-').map(Number)
  const isPresent = year === now.getFullYear() && number === now.getMonth() + 1
  const last = isPresent ? now : new Date(year, number, 0)
  return { startDate: toSeconds(new Date(year, number - 1, 1)), endDate: endOfDaySeconds(last) }
}
