import type { Flag } from './common'

export interface LineBatch {
  batchNo: string
  quantity: number
  productionDate: number
  expiryDate?: number
}

/** A row of any sales or purchase document. */
export interface DocLine {
  id: number
  /** 0 goods, 1 a package. */
  rowType: number
  packageId: number
  goodsId: number
  skuId: number
  goodsName: string
  goodsSpec: string
  skuKey: string
  goodsCode: string
  goodsBarcode: string
  image: string
  goodsImage: string
  unitId: number
  unitName: string
  warehouseId: number
  quantity: number
  /** Per unit, after the line discount. */
  price: number
  discount: number
  amount: number
  remark: string
  enableSerial: Flag
  enableBatch: Flag
  enableShelfLife: Flag
  snList: string[]
  batches: LineBatch[]
  batchNo: string
  productionDate: number
  expiryDate: number
  /** Preorders: already taken into orders. */
  transferredQuantity?: number
  goodsUnit?: string
  unitPrice?: number
}

/** The party of a document. `customerType` 1 is the other kind: a supplier in sales, a customer in purchasing. */
export interface DocParty {
  customerType: number
  customerId: number
  supplierId: number
  customerName: string
}

export interface DocDiscount {
  totalAmount: number
  /** 0 percent, 1 money. */
  discountType: number
  discount: number
  discountMoney: number
  discountAmount: number
}

interface DocHead extends DocParty, DocDiscount {
  id: number
  storeId: number
  storeName: string
  createdByName: string
  remark: string
  items: DocLine[]
}

export interface SaleOrder extends DocHead {
  orderNo: string
  salesmanId: number
  salesmanName: string
  createTime: number
  bizDate: number
  attachments: string
  isVoid: Flag
  /** 0 open, 1 partly, 2 settled. */
  payStatus: number
  invoiceStatus: Flag
  freight: number
  wipeAmount: number
  collectionDiscount: number
  actualAmount: number
  depositDeduct: number
  paidAmount: number
  debtAmount: number
  receiveAccountId: number
  receiveAccountName: string
  enableDelivery: Flag
  /** 0 off, 1 to an address, 2 express. */
  deliveryType: number
  receiverName: string
  receiverPhone: string
  receiverProvince: string
  receiverCity: string
  receiverDistrict: string
  receiverAddress: string
  expressOrder: { expressNo: string; expressCompany: string } | null
  /** 0 none, 2 preorder, 3 quote. */
  sourceType: number
  sourceId: number
  sourceNo: string
  returnOrders: OrderReturn[]
}

export interface OrderReturn {
  id: number
  returnNo: string
  isVoid: Flag
  discountAmount: number
  refundAmount: number
  items: Array<
    Pick<DocLine, 'goodsName' | 'goodsSpec' | 'image' | 'quantity' | 'amount'> & {
      goodsUnit: string
      unitPrice: number
    }
  >
}

export interface SaleReturn extends DocHead {
  returnNo: string
  orderNo: string
  linkOrderNo: string
  salesmanId: number
  salesmanName: string
  createTime: number
  returnDate: number
  reason: string
  attachments: string
  isVoid: Flag
  payStatus: number
  /** Taken off the refund. */
  freight: number
  wipeAmount: number
  collectionDiscount: number
  receivableAmount: number
  refundAmount: number
  debtAmount: number
  refundAccountId: number
  refundAccountName: string
  sourceType: number
  sourceId: number
  sourceNo: string
}

export interface SalePreorder extends DocHead {
  billNo: string
  /** YYYY-MM-DD. */
  billDate: string
  saleUserId: number
  saleUserName: string
  createTime: number
  attachments: string
  /** 1 open, 2 taken into orders, 0 void. */
  status: number
  statusName: string
  depositPaid: number
  depositRemain: number
  depositAvailable: number
  receiveAccountId: number
  quantity: number
  transferredQuantity: number
}

export interface SaleQuote extends DocHead {
  billNo: string
  billDate: string
  saleUserId: number
  saleUserName: string
  createdAt: number
  attachments: string
  /** 1 open, 0 void. */
  status: number
  freight: number
  quantity: number
}

export interface PurchaseOrder extends Omit<
  SaleOrder,
  | 'collectionDiscount'
  | 'enableDelivery'
  | 'deliveryType'
  | 'receiverName'
  | 'receiverPhone'
  | 'receiverProvince'
  | 'receiverCity'
  | 'receiverDistrict'
  | 'receiverAddress'
  | 'expressOrder'
  | 'returnOrders'
> {
  /** The party's name, a customer's too. */
  supplierName: string
}

export interface PurchaseReturn extends Omit<
  PurchaseOrder,
  'orderNo' | 'invoiceStatus' | 'depositDeduct' | 'sourceType' | 'sourceId' | 'sourceNo'
> {
  returnNo: string
  sourceOrderId: number
  sourceOrderNo: string
}

export interface PurchasePreorder extends Omit<
  SalePreorder,
  'attachments' | 'saleUserId' | 'saleUserName' | 'createTime'
> {
  supplierName: string
  /** Epoch seconds; sent as a day. */
  expectedDate: number
  salesmanId: number
  salesmanName: string
  createdAt: number
}

/** A view holds the record at the top level and once more under `item`. */
export type DocView<T> = T & { item?: T }

export interface PriceSummary {
  costPrice: number
  latestPrice: number
  historyHigh: number
  historyLow: number
}

/** What a return against a sale order may still take back. */
export interface Returnable {
  customerId: number
  customerName: string
  storeId: number
  items: ReturnableLine[]
}

export interface ReturnableLine extends Pick<
  DocLine,
  | 'rowType'
  | 'packageId'
  | 'goodsId'
  | 'skuId'
  | 'goodsName'
  | 'goodsSpec'
  | 'unitId'
  | 'warehouseId'
  | 'enableSerial'
  | 'enableBatch'
  | 'enableShelfLife'
  | 'snList'
> {
  /** The line of the order. */
  orderItemId: number
  availableQuantity: number
  goodsUnit: string
  unitPrice: number
  batches: Array<{
    batchNo: string
    availableQty: number
    productionDate: number
    expiryDate: number
    warehouseId: number
  }>
}
