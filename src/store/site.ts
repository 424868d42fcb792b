import { APP_NAME } from '@/config'
import { fetchAgreementTitles, fetchSiteIndex } from '@/api/site'
import { Unwanted } from '@/utils/request-gate'

const site = { tenantSiteName: '', siteName: '', smsTestMode: false, smsTestCode: '', loaded: false }
const titles = { service: '用户协议', privacy: '隐私条款', loaded: false }

export const getBrandName = (): string => site.tenantSiteName || site.siteName || APP_NAME

/** The code that is valid while the service sends no real SMS. */
export const getSmsTestCode = (): string => (site.smsTestMode ? site.smsTestCode : '')

export const getAgreementTitle = (type: string): string =>
  type === 'privacy' ? titles.privacy : titles.service

/** Loads the site information once a run; a failure leaves the defaults. Gives the brand name. */
export async function loadSiteInfo(): Promise<string> {
  if (site.loaded) return getBrandName()
  try {
    const reply = await fetchSiteIndex()
    for (const key of ['tenantSiteName', 'siteName', 'smsTestCode'] as const) {
      const value = reply?.[key]
      if (typeof value === 'string') site[key] = value
    }
    if (typeof reply?.smsTestMode === 'boolean') site.smsTestMode = reply.smsTestMode
    site.loaded = true
  } catch (error) {
    console.warn('[site info] error', error)
    site.loaded = !(error instanceof Unwanted)
  }
  return getBrandName()
}

/** Loads the agreements' titles once a run; false when the defaults stay after a failure. */
export async function loadAgreementTitles(): Promise<boolean> {
  if (titles.loaded) return true
  try {
    const reply = await fetchAgreementTitles()
    for (const item of Array.isArray(reply?.list) ? reply.list : []) {
      if (typeof item?.title !== 'string' || !item.title) continue
      if (item.type === 'privacy' || item.type === 'service') titles[item.type] = item.title
    }
    return (titles.loaded = true)
  } catch (error) {
    console.warn('[agreement titles] error', error)
    titles.loaded = !(error instanceof Unwanted)
    return false
  }
}
