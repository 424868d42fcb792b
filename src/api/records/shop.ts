import type { Flag, Named, Paging, Region } from './common'

export interface Store extends Named {
  province: string
  city: string
  district: string
  address: string
  phone: string
  remark: string
  status: Flag
  /** 1 直营, 2 加盟. */
  storeType: number
}

export interface Warehouse extends Named {
  status: Flag
  /** 2 is a store's own stock, 1 an ordinary one. */
  warehouseType: number
  storeId: number
  storeNames: string
  contact: string
  mobile: string
  remark: string
}

export interface WarehouseView {
  /** Ids joined by ",". */
  storeIds: string
  /** `status` -1 is deleted. */
  storeList: Array<Named & { status: number }>
}

/** Someone who may stand on a document; readers take the first name that is there. */
export interface Person {
  id: number
  realName: string | null
  nickname: string | null
  username: string
  mobile: string
  name: string
}

export interface Staff extends Person {
  /** 1 main account, 2 staff. */
  type: number
  status: Flag
  roleId: number
  roleName: string
  storeNames: string
  warehouseNames: string
}

export type Salesman = Person

export interface ShopInfo extends Named {
  logo: string
  mobile: string
  businessPattern: string
  industryId: number
  industryName: string
  headerPhone: string
  /** Province, city and district joined by ",". */
  headerRegion: string
  headerAddress: string
  industryList?: Named[]
  areaTree?: Region[]
}

export type ShopInfoBody = Partial<
  Pick<
    ShopInfo,
    'name' | 'logo' | 'businessPattern' | 'industryId' | 'headerPhone' | 'headerRegion' | 'headerAddress'
  >
>

export interface SystemSetting {
  enableBatch: Flag
  enableShelfLife: Flag
  enableSerial: Flag
  enableStaffCustomerLink: Flag
  /** One party may be customer and supplier. */
  enableDualIdentity: Flag
  enableUnitDiscount: Flag
  lowPriceAlert: Flag
  saleFullPayment: Flag
  purchaseFullPayment: Flag
  showGrossProfit: Flag
  allowNegativeStock: Flag
  quoteRefLatest: Flag
  quoteRefCost: Flag
  quoteRefPurchase: Flag
  quoteRefHistory: Flag
  hideQuoteDefault: Flag
  mergeSameBarcode: Flag
  autoAddProductOnOrder: Flag
  showShipStatus: Flag
  autoApplyCustomerQuote: Flag
  priceDecimals: number
  quantityDecimals: number
  /** 1 off with the fen, 2 with the jiao, 3 round to the jiao, 4 to the yuan. */
  saleWipeZeroType: number
}

export interface UserPreference {
  /** 1 today, 2 the day before, 3 the day after. */
  saleOrderDefaultDate: number
  defaultStoreId: number
  enableDefaultWarehouse: Flag
  defaultWarehouseId: number
  enableDefaultReceiptAccount: Flag
  defaultReceiptAccountId: number
}

export interface PointsSetting {
  enableConsumeCredit: Flag
  consumeFullAmount: number
  consumeGiveCredit: number
}

export interface WarehouseQuery extends Paging {
  name?: string
  includeStore?: Flag
  storeId?: number
  status?: number
}

/** `id` 0 for a new one. */
export type WarehouseBody = Pick<Warehouse, 'id' | 'name' | 'contact' | 'mobile' | 'status' | 'remark'> & {
  /** Ids of the linked stores joined by ",". */
  storeIds: string
}

/** `id` 0 for a new one, which alone brings a password. */
export interface StaffBody {
  id: number
  mobile: string
  /** The SMS code for the number; may be empty. */
  code: string
  realName: string
  nickname: string
  roleId: number
  status: Flag
  password?: string
}
