/*
 * Words the state and the time of shares. Both functions take the present moment as a parameter,
 * so that a caller can fix it.
 */
import type { ShareRecord } from '@/api/records'
import { formatDay, formatDateFromSeconds, formatTimeFromSeconds } from '@/utils/dates'

export const shareTabs = [
  { label: '全部', value: -1 },
  { label: '有效', value: 1 },
  { label: '已取消', value: 0 },
]

/** An expired share stays valid for the service until it is cancelled. */
export function shareState({ status, expireAt }: Partial<ShareRecord>, now = Date.now()) {
  // Cancelled goes before expired, so the expiry counts only for status 1.
  if (status !== 1) return { mark: 'off', text: '已取消' } as const
  const isExpired = !!expireAt && expireAt > 0 && expireAt * 1000 < now
  return isExpired ? ({ mark: 'wait', text: '已过期' } as const) : ({ mark: 'done', text: '有效' } as const)
}

/** 09:05 today, 03-07 this year, else 2025-03-07. */
export function formatRecentTime(seconds: number | undefined, now = new Date()): string {
  const day = formatDateFromSeconds(seconds)
  // Dropping 11 characters cuts the date and the space after it, leaving "09:05".
  if (day === formatDay(now)) return formatTimeFromSeconds(seconds).slice(11)
  return day.startsWith(`${now.getFullYear()}-`) ? day.slice(5) : day
}
