import type { Flag, Paging, TimeRange } from './common'
import type {
  DocLine,
  LineBatch,
  PurchaseOrder,
  PurchasePreorder,
  PurchaseReturn,
  SaleOrder,
  SalePreorder,
  SaleQuote,
  SaleReturn,
} from './trade'

// --- What lists and look-ups ask for ---

interface DocQuery extends Paging {
  keyword?: string
  hideVoid?: Flag
  customerId?: number
  supplierId?: number
  creatorId?: number
  storeId?: number
  sortField?: string
  sortOrder?: string
}

export interface SaleOrderQuery extends DocQuery, TimeRange {
  payStatus?: number
  invoiceStatus?: number
  salesmanId?: number
}

export interface SaleReturnQuery extends DocQuery, TimeRange {
  salesmanName?: string
}

export interface PurchaseQuery extends DocQuery, TimeRange {
  payStatus?: number
  customerType?: number
  salesmanId?: number
}

/** Preorders and quotes: their days are texts, and void ones always come along. */
export interface BillQuery extends Paging {
  keyword?: string
  /** Preorders: 1 open, 2 taken into orders, 0 void. */
  status?: number
  customerId?: number
  supplierId?: number
  salesmanId?: number
  creatorId?: number
  storeIds?: number[]
  /** First and last day, YYYY-MM-DD. */
  billDate?: string
  endDate?: string
}

export interface PriceSummaryQuery {
  skuId: number
  goodsId: number
  unitId: number
  /** 0 for any party, and for a supplier. */
  customerId: number
  warehouseId?: number
  packageId?: number
}

// --- What editors save; `id` only when editing ---

type LineKeys =
  | 'goodsId'
  | 'skuId'
  | 'goodsName'
  | 'goodsSpec'
  | 'unitId'
  | 'unitName'
  | 'warehouseId'
  | 'quantity'
  | 'price'
  | 'remark'
  | 'image'

export interface SaleLineBody extends Pick<DocLine, LineKeys | 'discount' | 'packageId' | 'rowType'> {
  snList?: string[]
  batches?: LineBatch[]
}

/** Where a document came from; left out when it came from none. */
type SourceBody = Partial<Pick<SaleOrder, 'sourceType' | 'sourceId' | 'sourceNo'>>

/** Only from a preorder. */
type DepositBody = Partial<Pick<SaleOrder, 'depositDeduct'>>

export type SaleOrderBody = Pick<
  SaleOrder,
  | 'bizDate'
  | 'customerId'
  | 'supplierId'
  | 'customerType'
  | 'storeId'
  | 'salesmanId'
  | 'receiveAccountId'
  | 'enableDelivery'
  | 'deliveryType'
  | 'receiverName'
  | 'receiverPhone'
  | 'receiverProvince'
  | 'receiverCity'
  | 'receiverDistrict'
  | 'receiverAddress'
  | 'attachments'
  | 'discount'
  | 'discountType'
  | 'discountMoney'
  | 'freight'
  | 'wipeAmount'
  | 'paidAmount'
  | 'remark'
> &
  SourceBody &
  DepositBody & {
    id?: number
    expressNo: string
    expressCompany: string
    forceNegative: Flag
    items: SaleLineBody[]
  }

export interface SaleReturnLineBody extends Omit<SaleLineBody, 'batches'> {
  /** The line of the order returned against, 0 for none; an exchange sends none. */
  orderItemId?: number
  batches?: Array<LineBatch & { warehouseId?: number }>
}

export type SaleReturnBody = Pick<
  SaleReturn,
  | 'customerId'
  | 'supplierId'
  | 'customerType'
  | 'storeId'
  | 'salesmanId'
  | 'returnDate'
  | 'reason'
  | 'remark'
  | 'discountType'
  | 'discount'
  | 'discountMoney'
  | 'discountAmount'
  | 'freight'
  | 'wipeAmount'
  | 'refundAmount'
  | 'refundAccountId'
> &
  SourceBody & {
    id?: number
    items: SaleReturnLineBody[]
    /** An exchange: the sale order just saved, 0 for none. */
    linkOrderId?: number
    customerName?: string
    /** The return editor: the order returned against, 0 for none. */
    orderId?: number
    /** The return editor sends account and amount under these names too. */
    receiveAccountId?: number
    paidAmount?: number
    attachments?: string
    forceNegative?: Flag
  }

export interface BillLineBody
  extends SaleLineBody, Partial<Pick<DocLine, 'batchNo' | 'productionDate' | 'expiryDate'>> {
  amount: number
}

type BillKeys =
  | 'billDate'
  | 'customerId'
  | 'customerName'
  | 'saleUserId'
  | 'saleUserName'
  | 'storeId'
  | 'discount'
  | 'discountType'
  | 'discountMoney'
  | 'discountAmount'
  | 'remark'
  | 'attachments'

/** A supplier as party takes `customerType` 1 and `supplierId`. */
interface BillBody {
  id?: number
  customerType?: number
  supplierId?: number
  items: BillLineBody[]
}

export type SalePreorderBody = Pick<SalePreorder, BillKeys | 'depositPaid' | 'receiveAccountId'> & BillBody

export type SaleQuoteBody = Pick<SaleQuote, BillKeys | 'freight'> & BillBody

/** Goods with batches take one line for each. */
export interface PurchaseLineBody
  extends
    Pick<DocLine, LineKeys | 'goodsCode' | 'goodsBarcode'>,
    Partial<Pick<DocLine, 'batchNo' | 'productionDate' | 'expiryDate' | 'snList'>> {
  sort: number
}

type PurchaseKeys =
  | 'bizDate'
  | 'customerType'
  | 'customerId'
  | 'supplierId'
  | 'storeId'
  | 'salesmanId'
  | 'receiveAccountId'
  | 'attachments'
  | 'discount'
  | 'discountType'
  | 'discountMoney'
  | 'discountAmount'
  | 'freight'
  | 'wipeAmount'
  | 'remark'

export type PurchaseOrderBody = Pick<PurchaseOrder, PurchaseKeys | 'paidAmount'> &
  SourceBody &
  DepositBody & { id?: number; items: PurchaseLineBody[] }

export type PurchaseReturnBody = Pick<PurchaseReturn, PurchaseKeys | 'sourceOrderId'> & {
  id?: number
  /** Refund received. */
  paidRefund: number
  items: PurchaseLineBody[]
}

export type PurchasePreorderBody = Pick<
  PurchasePreorder,
  | 'billDate'
  | 'customerType'
  | 'customerId'
  | 'customerName'
  | 'supplierId'
  | 'supplierName'
  | 'salesmanId'
  | 'salesmanName'
  | 'storeId'
  | 'discount'
  | 'discountType'
  | 'discountMoney'
  | 'discountAmount'
  | 'depositPaid'
  | 'receiveAccountId'
  | 'remark'
> & {
  id?: number
  /** YYYY-MM-DD or empty, though it comes back as epoch seconds. */
  expectedDate: string
  items: Array<
    Pick<
      DocLine,
      | LineKeys
      | 'goodsCode'
      | 'goodsBarcode'
      | 'discount'
      | 'amount'
      | 'batchNo'
      | 'productionDate'
      | 'expiryDate'
      | 'snList'
    > & {
      /** The price again. */
      discountPrice: number
    }
  >
}

/** What an order took over from a line of a preorder. */
export interface TransferItem {
  itemId: number
  quantity: number
}
