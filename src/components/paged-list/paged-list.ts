import { getCurrentScope, onScopeDispose, reactive } from 'vue'
import { askWhile } from '@/utils/request-gate'

/** What the service answers for one page. */
export interface PageReply<Item> {
  list?: Item[] | null
  total?: number | null
}

export interface PageRequest {
  page: number
  pageSize: number
  /** Without the blanks around it. */
  keyword: string
}

export interface PagedListOptions<Item, Row, Reply> {
  /** Names the list in the log, as in "customer list". */
  tag: string
  load(request: PageRequest): Promise<(PageReply<Item> & Reply) | null | undefined>
  /** A row from what the service sent; null leaves it out. */
  toRow?(item: Item): Row | null
  /** Tells rows apart: what is added meanwhile pushes rows shown already onto the next page. */
  key?(row: Row): unknown
  /** For sums that come with a page. Called for replies that count only. */
  onReply?(reply: Reply, page: number): void
  pageSize?: number
  /** `rows` are held with this page, `count` came with it. By default a short page ends the list too. */
  isLast?(page: { rows: number; count: number; total: number }): boolean
  searchDelay?: number
}

/** What the component shows. A screen that feeds one list from two builds its own. */
export interface PagedView {
  rows: unknown[]
  /** The first page is on its way. */
  loading: boolean
  loadingMore: boolean
  /** The pull indicator. */
  refreshing: boolean
  /** What is shown still answers the question before (another search, another filter). */
  outdated: boolean
  loaded: boolean
  finished: boolean
  failed: boolean
  loadMore(): void
  refresh(): void
  retry(): void
}

export interface PagedList<Row> extends PagedView {
  rows: Row[]
  total: number
  keyword: string
  /** Asks anew: search or filter changed. `clear` for rows that can't wait for the reply (another tab). */
  reload(options?: { clear?: boolean }): Promise<void>
  /** Reads the pages held again, in place: something was written elsewhere. */
  renew(): Promise<void>
  /** Typed text: asks when the typing pauses. */
  search(text: string): void
  /** Asks at once: a scanned code, or the search key. */
  searchNow(text?: string): void
  clearSearch(): void
}

const PULL_LIMIT = 8000

export function usePagedList<Item, Row = Item, Reply = unknown>(
  options: PagedListOptions<Item, Row, Reply>,
): PagedList<Row> {
  const { tag, pageSize = 8, searchDelay = 300 } = options
  const toRow = options.toRow ?? ((item: Item) => item as unknown as Row)
  const isLast = options.isLast ?? (({ rows, count, total }) => rows >= total || count < pageSize)

  /** The last page that arrived. */
  let page = 0
  /** The latest request wins: replies to earlier ones are dropped. */
  let turn = 0
  let searchTimer: ReturnType<typeof setTimeout> | undefined
  let pullTimer: ReturnType<typeof setTimeout> | undefined

  /** Reads pages `from` to `to`. From the first page on they replace the rows, in one go. */
  async function read(from: number, to = from) {
    const mine = ++turn
    const rows = from === 1 ? [] : [...list.rows]
    let reached = from
    let last = false
    list.failed = false
    list.loading = from === 1
    list.loadingMore = from > 1
    try {
      for (let next = from; next <= to && !last; next++) {
        const request = { page: next, pageSize, keyword: list.keyword.trim() }
        const reply = await askWhile(
          () => mine === turn,
          () => options.load(request),
        )
        if (mine !== turn) return
        // Without a reply there is nothing new: what still holds stays.
        if (!reply && next === 1 && !list.outdated) rows.push(...list.rows)
        const items = reply?.list ?? []
        const known = new Set(options.key && rows.map((row) => options.key?.(row as Row)))
        for (const item of items) {
          const row = toRow(item)
          if (row !== null && !known.has(options.key?.(row))) rows.push(row)
        }
        const total = reply?.total ?? 0
        last = !reply || isLast({ rows: rows.length, count: items.length, total })
        if (reply) {
          list.total = total
          options.onReply?.(reply, next)
        }
        reached = next
      }
      page = reached
      list.rows = rows
      list.finished = last
      list.loaded = true
    } catch (error) {
      if (mine !== turn) return
      console.warn(`[${tag}]`, error)
      if (list.outdated) list.rows = []
      // Rows that still hold stay: the request layer has told what went wrong.
      list.failed = from > 1 || !list.rows.length
      if (!list.rows.length) list.loaded = false
    }
    list.loading = list.loadingMore = list.outdated = false
    stopPull()
  }

  function stopPull() {
    clearTimeout(pullTimer)
    list.refreshing = false
  }

  const list = reactive<PagedList<unknown>>({
    rows: [],
    total: 0,
    keyword: '',
    loading: false,
    loadingMore: false,
    refreshing: false,
    outdated: false,
    loaded: false,
    finished: false,
    failed: false,

    reload({ clear = false } = {}) {
      clearTimeout(searchTimer)
      list.total = 0
      if (clear) {
        list.rows = []
        list.loaded = false
      }
      list.outdated = list.loaded
      return read(1)
    },
    renew: () => read(1, Math.max(1, page)),
    loadMore() {
      if (list.loaded && !list.loading && !list.loadingMore && !list.finished && !list.failed)
        void read(page + 1)
    },
    refresh() {
      if (list.loading || list.loadingMore) return stopPull()
      list.refreshing = true
      clearTimeout(pullTimer)
      pullTimer = setTimeout(stopPull, PULL_LIMIT)
      void read(1)
    },
    retry: () => void (list.rows.length ? read(page + 1) : read(1)),

    search(text) {
      list.keyword = text
      // A page on its way answers the text before.
      turn++
      clearTimeout(searchTimer)
      searchTimer = setTimeout(() => void list.reload(), searchDelay)
    },
    searchNow(text = list.keyword) {
      list.keyword = text
      void list.reload()
    },
    clearSearch: () => list.searchNow(''),
  }) as PagedList<Row>

  if (getCurrentScope())
    onScopeDispose(() => {
      turn++
      clearTimeout(searchTimer)
      clearTimeout(pullTimer)
    })
  return list
}
