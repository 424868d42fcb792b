/*
 * Runs the sharing calls end to end: a signed-in client makes links, and a visitor without a token
 * opens them. All tests work on that one client and its books, so a voided order, a new sale or a
 * changed goods name stays for the tests after it, while the test that moves the clock moves it
 * back. The first group follows a document from link to picture, PDF and page data, and through
 * the ends a link can meet. The second checks which goods and prices a shared list gives away.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { documentFaces, PRINT_TITLES } from '../books/printing'
import { Client, signedIn } from '../testing'

let client: Client
// The void drops the assigned client, since Vitest would take a function returned from this hook
// as a teardown.
beforeAll(async () => void (client = await signedIn()))

/** As a stranger's browser asks: without a token. */
const visit = async (path: string, values: object) => {
  // Goes straight to the service's handler, so that status, content type and raw bytes can be
  // checked, a 404 included.
  const { service } = client
  const { status, type, body } = await service.handle({
    method: 'GET',
    path,
    values: { ...values },
    headers: {},
  })
  return { status, type, body: Buffer.from(body as string) }
}
/**
 * Looks go untracked unless a test passes 0, so the other tests don't add to a share's view count.
 */
const view = async (code: string, noTrack = 1) =>
  JSON.parse((await visit('/tenant/share/code/view', { code, noTrack })).body.toString())

/**
 * The books must hold a record of the kind asked for; without one, the destructuring in the tests
 * throws.
 */
const firstOf = (kind: string) => client.service.books.trades.all().find((record) => record.kind === kind)!

describe('a shared document', () => {
  // Runs once for each kind in documentFaces, so a kind added there is tested too, as long as the
  // books hold such a record.
  test.each(Object.entries(documentFaces))(
    '%s shows what its own view says, and opens by its own link alone',
    async (kind, face) => {
      const { id, number } = firstOf(kind)
      const link = { docType: face.share, docId: id, expireDays: 7 }
      const { token } = await client.post('/tenant/share/doc/create', link)
      const asked = { docType: face.share, id, token, scale: 2 }
      const picture = await visit('/tenant/share/doc/image', asked)
      expect([picture.type, picture.body.toString()]).toEqual([
        'image/svg+xml',
        expect.stringContaining(number),
      ])
      const file = await visit('/tenant/share/doc/pdf', asked)
      expect([file.type, file.body.subarray(0, 5).toString()]).toEqual(['application/pdf', '%PDF-'])
      // Each case spoils one field of a request that has just worked, so a single mismatch must be
      // enough for a 404.
      for (const wrong of [{ id: id + 1 }, { docType: 'sale' }, { token: `${token}x` }, { token: '' }])
        expect((await visit('/tenant/share/doc/image', { ...asked, ...wrong })).status).toBe(404)

      // The two create calls read the document's id under different keys, docId for a token and id
      // for a code, so id is added to the same link here.
      const { code, path } = await client.post('/tenant/share/code/create', { bizType: 'doc', ...link, id })
      expect(path).toBe(`/pages/share/doc?c=${code}`)
      const { doc, docId } = (await view(code)).data
      expect([docId, doc.orderNo, doc.docTitle]).toEqual([id, number, PRINT_TITLES[face.print]])
      expect([doc.totalLabel, doc.paidLabel]).toEqual([face.totalLabel, face.paidLabel])
      // A code is no token, nor the other way round.
      expect((await visit('/tenant/share/doc/image', { ...asked, token: code })).status).toBe(404)
      expect((await visit('/tenant/share/code/image', { code: token })).status).toBe(404)
      expect((await visit('/tenant/share/code/image', { code })).status).toBe(200)
    },
  )

  test('asks for no deposit again that was paid before, and for nothing once it is void', async () => {
    // Needs an order with a deposit on it, as the paid sum must include that deposit. The order
    // stays void after this test.
    const order = client.service.books.trades.all().find(({ depositDeduct }) => depositDeduct > 0)!
    const link = { bizType: 'doc', docType: 'sale_order', id: order.id }
    const { code } = await client.post('/tenant/share/code/create', link)
    const { totalText, paidText } = (await view(code)).data.doc
    const { debtAmount } = await client.get('/tenant/sales/sales/sale-order/view', { id: order.id })
    // Both are texts, and the minus turns them into numbers: "500.00" less "150.00" gives 350,
    // which has to equal the debt that the signed-in view reports.
    expect(totalText - paidText).toBe(debtAmount)
    await client.post('/tenant/sales/sales/sale-order/void', { id: order.id })
    // The same code is opened again: the page is built from the record at each look, so voiding
    // shows without a new link.
    const { totalLabel, paidLabel } = (await view(code)).data.doc
    expect([totalLabel, paidLabel]).toEqual(['合计金额（已作废）', ''])
    const { sheets } = await client.get('/tenant/print/sheets', { docType: 'sale_order', ids: order.id })
    expect(sheets[0]).toContain(`${totalLabel}：${totalText}`)
  })

  test('counts who looks, and is gone once it is cancelled, deleted or past its end', async () => {
    const { id } = firstOf('saleOrder')
    // The create call answers without the share's id, so it is read from the top of the list,
    // where the newest share stands; at equal times the higher id comes first.
    const make = async () => {
      const body = { bizType: 'doc', docType: 'sale_order', id, expireDays: 7 }
      const { code } = await client.post('/tenant/share/code/create', body)
      const { list } = await client.get('/tenant/share/doc/list', { page: 1, pageSize: 8, status: 1 })
      return { code, id: list[0].id as number }
    }
    // Made one after another, because each make must read the top of the list before the next
    // share takes that place.
    const [cancelled, deleted, old] = [await make(), await make(), await make()]
    // Two looks count and the third, with noTrack on, doesn't, hence the total of 2.
    for (const noTrack of [0, 0, 1]) await view(old.code, noTrack)
    expect(await client.get('/tenant/share/doc/view-log', { id: old.id })).toMatchObject({ total: 2 })
    await client.post('/tenant/share/doc/cancel', { ids: String(cancelled.id) })
    await client.post('/tenant/share/doc/delete', { ids: String(deleted.id) })
    // A closed link shows here as 10011 in the JSON reply, while the picture calls answer it with
    // status 404.
    expect([
      (await view(cancelled.code)).code,
      (await view(deleted.code)).code,
      (await view(old.code)).code,
    ]).toEqual([10011, 10011, 0])
    // The clock moves in milliseconds while shares end in seconds. Seven days are 604,800,000 ms,
    // and the extra second carries it past the end.
    client.service.clock.advance(7 * 86_400_000 + 1000)
    expect((await view(old.code)).code).toBe(10011)
    expect((await visit('/tenant/share/code/card', { code: old.code })).status).toBe(404)
    // Puts the clock back, since the later tests use the same service.
    client.service.clock.advance(-7 * 86_400_000 - 1000)
  })

  test('belongs to its own tenant', async () => {
    const stranger = new Client(client.service)
    // The first login names no tenant and gets the list to choose from; the second picks one and
    // gets the token.
    const { tenantList } = await stranger.post('/tenant/auth/login', {
      mobile: '13900139000',
      password: 'abc12345',
      loginType: 1,
    })
    const login = {
      mobile: '13900139000',
      password: 'abc12345',
      loginType: 1,
      tenantId: tenantList[0].tenantId,
    }
    stranger.token = (await stranger.post('/tenant/auth/login', login)).accessToken
    const { id } = firstOf('saleOrder')
    await expect(
      stranger.post('/tenant/share/doc/create', { docType: 'sale_order', docId: id }),
    ).rejects.toThrow('不存在')
    await expect(
      stranger.get('/tenant/print/sheets', { docType: 'sale_order', ids: String(id) }),
    ).rejects.toThrow('不存在')
  })

  test('names are never markup', async () => {
    const record = firstOf('saleOrder')
    // Written straight into the books, past the checks of any call. U+0001 isn't allowed in XML
    // 1.0 even as an escape, so it has to be gone from the sheet, not merely escaped.
    record.lines[0]!.goodsName = '</text><script>alert(1)</script>&\u0001'
    const { sheets } = await client.get('/tenant/print/sheets', {
      docType: 'sale_order',
      ids: String(record.id),
    })
    expect([sheets[0].includes('<script'), sheets[0].includes('\u0001')]).toEqual([false, false])
  })
})

