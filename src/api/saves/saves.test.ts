import { beforeEach, expect, test, vi } from 'vitest'
import { describeNotice } from '@/components/save-notice/texts'
import { buildCustomerBody, newCustomerForm } from '@/pages/customer/form'
import { HttpError, httpRequest } from '@/platform/http'
import { hasLine } from '@/platform/line'
import type { Page } from '@/platform/pages'
import { dayStartSeconds } from '@/utils/dates'
import { clearSession, saveLoginResult } from '@/utils/session'
import { beginSave, saveNotices, type Ending, type SaveKind, type SaveRequest } from '@/utils/saves/saves'
import { stampSecond } from '@/utils/saves/second'
import type { Fault } from '../../../service/frame/faults'
import { signedIn, type Client } from '../../../service/testing'
import type { SaleOrderBody, SaleReturnBody } from '../records'
import { accountDeletion, accountSave } from './account'
import { accountTransferDeletion, accountTransferSave } from './account-transfer'
import { assemblySave, assemblyVoid, disassemblySave, disassemblyVoid } from './assembly'
import { customerSave } from './customer'
import { documentPayment } from './document-payment'
import { loadSaveKind, saveKindNames } from './kinds'
import { otherMoney } from './other-money'
import { customerDeletion, customerStatus } from './party-actions'
import { holdsAll } from './recognise'
import { recipeDeletion, recipeSave } from './recipe'
import { paymentSave, paymentVoid, receiptSave, receiptVoid } from './settlement'
import { saleOrderSave, type SaleOrderData } from './sale-order'
import { supplierSave } from './supplier'
import { stocktakeConfirm, stocktakeSave, stocktakeVoid, transferSave, transferVoid } from './stock-documents'
import {
  purchasePreorderSave,
  purchaseReturnSave,
  salePreorderSave,
  saleQuoteSave,
  saleReturnSave,
} from './trade-documents'

vi.useFakeTimers()
const page = vi.hoisted(() => ({
  route: 'pages/customer/form',
  query: {},
  handlers: { show: [], unload: [] },
}))
vi.mock('@/platform/http', async (original) => ({
  ...(await original<typeof import('@/platform/http')>()),
  httpRequest: vi.fn(),
}))
vi.mock('@/platform/feedback', () => ({ showToast: vi.fn() }))
vi.mock('@/platform/device', () => ({ readDevice: () => ({ model: '测试机', platform: 'android' }) }))
const stack = vi.hoisted((): unknown[] => [])
vi.mock('@/platform/pages', () => ({
  topPage: () => stack.at(-1),
  pageStack: () => stack,
  goBack: () => Promise.resolve(true),
}))

let client: Client

/** The program talks to the practice service, without a wire between them. */
beforeEach(async () => {
  vi.setSystemTime(new Date('2026-03-10T10:00:00+08:00'))
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  clearSession()
  saveNotices.list = []
  stack.splice(0, Infinity, page)
  client = await signedIn({ now: new Date() })
  saveLoginResult(await client.signIn())
  vi.mocked(httpRequest).mockImplementation(async ({ url, method, data = {}, headers = {} }) => {
    const { pathname, searchParams } = new URL(url)
    const values = { ...Object.fromEntries(searchParams), ...(data as object) }
    const lower = Object.fromEntries(
      Object.entries(headers).map(([key, value]) => [key.toLowerCase(), value]),
    )
    const reply = await client.service.handle({ method, path: pathname, values, headers: lower })
    if (reply.broken) throw new HttpError('request:fail')
    return { statusCode: reply.status, data: JSON.parse(String(reply.body)) as unknown }
  })
})

/** Saves and lets a minute pass; a question of the notice is answered with "send anew". */
async function saveThrough<Data>(
  kind: SaveKind<Data>,
  data: Data,
  path = '',
  fault: Fault = {},
  more: Partial<SaveRequest<Data>> = {},
) {
  if (path) client.service.faults.add(path, fault)
  const told: string[] = []
  let ending: Ending | undefined
  void beginSave(kind, { data, name: '', ...more }, page as unknown as Page).then(
    (reached) => (ending = reached),
  )
  for (let step = 0; step < 900; step += 1) {
    await vi.advanceTimersByTimeAsync(100)
    const [notice] = saveNotices.list
    if (notice && told.at(-1) !== notice.state) told.push(notice.state)
    if (notice?.state === 'missing') notice.choose('go')
    if (notice?.state === 'changed') notice.choose('drop')
  }
  // What is booked in part stays until its page sends the rest.
  const isHalf = ending?.state === 'refused' && Object.keys(ending.booked).length > 0
  const kept = Object.keys(localStorage).filter((key) => key.includes('kept_save'))
  expect(kept).toHaveLength(isHalf ? 1 : 0)
  return { ending, told: told.join() }
}

