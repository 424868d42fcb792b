import { createApp, effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  firePageEvent,
  goBack,
  openUrl,
  pageKey,
  relaunch,
  setUpPages,
  topPage,
  type Page,
} from '@/platform/pages'
import { markDomainDirty, useFreshness, watchDays, watchWrites } from './page-return'

vi.mock('./session', () => ({ requireLogin: () => true }))

const loads: string[] = []
let isOffline = false
const mounted = new WeakSet<Page>()

/** Every page shows customers and loads them as lists do. */
function mount(page: Page) {
  mounted.add(page)
  const app = createApp({}).provide(pageKey, page)
  const scope = effectScope()
  page.handlers.unload.push(() => scope.stop())
  scope.run(() =>
    app.runWithContext(() => {
      const written = watchWrites(['customer', 'sale'])
      useFreshness(written.isBehind, () => {
        loads.push(page.route)
        written.sent()
        if (isOffline) written.missed()
      })
    }),
  )
  firePageEvent(page, 'show')
}

setUpPages({
  findSettings: (route) => ({ route, dialogPage: route === 'ask' }),
  loadComponent: () => Promise.resolve({}),
  onFailure(_, error) {
    throw error
  },
  onTopChange: (page) => void (mounted.has(page) || mount(page)),
})

const settle = () => new Promise((resolve) => setTimeout(resolve, 5))
const takeLoads = () => loads.splice(0)

beforeEach(async () => {
  isOffline = false
  await relaunch('/home')
  takeLoads()
})

test('every page that shows what was written loads again, each once, when it is shown', async () => {
  await openUrl('/list')
  await openUrl('/detail')
  await openUrl('/form')
  takeLoads()
  markDomainDirty('customer')
  markDomainDirty('sale')
  await settle()
  // The one on top at once, those beneath as they are returned to.
  expect(takeLoads()).toEqual(['form'])
  await goBack()
  expect(takeLoads()).toEqual(['detail'])
  await goBack()
  expect(takeLoads()).toEqual(['list'])
  await openUrl('/detail')
  takeLoads()
  await goBack()
  markDomainDirty('print')
  await settle()
  expect(takeLoads()).toEqual([])
})

test('a load that failed is made up for; a page seen beneath a dialog page follows at once', async () => {
  isOffline = true
  await openUrl('/list')
  await settle()
  isOffline = false
  takeLoads()
  firePageEvent(topPage(), 'show')
  firePageEvent(topPage(), 'show')
  expect(takeLoads()).toEqual(['list'])
  await openUrl('/ask')
  takeLoads()
  markDomainDirty('customer')
  await settle()
  expect(takeLoads().toSorted()).toEqual(['ask', 'list'])
})

test('coming back to the front loads again: others write too', async () => {
  await openUrl('/list')
  takeLoads()
  firePageEvent(topPage(), 'hide')
  await settle()
  firePageEvent(topPage(), 'show')
  expect(takeLoads()).toEqual(['list'])
  await openUrl('/detail')
  takeLoads()
  await goBack()
  expect(takeLoads()).toEqual([])
})

test('past midnight a page in sight goes on to the new day, and those beneath as they are returned to', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-10T23:59:00+08:00') })
  watchDays()
  await relaunch('/home')
  await openUrl('/list')
  takeLoads()
  await vi.advanceTimersByTimeAsync(50_000)
  expect(takeLoads()).toEqual([])
  await vi.advanceTimersByTimeAsync(600_000)
  expect(takeLoads()).toEqual(['list'])
  await goBack()
  expect(takeLoads()).toEqual(['home'])
  vi.useRealTimers()
})
