/*
 * Runs a paged list whose rows can be ticked, narrowed by keyword, category and a filter sheet.
 * The sheet edits a draft, which becomes the filter when it is applied and the list reloads. Ticks
 * are kept as ids apart from the rows, and `rows` joins the two for whoever uses the selection. A
 * page supplies its own query and row mapping through the options.
 */
import { computed, reactive, ref } from 'vue'
import { fetchGoodsAttributeList } from '@/api/goods'
import { allCategories, useCategoryMenu, type ChosenCategory } from '@/components/drop-bar/categories'
import { useChoices } from '@/components/form-frame/choices'
import { useListPage } from '@/components/list-page/list-page'
import {
  usePagedList,
  type PagedList,
  type PageReply,
  type PageRequest,
} from '@/components/paged-list/paged-list'
import { onPageShow } from '@/platform/pages'
import { takePickedParty } from '@/store/picked-party'
import { splitTagText, type SelectRow } from './rows'

export interface SelectionFilter {
  brand: string
  origin: string
  supplierId: number
  supplierName: string
  hideDisabled: 0 | 1
  hideNoStock: 0 | 1
}

/**
 * A function, so that the filter and the draft each get an object of their own.
 */
const noFilter = (): SelectionFilter => ({
  brand: '',
  origin: '',
  supplierId: 0,
  supplierName: '',
  hideDisabled: 0,
  hideNoStock: 0,
})

/**
 * What a page's `load` receives: the paging and keyword of the list, joined by the category and
 * filter in force.
 */
export interface SelectionRequest extends PageRequest {
  categoryIds: number[]
  filter: SelectionFilter
}

export interface SelectionOptions<Item, Row extends SelectRow> {
  tag: string
  pageSize: number
  load(request: SelectionRequest): Promise<PageReply<Item> | null>
  toRow(item: Item): Row
  /** What the brands of the shop are parted by. */
  brandSigns?: RegExp
  /** Other rows came: nothing of the old ones is ticked any more. */
  onReload?(): void
}

export const ALL_CATEGORIES = allCategories('全部类别')

/** Goods that are ticked for whatever is done with them next. Coming back finds them ticked. */
export function useSelection<Item, Row extends SelectRow = SelectRow>(options: SelectionOptions<Item, Row>) {
  const { tag, pageSize } = options
  const category = ref(ALL_CATEGORIES)
  /** What the list is narrowed by, and what is being chosen. */
  const filter = ref(noFilter())
  // Changes here do not touch the list until `applyFilter`.
  const draft = ref(noFilter())
  // In the order of ticking; the array is replaced on a change, never altered in place.
  const ticked = ref<number[]>([])

  const list: PagedList<Row> = usePagedList<Item, Row>({
    tag,
    pageSize,
    key: ({ id }) => id,
    toRow: options.toRow,
    load(request) {
      // Such a first page replaces the rows, so the ticks go before the request is sent, and stay
      // gone even if it fails. Loading further pages leaves them alone.
      if (request.page === 1 && (list.outdated || list.refreshing)) {
        ticked.value = []
        options.onReload?.()
      }
      return options.load({ ...request, categoryIds: category.value.subIds, filter: filter.value })
    },
  })
  const page = useListPage({ list })

  const tree = useCategoryMenu(`${tag} cate`, true)
  // The brands are the values of the attribute named 品牌, cut at the page's own signs or the
  // default ones. Without that attribute the list is empty.
  const brands = useChoices(`${tag} brand`, async () => {
    const attributes = (await fetchGoodsAttributeList({ status: 1, page: 1, pageSize: 100 }))?.list ?? []
    return splitTagText(attributes.find(({ name }) => name === '品牌')?.values, options.brandSigns)
  })
  // A supplier is picked on another page and collected when this one shows again. It goes into the
  // draft, as the sheet has yet to be applied.
  onPageShow(() => {
    const party = takePickedParty()
    if (party) {
      draft.value.supplierId = party.id
      // An id of 0 stands for no supplier, so its name must not be shown as a choice.
      draft.value.supplierName = party.id > 0 ? party.name : ''
    }
    // The list's own question goes first.
    setTimeout(() => void tree.load(), 200)
  })

  // A set keeps the lookup quick, as `isTicked` is asked for every row of the list.
  const tickedIds = computed(() => new Set(ticked.value))
  const isTicked = (id: number) => tickedIds.value.has(id)
  // Ticked ids whose rows are not loaded are left out, so this can be shorter than `ticked`.
  const rows = computed(() => list.rows.filter(({ id }) => isTicked(id)))
  const ids = computed(() => list.rows.map(({ id }) => id))

  function toggle(id: number) {
    ticked.value = isTicked(id) ? ticked.value.filter((other) => other !== id) : [...ticked.value, id]
  }

  function chooseCategory(chosen: ChosenCategory) {
    category.value = chosen
    void list.reload()
  }

  // --- The filter sheet ---

  const isFilterOpen = ref(false)
  // Looks at the filter in force, not at the draft. The category does not count, and an origin of
  // blanks is no filter.
  const isFiltered = computed(() => {
    const { brand, origin, supplierId, hideDisabled, hideNoStock } = filter.value
    return !!brand || !!origin.trim() || supplierId > 0 || hideDisabled === 1 || hideNoStock === 1
  })

  function openFilter() {
    // Starts from what is in force, so choices that were left without applying are dropped, a
    // supplier picked before included.
    draft.value = { ...filter.value }
    void brands.load()
    isFilterOpen.value = true
  }

  function applyFilter() {
    // A copy, or later edits in the sheet would change the filter at once.
    filter.value = { ...draft.value }
    isFilterOpen.value = false
    void list.reload()
  }
  // Clears the sheet alone; the list stays narrowed until this is applied.
  const resetFilter = () => (draft.value = noFilter())

  // `reactive` unwraps the refs, so users read `selection.rows` without `.value`.
  return reactive({
    list,
    page,
    category,
    tree,
    brands,
    draft,
    ticked,
    isTicked,
    /** The ticked ones, in the order of the list. */
    rows,
    ids,
    isFilterOpen,
    isFiltered,
    toggle,
    chooseCategory,
    openFilter,
    applyFilter,
    resetFilter,
  })
}
export type Selection = ReturnType<typeof useSelection>
