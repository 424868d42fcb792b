/*
 * Reads what can be seen before anybody signs in: the site's index, agreements, contacts for
 * customer service and help documents. The calls share one helper, except the one for customer
 * service. Replies may be null and their fields are mostly optional, so a caller has to check both
 * the reply and what is in it.
 */
import { get } from './call'
import type { HelpCategory, HelpDetail, HelpDocument } from './records'

/** What the service publishes to everybody: no token goes along. */
const read = <T>(url: string, params?: object) => get<T | null>(url, params, { auth: false })

/** Any field may be missing. */
export interface SiteIndex {
  tenantSiteName?: string
  siteName?: string
  logo?: string
  smsTestMode?: boolean
  smsTestCode?: string
  icp?: string
}

export const fetchSiteIndex = () => read<SiteIndex>('/site/index')

export const fetchAgreementTitles = () =>
  read<{ list?: Array<{ type?: string; title?: string } | null> }>('/tenant/auth/agreement/titles')
export const fetchAgreement = (type: string) =>
  read<{ title?: string; content?: string }>('/tenant/auth/agreement', { type })

export interface CustomerService {
  enabled?: boolean
  wechat?: string
  phone?: string
  serviceTime?: string
  wxworkQrcode?: string
  qrcode?: string
}

/**
 * Goes around the helper because it also needs `silent`, which the helper has no way to pass.
 */
export const fetchCustomerService = () =>
  get<CustomerService | null>('/tenant/support/customer-service', {}, { auth: false, silent: true })

export const fetchHelpCategories = () => read<{ list?: HelpCategory[] }>('/site/doc/categoryTree')
/** Category 0 is all of them. */
export const fetchHelpDocuments = (categoryId: number) =>
  read<{ list?: HelpDocument[] }>('/site/doc/list', { categoryId })
export const searchHelpDocuments = (keyword: string) =>
  read<{ list?: HelpDocument[] }>('/site/doc/search', { keyword })
/**
 * Even a document that is found may lack fields, hence the Partial.
 */
export const fetchHelpDocument = (slug: string) => read<Partial<HelpDetail>>('/site/doc/detail', { slug })
