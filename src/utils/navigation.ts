import { hideLoading, showLoading } from '@/platform/feedback'
import { goBack, pageStack, replacePage, switchTab, topPage } from '@/platform/pages'

export function goBackOrHome() {
  void (pageStack().length > 1 ? goBack() : switchTab('/pages/index/index'))
}

/** Back to the nearest open page of that route; without one, the url takes the present page's place. */
export function goBackToPage(url: string | null) {
  if (!url) return
  const route = url.replace(/^\//, '').split('?')[0]
  const stack = pageStack()
  const place = stack.findLastIndex((page) => page.route === route)
  if (place < 0) void replacePage(url)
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
