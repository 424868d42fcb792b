import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { feedback, showToast } from '@/platform/feedback'
import { HttpError, httpRequest, type HttpRequest } from '@/platform/http'
import { relaunch } from '@/platform/pages'
import { reportAppError } from './error-report'
import { writeHalfHourCache, readHalfHourCache } from './half-hour-cache'
import { countWrites, type DataDomain } from './page-return'
import { buildQueryUrl, encodeFormBody, mayBeBooked, sendRequest, type RequestOptions } from './request'
import { askFirst, askWhile, Unwanted } from './request-gate'
import { appendRunLog, snapshotRunLog } from './run-log'
import { clearSession, isLoggedIn, readAccessToken, saveLoginResult } from './session'

vi.useFakeTimers()
vi.mock('@/platform/http', async (original) => ({
  ...(await original<typeof import('@/platform/http')>()),
  httpRequest: vi.fn(),
}))
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn(), feedback: { toast: null } }))
vi.mock('@/platform/device', () => ({ readDevice: () => ({ model: '测试机', platform: 'android' }) }))
vi.mock('@/platform/pages', () => ({ relaunch: vi.fn(), topPage: () => undefined, pageStack: () => [] }))

const http = vi.mocked(httpRequest)
const toast = vi.mocked(showToast)
const toasts = () => toast.mock.calls.map(([text]) => text)

interface Sent extends HttpRequest {
  answer(data: unknown, statusCode?: number): void
  fail(error: unknown): void
}
let sent: Sent[]
const last = () => sent[sent.length - 1]!
const later = (ms = 200) => vi.advanceTimersByTimeAsync(ms)

const get = (url: string, more: Partial<RequestOptions> = {}) =>
  sendRequest({ url, method: 'GET', data: {}, auth: true, ...more })
const post = (url: string, more: Partial<RequestOptions> = {}) =>
  sendRequest({ url, method: 'POST', data: {}, auth: true, ...more })
const signIn = (name: string, seconds = 7200) =>
  saveLoginResult({
    accessToken: `${name}-access`,
    refreshToken: `${name}-refresh`,
    expiresIn: seconds,
    refreshExpiresIn: seconds * 10,
    userId: 7,
    tenantId: 3,
  })

beforeEach(() => {
  vi.setSystemTime(new Date('2026-03-10T10:00:00+08:00'))
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  sent = []
  toast.mockClear()
  vi.mocked(relaunch).mockClear()
  http.mockImplementation(
    (request) =>
      new Promise((resolve, reject) =>
        sent.push({
          ...request,
          answer: (data, statusCode = 200) => resolve({ statusCode, data }),
          fail: reject,
        }),
      ),
  )
  signIn('first')
})

afterEach(async () => {
  await later(30_000)
  clearSession()
})

test('queries and forms: lists in brackets, nothing for null', () => {
  const params = { a: [1, null], b: null, c: true, 名: 'a&b' }
  expect(encodeFormBody(params)).toBe('a%5B%5D=1&a%5B%5D=&c=true&%E5%90%8D=a%26b')
  expect(buildQueryUrl('/x', params)).toBe('/x?a%5B%5D=1&c=true&%E5%90%8D=a%26b')
  expect(buildQueryUrl('/x', { a: null })).toBe('/x')
})

test('the caller gets the data; the console never sees a secret', async () => {
  const reply = post('/tenant/auth/login', {
    auth: false,
    form: true,
    data: { mobile: '138', password: 'geheim' },
  })
  await later()
  expect(last().headers).toMatchObject({
    'Mb-Client-Type': 'app',
    'Content-Type': expect.stringContaining('form'),
  })
  expect(last().headers).not.toHaveProperty('Authorization')
  expect(last().data).toBe('mobile=138&password=geheim')
  last().answer({ code: 0, data: { id: 1 } })
  await later()
  await expect(reply).resolves.toEqual({ id: 1 })
  expect(JSON.stringify(vi.mocked(console.info).mock.calls)).toContain('***')
  expect(JSON.stringify(vi.mocked(console.info).mock.calls)).not.toContain('geheim')
})

test.each<[name: string, reply: [unknown, number?], shown: string[], more?: Partial<RequestOptions>]>([
  ['a refusal', [{ code: 5, message: '库存不足' }], ['库存不足']],
  ['a refusal without a text', [{}], ['操作失败']],
  ['a silent refusal', [{ code: 5, message: '库存不足' }], [], { silent: true }],
  ['a broken server', [null, 502], ['请求失败（502）']],
  ['an empty reply', [null], ['返回数据异常']],
  ['401 for a call without token', [{ code: 401, message: 'x' }], [], { auth: false }],
  ['the end of the sign-in on an open page', [{ code: 10010, message: 'x' }], [], { noAuthRedirect: true }],
])('%s is rejected with its code and text', async (_, [data, status], shown, more) => {
  const call = get('/tenant/x', more).catch((error: unknown) => error)
  await later()
  last().answer(data, status)
  await later()
  const { code, message } = (data ?? {}) as { code?: number; message?: string }
  expect(await call).toMatchObject({ code, message: message ?? shown[0] })
  expect(toasts()).toEqual(shown)
  expect(isLoggedIn()).toBe(true)
})

