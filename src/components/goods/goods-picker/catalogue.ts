import { computed, markRaw, reactive, ref, shallowRef, toRaw, watch } from 'vue'
import { fetchGoodsCategoryList, fetchSkuAll } from '@/api/goods'
import { fetchPackageList } from '@/api/packages'
import type { Category, PackageRow, PagedList as PagedRows, PriceLevel, SkuList } from '@/api/records'
import { usePagedList, type PagedView } from '@/components/paged-list/paged-list'
import { buildGoodsCards, buildPackageCards, insertPackageCards, type CardContext } from './cards'
import { buildCategoryTabs } from './categories'
import { readPickerMode } from './modes'
import { usePickerStocks } from './stocks'
import type { GoodsPickerCard, GoodsPickerProps, GoodsSkuRow, PickerStockMap } from './types'

export interface CatalogueEvents {
  onRows: (rows: GoodsSkuRow[]) => void
  onLevels: (levels: PriceLevel[]) => void
  onStocks: (stocks: PickerStockMap) => void
}

/**
 * The goods and packages on offer. It lives as long as its host, so that the picker opens again as it was
 * left.
 */
export function useCatalogue(props: Required<GoodsPickerProps>, events: CatalogueEvents) {
  const mode = computed(() => readPickerMode(props.bizType, props.plainQty))
  const categories = shallowRef<Category[] | null>(null)
  const tabs = computed(() => buildCategoryTabs(categories.value ?? [], mode.value.offersPackages))
  const tabKey = ref('all')
  const hidesSoldOut = ref(false)
  const levels = shallowRef<PriceLevel[]>([])
  /** How many goods stood before the packages when those came; null until then. */
  const packagePosition = ref<number | null>(null)

  const skuStocks = usePickerStocks({
    tag: 'goods-picker stock',
    warehouseId: () => props.warehouseId,
    onChange: events.onStocks,
  })
  const packageStocks = usePickerStocks({
    tag: 'goods-picker pkgStock',
    warehouseId: () => props.warehouseId,
    ofPackages: true,
  })

  const goods = usePagedList<GoodsSkuRow, GoodsSkuRow, SkuList>({
    tag: 'goods-picker goods',
    key: ({ skuId }) => skuId,
    // Thousands of them, and nobody changes them: watching them would cost more than showing them.
    toRow: (row) => markRaw(row),
    load: ({ page, pageSize, keyword }) => fetchSkuAll({ name: keyword, ...filterQuery(), page, pageSize }),
    onReply({ list, priceLevels }, page) {
      void skuStocks.ask((list ?? []).map(({ skuId }) => skuId))
      if (page > 1) return
      // Whoever searches at once never gets the first page of all goods.
      if (priceLevels?.length) {
        levels.value = priceLevels
        events.onLevels(priceLevels)
      }
      if (tabKey.value === 'all' && mode.value.offersPackages) void readPackagesToo()
    },
  })

  const packages = usePagedList<PackageRow, PackageRow, PagedRows<PackageRow>>({
    tag: 'goods-picker packages',
    key: ({ id }) => id,
    load: ({ page, pageSize, keyword }) => fetchPackageList({ keyword, status: 2, page, size: pageSize }),
    onReply({ list }) {
      if (list?.length) packagePosition.value ??= goodsCards.value.length
      void packageStocks.ask((list ?? []).map(({ id }) => id))
    },
  })

  function filterQuery() {
    const { categoryIds = [] } = tabs.value.find(({ key }) => key === tabKey.value) ?? {}
    return {
      ...(categoryIds.length ? { categoryIds } : {}),
      ...(hidesSoldOut.value
        ? { hideSoldout: 1, ...(props.storeId > 0 ? { storeId: props.storeId } : {}) }
        : {}),
      ...(mode.value.isComposite ? { excludeManaged: 1 } : {}),
    }
  }

  /** The packages that answer the same question as the goods do. */
  function readPackagesToo() {
    packages.keyword = goods.keyword
    if (goods.refreshing) return packages.refresh()
    packagePosition.value = null
    return packages.reload({ clear: true })
  }

  // --- Cards ---
  const rows = computed(() => toRaw(goods.rows))
  // The host knows every SKU before its card can be tapped.
  watch(rows, () => goods.loaded && events.onRows(rows.value))
  const context = computed<CardContext>(() => ({
    mode: mode.value,
    plainQty: props.plainQty,
    levelId: props.levelId,
    levels: levels.value,
    stocks: skuStocks.stocks.value,
  }))
  const goodsCards = computed(() => buildGoodsCards(rows.value, goods.finished, context.value))
  const packageCards = computed(() =>
    buildPackageCards(packages.rows, hidesSoldOut.value, context.value, packageStocks.stocks.value),
  )
  const isPackageTab = computed(() => tabKey.value === 'pkg')
  const mixes = computed(() => tabKey.value === 'all' && mode.value.offersPackages)
  const cards = computed<GoodsPickerCard[]>(() => {
    if (isPackageTab.value) return packageCards.value
    // Until the goods are there, the packages are those of the question before.
    if (!mixes.value || !goods.loaded) return goodsCards.value
    return insertPackageCards(goodsCards.value, packageCards.value, packagePosition.value ?? -1)
  })

  // --- Both lists as the one that the user sees ---
  const lead = computed(() => (isPackageTab.value ? packages : goods))
  const isComplete = (list: typeof goods | typeof packages) => list.loaded && list.finished
  const finished = computed(() => isComplete(lead.value) && (!mixes.value || isComplete(packages)))
  const failed = computed(() => lead.value.failed || (mixes.value && packages.failed && isComplete(goods)))
  const view: PagedView = reactive({
    rows: cards,
    loading: computed(() => !cards.value.length && !finished.value && !failed.value),
    loadingMore: computed(() => lead.value.loadingMore || packages.loadingMore),
    refreshing: computed({
      get: () => lead.value.refreshing || (mixes.value && packages.refreshing),
      set: (isPulled) => void (lead.value.refreshing = isPulled),
    }),
    outdated: computed(() => lead.value.outdated),
    // A first page that ends among the variants of one goods shows nothing yet, and isn't empty.
    loaded: computed(() => lead.value.loaded && (cards.value.length > 0 || finished.value)),
    finished,
    failed,
    loadMore() {
      if (!mixes.value || !isComplete(goods)) lead.value.loadMore()
      else packages.loadMore()
    },
    refresh: () => lead.value.refresh(),
    retry: () => (lead.value.failed ? lead.value.retry() : packages.retry()),
  })

  // A first page may hold the variants of one goods alone: nothing can be shown before the next.
  watch(
    () => lead.value.loaded && !finished.value && !cards.value.length && !lead.value.loadingMore,
    (isStuck) => isStuck && view.loadMore(),
  )

  function chooseTab(key: string) {
    tabKey.value = key || 'all'
    packagePosition.value = null
    for (const list of [goods, packages]) list.keyword = ''
    void lead.value.reload({ clear: true })
  }

  async function loadCategories() {
    if (categories.value) return
    try {
      categories.value = (await fetchGoodsCategoryList())?.list ?? []
    } catch (error) {
      console.warn('[goods-picker cats]', error)
    }
  }

  /** Of all that is loaded and all that the document holds. */
  const shownSkuIds = () => [...rows.value, ...props.viewItems].map(({ skuId = 0 }) => skuId)

  watch(
    () => props.warehouseId,
    () => {
      void skuStocks.askAnew(shownSkuIds())
      void packageStocks.askAnew(packages.rows.map(({ id }) => id))
    },
  )

  return {
    mode,
    tabs,
    tabKey,
    hidesSoldOut,
    rows,
    view,
    keyword: computed(() => lead.value.keyword),

    chooseTab,
    search: (text: string) => lead.value.search(text),
    searchNow: (text: string) => lead.value.searchNow(text),
    filter(hides: boolean) {
      hidesSoldOut.value = hides
      void lead.value.reload()
    },

    /** One request goes out at a time: the goods come first. */
    open() {
      if (!cards.value.length && !lead.value.loading) chooseTab('all')
      void skuStocks.askMissing(shownSkuIds())
      void loadCategories()
    },
  }
}
