import { get, post } from './call'
import type { LoginResult, Profile } from './records'

/** 1 main account, 2 staff. */
export type LoginType = number

/** Sign-in calls carry no token and send a form. */
const open = <T>(url: string, data: object = {}) => post<T>(url, data, { auth: false, form: true })
const chosen = (tenantId: number) => (tenantId > 0 ? { tenantId } : {})

export const login = (mobile: string, password: string, loginType: LoginType = 1, tenantId = 0) =>
  open<LoginResult | null>('/tenant/auth/login', { mobile, password, loginType, ...chosen(tenantId) })

/** Scenes: "register", "reset", "login", "change". */
export const sendSmsCode = (mobile: string, scene: string) => open('/tenant/auth/sms/send', { mobile, scene })

export const smsLogin = (mobile: string, code: string, loginType: LoginType = 1, tenantId = 0) =>
  open<LoginResult | null>('/tenant/auth/sms/login', { mobile, code, loginType, ...chosen(tenantId) })

/** Signs into the demo tenant. */
export const trialLogin = () => open<LoginResult | null>('/tenant/auth/trial/login')

export const logout = () => post('/tenant/auth/logout', {}, { form: true })

export const getProfile = () => get<Profile | null>('/tenant/auth/profile')
