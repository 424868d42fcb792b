import { relaunch, switchTab, usePage } from '@/platform/pages'
import { decodeQueryValue } from '@/utils/navigation'
import { ServiceError } from '@/utils/request'
import { isLoggedIn } from '@/utils/session'

/** The code that a shared page was opened with; a card in a chat calls it otherwise. */
export function useShareCode(): string {
  const { c, scene = '' } = usePage().query
  return c || decodeQueryValue(scene)
}

/** The link was cancelled, has expired or never was. */
export const isLinkClosed = (error: unknown): boolean => error instanceof ServiceError && error.code === 10011

/** Out of a shared page: it was opened from outside, and may have none below it. */
export async function leaveSharedPage() {
  if (!isLoggedIn()) return relaunch('/pages/login/login')
  return (await switchTab('/pages/index/index')) || relaunch('/pages/index/index')
}
