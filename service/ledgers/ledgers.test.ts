/*
 * Checks the stock, money and sales ledgers by saving real documents and comparing the figures
 * worked out from them. Every test starts from a new service with one goods, a customer and a
 * supplier that each begin with a debt of 100, and a fixed clock. The figures within a test build
 * on one another, so a changed step shifts the expectations after it. Edits and voids go through
 * the same save functions, mostly to show that figures follow the documents as they stand now.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Books } from '../books/books'
import type { TradeKind } from '../books/documents'
import { saveParty } from '../calls/parties'
import { Input } from '../frame/input'
import { createService, type Service } from '../index'
import { addStoreWarehouse } from '../seed/beginning'
import { saveGoods, savePackage } from '../trade/goods'
import { saveTrade, voidTrade } from '../trade/save'
import { saveAccountTransfer, saveOther, saveSettlement, settleOne } from '../trade/settle'
import { saveStockTransfer } from '../trade/stock-documents'
import { advanceOf, balanceOf, debtOf, entriesOf, standing } from './money'
import { saleOf } from './sales'
import { placeKey, stockOf } from './stock'

let service: Service
let books: Books
/**
 * In seconds, so a day is 86400.
 */
let now: number
const author = () => ({ id: 1, now })

/** Empty books with one goods that costs 10: 5 pieces in stock, sold by the piece or the box of 12. */
beforeEach(() => {
  service = createService({ seed: false, now: new Date('2026-03-10T10:00:00+08:00') })
  books = service.books
  now = service.world.now
  // Goes by the order in which new books list their units: the first serves as the piece, the
  // third as the box.
  const [piece, , box] = books.units.all()
  const [warehouse] = books.warehouses.all()
  const body = {
    name: '货',
    unitId: piece!.id,
    unitLinks: [{ unitId: piece!.id }, { unitId: box!.id, rate: 12 }],
    skus: [
      {
        prices: [{ unitId: piece!.id, purchasePrice: 9 }],
        stockRows: [{ warehouseId: warehouse!.id, stock: 5, cost: 10 }],
      },
    ],
  }
  saveGoods(books, new Input(body), now)
  saveParty(books, 'customer', new Input({ name: '甲', debtAmount: 100 }))
  saveParty(books, 'supplier', new Input({ name: '乙', debtAmount: 100 }))
})

const goods = () => books.goods.all()[0]!
const warehouseId = () => books.warehouses.all()[0]!.id
/**
 * Takes the second of its kind, because the books already list one before the party saved above.
 */
const party = (kind: 'customer' | 'supplier') => ({ kind, id: books[`${kind}s`].all()[1]!.id })
const wallet = () => books.wallets.all()[0]!.id

/**
 * The extra fields are spread into both the line and the head, so a test can override either, such
 * as unitId or customerId. An id of 0 makes a new document; another id edits that one.
 */
function save(kind: TradeKind, quantity: number, price: number, more: object = {}, id = 0) {
  const item = {
    skuId: goods().skus[0]!.id,
    unitId: goods().unitId,
    warehouseId: warehouseId(),
    quantity,
    price,
  }
  const head = {
    customerId: party('customer').id,
    supplierId: party('supplier').id,
    receiveAccountId: wallet(),
  }
  return saveTrade(books, kind, new Input({ ...head, items: [{ ...item, ...more }], ...more }), author(), id)
}

const place = () => {
  const { qty, unitCost, value } = stockOf(books).places.get(placeKey(goods().skus[0]!.id, warehouseId()))!
  return [qty, unitCost, value]
}

