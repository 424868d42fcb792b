/** One tenant that a mobile number belongs to. */
export interface TenantItem {
  tenantId?: number
  name?: string
}

/** The reply of every sign-in call: a sign-in, or the tenants to choose from. */
export interface LoginResult {
  accessToken?: string
  refreshToken?: string
  /** Seconds; 0 or less is no expiry. */
  expiresIn?: number
  refreshExpiresIn?: number
  tenantId?: number
  userId?: number
  /** 1 main account, 2 staff. */
  userType?: number
  mobile?: string
  realName?: string
  name?: string
  roleKey?: string
  needSelectTenant?: boolean
  tenantList?: TenantItem[]
}

/** The signed-in account as its owner sees it. */
export interface Profile {
  storeIds?: number[]
  warehouseIds?: number[]
  realName?: string
  name?: string
  mobile?: string
}

/** The signed-in user as the device keeps it. */
export interface UserInfo extends Profile {
  tenantId?: number
  userId?: number
  userType?: number
  roleKey?: string
}
