/*
 * Describes customers and suppliers, which share one record shape but stand in two tables, and the
 * reference by which documents point to them.
 */
import type { PartyAddress } from '@/api/records'
import type { Stored } from './table'

/**
 * `Books.party` looks up every kind but `customer` among the suppliers, so a third kind needs its
 * own branch there.
 */
export type PartyKind = 'customer' | 'supplier'

export interface PartyRef {
  kind: PartyKind
  id: number
}

/** A customer or supplier; what only customers have stays empty with suppliers. */
export interface PartyRecord extends Stored {
  name: string
  contact: string
  mobile: string
  email: string
  province: string
  city: string
  district: string
  address: string
  taxNo: string
  fax: string
  bankName: string
  bankAccount: string
  birthday: string
  wechat: string
  qq: string
  remark: string
  categoryId: number
  priceLevelId: number
  discount: number
  salesmanIds: number[]
  source: number
  status: number
  initialDebt: number
  initialPoints: number
  addressList: (PartyAddress & { id: number })[]
}