const LOST = { loseReply: true }
const CUT = { drop: true }

test.each<[name: string, fault: Fault, booked: number, told: string, state?: string]>([
  ['an ordinary save', {}, 1, ''],
  ['a lost reply', LOST, 1, 'checking'],
  ['a lost reply behind a gateway', { status: 502 }, 1, 'checking,missing'],
  ['a broken connection', CUT, 1, 'checking,missing'],
  ['a refusal', { refuse: '名称重复' }, 0, '', 'refused'],
  ['a busy service', { status: 429 }, 0, '', 'refused'],
])('%s of a new customer', async (_, fault, booked, told, state = 'saved') => {
  const body = buildCustomerBody({ ...newCustomerForm(), name: '转角咖啡', debtAmount: 12.5 }, 0)
  const outcome = await saveThrough(customerSave, body, '/mgr/add', fault)
  expect(outcome).toMatchObject({ ending: { state }, told })
  const found = client.service.books.customers.all().filter(({ name }) => name === '转角咖啡')
  expect(found).toHaveLength(booked)
  if (booked) expect(outcome.ending).toMatchObject({ id: found[0]!.id })
})

test('without a line a save goes out as soon as there is one, and nobody is asked', async () => {
  const body = buildCustomerBody({ ...newCustomerForm(), name: '转角咖啡' }, 0)
  client.service.faults.add(/./, CUT, 1000)
  hasLine.value = false
  setTimeout(() => {
    client.service.faults.clear()
    hasLine.value = true
  }, 60000)
  const outcome = await saveThrough(customerSave, body)
  expect(outcome).toMatchObject({ ending: { state: 'saved' }, told: 'checking' })
  expect(client.service.books.customers.all().filter(({ name }) => name === '转角咖啡')).toHaveLength(1)
})

test('a clock that is set back meanwhile keeps nobody waiting', async () => {
  const body = buildCustomerBody({ ...newCustomerForm(), name: '转角咖啡' }, 0)
  setTimeout(() => vi.setSystemTime(Date.now() - 3600000), 5000)
  const outcome = await saveThrough(customerSave, body, '/mgr/add', CUT)
  expect(outcome).toMatchObject({ ending: { state: 'saved' }, told: 'checking,missing' })
})

test('an equal customer that was saved before is not taken for the one that got lost', async () => {
  const body = buildCustomerBody({ ...newCustomerForm(), name: '转角咖啡' }, 0)
  const first = await saveThrough(customerSave, body)
  const second = await saveThrough(customerSave, body, '/mgr/add', CUT)
  expect(second.told).toBe('checking,missing')
  expect(second.ending).not.toEqual(first.ending)
  expect(client.service.books.customers.all().filter(({ name }) => name === '转角咖啡')).toHaveLength(2)
})

test('what was typed anew while its first save got no answer is not offered as missing', async () => {
  const [storeId, accountId] = [store(), client.service.books.wallets.all()[0]!.id]
  const begin = (expenseType: string) => {
    const data = {
      storeId,
      expenseType,
      bizDate: stampSecond(),
      items: [{ accountId, amount: 300 }],
    } as never
    void beginSave(otherMoney.expense.save, { data, name: expenseType }, page as unknown as Page)
  }
  client.service.faults.add('/other-expense/add', { status: 502 }, 2)
  begin('运费')
  begin('餐费')
  await vi.advanceTimersByTimeAsync(60000)
  begin('运费')
  await vi.advanceTimersByTimeAsync(5000)
  // Each in its place: the user may be about to tap.
  expect(saveNotices.list.map((notice) => describeNotice(notice, false, true).detail)).toEqual([
    expect.stringContaining('之后保存过相同的其他支出'),
    expect.stringContaining('可以重新发送'),
  ])
  for (const notice of saveNotices.list) notice.choose('drop')
  await vi.advanceTimersByTimeAsync(5000)
})

test.each([
  [0.035, 0.04, true],
  [1.005, 1, true],
  [1.005, 1.01, true],
  [0.004, undefined, true],
  [12.5, 12.51, false],
  [12.5, undefined, false],
])('a price of %s is known again where %s was kept of it: %s', (price, kept, isKnown) =>
  expect(holdsAll({ price: kept }, { price })).toBe(isKnown),
)

