/*
 * Runs the scan cart on the page stack and the stored scan keys, with only the warehouse request
 * replaced. `open` stores the lines, stacks the pages below, opens the cart page and starts a cart
 * on it; the tests then change that cart and read back the stored JSON or the route of the top
 * page. The keys are read once, when a cart starts, so a test writes store, tab and kind of
 * document before it calls `open`.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Warehouse } from '@/api/records'
import { fetchEnabledWarehouses } from '@/api/warehouses'
import { feedback } from '@/platform/feedback'
import { openUrl, relaunch, setUpPages, topPage } from '@/platform/pages'
import { readStorage, writeStorage } from '@/utils/storage'
import {
  applyCartBatches,
  applyCartSerials,
  confirmScanCart,
  initScanCart,
  linesOfDocument,
  removeCartLine,
  saveLineEdit,
  visibleLines,
} from './scan-cart'
import { newCartLine, SCAN_KEYS, storeScanCart, takeScanCart, type ScanCartLine } from './scan-hand-off'

// The other exports stay real, because the cart also takes `isStoreStock` from this module.
vi.mock('@/api/warehouses', async (original) => ({
  ...(await original<object>()),
  fetchEnabledWarehouses: vi.fn(),
}))

const warehouse = (id: number, warehouseType: number, storeId = 0) =>
  ({ id, name: `仓库${id}`, warehouseType, storeId }) as Warehouse

beforeAll(() => {
  setUpPages({
    findSettings: (route) => ({ route }),
    loadComponent: () => Promise.resolve({}),
    onFailure: (_, error) => expect.fail(String(error)),
    onTopChange: () => {},
  })
  vi.mocked(fetchEnabledWarehouses).mockResolvedValue([
    warehouse(1, 1),
    warehouse(2, 2, 5),
    warehouse(3, 2, 6),
  ])
})

/**
 * The first page restarts the stack and the rest go on top. By default the camera lies right below
 * the cart at depth 3, which makes `isOverScanner` true.
 */
async function open(lines: Array<Partial<ScanCartLine>>, pages = ['editor', 'pages/common/scan-code']) {
  storeScanCart(lines.map(newCartLine))
  for (const [at, page] of pages.entries()) await (at ? openUrl(`/${page}`) : relaunch(`/${page}`))
  await openUrl('/pages/common/scan-cart')
  return initScanCart(topPage()!)
}
const stored = () => JSON.parse(readStorage(SCAN_KEYS.cart)) as ScanCartLine[]

// The tab test leaves "purchase" behind, which would take the tabs from the carts after it.
beforeEach(() => writeStorage(SCAN_KEYS.biz, 'sale'))

test('lines without a warehouse get the store’s own, those without its name the name', async () => {
  writeStorage(SCAN_KEYS.store, '6')
  await open([{ skuId: 1 }, { skuId: 2, warehouseId: 1 }])
  // The warehouses arrive after `open` has returned, hence the wait. Store 6 owns warehouse 3,
  // which goes to the line without one; the other line keeps warehouse 1 and only gets its name.
  await vi.waitFor(() => expect(stored().map((line) => line.warehouseName)).toEqual(['仓库3', '仓库1']))
})

test('serials and batches are stored with their warehouse and give the quantity; a move empties them', async () => {
  const place = { warehouseId: 2, warehouseName: '仓库2' }
  const cart = await open([
    { skuId: 1, enableSerial: 1, price: 5, warehouseId: 1, warehouseName: '仓库1' },
    { skuId: 2, enableBatch: 1, warehouseId: 1, warehouseName: '仓库1' },
  ])
  applyCartSerials(cart, 0, ['a', 'b', 'c'], place)
  applyCartBatches(
    cart,
    1,
    [
      { batchNo: 'x', quantity: 2 },
      { batchNo: 'y', quantity: 0 },
    ],
    place,
  )
  // Three serials at 5 each make 15.00. Batch y has quantity 0 and is dropped, so the quantity is
  // that of x alone.
  expect(stored()).toMatchObject([
    { snList: ['a', 'b', 'c'], qty: 3, amountText: '15.00', warehouseId: 2 },
    { batches: [{ batchNo: 'x', quantity: 2, expiryDate: 0 }], qty: 2, warehouseId: 2 },
  ])

  saveLineEdit(cart, 0, { price: 6, qty: 3, ...place })
  expect(stored()[0]).toMatchObject({ qty: 3, price: 6 })
  // The edit still says 3, but the move from warehouse 2 to 1 overrules it with 0.
  saveLineEdit(cart, 0, { price: 6, qty: 3, warehouseId: 1, warehouseName: '仓库1' })
  expect(stored()[0]).toMatchObject({ snList: [], qty: 0, warehouseId: 1 })
  expect(feedback.toast?.text).toContain('请重新分配序列号')
})

test('a line that is set to 0 leaves the cart: the document would take one of it', async () => {
  const place = { warehouseId: 1, warehouseName: '仓库1' }
  const cart = await open([
    { skuId: 1, qty: 2 },
    { skuId: 2, enableSerial: 1 },
  ])
  saveLineEdit(cart, 1, { price: 6, qty: 0, ...place })
  saveLineEdit(cart, 0, { price: 6, qty: 0, ...place })
  expect(stored()).toMatchObject([{ skuId: 2, price: 6 }])
})

test('the tab follows the lines; a document that goes one way has no tabs', async () => {
  writeStorage(SCAN_KEYS.tab, 'sale')
  const lines = [{ docType: 'return' as const, skuId: 1, name: 'Red Cup', price: 2, qty: 3 }]
  const cart = await open(lines)
  // Only a return is in the cart, so the stored tab "sale" gives way, in the cart and in storage.
  expect([cart.tab, readStorage(SCAN_KEYS.tab)]).toEqual(['return', 'return'])
  cart.search = ' red '
  expect(visibleLines(cart)).toHaveLength(1)
  cart.search = 'blue'
  expect(visibleLines(cart)).toHaveLength(0)

  writeStorage(SCAN_KEYS.biz, 'purchase')
  writeStorage(SCAN_KEYS.tab, 'sale')
  const single = await open(lines)
  // The only line is a return, yet it shows under "sale": a single document doesn't look at
  // `docType`.
  expect([single.tab, linesOfDocument(single).length]).toEqual(['sale', 1])
})

test('confirming goes straight to the editor', async () => {
  const cart = await open([{ skuId: 1 }])
  removeCartLine(cart, 0)
  confirmScanCart(cart)
  expect(feedback.toast?.text).toBe('请先扫码添加商品')
  expect(topPage()?.route).toBe('pages/common/scan-cart')
  // A new cart has its own `lastConfirm`, so the refused confirm just before doesn't block this
  // one.
  confirmScanCart(await open([{ skuId: 1 }]))
  await vi.waitFor(() => expect(topPage()?.route).toBe('editor'))
  expect(takeScanCart('sale')).toHaveLength(1)

  // Opened by the sale order itself: an empty cart is an answer.
  const returns = await open([{ skuId: 1 }], ['home', 'editor'])
  // No camera lies below this time, so the empty cart is handed over and one step back reaches the
  // editor.
  removeCartLine(returns, 0)
  confirmScanCart(returns)
  await vi.waitFor(() => expect(topPage()?.route).toBe('editor'))
  expect(takeScanCart('sale')).toEqual([])
})
