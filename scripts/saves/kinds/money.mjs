import { changedElsewhere, chipNote, countIn, note } from './filling.mjs'

const settlements = countIn('settlements')
const party = (books, table, name) => books[table].all().find((one) => one.name === name).id

/** Money booked on the page of a document. */
function booked(kind, detail, call, verb) {
  const isSettled = (books, id) =>
    books.settlements.all().some(({ items }) => items.some(({ sourceId }) => sourceId === id))
  const open = (books) =>
    books.trades
      .all()
      .findLast((one) => one.kind === kind && !one.isVoid && !one.paid && !isSettled(books, one.id))
  return {
    form: detail,
    source: ['id', open],
    call,
    count: settlements,
    button: ({ top }) => top.getByRole('dialog', { name: verb }).locator('.confirm'),
    async fill({ top }, mark) {
      await top.getByRole('button', { name: verb, exact: true }).click()
      const sheet = top.getByRole('dialog', { name: verb })
      await sheet.getByRole('radio').first().waitFor()
      await sheet.getByRole('textbox', { name: /^实/ }).fill('2')
      await sheet.getByPlaceholder('选填').fill(mark)
    },
    /** The figure that the page was opened for is what is open, or can't be told. */
    async shown(phone, { id }) {
      const text = await phone.top
        .locator('.document-head .leading')
        .innerText({ timeout: 500 })
        .catch(() => '')
      const figure = Number(text.replaceAll(/[^\d.]/g, ''))
      const { open } = phone.standing(id)
      return !text || Math.abs(figure - Math.abs(open)) < 0.005 ? '' : `${figure} is shown instead of ${open}`
    },
  }
}

/** Settles the open bills that come with its party. */
const settling = {
  isOnce: true,
  ...chipNote,
  count: settlements,
  async fill(phone, mark) {
    await phone.top.locator('.bills-card li').first().waitFor()
    await chipNote.fill(phone, mark)
  },
}

const accountForm = { ...note, form: 'pages/funds/account-add', count: countIn('wallets') }

export const money = {
  receipt: {
    ...settling,
    form: 'pages/funds/receipt-add',
    url: (books) => `pages/funds/receipt-add?customerId=${party(books, 'customers', '李敏')}`,
    call: '/income/receipt/add',
  },
  payment: {
    ...settling,
    form: 'pages/funds/payment-add',
    url: (books) => `pages/funds/payment-add?supplierId=${party(books, 'suppliers', '晨光岛文具总代理')}`,
    call: '/income/payment/add',
  },
  'receipt edited': {
    ...settling,
    form: 'pages/funds/receipt-add',
    call: '/income/receipt/add',
    edited: (books) =>
      books.settlements.all().find(({ kind, isVoid, items }) => kind === 'receipt' && !isVoid && items[1]),
    elsewhere: changedElsewhere('settlements', 'amount', 1.23, ({ items }) => items[0]),
  },
  collecting: booked(
    'saleOrder',
    'pages/sales/sale-order-detail',
    '/tenant/sales/sales/sale-order/save-payment',
    '收款',
  ),
  refunding: booked(
    'saleReturn',
    'pages/sales/sale-return-detail',
    '/tenant/sales/sales/sale-return/save-refund',
    '退款',
  ),
  paying: booked(
    'purchaseOrder',
    'pages/purchase/order-detail',
    '/tenant/purchase/purchase/purchase/save-payment',
    '付款',
  ),
  expense: {
    ...chipNote,
    form: 'pages/funds/other-add',
    url: 'pages/funds/other-add?kind=expense',
    call: '/other-expense/add',
    count: countIn('others'),
    async fill(phone, mark) {
      await phone.top.getByRole('button', { name: '房租' }).click()
      await phone.top.getByRole('textbox', { name: '金额' }).fill('20')
      await chipNote.fill(phone, mark)
    },
  },
  'expense edited': {
    ...chipNote,
    form: 'pages/funds/other-add',
    query: 'kind=expense&',
    call: '/other-expense/edit',
    count: countIn('others'),
    edited: (books) => books.others.all().find(({ kind, isVoid }) => kind === 'expense' && !isVoid),
    elsewhere: changedElsewhere('others', 'amount', 1.23, ({ items }) => items[0]),
  },
  account: {
    ...accountForm,
    url: 'pages/funds/account-overview',
    tap: '新增',
    call: '/account-overview/add',
    async fill(phone, mark) {
      await phone.top.getByPlaceholder('请输入').first().fill('农商银行 6217')
      await phone.top.getByRole('button', { name: '所属门店' }).click()
      await phone.top.getByRole('option').first().click()
      await note.fill(phone, mark)
    },
  },
  'account edited': {
    ...accountForm,
    call: '/account-overview/edit',
    edited: (books) => books.wallets.all()[1],
    elsewhere: changedElsewhere('wallets', 'bankCard', '6217000012345678'),
  },
  'account transfer': {
    ...chipNote,
    form: 'pages/funds/transfer-add',
    url: 'pages/funds/transfer',
    tap: '新增转账',
    call: '/account/transfer/add',
    count: countIn('accountTransfers'),
    async fill(phone, mark) {
      const { top } = phone
      await top.locator('.store .is-empty').first().waitFor({ state: 'hidden' })
      for (const side of [0, 1]) {
        await top.locator('.side .account').nth(side).click()
        await top.getByRole('option').nth(side).click()
      }
      await top.getByRole('textbox', { name: '转账金额' }).fill('5')
      await chipNote.fill(phone, mark)
    },
  },
}
