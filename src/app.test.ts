/*
 * Takes the application object through launches, errors, back presses and endings, and checks what
 * it sends, stores and shows. The platform modules are replaced by fakes: requests are collected
 * in `calls`, and `accept` decides how they are answered. launch() loads the modules anew while
 * localStorage carries over, so a run that is simply followed by another launch looks like a crash
 * to it. Time is faked too: work behind a timer goes on only when later() moves the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest'

// One launch after another, as a phone sees them: memory is new each time, storage stays.
vi.useFakeTimers()
const calls: Array<{ url: string; data: Record<string, unknown> }> = []
/**
 * When false, the fake still answers with status 200 but with a code other than 0: the service
 * refuses, the connection holds.
 */
let accept = true
vi.mock('@/platform/http', () => ({
  httpRequest: async ({ url, data }: { url: string; data: Record<string, unknown> }) => {
    calls.push({ url: new URL(url).pathname, data })
    return { statusCode: 200, data: accept ? { code: 0, data: {} } : { code: 5, message: '忙' } }
  },
}))
vi.mock('@/platform/device', () => ({
  appVersion: '1.0.0',
  readDevice: () => ({ brand: 'B', model: 'M', platform: 'android', osName: 'android', osVersion: '14' }),
  readWindow: () => ({ windowWidth: 375, windowHeight: 812, pixelRatio: 2 }),
  readNetworkType: () => 'wifi',
}))
const shown = vi.fn<(text: string) => void>()
const exited = vi.fn<() => void>()
const relaunched = vi.fn<(url: string) => void>()
let top = { route: 'pages/login/login' }
vi.mock('@/platform/feedback', () => ({ showToast: (text: string) => shown(text) }))
vi.mock('@/platform/application', () => ({ exitApplication: () => exited() }))
vi.mock('@/platform/pages', () => ({
  topPage: () => top,
  pageStack: () => [top],
  relaunch: (url: string) => relaunched(url),
}))

const later = (ms = 1000) => vi.advanceTimersByTimeAsync(ms)

async function launch(isOpenElsewhere = false) {
  // Timers left by the run before would otherwise fire in the new one and add to its calls.
  vi.clearAllTimers()
  vi.resetModules()
  // Imported only after the reset: a static import would keep module state, such as the time of
  // the last back press, from one run to the next.
  const { application } = await import('./app')
  calls.length = 0
  application.launch(isOpenElsewhere)
  application.show()
  await later()
  return application
}
const reports = () => calls.filter((call) => call.url === '/tenant/app-error/report').map((call) => call.data)

beforeEach(() => {
  vi.setSystemTime(new Date('2026-03-10T10:00:00+08:00'))
  vi.clearAllMocks()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  accept = true
  top = { route: 'pages/login/login' }
})

test('a crash in front is reported at the next launch, with its log', async () => {
  await launch()
  expect(reports()).toEqual([])
  await launch()
  expect(reports()).toMatchObject([{ errorType: 'crash', deviceModel: 'M' }])
  expect(reports()[0]?.contextLog).toContain('"msg":"show"')
})

test('a clerk’s rights are asked for before a crash is reported', async () => {
  localStorage.setItem('kivo_token', 'a')
  localStorage.setItem('kivo_user_info', '{"userType":2}')
  await launch()
  await launch()
  const names = calls.map(({ url }) => url.replace('/tenant/', ''))
  // The rights are queued before the report uploads are started, and the debug switches after
  // them, which gives this order.
  expect(names).toEqual(['menu/tree', 'app-error/report', 'app-error/debug'])
})

test('a second window joins the run of the first: no crash, and one log for both', async () => {
  await launch()
  // With true, the running mark that the first window left at "1" is not taken for a crash.
  await launch(true)
  expect(reports()).toEqual([])
  const log = JSON.parse(localStorage.getItem('__dbg_log_cur')!) as Array<{ msg: string }>
  expect(log.map(({ msg }) => msg)).toEqual(['launch', 'show', 'launch', 'show'])
})

test.each(['exit', 'hide'] as const)('a run that ended after "%s" was no crash', async (event) => {
  const app = await launch()
  app[event]()
  await launch()
  expect(reports()).toEqual([])
})

test('with the master switch off nothing is recorded or sent, but the run still counts', async () => {
  localStorage.setItem('__dbg_master', '0')
  localStorage.setItem('__dbg_log_cur', '[{"tag":"APP"}]')
  const app = await launch()
  app.error(new Error('x'))
  await later()
  expect(reports()).toEqual([])
  expect(localStorage.getItem('__dbg_running')).toBe('1')
  expect(localStorage.getItem('__dbg_log_cur')).toBe('[{"tag":"APP"}]')
})

test('an error is reported once, and waits for the next launch when it cannot be sent', async () => {
  const app = await launch()
  accept = false
  const error = new Error('坏了')
  app.error(error)
  app.error(error)
  await later()
  expect(reports()).toMatchObject([{ errorType: 'js', errorMessage: 'Error: 坏了', screen: '375x812@2' }])
  app.exit()
  accept = true
  const next = await launch()
  expect(reports()).toHaveLength(1)
  expect(localStorage.getItem('__dbg_pending')).toBe('')
  expect(localStorage.getItem('__dbg_log_cur')).toContain('异常已上报')
  // The same error in the next run adds nothing: the one report counted here is the one that had
  // been waiting.
  next.error(error)
  await later()
  expect(reports()).toHaveLength(1)
})

test('an accepted report leaves a newer one waiting', async () => {
  const app = await launch()
  app.error(new Error('first'))
  while (!reports().length) await later(1)
  // The first request has already been answered with the old value; only the second is refused,
  // and so has to stay pending.
  accept = false
  app.rejection(new Error('second'))
  await later()
  expect(reports()).toMatchObject([{ errorType: 'js' }, { errorType: 'promise' }])
  expect(localStorage.getItem('__dbg_pending')).toContain('second')
})

test('a run-log screen that comes back after a crash is left', async () => {
  await launch()
  top = { route: 'pages/debug/log' }
  await launch()
  // The route is looked at 300 ms after the launch, well within the 1000 ms that launch() waits.
  // Without a session the way leads to the sign-in page.
  expect(relaunched).toHaveBeenCalledWith('/pages/login/login')
})

test('two quick back presses on the last page leave', async () => {
  const app = await launch()
  app.lastPageBack()
  // 2500 ms is past the limit of 2000, so the second press counts as a first one again; the third
  // follows it after 1500 ms and leaves.
  await later(2500)
  app.lastPageBack()
  expect(exited).not.toHaveBeenCalled()
  await later(1500)
  app.lastPageBack()
  expect(exited).toHaveBeenCalledOnce()
  // A window that the browser keeps open is in use again.
  expect(localStorage.getItem('__dbg_running')).toBe('0')
  app.show()
  expect(localStorage.getItem('__dbg_running')).toBe('1')
  expect(shown.mock.calls).toEqual([['再按一次退出应用'], ['再按一次退出应用']])
})
