import { get, post, type Extra } from './call'
import type { LoginResult, Profile } from './records'

/** 1 main account, 2 staff. */
export type LoginType = number

/** Sign-in calls carry no token and send a form. */
const open = <T>(url: string, data: object = {}, extra: Extra = {}) =>
  post<T>(url, data, { auth: false, form: true, ...extra })
const chosen = (tenantId: number) => (tenantId > 0 ? { tenantId } : {})

export const login = (
  mobile: string,
  password: string,
  loginType: LoginType = 1,
  tenantId = 0,
  extra: Extra = {},
) =>
  open<LoginResult | null>('/tenant/auth/login', { mobile, password, loginType, ...chosen(tenantId) }, extra)

/** Scenes: "register", "reset", "login", "change". */
export const sendSmsCode = (mobile: string, scene: string) => open('/tenant/auth/sms/send', { mobile, scene })

export const smsLogin = (mobile: string, code: string, loginType: LoginType = 1, tenantId = 0) =>
  open<LoginResult | null>('/tenant/auth/sms/login', { mobile, code, loginType, ...chosen(tenantId) })

/** Signs into the demo tenant. */
export const trialLogin = () => open<LoginResult | null>('/tenant/auth/trial/login')

/** Signs in with what the carrier gave for the phone's own number. */
export const appPhoneLogin = (accessToken: string, openId: string, loginType: LoginType, tenantId = 0) =>
  open<LoginResult | null>('/tenant/auth/app/phone/login', {
    access_token: accessToken,
    openid: openId,
    loginType,
    ...chosen(tenantId),
  })

/** Proves a number; the ticket stands for the proof. */
export const verifySmsCode = (mobile: string, code: string, scene: string) =>
  open<{ ticket?: string } | null>('/tenant/auth/sms/verify', { mobile, code, scene })

export const register = (name: string, mobile: string, password: string, ticket: string) =>
  open<LoginResult | null>('/tenant/auth/register', { name, mobile, password, ...(ticket ? { ticket } : {}) })

export const resetPassword = (mobile: string, password: string, code: string, ticket: string) =>
  open('/tenant/auth/password/reset', { mobile, password, ...(ticket ? { ticket } : code ? { code } : {}) })

export const changePassword = (body: {
  mode: 'password' | 'sms'
  newPassword: string
  oldPassword?: string
  mobile?: string
  code?: string
}) => post('/tenant/auth/password/change', body, { form: true })

export interface SignedInDevice {
  sessionId: string
  clientType?: string
  deviceName?: string
  ip?: string
  loginAt?: number
  current?: boolean
}

export const fetchDevices = () => get<{ list?: Array<SignedInDevice | null> } | null>('/tenant/auth/devices')

/** Signs out one device, or with an empty id every other one. */
export const kickDevice = (sessionId: string, kickAll: boolean) =>
  post('/tenant/auth/device/kick', { sessionId, kickAll })

export const logout = () => post('/tenant/auth/logout', {}, { form: true })

export const getProfile = () => get<Profile | null>('/tenant/auth/profile')

/** A node of the permission tree: a menu (type 1 or 2) or an action within one (3). */
export interface MenuNode {
  name?: string
  type?: number
  children?: Array<MenuNode | null>
}

/** What the user may do. */
export const fetchMenuTree = () => get<MenuNode[] | { list?: MenuNode[] } | null>('/tenant/menu/tree')
