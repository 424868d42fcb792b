/*
 * Describes the saves of sales and purchase documents, which all live in the `trades` table and
 * are told apart by `kind`. `editor` gives the common base, and `edited` and `converted` build on
 * it for documents that are changed or made out of a preorder. `latest` chooses the record to
 * start from, mostly limited by `isPlain` to goods without serials, batches or shelf life. Where a
 * save touches a second document, `follows` checks that one too, since the count of marks alone
 * would not show it.
 */
import { changedElsewhere, chooseParty, countIn, note, pickGoods } from './filling.mjs'

const count = countIn('trades')
/**
 * The exchange sells the first and takes back the second.
 */
const GOODS = ['经典可乐', '原木抽纸']
const editor = (form, path) => ({
  ...note,
  form,
  call: `${path}/add`,
  count,
  // Meant for forms that open with lines from another record. Saves that start empty bring a
  // `fill` of their own, as no line would ever turn up to wait for.
  async fill(phone, mark) {
    await phone.top.locator('.line-row').first().waitFor()
    await note.fill(phone, mark)
  },
})
/**
 * Takes what is known beforehand and returns the finder that `prepareShop` calls with the books,
 * so the search runs on the shop of that phone.
 */
const latest =
  (kind, test = () => true) =>
  (books) =>
    books.trades.all().findLast((record) => record.kind === kind && !record.isVoid && test(record, books))
/** Counted by nothing but its quantity. */
const isPlain = ({ lines }, books) =>
  lines.every(({ goodsId, packageId }) => {
    // Goods that are not found pass as plain, whereas a line with a package does not.
    const goods = books.goods.get(goodsId)
    return !packageId && !goods?.enableSerial && !goods?.enableBatch && !goods?.enableShelfLife
  })

/** Money that another counter books on the document, and that has to stay. */
const paidElsewhere =
  (path) =>
  async (phone, { id }) => {
    const accountId = phone.books.wallets.all()[0].id
    const money = { actualAmount: 1, discount: 0, accountId, salesmanId: 0, remark: '别处' }
    // Goes through the client and not through the phone, so the open form knows nothing of the
    // payment.
    await phone.client.post(`${path}/save-payment`, { ...money, id })
    const { paid } = phone.standing(id)
    // Run after the save. An edit that writes its old figures over the document would change
    // `paid`, which was read right after the payment.
    return () => phone.standing(id).paid === paid
  }

const edited = (form, path, kind) => ({
  ...editor(form, path),
  call: `${path}/edit`,
  edited: latest(kind, (record, books) => isPlain(record, books) && record.paid === 0),
  elsewhere: paidElsewhere(path),
})

const SALES = '/tenant/sales/sales'
const PURCHASE = '/tenant/purchase/purchase'
const sale = editor('pages/sales/sale-order-add', `${SALES}/sale-order`)
const purchase = editor('pages/purchase/order-add', `${PURCHASE}/purchase`)

/** What an order took over is noted on its preorder, once. */
const converted = (kind) => ({
  source: [
    'preorderId',
    latest(
      kind,
      (record, books) =>
        isPlain(record, books) && record.lines.every(({ transferred, quantity }) => transferred < quantity),
    ),
  ],
  // With no document under the mark there is nothing to check and the result is true.
  follows: (books, mark) =>
    books.trades
      .all()
      .filter(({ remark }) => remark === mark)
      .every(({ sourceId, lines }) => {
        const source = books.trades.get(sourceId)
        // A line of 5 must have exactly 5 noted: 0 means the note is missing, 10 that it was made
        // twice. The tolerance absorbs rounding, and lines of the preorder beyond those of the
        // order are let through.
        return source.lines.every(
          (line, at) => Math.abs(line.transferred - line.quantity) < 0.001 || !lines[at],
        )
      }),
})

