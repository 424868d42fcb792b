/*
 * Fills a customer record that may lack fields into a complete row, and keeps one chosen row, null
 * at first, in a module-level object that its importers share.
 */
import type { Customer } from '@/api/records'
import { formatMoneyText } from '@/utils/numbers'

export interface CustomerPickRow extends Pick<
  Customer,
  | 'id'
  | 'name'
  | 'source'
  | 'categoryId'
  | 'categoryName'
  | 'priceLevelId'
  | 'priceLevelName'
  | 'discount'
  | 'contact'
  | 'mobile'
  | 'email'
  | 'initialDebt'
  | 'debtAmount'
  | 'advanceAmount'
  | 'remark'
  | 'status'
> {
  /** "-" when the service told no debt. */
  debtText: string
}

/** The last choice made on the page. */
export const customerSelectResult: { value: CustomerPickRow | null } = { value: null }

export function toCustomerPickRow(customer: Partial<Customer>): CustomerPickRow {
  // Defaults replace undefined only: a null in the record passes through unchanged.
  const { id = 0, name = '', source = 0, categoryId = 0, categoryName = '' } = customer
  const {
    priceLevelId = 0,
    priceLevelName = '',
    discount = 0,
    contact = '',
    mobile = '',
    email = '',
  } = customer
  // `debtAmount` gets no default here, so an unknown debt stays distinct from zero: both give the
  // number 0, but only the unknown one gets "-" as its text.
  const { initialDebt = 0, debtAmount, advanceAmount = 0, remark = '', status = 0 } = customer
  return {
    ...{ id, name, source, categoryId, categoryName, priceLevelId, priceLevelName, discount },
    ...{ contact, mobile, email, initialDebt, advanceAmount, remark, status },
    debtAmount: debtAmount ?? 0,
    debtText: debtAmount === undefined || debtAmount === null ? '-' : formatMoneyText(debtAmount),
  }
}
