import { onScopeDispose } from 'vue'
import { isPageVisible, onPageShow, usePage } from '@/platform/pages'
import { clearHalfHourCacheDomain } from './half-hour-cache'
import { Unwanted } from './request-gate'
import { requireLogin } from './session'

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

/** How often each domain was written since the program started. */
const writes = new Map<DataDomain, number>()
const listeners = new Set<() => void>()

/** Something of this domain was written: what is held of it is obsolete. */
export function markDomainDirty(domain: DataDomain) {
  clearHalfHourCacheDomain(domain)
  writes.set(domain, countWrites([domain]) + 1)
  for (const listener of listeners) listener()
}

export const countWrites = (domains: DataDomain[]): number =>
  domains.reduce((sum, domain) => sum + (writes.get(domain) ?? 0), 0)

/**
 * Keeps what a page shows of some domains up to date. `refresh` is called with the page's first show, and
 * whenever one of them was written since the last load was sent: at once while the page is in sight, else as it
 * is shown again (with `always`, whenever it is shown). So a page needs no call of its own after a write.
 */
export function useFreshness(domains: DataDomain[], refresh: () => void, always = false) {
  const page = usePage()
  /** The count at which the last load was sent. */
  let seen = -1
  let timer: ReturnType<typeof setTimeout> | undefined
  const isBehind = () => seen !== countWrites(domains)

  onPageShow(() => {
    if (requireLogin() && (always || isBehind())) refresh()
  })
  // One write marks several domains.
  const listen = () => {
    clearTimeout(timer)
    timer = setTimeout(() => isPageVisible(page) && isBehind() && refresh())
  }
  listeners.add(listen)
  onScopeDispose(() => {
    listeners.delete(listen)
    clearTimeout(timer)
  })

  return {
    /** Every load of what the page shows goes through here; one that fails is made up for with the next show. */
    async track<T>(load: () => Promise<T>): Promise<T> {
      const sent = (seen = countWrites(domains))
      try {
        return await load()
      } catch (error) {
        // A load that left the queue made room for a later one.
        if (seen === sent && !(error instanceof Unwanted)) seen = -1
        throw error
      }
    },
  }
}
