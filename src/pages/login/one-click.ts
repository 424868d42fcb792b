import { onScopeDispose } from 'vue'
import { appPhoneLogin } from '@/api/auth'
import type { LoginResult } from '@/api/records'
import { carrierErrorCode, CARRIER_CANCELLED, carrierSignIn, type CarrierNumber } from '@/platform/carrier'
import { onceAppEvent } from '@/platform/events'
import { hideLoading, showToast } from '@/platform/feedback'
import { topPage, usePage } from '@/platform/pages'
import { openPage, showTimedLoading } from '@/utils/navigation'
import { enqueueTick } from '@/utils/tick'
import { chooseTenant, dispatchLoginResult } from './sign-in'

/** What the dialog hands back. */
export const AUTH_SUCCESS = 'oneclick-auth-success'
export const AUTH_CLOSE = 'oneclick-auth-close'

export interface OneClickAuth {
  accessToken: string
  openId: string
}

/** How long the phone may take to tell its number before it can be asked again. */
const WAIT = 8000

/** The carrier's one-click sign-in as the login page runs it; one for each page. */
export function useOneClick(loginType: () => number, completeSignIn: (result: LoginResult) => void) {
  const page = usePage()
  let isBusy = false
  /** When the phone was asked for its number; 0 once that came to an end. */
  let askedAt = 0
  /** Held for the life of the page: a second try needs no new pre-sign-in. */
  let held: CarrierNumber | null = null
  let stopListening = () => {}
  onScopeDispose(() => stopListening())

  function finish() {
    askedAt = 0
    hideLoading()
  }

  function openSmsLogin() {
    finish()
    showToast('一键登录暂不可用，请手动输入手机号')
    void openPage('pages/login/verify-phone', { action: 'sms_login', loginType: loginType() })
  }

  /** One pair of ears: a dialog's answer must not sign in twice, nor on a login page that is gone. */
  function listen() {
    stopListening()
    const offs = [
      onceAppEvent(AUTH_SUCCESS, (value) => {
        const { accessToken, openId } = value as OneClickAuth
        if (accessToken && openId) void oneClickPhoneLogin(accessToken, openId)
        else showToast('授权异常，请改用验证码登录')
      }),
      onceAppEvent(AUTH_CLOSE, hideLoading),
    ]
    stopListening = () => offs.forEach((off) => off())
  }

  async function startOneClick() {
    if (askedAt && performance.now() - askedAt < WAIT) return
    const mine = (askedAt = performance.now())
    showTimedLoading('正在获取本机号码...', false, WAIT)
    const carrier = carrierSignIn()
    if (!carrier) return openSmsLogin()
    listen()
    if (held && carrier.isPreLoginValid()) return openOneClickDialog(held)
    /** The phone may answer when the user has long gone another way. */
    const answer = (act: () => void) =>
      enqueueTick(() => {
        if (mine === askedAt) (topPage() === page ? act : finish)()
      })
    try {
      const number = await carrier.preLogin()
      held = number
      answer(() => (number.number ? void openOneClickDialog(number) : openSmsLogin()))
    } catch (error) {
      const code = carrierErrorCode(error)
      console.warn('[oneclick] preLogin', code)
      answer(code === CARRIER_CANCELLED ? finish : openSmsLogin)
    }
  }

  async function openOneClickDialog({ number, slogan, privacyName, privacyLink }: CarrierNumber) {
    const isOpen = await openPage('pages/login/oneclick-auth', {
      number,
      slogan,
      name: privacyName,
      link: privacyLink,
    })
    enqueueTick(() => {
      finish()
      if (!isOpen) showToast('一键登录打开失败，请改用验证码登录')
    })
  }

  async function oneClickPhoneLogin(accessToken: string, openId: string, tenantId = 0) {
    if (isBusy) return
    isBusy = true
    showTimedLoading('登录中...')
    try {
      const result = await appPhoneLogin(accessToken, openId, loginType(), tenantId)
      hideLoading()
      if (!result || result.needSelectTenant) isBusy = false
      void dispatchLoginResult(
        page,
        result,
        (tenants) => chooseTenant(tenants, (id) => oneClickPhoneLogin(accessToken, openId, id)),
        completeSignIn,
      )
    } catch (error) {
      isBusy = false
      hideLoading()
      console.warn('[appPhoneLogin] error', error)
      showToast('登录失败，请稍后重试或改用验证码登录')
    }
  }

  return startOneClick
}