export const trade = {
  sale: {
    ...sale,
    url: 'pages/sales/sale-order',
    tap: '开单',
    async fill(phone, mark) {
      await pickGoods(phone, GOODS)
      await note.fill(phone, mark)
    },
  },
  'sale edited': edited(sale.form, `${SALES}/sale-order`, 'saleOrder'),
  'preorder sold': { ...sale, ...converted('salePreorder') },
  'quote edited': {
    ...editor('pages/sales/sale-quote-add', `${SALES}/quote`),
    call: `${SALES}/quote/edit`,
    edited: latest('saleQuote', isPlain),
    elsewhere: changedElsewhere('trades', 'price', 3.21, ({ lines }) => lines[0]),
  },
  'remark changed': {
    form: 'pages/sales/sale-order-detail',
    call: '/sale-order/update-remark',
    count,
    source: ['id', latest('saleOrder')],
    isAlone: true,
    button: ({ top }) => top.getByRole('dialog', { name: '修改备注' }).getByRole('button', { name: '保存' }),
    async fill({ top }, mark) {
      await top.getByRole('button', { name: /备注/ }).click()
      await top.getByRole('dialog', { name: '修改备注' }).getByRole('textbox').fill(mark)
    },
  },
  exchange: {
    ...sale,
    url: 'pages/sales/sale-order-add',
    async fill(phone, mark) {
      const { books, page, top } = phone
      const line = (name, docType) => {
        const { id, skus, unitId } = books.goods.all().find((goods) => goods.name === name)
        const warehouseId = books.warehouses.all()[0].id
        // For a sale of sku 12 in unit 3 this gives `sale_sku_12_3`.
        const key = `${docType}_sku_${skus[0].id}_${unitId}`
        return {
          key,
          docType,
          goodsId: id,
          skuId: skus[0].id,
          unitId,
          unitName: '件',
          name,
          warehouseId,
          qty: 1,
          price: 9,
        }
      }
      // As if they had been scanned: the editor takes them when it is shown again.
      const cart = JSON.stringify([line(GOODS[0], 'sale'), line(GOODS[1], 'return')])
      // Has to be stored before the party is chosen, because the lines are waited for right after
      // that.
      await page.evaluate((text) => localStorage.setItem('scan_cart_sale', text), cart)
      await chooseParty(phone, '李敏')
      // Index 1 is the second line, so both the sale and the return have arrived.
      await top.locator('.line-row').nth(1).waitFor()
      await note.fill(phone, mark)
    },
    // Limited to the order, as the document linked to it could otherwise be taken for a second
    // booking.
    count: (books, mark) =>
      books.trades.all().filter(({ kind, remark }) => kind === 'saleOrder' && remark === mark).length,
    // Exactly one document must link to the order: none means half an exchange, two a doubled one.
    follows: (books, mark) =>
      books.trades
        .all()
        .filter(({ kind, remark }) => kind === 'saleOrder' && remark === mark)
        .every(({ id }) => books.trades.all().filter(({ linkOrderId }) => linkOrderId === id).length === 1),
  },
  'sale return': {
    ...editor('pages/sales/sale-return-add', `${SALES}/sale-return`),
    source: ['orderId', latest('saleOrder', isPlain)],
  },
  'preorder copied': {
    ...editor('pages/sales/preorder-add', `${SALES}/preorder`),
    copied: latest('salePreorder', isPlain),
  },
  'quote copied': {
    ...editor('pages/sales/sale-quote-add', `${SALES}/quote`),
    copied: latest('saleQuote', isPlain),
  },
  purchase: {
    ...purchase,
    url: 'pages/purchase/order',
    tap: '开单',
    // Unlike a sale, this one names its party before the goods.
    async fill(phone, mark) {
      await chooseParty(phone, '顺发包装')
      await pickGoods(phone, GOODS)
      await note.fill(phone, mark)
    },
  },
  'purchase edited': edited(purchase.form, `${PURCHASE}/purchase`, 'purchaseOrder'),
  'preorder received': { ...purchase, ...converted('purchasePreorder') },
  'purchase return': {
    ...editor('pages/purchase/purchase-return-add', `${PURCHASE}/return`),
    source: ['orderId', latest('purchaseOrder', isPlain)],
  },
  'purchase preorder copied': {
    ...editor('pages/purchase/purchase-preorder-add', `${PURCHASE}/preorder`),
    copied: latest('purchasePreorder', isPlain),
  },
}
