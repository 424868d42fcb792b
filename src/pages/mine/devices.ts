/*
 * Turns the service's sign-in records into rows that can be shown as they are. decorateDeviceRows
 * drops null records, keeps the order and fills each unknown with a text of its own, and
 * formatSignInTime words the moment by the current year.
 */
import type { SignedInDevice } from '@/api/auth'
import { formatDay, two } from '@/utils/dates'
import { decodeQueryValue } from '@/utils/navigation'

export interface DeviceRow extends SignedInDevice {
  current: boolean
  typeText: string
  deviceText: string
  ipText: string
  timeText: string
  iconText: string
}

const types: Record<string, string> = { mp: '微信小程序', h5: '手机浏览器', web: '电脑网页' }

/** This year's sign-ins by the minute, older ones by the day. */
function formatSignInTime(seconds: number | undefined): string {
  // A time of 0 counts as unknown, so 1970 is never shown.
  if (!seconds) return '未知时间'
  // The service counts in seconds, Date in milliseconds.
  const time = new Date(seconds * 1000)
  const day = formatDay(time)
  if (time.getFullYear() !== new Date().getFullYear()) return day
  // Cuts the year and its dash: "2026-03-14" becomes "03-14", then "09:05" follows.
  return `${day.slice(5)} ${two(time.getHours())}:${two(time.getMinutes())}`
}

export const decorateDeviceRows = (list: Array<SignedInDevice | null> | null | undefined): DeviceRow[] =>
  (list ?? [])
    .filter((device) => device !== null)
    .map((device) => {
      // A missing or unlisted client type falls back to the phone app.
      const typeText = types[device.clientType ?? ''] ?? '手机 App'
      const name = device.deviceName ?? ''
      return {
        ...device,
        current: device.current === true,
        typeText,
        deviceText: decodeQueryValue(name) || name || typeText,
        ipText: device.ip || '未知',
        timeText: formatSignInTime(device.loginAt),
        iconText: typeText.slice(0, 1),
      }
    })