test('without a reply the user is told, also for a silent call', async () => {
  const call = get('/tenant/x', { silent: true }).catch((error: unknown) => error)
  await later()
  last().fail(new HttpError('request:fail timeout'))
  await later()
  expect(await call).toBeInstanceOf(HttpError)
  expect(toasts()).toEqual(['网络异常，请检查网络后重试'])
})

test('a reading that fails does not take the place of a success that is still told; a save does', async () => {
  feedback.toast = { text: '销售单已保存', icon: 'success', position: 'middle' }
  const calls = [get('/tenant/x'), post('/tenant/x/add')].map((call) => call.catch(() => {}))
  for (const _ of calls) {
    await later()
    last().answer(null, 503)
    await later()
  }
  await Promise.all(calls)
  feedback.toast = null
  expect(toasts()).toEqual(['请求失败（503）'])
})

test('one request at a time; one that hangs is given up after 25 seconds', async () => {
  const first = get('/tenant/1')
  const second = get('/tenant/2')
  await later()
  expect(sent).toHaveLength(1)
  last().answer({ code: 0, data: 1 })
  await later()
  expect(sent).toHaveLength(2)
  const third = get('/tenant/3')
  await later(24_000)
  expect(sent).toHaveLength(2)
  await later(2000)
  expect(sent).toHaveLength(3)
  sent[1]!.answer({ code: 0, data: 2 })
  sent[2]!.answer({ code: 0, data: 3 })
  await later()
  expect(await Promise.all([first, second, third])).toEqual([1, 2, 3])
})

test('a save goes before reads that wait; what nobody waits for is never sent', async () => {
  const paths = () => sent.map(({ url }) => url.replace(/.*tenant/, ''))
  const stockWrites = countWrites(['stock'])
  let isWanted = true
  const left = vi.fn()
  void get('/tenant/1')
  await later()
  void get('/tenant/2')
  askWhile(
    () => isWanted,
    () => get('/tenant/left').then(null, left),
  )
  void post('/tenant/inventory/query/sn/check')
  void askFirst(() => get('/tenant/needed'))
  void get('/tenant/3')
  void post('/tenant/customer/add')
  void post('/tenant/customer/edit')
  await later()
  isWanted = false
  await later()
  for (const _ of Array.from({ length: 7 })) {
    last().answer({ code: 0, data: null })
    await later()
  }
  const first = ['/1', '/needed', '/customer/add', '/customer/edit']
  expect(paths()).toEqual([...first, '/2', '/inventory/query/sn/check', '/3'])
  expect(left).toHaveBeenCalledWith(expect.any(Unwanted))
  // Looking up serial numbers books nothing.
  expect(countWrites(['stock'])).toBe(stockWrites)
})

test('a save waits neither for a second copy of what is on its way, nor for reads before its next step', async () => {
  const levels = '/tenant/customer/customer/price-level/all'
  const shown = get(levels)
  await later()
  void get('/tenant/other')
  const needed = get(levels, { quiet: true })
  void needed.then(() => get('/tenant/needed', { quiet: true })).then(() => post('/tenant/add'))
  for (const data of ['levels', 'needed', 'added', 'other']) {
    await later()
    last().answer({ code: 0, data })
  }
  expect(await Promise.all([shown, needed])).toEqual(['levels', 'levels'])
  const paths = sent.map(({ url }) => new URL(url).pathname)
  expect(paths).toEqual([levels, '/tenant/needed', '/tenant/add', '/tenant/other'])
})

test('what a write makes needless, as the sign-in does the texts of its page, is not read after it', async () => {
  let isOut = true
  void post('/tenant/auth/login').then(() => (isOut = false))
  await later()
  askWhile(
    () => isOut,
    () => get('/tenant/auth/agreement/titles').catch(() => {}),
  )
  last().answer({ code: 0 })
  await later()
  expect(sent).toHaveLength(1)
})

