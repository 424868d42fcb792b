/*
 * Reads settlement accounts, transfers, receipts, payments, other income and expense, and the
 * statements of customers and suppliers. Every call is a GET that joins a base path with its
 * ending and returns the promise of `get` unchanged. Paged lists answer one page, so a caller that
 * needs all rows must walk them; views take an id. Where `extra` is accepted, it is merged last
 * and can override defaults such as `auth: true`.
 */
import { get, type Extra } from './call'
import type {
  AccountQuery,
  AccountTransfer,
  CustomerStatement,
  FundFlowList,
  FundType,
  MoneyDocQuery,
  OtherExpense,
  OtherIncome,
  PagedList,
  Paging,
  Payment,
  PaymentView,
  Receipt,
  ReceiptView,
  ReconQuery,
  ReconRow,
  SettlementAccount,
  SupplierStatement,
  TimeRange,
} from './records'

/**
 * The overview list, the per-store lists and the single-account view share this base, so a change
 * here moves all of them.
 */
const ACCOUNTS = '/tenant/funds/account/account-overview'
const TRANSFERS = '/tenant/funds/account/transfer'
const INCOME = '/tenant/funds/income'
const RECONCILIATION = '/tenant/funds/reconciliation'

/**
 * Sends the query as given, with no handling of store 0; `fetchStoreAccountPage` does that for the
 * same path.
 */
export const fetchAccountOverviewList = (params: AccountQuery) =>
  get<PagedList<SettlementAccount> | null>(`${ACCOUNTS}/list`, params)

/** The accounts of one store; 0 is every store. */
export const fetchStoreAccountPage = (
  storeId: number,
  keyword: string,
  page: number,
  pageSize: number,
  extra?: Extra,
) =>
  get<PagedList<SettlementAccount> | null>(
    `${ACCOUNTS}/list`,
    { keyword, storeIds: storeId > 0 ? [storeId] : [], page, pageSize },
    extra,
  )

/**
 * For store 5 the address carries one `storeIds` key with 5; for 0 the list is empty and the key
 * is left out. An empty keyword is still sent, as `keyword=`.
 */
export const fetchStoreAccountList = (storeId: number, keyword: string, page = 1, pageSize = 20) =>
  fetchStoreAccountPage(storeId, keyword, page, pageSize)

export const fetchAccountOverviewView = (id: number, extra?: Extra) =>
  get<SettlementAccount | null>(`${ACCOUNTS}/view`, { id }, extra)

export const fetchAccountTransferList = (params: Paging & { keyword?: string }, extra?: Extra) =>
  get<PagedList<AccountTransfer> | null>(`${TRANSFERS}/list`, params, extra)
export const fetchAccountTransferView = (id: number, extra?: Extra) =>
  get<AccountTransfer | null>(`${TRANSFERS}/view`, { id }, extra)

export const fetchReceiptList = (params: MoneyDocQuery, extra?: Extra) =>
  get<PagedList<Receipt> | null>(`${INCOME}/receipt/list`, params, extra)
/**
 * Goes straight to `get`, past the half-hour cache that `cachedView` keeps for other documents.
 */
export const fetchReceiptView = (id: number, extra?: Extra) =>
  get<ReceiptView | null>(`${INCOME}/receipt/view`, { id }, extra)

export const fetchPaymentList = (params: MoneyDocQuery, extra?: Extra) =>
  get<PagedList<Payment> | null>(`${INCOME}/payment/list`, params, extra)
export const fetchPaymentView = (id: number, extra?: Extra) =>
  get<PaymentView | null>(`${INCOME}/payment/view`, { id }, extra)

export const fetchOtherIncomeList = (params: MoneyDocQuery, extra?: Extra) =>
  get<PagedList<OtherIncome> | null>(`${INCOME}/other-income/list`, params, extra)
export const fetchOtherIncomeView = (id: number, extra?: Extra) =>
  get<OtherIncome | null>(`${INCOME}/other-income/view`, { id }, extra)

export const fetchOtherExpenseList = (params: MoneyDocQuery, extra?: Extra) =>
  get<PagedList<OtherExpense> | null>(`${INCOME}/other-expense/list`, params, extra)
export const fetchOtherExpenseView = (id: number, extra?: Extra) =>
  get<OtherExpense | null>(`${INCOME}/other-expense/view`, { id }, extra)

/** What other incomes, or other expenses, are for. */
export const fetchFundTypes = (kind: 'income' | 'expense', extra?: Extra) =>
  get<{ list: FundType[] } | null>(`${INCOME}/${kind}-type/list`, {}, extra)

/** Money in and out of the accounts. */
export const fetchFundFlow = (params: Paging & TimeRange & { keyword?: string }) =>
  get<FundFlowList | null>(`${RECONCILIATION}/flow/list`, params)

export const fetchCustomerReconList = (params: ReconQuery) =>
  get<PagedList<ReconRow> | null>(`${RECONCILIATION}/customer-recon/list`, params)
export const fetchSupplierReconList = (params: ReconQuery) =>
  get<PagedList<ReconRow> | null>(`${RECONCILIATION}/supplier-recon/list`, params)

/**
 * `range` is spread beside `customerId`, so its fields become top-level parameters; a `customerId`
 * inside it would win, being spread later.
 */
export const fetchCustomerStatement = (customerId: number, range: TimeRange) =>
  get<CustomerStatement | null>(`${RECONCILIATION}/customer-recon/flow`, { customerId, ...range })
/**
 * Differs from the customer statement in the key as well as the path: the party goes as
 * `supplierId`.
 */
export const fetchSupplierStatement = (supplierId: number, range: TimeRange) =>
  get<SupplierStatement | null>(`${RECONCILIATION}/supplier-recon/flow`, { supplierId, ...range })
