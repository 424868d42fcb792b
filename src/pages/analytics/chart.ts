import type { TrendPoint } from '@/api/records'
import { formatDay } from '@/utils/dates'

/** All lengths in design units. */
export const PLOT = { height: 300, bar: 12, span: 552, bars: 48 }

interface Mark {
  left: number
  top: number
  width: number
}
export interface TrendChart {
  /** From the top down. */
  axis: string[]
  /** Each beneath its own day. */
  dates: Array<{ text: string; left: number }>
  bars: Array<Mark & { height: number }>
  /** The period before. */
  marks: Mark[]
  todayLeft: number | null
}

export const emptyChart = (): TrendChart => ({
  axis: Array.from({ length: 6 }, () => '--'),
  dates: [],
  bars: [],
  marks: [],
  todayLeft: null,
})

/** The axis has five equal steps of 1, 2 or 5 times a power of ten. */
export function niceAxisMax(highest: number): number {
  const step = highest / 5
  const power = 10 ** Math.floor(Math.log10(step))
  const multiplier = [1, 2, 5].find((each) => step / power <= each) ?? 10
  return multiplier * power * 5
}

function axisText(value: number): string {
  if (value === 0) return '0'
  const short = (unit: number) => (value / unit).toFixed(1).replace(/\.0$/, '')
  if (value >= 100000) return `${short(10000)}万`
  // Where not even 3 yuan were earned, the steps are 0.2 or so: rounded, they would all read 0 or 1.
  return value >= 1000 ? `${short(1000)}千` : String(Number(value.toFixed(2)))
}

/** A smooth curve through the values, read at as many places as there are bars; never below 0. */
export function catmullRom(values: number[]): number[] {
  const last = values.length - 1
  const at = (index: number) => values[Math.min(Math.max(index, 0), last)]!
  return Array.from({ length: PLOT.bars }, (_, place) => {
    const x = (place * last) / (PLOT.bars - 1)
    const i = Math.min(Math.floor(x), last)
    const t = x - i
    const [p0, p1, p2, p3] = [at(i - 1), at(i), at(i + 1), at(i + 2)]
    const value =
      0.5 *
      (2 * p1 +
        (p2 - p0) * t +
        (2 * p0 - 5 * p1 + 4 * p2 - p3) * t ** 2 +
        (3 * p1 - p0 - 3 * p2 + p3) * t ** 3)
    return Math.max(value, 0)
  })
}

/** The day of the month, without a leading zero. */
function dayText({ date }: Partial<TrendPoint>): string {
  const day = date?.split('-')[2]
  return day === undefined ? (date ?? '') : String(Number.parseInt(day, 10))
}

export function buildTrendChart(current: TrendPoint[], previous: TrendPoint[], now = new Date()): TrendChart {
  const count = Math.min(current.length, previous.length)
  const profits = [current, previous].map((list) => list.slice(0, count).map(({ profit }) => profit || 0))
  const highest = Math.max(0, ...profits.flat())
  if (highest <= 0) return emptyChart()

  const top = niceAxisMax(highest)
  const [bars = [], marks = []] = profits.map((values) =>
    catmullRom(values).map((value, place) => ({
      left: (place * PLOT.span) / (PLOT.bars - 1),
      height: Math.min((value / top) * PLOT.height, PLOT.height),
    })),
  )

  const labels = Math.min(count, 6)
  const leftOf = (day: number) => (count > 1 ? (day / (count - 1)) * PLOT.span : PLOT.span / 2)
  const dates = Array.from({ length: labels }, (_, label) => {
    const day = labels > 1 ? Math.round((label * (count - 1)) / (labels - 1)) : 0
    const text = dayText(current[day]!)
    return { text: text && label === labels - 1 ? `${text}日` : text, left: leftOf(day) }
  })

  const today = current.slice(0, count).findIndex(({ date }) => date === formatDay(now))
  return {
    axis: [5, 4, 3, 2, 1, 0].map((step) => axisText((top * step) / 5)),
    dates,
    bars: bars.map(({ left, height }) => ({ left, height, top: PLOT.height - height, width: PLOT.bar })),
    marks: marks.map(({ left, height }) => ({ left, top: PLOT.height - height - 2, width: PLOT.bar })),
    todayLeft: today < 0 ? null : leftOf(today) - 4,
  }
}
