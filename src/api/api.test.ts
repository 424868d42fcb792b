import { beforeEach, expect, test, vi } from 'vitest'
import { uploadFile } from '@/platform/http'
import { chooseDefaultStore } from '@/store/default-store'
import { resolveFirstMediaUrl, resolveMediaUrl } from '@/utils/media'
import { buildQueryUrl, sendRequest, type RequestOptions } from '@/utils/request'
import { mergeUserInfo, writeUserInfo } from '@/utils/session'
import { login } from './auth'
import { readDocument } from './documents'
import { fetchGoodsList } from './goods'
import { fetchSkuInStockSnList, fetchSnList, fetchStockList } from './inventory'
import { fetchAllEnabledStores, fetchAllPages } from './lists'
import { fetchSaleOrderView } from './sales'
import { buildShareDocImageUrl } from './sharing'
import { fetchStoreAccountList } from './funds'
import { fetchWarehouseList } from './shop'
import { uploadImage } from './upload'

vi.useFakeTimers()
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn() }))
vi.mock('@/platform/http', () => ({ uploadFile: vi.fn() }))
vi.mock('@/utils/request', async (original) => ({
  ...(await original<typeof import('@/utils/request')>()),
  sendRequest: vi.fn(),
}))
const send = vi.mocked(sendRequest)
const sent = (): RequestOptions => send.mock.lastCall![0]

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  send.mockReset().mockResolvedValue(null)
  writeUserInfo(null)
})

test('what a call sends: nothing that is not set, lists in the address', () => {
  const brackets = '%5B%5D='
  const cases: Array<[() => unknown, string]> = [
    [() => fetchStockList(0, 1, 100), 'page=1&pageSize=100'],
    [() => fetchStockList(7, 1, 100), `page=1&pageSize=100&warehouseIds${brackets}7`],
    [() => fetchSnList(1, 8, '', '', -1, 0, 0, 0), 'page=1&pageSize=8'],
    [() => fetchSnList(1, 8, '', 'A 1', 2, 0, 0, 0), 'page=1&pageSize=8&status=2&sn=A%201'],
    [
      () => fetchSkuInStockSnList(1, 0, 0, '', 1, 8),
      `page=1&pageSize=8&status=1&goodsId=1&skuId=0&warehouseIds${brackets}0`,
    ],
    [
      () => fetchGoodsList({ name: '', categoryIds: [4, 5] }),
      `name=&categoryIds${brackets}4&categoryIds${brackets}5`,
    ],
    [() => fetchStoreAccountList(0, ''), 'keyword=&page=1&pageSize=20'],
    [() => fetchStoreAccountList(5, '', 1, 100), `keyword=&storeIds${brackets}5&page=1&pageSize=100`],
    [
      () => buildShareDocImageUrl('sale_order', 3, 'a&b', 2, 0),
      'docType=sale_order&id=3&token=a%26b&scale=2',
    ],
  ]
  for (const [call, query] of cases) {
    const made = call()
    const address = typeof made === 'string' ? made : buildQueryUrl('', sent().data as object)
    expect(address.split('?')[1]).toBe(query)
  }
  void fetchWarehouseList(1, 1, '', -1)
  expect(sent().data).toEqual({ page: 1, pageSize: 1, name: '', includeStore: 0, storeId: 0 })
  void login('138', 'x', 2, 12)
  expect(sent()).toMatchObject({ auth: false, form: true, data: { loginType: 2, tenantId: 12 } })
})

test('a document is read once in half an hour, unless an editor asks', async () => {
  send
    .mockResolvedValueOnce(null)
    .mockResolvedValueOnce({ id: 1 })
    .mockResolvedValueOnce({ id: 1, remark: 'neu' })
  expect(await fetchSaleOrderView(1)).toBeNull()
  expect(await fetchSaleOrderView(1)).toEqual({ id: 1 })
  expect(await fetchSaleOrderView(1)).toEqual({ id: 1 })
  expect(send).toHaveBeenCalledTimes(2)
  expect(await fetchSaleOrderView(1, { fresh: true })).toEqual({ id: 1, remark: 'neu' })
  expect(await fetchSaleOrderView(1)).toEqual({ id: 1, remark: 'neu' })
  expect(send).toHaveBeenCalledTimes(3)
})

