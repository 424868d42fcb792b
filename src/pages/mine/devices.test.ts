/*
 * Feeds sign-in records to decorateDeviceRows and compares the shown texts, from a fully known
 * device down to a record with only an id and a time.
 */
import { expect, test, vi } from 'vitest'
import { decorateDeviceRows } from './devices'

/**
 * The formatter reads hours in the local zone, so the expected texts hold where tests run at
 * +08:00.
 */
const seconds = (text: string) => new Date(`${text}+08:00`).getTime() / 1000

test('devices are told by name, kind, address and time, as far as they are known', () => {
  // Sign-ins of 2026 get a time of day against this clock, the one of 2025 a date.
  vi.useFakeTimers({ now: new Date('2026-03-15T10:00:00+08:00') })
  const rows = decorateDeviceRows([
    { sessionId: '1', clientType: 'h5', deviceName: '%E5%B0%8F%E7%B1%B3', ip: '1.2.3.4', current: true },
    null,
    { sessionId: '2', clientType: 'mp', deviceName: '100%', loginAt: seconds('2026-03-14T09:05:00') },
    { sessionId: '3', loginAt: seconds('2025-11-03T09:05:00') },
  ])
  expect(rows.map((row) => [row.deviceText, row.typeText, row.ipText, row.timeText, row.current])).toEqual([
    ['小米', '手机浏览器', '1.2.3.4', '未知时间', true],
    ['100%', '微信小程序', '未知', '03-14 09:05', false],
    ['手机 App', '手机 App', '未知', '2025-11-03', false],
  ])
  expect(decorateDeviceRows(null)).toEqual([])
})
