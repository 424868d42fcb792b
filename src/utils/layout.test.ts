import { expect, test, vi } from 'vitest'
import { publishKeyboardHeight, subscribeKeyboardHeight, unsubscribeKeyboardHeight } from './keyboard'
import { formatHeaderTop, formatKeyboardBottomOffset, readLayoutMetrics, toCssLength } from './layout'
import { formatOneLine } from './text'

const view = { windowWidth: 375, statusBarHeight: 24, safeAreaBottom: 34 }
vi.mock('@/platform/device', () => ({ readWindow: () => view }))
vi.mock('@/platform/keyboard', () => ({ onKeyboardHeightChange: vi.fn() }))

test('headers begin below the status bar, tab pages end above the bar', () => {
  expect([0, 120, -999].map(formatHeaderTop)).toEqual(['32px', '92px', '0px'])
  expect(readLayoutMetrics()).toMatchObject({ navPadTop: '32px', tabBarInset: '90px' })
  expect(['60rpx', '44px'].map(toCssLength)).toEqual(['0.6rem', '44px'])
})

test.each([
  [0, '60rpx', '60rpx'],
  [300, '60rpx', '330px'],
  [300, '12px', '312px'],
  [300, '', '300px'],
])('with a keyboard of %i a bar on "%s" stands at %s', (height, base, expected) => {
  expect(formatKeyboardBottomOffset(height, base)).toBe(expected)
})

test('followers of the keyboard get its height at once, and none after they left', () => {
  const heights: string[] = []
  const follow = (name: string) => subscribeKeyboardHeight((height) => heights.push(`${name} ${height}`))
  const first = follow('a')
  publishKeyboardHeight(301.6)
  follow('b')
  unsubscribeKeyboardHeight(first)
  publishKeyboardHeight(-5)
  unsubscribeKeyboardHeight()
  publishKeyboardHeight(200)
  expect(heights).toEqual(['a 302', 'b 302', 'b 0'])
})

test('a name fits one line', () => {
  expect(formatOneLine('  甲\t乙\u3000\u3000丙\n')).toBe('甲\u00a0乙\u00a0丙')
  expect(formatOneLine(' \r\n ')).toBe('')
})
