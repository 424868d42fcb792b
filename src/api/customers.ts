/*
 * Reads customers, their price levels and categories, and writes price levels and address books;
 * each call hands its path and parameters to `get` or `post` and returns that promise, so a failed
 * request rejects to the caller.
 */
import { get, post, type Extra } from './call'
import type {
  Category,
  Customer,
  CustomerQuery,
  CustomerView,
  Flag,
  PagedList,
  PartyAddress,
  PriceLevel,
} from './records'

export const fetchCustomerList = (params: CustomerQuery, extra?: Extra) =>
  get<PagedList<Customer> | null>('/tenant/customer/customer/mgr/list', params, extra)

export const fetchCustomerView = (id: number, extra?: Extra) =>
  get<CustomerView | null>('/tenant/customer/customer/mgr/view', { id }, extra)

export const fetchPriceLevels = (page: number, pageSize: number, extra?: Extra) =>
  get<PagedList<PriceLevel> | null>('/tenant/customer/customer/price-level/all', { page, pageSize }, extra)

/**
 * The body has no id, though the path is the one for edits.
 */
export const addPriceLevel = (body: { name: string; sort: number; status: Flag }) =>
  post('/tenant/customer/customer/price-level/edit', body)

/**
 * Unpaged: the reply is typed without a total.
 */
export const fetchCustomerCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/customer/customer/category/list')

/** Replaces the whole address book. */
export const saveCustomerAddresses = (id: number, addressList: PartyAddress[]) =>
  post('/tenant/customer/customer/mgr/address/save', { id, addressList })
