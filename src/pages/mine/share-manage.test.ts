/*
 * Checks the state of a share around its expiry, and the three ways a recent time is shortened.
 */
import { expect, test } from 'vitest'
import { formatRecentTime, shareState } from './share-manage'

const at = (text: string) => Date.parse(`${text}+08:00`) / 1000

test('a share counts as expired once its time has come, as cancelled in any case', () => {
  // `now` is in milliseconds, expireAt in seconds.
  const now = at('2026-03-07T12:00:00') * 1000
  const state = (status: number, expireAt: number) => shareState({ status, expireAt }, now).text
  expect(state(1, at('2026-03-07T11:59:00'))).toBe('已过期')
  expect(state(1, at('2026-03-07T12:01:00'))).toBe('有效')
  // An expiry of 0 means that the share never expires.
  expect(state(1, 0)).toBe('有效')
  expect(state(0, 0)).toBe('已取消')
})

// Today, earlier this year, and the same day a year ago.
test.each([
  ['2026-03-07T09:05:00', '09:05'],
  ['2026-03-06T23:59:00', '03-06'],
  ['2025-03-07T09:05:00', '2025-03-07'],
])('%s was %s', (time, text) => {
  expect(formatRecentTime(at(time), new Date('2026-03-07T12:00:00+08:00'))).toBe(text)
})
