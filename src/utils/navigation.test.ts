import { expect, test, vi } from 'vitest'
import { hideLoading } from '@/platform/feedback'
import { goBack, openUrl, pageStack, relaunch, setUpPages } from '@/platform/pages'
import {
  decodeQueryValue,
  goBackOrHome,
  goBackToPage,
  openPage,
  readQueryParam,
  showTimedLoading,
} from './navigation'

vi.mock('@/platform/feedback', () => ({ showLoading: vi.fn(), hideLoading: vi.fn() }))

setUpPages({
  findSettings: (route) => ({ route, tab: route === 'pages/index/index' ? 0 : undefined }),
  loadComponent: () => Promise.resolve({}),
  onFailure(_, error) {
    throw error
  },
  onTopChange: () => {},
})

/** Moves run one after the other, so the end of this empty one is the end of all. */
async function settled() {
  await goBack(0)
  return pageStack().map((page) => page.route)
}

async function open(...urls: string[]) {
  await relaunch(urls[0]!)
  for (const url of urls.slice(1)) await openUrl(url)
}

test.each([
  ['an open page', '/list?x=1', ['home', 'list']],
  ['the page just below', '/detail', ['home', 'list', 'detail']],
  ['the page on top', '/form', ['home', 'list', 'detail', 'form']],
  ['a page that is not open', '/other?x=1', ['home', 'list', 'detail', 'other']],
  ['nowhere', '', ['home', 'list', 'detail', 'form']],
])('back to %s', async (_, url, expected) => {
  await open('/home', '/list', '/detail', '/form')
  goBackToPage(url)
  expect(await settled()).toEqual(expected)
})

test('a page gets the values it was opened with, whatever stands in them', async () => {
  await open('/home')
  await openPage('pages/goods/form', { barcode: '50%&id=1 #?', id: 7, from: undefined })
  expect(pageStack().at(-1)?.query).toEqual({ barcode: '50%&id=1 #?', id: '7' })
})

test('back from the only page leads home', async () => {
  await open('/list', '/detail')
  goBackOrHome()
  expect(await settled()).toEqual(['list'])
  goBackOrHome()
  expect(await settled()).toEqual(['pages/index/index'])
})

test('a query value is decoded once', async () => {
  await open('/home', '/list?name=100%2525%20%E7%B3%96&empty=')
  expect(['name', 'empty', 'none'].map(readQueryParam)).toEqual(['100%25 糖', '', ''])
  expect(['a%20b', '50%', 'plain'].map(decodeQueryValue)).toEqual(['a b', '50%', 'plain'])
})

test('the loading indicator goes a while after the last call', () => {
  vi.useFakeTimers()
  showTimedLoading('一')
  vi.advanceTimersByTime(500)
  showTimedLoading('二')
  vi.advanceTimersByTime(999)
  expect(hideLoading).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(hideLoading).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