test.each([LOST, CUT])('disabling and deleting end well whatever becomes of the reply: %o', async (fault) => {
  const made = await saveThrough(
    customerSave,
    buildCustomerBody({ ...newCustomerForm(), name: '转角咖啡' }, 0),
  )
  const { id } = made.ending as { id: number }
  const find = () => client.service.books.customers.all().find((customer) => customer.id === id)
  const disabled = await saveThrough(customerStatus, { id, status: 0 }, '/mgr/status', fault)
  expect(disabled.ending).toMatchObject({ state: 'saved' })
  expect(find()?.status).toBe(0)
  const deleted = await saveThrough(customerDeletion, { id }, '/mgr/delete', fault)
  expect(deleted.ending).toMatchObject({ state: 'saved' })
  expect(find()).toBeUndefined()
  expect(disabled.told + deleted.told).not.toContain('missing')
})

const goods = () =>
  client.service.books.goods.all().find(({ enableSerial, enableBatch }) => !enableSerial && !enableBatch)!
const line = (quantity: number) => ({
  goodsId: goods().id,
  skuId: goods().skus[0]!.id,
  unitId: goods().unitId,
  warehouseId: client.service.books.warehouses.all()[0]!.id,
  quantity,
  price: 5,
  discount: 100,
})
const party = () => ({
  customerType: 0,
  supplierId: 0,
  customerId: client.service.books.customers.all()[0]!.id,
})
const store = () => client.service.books.stores.all()[0]!.id

const order = (quantity = 1, bizDate = stampSecond()) =>
  ({ ...party(), storeId: store(), bizDate, items: [line(quantity)] }) as SaleOrderBody

const ordersOf = (seconds: number) =>
  client.service.books.trades.all().filter(({ kind, date }) => kind === 'saleOrder' && date === seconds)

test('equal walk-in sales in the same second are told apart, also for a picked day', async () => {
  const yesterday = Math.floor(Date.now() / 1000) - 86_400
  const [one, two] = [yesterday, yesterday].map((day) => order(1, stampSecond(day))) as [
    SaleOrderBody,
    SaleOrderBody,
  ]
  expect(two.bizDate).toBe(one.bizDate + 1)
  const endings = [
    await saveThrough(saleOrderSave, { order: one }, '/sale-order/add', LOST),
    await saveThrough(saleOrderSave, { order: two }, '/sale-order/add', CUT),
  ]
  expect(endings.map(({ told }) => told)).toEqual(['checking', 'checking,missing'])
  expect([ordersOf(one.bizDate), ordersOf(two.bizDate)]).toMatchObject([[{}], [{}]])
})

test.each([LOST, CUT])('the return of an exchange is booked once, with its order: %o', async (fault) => {
  const returnDate = stampSecond()
  const exchange = { ...party(), storeId: store(), returnDate, items: [line(1)] } as unknown as SaleReturnBody
  const data: SaleOrderData = { order: order(2), exchange }
  const outcome = await saveThrough(saleOrderSave, data, '/sale-return/add', fault)
  expect(outcome.ending).toMatchObject({ state: 'saved' })
  // It belongs to an order that is booked: nobody is asked.
  expect(outcome.told).not.toContain('missing')
  const returns = client.service.books.trades
    .all()
    .filter(({ kind, date }) => kind === 'saleReturn' && date === returnDate)
  expect(returns).toHaveLength(1)
  expect(ordersOf(data.order!.bizDate)).toHaveLength(1)
})

/** A preorder of five, and what an order takes from it. */
async function makePreorder() {
  const { id } = await client.post('/tenant/sales/sales/preorder/add', {
    ...party(),
    storeId: store(),
    billDate: '2026-03-10',
    items: [line(5)],
  })
  const read = async () => (await client.get('/tenant/sales/sales/preorder/view', { id })).items[0]
  const transfer = { preorderId: id, items: [{ itemId: (await read()).id, quantity: 2 }], before: [0] }
  return { read, transfer }
}

test('after a refused return only the return is sent again; what follows the order is done', async () => {
  const { read, transfer } = await makePreorder()
  const returnDate = stampSecond()
  const exchange = { ...party(), storeId: store(), returnDate, items: [line(1)] } as unknown as SaleReturnBody
  const data = { order: order(2), exchange, transfer }
  const refused = await saveThrough(saleOrderSave, data, '/sale-return/add', { refuse: '库存不足' })
  expect(refused.ending).toMatchObject({ state: 'refused', step: 'return', message: '库存不足' })
  expect((await read()).transferredQuantity).toBe(2)

  const { booked } = refused.ending as { booked: Record<string, number> }
  const saved = await saveThrough(saleOrderSave, data, '', {}, { booked })
  expect(saved.ending).toMatchObject({ state: 'saved', id: booked.order })
  expect(ordersOf(data.order.bizDate)).toHaveLength(1)
  expect((await read()).transferredQuantity).toBe(2)
})

