import { computed, shallowReactive, type ComputedRef } from 'vue'
import { fetchAnalyticsTrend, fetchSalesStatSummary } from '@/api/analytics'
import { useLatest } from '@/utils/latest'
import { formatMoneyText, formatQtyText } from '@/utils/numbers'
import { askWhile } from '@/utils/request-gate'
import { buildTrendChart, emptyChart } from './chart'
import {
  changePercent,
  currentPeriodRange,
  formatChangeText,
  previousPeriodRange,
  type Period,
  type Range,
} from './period'

/** The chosen period and the one it is compared with. */
export interface Ranges {
  /** Names the period, to tell whether what is shown belongs to it. */
  key: string
  cur: Range
  prev: Range
}

export function rangesOf(period: Period): Ranges {
  const cur = currentPeriodRange(period)
  return { key: cur.join(), cur, prev: previousPeriodRange(period, cur) }
}

function toChange(current: number, previous: number) {
  const change = changePercent(current, previous)
  return { text: formatChangeText(change), arrow: change < 0 ? '↓' : '↑' }
}

const unknown = { text: '--', arrow: '' }
const noFigures = { of: '', profit: '--', orders: '--' }
const noChanges = { of: '', profit: unknown, orders: unknown }

/** Profit and orders, and how they changed. What was shown stays until its successor comes. */
export function useFigures(ranges: ComputedRef<Ranges>) {
  const figures = shallowReactive({ ...noFigures })
  const changes = shallowReactive({ ...noChanges })
  const state = shallowReactive({ hasFailed: false })
  const latest = useLatest()

  async function read([from, to]: Range, tag: string, isWanted: () => boolean) {
    try {
      const reply = await askWhile(isWanted, () => fetchSalesStatSummary(from, to))
      return reply && { orders: reply.summary?.orderCnt ?? 0, profit: reply.summary?.profitAmount ?? 0 }
    } catch (error) {
      if (isWanted()) console.warn(`[sales-stat ${tag}]`, error)
      return null
    }
  }

  async function load() {
    const isLatest = latest()
    const { key: of, cur, prev } = ranges.value
    state.hasFailed = false
    const current = await read(cur, 'cur', isLatest)
    if (!isLatest()) return
    if (!current) {
      // What can't be renewed stays, but not under the name of another period.
      if (figures.of !== of) Object.assign(figures, noFigures)
      if (changes.of !== of) Object.assign(changes, noChanges)
      state.hasFailed = !figures.of
      return
    }
    Object.assign(figures, {
      of,
      profit: formatMoneyText(current.profit),
      orders: formatQtyText(Math.trunc(current.orders)),
    })

    const previous = await read(prev, 'prev', isLatest)
    if (!isLatest()) return
    if (previous) {
      Object.assign(changes, {
        of,
        profit: toChange(current.profit, previous.profit),
        orders: toChange(current.orders, previous.orders),
      })
    } else if (changes.of !== of) Object.assign(changes, noChanges)
  }

  const isOther = ({ of }: { of: string }) => of !== '' && of !== ranges.value.key
  const outdated = computed(() => ({ figures: isOther(figures), changes: isOther(changes) }))
  return { figures, changes, outdated, state, load, drop: latest.drop }
}

/** The chart of the period, drawn over the one before. */
export function useTrend(ranges: ComputedRef<Ranges>) {
  const trend = shallowReactive({ of: '', chart: emptyChart(), hasFailed: false })
  const latest = useLatest()

  async function load() {
    const isLatest = latest()
    const { key: of, cur, prev } = ranges.value
    trend.hasFailed = false
    const lists = []
    for (const [tag, [from, to]] of Object.entries({ cur, prev })) {
      try {
        const reply = await askWhile(isLatest, () => fetchAnalyticsTrend(from, to, 'day'))
        lists.push(reply?.list ?? [])
      } catch (error) {
        if (!isLatest()) return
        console.warn(`[trend ${tag}]`, error)
        Object.assign(trend, { of: '', chart: emptyChart(), hasFailed: true })
        return
      }
      if (!isLatest()) return
    }
    Object.assign(trend, { of, chart: buildTrendChart(lists[0]!, lists[1]!) })
  }

  const isOutdated = computed(() => trend.of !== '' && trend.of !== ranges.value.key)
  return { trend, isOutdated, load, drop: latest.drop }
}
