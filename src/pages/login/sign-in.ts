import { getProfile } from '@/api/auth'
import type { LoginResult, TenantItem } from '@/api/records'
import { STORAGE_KEYS } from '@/config'
import { chooseAction, showToast } from '@/platform/feedback'
import { relaunch } from '@/platform/pages'
import { loadPerms } from '@/store/perm'
import { mergeUserInfo, saveLoginResult } from '@/utils/session'
import { writeStorage } from '@/utils/storage'

/** Tells a sign-in from the question which tenant to sign into. */
export function dispatchLoginResult(
  result: LoginResult | null,
  onTenantChoice: (tenants: TenantItem[] | undefined) => void,
  onSuccess: (result: LoginResult) => void,
) {
  if (!result) return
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

/** How every sign-in ends: stored, announced, and on to the home tab without waiting for the details. */
export function enterSignedIn(result: LoginResult, text = '登录成功') {
  saveLoginResult(result)
  getProfile().then(mergeUserInfo, (error: unknown) => console.warn('[getProfile] error', error))
  void loadPerms(true)
  showToast(text, { icon: 'success' })
  setTimeout(() => void relaunch('/pages/index/index'), 600)
}
