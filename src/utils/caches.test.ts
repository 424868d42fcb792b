/*
 * Checks freshness marks, the half-hour cache, drafts and the storage beneath them against a fake
 * clock. Each test starts at 08:00 with the half-hour cache cleared. Moving the clock replaces
 * waiting, and importing the cache module anew replaces a restart: its memory is gone while
 * localStorage remains.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { deviceStorage } from '@/platform/storage'
import { clearAllCache, isAppCacheStale, markAppCacheFresh } from './app-cache'
import { loadDraft, saveDraft } from './draft'
import {
  clearHalfHourCache,
  clearHalfHourCacheDomain,
  isHalfHourCacheStale,
  readHalfHourCache,
  writeHalfHourCache,
} from './half-hour-cache'
import { readStorage, writeStorage } from './storage'

/**
 * Days are reckoned in local time, so the midnight cases count on a machine at this offset.
 */
const at = (time: string) => vi.setSystemTime(new Date(`2026-03-${time}+08:00`))
const MINUTE = 60_000

beforeEach(() => {
  vi.useFakeTimers()
  at('10T08:00:00')
  clearHalfHourCache()
})

/** A new process starts without the copies in memory. */
async function restarted() {
  vi.resetModules()
  return import('./half-hour-cache')
}

// The default is twelve hours: the first time is one second short of it, the second is exactly the
// limit and already stale.
test.each([
  ['10T19:59:59', false],
  ['10T20:00:00', true],
  ['11T00:00:01', true],
])('a mark of 8 in the morning at %s', (time, stale) => {
  markAppCacheFresh('mine')
  at(time)
  expect(isAppCacheStale('mine')).toBe(stale)
  clearAllCache()
  expect(isAppCacheStale('mine')).toBe(true)
})

test('held for half an hour; past midnight only within the same run', async () => {
  at('10T23:50:00')
  writeHalfHourCache('sale:detail:1', '{"a":1}')
  at('11T00:05:00')
  expect(readHalfHourCache('sale:detail:1')).toBe('{"a":1}')
  // The copy is only 15 minutes old, but it was stored the day before, and a new run refuses it.
  expect((await restarted()).readHalfHourCache('sale:detail:1')).toBe('')
  at('11T00:20:00')
  expect(isHalfHourCacheStale('sale:detail:1')).toBe(true)
  writeHalfHourCache('sale:detail:1', '{"a":1}')
  // The phone's clock is set back.
  at('10T22:20:00')
  // The entry now lies two hours in the future; it counts as stale, or it would outlive its half
  // hour.
  expect(isHalfHourCacheStale('sale:detail:1')).toBe(true)
})

test('lists, money, parties and dictionaries are never held, nor anything huge', () => {
  for (const name of ['sale:list:1', 'funds:x', 'shop:customer', 'goods:Category', 'home', 'x:transfer']) {
    writeHalfHourCache(name, '{}')
    expect([name, readHalfHourCache(name), isHalfHourCacheStale(name)]).toEqual([name, '', true])
  }
  writeHalfHourCache('sale:detail:9', 'x'.repeat(102_401))
  expect(readHalfHourCache('sale:detail:9')).toBe('')
})

test('a write drops the domain for every store of the user, and for nobody else', async () => {
  const user = (userId: number) =>
    localStorage.setItem('kivo_user_info', JSON.stringify({ tenantId: 1, userId }))
  const store = (id: string) => localStorage.setItem('kivo_cur_store_id', id)
  const hold = (name: string) => writeHalfHourCache(name, '{}')
  user(2)
  hold('sale:detail:1')
  user(1)
  store('5')
  hold('sale:detail:1')
  hold('purchase:detail:1')
  store('6')
  clearHalfHourCacheDomain('sale')
  store('5')
  // The clearing was done in store 6, yet the copy of store 5 must be gone, both from this run's
  // memory and from what a restart finds in storage.
  for (const cache of [{ readHalfHourCache }, await restarted()]) {
    expect(cache.readHalfHourCache('sale:detail:1')).toBe('')
    expect(cache.readHalfHourCache('purchase:detail:1')).toBe('{}')
  }
  // User 2 held a copy before this test set any store; store 0 finds it again.
  user(2)
  store('0')
  expect(readHalfHourCache('sale:detail:1')).toBe('{}')
})

test('storage keeps no expired entries beyond the next write', () => {
  writeHalfHourCache('sale:detail:1', '{}')
  // The first entry is now a minute past its limit, and the write that follows sweeps it out.
  vi.advanceTimersByTime(31 * MINUTE)
  writeHalfHourCache('sale:detail:2', '{}')
  expect(Object.keys(localStorage).filter((key) => key.includes('detail:1'))).toEqual([])
})

test('a draft lasts half an hour; a spoilt one is removed', () => {
  saveDraft('draft', { phone: '138' })
  vi.advanceTimersByTime(30 * MINUTE)
  expect(loadDraft('draft')).toMatchObject({ phone: '138' })
  // Exactly 30 minutes still loads and one millisecond more does not, whereas a cache entry is
  // stale at 30 minutes.
  vi.advanceTimersByTime(1)
  expect(loadDraft('draft')).toBeNull()
  localStorage.setItem('draft', '{')
  expect(loadDraft('draft')).toBeNull()
  expect(localStorage.getItem('draft')).toBeNull()
})

test('a full store gives its copies up for what exists nowhere else', () => {
  writeHalfHourCache('sale:detail:1', 'x'.repeat(900))
  // Taken before the spy replaces it, so that the mock can still write without calling itself.
  const write = deviceStorage.set
  const store = vi.spyOn(deviceStorage, 'set').mockImplementation((key, value) => {
    // With room for about 1300 characters, the copy of 900 and the cart of 600 can't both stay.
    if (JSON.stringify(localStorage).length + value.length > 1300) throw new Error('full')
    write(key, value)
  })
  writeStorage('scan_cart_sale', 'y'.repeat(600))
  expect(readStorage('scan_cart_sale')).toHaveLength(600)
  // Until the program is closed they serve from memory.
  expect(readHalfHourCache('sale:detail:1')).toHaveLength(900)
  store.mockRestore()
})
