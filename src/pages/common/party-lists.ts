import { computed, ref } from 'vue'
import { fetchCustomerList } from '@/api/customers'
import type { Customer, Supplier } from '@/api/records'
import { fetchSystemSetting } from '@/api/settings'
import { fetchSupplierList } from '@/api/suppliers'
import type { ShownList } from '@/components/list-page/list-page'
import { usePagedList } from '@/components/paged-list/paged-list'
import { buildPartyRows, isLastPickerPage, toPickRow, type PartyKind, type PartyPickRow } from './party-rows'

export interface PartyChoice {
  kind: PartyKind
  /** The parties that the system made are offered too. */
  includeSystem: boolean
  /** The other kind may follow, where the shop's parties can be both. */
  mayBeDual: boolean
}

async function isDualIdentityOn(): Promise<boolean> {
  try {
    return (await fetchSystemSetting())?.enableDualIdentity === 1
  } catch (error) {
    console.warn('[party-select sys]', error)
    return false
  }
}

/** Customers and suppliers as one list: the kind that is asked for to its end, then the other, where it may be picked too. */
export function usePartyLists({ kind, includeSystem, mayBeDual }: PartyChoice) {
  const lists = {
    customer: usePagedList<Customer, PartyPickRow>({
      tag: 'party-select customers',
      load: ({ keyword, ...paging }) =>
        fetchCustomerList({ status: 1, includeSystem: withSystem('customer'), name: keyword, ...paging }),
      toRow: (party) => toPickRow('customer', party),
      key: ({ code }) => code,
      isLast: isLastPickerPage,
    }),
    supplier: usePagedList<Supplier, PartyPickRow>({
      tag: 'party-select suppliers',
      load: ({ keyword, ...paging }) =>
        fetchSupplierList({ status: 1, includeSystem: withSystem('supplier'), keyword, ...paging }),
      toRow: (party) => toPickRow('supplier', party),
      key: ({ code }) => code,
      isLast: isLastPickerPage,
    }),
  }
  const withSystem = (of: PartyKind) => (of === kind && includeSystem ? 1 : 0)

  const own = lists[kind]
  const other = lists[kind === 'customer' ? 'supplier' : 'customer']
  const isDual = ref(false)
  /** Until it is known whether the other kind follows. */
  const isPreparing = ref(true)
  const both = () => (isDual.value ? [own, other] : [own])

  /** Rows of the other kind that answer an earlier search don't stand beside new ones. */
  const others = computed(() => (isDual.value && (own.outdated || !other.outdated) ? other.rows : []))
  const ownRows = computed(() => buildPartyRows(kind, own.rows, []))
  /** What failed has its place between the kinds; it is told at the end only where nothing follows. */
  const isOwnMissing = computed(() => own.failed && others.value.length > 0)

  async function renew() {
    // A party added on the form is listed when the picker comes back.
    const reading = [own.renew()]
    isDual.value = mayBeDual && (await isDualIdentityOn())
    if (isDual.value) reading.push(other.renew())
    isPreparing.value = false
    await Promise.all(reading)
  }

  const rows = computed(() => [...ownRows.value, ...others.value])
  const list: ShownList = {
    get rows() {
      return rows.value
    },
    get keyword() {
      return own.keyword
    },
    set keyword(text) {
      own.keyword = other.keyword = text
    },
    get loading() {
      return isPreparing.value || both().some(({ loading }) => loading)
    },
    get loadingMore() {
      return both().some(({ loadingMore }) => loadingMore)
    },
    get refreshing() {
      return own.refreshing
    },
    set refreshing(on) {
      own.refreshing = on
    },
    get outdated() {
      return own.outdated
    },
    get loaded() {
      return !isPreparing.value && both().every(({ loaded, outdated }) => loaded && !outdated)
    },
    get finished() {
      return !isPreparing.value && both().every(({ finished, failed }) => finished && !failed)
    },
    get failed() {
      return both().some(({ failed }) => failed) && !(isOwnMissing.value && !other.failed)
    },
    isBehind: () => own.isBehind(),
    renew,
    reload: async (options) => void (await Promise.all(both().map((one) => one.reload(options)))),
    // One kind that failed doesn't keep the other from loading on.
    loadMore: () =>
      both()
        .find(({ finished, failed }) => !finished && !failed)
        ?.loadMore(),
    refresh: () => both().forEach((one) => one.refresh()),
    retry: () => both().forEach((one) => one.failed && one.retry()),
    search(text) {
      other.keyword = text
      for (const one of both()) one.search(text)
    },
    searchNow(text = own.keyword) {
      other.keyword = text
      for (const one of both()) one.searchNow(text)
    },
    clearSearch: () => list.searchNow(''),
  }

  return { list, ownRows, others, isOwnMissing, retryOwn: () => own.retry() }
}
