import type { LoginResult, UserInfo } from '@/api/records/account'
import { STORAGE_KEYS } from '@/config'
import { emitAppEvent } from '@/platform/events'
import { showToast } from '@/platform/feedback'
import { relaunch, topPage } from '@/platform/pages'
import { clearAllCache } from './app-cache'
import { clearHalfHourCache } from './half-hour-cache'
import { markSignOut } from './run-log'
import { readStorage, readStoredJson, removeStorageKey, writeStorage } from './storage'

/** Sent on the application's channel whenever somebody has signed in. */
export const SIGNED_IN = 'signed-in'
export const SESSION_EXPIRED = '登录已失效，请重新登录'

let accessToken = ''
let user: UserInfo | null = null
let lastReturnToLogin = 0

const readExpiry = (key: string): number => Math.max(0, Number(readStorage(key)) || 0)

/** Seconds from now; 0 or less means no expiry. */
function writeExpiry(key: string, seconds: number) {
  if (seconds > 0) writeStorage(key, String(Date.now() + seconds * 1000))
  else removeStorageKey(key)
}

/** What was read, or ticked to be handled in the next step, belongs to who was in. */
function clearCaches() {
  clearAllCache()
  clearHalfHourCache()
  removeStorageKey(STORAGE_KEYS.sharePicks)
  removeStorageKey(STORAGE_KEYS.warningIds)
}

export function saveLoginResult(result: LoginResult | null) {
  if (!result) return
  if (readAccessToken()) markSignOut()
  accessToken = result.accessToken ?? ''
  writeStorage(STORAGE_KEYS.token, accessToken)
  writeStorage(STORAGE_KEYS.refreshToken, result.refreshToken ?? '')
  writeExpiry(STORAGE_KEYS.tokenExpireAt, result.expiresIn ?? 0)
  writeExpiry(STORAGE_KEYS.refreshExpireAt, result.refreshExpiresIn ?? 0)
  clearCaches()
  const { tenantId, userId, userType, mobile, realName, name, roleKey } = result
  writeUserInfo({ tenantId, userId, userType, mobile, realName, name, roleKey })
  emitAppEvent(SIGNED_IN)
}

/** A refreshed access token; without a lifetime the stored expiry stays. */
export function saveAccessToken(token: string, expiresIn: number) {
  accessToken = token
  writeStorage(STORAGE_KEYS.token, token)
  if (expiresIn > 0) writeExpiry(STORAGE_KEYS.tokenExpireAt, expiresIn)
}

export function readAccessToken(): string {
  accessToken ||= readStorage(STORAGE_KEYS.token)
  return accessToken
}

export const readRefreshToken = (): string => readStorage(STORAGE_KEYS.refreshToken)

const hasPassed = (expiry: number) => expiry > 0 && Date.now() >= expiry

export const isRefreshExpired = (): boolean => hasPassed(readExpiry(STORAGE_KEYS.refreshExpireAt))

/** Whether someone is signed in; a sign-in that ran out for good is cleared on the way. */
export function isLoggedIn(): boolean {
  if (!readAccessToken()) return false
  if (!hasPassed(readExpiry(STORAGE_KEYS.tokenExpireAt))) return true
  if (readRefreshToken() && !isRefreshExpired()) return true
  clearSession()
  return false
}

/** What nearly every screen asks first when it is shown. */
export function requireLogin(): boolean {
  if (isLoggedIn()) return true
  expireSession(SESSION_EXPIRED)
  return false
}

/** A shared link is open to everybody, also to those whose sign-in has run out. */
const isOnPublicPage = () => topPage()?.settings.isPublic ?? false

/** Ends the sign-in, says so and returns to the login page, once for a burst of refused calls. */
export function expireSession(message: string) {
  clearSession()
  if (isOnPublicPage()) return
  showToast(message || SESSION_EXPIRED)
  const now = Date.now()
  if (now - lastReturnToLogin < 1500) return
  lastReturnToLogin = now
  setTimeout(() => {
    if (!isOnPublicPage()) void relaunch('/pages/login/login')
  }, 600)
}

export function readUserInfo(): UserInfo | null {
  user ??= readStoredJson<UserInfo>(STORAGE_KEYS.userInfo)
  return user
}

export function writeUserInfo(value: UserInfo | null) {
  user = value
  if (value) writeStorage(STORAGE_KEYS.userInfo, JSON.stringify(value))
  else removeStorageKey(STORAGE_KEYS.userInfo)
}

/** Adds a profile to the stored user; the profile wins on equal names. */
export function mergeUserInfo(profile: Partial<UserInfo> | null) {
  if (profile) writeUserInfo({ ...readUserInfo(), ...profile })
}

/** Loads a profile into the stored user, unless somebody else has signed in meanwhile. */
export async function refreshUserInfo(load: () => Promise<Partial<UserInfo> | null>) {
  const signIn = readRefreshToken()
  const profile = await load()
  if (readRefreshToken() !== signIn) return null
  mergeUserInfo(profile)
  return profile
}

/** Forgets the sign-in on this device; the device's own settings stay. */
export function clearSession() {
  if (readAccessToken()) markSignOut()
  accessToken = ''
  user = null
  const { token, refreshToken, tokenExpireAt, refreshExpireAt, userInfo, tenantList } = STORAGE_KEYS
  for (const key of [token, refreshToken, tokenExpireAt, refreshExpireAt, userInfo, tenantList]) {
    removeStorageKey(key)
  }
  clearCaches()
}