// The steps add up. 5 at 10 and 5 at 20 make 150 for 10, so 15 each; the sale, its return and the
// purchase return all move at 15, whatever their price. The box then gives 75 + 96 = 171 over 17
// pieces, and the preorder moves nothing.
test('stock: what comes in is averaged, what goes out leaves the unit cost alone', () => {
  const steps: Array<[kind: TradeKind, quantity: number, price: number, more: object, after: number[]]> = [
    ['purchaseOrder', 5, 20, {}, [10, 15, 150]],
    ['saleOrder', 4, 99, {}, [6, 15, 90]],
    ['saleReturn', 1, 99, {}, [7, 15, 105]],
    ['purchaseReturn', 2, 20, {}, [5, 15, 75]],
    // A box of 12 for 96 is 12 pieces at 8.
    ['purchaseOrder', 1, 96, { unitId: goods().unitLinks[1]!.unitId }, [17, 10.0588, 171]],
    ['salePreorder', 9, 1, {}, [17, 10.0588, 171]],
  ]
  for (const [kind, quantity, price, more, after] of steps) {
    save(kind, quantity, price, more)
    expect(place().map((figure) => Number(figure!.toFixed(4)))).toEqual(after)
  }
})

test('stock sold below 0 takes the cost of what lifts it up again', () => {
  expect(() => save('saleOrder', 8, 30)).toThrow('货库存不足')
  // The refused sale must leave no trace in stock.
  expect(place()).toEqual([5, 10, 50])
  books.settings.allowNegativeStock = 1
  const order = save('saleOrder', 8, 30)
  expect(place()).toEqual([-3, 10, -30])
  save('purchaseOrder', 13, 7)
  // The value is 10 × 7, not -30 + 91 = 61: once stock is above 0 again, the old cost of 10 no
  // longer counts.
  expect(place()).toEqual([10, 7, 70])
  voidTrade(books, 'saleOrder', order.id)
  // Without the sale, the 5 at the start and the 13 bought remain.
  expect(place()[0]).toBe(18)
})

test('what a box or a package held stays with its sale when the goods are edited later', () => {
  books.settings.allowNegativeStock = 1
  const { id, skus, unitId, unitLinks } = goods()
  const item = { goodsId: id, unitId, quantity: 3 }
  const pack = savePackage(books, new Input({ name: '三件装', unitId, items: [item] }))
  save('saleOrder', 1, 30, { unitId: unitLinks[1]!.unitId })
  save('saleOrder', 2, 30, { rowType: 1, packageId: pack.id, skuId: 0 })
  // One box takes 12 pieces and two packages of three take 6.
  expect(place()[0]).toBe(5 - 12 - 6)
  savePackage(books, new Input({ name: '五件装', unitId, items: [{ ...item, quantity: 5 }] }), pack.id)
  const links = [{ unitId }, { unitId: unitLinks[1]!.unitId, rate: 24 }]
  saveGoods(books, new Input({ name: '货', unitId, unitLinks: links, skus }), now, id)
  // Worked out with the new rate and contents, it would be 5 - 24 - 10 = -29.
  expect(place()[0]).toBe(-13)
})

test('no document takes out more than is there, nor comes back from being void', () => {
  const [from, to] = books.warehouses.all()
  const target = to ?? addStoreWarehouse(books, books.stores.all()[0]!)
  const skuId = goods().skus[0]!.id
  const move = (qty: number, id = 0) => {
    const items = [{ skuId, qty, mainQty: qty }]
    const body = { fromWarehouseId: from!.id, toWarehouseId: target.id, items }
    return saveStockTransfer(books, new Input(body), author(), id)
  }
  const made = move(4)
  expect(() => move(2)).toThrow('货库存不足')
  // An edit first gets back its own 4, so 5 are there to move, and 6 are still too many.
  expect(() => move(6, made.id)).toThrow('货库存不足')
  // Neither refusal may change the stock or add a transfer.
  expect([place()[0], books.stockTransfers.all().length]).toEqual([1, 1])
  made.isVoid = true
  expect(() => move(1, made.id)).toThrow('作废')
})

test('a day’s order follows its documents, whatever order they were entered in', () => {
  save('purchaseOrder', 5, 20)
  save('purchaseOrder', 10, 40, { bizDate: now - 86400 })
  // The stock at the start has date 0 and so comes first; the purchase dated a day back moves
  // ahead of the one entered before it.
  expect(stockOf(books).movements.map(({ qty, date }) => [qty, date])).toEqual([
    [5, 0],
    [10, now - 86400],
    [5, now],
  ])
})

