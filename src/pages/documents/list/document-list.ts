import { computed, reactive, ref } from 'vue'
import { renewQuickDate } from '@/components/filter-panel/quick-dates'
import { useListPage } from '@/components/list-page/list-page'
import { usePagedList } from '@/components/paged-list/paged-list'
import { showToast } from '@/platform/feedback'
import { onPageShow } from '@/platform/pages'
import { emptyParty, takePickedParty } from '@/store/picked-party'
import type { DataDomain } from '@/utils/page-return'
import { useBatch, type BatchTexts } from './batch'
import { isFilterOn, newFilter, usualStart, type DocumentFilter } from './filter'
import type { DocumentKind, DocumentRow } from './kinds'

export interface DocumentListOptions {
  /** Names it in the log: "sale list". */
  tag: string
  /** A tab for each; one alone has none. */
  kinds: DocumentKind[]
  /** The tab that is open at first. */
  tab?: number
  domains: DataDomain[]
  texts?: BatchTexts
  /** Read anew with every show. */
  always?: boolean
  pageSize?: number
}

/** A page that lists documents, narrows them, and does things with several at once. */
export function useDocumentList({ tag, kinds, domains, always, pageSize, ...options }: DocumentListOptions) {
  const filter = ref(newFilter())
  /** What the rows in sight were asked for with: the next page of them must not answer another filter. */
  const asked = ref<DocumentFilter>(filter.value)

  // Before the list is read, which may happen with the same show.
  onPageShow(() => {
    const picked = takePickedParty()
    if (picked) filter.value.party = picked
  })

  const list = usePagedList<DocumentRow>({
    tag,
    load(request) {
      if (request.page === 1) {
        renewQuickDate(filter.value)
        asked.value = { ...filter.value }
      }
      return kind.value.load(request, asked.value)
    },
    toRow: (row) => (asked.value.hideVoid && row.isVoid ? null : row),
    key: ({ id }) => id,
    domains,
    pageSize,
  })
  const page = useListPage({
    list,
    tabs: kinds.length > 1 ? kinds.map(({ label }, value) => ({ label, value })) : [],
    tab: kinds[options.tab ?? 0] ? options.tab : 0,
    always,
    onTab() {
      Object.assign(filter.value, { status: -1, party: emptyParty })
      batch.stop()
    },
  })
  const kind = computed(() => kinds[page.tab]!)
  const batch = useBatch(options.texts ?? { hint: '请勾选要操作的单据', nothing: '请先选择订单' })

  /** The usual month is no filter that shows: who misses an older document is told of it. */
  const emptyText = computed(() => {
    const { startDate, endDate } = asked.value
    const period = startDate === usualStart() && !endDate ? '最近一个月' : ''
    return `${period}没有${list.keyword || isFilterOn(asked.value) ? '符合条件的' : ''}单据`
  })

  const isFilterOpen = ref(false)
  function apply() {
    batch.stop()
    isFilterOpen.value = false
    void list.reload()
  }
  function reset() {
    filter.value = newFilter()
    list.keyword = ''
    apply()
  }

  /** A code is looked for on all days: the document may be old. */
  function scan(code: string) {
    if (!code.trim()) return
    const { quickDate, startDate, endDate } = filter.value
    Object.assign(filter.value, { quickDate: '', startDate: '', endDate: '' })
    batch.stop()
    list.searchNow(code.trim())
    if (quickDate || startDate || endDate) showToast('已清空日期筛选，按条码搜索')
  }

  return reactive({ list, page, kind, filter, emptyText, isFilterOpen, batch, ...{ apply, reset, scan } })
}

export type DocumentList = ReturnType<typeof useDocumentList>
