import { getProfile } from '@/api/auth'
import type { LoginResult, TenantItem } from '@/api/records'
import { STORAGE_KEYS } from '@/config'
import { chooseAction, showToast } from '@/platform/feedback'
import { relaunch, topPage, whenOnTop, type Page } from '@/platform/pages'
import { loadPerms } from '@/store/perm'
import { isSignInRefused } from '@/utils/request'
import { refreshUserInfo, saveLoginResult } from '@/utils/session'
import { writeStorage } from '@/utils/storage'
import { pause } from '@/utils/tick'

/** Tells a sign-in from the question which tenant to sign into, for the page that asked. */
export async function dispatchLoginResult(
  page: Page,
  result: LoginResult | null,
  onTenantChoice: (tenants: TenantItem[] | undefined) => void,
  onSuccess: (result: LoginResult) => void,
) {
  // Who left the page, or came in another way meanwhile, is not signed in by a late reply; who reads the
  // agreements is not torn away from them.
  if (!result || !(await whenOnTop(page))) return
  if (result.needSelectTenant === true) onTenantChoice(result.tenantList)
  else onSuccess(result)
}

/** Lets the user choose among the tenants of the number; dismissing the sheet does nothing. */
export async function chooseTenant(tenants: TenantItem[] | undefined, onPick: (tenantId: number) => void) {
  if (!tenants?.length) return showToast('未获取到可登录的租户')
  writeStorage(STORAGE_KEYS.tenantList, JSON.stringify(tenants))
  const names = tenants.map((tenant) => tenant.name || `租户${tenant.tenantId}`)
  const picked = tenants[await chooseAction(names, '该手机号关联多个租户，请选择')]
  if (picked) onPick(picked.tenantId ?? 0)
}

/** Calls without a sign-in keep silent when the service answers as to one that has run out. */
export function tellRefusal(error: unknown) {
  if (isSignInRefused(error)) showToast(error.message)
}

const HOME = 'pages/index/index'
let isEntering = false

/** How every sign-in ends: stored, announced, and on to the home tab without waiting for the details. */
export async function enterSignedIn(result: LoginResult, text = '登录成功') {
  // Of two ways taken at once, the first that gets in counts.
  if (isEntering) return
  isEntering = true
  saveLoginResult(result)
  refreshUserInfo(getProfile).catch((error: unknown) => console.warn('[getProfile] error', error))
  void loadPerms(true)
  showToast(text, { icon: 'success' })
  await pause(600)
  if (topPage()?.route !== HOME) await relaunch(`/${HOME}`)
  isEntering = false
}