test('who comes back to an exchange whose return was refused, and leaves it so, is told again', async () => {
  const returnDate = stampSecond()
  const exchange = { ...party(), storeId: store(), returnDate, items: [line(1)] } as unknown as SaleReturnBody
  const fire = (event: 'show' | 'unload') =>
    page.handlers[event].splice(0).forEach((act: () => void) => act())
  const told = async () => {
    await vi.advanceTimersByTimeAsync(5000)
    return saveNotices.list.map(({ state }) => state)
  }
  client.service.faults.add('/sale-return/add', { refuse: '库存不足' })
  stack.push({})
  const request = { data: { order: order(2), exchange }, name: '', draft: {} }
  void beginSave(saleOrderSave, request, page as unknown as Page)
  expect(await told()).toEqual(['refused'])
  stack.pop()
  fire('show')
  expect(await told()).toEqual([])
  stack.splice(0, 1, {})
  fire('unload')
  expect(await told()).toEqual(['refused'])
})

test.each([LOST, CUT])('what an order takes from a preorder is noted once: %o', async (fault) => {
  const { read, transfer } = await makePreorder()
  const { ending } = await saveThrough(
    saleOrderSave,
    { order: order(2), transfer },
    '/preorder/status',
    fault,
  )
  expect(ending).toMatchObject({ state: 'saved' })
  expect((await read()).transferredQuantity).toBe(2)
})

const documents: Array<[kind: SaveKind, trade: string, date: () => object]> = [
  [saleReturnSave, 'saleReturn', () => ({ returnDate: stampSecond() })],
  [salePreorderSave, 'salePreorder', () => ({ billDate: '2026-03-10' })],
  [saleQuoteSave, 'saleQuote', () => ({ billDate: '2026-03-10' })],
  [purchaseReturnSave, 'purchaseReturn', () => ({ bizDate: stampSecond() })],
  [purchasePreorderSave, 'purchasePreorder', () => ({ billDate: '2026-03-10' })],
]

test.each(documents)('of two equal documents neither is lost or doubled: $1', async (kind, trade, date) => {
  const supplierId = client.service.books.suppliers.all()[0]!.id
  const partyIds = trade.startsWith('sale') ? party() : { customerType: 0, customerId: 0, supplierId }
  const count = () => client.service.books.trades.all().filter((record) => record.kind === trade).length
  const before = count()
  for (const [fault, told] of [
    [LOST, 'checking'],
    [CUT, 'checking,missing'],
  ] as const) {
    const body = { ...partyIds, storeId: store(), items: [line(2)], ...date() }
    const outcome = await saveThrough(kind, body, '/add', fault)
    expect(outcome).toMatchObject({ told, ending: { state: 'saved' } })
  }
  expect(count()).toBe(before + 2)
})

test('where the service keeps days alone, of two equal documents neither is lost or doubled', async () => {
  const talk = vi.mocked(httpRequest).getMockImplementation()!
  vi.mocked(httpRequest).mockImplementation(async (request) => {
    const reply = await talk(request)
    const toDay = (_: string, name: string, second: string) =>
      `"${name}":${+second - ((+second + 28_800) % 86_400)}`
    const text = JSON.stringify(reply.data).replace(/"(bizDate|returnDate|transferDate)":(\d+)/g, toDay)
    return { ...reply, data: JSON.parse(text) as unknown }
  })
  const { trades, settlements, others, accountTransfers, stockTransfers, wallets, warehouses } =
    client.service.books
  const [account, other] = wallets.all().map(({ id }) => id)
  const [from, to] = warehouses.all().map(({ id }) => id)
  const { customerId } = party()
  const { goodsId, skuId } = line(1)
  const trade = { ...party(), storeId: store(), items: [line(1)] }
  const moved = { goodsId, skuId, qty: 1, mainQty: 1 }
  for (const [kind, table, dateKey, body] of [
    [saleOrderSave, trades, 'bizDate', trade],
    [saleReturnSave, trades, 'returnDate', trade],
    [receiptSave, settlements, 'bizDate', { customerId, accountId: account, amount: 5, type: 2, items: [] }],
    [otherMoney.expense.save, others, 'bizDate', { amount: 3, items: [{ accountId: account, amount: 3 }] }],
    [
      accountTransferSave,
      accountTransfers,
      'transferDate',
      { fromAccountId: account, toAccountId: other, amount: 2 },
    ],
    [transferSave, stockTransfers, 'bizDate', { fromWarehouseId: from, toWarehouseId: to, items: [moved] }],
  ] as Array<[SaveKind, { all(): unknown[] }, string, object]>) {
    const before = table.all().length
    for (const [fault, told] of [
      [LOST, 'checking'],
      [CUT, 'checking,missing'],
    ] as const) {
      const sent = { ...body, [dateKey]: stampSecond() }
      const data = kind.name === 'sale-order' ? { order: sent } : sent
      const outcome = await saveThrough(kind, data, '/add', fault)
      expect({ ...outcome, kind: kind.name }).toMatchObject({ told, ending: { state: 'saved' } })
    }
    expect([kind.name, table.all().length]).toEqual([kind.name, before + 2])
  }
})

