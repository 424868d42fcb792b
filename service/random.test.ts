/*
 * Runs 200 random steps against a small shop through its client and then checks that independent
 * reports tell the same figures. The steps share the list of documents made so far, which edit,
 * void and collect draw from. A refused step is fine as long as its message does not end in 500.
 * Afterwards stock, batches, the account, the debts of both parties and the open amount of the
 * documents are compared with each other.
 */
import { expect, test } from 'vitest'
import { cents } from './frame/numbers'
import { Random } from './seed/random'
import { smallShop } from './testing'

type Row = Record<string, number>
/**
 * A row without the key counts as 0, and the total is rounded once at the end, so that fractions
 * gathered while adding do not break the exact comparisons below.
 */
const sum = (rows: Row[], key: string) => cents(rows.reduce((total, row) => total + (row[key] ?? 0), 0))

/** Days of hurried work: whatever is saved, changed and voided in whatever order, the books agree. */
test.each([1, 2, 3])('the books agree after anything, run %s', async (seed) => {
  // The run's number seeds the generator that the steps draw from; a new draw anywhere shifts the
  // choices after it.
  const random = new Random(seed)
  const shop = await smallShop()
  const { client, books } = shop
  const { warehouseId, backId, storeId, accountId, customerId, supplierId, boxId } = shop
  const goods = [shop.cup, shop.spoon, shop.tea]
  const money = () => random.between(1, 9999) / 100
  const line = () => {
    const entry = random.pick(goods)
    // Only the tea can name a batch, and then for a quantity of 1 whatever the line's own quantity
    // is. The comparison works by identity, as goods holds the shop's own objects.
    const batches =
      entry === shop.tea && random.chance(0.5) ? [{ batchNo: random.pick(['A', 'B']), quantity: 1 }] : []
    const unitId = random.chance(0.2) ? boxId : entry.unitId
    const place = random.pick([warehouseId, warehouseId, backId])
    return {
      ...entry,
      unitId,
      warehouseId: place,
      quantity: random.pick([1, 2, 3, 0.5]),
      price: money(),
      batches,
    }
  }
  // Leads from a document's path to the key under which its body states the money paid at once;
  // add and edit both need the pair to match.
  const kinds = {
    'sales/sales/sale-order': 'paidAmount',
    'sales/sales/sale-return': 'refundAmount',
    'sales/sales/preorder': 'depositPaid',
    'purchase/purchase/purchase': 'paidAmount',
    'purchase/purchase/return': 'paidRefund',
    'purchase/purchase/preorder': 'depositPaid',
  }
  // Voided documents stay in the list, so later steps also try to edit, void or collect on them,
  // and the last loop meets them again.
  const made: { path: string; id: number }[] = []
  const body = (paidKey: string) => ({
    ...{ customerId, supplierId, storeId, receiveAccountId: accountId, refundAccountId: accountId },
    ...{
      customerType: random.pick([0, 0, 1]),
      billDate: '2026-03-10',
      bizDate: shop.day(`2026-03-${random.between(10, 28)}`),
    },
    ...{
      discount: random.pick([100, 95, 87.5]),
      freight: random.pick([0, 0, 5.5]),
      wipeAmount: random.pick([0, 0.3]),
    },
    [paidKey]: random.pick([0, money()]),
    items: Array.from({ length: random.between(1, 3) }, line),
  })
  const steps: Record<string, () => Promise<unknown>> = {
    async add() {
      const [path, paidKey] = random.pick(Object.entries(kinds))
      const { id } = await client.post(`/tenant/${path}/add`, body(paidKey))
      made.push({ path, id })
    },
    async edit() {
      const { path, id } = random.pick(made)
      // An edit sends a wholly new body under the old id, so party type, lines and payment may all
      // change at once.
      await client.post(`/tenant/${path}/edit`, { ...body(kinds[path as keyof typeof kinds]), id })
    },
    async void() {
      const { path, id } = random.pick(made)
      // Preorders are called off through their status, the other kinds through void; both calls
      // get the same body.
      await client.post(`/tenant/${path}/${path.endsWith('preorder') ? 'status' : 'void'}`, { id, status: 0 })
    },
    async collect() {
      const { path, id } = random.pick(made)
      // The order of the tests matters: a path ending in sale-return also ends in return and would
      // otherwise be taken for a purchase return.
      const step = path.endsWith('sale-return')
        ? 'save-refund'
        : path.endsWith('return')
          ? 'save-receipt'
          : 'save-payment'
      const amount = money()
      await client.post(`/tenant/${path}/${step}`, {
        id,
        accountId,
        amount,
        actualAmount: amount,
        discount: random.pick([0, 1]),
      })
    },
    async move() {
      const [from, to] = random.pick([
        [warehouseId, backId],
        [backId, warehouseId],
      ])
      const items = [{ ...random.pick(goods), qty: 2, mainQty: 2 }]
      await client.post('/tenant/inventory/stock/transfer/add', {
        fromWarehouseId: from,
        toWarehouseId: to,
        items,
      })
    },
    async count() {
      const items = [{ ...random.pick(goods), actualStock: random.between(0, 30) }]
      const { id } = await client.post('/tenant/inventory/stock/check/add', { warehouseId, items })
      await client.post('/tenant/inventory/stock/check/confirm', { id })
    },
    async build() {
      const kind = random.pick(['assemble', 'disassemble'])
      const part = { ...shop.cup, warehouseId, qty: 1, unitCost: money() }
      const fee = { assemblyFee: money(), disassemblyFee: money(), accountId }
      await client.post(`/tenant/inventory/stock/${kind}/add`, {
        ...shop.spoon,
        warehouseId,
        qty: 1,
        ...fee,
        items: [part],
      })
    },
  }
  let done = 0
  for (let step = 0; step < 200; step++) {
    // Drawn anew before each step, so stock that went below zero while it was allowed is also
    // worked on while it is forbidden.
    books.settings.allowNegativeStock = random.pick([0, 1])
    const [name, act] = random.pick(Object.entries(steps))
    // Until a first document exists everything but add is skipped, and a skipped step still uses
    // up one of the 200.
    if (!made.length && name !== 'add') continue
    // Being refused is part of it; the service breaking down is not.
    await act().then(
      () => done++,
      (error: Error) => expect(error.message).not.toMatch(/: 500$/),
    )
  }

  // More than half of the steps must succeed; otherwise a service that refuses everything would
  // pass the checks below with empty books.
  expect(done).toBeGreaterThan(100)
  const stocks = (await client.get('/tenant/inventory/query/stock/list')).list as Row[]
  const stats = await client.get('/tenant/analytics/stock/stock-stat/list')
  expect(sum(stocks, 'stockTotalValue')).toBe(stats.totalEndAmount)
  const tea = stocks.find(({ skuId }) => skuId === shop.tea.skuId)!
  // The tea is the one article entered with batches here, so the quantities of all batches
  // together must give its stock.
  expect(sum((await client.get('/tenant/inventory/query/batch/list')).list, 'qty')).toBe(cents(tea.stock!))
  const account = (await client.get('/tenant/funds/account/account-overview/list')).list[0]
  const { summary } = await client.get('/tenant/funds/reconciliation/flow/list')
  expect(cents(summary.totalIn - summary.totalOut)).toBe(account.balance)
  for (const [kind, path, id] of [
    ['customer', 'customer/customer/mgr', customerId],
    ['supplier', 'purchase/purchase/supplier', supplierId],
  ] as const) {
    const { debtAmount } = await client.get(`/tenant/${path}/view`, { id })
    const statement = await client.get(`/tenant/funds/reconciliation/${kind}-recon/flow`, {
      [`${kind}Id`]: id,
    })
    const key = kind === 'customer' ? 'receivableAmount' : 'payableAmount'
    // The debt is checked twice, against the statement's own total and against its rows added up:
    // what was owed less what was paid.
    expect([
      statement.grandTotal,
      cents(sum(statement.items, key) - sum(statement.items, 'paidAmount')),
    ]).toEqual([debtAmount, debtAmount])
  }
  for (const { path, id } of made) {
    const view = await client.get(`/tenant/${path}/view`, { id })
    if (path.endsWith('preorder') || view.isVoid) continue
    // Returns state their money as a refund and orders as a payment; the first name that is
    // present wins, and a 0 counts as present.
    const paid = view.refundAmount ?? view.paidAmount
    const due = view.receivableAmount ?? view.actualAmount
    // The path stands on both sides so that a failed comparison shows which kind of document is
    // wrong.
    expect([path, cents(due - paid - (view.depositDeduct ?? 0))]).toEqual([path, view.debtAmount])
  }
})
