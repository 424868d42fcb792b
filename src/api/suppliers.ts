import { get, post } from './call'
import type { Category, PagedList, Supplier, SupplierBody, SupplierQuery, SupplierView } from './records'

export const fetchSupplierList = (params: SupplierQuery) =>
  get<PagedList<Supplier> | null>('/tenant/purchase/purchase/supplier/list', params)

export const fetchSupplierView = (id: number) =>
  get<SupplierView | null>('/tenant/purchase/purchase/supplier/view', { id })

export const fetchSupplierCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/purchase/purchase/supplier-category/list')

/** Adds the supplier, or replaces the one with that id. */
export const saveSupplier = (body: SupplierBody) =>
  post(`/tenant/purchase/purchase/supplier/${body.id ? 'edit' : 'add'}`, body)

export const setSupplierStatus = (id: number, status: number) =>
  post('/tenant/purchase/purchase/supplier/status', { id, status })

export const deleteSupplier = (id: number) => post('/tenant/purchase/purchase/supplier/delete', { id })
