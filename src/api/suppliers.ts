import { get } from './call'
import type { Category, PagedList, Supplier, SupplierQuery, SupplierView } from './records'

export const fetchSupplierList = (params: SupplierQuery) =>
  get<PagedList<Supplier> | null>('/tenant/purchase/purchase/supplier/list', params)

export const fetchSupplierView = (id: number) =>
  get<SupplierView | null>('/tenant/purchase/purchase/supplier/view', { id })

export const fetchSupplierCategoryList = () =>
  get<{ list: Category[] } | null>('/tenant/purchase/purchase/supplier-category/list')
