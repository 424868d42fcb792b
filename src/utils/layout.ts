import { readWindow } from '@/platform/device'

/** 750 design units span the window, whatever the device. */
export const designUnitsToPx = (units: number): number => (units * (readWindow().windowWidth || 375)) / 750

/** Length texts come in design units ("60rpx") or pixels ("44px"); 1rem is 100 units. */
export const toCssLength = (length: string): string =>
  length.endsWith('rpx') ? `${Number.parseFloat(length) / 100}rem` : length

export const getStatusBarHeight = (): number => readWindow().statusBarHeight || 0
export const getSafeAreaBottom = (): number => Math.max(0, readWindow().safeAreaBottom || 0)

/** Where a page's own header begins: 8 px below the status bar, and so many units more. */
export const formatHeaderTop = (units: number): string =>
  `${Math.max(0, getStatusBarHeight() + 8 + designUnitsToPx(units))}px`

export interface LayoutMetrics {
  statusBarHeight: number
  navBarHeight: number
  navPadTop: string
  navBoxHeight: string
  navRightInset: string
  capsuleSafeWidth: string
  tabBarInset: string
}

export const readLayoutMetrics = (): LayoutMetrics => ({
  statusBarHeight: getStatusBarHeight(),
  navBarHeight: 44,
  navPadTop: formatHeaderTop(0),
  navBoxHeight: '44px',
  navRightInset: '0px',
  capsuleSafeWidth: '0px',
  tabBarInset: `${56 + getSafeAreaBottom()}px`,
})

export const formatKeyboardInset = (height: number): string => (height > 0 ? `${height}px` : '0px')

/** The offset of a bar that stands on `base` and rises with the keyboard. */
export function formatKeyboardBottomOffset(height: number, base: string): string {
  const length = base || '0rpx'
  if (height <= 0) return length
  const value = Number.parseFloat(length) || 0
  const px = length.includes('px') && !length.includes('rpx') ? value : designUnitsToPx(value)
  return `${Math.round(px + height)}px`
}
