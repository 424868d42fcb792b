/*
 * Drives the service from tests by handing requests straight to its `handle` method. A client
 * keeps one token: `signIn` stores it and `call` sends it with every later request, so signing in
 * comes first. `smallShop` builds on a signed-in client, posts its goods and parties as requests,
 * then reads their ids back from the books the service holds.
 */
import { createService, type Service, type ServiceOptions } from './index'

export interface Envelope {
  code: number
  message: string
  // Tests read replies as the client does: by name.
  // oxlint-disable-next-line typescript/no-explicit-any
  data: any
}

/** Speaks to the service as a signed-in client. */
export class Client {
  token = ''
  constructor(readonly service: Service) {}

  /**
   * Throws only on a status other than 200. An envelope with a non-zero `code` is returned, so a
   * test can look at a refusal; `get` and `post` throw on it instead.
   */
  async call(method: string, path: string, values: Record<string, unknown> = {}): Promise<Envelope> {
    const headers = { authorization: `Bearer ${this.token}`, 'mb-client-type': 'app' }
    const { body, status } = await this.service.handle({ method, path, values, headers })
    if (status !== 200) throw new Error(`${path}: ${status}`)
    return JSON.parse(String(body)) as Envelope
  }

  async get(path: string, values: Record<string, unknown> = {}) {
    const { code, message, data } = await this.call('GET', path, values)
    if (code) throw new Error(`${path}: ${message}`)
    return data
  }

  async post(path: string, values: Record<string, unknown> = {}) {
    const { code, message, data } = await this.call('POST', path, values)
    if (code) throw new Error(`${path}: ${message}`)
    return data
  }

  /**
   * Goes through `post`, so a refused login throws before the token is replaced.
   */
  async signIn(mobile = '13800138000', loginType = 1) {
    const data = await this.post('/tenant/auth/login', { mobile, password: 'abc12345', loginType })
    this.token = data.accessToken
    return data
  }
}

export async function signedIn(options?: ServiceOptions) {
  const client = new Client(createService(options))
  await client.signIn()
  return client
}

/** A shop with two warehouses and four goods of 20 pieces at a cost of 10, and what its documents need. */
export async function smallShop() {
  // The offset in the text fixes one instant, whatever time zone the tests run in.
  const client = await signedIn({ seed: false, now: new Date('2026-03-10T10:00:00+08:00') })
  const { books, clock } = client.service
  // Takes units by position, the first and the third, so it depends on the order in which the
  // table lists them.
  const [piece, , box] = books.units.all()
  const [warehouse] = books.warehouses.all()
  const [store] = books.stores.all()
  const [account] = books.wallets.all()
  // `more` is spread last, so it can add fields or replace the defaults above it.
  const add = async (name: string, more: object = {}) => {
    const { id } = await client.post('/tenant/goods/goods/mgr/add', {
      name,
      unitId: piece!.id,
      unitLinks: [{ unitId: piece!.id }, { unitId: box!.id, rate: 12 }],
      skus: [
        {
          prices: [
            { unitId: piece!.id, purchasePrice: 9 },
            { unitId: box!.id, purchasePrice: 100 },
          ],
          stockRows: [{ warehouseId: warehouse!.id, stock: 20, cost: 10 }],
        },
      ],
      ...more,
    })
    return { goodsId: id as number, skuId: books.goods.get(id)!.skus[0]!.id, unitId: piece!.id }
  }
  const day = (text: string) => books.world.days.parse(text)
  const opening = { warehouseId: warehouse!.id, skuKey: '' }
  const cup = await add('杯子')
  const spoon = await add('勺子')
  // The two batches, 12 and 8, add up to the opening stock of 20.
  const tea = await add('茶叶', {
    enableBatch: 1,
    batchData: [
      { ...opening, batchNo: 'A', qty: 12 },
      { ...opening, batchNo: 'B', qty: 8 },
    ],
  })
  const watch = await add('手表', { enableSerial: 1, snDrafts: [{ ...opening, sns: ['S1', 'S2'] }] })
  // Added after the goods, so their opening rows name the first warehouse only.
  await client.post('/tenant/settings/shop/warehouse/add', { name: '后仓', storeIds: String(store!.id) })
  await client.post('/tenant/customer/customer/mgr/add', { name: '甲' })
  await client.post('/tenant/purchase/purchase/supplier/add', { name: '乙' })
  // Gives one `[stock, cost, stockValue]` triple per row; a `warehouseId` of 0 keeps the rows of
  // all warehouses.
  const stock = async ({ skuId }: { skuId: number }, warehouseId = 0) => {
    const { list } = await client.get('/tenant/inventory/query/stock/distribution', { skuId })
    const rows = (list as { warehouseId: number; stock: number; cost: number; stockValue: number }[]).filter(
      (row) => !warehouseId || row.warehouseId === warehouseId,
    )
    return rows.map((row) => [row.stock, row.cost, row.stockValue])
  }
  // `at(-1)` picks up the warehouse, customer and supplier just posted, so these lookups must
  // follow the posts.
  const places = {
    warehouseId: warehouse!.id,
    backId: books.warehouses.all().at(-1)!.id,
    storeId: store!.id,
    accountId: account!.id,
    boxId: box!.id,
    customerId: books.customers.all().at(-1)!.id,
    supplierId: books.suppliers.all().at(-1)!.id,
  }
  return { client, books, clock, day, stock, ...places, cup, spoon, tea, watch }
}

export type SmallShop = Awaited<ReturnType<typeof smallShop>>
