/*
 * Checks the one-task-a-turn queue and the run log under a fake clock. Before each test the module
 * registry is emptied and both modules are imported anew, so queue and entries kept in memory
 * start fresh. The tests then append, move the clock by hand and read either localStorage or the
 * text the log builds.
 */
import { beforeEach, expect, test, vi } from 'vitest'

vi.useFakeTimers()
vi.mock('@/platform/pages', () => ({ topPage: () => ({ route: 'pages/index/index' }) }))
vi.mock('@/platform/device', () => ({
  readDevice: () => ({ brand: 'B', model: 'M', osName: 'android', osVersion: '14' }),
}))

let log: typeof import('./run-log')
let tick: typeof import('./tick')

const stored = () => JSON.parse(localStorage.getItem('__dbg_log_cur') || '[]') as Array<{ msg: string }>

beforeEach(async () => {
  // Timers left by the previous test would otherwise fire into this one as soon as the clock
  // moves.
  vi.clearAllTimers()
  vi.resetModules()
  vi.setSystemTime(new Date('2026-03-10T09:15:02.118+08:00'))
  tick = await import('./tick')
  log = await import('./run-log')
})

test('the queue runs one task a turn, in order, and survives one that throws', () => {
  const shown = vi.spyOn(console, 'error').mockImplementation(() => {})
  const done: string[] = []
  tick.enqueueTick(() => {
    done.push('a')
    tick.enqueueTick(() => done.push('d'))
    throw new Error('x')
  })
  tick.enqueueTick(() => done.push('b'))
  tick.enqueueTick(() => done.push('c'))
  expect(done).toEqual([])
  vi.advanceTimersByTime(0)
  expect(done).toEqual(['a'])
  vi.advanceTimersByTime(15)
  expect(done).toEqual(['a'])
  // At 48 ms in all, b, c and d have run at 16, 32 and 48. d comes last because a queued it behind
  // the two already waiting.
  vi.advanceTimersByTime(33)
  expect(done).toEqual(['a', 'b', 'c', 'd'])
  // One more turn finds the queue empty and sets no further timer.
  vi.advanceTimersByTime(16)
  expect(vi.getTimerCount()).toBe(0)
  expect(shown).toHaveBeenCalledWith('[tick] task error:', expect.any(Error))
})

test('a burst costs one write, and the log keeps its last 300 entries', () => {
  const writes = vi.spyOn(localStorage, 'setItem')
  for (let count = 1; count <= 301; count += 1) log.appendRunLog('REQ', String(count))
  vi.advanceTimersByTime(50)
  expect(stored()).toHaveLength(300)
  expect(stored()[0]).toEqual({ t: '09:15:02.118', tag: 'REQ', msg: '2', route: 'pages/index/index' })
  log.appendRunLog('REQ', 'later')
  // Still inside the pause after the first write: the new entry is held in memory until the next
  // 200 ms have passed.
  vi.advanceTimersByTime(200)
  expect(stored().at(-1)?.msg).toBe('301')
  vi.advanceTimersByTime(200)
  expect(stored().at(-1)?.msg).toBe('later')
  expect(writes).toHaveBeenCalledTimes(2)
})

test('the exported text has both runs, newest first', () => {
  // The null is neither counted nor printed; the entry without time, tag and route prints as " []
  // last".
  localStorage.setItem('__dbg_log_prev', '[{"t":"1","tag":"APP","msg":"show"},null,{"msg":"last"}]')
  log.appendRunLog('APP', 'launch')
  log.appendRunLog('PAGE', '首页')
  expect(log.buildRunLogExport()).toBe(`==== Tolvane进销存 运行日志 ====
导出时间：2026-03-10 09:15:02
设备：B M · android 14
本次会话：2 条 / 上次会话：2 条

==== 本次会话（最新在上）====
09:15:02.118 [PAGE] (pages/index/index) 首页
09:15:02.118 [APP] (pages/index/index) launch

==== 上次会话（上一次进程，可能是崩溃前）（最新在上）====
 [] last
1 [APP] show
`)
})

test('a report holds nothing of who was in before', () => {
  log.appendRunLog('BIZ', 'of somebody else')
  const waiting = { errorMessage: 'x', contextLog: log.formatRecentRunLog(300) }
  localStorage.setItem(log.LOG_KEYS.pending, JSON.stringify(waiting))
  log.markSignOut()
  log.appendRunLog('PAGE', '首页')
  expect(log.formatRecentRunLog(300)).toBe('09:15:02.118 [PAGE] (pages/index/index) 首页\n')
  // Signing out deletes nothing: the old entry, one added by the sign-out and the new one remain,
  // but the formatted text starts after the sign-out.
  expect(log.snapshotRunLog()).toHaveLength(3)
  // One that an earlier run could not send goes out under his name, too.
  expect(localStorage.getItem(log.LOG_KEYS.pending)).toBe('{"errorMessage":"x","contextLog":""}')
})