test('a lost copy is not taken for its original, nor for one with another deposit or remark', async () => {
  const told = { billDate: '2026-03-10', depositPaid: 0, remark: '' }
  const body = { ...party(), storeId: store(), items: [line(2)], ...told }
  const count = () => client.service.books.trades.all().filter(({ kind }) => kind === 'salePreorder').length
  const before = count()
  // On another phone: this one doesn't know them.
  const { id } = await client.post('/tenant/sales/sales/preorder/add', body)
  for (const more of [{ depositPaid: 5 }, { remark: '周末送' }])
    await client.post('/tenant/sales/sales/preorder/add', { ...body, ...more })
  const outcome = await saveThrough(salePreorderSave as SaveKind, body, '/add', CUT, { known: [id] })
  expect(outcome).toMatchObject({ told: 'checking,missing', ending: { state: 'saved' } })
  expect(count()).toBe(before + 4)
})

test.each([LOST, CUT])(
  'goods are put together, taken apart and written down as a recipe once: %o',
  async (fault) => {
    const { assemblies, recipes, goods: catalogue, warehouses } = client.service.books
    const [whole, part] = catalogue.all().map(({ id, skus }) => ({ goodsId: id, skuId: skus[0]!.id }))
    const warehouseId = warehouses.all()[0]!.id
    const taken = { ...part, warehouseId, qty: 2, unitCost: 3 }
    for (const [save, remove, path] of [
      [assemblySave, assemblyVoid, '/assemble'],
      [disassemblySave, disassemblyVoid, '/disassemble'],
    ] as const) {
      const before = assemblies.all().length
      const order = {
        ...{ ...whole, warehouseId, qty: 1, storeId: store(), items: [taken] },
        bizDate: dayStartSeconds('2026-03-10'),
      }
      // An equal one that another phone has made before it is another.
      await client.post(`/tenant/inventory/stock${path}/add`, order)
      const { ending } = await saveThrough(save as SaveKind<object>, { order }, `${path}/add`, fault)
      expect(assemblies.all()).toHaveLength(before + 2)
      const { id } = assemblies.all().at(-1)!
      expect(ending).toMatchObject({ state: 'saved', id })
      expect((await saveThrough(remove, { id }, `${path}/void`, fault)).ending).toMatchObject({
        state: 'saved',
      })
      expect(assemblies.all().at(-1)).toMatchObject({ id, isVoid: true })
    }
    const before = recipes.all().length
    const body = { ...whole, qty: 1, remark: '', items: [{ ...part, qty: 2, sort: 0 }] }
    const saved = await saveThrough(recipeSave as SaveKind<object>, body, '/bom/add', fault)
    expect(recipes.all()).toHaveLength(before + 1)
    const { id } = recipes.all().at(-1)!
    expect(saved.ending).toMatchObject({ state: 'saved', id })
    expect((await saveThrough(recipeDeletion, { id }, '/bom/delete', fault)).ending).toMatchObject({
      state: 'saved',
    })
    expect(recipes.all()).toHaveLength(before)
  },
)

test.each([LOST, CUT])('a receipt and a payment are booked once, and voided: %o', async (fault) => {
  const settlements = () => client.service.books.settlements.all()
  const head = { storeId: store(), accountId: client.service.books.wallets.all()[0]!.id, amount: 5, type: 2 }
  const { id: customerId } = client.service.books.customers.all()[0]!
  const { id: supplierId } = client.service.books.suppliers.all()[0]!
  for (const [save, remove, party] of [
    [receiptSave, receiptVoid, { customerId }],
    [paymentSave, paymentVoid, { supplierId }],
  ] as const) {
    const before = settlements().length
    const body = { ...head, ...party, bizDate: stampSecond(), items: [] }
    const saved = await saveThrough(save as SaveKind<object>, body, `/${save.name}/add`, fault)
    expect(settlements()).toHaveLength(before + 1)
    const { id } = settlements().at(-1)!
    expect(saved.ending).toMatchObject({ state: 'saved', id })
    const voided = await saveThrough(remove, { id }, `/${save.name}/void`, fault)
    expect(voided.ending).toMatchObject({ state: 'saved' })
    expect(settlements().at(-1)).toMatchObject({ isVoid: true })
  }
})

