import { onScopeDispose } from 'vue'
import { isPageVisible, onPageHide, onPageShow, topPage, usePage } from '@/platform/pages'
import { lastActed } from '@/platform/taps'
import { today } from './dates'
import { clearHalfHourCacheDomain } from './half-hour-cache'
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
  | 'share'
  | 'device'

/** How often each domain was written since the program started. */
const writes = new Map<DataDomain, number>()
let writtenAt = -Infinity
/** A hurried thumb taps on for so long after a save. */
const HURRY = 1000
const listeners = new Set<() => void>()

/** Something of this domain was written: what is held of it is obsolete. */
export function markDomainDirty(domain: DataDomain) {
  clearHalfHourCacheDomain(domain)
  writes.set(domain, countWrites([domain]) + 1)
  writtenAt = Date.now()
  for (const listener of listeners) listener()
}

/** Whether what is read now is read because of a write, not because the user has asked for it. */
export const followsWrite = () => lastActed() < writtenAt + HURRY

export const countWrites = (domains: DataDomain[]): number =>
  domains.reduce((sum, domain) => sum + (writes.get(domain) ?? 0), 0)

/**
 * Tells whether something of these domains was written since the last load was sent. A new day makes everything
 * obsolete that is said of "today".
 */
export function watchWrites(domains: DataDomain[]) {
  const state = () => `${today()} ${countWrites(domains)}`
  let seen = ''
  let asked = countWrites(domains)
  let held = asked
  return {
    isBehind: () => seen !== state(),
    sent() {
      seen = state()
      asked = countWrites(domains)
    },
    /** What was sent for is shown from now on. */
    came: () => void (held = asked),
    /** What was sent for did not come: the next chance is taken. */
    missed: () => void (seen = ''),
    /** What is shown was read before the latest write. */
    isObsolete: () => held !== countWrites(domains),
  }
}

/** A window that stays in sight past midnight goes on to the new day by itself. */
export function watchDays() {
  let day = today()
  setInterval(() => {
    if (day === today()) return
    day = today()
    for (const listener of listeners) listener()
  }, 60000)
}

/**
 * Keeps what a page shows up to date. `refresh` is called whenever the page is behind: with its first show, when
 * it is returned to, and at once if something is written while it is in sight. A page needs no call of its own
 * after a write. Others write too, so coming back to the front refreshes as well; `always` does with every show.
 */
export function useFreshness(isBehind: () => boolean, refresh: () => void, always = false) {
  const page = usePage()
  let wasInBackground = false
  let timer: ReturnType<typeof setTimeout> | undefined

  // A page that is opened over this one is on the stack a moment later.
  onPageHide(() => queueMicrotask(() => (wasInBackground = topPage() === page)))
  onPageShow(() => {
    if (requireLogin() && (always || wasInBackground || isBehind())) refresh()
    wasInBackground = false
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
}
