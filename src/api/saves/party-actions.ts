/*
 * Turns two party descriptions into status and deletion saves, whose outcome is read back through
 * each party's `view`.
 */
import { fetchCustomerView } from '../customers'
import { fetchSupplierView } from '../suppliers'
import { deletionOf, statusOf, type RecordKind } from './record-actions'

const customer: RecordKind = {
  name: 'customer',
  noun: '客户',
  path: '/tenant/customer/customer/mgr',
  view: fetchCustomerView,
}
/**
 * The step's name is appended to `path`, as in `/tenant/purchase/purchase/supplier/status`, so it
 * takes no trailing slash.
 */
const supplier: RecordKind = {
  name: 'supplier',
  noun: '供应商',
  path: '/tenant/purchase/purchase/supplier',
  view: fetchSupplierView,
}

export const customerStatus = statusOf(customer)
export const customerDeletion = deletionOf(customer)
export const supplierStatus = statusOf(supplier)
/**
 * Counts as done once `fetchSupplierView` yields null for the id.
 */
export const supplierDeletion = deletionOf(supplier)
