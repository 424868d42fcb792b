import { formatDay } from '@/utils/dates'

export interface QuickDateOption {
  label?: string
  value?: string
}

/** Days as "2026-12-23", or empty. */
export interface DateFilter {
  /** Empty when the days were picked by hand. */
  quickDate: string
  startDate: string
  endDate: string
}

export const usualQuickDates: QuickDateOption[] = [
  { label: '昨日', value: 'yesterday' },
  { label: '今日', value: 'today' },
  { label: '上月', value: 'lastMonth' },
  { label: '本月', value: 'month' },
]

/** Days and months out of range carry over, as in day 0 of March. */
const dayText = (year: number, month: number, day: number) => formatDay(new Date(year, month, day))

/** First and last day of a quick date, counted from today. Weeks begin on Monday. */
export function quickDateRange(value: string, now = new Date()): [first: string, last: string] {
  const year = now.getFullYear()
  const month = now.getMonth()
  const day = now.getDate()
  const today = dayText(year, month, day)
  switch (value) {
    case 'today':
      return [today, today]
    case 'yesterday': {
      const yesterday = dayText(year, month, day - 1)
      return [yesterday, yesterday]
    }
    case 'week': {
      const monday = day - ((now.getDay() + 6) % 7)
      return [dayText(year, month, monday), dayText(year, month, monday + 6)]
    }
    // Up to its last day, for documents that are dated ahead.
    case 'wholeMonth':
      return [dayText(year, month, 1), dayText(year, month + 1, 0)]
    case 'lastMonth':
      return [dayText(year, month - 1, 1), dayText(year, month, 0)]
    case 'lastYear':
      return [dayText(year - 1, 0, 1), dayText(year - 1, 11, 31)]
    case 'year':
      return [dayText(year, 0, 1), today]
    case 'recentYear':
      return [dayText(year - 1, month, day + 1), today]
    default:
      return [dayText(year, month, 1), today]
  }
}

/** Before a list is asked for: the program stays open past midnight, and "今日" is another day by then. */
export function renewQuickDate(filter: DateFilter, now = new Date()) {
  if (filter.quickDate) [filter.startDate, filter.endDate] = quickDateRange(filter.quickDate, now)
}
