import type { PointsSetting, Store, SystemSetting, Warehouse } from '@/api/records'
import type { Stored } from './table'

export type StoreRecord = Store & Stored

export interface WarehouseRecord extends Omit<Warehouse, 'storeNames'>, Stored {
  /** The stores that an ordinary warehouse serves. */
  storeIds: number[]
}

export interface Role extends Stored {
  name: string
  key: string
  /** Menus and actions by code, such as TenantStore and TenantStoreAdd. */
  rights: string[]
}

/** A salesman without an account; those with one stand among the accounts. */
export interface SalesmanRecord extends Stored {
  realName: string
  nickname: string
  username: string
  mobile: string
  status: number
}

/** What the shop tells about itself. */
export interface ShopRecord {
  name: string
  logo: string
  businessPattern: string
  industryId: number
  headerPhone: string
  headerRegion: string
  headerAddress: string
}

export const newSystemSetting = (): SystemSetting => ({
  enableBatch: 0,
  enableShelfLife: 0,
  enableSerial: 0,
  enableStaffCustomerLink: 0,
  enableDualIdentity: 0,
  quoteRefLatest: 0,
  quoteRefCost: 0,
  quoteRefPurchase: 0,
  quoteRefHistory: 0,
  autoApplyCustomerQuote: 0,
  hideQuoteDefault: 0,
  allowNegativeStock: 0,
  enableUnitDiscount: 0,
  lowPriceAlert: 0,
  mergeSameBarcode: 0,
  saleFullPayment: 0,
  purchaseFullPayment: 0,
  showGrossProfit: 0,
  showShipStatus: 0,
  autoAddProductOnOrder: 0,
  priceDecimals: 2,
  quantityDecimals: 2,
  saleWipeZeroType: 1,
})

export const newPointsSetting = (): PointsSetting => ({
  enableConsumeCredit: 0,
  consumeFullAmount: 0,
  consumeGiveCredit: 0,
})