test('a receipt that got lost is not sent anew once another counter has collected some of the debt', async () => {
  const path = '/tenant/sales/sales/sale-order'
  const { list } = await client.get(`${path}/list`, { page: 1, pageSize: 1, payStatus: 0, hideVoid: 1 })
  const [{ id: sourceId, customerId, storeId, debtAmount: debt }] = list
  const bill = { sourceType: 1, sourceId, debt, collectionAmount: debt, sign: 1 }
  const chosen = { kind: 'receipt', partyKind: 0, partyId: customerId, storeId, bills: [bill], own: [] }
  const receipt = { customerId, storeId, accountId: 1, amount: debt, bizDate: stampSecond(), items: [bill] }
  const before = client.service.books.settlements.all().length

  setTimeout(() => void client.post(`${path}/save-payment`, { id: sourceId, actualAmount: 0.01 }), 5000)
  const outcome = await saveThrough(
    receiptSave as SaveKind<object>,
    { ...receipt, chosen },
    '/receipt/add',
    CUT,
  )
  expect(outcome).toMatchObject({ ending: { state: 'refused' }, told: 'checking,missing' })
  expect(client.service.books.settlements.all()).toHaveLength(before + 1)
})

test.each([LOST, CUT])(
  'stock is moved and counted once, whatever becomes of the reply: %o',
  async (fault) => {
    const { stockTransfers, stocktakes, warehouses } = client.service.books
    const [from, to] = warehouses.all()
    const { goodsId, skuId } = line(1)
    const places = { fromWarehouseId: from!.id, toWarehouseId: to!.id, warehouseId: from!.id }
    const items = [{ goodsId, skuId, qty: 1, mainQty: 1, actualStock: 3, snList: [], batches: [] }]
    for (const [save, end, books, status] of [
      [transferSave, transferVoid, stockTransfers, { isVoid: true }],
      [stocktakeSave, stocktakeVoid, stocktakes, { isVoid: true }],
      [stocktakeSave, stocktakeConfirm, stocktakes, { status: 1 }],
    ] as const) {
      const before = books.all().length
      const body = { ...places, bizDate: stampSecond(), items }
      const saved = await saveThrough(save as SaveKind<object>, body, '/add', fault)
      expect(books.all()).toHaveLength(before + 1)
      const { id } = books.all().at(-1)!
      expect(saved.ending).toMatchObject({ state: 'saved', id })
      const ended = await saveThrough(end, { id }, end === stocktakeConfirm ? '/confirm' : '/void', fault)
      expect(ended.ending).toMatchObject({ state: 'saved' })
      expect(books.all().at(-1)).toMatchObject(status)
    }
  },
)

const balanceOf = async (id: number): Promise<number> =>
  (await client.get('/tenant/funds/account/account-overview/view', { id })).balance

test.each([LOST, CUT])(
  'what moves money between accounts, or beside the goods, does it once: %o',
  async (fault) => {
    const [from, to] = client.service.books.wallets.all()
    const cents = async () =>
      Promise.all([from!, to!].map(async ({ id }) => Math.round((await balanceOf(id)) * 100)))
    const before = (await cents()) as [number, number]
    const head = { storeId: store(), customerId: 0, supplierId: 0, salesmanId: 0, remark: '', amount: 2.5 }
    const spent = { ...head, accountId: from!.id, items: [{ accountId: from!.id, amount: 2.5, sort: 0 }] }
    const transfer = {
      fromStoreId: store(),
      toStoreId: store(),
      fromAccountId: from!.id,
      toAccountId: to!.id,
    }
    for (const [save, undo, body, moved] of [
      [accountTransferSave, accountTransferDeletion, { ...transfer, amount: 2.5, remark: '' }, [-250, 250]],
      [otherMoney.expense.save, otherMoney.expense.voiding, { ...spent, expenseType: '房租' }, [-250, 0]],
      [otherMoney.income.save, otherMoney.income.voiding, { ...spent, incomeType: '利息' }, [250, 0]],
    ] as Array<[SaveKind, SaveKind, object, [number, number]]>) {
      const second = stampSecond()
      const saved = await saveThrough(save, { ...body, bizDate: second, transferDate: second }, '/add', fault)
      expect(saved.ending).toMatchObject({ state: 'saved' })
      expect(await cents()).toEqual([before[0] + moved[0], before[1] + moved[1]])
      const { id } = saved.ending as { id: number }
      const undone = await saveThrough(
        undo,
        { id },
        undo === accountTransferDeletion ? '/delete' : '/void',
        fault,
      )
      expect(undone.ending).toMatchObject({ state: 'saved' })
      expect(await cents()).toEqual(before)
    }
  },
)

