import { get, post } from './call'
import type {
  Category,
  Customer,
  CustomerBody,
  CustomerQuery,
  CustomerView,
  PagedList,
  PriceLevel,
} from './records'

export const fetchCustomerList = (params: CustomerQuery) =>
  get<PagedList<Customer> | null>('/tenant/customer/customer/mgr/list', params)

export const fetchCustomerView = (id: number) =>
  get<CustomerView | null>('/tenant/customer/customer/mgr/view', { id })

export const fetchPriceLevels = (page: number, pageSize: number) =>
  get<PagedList<PriceLevel> | null>('/tenant/customer/customer/price-level/all', { page, pageSize })

export const fetchCustomerCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/customer/customer/category/list')

/** Adds the customer, or replaces the one with that id. */
export const saveCustomer = (body: CustomerBody) =>
  post(`/tenant/customer/customer/mgr/${body.id > 0 ? 'edit' : 'add'}`, body)

export const setCustomerStatus = (id: number, status: number) =>
  post('/tenant/customer/customer/mgr/status', { id, status })

export const deleteCustomer = (id: number) => post('/tenant/customer/customer/mgr/delete', { id })
