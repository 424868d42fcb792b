import type { LineBatch } from '@/api/records'
import type { PartyRef } from './parties'
import type { Stored } from './table'

export type TradeKind =
  | 'saleOrder'
  | 'saleReturn'
  | 'salePreorder'
  | 'saleQuote'
  | 'purchaseOrder'
  | 'purchaseReturn'
  | 'purchasePreorder'

/** What every document has, whatever it books. */
export interface DocumentRecord extends Stored {
  number: string
  /** Epoch seconds of the document date. */
  date: number
  createTime: number
  createdBy: number
  remark: string
  isVoid: boolean
}

/** When a document first listed a serial: later listings decide where it is. */
export type SerialListing = Record<string, { order: number; time: number }>

export interface TradeLine {
  id: number
  rowType: number
  packageId: number
  goodsId: number
  skuId: number
  goodsName: string
  goodsSpec: string
  image: string
  unitId: number
  unitName: string
  /** Main units in one of the unit, and what one package held, when the line was made: later edits of goods and packages book nothing. */
  rate: number
  parts: { skuId: number; qty: number }[]
  warehouseId: number
  quantity: number
  price: number
  discount: number
  remark: string
  snList: string[]
  batches: LineBatch[]
  /** Preorders: taken into orders. */
  transferred: number
  /** Returns: the line of the order. */
  orderItemId: number
}

/** A sale, purchase, return, preorder or quote. Amounts are worked out, not kept. */
export interface TradeRecord extends DocumentRecord {
  kind: TradeKind
  party: PartyRef
  storeId: number
  salesmanId: number
  attachments: string
  discountType: number
  discount: number
  discountMoney: number
  discountAmount: number
  freight: number
  wipeAmount: number
  /** Returns: the order's collecting discount, taken over by the first. */
  takenDiscount: number
  /** Money that went with the document itself. */
  paid: number
  accountId: number
  depositDeduct: number
  invoiceStatus: number
  delivery: {
    type: number
    receiverName: string
    receiverPhone: string
    receiverProvince: string
    receiverCity: string
    receiverDistrict: string
    receiverAddress: string
    expressNo: string
    expressCompany: string
  }
  sourceType: number
  sourceId: number
  /** Returns: the order returned against. */
  orderId: number
  /** Exchanges: the order saved with the return. */
  linkOrderId: number
  reason: string
  expectedDate: number
  lines: TradeLine[]
  serials: SerialListing
}

/** A receipt or payment. */
export interface SettlementRecord extends DocumentRecord {
  kind: 'receipt' | 'payment'
  party: PartyRef
  storeId: number
  accountId: number
  discount: number
  type: number
  paymentType: number
  salesmanId: number
  /** An advance has no items. */
  advance: number
  items: SettlementItem[]
}

export interface SettlementItem {
  id: number
  sourceType: number
  sourceId: number
  /** Money in for a receipt, out for a payment. */
  amount: number
  docAmount: number
  docPaid: number
  docDebt: number
}

/** Other income or expense. */
export interface OtherRecord extends DocumentRecord {
  kind: 'income' | 'expense'
  typeName: string
  party: PartyRef | null
  storeId: number
  salesmanId: number
  items: { accountId: number; amount: number }[]
}

export interface AccountTransferRecord extends DocumentRecord {
  fromStoreId: number
  toStoreId: number
  fromAccountId: number
  toAccountId: number
  amount: number
}

export interface WalletRecord extends Stored {
  name: string
  bankName: string
  bankCard: string
  /** The balance before the first document. */
  opening: number
  storeId: number
  remark: string
}

export interface StockLineBatch {
  batchNo: string
  productionDate: number
  qty: number
}

export interface StockTransferRecord extends DocumentRecord {
  fromWarehouseId: number
  toWarehouseId: number
  operatorName: string
  /** 0 to be confirmed, 1 done. */
  status: number
  items: {
    id: number
    goodsId: number
    skuId: number
    unitId: number
    unitName: string
    image: string
    fromStock: number
    qty: number
    mainQty: number
    snList: string[]
    batches: StockLineBatch[]
    remark: string
  }[]
  serials: SerialListing
}

export interface StocktakeRecord extends DocumentRecord {
  warehouseId: number
  salesmanId: number
  status: number
  items: {
    id: number
    goodsId: number
    skuId: number
    bookStock: number
    actualStock: number
    batches: (StockLineBatch & { bookQty: number; remark: string })[]
    /** What stood in the warehouse's books when the line was first saved. */
    bookBatches: StockLineBatch[]
    bookSerials: string[]
    snList: string[]
    remark: string
  }[]
  serials: SerialListing
}

interface AssemblyGoods {
  goodsId: number
  skuId: number
  /** As it was sent; the catalogue's own when empty. */
  image: string
  unitId: number
  unitName: string
  /** Main units in one of the unit. */
  rate: number
  warehouseId: number
  qty: number
  unitCost: number
}

/** Goods put together from components, or taken apart into them. */
export interface AssemblyRecord extends DocumentRecord, AssemblyGoods {
  kind: 'assembly' | 'disassembly'
  storeId: number
  fee: number
  accountId: number
  operatorId: number
  status: number
  items: (AssemblyGoods & { id: number; remark: string })[]
}

export interface RecipeRecord extends Stored {
  goodsId: number
  skuId: number
  unitName: string
  qty: number
  remark: string
  createTime: number
  items: { id: number; goodsId: number; skuId: number; unitName: string; qty: number }[]
}
