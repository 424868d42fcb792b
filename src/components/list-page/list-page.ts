import { computed, reactive, ref } from 'vue'
import type { TabOption } from '@/components/nav-tabs/nav-tabs.vue'
import type { PagedList } from '@/components/paged-list/paged-list'
import { useFreshness } from '@/utils/page-return'

/** What the page needs of a list. `usePagedList` gives it; one that is fed by two lists builds its own. */
export type ShownList = Omit<PagedList<unknown>, 'key' | 'total'>

export interface ListPageOptions {
  /** One for all tabs, or the one that a tab shows. */
  list: ShownList | ((tab: number) => ShownList)
  tabs?: TabOption[]
  /** The tab that is open at first. */
  tab?: number
  /**
   * Each tab has a list, a search and a filter of its own and keeps its rows while another is shown. By default the
   * search goes along, and the next tab is asked for anew.
   */
  ownSearch?: boolean
  /** Before the rows of another tab are asked for: drops what doesn't hold there. */
  onTab?(tab: number): void
  /** Read anew with every show, not only after a write: figures that others change too. */
  always?: boolean
}

export interface ListPage {
  tabs: TabOption[]
  tab: number
  /** The one that is shown. */
  readonly list: ShownList
  changeTab(tab: number): void
}

/**
 * A page that is a list: reads it with the first show and again when something was written in its domains, and
 * moves between its tabs. `list-page.vue` shows it.
 */
export function useListPage(options: ListPageOptions): ListPage {
  const { tabs = [], ownSearch = false } = options
  const tab = ref(options.tab ?? 0)
  const list = computed(() => (typeof options.list === 'function' ? options.list(tab.value) : options.list))

  useFreshness(
    () => list.value.isBehind(),
    () => void list.value.renew(),
    options.always,
  )

  function changeTab(next: number) {
    if (next === tab.value) return
    const { keyword } = list.value
    tab.value = next
    options.onTab?.(next)
    if (ownSearch) {
      if (list.value.isBehind()) void list.value.renew()
      return
    }
    list.value.keyword = keyword
    void list.value.reload({ clear: true })
  }

  return reactive({ tabs, tab, list, changeTab })
}