test('money that comes in while an account is made, renamed or counted, and sent again, stays', async () => {
  const text = { name: '转角支行', bankName: '', bankCard: '', remark: '' }
  const talk = vi.mocked(httpRequest).getMockImplementation()!
  vi.mocked(httpRequest).mockImplementation(async (request) => {
    const reply = await talk(request).catch((error: unknown) => error as Error)
    const { id } = client.service.books.wallets.all().at(-1)!
    if (/account-overview.(add|edit)$/.test(request.url))
      await client.post('/tenant/funds/income/other-income/add', {
        storeId: store(),
        incomeType: '利息',
        bizDate: stampSecond(),
        items: [{ accountId: id, amount: 7 }],
      })
    if (reply instanceof Error) throw reply
    return reply
  })
  // Each arrives, and the account earns something before anybody looks.
  const made = await saveThrough(accountSave, { ...text, balance: 100, storeIds: [store()] }, '/add', LOST)
  const { id } = made.ending as { id: number }
  expect(client.service.books.wallets.all().filter(({ name }) => name === text.name)).toHaveLength(1)
  expect(await balanceOf(id)).toBe(107)
  const edit = async (change: object) => {
    const read = await client.get('/tenant/funds/account/account-overview/view', { id })
    return saveThrough(accountSave, { id, ...text, ...change }, '/edit', LOST, { read })
  }
  await edit({ name: '街口支行' })
  expect(await balanceOf(id)).toBe(114)
  const { ending } = await edit({ name: '街口支行', balance: 50, balanceBefore: 114 })
  expect(ending).toMatchObject({ state: 'refused', message: '余额已变为 57.00，请核对后再保存' })
  expect(await balanceOf(id)).toBe(57)
  await saveThrough(accountDeletion, { id, name: text.name, remark: '账户删除' }, '/delete', LOST)
  expect(client.service.books.wallets.all().some((account) => account.id === id)).toBe(false)
})

test('an edit that an earlier version kept, without the record as it was read, is asked about', async () => {
  const { id } = await client.post('/tenant/purchase/purchase/supplier/add', { name: '乙' })
  const outcome = await saveThrough(supplierSave as SaveKind, { id, name: '丙' }, '/edit', CUT)
  expect(outcome).toMatchObject({ told: 'checking,missing', ending: { state: 'saved', id } })
})

/** Whenever a call of the path was made, somebody else is at work before anybody can look. */
function whenCalled(path: RegExp, act: () => Promise<unknown>) {
  const talk = vi.mocked(httpRequest).getMockImplementation()!
  vi.mocked(httpRequest).mockImplementation(async (request) => {
    const reply = await talk(request).catch((error: unknown) => error as Error)
    if (path.test(request.url)) await act()
    if (reply instanceof Error) throw reply
    return reply
  })
}

interface EditCase {
  path: string
  kind: SaveKind
  /** What the form sends, without an id. */
  body: () => object
  wrap?: (body: object) => object
  others: { call: string; values: object; stays: object }
}
const spent = (amount: number) => ({ storeId: store(), items: [{ accountId: 1, amount }] })
const component = (qty: number) => {
  const { goodsId, skuId, warehouseId } = line(1)
  return { goodsId, skuId, warehouseId, qty }
}
const edits: EditCase[] = [
  {
    path: '/tenant/sales/sales/sale-order',
    kind: saleOrderSave as SaveKind,
    wrap: (order) => ({ order }),
    body: () => ({ ...order(), paidAmount: 0 }),
    others: { call: 'save-payment', values: { actualAmount: 4 }, stays: { paidAmount: 4 } },
  },
  {
    path: '/tenant/purchase/purchase/supplier',
    kind: supplierSave as SaveKind,
    body: () => ({ name: '乙' }),
    others: { call: 'edit', values: { name: '丙' }, stays: { name: '丙' } },
  },
  {
    path: '/tenant/funds/income/other-expense',
    kind: otherMoney.expense.save as SaveKind,
    body: () => ({ ...spent(3), bizDate: stampSecond() }),
    others: { call: 'edit', values: { items: [{ accountId: 1, amount: 5 }] }, stays: { amount: 5 } },
  },
  {
    path: '/tenant/inventory/stock/assemble',
    kind: assemblySave as SaveKind,
    wrap: (order) => ({ order }),
    body: () => ({ ...component(1), bizDate: dayStartSeconds('2026-03-10'), items: [component(2)] }),
    others: { call: 'edit', values: { assemblyFee: 8 }, stays: { assemblyFee: 8 } },
  },
]

