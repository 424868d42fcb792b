import { reactive, ref } from 'vue'
import type { Flag, PagedList, StockDocQuery } from '@/api/records'
import { fetchEnabledWarehouses } from '@/api/warehouses'
import { quickDateRange, type DateFilter } from '@/components/filter-panel/quick-dates'
import { useChoices } from '@/components/form-frame/choices'
import { useListPage } from '@/components/list-page/list-page'
import { usePagedList } from '@/components/paged-list/paged-list'
import { showToast } from '@/platform/feedback'
import { dayEndSeconds, dayStartSeconds } from '@/utils/dates'

/** Warehouses and switches hold from the next reading on; days only once the sheet is confirmed. */
interface StockFilter extends DateFilter {
  /** Epoch seconds; 0 is open. */
  from: number
  to: number
  hideVoid: boolean
}

const noFilter = (): StockFilter => ({
  ...{ quickDate: '', startDate: '', endDate: '', from: 0, to: 0 },
  hideVoid: true,
})

export const toFlag = (on: boolean): Flag => (on ? 1 : 0)

/** A page that lists documents of the stock. `more` is what only its own filter knows. */
export function useStockDocuments<
  Item extends { id: number },
  Row extends { id: number },
  More extends object,
>(options: {
  tag: string
  fetch(query: StockDocQuery): Promise<PagedList<Item> | null>
  toRow(item: Item): Row
  more(): More
  toQuery(more: More): StockDocQuery
  isOn(more: More): boolean
}) {
  const filter = reactive({ ...noFilter(), ...options.more() }) as StockFilter & More
  /** The choice that the days came from: "今日" is another day after midnight. */
  let quickDate = ''
  const holdDays = (first: string, last: string) =>
    Object.assign(filter, { from: dayStartSeconds(first), to: dayEndSeconds(last) })

  const isFiltering = ref(false)
  const warehouses = useChoices(`${options.tag} warehouses`, fetchEnabledWarehouses)

  /** Further pages belong to the first one, whatever has been chosen since. */
  let asked: StockDocQuery = {}
  const list = usePagedList<Item, Row>({
    tag: `${options.tag} list`,
    key: ({ id }) => id,
    domains: ['stock'],
    toRow: options.toRow,
    load(request) {
      if (request.page === 1) {
        if (quickDate) holdDays(...quickDateRange(quickDate))
        asked = {
          startDate: filter.from,
          endDate: filter.to,
          hideVoid: toFlag(filter.hideVoid),
          ...options.toQuery(filter),
        }
      }
      return options.fetch({ ...request, ...asked })
    },
  })
  const page = useListPage({ list })

  function read() {
    isFiltering.value = false
    void list.reload()
  }

  return {
    ...{ filter, isFiltering, warehouses, list, page },
    isFilterOn: () => filter.from > 0 || filter.to > 0 || options.isOn(filter),
    openFilter() {
      isFiltering.value = true
      void warehouses.load()
    },
    applyFilters() {
      const from = dayStartSeconds(filter.startDate)
      const to = dayEndSeconds(filter.endDate)
      if (from && to && from > to) return showToast('开始日期不能晚于结束日期')
      holdDays(filter.startDate, filter.endDate)
      quickDate = filter.quickDate
      read()
    },
    resetFilters() {
      Object.assign(filter, noFilter(), options.more())
      quickDate = ''
      read()
    },
  }
}