test('money: debts, balances and what is open follow the documents', () => {
  const customer = party('customer')
  const figures = () => [debtOf(books, customer), balanceOf(books, wallet())]
  const order = save('saleOrder', 5, 100, {
    paidAmount: 200,
    discountType: 1,
    discountMoney: 20,
    freight: 10,
  })
  // The order comes to 500 - 20 + 10 = 490. With 200 paid, 290 stay open on top of the first 100.
  expect([...figures(), standing(books, order)]).toEqual([390, 200, { paid: 200, open: 290, payStatus: 1 }])

  settleOne(
    books,
    order,
    { amount: 100, discount: 5, accountId: wallet(), salesmanId: 0, remark: '' },
    author(),
  )
  // The discount lowers the debt but brings no money: 105 come off what is open, 100 go into the
  // wallet.
  expect([...figures(), standing(books, order).open]).toEqual([285, 300, 185])

  // The paid amount of an edit is the total so far: 100 of the 350 stand on the receipt.
  const edited = save('saleOrder', 5, 100, { paidAmount: 350, discountAmount: 500 }, order.id)
  // This edit sends neither freight nor the 20 off, so the bill is 500, less the 5 granted while
  // collecting and the 350 paid: 145 open.
  expect([edited.paid, standing(books, edited).open, figures()]).toEqual([250, 145, [245, 350]])

  const back = save('saleReturn', 1, 100, { refundAmount: 40, refundAccountId: wallet(), orderId: order.id })
  // What is open on a return comes off the debt, 245 - 55 = 190, and the refund of 40 leaves the
  // wallet.
  expect([standing(books, back), figures()]).toEqual([{ paid: 40, open: 55, payStatus: 1 }, [190, 310]])

  voidTrade(books, 'saleOrder', order.id)
  // The receipt stays, so the customer is owed its 100.
  expect([figures(), standing(books, edited).open]).toEqual([[-55, 60], 0])
})

test('money that was collected on an order goes to another customer with it', () => {
  saveParty(books, 'customer', new Input({ name: '丙' }))
  const [first, other] = [
    party('customer'),
    { kind: 'customer' as const, id: books.customers.all().at(-1)!.id },
  ]
  const order = save('saleOrder', 1, 100, { paidAmount: 30 })
  const money = { amount: 70, discount: 0, accountId: wallet(), salesmanId: 0, remark: '' }
  settleOne(books, order, money, author())
  // The total of 100 includes the 70 on the receipt, so the order itself keeps 30. Both parts now
  // count for the new customer, and the first is back at the debt of 100.
  save('saleOrder', 1, 100, { paidAmount: 100, customerId: other.id }, order.id)
  expect([first, other].map((one) => debtOf(books, one))).toEqual([100, 0])
  expect([balanceOf(books, wallet()), standing(books, books.trades.get(order.id)!).open]).toEqual([100, 0])
})

test('purchases mirror sales; a payment settles bills of its party alone, a customer’s too', () => {
  const [supplier, customer] = [party('supplier'), party('customer')]
  const order = save('purchaseOrder', 2, 50, { paidAmount: 30 })
  // With customerType 1 the goods are bought from the customer, so the unpaid 40 come off what
  // that customer owes.
  const bought = save('purchaseOrder', 1, 40, { customerType: 1 })
  expect([debtOf(books, supplier), debtOf(books, customer), balanceOf(books, wallet())]).toEqual([
    170, 60, -30,
  ])
  // The supplierId field also carries a customer's id when the bill is from a customer.
  const pay = (supplierId: number, sourceId: number, paymentAmount: number, id = 0) => {
    const items = [{ sourceType: 1, sourceId, paymentAmount }]
    const body = { supplierId, accountId: wallet(), items }
    return saveSettlement(books, 'payment', new Input(body), author(), id)
  }
  const payment = pay(supplier.id, order.id, 70)
  expect([payment.party, debtOf(books, supplier), balanceOf(books, wallet())]).toEqual([supplier, 100, -100])
  expect(pay(customer.id, bought.id, 40).party).toEqual(customer)
  expect(() => pay(supplier.id, bought.id, 1)).toThrow('不属于')
  const next = save('purchaseOrder', 1, 10)
  voidTrade(books, 'purchaseOrder', order.id)
  voidTrade(books, 'purchaseOrder', next.id)
  expect(() => pay(supplier.id, next.id, 10)).toThrow('已作废')
  // What it settled already stays its own.
  expect(pay(supplier.id, order.id, 60, payment.id).items).toMatchObject([{ amount: 60 }])
})

