import { hideLoading, showLoading } from '@/platform/feedback'
import { goBack, openUrl, pageStack, replaceUrl, switchTab, topPage } from '@/platform/pages'
import type { Route } from '@/routes'
import { toParamText } from './params'

export type PageQuery = Record<string, string | number | null | undefined>

/** The address of a page. Values are percent-encoded, missing ones left out. */
export function pageUrl(route: Route, query: PageQuery = {}): string {
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => `${key}=${encodeURIComponent(toParamText(value))}`)
  return pairs.length ? `/${route}?${pairs.join('&')}` : `/${route}`
}

/** Opens a page over the present one. */
export const openPage = (route: Route, query?: PageQuery) => openUrl(pageUrl(route, query))

/** Opens a page in place of the present one. */
export const replacePage = (route: Route, query?: PageQuery) => replaceUrl(pageUrl(route, query))

export function goBackOrHome() {
  void (pageStack().length > 1 ? goBack() : switchTab('/pages/index/index'))
}

/** Back to the nearest open page of that route; without one, the url takes the present page's place. */
export function goBackToPage(url: string | null) {
  if (!url) return
  const route = url.replace(/^\//, '').split('?')[0]
  const stack = pageStack()
  const place = stack.findLastIndex((page) => page.route === route)
  if (place < 0) void replaceUrl(url)
  else if (place < stack.length - 1) void goBack(stack.length - 1 - place)
}

/** What the page on top was opened with; empty when the key is missing. It arrives decoded. */
export const readQueryParam = (key: string): string => topPage()?.query[key] ?? ''

export function decodeQueryValue(text: string): string {
  if (!text.includes('%')) return text
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

let loadingTimer: ReturnType<typeof setTimeout> | undefined

/** A loading indicator that hides itself, whatever becomes of the work. */
export function showTimedLoading(title: string, mask = false, durationMs = 1000) {
  clearTimeout(loadingTimer)
  showLoading(title, mask)
  loadingTimer = setTimeout(hideLoading, durationMs)
}
