import { get } from './call'
import type { Category, Customer, CustomerQuery, CustomerView, PagedList, PriceLevel } from './records'

export const fetchCustomerList = (params: CustomerQuery) =>
  get<PagedList<Customer> | null>('/tenant/customer/customer/mgr/list', params)

export const fetchCustomerView = (id: number) =>
  get<CustomerView | null>('/tenant/customer/customer/mgr/view', { id })

export const fetchPriceLevels = (page: number, pageSize: number) =>
  get<PagedList<PriceLevel> | null>('/tenant/customer/customer/price-level/all', { page, pageSize })

export const fetchCustomerCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/customer/customer/category/list')
