/*
 * Tests the service through its calls, mostly by asking for the same figure in two ways and
 * comparing the answers. The first group shares one signed-in client and its books, so a test that
 * writes there is seen by those after it; the one that books a sale stands last. The tests below
 * the group each set up a client or server of their own, because they end sign-ins, plant faults
 * or change the customers.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { cents } from './frame/numbers'
import { startServer } from './http'
import { createService } from './index'
import { Client, signedIn } from './testing'

/**
 * Number and string together reduce to `never`, which fits wherever either is asked for. Tests can
 * read a field as they need it, but the compiler checks nothing about its real type.
 */
type Row = Record<string, number> & Record<string, string>
/**
 * `toBe` compares exactly, and adding decimals leaves remainders: 0.1 + 0.2 is
 * 0.30000000000000004. So totals go through `cents` before they are compared.
 */
const sum = (rows: Row[], key: string) => cents(rows.reduce((total, row) => total + Number(row[key]), 0))

describe('figures that two calls give agree', () => {
  let client: Client
  // Times are in seconds. The clock is the service's own, so the period fits the seeded documents
  // whatever the real date is.
  const period = () => {
    const now = client.service.world.now
    return { dateFrom: now - 30 * 86400, dateTo: now }
  }
  beforeAll(async () => (client = await signedIn()))

  test('sales: the summary, the documents, the tables and the chart', async () => {
    const stat = '/tenant/analytics/sales/sales-stat'
    const { list, summary } = await client.get(`${stat}/list`, period())
    // The list still holds void documents, while the summary leaves them out.
    const live = list.filter((row: Row) => !row.isVoid)
    expect(sum(live, 'totalAmount')).toBe(summary.saleAmount)
    expect(sum(live, 'profitAmount')).toBe(summary.profitAmount)
    const customers = await client.get(`${stat}/by-customer`, period())
    expect(sum(customers.list, 'saleAmount')).toBe(summary.saleAmount)
    const staff = await client.get('/tenant/analytics/sales/staff-perf/list', period())
    expect(sum(staff.list, 'receivedAmount')).toBe(summary.saleAmount)
    expect(sum(staff.list, 'orderCnt')).toBe(summary.orderCnt)
    const goods = await client.get(`${stat}/by-goods`, period())
    // The rows by goods carry no freight, so it is added from the staff rows to reach the sales
    // total. The sum of two rounded figures is rounded again.
    expect(cents(sum(goods.list, 'saleAmount') + sum(staff.list, 'freight'))).toBe(summary.saleAmount)
    expect(sum(goods.list, 'profitAmount')).toBe(summary.profitAmount)
    const trend = await client.get('/tenant/analytics/trend', { ...period(), groupBy: 'day' })
    // Thirty days back with both ends counted makes 31 points: from the 1st to the 31st of a
    // month, for example.
    expect(trend.list).toHaveLength(31)
    expect(sum(trend.list, 'profit')).toBe(summary.profitAmount)
  })

  test('today: the home tab and the statistics, for every store and for all', async () => {
    const { now } = client.service.world
    const { summary } = await client.get('/tenant/analytics/sales/sales-stat/list', {
      dateFrom: now,
      dateTo: now,
    })
    const ask = (storeId: number) => client.get('/tenant/dashboard/overview', { dateRange: 'today', storeId })
    // The tiles are read by position, so the overview has to keep sales, count and profit as its
    // first three entries, in that order.
    const [sales, count, profit] = (await ask(0)).list
    expect([sales.value, count.value, profit.value]).toEqual([
      summary.saleAmount,
      summary.orderCnt,
      summary.profitAmount,
    ])
    const stores = await client.get('/tenant/settings/shop/store/list')
    const each = await Promise.all(stores.list.map(({ id }: Row) => ask(Number(id))))
    // No sale may be missing from the stores or counted under two of them, or the parts would not
    // add up to the figure for store 0.
    expect(cents(each.reduce((total, { list }) => total + list[0].value, 0))).toBe(summary.saleAmount)
  })

  test('debts: the party, its statement and its open documents', async () => {
    for (const kind of ['customer', 'supplier']) {
      const path =
        kind === 'customer' ? '/tenant/customer/customer/mgr' : '/tenant/purchase/purchase/supplier'
      const parties = await client.get(`${path}/list`)
      const recon = await client.get(`/tenant/funds/reconciliation/${kind}-recon/list`, period())
      const debts = new Map(recon.list.map((row: Row) => [row.id, row.totalDebt]))
      // Without a minimum, an empty list would skip the loop and the test would pass having
      // compared nothing.
      expect(parties.list.length).toBeGreaterThan(8)
      for (const party of parties.list) {
        // The name stands on both sides only so that a failure shows which party is wrong. A party
        // missing from the reconciliation gives undefined and fails here.
        expect([party.name, debts.get(party.id)]).toEqual([party.name, party.debtAmount])
        const flow = await client.get(`/tenant/funds/reconciliation/${kind}-recon/flow`, {
          [`${kind}Id`]: party.id,
          ...period(),
        })
        // The statement covers thirty days but has to end at the whole debt, so what was owed
        // before the period must be carried into it.
        expect(flow.grandTotal).toBe(party.debtAmount)
      }
    }
  })

  test('documents: what is paid and open adds up, and the payments say the same', async () => {
    const { list } = await client.get('/tenant/sales/sales/sale-order/list')
    expect(list.length).toBeGreaterThan(200)
    for (const order of list) {
      if (order.isVoid) continue
      // With 100 to pay, 20 taken from a deposit and 50 paid, 30 must be open.
      expect(cents(order.actualAmount - order.depositDeduct - order.paidAmount)).toBe(order.debtAmount)
    }
    // This costs one call for each order, so a part of the list has to do.
    for (const order of list.slice(0, 60)) {
      const paid = await client.get('/tenant/sales/sales/sale-order/receipt-list', { orderId: order.id })
      if (!order.isVoid) expect(sum(paid.list, 'collectionAmount')).toBe(order.paidAmount)
    }
  })

  test('stock: the list, the warehouses, the batches, the ledger and the statistics', async () => {
    const stocks = await client.get('/tenant/inventory/query/stock/list')
    const stats = await client.get('/tenant/inventory/query/stock/stats')
    expect(sum(stocks.list, 'stockTotalValue')).toBe(stats.totalStockValue)
    const report = await client.get('/tenant/analytics/stock/stock-stat/list', period())
    // The two can agree because the period ends now: its closing value is today's stock value.
    expect(report.totalEndAmount).toBe(stats.totalStockValue)
    // For example, 10 at the start, 5 in and 3 out must leave 12.
    for (const row of report.list)
      expect(cents(row.beginQty + row.inQty - row.outQty)).toBe(cents(row.endQty))
    for (const row of stocks.list) {
      const sku = { goodsId: row.id, skuId: row.skuId }
      const places = await client.get('/tenant/inventory/query/stock/distribution', sku)
      const flow = await client.get('/tenant/analytics/stock/stock-stat/flow', {
        ...sku,
        page: 1,
        pageSize: 1,
      })
      expect([row.name, places.totalQty]).toEqual([row.name, row.stock])
      // One row is asked for and taken as the latest, so the ledger has to list the newest
      // movement first. Goods that never moved have no row to compare.
      if (flow.total) expect(flow.list[0].balanceQty).toBe(row.stock)
    }
    const batches = await client.get('/tenant/inventory/query/batch/list')
    const [batch] = batches.list
    const where = await client.get('/tenant/inventory/query/batch/warehouseDetail', batch)
    expect(sum(where.list, 'qty')).toBe(batch.qty)
  })

  test('every movement of stock and money leads to its document', async () => {
    // Maps each source type to the part of the path that opens its document. A new kind of
    // movement needs an entry here, or the path below is built with `undefined`.
    const views: Record<string, string> = {
      2: 'purchase/purchase/purchase',
      3: 'purchase/purchase/return',
      4: 'sales/sales/sale-order',
      5: 'sales/sales/sale-return',
      6: 'inventory/stock/check',
      7: 'inventory/stock/transfer',
      8: 'inventory/stock/assemble',
      9: 'inventory/stock/disassemble',
      preorder: 'sales/sales/preorder',
      purchase_preorder: 'purchase/purchase/preorder',
      other_income: 'funds/income/other-income',
      other_expense: 'funds/income/other-expense',
      receipt: 'funds/income/receipt',
      payment: 'funds/income/payment',
      transfer: 'funds/account/transfer',
    }
    // Some rows name a document type in words and others by number. Both are brought to the
    // number, so `sale_order` and 4 count as one type in `seen`.
    const same: Record<string, number> = {
      purchase_order: 2,
      purchase_return: 3,
      sale_order: 4,
      sale_return: 5,
    }
    Object.assign(same, { assembly: 8, disassembly: 9 })
    const money = await client.get('/tenant/funds/reconciliation/flow/list')
    const { list } = await client.get('/tenant/inventory/query/stock/list')
    const flows = await Promise.all(
      list.map(({ id, skuId }: Row) =>
        client.get('/tenant/analytics/stock/stock-stat/flow', { goodsId: id, skuId }),
      ),
    )
    const seen = new Set<string>()
    for (const row of [...money.list, ...flows.flatMap((flow) => flow.list)]) {
      const type = String(same[row.sourceType] ?? row.sourceType)
      // Type 1 has no entry in `views`, so its rows are not followed.
      if (type === '1') continue
      seen.add(type)
      const view = await client.get(`/tenant/${views[type]}/view`, { id: row.sourceId })
      expect([type, view?.id]).toEqual([type, row.sourceId])
    }
    // This checks the other direction: each type in `views` must have turned up at least once, so
    // the seed has to hold a movement of each. Both sides are sorted because rows come in any
    // order.
    expect([...seen].toSorted()).toEqual(Object.keys(views).toSorted())
  })

  test('money: the accounts hold what the flow moved', async () => {
    const accounts = await client.get('/tenant/funds/account/account-overview/list')
    const { summary } = await client.get('/tenant/funds/reconciliation/flow/list')
    const opening = sum(client.service.books.wallets.all() as unknown as Row[], 'opening')
    // With 1,000 at the opening, 300 in and 200 out, the accounts must hold 1,100. The openings
    // are read straight from the books.
    expect(cents(opening + summary.totalIn - summary.totalOut)).toBe(sum(accounts.list, 'balance'))
  })

  test('a sale taken now shows in the day’s figures', async () => {
    const before = (await client.get('/tenant/dashboard/overview', { dateRange: 'today' })).list[0].value
    const { list } = await client.get('/tenant/goods/goods/sku/all', { name: '矿泉水' })
    const [warehouse] = (await client.get('/tenant/settings/shop/warehouse/list', { name: '主仓库' })).list
    const parties = await client.get('/tenant/customer/customer/mgr/list', {
      name: '零散客户',
      page: 1,
      pageSize: 8,
    })
    // The quantity and price come after the spread and replace what the goods row holds. 3 × 2.5
    // gives the 7.5 expected below, measured as a difference because the seed may have sales today
    // already.
    const item = { ...list[0], warehouseId: warehouse.id, quantity: 3, price: 2.5 }
    await client.post('/tenant/sales/sales/sale-order/add', { customerId: parties.list[0].id, items: [item] })
    const after = (await client.get('/tenant/dashboard/overview', { dateRange: 'today' })).list[0].value
    expect(cents(after - before)).toBe(7.5)
  })
})

