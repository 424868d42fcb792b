/*
 * Reads a shop's profile, regions, stores, warehouses, staff and roles from the service, and has a
 * code sent to a mobile number. The calls are mostly plain reads whose reply may be null, with the
 * longer lists asked for page by page. Both warehouse list calls end in one request: the one with
 * positional arguments builds the query and hands it on. Only the region read touches state
 * outside itself, the dictionary cache.
 */
import { clearDictionaryCache } from '@/utils/dictionary-cache'
import { get, post, type Extra } from './call'
import type {
  Named,
  PagedList,
  Paging,
  Region,
  Salesman,
  ShopInfo,
  Staff,
  Store,
  Warehouse,
  WarehouseQuery,
  WarehouseView,
} from './records'

const SHOP = '/tenant/settings/shop'

/** `noAuthRedirect` for screens that are open without sign-in. */
export const fetchShopInfo = (noAuthRedirect = false) =>
  get<ShopInfo | null>(`${SHOP}/shop-info`, {}, noAuthRedirect ? { noAuthRedirect } : {})

export const fetchIndustryList = () => get<{ list: Named[] } | null>(`${SHOP}/industry/list`)

/** There is no land without regions: an empty answer isn't held for the next try. */
export async function fetchStoreArea() {
  const reply = await get<{ list: Region[] } | null>(`${SHOP}/store/area`)
  // Null, a missing list and a list of length 0 all count as empty; the reply still goes back to
  // the caller unchanged.
  if (!reply?.list?.length) clearDictionaryCache()
  return reply
}

export const fetchStoreList = (params: Paging & { name?: string; status?: number }) =>
  get<PagedList<Store> | null>(`${SHOP}/store/list`, params)

export const fetchStoreAll = (params: Paging & { status?: number }) =>
  get<PagedList<Named> | null>(`${SHOP}/store/all`, params)

/** A status below 0 is not sent. */
export const fetchWarehouseList = (
  page: number,
  pageSize: number,
  name: string,
  status: number,
  includeStore = 0,
  storeId = 0,
) =>
  fetchWarehouseListByParams({
    page,
    pageSize,
    name,
    includeStore,
    storeId,
    ...(status >= 0 ? { status } : {}),
  })

export const fetchWarehouseListByParams = (params: WarehouseQuery) =>
  get<PagedList<Warehouse> | null>(`${SHOP}/warehouse/list`, params)

/**
 * The status is passed on as it is, also below 0, where fetchWarehouseList would leave it out.
 */
export const fetchStaffList = (page: number, pageSize: number, realName: string, status: number) =>
  get<PagedList<Staff> | null>(`${SHOP}/staff/list`, { page, pageSize, realName, status })

export const fetchSalesmanList = (page: number, pageSize: number, status = 0) =>
  get<PagedList<Salesman> | null>('/tenant/settings/salesman/list', { page, pageSize, status })

export const fetchTenantRoleList = (params: Paging) =>
  get<PagedList<Named> | null>(`${SHOP}/tenant-role/list`, params)

export const fetchWarehouseView = (id: number, extra?: Extra) =>
  get<WarehouseView | null>(`${SHOP}/warehouse/view`, { id }, extra)

export const sendStaffCode = (mobile: string) => post(`${SHOP}/staff/sendCode`, { mobile })