test('a record is found at the top level of a view and under item', () => {
  const items = [{ id: 9 }]
  expect(readDocument({ id: 1, items } as never)).toEqual({ id: 1, items })
  expect(readDocument({ item: { id: 1 }, items } as never)).toEqual({ id: 1, items })
  expect(readDocument(null)).toBeNull()
})

test.each([
  ['pages of a long list', 250, 250, 3],
  ['no more than 20 pages', 5000, 2000, 20],
  ['one page without a total', undefined, 100, 1],
])('walks %s', async (_, total, rows, pages) => {
  const list = vi.fn(async ({ page = 1, pageSize = 0 }) => ({
    list: Array.from({ length: Math.min(pageSize, (total ?? 1e9) - (page - 1) * pageSize) }, () => page),
    total,
  }))
  const walked = await fetchAllPages(list, { status: 1 })
  expect([walked.length, walked[walked.length - 1], list.mock.calls.length]).toEqual([rows, pages, pages])
  expect(list.mock.lastCall![0]).toEqual({ status: 1, page: pages, pageSize: 100 })
})

test('stores come up to ten pages; a failed page gives none', async () => {
  const page = { list: Array.from({ length: 100 }, () => ({ id: 1 })), total: 2500 }
  send.mockResolvedValue(page)
  expect(await fetchAllEnabledStores()).toMatchObject({ list: { length: 1000 }, total: 2500 })
  send.mockReset().mockResolvedValueOnce(page).mockRejectedValueOnce(new Error('offline'))
  await expect(fetchAllEnabledStores()).rejects.toThrow('offline')
})

test('the store of a new document', async () => {
  const stores = [{ id: 3 }, {}, { id: 5 }]
  expect(await chooseDefaultStore([{}, { id: 0 }], 3)).toBe(0)
  expect(await chooseDefaultStore(stores, 5)).toBe(5)
  send.mockRejectedValueOnce(new Error('offline'))
  expect(await chooseDefaultStore(stores, 0)).toBe(3)
  send.mockResolvedValueOnce({ storeIds: [7, 5] })
  expect(await chooseDefaultStore(stores, 9)).toBe(5)
  mergeUserInfo({ storeIds: [8] })
  expect(await chooseDefaultStore(stores, 0)).toBe(3)
  expect(send).toHaveBeenCalledTimes(2)
})

test.each([
  [200, '{"code":0,"data":{"url":"https://x/a.png"}}', 'https://x/a.png'],
  [200, '{"code":0,"data":{"path":"/upload/a.png"}}', 'http://localhost/upload/a.png'],
  [200, '{"code":0,"data":{"url":"","path":"/a.png"}}', '上传返回为空'],
  [200, '{"code":3,"message":"图片太大"}', '图片太大'],
  [200, '', '上传返回缺少 code'],
  [200, '<html>', '上传返回解析失败'],
  [413, '', '上传失败（HTTP 413）'],
])('an upload answered with %s %s', async (statusCode, data, outcome) => {
  vi.mocked(uploadFile).mockResolvedValue({ statusCode, data })
  const upload = uploadImage('blob:1').catch((error: Error) => error.message)
  await vi.advanceTimersByTimeAsync(200)
  expect(await upload).toBe(outcome)
})

test.each([
  [' ', ''],
  [' /static/a.png ', 'http://localhost/static/a.png'],
  ['upload/x.png', 'http://localhost/upload/x.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['https://cdn.example/a.png', 'https://cdn.example/a.png'],
])('the picture %j loads from %j', (path, address) => expect(resolveMediaUrl(path)).toBe(address))

test('of several pictures the first is shown', () => {
  expect(resolveFirstMediaUrl(' a.png,b.png')).toBe('http://localhost/a.png')
  expect(resolveFirstMediaUrl(',b.png')).toBe('')
})