test('tokens run out, are renewed and end', async () => {
  const client = new Client(createService({ seed: false }))
  const { refreshToken } = await client.signIn()
  const profile = () => client.call('GET', '/tenant/auth/profile')
  expect(await profile()).toMatchObject({ code: 0, data: { mobile: '13800138000' } })
  // Only the access token runs out here, and the refresh token still works. After `endAll` the
  // reply has another code, and the same refresh token is refused as well.
  client.service.world.signIns.expireAccess()
  expect(await profile()).toMatchObject({ code: 401 })
  const renewed = await client.post('/tenant/auth/refresh', { refreshToken })
  // The client goes on sending its old token until the new one is set by hand.
  client.token = renewed.accessToken
  expect(await profile()).toMatchObject({ code: 0 })
  client.service.world.signIns.endAll()
  expect(await profile()).toMatchObject({ code: 10010 })
  expect(await client.call('POST', '/tenant/auth/refresh', { refreshToken })).not.toMatchObject({ code: 0 })
})

test('who may sign in, and to what', async () => {
  const client = new Client(createService())
  const login = (mobile: string, loginType: number, more = {}) =>
    client.call('POST', '/tenant/auth/login', { mobile, password: 'abc12345', loginType, ...more })
  expect(await login('13800138000', 2)).toMatchObject({ message: '手机号或密码错误' })
  expect(await login('13500135000', 2)).toMatchObject({ message: expect.stringContaining('停用') })
  // This number belongs to two tenants, so the first login returns a choice in place of a session.
  // Repeating it with a `tenantId` completes it.
  const choice = await login('13900139000', 1)
  expect(choice.data).toMatchObject({
    needSelectTenant: true,
    tenantList: [{ name: '云杉文具店' }, { name: '云杉礼品店' }],
  })
  const { tenantId } = choice.data.tenantList[1]
  expect((await login('13900139000', 1, { tenantId })).data).toMatchObject({ tenantId, userType: 1 })

  await client.signIn('13600136000', 2)
  // An account without rights still signs in: it gets an empty menu and a single store, and
  // writing is refused by the service itself, not merely hidden.
  expect(await client.get('/tenant/menu/tree')).toEqual({ list: [] })
  expect((await client.get('/tenant/settings/shop/store/all')).list).toHaveLength(1)
  expect(await client.call('POST', '/tenant/settings/shop/store/add', { name: 'x' })).toMatchObject({
    message: '没有操作权限',
  })
})