describe('shared goods', () => {
  // The third of these is disabled, so three ids go into a share and two items come out.
  const ids = () => {
    const { books } = client.service
    return ['天然矿泉水', '手切薯片', '旧款台历'].map(
      (name) => books.goods.all().find((goods) => goods.name === name)!.id,
    )
  }
  const share = async (extra: object) => {
    const body = {
      bizType: 'goods',
      docType: '',
      id: 0,
      ids: ids().join(','),
      extra: JSON.stringify(extra),
      expireDays: 7,
    }
    const { code } = await client.post('/tenant/share/code/create', body)
    return (await view(code)).data.goods
  }

  test('hidden prices never leave the shop, disabled goods neither', async () => {
    const open = await share({ showPrice: 1, from: '陈静' })
    expect(open.items.map((item: { priceText: string }) => item.priceText)).toEqual(['2.00', '5.50'])
    expect(open.items[1].specNames).toMatch(/^口味：/)
    const hidden = await share({ showPrice: 0, level: client.service.books.priceLevels.all()[0]!.id })
    // Collects the value of each key that starts with "price", wherever it sits in the reply, so a
    // price field added later under such a name is checked as well.
    const prices = JSON.stringify(hidden).match(/"price\w*":("[^"]*"|[\d.]+)/g)!
    expect(new Set(prices.map((text) => text.split(':')[1]))).toEqual(new Set(['0', '""']))
  })

  test('prices follow the level, else what the customer paid last, else the retail price', async () => {
    const { books } = client.service
    const [water] = ids()
    const [wholesale] = books.priceLevels.all()
    // This customer must not have bought the water before, or the first question below wouldn't
    // get the retail price.
    const customerId = books.customers.all().at(-1)!.id
    const ask = async (levelId: number, customer: number) => {
      const body = { ids: String(water), levelId, customerId: customer }
      const { items, levelName } = await client.post('/tenant/share/pricing', body)
      return [levelName, items[0].priceText]
    }
    const goods = books.goods.get(water!)!
    const warehouseId = books.warehouses.all().find(({ name }) => name === '主仓库')!.id
    // Sold in the second unit at 36 and then shown as 1.50, as 36 / 24 gives: the last price is
    // carried over to the unit that the list shows.
    const line = {
      skuId: goods.skus[0]!.id,
      unitId: goods.unitLinks[1]!.unitId,
      warehouseId,
      quantity: 1,
      price: 36,
    }
    expect(await ask(0, customerId)).toEqual(['', '2.00'])
    await client.post('/tenant/sales/sales/sale-order/add', { customerId, items: [line] })
    expect(await ask(0, customerId)).toEqual(['', '1.50'])
    // The level wins even though the customer now has a last price of 1.50.
    expect(await ask(wholesale!.id, customerId)).toEqual(['批发价', '1.20'])
    expect(await ask(0, 0)).toEqual(['', '2.00'])
  })
})
