import { clearDictionaryCache } from '@/utils/dictionary-cache'
import { get, type Extra } from './call'
import type { PagedList, Paging, Store } from './records'
import { fetchStoreList } from './shop'

interface Page<T> {
  list?: T[] | null
  total?: number | null
}

const MOST_PAGES = 20

/** Every row of a paged list, pages in order, up to 20 pages unless told otherwise; a failed page rejects the whole walk. */
export async function fetchAllPages<T, P extends Paging>(
  fetchList: (params: P) => Promise<Page<T> | null>,
  params: P,
  pageSize = 100,
  mostPages = MOST_PAGES,
): Promise<T[]> {
  const rows: T[] = []
  for (let page = 1; page <= mostPages; page++) {
    const reply = await fetchList({ ...params, page, pageSize })
    const list = reply?.list ?? []
    rows.push(...list)
    if (!reply || list.length < pageSize || rows.length >= (reply.total ?? 0)) break
  }
  return rows
}

/** Up to 1,000 stores. */
export async function fetchAllEnabledStores(): Promise<{ list: Store[]; total: number }> {
  const list: Store[] = []
  let total = 0
  for (let page = 1; page <= 10; page++) {
    const reply = await fetchStoreList({ page, pageSize: 100, status: 1 })
    const rows = reply?.list ?? []
    list.push(...rows)
    total = reply?.total ?? list.length
    if (list.length >= total || !rows.length) break
  }
  return { list, total }
}

export type ShopPart = 'store' | 'warehouse' | 'staff'

/**
 * All stores, warehouses or staff as they are now, past the copies of earlier replies: there is no other way to
 * read a single one of them.
 */
export function fetchShopParts<Row>(name: ShopPart, extra: Extra = {}): Promise<Row[]> {
  clearDictionaryCache()
  return fetchAllPages<Row, Paging>(
    (query) => get<PagedList<Row> | null>(`/tenant/settings/shop/${name}/list`, query, extra),
    {},
  )
}
