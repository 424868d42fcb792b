/*
 * Checks the input rules for accounts and the limits on text-message codes. The limits are worked
 * out from send times kept in storage and compared with the clock, so those tests record a send
 * and then move fake time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { isValidMobile, isValidPassword, maskMobile, toSmsScene } from './account-checks'
import { checkSmsSendAllowed, getSmsCooldownSeconds, recordSmsSend } from './sms-limit'

test.each([
  ['13800138000', true],
  ['19912345678', true],
  ['12800138000', false],
  ['1380013800', false],
  ['138 0013800', false],
  [null, false],
])('%s is a mobile number: %s', (text, valid) => expect(isValidMobile(text)).toBe(valid))

// The edges of the length: 8 and 18 characters pass, 7 and 19 do not. The last row has 8
// characters but fails on its accented letter.
test.each([
  ['abc12345', true],
  ['abcdefgh', false],
  ['12345678', false],
  ['abc1234', false],
  ['a1'.repeat(9), true],
  ['a1'.repeat(9) + 'b', false],
  ['abc1234é', false],
])('%s is a new password: %s', (text, valid) => expect(isValidPassword(text)).toBe(valid))

test('numbers are masked, flows have their scene', () => {
  expect([maskMobile('13800138000'), maskMobile('138001'), maskMobile(null)]).toEqual([
    '138****00',
    '138001',
    '',
  ])
  // A flow without a scene of its own, here the empty one, falls back to login.
  expect(['register', 'forgot', 'sms_login', ''].map(toSmsScene)).toEqual([
    'register',
    'reset',
    'login',
    'login',
  ])
})

const MOBILE = '13800138000'
const later = (seconds: number) => vi.advanceTimersByTime(seconds * 1000)
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00+08:00') }))

test('one code a minute, for each number', () => {
  expect(checkSmsSendAllowed(MOBILE).allowed).toBe(true)
  recordSmsSend(MOBILE)
  // Elapsed time is rounded down, 59.5 to 59, so one second is still left to wait.
  later(59.5)
  expect(checkSmsSendAllowed(MOBILE)).toEqual({
    allowed: false,
    waitSeconds: 1,
    reason: '发送太频繁，请1秒后再试',
  })
  expect(checkSmsSendAllowed('13900139000').allowed).toBe(true)
  later(0.5)
  expect([checkSmsSendAllowed(MOBILE).allowed, getSmsCooldownSeconds(MOBILE)]).toEqual([true, 0])
})

test('five codes an hour', () => {
  for (let count = 0; count < 5; count++) {
    recordSmsSend(MOBILE)
    later(120)
  }
  // The sends lie at 0, 120, 240, 360 and 480 seconds and it is now 600. The minute's pause is
  // over, so the hourly limit answers: the oldest send leaves the hour in 3600 - 600 = 3000
  // seconds.
  expect(checkSmsSendAllowed(MOBILE)).toMatchObject({ allowed: false, waitSeconds: 3000 })
  later(3000)
  expect(checkSmsSendAllowed(MOBILE).allowed).toBe(true)
})

test('a clock that was set back, or a spoilt record, locks nobody out', () => {
  recordSmsSend(MOBILE)
  // The recorded send now lies a day ahead, and such times count for neither limit.
  vi.setSystemTime(Date.now() - 86_400_000)
  expect([checkSmsSendAllowed(MOBILE).allowed, getSmsCooldownSeconds(MOBILE)]).toEqual([true, 0])
  localStorage.setItem('kivo_sms_last_send', '{')
  expect(checkSmsSendAllowed(MOBILE).allowed).toBe(true)
})
