/*
 * Runs the sign-in state against a fake clock and the browser's storage, with toasts and page
 * changes replaced by spies. The session module keeps the token and user in variables beside the
 * stored copies, so each test begins by signing out rather than by emptying storage alone. Expiry,
 * the run log and the return to login are then driven by moving the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { showToast } from '@/platform/feedback'
import { relaunch } from '@/platform/pages'
import { markAppCacheFresh } from './app-cache'
import { readHalfHourCache, writeHalfHourCache } from './half-hour-cache'
import { appendRunLog, formatRecentRunLog } from './run-log'
import {
  clearSession,
  expireSession,
  isLoggedIn,
  mergeUserInfo,
  readUserInfo,
  requireLogin,
  saveLoginResult,
} from './session'

vi.mock('@/platform/feedback', () => ({ showToast: vi.fn() }))
// With no top page the session code takes the page as not public, so an expiry does lead to the
// login page.
vi.mock('@/platform/pages', () => ({ relaunch: vi.fn(), topPage: () => undefined, pageStack: () => [] }))

const START = new Date('2026-03-10T10:00:00+08:00').getTime()
const signIn = (expiresIn: number, refreshExpiresIn: number) =>
  saveLoginResult({
    accessToken: 'a',
    refreshToken: 'r',
    expiresIn,
    refreshExpiresIn,
    tenantId: 3,
    userId: 7,
    userType: 2,
    realName: '旧名',
  })

beforeEach(() => {
  vi.useFakeTimers({ now: START })
  clearSession()
  vi.clearAllMocks()
})

// An expiry counts as passed at its exact second: 7200 after a lifetime of 7200 is out. At 61 the
// access token of 60 has run out, but the live refresh token keeps the user in.
test.each([
  ['no expiry', 0, 0, 9e6, true],
  ['access token live', 7200, 7200, 7199, true],
  ['refresh token live', 60, 7200, 61, true],
  ['both run out', 60, 7200, 7200, false],
])('signed in with %s', (_, access, refresh, after, expected) => {
  signIn(access, refresh)
  vi.setSystemTime(START + after * 1000)
  expect(isLoggedIn()).toBe(expected)
  expect(localStorage.getItem('kivo_token')).toBe(expected ? 'a' : null)
})

test('signing out forgets the sign-in and what was read with it, not the device', () => {
  localStorage.setItem('kivo_device_id', 'd')
  localStorage.setItem('kivo_cur_store_id', '5')
  signIn(60, 60)
  writeHalfHourCache('sale:detail:1', '{}')
  markAppCacheFresh('mine-profile')
  localStorage.setItem('goodsShareSelected', '[{"id":1,"name":"本店的商品"}]')
  clearSession()
  expect(Object.keys(localStorage).toSorted()).toEqual(['kivo_cur_store_id', 'kivo_device_id'])
  expect(readHalfHourCache('sale:detail:1')).toBe('')
})

test('a report tells what led to a sign-in, and nothing of who was in before', () => {
  signIn(0, 0)
  appendRunLog('BIZ', 'his')
  clearSession()
  appendRunLog('BIZ', 'refused')
  // Nobody is in at this point, so this sign-in sets no new mark and the refusal before it stays
  // in the report.
  signIn(0, 0)
  appendRunLog('PAGE', 'home')
  expect(formatRecentRunLog(9)).toMatch(/^\S+ \[BIZ\] refused\n\S+ \[PAGE\] home\n$/)
  // In the place of one who never signed out.
  signIn(0, 0)
  expect(formatRecentRunLog(9)).toBe('')
})

test('a profile adds to the stored user and wins on equal names', () => {
  signIn(0, 0)
  mergeUserInfo({ realName: '新名', storeIds: [4, 2] })
  expect(readUserInfo()).toMatchObject({ tenantId: 3, userType: 2, realName: '新名', storeIds: [4, 2] })
})

test('a burst of refused calls returns to the login page once', () => {
  expect(requireLogin()).toBe(false)
  vi.advanceTimersByTime(1000)
  expireSession('别处登录')
  vi.advanceTimersByTime(1000)
  expect(vi.mocked(showToast).mock.calls).toEqual([['登录已失效，请重新登录'], ['别处登录']])
  // The second expiry comes 1000 ms after the first, inside the 1500 ms window: it shows its toast
  // but plans no relaunch.
  expect(relaunch).toHaveBeenCalledOnce()
  // Now 2000 ms after the first return, so a new one is planned, 600 ms ahead.
  expireSession('')
  vi.advanceTimersByTime(600)
  expect(relaunch).toHaveBeenCalledTimes(2)
})
