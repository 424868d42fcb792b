import { get, getByUrl, type Extra } from './call'
import type {
  AccountQuery,
  MoneyDocQuery,
  OtherExpense,
  OtherIncome,
  PagedList,
  Payment,
  PaymentView,
  Receipt,
  ReceiptView,
  ReconQuery,
  ReconRow,
  SettlementAccount,
} from './records'

const ACCOUNTS = '/tenant/funds/account/account-overview'
const INCOME = '/tenant/funds/income'

export const fetchAccountOverviewList = (params: AccountQuery) =>
  getByUrl<PagedList<SettlementAccount> | null>(`${ACCOUNTS}/list`, params)

/** The accounts of one store; 0 is every store. */
export const fetchStoreAccountPage = (storeId: number, keyword: string, page: number, pageSize: number) =>
  getByUrl<PagedList<SettlementAccount> | null>(`${ACCOUNTS}/list`, {
    keyword,
    storeIds: storeId > 0 ? [storeId] : [],
    page,
    pageSize,
  })

export const fetchStoreAccountList = (storeId: number, keyword: string, page = 1, pageSize = 20) =>
  fetchStoreAccountPage(storeId, keyword, page, pageSize)

export const fetchAccountOverviewView = (id: number) =>
  get<SettlementAccount | null>(`${ACCOUNTS}/view`, { id })

export const fetchReceiptList = (params: MoneyDocQuery, extra?: Extra) =>
  get<PagedList<Receipt> | null>(`${INCOME}/receipt/list`, params, extra)
export const fetchReceiptView = (id: number, extra?: Extra) =>
  get<ReceiptView | null>(`${INCOME}/receipt/view`, { id }, extra)

export const fetchPaymentList = (params: MoneyDocQuery, extra?: Extra) =>
  get<PagedList<Payment> | null>(`${INCOME}/payment/list`, params, extra)
export const fetchPaymentView = (id: number, extra?: Extra) =>
  get<PaymentView | null>(`${INCOME}/payment/view`, { id }, extra)

export const fetchOtherIncomeList = (params: MoneyDocQuery) =>
  get<PagedList<OtherIncome> | null>(`${INCOME}/other-income/list`, params)
export const fetchOtherIncomeView = (id: number) =>
  get<OtherIncome | null>(`${INCOME}/other-income/view`, { id })

export const fetchOtherExpenseList = (params: MoneyDocQuery) =>
  get<PagedList<OtherExpense> | null>(`${INCOME}/other-expense/list`, params)
export const fetchOtherExpenseView = (id: number) =>
  get<OtherExpense | null>(`${INCOME}/other-expense/view`, { id })

export const fetchSupplierReconList = (params: ReconQuery) =>
  getByUrl<PagedList<ReconRow> | null>('/tenant/funds/reconciliation/supplier-recon/list', params)
