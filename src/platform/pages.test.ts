import { beforeEach, expect, test, vi } from 'vitest'
import {
  closePage,
  firePageEvent,
  goBack,
  holdBack,
  isPageVisible,
  mountedPages,
  openUrl,
  pageStack,
  parseUrl,
  pressBack,
  relaunch,
  replaceUrl,
  setUpPages,
  switchTab,
  topPage,
  whenOnTop,
  type Page,
  type PageSettings,
} from './pages'

const settings: Record<string, Omit<PageSettings, 'route'>> = {
  home: { tab: 0, isQuit: true },
  mine: { tab: 1, isQuit: true },
  list: {},
  detail: {},
  ask: { dialogPage: true },
}

const log: string[] = []
const failed = vi.fn()

/** Stands for the frame that mounts a page: it is shown once it is laid out. */
function mount(page: Page) {
  for (const event of ['show', 'hide', 'unload'] as const) {
    page.handlers[event].push(() => log.push(`${page.route} ${event}`))
  }
  firePageEvent(page, 'show')
}

const mounted = new Set<number>()

setUpPages({
  findSettings: (route) => (settings[route] ? { route, ...settings[route] } : undefined),
  loadComponent: (route) =>
    route === 'detail-broken' ? Promise.reject(new Error('offline')) : Promise.resolve({}),
  onFailure: failed,
  onTopChange(page) {
    if (!mounted.has(page.key)) mount(page)
    mounted.add(page.key)
  },
})

const routes = () => pageStack().map((page) => page.route)

beforeEach(async () => {
  await relaunch('/home')
  log.length = 0
  failed.mockClear()
})

test('a page closes before the one beneath is shown, and that one keeps its state', async () => {
  await openUrl('/list')
  await openUrl('/detail?id=7')
  const list = pageStack()[1]
  expect(topPage()?.query).toEqual({ id: '7' })
  expect(isPageVisible(list!)).toBe(false)
  await goBack()
  expect(pageStack()[1]).toBe(list)
  expect(log).toEqual(['home hide', 'list show', 'list hide', 'detail show', 'detail unload', 'list show'])
})

test('back by several pages, replacing and relaunching close from the top down', async () => {
  await openUrl('/list')
  await openUrl('/detail')
  await openUrl('/detail?id=2')
  await goBack(9)
  expect(routes()).toEqual(['home'])
  expect(log.slice(-4)).toEqual(['detail unload', 'detail unload', 'list unload', 'home show'])
  await openUrl('/list')
  log.length = 0
  await replaceUrl('/detail')
  expect(routes()).toEqual(['home', 'detail'])
  expect(log).toEqual(['list unload', 'detail show'])
  await relaunch('/home')
  expect(log.slice(2)).toEqual(['detail unload', 'home unload', 'home show'])
})

test('tab pages keep their state until a relaunch; what lay over them is closed', async () => {
  const home = topPage()
  await openUrl('/list')
  await switchTab('/mine')
  expect(routes()).toEqual(['mine'])
  expect(mountedPages()).toContain(home)
  await switchTab('/home')
  expect(topPage()).toBe(home)
  expect(log).toEqual(['home hide', 'list show', 'list unload', 'mine show', 'mine hide', 'home show'])
  await relaunch('/home')
  expect(topPage()).not.toBe(home)
  expect(mountedPages()).toHaveLength(1)
})

test('a dialog page leaves the page below in sight and undisturbed', async () => {
  await openUrl('/list')
  log.length = 0
  await openUrl('/ask')
  expect(isPageVisible(pageStack()[1]!)).toBe(true)
  expect(isPageVisible(pageStack()[0]!)).toBe(false)
  await goBack()
  expect(log).toEqual(['ask show', 'ask unload'])
})

test('two quick taps open one page; a page that cannot be fetched changes nothing', async () => {
  expect(await Promise.all([openUrl('/detail?id=1'), openUrl('/detail?id=1')])).toEqual([true, true])
  expect(routes()).toEqual(['home', 'detail'])
  settings['detail-broken'] = {}
  expect(await openUrl('/detail-broken')).toBe(false)
  expect(await replaceUrl('/nowhere')).toBe(false)
  expect(failed).toHaveBeenCalledTimes(2)
  expect(routes()).toEqual(['home', 'detail'])
  expect(log).not.toContain('detail hide')
})

test('a page that is slow to come stays away once something else was tapped', async () => {
  await Promise.all([openUrl('/list'), openUrl('/detail'), switchTab('/mine')])
  expect(routes()).toEqual(['mine'])
  expect(await Promise.all([openUrl('/list'), openUrl('/detail')])).toEqual([false, true])
  expect(routes()).toEqual(['mine', 'detail'])
  const opened = openUrl('/list')
  pressBack(failed)
  expect(await opened).toBe(false)
  expect(routes()).toEqual(['mine', 'detail'])
  expect(failed).not.toHaveBeenCalled()
})

test('back closes what lies over the page, then the page, then asks to leave', async () => {
  const onLast = vi.fn()
  await openUrl('/list')
  const close = vi.fn()
  const release = holdBack(close)
  pressBack(onLast)
  expect(close).toHaveBeenCalled()
  release()
  pressBack(onLast)
  await vi.waitFor(() => expect(routes()).toEqual(['home']))
  expect(onLast).not.toHaveBeenCalled()
  pressBack(onLast)
  expect(onLast).toHaveBeenCalledOnce()
})

test('back in the moment in which a page closes by itself leaves the one below open', async () => {
  await openUrl('/list')
  await openUrl('/detail')
  void closePage(topPage()!)
  pressBack(vi.fn())
  await goBack(0)
  expect(routes()).toEqual(['home', 'list'])
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 500)
  pressBack(vi.fn())
  await vi.waitFor(() => expect(routes()).toEqual(['home']))
  vi.restoreAllMocks()
})

test('a page that is done closes itself, not the one that is just being opened over it', async () => {
  await openUrl('/list')
  const list = topPage()!
  const opening = openUrl('/detail')
  expect(await closePage(list)).toBe(false)
  await opening
  expect(routes()).toEqual(['home', 'list', 'detail'])
  await goBack()

  void openUrl('/detail')
  const closeLater = async () => (await whenOnTop(list)) && closePage(list)
  const closing = closeLater()
  await vi.waitFor(() => expect(routes()).toEqual(['home', 'list', 'detail']))
  await goBack()
  expect(await closing).toBe(true)
  expect(routes()).toEqual(['home'])
})

test.each([
  ['/pages/x?a=1&b=%E5%BC%A0%20%25', { a: '1', b: '张 %' }],
  ['pages/x?name=a=b&empty=&bad=%', { name: 'a=b', empty: '', bad: '%' }],
  ['/pages/x', {}],
])('the query of %s is decoded once', (url, query) => {
  expect(parseUrl(url)).toEqual({ route: 'pages/x', query })
})
