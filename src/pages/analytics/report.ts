import { computed, ref, shallowRef } from 'vue'
import { usePagedList, type PagedListOptions, type PageReply } from '@/components/paged-list/paged-list'
import type { ReportQuery } from '@/api/analytics'
import { addDays, endOfDaySeconds, formatDay, startOfDay, toSeconds } from '@/utils/dates'
import { formatNumber } from '@/utils/numbers'

const PERIODS = ['今日', '近7天', '本月', '本年'] as const

export interface ShownPeriod {
  caption: string
  days: string
  /** Which of how many it is, from 0. */
  place: number
  of: number
}

/** First and last second; each period ends with today. */
export function reportPeriodRange(period: number, now = new Date()): [dateFrom: number, dateTo: number] {
  const starts = [
    startOfDay(now),
    addDays(now, -6),
    new Date(now.getFullYear(), now.getMonth(), 1),
    new Date(now.getFullYear(), 0, 1),
  ]
  return [toSeconds(starts[period] ?? starts[1]!), endOfDaySeconds(now)]
}

export const rateText = (rate = 0): string => formatNumber(rate, 1)

interface ReportOptions<Item, Row, Reply> extends Pick<PagedListOptions<Item, Row, Reply>, 'tag' | 'key'> {
  load(query: ReportQuery, keyword: string): Promise<(PageReply<Item> & Reply) | null>
  toRow(item: Partial<Item>): Row
  onReply?(reply: Partial<Reply>): void
  /** After a change of the period; by default the list alone is read anew. */
  onPeriod?(): void
}

/** A list of a quick period, which goes on to the next with each tap of its button. */
export function useReport<Item, Row, Reply = unknown>(options: ReportOptions<Item, Row, Reply>) {
  const place = ref(1)
  const asked = shallowRef(reportPeriodRange(place.value))
  /** Worked out for each question, not for its further pages: the program stays open past midnight. */
  const range = () => (asked.value = reportPeriodRange(place.value))
  const hasTotals = ref(false)
  const list = usePagedList<Item, Row, Reply>({
    tag: options.tag,
    key: options.key,
    load({ page, pageSize, keyword }) {
      const [dateFrom, dateTo] = page === 1 ? range() : asked.value
      return options.load({ dateFrom, dateTo, page, pageSize }, keyword)
    },
    toRow: (item) => options.toRow(item),
    onReply(reply) {
      hasTotals.value = true
      options.onReply?.(reply)
    },
  })
  const period = computed((): ShownPeriod => {
    const [first = '', last] = asked.value.map((seconds) => formatDay(new Date(seconds * 1000)))
    return {
      caption: PERIODS[place.value] ?? '',
      days: first === last ? first : `${first} 至 ${last}`,
      place: place.value,
      of: PERIODS.length,
    }
  })
  function nextPeriod() {
    place.value = (place.value + 1) % PERIODS.length
    range()
    if (options.onPeriod) options.onPeriod()
    else void list.reload()
  }
  /** Totals that came with another period or search, and those that didn't come, or not yet. */
  const totals = computed(() => ({
    isOutdated: list.outdated || !list.loaded,
    isLost: !hasTotals.value || (list.failed && !list.rows.length),
  }))
  return { list, period, range, nextPeriod, totals }
}
