import type { Flag, Named, Paging, TimeRange } from './common'

export interface SettlementAccount extends Named {
  bankName: string
  bankCard: string
  balance: number
  storeIds: number[]
  storeName: string
  remark: string
}

export interface AccountTransfer {
  id: number
  billNo: string
  transferDate: number
  fromStoreId: number
  toStoreId: number
  fromAccountId: number
  fromAccountName: string
  toAccountId: number
  toAccountName: string
  amount: number
  salesmanName: string
  description: string
  remark: string
  createTime: number
}

interface OtherDoc {
  id: number
  billNo: string
  bizDate: number
  createTime: number
  customerId: number
  customerName: string
  supplierId: number
  supplierName: string
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  salesmanId: number
  salesmanName: string
  amount: number
  remark: string
  isVoid: Flag
  items: Array<{ accountId: number; accountName: string; amount: number; sort: number }>
}

export interface OtherIncome extends OtherDoc {
  incomeType: string
}

export interface OtherExpense extends OtherDoc {
  expenseType: string
}

interface SettledItem {
  id: number
  /** 1 the order, 2 sale return, 3 purchase return. */
  sourceType: number
  sourceId: number
  sourceNo: string
  accountId: number
  sort: number
}

export interface ReceiptItem extends SettledItem {
  saleOrderId: number
  saleOrderNo: string
  saleBizDate: number
  saleAmount: number
  salePaid: number
  saleDebt: number
  debt: number
  collectionAmount: number
}

export interface PaymentItem extends SettledItem {
  purchaseId: number
  purchaseNo: string
  purchaseDate: number
  purchaseAmount: number
  purchasePaid: number
  purchaseDebt: number
  paymentAmount: number
}

interface MoneyDoc {
  id: number
  billNo: string
  bizDate: number
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  amount: number
  discount: number
  /** 1 settles debts, 2 is an advance. */
  type: number
  /** 1 cash, 2 bank, 3 WeChat, 4 Alipay, 5 other (receipts) or acceptance (payments). */
  paymentType: number
  salesmanId: number
  salesmanName: string
  creatorId: number
  remark: string
  isVoid: Flag
}

export interface Receipt extends MoneyDoc {
  customerId: number
  customerName: string
}

export interface ReceiptView extends Receipt {
  items: ReceiptItem[]
}

export interface Payment extends MoneyDoc {
  supplierId: number
  supplierName: string
  customerType?: number
  customerId?: number
  prepaidDeduct: number
}

export interface PaymentView extends Payment {
  items: PaymentItem[]
}

export interface ReconRow {
  id: number
  customerName?: string
  supplierName?: string
  openDebt: number
  periodDebt: number
  totalDebt: number
}

export interface AccountQuery extends Paging {
  keyword?: string
  status?: number
  storeIds?: number[]
}

export interface MoneyDocQuery extends Paging, TimeRange {
  keyword?: string
  hideVoid?: Flag
  customerId?: number
  supplierId?: number
  salesmanId?: number
  creatorId?: number
  type?: number
}

export interface ReconQuery extends Paging, TimeRange {
  keyword?: string
  hideZero?: Flag
  categoryIds?: number[]
}

/** What one document did to one bill. The debt from before comes first, as a line with `openDebt` alone. */
interface StatementItem {
  billType: number
  billTypeName: string
  openDebt?: number
  paidAmount?: number
}

/** The number is the bill's; id and date are those of the document. */
export interface CustomerStatementItem extends StatementItem {
  saleOrderNo?: string
  saleOrderId?: number
  saleBizDate?: number
  receivableAmount?: number
}

export interface SupplierStatementItem extends StatementItem {
  purchaseOrderNo?: string
  purchaseOrderId?: number
  purchaseBizDate?: number
  payableAmount?: number
}

interface StatementTotals {
  openDebt: number
  periodTotal: number
  grandTotal: number
}

export interface CustomerStatement extends StatementTotals {
  customerName: string
  items: CustomerStatementItem[]
}

export interface SupplierStatement extends StatementTotals {
  supplierName: string
  items: SupplierStatementItem[]
}

export interface FundFlowRow {
  /** The type of an other income or expense, else empty; `typeName` stands in. */
  itemName: string
  typeName: string
  billNo: string
  bizDate: number
  /** Names the kind of document, such as "sale_order". */
  sourceType: string
  sourceId: number
  relatedName: string
  accountName: string
  /** One of the two is above 0. */
  amountIn: number
  amountOut: number
}

export interface FundFlowList {
  list: FundFlowRow[]
  total: number
  summary: { totalIn: number; totalOut: number }
}

/** A type of other income or other expense; documents keep its name. */
export interface FundType extends Named {
  sort: number
}

// --- What editors save; `id` only when editing ---

export type AccountBody = Pick<SettlementAccount, 'name' | 'bankName' | 'bankCard' | 'balance' | 'remark'> & {
  id?: number
  /** Only for a new account: its one store. */
  storeIds?: number[]
}

export type AccountTransferBody = Pick<
  AccountTransfer,
  'transferDate' | 'fromStoreId' | 'toStoreId' | 'fromAccountId' | 'toAccountId' | 'amount' | 'remark'
>

type OtherDocBody = Pick<
  OtherDoc,
  'bizDate' | 'customerId' | 'supplierId' | 'storeId' | 'accountId' | 'amount' | 'salesmanId' | 'remark'
> & {
  id?: number
  items: Array<{ accountId: number; amount: number; sort: number }>
}

export type OtherIncomeBody = OtherDocBody & Pick<OtherIncome, 'incomeType'>
export type OtherExpenseBody = OtherDocBody & Pick<OtherExpense, 'expenseType'>

type MoneyDocKeys =
  | 'bizDate'
  | 'storeId'
  | 'accountId'
  | 'amount'
  | 'discount'
  | 'paymentType'
  | 'type'
  | 'salesmanId'
  | 'remark'

export type ReceiptBody = Pick<Receipt, MoneyDocKeys | 'customerId'> & {
  id?: number
  items: Array<Omit<ReceiptItem, 'debt'>>
}

/** `supplierId` holds the chosen party, a customer too. */
export type PaymentBody = Pick<Payment, MoneyDocKeys | 'supplierId' | 'prepaidDeduct'> & {
  id?: number
  items: PaymentItem[]
}
