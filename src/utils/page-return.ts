import { pageStack, topPage, type Page } from '@/platform/pages'
import { clearHalfHourCacheDomain } from './half-hour-cache'

export type DataDomain =
  | 'sale'
  | 'purchase'
  | 'goods'
  | 'stock'
  | 'home'
  | 'pick'
  | 'customer'
  | 'supplier'
  | 'funds'
  | 'shop'
  | 'print'

const dirty = new Set<DataDomain>()
/** How deep the stack was while something lay over the page. */
const depths = new WeakMap<Page, number>()

/** Something of this domain was written: what is held of it is obsolete. */
export function markDomainDirty(domain: DataDomain) {
  clearHalfHourCacheDomain(domain)
  dirty.add(domain)
}

/** True once after a write: the first screen that asks reloads. */
export const consumeDomainDirty = (domain: DataDomain): boolean => dirty.delete(domain)

/** Called as the page is hidden. The page that opens over it is not on the stack yet, so it is counted in. */
export function rememberPageDepth() {
  const page = topPage()
  if (page) depths.set(page, pageStack().length + 1)
}

/** True when the page is shown again after it was hidden, false on its first show. */
export function isReturnedToPage(): boolean {
  const page = topPage()
  return page !== undefined && pageStack().length < (depths.get(page) ?? 0)
}