test.each(edits)(
  "an edit that is sent again undoes nobody else's work: $path",
  async ({ path, kind, body, wrap = (sent) => sent, others }) => {
    const talk = vi.mocked(httpRequest).getMockImplementation()!
    for (const fault of [LOST, CUT]) {
      vi.mocked(httpRequest).mockImplementation(talk)
      const made = body()
      const { id } = await client.post(`${path}/add`, { ...made })
      const view = () => client.get(`${path}/view`, { id })
      const edit = async (remark: string) => {
        const { item: _, ...read } = await view()
        return saveThrough(kind, wrap({ ...made, id, remark }), '/edit', fault, { read })
      }

      expect((await edit('改')).ending).toMatchObject({ state: 'saved', id })
      expect(await view()).toMatchObject({ remark: '改' })

      whenCalled(/\/edit$/, () => client.post(`${path}/${others.call}`, { ...made, ...others.values, id }))
      expect((await edit('再改')).told).toMatch(/changed$/)
      expect(await view()).toMatchObject(others.stays)
    }
  },
)

test.each(edits)(
  'an edit is not sent over what somebody else changed since its form read it: $path',
  async ({ path, kind, body, wrap = (sent) => sent, others }) => {
    const made = body()
    const { id } = await client.post(`${path}/add`, { ...made })
    const view = async () => {
      const { item: _, ...record } = await client.get(`${path}/view`, { id })
      return record
    }
    const edit = (remark: string, more: object, fault?: Fault) =>
      saveThrough(kind, wrap({ ...made, id, remark }), fault && '/view', fault, more)
    const read = await view()
    expect((await edit('改', { read })).ending).toMatchObject({ state: 'saved', id })
    expect(await view()).toMatchObject({ remark: '改' })

    const opened = await view()
    await client.post(`${path}/${others.call}`, { ...made, ...others.values, id })
    for (const [fault, told] of [
      [undefined, ''],
      [{ status: 503 }, 'checking'],
    ] as const) {
      const outcome = await edit('再改', { read: opened }, fault)
      expect(outcome).toMatchObject({ told, ending: { state: 'refused' } })
      expect((outcome.ending as { message: string }).message).toMatch(/已有变动，没有保存/)
    }
    expect(await view()).toMatchObject(others.stays)

    // Whose form has just looked isn't kept waiting for another look.
    vi.mocked(httpRequest).mockClear()
    await edit('合并', { read: await view(), isCompared: true })
    expect(vi.mocked(httpRequest).mock.calls.map(([{ url }]) => url)).toEqual([
      expect.stringMatching(/\/edit$/),
    ])
  },
)

test.each(['remark', 'accountId'])('a lost payment is not taken for one with another %s', async (key) => {
  const path = '/tenant/sales/sales/sale-order'
  const [account, ...accounts] = client.service.books.wallets.all()
  const other = accounts.find(({ name }) => name !== account!.name)
  const { id } = await client.post(`${path}/add`, { ...order() })
  const paid = { accountId: account!.id, discount: 0, remark: '尾款' }
  const differing = { remark: '定金', accountId: other!.id }[key]
  whenCalled(/save-payment$/, async () => {
    const { paidAmount } = await client.get(`${path}/view`, { id })
    if (!paidAmount)
      await client.post(`${path}/save-payment`, { id, actualAmount: 2, ...paid, [key]: differing })
  })
  const pay = (amount: number, fault: Fault) => {
    const data = { of: 'saleOrder', id, amount, ...paid, accountName: account!.name } as const
    return saveThrough(documentPayment, { ...data, known: [] }, 'save-payment', fault)
  }
  expect((await pay(2, CUT)).told).toBe('checking,missing')
  expect((await pay(1, LOST)).told).not.toContain('missing')
  expect(await client.get(`${path}/view`, { id })).toMatchObject({ paidAmount: 5 })
})

test('a kept save finds its kind again by name', async () => {
  for (const name of saveKindNames) expect((await loadSaveKind(name))?.name).toBe(name)
})