test('a deposit is money ahead until an order uses it', () => {
  const customer = party('customer')
  const preorder = save('salePreorder', 2, 50, { depositPaid: 60 })
  // A deposit counts as due and paid at once, so it fills the wallet without touching the debt.
  expect([advanceOf(books, customer.id), debtOf(books, customer), balanceOf(books, wallet())]).toEqual([
    60, 100, 60,
  ])
  const source = { sourceType: 2, sourceId: preorder.id, depositDeduct: 60 }
  const order = save('saleOrder', 2, 50, source)
  // The order of 100 uses the 60, leaving 40 open: 100 + 40 = 140.
  expect([advanceOf(books, customer.id), standing(books, order).open, debtOf(books, customer)]).toEqual([
    0, 40, 140,
  ])
  voidTrade(books, 'salePreorder', preorder.id)
  // The deposit was used up, so voiding the preorder takes none of it back; the other 60 is the
  // order's deduction.
  expect(entriesOf(books).map(({ paid }) => paid)).toEqual([60, 60])
})

test('a void preorder gives back what no order has used of its deposit', () => {
  const preorder = save('salePreorder', 2, 50, { depositPaid: 60 })
  save('saleOrder', 1, 50, { sourceType: 2, sourceId: preorder.id, depositDeduct: 40 })
  voidTrade(books, 'salePreorder', preorder.id)
  const customer = party('customer')
  // Of the 60, the unused 20 go back and 40 stay. The order of 50 has 10 open, hence 110.
  expect([balanceOf(books, wallet()), advanceOf(books, customer.id), debtOf(books, customer)]).toEqual([
    40, 0, 110,
  ])
})

test('accounts: other money comes in or goes out and is owed by nobody; a transfer moves it', () => {
  // A copy of the first wallet under a new id, opening with 100, so that the two balances can be
  // told apart.
  const bank = books.wallets.put({ ...books.wallets.all()[0]!, id: books.nextId(), opening: 100 }).id
  const customerId = party('customer').id
  const book = (kind: 'income' | 'expense', accountId: number, amount: number) =>
    saveOther(books, kind, new Input({ customerId, items: [{ accountId, amount }] }), author())
  const figures = () => [balanceOf(books, wallet()), balanceOf(books, bank), debtOf(books, party('customer'))]
  book('income', wallet(), 30)
  book('expense', bank, 12)
  // The customer is named on both documents, yet the debt stays at 100, since other money is due
  // and paid in one.
  expect(figures()).toEqual([30, 88, 100])
  const body = { fromAccountId: bank, toAccountId: wallet(), amount: 8 }
  saveAccountTransfer(books, new Input(body), author())
  expect(figures()).toEqual([38, 80, 100])
})

test('profit is what a sale leaves over its goods’ cost', () => {
  const order = save('saleOrder', 2, 30, { freight: 8 })
  // Freight is part of the amount but not of the profit: 68 - 8 - 2 × 10 = 40.
  expect(saleOf(books, order)).toMatchObject({ amount: 68, goodsAmount: 60, cost: 20, profit: 40 })
  const back = save('saleReturn', 1, 30)
  // The returned piece comes back at its cost of 10, so the return takes off 30 of sales and 20 of
  // profit.
  expect(saleOf(books, back)).toMatchObject({ amount: -30, cost: -10, profit: -20 })
})