test('dictionaries are asked for once in two minutes, and again after any write or error report', async () => {
  const url = '/tenant/goods/goods/unit/list'
  const ask = async (data?: object) => {
    const before = sent.length
    const call = get(url, { data })
    await later()
    if (sent.length > before) last().answer({ code: 0, data: { list: [before] } })
    await later()
    return call
  }
  const first = await ask()
  expect(await ask()).toEqual(first)
  expect(await ask()).not.toBe(first)
  expect(sent).toHaveLength(1)
  await ask({ page: 2 })
  expect(sent).toHaveLength(2)
  await later(120_000)
  await ask()
  expect(sent).toHaveLength(3)
  for (const write of [() => post('/tenant/message/read'), () => reportAppError({})]) {
    void write()
    await later()
    last().answer({ code: 0, data: null })
    await later()
    await ask()
  }
  expect(sent).toHaveLength(7)
})

test('a token that ran out is renewed once for all, and each call made again', async () => {
  const calls = [get('/tenant/1'), post('/tenant/2')]
  await later()
  last().answer({ code: 401 })
  await later()
  // The second call goes out while the renewal is under way.
  const renewal = sent.find((request) => request.url.endsWith('/auth/refresh'))!
  expect(renewal.data).toBe('refreshToken=first-refresh')
  expect(renewal.headers).not.toHaveProperty('Authorization')
  sent.find((request) => request.url.endsWith('/tenant/2'))!.answer({ code: 401 })
  await later()
  renewal.answer({ code: 0, data: { accessToken: 'new-access', expiresIn: 60 } })
  await later()
  expect(last().headers).toMatchObject({ Authorization: 'Bearer new-access' })
  last().answer({ code: 0, data: 'one' })
  await later()
  last().answer({ code: 0, data: 'two' })
  await later()
  expect((await Promise.all(calls)).toSorted()).toEqual(['one', 'two'])
  expect(sent.filter((request) => request.url.endsWith('/auth/refresh'))).toHaveLength(1)
  expect(toasts()).toEqual([])
})

test('calls that waited while the token ran out cause no further renewal', async () => {
  const calls = Promise.all(['/tenant/1', '/tenant/2', '/tenant/3', '/tenant/4'].map((url) => get(url)))
  const isRenewal = (request: Sent) => request.url.endsWith('/auth/refresh')
  for (let next = 0; next < 10; next += 1) {
    await later(60)
    const request = sent[next]
    if (!request) break
    const isOld = request.headers?.Authorization === 'Bearer first-access'
    if (isRenewal(request)) request.answer({ code: 0, data: { accessToken: 'new-access' } })
    else request.answer(isOld ? { code: 401 } : { code: 0, data: request.url.slice(-1) })
  }
  expect(await calls).toEqual(['1', '2', '3', '4'])
  expect(sent.filter(isRenewal)).toHaveLength(1)
})

test.each<[answer: string, end: () => void]>([
  ['no reply', () => last().fail(new HttpError('request:fail timeout'))],
  ['a busy service', () => last().answer({ code: 429 }, 429)],
  ['a closed gateway', () => last().answer(null, 403)],
  ['a page of the hotel', () => last().answer('<html>请先登录酒店网络</html>')],
])('a renewal that gets %s leaves the user signed in where they are', async (_, end) => {
  const call = post('/tenant/save').catch((error: unknown) => error)
  await later()
  last().answer({ code: 401 })
  await later()
  end()
  await later(1000)
  const error = await call
  expect(error).toMatchObject({ code: 401 })
  expect(mayBeBooked(error)).toBe(false)
  expect(toasts()).toEqual(['网络异常，请检查网络后重试'])
  expect(isLoggedIn()).toBe(true)
  expect(relaunch).not.toHaveBeenCalled()
})

test('what stood there at the tap is what is sent, also a second time', async () => {
  const data = { items: [{ qty: 1 }] }
  void get('/tenant/1')
  void post('/tenant/save', { data })
  await later()
  data.items[0]!.qty = 5
  last().answer({ code: 0 })
  await later()
  expect(last().data).toEqual({ items: [{ qty: 1 }] })
  last().answer({ code: 401 })
  await later()
  last().answer({ code: 0, data: { accessToken: 'new-access' } })
  await later()
  expect(last()).toMatchObject({
    data: { items: [{ qty: 1 }] },
    headers: { Authorization: 'Bearer new-access' },
  })
  last().answer({ code: 0 })
})

test('a refused renewal ends the sign-in and says so', async () => {
  const call = post('/tenant/save').catch((error: unknown) => error)
  await later()
  last().answer({ code: 401, message: 'x' })
  await later()
  last().answer({ code: 7 })
  await later(1000)
  expect(await call).toMatchObject({ code: 401 })
  expect(toasts()).toEqual(['登录已失效，请重新登录'])
  expect(relaunch).toHaveBeenCalledWith('/pages/login/login')
  expect(isLoggedIn()).toBe(false)
})

