import { getCurrentScope, onScopeDispose, reactive } from 'vue'
import { watchWrites, type DataDomain } from '@/utils/page-return'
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
  /** A row from what the service sent; null leaves it out. A page of which nothing is left leads on to the next. */
  toRow?(item: Item): Row | null
  /**
   * Tells rows apart: what is added meanwhile pushes rows shown already onto the next page. `byPlace` where they
   * have no id. The template takes its keys from `list.key`.
   */
  key(row: Row, place: number): PropertyKey
  /** Written there, the rows are obsolete. */
  domains?: DataDomain[]
  /** For sums that come with a page. Called for replies that count only. */
  onReply?(reply: Reply, page: number): void
  pageSize?: number
  /** `rows` came up to this page, `count` with it. By default a short page ends the list too. */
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
  /** Something was written since, and the rows could not be read again: they may no longer be true. */
  obsolete?: boolean
  loadMore(): void
  refresh(): void
  retry(): void
}

export interface PagedList<Row> extends PagedView {
  rows: Row[]
  key(row: Row, place: number): PropertyKey
  total: number
  keyword: string
  /** Nothing was read yet, or something was written since. */
  isBehind(): boolean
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
/** What was scrolled through is read again in long pages: nobody should wait to see his change. */
const LONG_PAGE = 100

/**
 * For rows that nothing tells apart but where they stand. When the list has grown meanwhile, those that this has
 * pushed onto the next page are known by what they say.
 */
export const byPlace = (_row: unknown, place: number): number => place
const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

export function usePagedList<Item, Row = Item, Reply = unknown>(
  options: PagedListOptions<Item, Row, Reply>,
): PagedList<Row> {
  const { pageSize = 8, searchDelay = 300 } = options
  const toRow = options.toRow ?? ((item: Item) => item as unknown as Row)
  const isLast = options.isLast ?? (({ rows, count, total }) => rows >= total || count < pageSize)

  /** So many pages make a long one. */
  const most = Math.max(1, Math.floor(LONG_PAGE / pageSize))
  /** A long page begins where the one before it ended. */
  const pagesAtOnce = (next: number, to: number) =>
    next === 1 ? Math.min(to, most) : (next - 1) % most ? 1 : most

  const written = watchWrites(options.domains ?? [])
  /** The last page that arrived, and how many rows the service has sent up to it. */
  let page = 0
  let received = 0
  /** The latest request wins: replies to earlier ones are dropped. */
  let turn = 0
  let searchTimer: ReturnType<typeof setTimeout> | undefined
  let pullTimer: ReturnType<typeof setTimeout> | undefined

  /** Reads pages `from` to `to`. From the first page on they replace the rows, each as it comes. */
  async function read(from: number, to = from) {
    const mine = ++turn
    const rows = from === 1 ? [] : [...(list.rows as Row[])]
    const known = new Set(rows.map(options.key))
    let sent = from === 1 ? 0 : received
    let reached = from
    let last = false
    let isEmpty = true
    if (from === 1) written.sent()
    list.failed = false
    list.loading = from === 1
    list.loadingMore = from > 1
    try {
      for (let next = from; !last && (next <= to || isEmpty); next = reached + 1) {
        const pages = from < to ? pagesAtOnce(next, to) : 1
        const request = {
          page: (next - 1) / pages + 1,
          pageSize: pageSize * pages,
          keyword: list.keyword.trim(),
        }
        const reply = await askWhile(
          () => mine === turn,
          () => options.load(request),
        )
        if (mine !== turn) return
        // Without a reply there is nothing new: what still holds stays.
        if (!reply && next === 1 && !list.outdated) rows.push(...(list.rows as Row[]))
        const items = reply?.list ?? []
        const total = reply?.total ?? 0
        const held = rows.length
        const added = next > 1 && options.key === byPlace ? total - list.total : 0
        for (const [place, item] of items.entries()) {
          const row = toRow(item)
          const key = row === null ? null : options.key(row, rows.length)
          if (row === null || key === null || known.has(key)) continue
          if (place < added && isEqual(row, rows[held + place - added])) continue
          known.add(key)
          rows.push(row)
          isEmpty = false
        }
        sent += items.length
        last = !items.length || isLast({ rows: sent, count: items.length, total })
        if (reply) {
          list.total = total
          options.onReply?.(reply, next)
        }
        reached = next - 1 + Math.max(1, Math.floor(items.length / pageSize))
        // What was changed shows with its own page, not after all that were scrolled through.
        if (reached < to && !last && !list.outdated) {
          const old = (list.rows as Row[]).filter((row, place) => !known.has(options.key(row, place)))
          list.rows = [...rows, ...old]
        }
      }
      if (from === 1) {
        written.came()
        list.obsolete = false
      }
      page = reached
      received = sent
      list.rows = rows
      list.finished = last
      list.loaded = true
    } catch (error) {
      if (mine !== turn) return
      if (from === 1) written.missed()
      console.warn(`[${options.tag}]`, error)
      if (list.outdated) list.rows = []
      list.obsolete = list.rows.length > 0 && written.isObsolete()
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
    key: options.key as PagedList<unknown>['key'],
    isBehind: written.isBehind,
    total: 0,
    keyword: '',
    loading: false,
    loadingMore: false,
    refreshing: false,
    outdated: false,
    loaded: false,
    finished: false,
    failed: false,
    obsolete: false,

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
    retry: () => void (list.obsolete ? list.renew() : read(list.rows.length ? page + 1 : 1)),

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
