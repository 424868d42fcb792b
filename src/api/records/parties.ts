import type { Flag, Named, Paging } from './common'

/** Where goods are delivered to. */
export interface PartyAddress {
  /** 0 for a new one; the forms of parties leave it out. */
  id?: number
  receiver: string
  receiverPhone: string
  province: string
  city: string
  district: string
  detailAddress: string
  isDefault: Flag
  sort: number
}

/** What customers and suppliers have in common. */
export interface Party extends Named {
  contact: string
  mobile: string
  email: string
  province: string
  city: string
  district: string
  address: string
  fax: string
  bankName: string
  bankAccount: string
  /** YYYY-MM-DD or empty. */
  birthday: string
  wechat: string
  qq: string
  remark: string
  categoryId: number
  categoryName: string
  /** 1 was made by the system, such as the walk-in customer. */
  source: number
  status: Flag
  /** The opening debt; `debtAmount` is what is open now. */
  initialDebt: number
  debtAmount: number
}

export interface Customer extends Party {
  taxNo: string
  priceLevelId: number
  priceLevelName: string
  /** Percent charged: 100 is no discount. */
  discount: number
  salesmanIds: number[]
  salesmanNames: string
  advanceAmount: number
  initialPoints: number
}

export interface CustomerView extends Customer {
  addressList: PartyAddress[]
  trade: {
    saleAmount: number
    orderCnt: number
    /** YYYY-MM-DD, empty when there is none. */
    lastSaleDate: string
    lastPayDate: string
  }
}

export type Supplier = Party

export interface SupplierView extends Supplier {
  addressList: PartyAddress[]
}

type SentPartyFields =
  | 'name'
  | 'categoryId'
  | 'contact'
  | 'mobile'
  | 'email'
  | 'province'
  | 'city'
  | 'district'
  | 'address'
  | 'fax'
  | 'bankName'
  | 'bankAccount'
  | 'birthday'
  | 'wechat'
  | 'qq'
  | 'remark'
  | 'status'

export type SupplierBody = Pick<SupplierView, SentPartyFields | 'addressList'> & {
  /** Only when editing. */
  id?: number
  /** The opening debt, only for a new one. */
  debtAmount?: number
}

export type CustomerBody = Pick<
  CustomerView,
  | SentPartyFields
  | 'id'
  | 'priceLevelId'
  | 'discount'
  | 'initialPoints'
  | 'debtAmount'
  | 'taxNo'
  | 'salesmanIds'
  | 'addressList'
>

export interface PriceLevel extends Named {
  sort: number
  status: Flag
  source: number
}

export interface PartyQuery extends Paging {
  name?: string
  keyword?: string
  status?: number
  includeSystem?: Flag
  hideDisabled?: Flag
  hideNoDebt?: Flag
}

export interface CustomerQuery extends PartyQuery {
  priceLevelId?: number
  salesmanId?: number
}

export interface SupplierQuery extends PartyQuery {
  categoryId?: number
}
