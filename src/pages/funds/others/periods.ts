/*
 * Offers the date spans of a list as options and turns the index of the chosen one into the
 * seconds its query asks for.
 */
import { addDays, endOfDaySeconds, monthBefore, startOfDay, toSeconds } from '@/utils/dates'

/** How far back the list goes; each goes up to today. */
const periods: Array<{ label: string; first?: (now: Date) => Date }> = [
  { label: '全部' },
  { label: '今天', first: startOfDay },
  { label: '近7天', first: (now) => addDays(now, -6) },
  { label: '近30天', first: (now) => addDays(now, -29) },
  { label: '近一月', first: monthBefore },
]
export const periodOptions = periods.map(({ label }, value) => ({ label, value }))

/**
 * Today counts as a day: 近7天 on 10 March starts on 4 March. 全部 or an unknown index gives no
 * limits.
 */
export function periodRange(period: number, now = new Date()): { startDate?: number; endDate?: number } {
  const first = periods[period]?.first?.(now)
  return first ? { startDate: toSeconds(first), endDate: endOfDaySeconds(now) } : {}
}
