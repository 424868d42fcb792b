/*
 * Describes the customer and the supplier statement as two objects of one shape, so that callers
 * can use either without asking which it is. Each fetches its own reply and renames the bill
 * fields, after which `readStatement` builds the common form. `documentsOf` turns a table of codes
 * into the function that leads from a row to its page.
 */
import { fetchCustomerCategoryList } from '@/api/customers'
import {
  fetchCustomerReconList,
  fetchCustomerStatement,
  fetchSupplierReconList,
  fetchSupplierStatement,
} from '@/api/funds'
import type { CustomerStatement, SupplierStatement } from '@/api/records'
import { fetchSupplierCategoryList } from '@/api/suppliers'
import { pageUrl } from '@/utils/navigation'
import { documentUrl, type DocumentName } from '../parts/documents'
import { readStatement, type Statement } from './statement'

/** What customers owe, and what is owed to suppliers: the same account, told with other words. */
export interface StatementKind {
  name: 'customer' | 'supplier'
  noun: '客户' | '供应商'
  /**
   * The type is that of the customer call, so the supplier's must stay assignable to it.
   */
  fetchList: typeof fetchCustomerReconList
  fetchCategories: typeof fetchCustomerCategoryList
  /**
   * Null when the call gives no reply; a failed call rejects and is left to the caller.
   */
  fetch(id: number, range: { startDate: number; endDate: number }): Promise<Statement | null>
  /** Settles what is open. */
  settleText: string
  settleUrl(id: number): string
  /** The page behind a row, by its `billType`. */
  rowUrl(billType: number, id: number): string
}

/**
 * Each statement needs its own table, because the codes differ: 6 is a purchase return for
 * customers but a sale order for suppliers.
 */
const documentsOf =
  (names: Record<number, DocumentName>, settlement: { billType: number; page: 'receipt' | 'payment' }) =>
  (billType: number, id: number): string => {
    // The settlement is tried before the table, as its page is built here. For customers, code 3
    // with id 9 gives the receipt detail of 9.
    if (billType === settlement.billType && id > 0)
      return pageUrl(`pages/funds/${settlement.page}-detail`, { id })
    // A code that isn't listed, such as 4, is passed on as an empty name and ends in an empty
    // address.
    return documentUrl(names[billType] ?? '', id)
  }

/**
 * What remains after name and items are the sums. The spread of an item stands first so that the
 * four fields named after it win.
 */
const readCustomer = ({ customerName, items, ...sums }: Partial<CustomerStatement>): Statement =>
  readStatement(
    sums,
    customerName,
    (items ?? []).map((item) => ({
      ...item,
      no: item.saleOrderNo,
      id: item.saleOrderId,
      date: item.saleBizDate,
      due: item.receivableAmount,
    })),
  )
/**
 * Purchase numbers and payable amounts land in the same four fields as sales do, so the code
 * behind knows no difference.
 */
const readSupplier = ({ supplierName, items, ...sums }: Partial<SupplierStatement>): Statement =>
  readStatement(
    sums,
    supplierName,
    (items ?? []).map((item) => ({
      ...item,
      no: item.purchaseOrderNo,
      id: item.purchaseOrderId,
      date: item.purchaseBizDate,
      due: item.payableAmount,
    })),
  )

export const customerStatements: StatementKind = {
  name: 'customer',
  noun: '客户',
  fetchList: fetchCustomerReconList,
  fetchCategories: fetchCustomerCategoryList,
  async fetch(id, range) {
    const reply = await fetchCustomerStatement(id, range)
    return reply && readCustomer(reply)
  },
  settleText: '收款',
  settleUrl: (customerId) => pageUrl('pages/funds/receipt-add', { customerId }),
  rowUrl: documentsOf(
    {
      1: 'sale_order',
      2: 'sale_return',
      5: 'purchase_order',
      6: 'purchase_return',
      10: 'preorder',
      12: 'other_income',
      13: 'other_expense',
    },
    { billType: 3, page: 'receipt' },
  ),
}

/**
 * Payments are code 5 here, where receipts are 3 for customers; code 3 means a purchase return
 * instead. Codes 1 and 2 share one page.
 */
export const supplierStatements: StatementKind = {
  name: 'supplier',
  noun: '供应商',
  fetchList: fetchSupplierReconList,
  fetchCategories: fetchSupplierCategoryList,
  async fetch(id, range) {
    const reply = await fetchSupplierStatement(id, range)
    return reply && readSupplier(reply)
  },
  settleText: '付款',
  settleUrl: (supplierId) => pageUrl('pages/funds/payment-add', { supplierId }),
  rowUrl: documentsOf(
    {
      1: 'purchase_order',
      2: 'purchase_order',
      3: 'purchase_return',
      6: 'sale_order',
      7: 'sale_return',
      11: 'purchase_preorder',
      12: 'other_income',
      13: 'other_expense',
    },
    { billType: 5, page: 'payment' },
  ),
}