test('a fault meets the next call: refused, or booked with its reply lost', async () => {
  const client = await signedIn()
  const { faults, books } = client.service
  // Counted in the books and not through a call, so a customer booked without a reply is still
  // seen.
  const count = () => books.customers.all().length
  const before = count()
  const add = (name: string) => client.call('POST', '/tenant/customer/customer/mgr/add', { name })
  faults.add('/mgr/add', { refuse: '服务繁忙' })
  expect(await add('新客户')).toMatchObject({ code: 1, message: '服务繁忙' })
  expect(count()).toBe(before)
  // The first fault was used up by the call it refused, so a second one has to be added. This time
  // the caller sees an error although the customer is booked.
  faults.add('/mgr/add', { loseReply: true })
  await expect(add('新客户')).rejects.toThrow()
  expect(count()).toBe(before + 1)
})

test('a call that is long on its way is booked when it arrives, and others go on before its reply', async () => {
  const client = await signedIn()
  const { faults, books } = client.service
  const names = () => books.customers.all().map(({ name }) => name)
  const add = (name: string) => client.call('POST', '/tenant/customer/customer/mgr/add', { name })
  const meanwhile = ({ values }: { values: Record<string, unknown> }) => add(`${String(values.name)}的邻居`)
  faults.add('/mgr/add', { late: 30, meanwhile })
  // Not awaited on purpose: the call has to be still on its way while the next one, which meets no
  // fault, is sent and answered.
  const reply = add('新客户')
  await add('更快的')
  expect(names()).not.toContain('新客户')
  await reply
  // The seeded customers come first, so only the last three names count. The neighbour stands
  // after the late customer, yet was booked before the late reply was received.
  expect(names().slice(-3)).toEqual(['更快的', '新客户', '新客户的邻居'])
})

test('the server outlives addresses that nobody can read, and gives no file but the client’s', async () => {
  const server = await startServer({ seed: false, clientDir: 'public/static' })
  const status = async (path: string) => (await fetch(`${server.url}${path}`)).status
  // A lone percent sign is no valid escape, and `decodeURIComponent` throws on it. The calls after
  // this one also show that the server is still answering.
  expect(await status('/%')).toBe(404)
  // The slashes are encoded because `fetch` resolves a plain `../` before sending, and the server
  // would never see it.
  expect(await status('/..%2f..%2fpackage.json')).toBe(404)
  expect(await status('/logo.webp')).toBe(200)
  await server.close()
})
