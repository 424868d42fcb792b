import { addDays, daysInMonth, endOfDaySeconds, startOfDay, startOfWeek, toSeconds, two } from '@/utils/dates'

/** First and last second. */
export type Range = [from: number, to: number]

export const MODES = ['日', '周', '月'] as const
/** Day, week or month. */
export type Mode = 0 | 1 | 2

export interface Period {
  mode: Mode
  /** The month that the calendar shows; also that of the chosen day. */
  year: number
  month: number
  day: number
  /** What the month mode is about. */
  pickedYear: number
  pickedMonth: number
}

export function periodOfToday(mode: Mode = 0, now = new Date()): Period {
  const [year, month] = [now.getFullYear(), now.getMonth() + 1]
  return { mode, year, month, day: now.getDate(), pickedYear: year, pickedMonth: month }
}

/** The calendar moves by so many months; the chosen day holds as far as the new month has it. */
export function stepMonths(period: Period, months: number): Period {
  const first = new Date(period.year, period.month - 1 + months, 1)
  const [year, month] = [first.getFullYear(), first.getMonth() + 1]
  return { ...period, year, month, day: Math.min(period.day, daysInMonth(year, month)) }
}

export const pickDay = (period: Period, day: number): Period => ({ ...period, day })

export function pickMonth(period: Period, month: number): Period {
  const moved = stepMonths(period, month - period.month)
  return { ...moved, pickedYear: moved.year, pickedMonth: month }
}

const chosenDay = ({ year, month, day }: Period) => new Date(year, month - 1, day)

/** Weeks begin on Sunday here. */
const chosenWeek = (period: Period) => startOfWeek(chosenDay(period), 0)

export function currentPeriodRange(period: Period, now = new Date()): Range {
  if (period.mode === 0) {
    const day = chosenDay(period)
    return [toSeconds(day), endOfDaySeconds(day)]
  }
  const start =
    period.mode === 1 ? chosenWeek(period) : new Date(period.pickedYear, period.pickedMonth - 1, 1)
  const last = period.mode === 1 ? addDays(start, 6) : new Date(period.pickedYear, period.pickedMonth, 0)
  const [from, to, today] = [toSeconds(start), endOfDaySeconds(last), endOfDaySeconds(now)]
  return [from, from <= today && to > today ? today : to]
}

const DAY = 86400

/** As long a stretch, one day, week or month earlier. */
export function previousPeriodRange({ mode }: Period, [from, to]: Range): Range {
  let start = from - (mode === 0 ? DAY : 7 * DAY)
  if (mode === 2) {
    const first = new Date(from * 1000)
    start = toSeconds(new Date(first.getFullYear(), first.getMonth() - 1, 1))
  }
  return [start, start + to - from]
}

/** Of the size of the figure before: a profit after a loss has risen. */
export const changePercent = (current: number, previous: number): number =>
  previous === 0 ? Math.sign(current) * 100 : ((current - previous) / Math.abs(previous)) * 100

export function formatChangeText(change: number): string {
  const sign = change > 0 ? '+' : change < 0 ? '-' : ''
  return `${sign}${Math.round(Math.abs(change))}%`
}

export const changeCaptions = ['较前一天', '较上一周', '较上个月'] as const

const dotted = (date: Date) => `${two(date.getMonth() + 1)}.${two(date.getDate())}`

export function periodLabel(period: Period, now = new Date()): string {
  if (period.mode === 2) return `${period.pickedYear}年${two(period.pickedMonth)}月`
  const [from, to] = currentPeriodRange(period, now).map((seconds) => new Date(seconds * 1000)) as [
    Date,
    Date,
  ]
  const start = `${from.getFullYear()}.${dotted(from)}`
  if (period.mode === 0) return start
  return `${start}~${from.getMonth() === to.getMonth() ? two(to.getDate()) : dotted(to)}`
}

export interface DayCell {
  /** 0 for the cells around the month. */
  day: number
  isMarked: boolean
  isToday?: boolean
}

/** Six weeks from Sunday on. */
export function calendarCells(period: Period, now = new Date()): DayCell[] {
  const { year, month } = period
  const before = new Date(year, month - 1, 1).getDay()
  const count = daysInMonth(year, month)
  const week = chosenWeek(period).getTime()
  const isInWeek = (day: number) => startOfWeek(new Date(year, month - 1, day), 0).getTime() === week
  const today = startOfDay(now).getTime()
  return Array.from({ length: 42 }, (_, cell) => {
    const day = cell - before + 1
    if (day < 1 || day > count) return { day: 0, isMarked: false }
    const isToday = new Date(year, month - 1, day).getTime() === today
    return { day, isMarked: period.mode === 0 ? day === period.day : isInWeek(day), isToday }
  })
}

export const HOT_TABS = ['今日', '本周', '本月', '全部'] as const

/** Each of them ends with today. */
export function hotRange(tab: number, now = new Date()): Range {
  const starts = [
    startOfDay(now),
    startOfWeek(now, 0),
    new Date(now.getFullYear(), now.getMonth(), 1),
    new Date(2000, 0, 1),
  ]
  return [toSeconds(starts[tab] ?? starts[0]!), endOfDaySeconds(now)]
}
