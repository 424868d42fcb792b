/*
 * Runs the scanning page on a real page stack with mocked goods, package and price level replies.
 * Each test opens the page by its address, feeds it codes and then reads what an editor would find
 * in storage, or the scanner's own lines. Taking the cart also empties it, which keeps one table
 * row from leaking into the next.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { fetchPriceLevels } from '@/api/customers'
import { fetchSkuAll } from '@/api/goods'
import { fetchPackageList } from '@/api/packages'
import { feedback } from '@/platform/feedback'
import { goBack, openUrl, relaunch, setUpPages, topPage } from '@/platform/pages'
import { readStorage, writeStorage } from '@/utils/storage'
import { finishScanning, initScanPage, resolveScannedCode, restoreScanCart } from './scan-code'
import { SCAN_KEYS, takeScanCart, takeSimplePick } from './scan-hand-off'

// Vitest lifts these calls above the imports; without a factory the functions return undefined
// until `beforeAll` gives them replies.
vi.mock('@/api/goods')
vi.mock('@/api/packages')
vi.mock('@/api/customers')

/**
 * Its one tier price, 4, is filed under level 7, the level that the mocked price list returns.
 */
const plain = {
  skuId: 1,
  goodsId: 10,
  name: '抽纸',
  barcode: 'plain',
  units: [{ unitId: 3, tierPrices: { 7: 4 } }],
}
const serial = { ...plain, skuId: 2, name: '鼠标', barcode: 'serial', enableSerial: 1 }
const pack = { id: 5, name: '福袋', barcode: 'pack', tierPrices: {}, retailPrice: 128 }

vi.stubGlobal('navigator', {})

beforeAll(() => {
  setUpPages({
    findSettings: (route) => ({ route }),
    loadComponent: () => Promise.resolve({}),
    onFailure: (_, error) => expect.fail(String(error)),
    onTopChange: () => {},
  })
  // Only an exact barcode matches, and without a code nothing does, since no fixture has an empty
  // one.
  const listOf = (rows: Array<{ barcode: string }>, code = '') =>
    Promise.resolve({ list: rows.filter(({ barcode }) => barcode === code), total: 0 }) as never
  vi.mocked(fetchSkuAll).mockImplementation(({ name }) => listOf([plain, serial], name))
  vi.mocked(fetchPackageList).mockImplementation(({ keyword }) => listOf([pack], keyword))
  vi.mocked(fetchPriceLevels).mockResolvedValue({ list: [{ id: 7, source: 1 }], total: 1 } as never)
})

// Every test starts with the editor alone on the stack, so going back from the scanner has
// somewhere to land.
beforeEach(() => relaunch('/editor'))

async function open(query: string) {
  await openUrl(`/pages/common/scan-code?${query}`)
  return initScanPage(topPage()!)
}

const REFUSED = '该商品启用了批次/序列号/保质期，不能在此添加'
const NO_PACKAGE = '这是套餐的条码，此处只能添加商品'

// Columns are the query, the code, the toast and the cart as [qty, price] pairs. The serial goods
// come in with 0 because their quantity waits for serials. Level 9 has no price in the fixture,
// yet 4 is still expected.
test.each([
  ['', 'plain', '已添加', [[1, 4]]],
  ['', 'serial', '需分配批次/序列号', [[0, 4]]],
  ['', 'pack', '已添加套餐', [[1, 128]]],
  ['biz=quote&levelId=9', 'plain', '已添加', [[1, 4]]],
  ['biz=purchase&priceMode=purchase', 'pack', NO_PACKAGE, null],
  ['biz=assembly&priceMode=purchase', 'serial', REFUSED, null],
  ['mode=simple&biz=bom', 'serial', REFUSED, null],
  ['mode=simple&biz=bom', 'pack', NO_PACKAGE, null],
  ['mode=simple&biz=bom', 'plain', '已选择，返回中', null],
])('opened with "%s", %s: %s', async (query, code, text, cart) => {
  const scanner = await open(query)
  await resolveScannedCode(scanner, code)
  expect(feedback.toast?.text).toBe(text)
  // The pages are opened by address, without `openScanPage`, so no editor's name is stored and the
  // sale order may take the cart, even in the quote row.
  expect(takeScanCart('sale')?.map(({ qty, price }) => [qty, price]) ?? null).toEqual(cart)
  expect(takeSimplePick()?.skuId).toBe(text === '已选择，返回中' ? 1 : undefined)
})

test('finish waits for the code that is being looked up', async () => {
  const scanner = await open('')
  // Left unawaited on purpose: the lookup must still be running when finishing begins.
  void resolveScannedCode(scanner, 'plain')
  await finishScanning(scanner)
  expect(takeScanCart('sale')).toHaveLength(1)
  await vi.waitFor(() => expect(topPage()?.route).toBe('editor'))
})

test('a reply for a page that was left fills no cart', async () => {
  const scanner = await open('')
  const lookup = resolveScannedCode(scanner, 'plain')
  await goBack()
  await lookup
  expect(readStorage(SCAN_KEYS.cart)).toBe('')
})

test('goods made of a code come in once; those made elsewhere before do not', async () => {
  // Written before the page opens, so it counts as made elsewhere and starts no lookup.
  writeStorage(SCAN_KEYS.createdCode, 'serial')
  const scanner = await open('')
  restoreScanCart(scanner)
  expect(scanner.lookup).toBeNull()
  writeStorage(SCAN_KEYS.createdCode, 'plain')
  restoreScanCart(scanner)
  await scanner.lookup
  // They still lie before the camera.
  expect(scanner.filter.accept('plain', Date.now() + 5000, false)).toBe(false)
  // A second return must not add the goods again: the quantity below stays 1.
  restoreScanCart(scanner)
  expect(scanner.lines.map(({ name, qty }) => [name, qty])).toEqual([['抽纸', 1]])
})

test('one code scanned for the form of new goods leaves the cart below as it is', async () => {
  const scanner = await open('storeId=4')
  await resolveScannedCode(scanner, 'plain')
  await openUrl('/pages/goods/form?from=scan')
  restoreScanCart(await open('mode=barcode'))
  // Two steps back pass over the barcode scanner and the form, to the first scanner with its one
  // line.
  await goBack(2)
  restoreScanCart(scanner)
  expect(scanner.lines).toHaveLength(1)
  expect(readStorage(SCAN_KEYS.store)).toBe('4')
})
