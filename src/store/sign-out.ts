/*
 * Races the logout call against a four-second timer, then clears session and permissions whether
 * the call succeeded, failed or ran out of time.
 */
import { logout } from '@/api/auth'
import { hideLoading, showLoading, showToast } from '@/platform/feedback'
import { relaunch } from '@/platform/pages'
import { clearSession } from '@/utils/session'
import { resetPermissions } from './perm'

const LOGOUT_WAIT = 4000

/**
 * Stays set until the relaunch begins, so a second call meanwhile returns at once and shows no
 * second farewell.
 */
let isLeaving = false

/** Signs this phone out, with or without the service, and leads to the sign-in page. */
export async function signOut(farewell: string) {
  if (isLeaving) return
  isLeaving = true
  showLoading('正在退出...', true)
  const patience = new Promise((resolve) => setTimeout(resolve, LOGOUT_WAIT))
  try {
    await Promise.race([logout(), patience])
  } catch (error) {
    console.warn('[logout] error', error)
  }
  hideLoading()
  clearSession()
  resetPermissions()
  showToast(farewell)
  setTimeout(() => {
    isLeaving = false
    void relaunch('/pages/login/login')
  }, 400)
}
