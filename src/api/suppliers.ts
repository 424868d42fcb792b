/*
 * Reads the supplier list, one supplier and the supplier categories; a reply may be null, and the
 * first two let the caller add request options.
 */
import { get, type Extra } from './call'
import type { Category, PagedList, Supplier, SupplierQuery, SupplierView } from './records'

export const fetchSupplierList = (params: SupplierQuery, extra?: Extra) =>
  get<PagedList<Supplier> | null>('/tenant/purchase/purchase/supplier/list', params, extra)

export const fetchSupplierView = (id: number, extra?: Extra) =>
  get<SupplierView | null>('/tenant/purchase/purchase/supplier/view', { id }, extra)

export const fetchSupplierCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/purchase/purchase/supplier-category/list')
