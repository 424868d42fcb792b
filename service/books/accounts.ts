import type { QuickFunction, UserPreference } from '@/api/records'
import type { Stored } from './table'

export const MAIN = 1
export const STAFF = 2

/** Someone who signs in: a mobile number joined to a tenant. */
export interface Account extends Stored {
  tenantId: number
  /** 1 main account, 2 staff. */
  type: number
  realName: string
  nickname: string
  username: string
  mobile: string
  status: number
  roleId: number
  /** The stores and warehouses it may use; null = all of them, later ones too. */
  storeIds: number[] | null
  warehouseIds: number[] | null
  /** Digest of the password; empty = signs in by code only. */
  password: string
  preference: UserPreference
  /** Null until the user arranges them. */
  quickFunctions: QuickFunction[] | null
}

export const newPreference = (): UserPreference => ({
  saleOrderDefaultDate: 1,
  defaultStoreId: 0,
  enableDefaultWarehouse: 0,
  defaultWarehouseId: 0,
  enableDefaultReceiptAccount: 0,
  defaultReceiptAccountId: 0,
})

/** The names under which someone appears; an empty one is null, so that readers take the next. */
export function personNames(person: {
  realName: string
  nickname: string
  username: string
  mobile: string
}) {
  return {
    realName: person.realName || null,
    nickname: person.nickname || null,
    username: person.username,
    mobile: person.mobile,
    name: person.realName || person.nickname || person.username,
  }
}