test('a tap on save does not fail in silence when the sign-in ran out for good', async () => {
  signIn('short', 1)
  const call = post('/tenant/save').catch((error: unknown) => error)
  await later(11_000)
  last().answer({ code: 401, message: 'x' })
  await later(1000)
  await call
  expect(toasts()).toEqual(['登录已失效，请重新登录'])
  expect(relaunch).toHaveBeenCalledOnce()
})

test('what comes late for an earlier sign-in leaves the present one alone', async () => {
  const refused = get('/tenant/1').catch((error: unknown) => error)
  await later()
  last().answer({ code: 401 })
  await later()
  signIn('second')
  last().answer({ code: 0, data: { accessToken: 'stray', expiresIn: 60 } })
  await later()
  expect(await refused).toMatchObject({ code: 401 })
  expect(readAccessToken()).toBe('second-access')

  const ended = get('/tenant/2').catch((error: unknown) => error)
  await later()
  signIn('third')
  last().answer({ code: 10010, message: '已在别处登录' })
  await later()
  await ended
  expect(readAccessToken()).toBe('third-access')
  expect(toasts()).toEqual([])
})

test('whoever signs in next neither waits for what the user before had asked for, nor sees it', async () => {
  const left = ['/on-its-way', '/waiting'].map((url) => get(url).catch((error: unknown) => error))
  await later()
  signIn('second')
  void get('/mine')
  last().answer({ code: 0, data: { name: 'of the first' } })
  await later()
  expect(sent.map(({ url }) => new URL(url).pathname)).toEqual(['/on-its-way', '/mine'])
  expect(await Promise.all(left)).toEqual([expect.any(Unwanted), expect.any(Unwanted)])
  last().answer({ code: 0 })
})

test.each<[url: string, domains: DataDomain[]]>([
  ['/tenant/sales/sales/sale-order/add', ['sale', 'home', 'stock', 'goods', 'funds', 'customer', 'supplier']],
  [
    '/tenant/purchase/purchase/supplier/add',
    ['purchase', 'home', 'stock', 'goods', 'funds', 'customer', 'supplier'],
  ],
  ['/tenant/goods/goods/mgr/edit', ['goods', 'sale', 'purchase', 'stock', 'home', 'pick']],
  ['/tenant/funds/income/receipt/add', ['funds', 'sale', 'purchase', 'customer', 'supplier']],
  ['/tenant/inventory/stock/check/add', ['stock', 'goods']],
  ['/tenant/settings/shop/staff/edit', ['shop']],
  ['/tenant/settings/basic/print-setting/printer/save', ['print']],
])('a write to %s makes obsolete what it changed', async (url, domains) => {
  writeHalfHourCache('sale:detail:1', '{}')
  writeHalfHourCache('shop:info', '{}')
  const all: DataDomain[] = [
    'sale',
    'purchase',
    'goods',
    'stock',
    'home',
    'pick',
    'customer',
    'supplier',
    'funds',
    'shop',
    'print',
  ]
  const before = all.map((domain) => countWrites([domain]))
  void post(url)
  await later()
  last().answer({ code: 0 })
  await later()
  const written = all.filter((domain, at) => countWrites([domain]) > before[at]!)
  expect(written.toSorted()).toEqual(domains.toSorted())
  expect(readHalfHourCache('sale:detail:1')).toBe(domains.includes('sale') ? '' : '{}')
  expect(readHalfHourCache('shop:info')).toBe(domains.includes('shop') ? '' : '{}')
})

test.each<[name: string, end: () => void, mayBeBooked: boolean]>([
  ['without a reply', () => last().fail(new HttpError('request:fail timeout')), true],
  ['that broke the server', () => last().answer(null, 502), true],
  ['that is refused', () => last().answer({ code: 5, message: '不行' }), false],
  ['that finds no service', () => last().answer(null, 404), false],
])('a write %s: may it have been booked?', async (_, end, expected) => {
  const before = countWrites(['customer'])
  const call = post('/tenant/customer/customer/mgr/add').catch((error: unknown) => error)
  await later()
  end()
  await later()
  expect(mayBeBooked(await call)).toBe(expected)
  expect(countWrites(['customer']) > before).toBe(expected)
})

test('the run log tells call, reply and refusal', async () => {
  appendRunLog('APP', 'mark')
  void get('/tenant/x').catch(() => {})
  await later()
  last().answer({ code: 5, message: '不行' })
  await later()
  const entries = snapshotRunLog().map(({ tag, msg }) => `${tag} ${msg}`)
  expect(entries.slice(entries.lastIndexOf('APP mark') + 1)).toEqual([
    'REQ GET /tenant/x',
    'RES /tenant/x status=200',
    'BIZ /tenant/x code=5 不行',
  ])
})
