// What is done with records that are there: voided, deleted, disabled.

const yes = ({ page }) => page.locator('.van-dialog').getByRole('button', { name: /^(确定|删除)$/ })

/** Done with a record on its own page, after a question. `inMenu`: behind "更多". */
const step = (form, call, table, find, { verb = '作废', query = '', inMenu = false } = {}) => ({
  form,
  query,
  call,
  isAlone: true,
  source: ['id', find],
  button: yes,
  // Goes as far as the question; the answer to it is left to `button`.
  async fill({ top }) {
    if (inMenu) await top.getByRole('button', { name: '更多' }).click()
    await top.getByRole('button', { name: verb, exact: true }).click()
  },
  // Ignores the mark and looks at the one record of the subject, so the result goes from 0 to 1 at
  // most. The strict comparison keeps a record without a `status` from passing as disabled.
  count(books, _, { id }) {
    const record = books[table].get(id)
    return record.deleted || record.isVoid || record.status === 0 ? 1 : 0
  },
})

/**
 * Takes the last record that is not voided and passes the test. The test also gets the books, for
 * conditions that reach into other tables.
 */
const made = (table, test) => (books) => books[table].all().findLast((one) => !one.isVoid && test(one, books))
/**
 * Finds a document that nothing hangs on: it is unpaid, no trade names it in `sourceId` or
 * `linkOrderId`, and no settlement has an item for it.
 */
const untouched = (kind) =>
  made(
    'trades',
    (one, { trades, settlements }) =>
      one.kind === kind &&
      !one.paid &&
      !trades.all().some(({ sourceId, linkOrderId }) => [sourceId, linkOrderId].includes(one.id)) &&
      !settlements.all().some(({ items }) => items.some(({ sourceId }) => sourceId === one.id)),
  )
const ofKind = (kind) => (one) => one.kind === kind

/** Done from the menu of a row: the third, or that of a `name`. */
const rowStep = (list, table, call, verb, { question = true, name = '' } = {}) => ({
  form: list,
  url: list,
  call,
  isAlone: true,
  isOnce: true,
  button: question
    ? yes
    : ({ page }) => page.locator('.bottom-sheet:visible').getByRole('button', { name: verb, exact: true }),
  // With a name the search narrows the list and the first match is taken. Without one the label is
  // just '的操作', which matches the menu button of each row by part of its name, and index 2 is the
  // third row.
  async fill({ page, top }) {
    if (name) await top.getByRole('searchbox').fill(name)
    await top
      .getByRole('button', { name: `${name}的操作` })
      .nth(name ? 0 : 2)
      .click()
    const button = page.locator('.bottom-sheet:visible').getByRole('button', { name: verb, exact: true })
    // Where a question follows, this tap brings it up. Where none does, the menu entry itself is
    // what `button` points at, so it must only be waited for here; a tap would send the call too
    // early.
    if (question) await button.click()
    else await button.waitFor()
  },
  // Counts the whole table, including what was disabled or deleted before. That works because
  // `play` subtracts the earlier count: 2 before and 3 afterwards make one booking.
  count: (books) =>
    books[table].everything().filter(({ status, deleted }) => (verb === '删除' ? deleted : !status)).length,
})

export const steps = {
  'sale voided': step('pages/sales/sale-order-detail', '/sale-order/void', 'trades', untouched('saleOrder'), {
    inMenu: true,
  }),
  'purchase voided': step(
    'pages/purchase/order-detail',
    '/purchase/void',
    'trades',
    untouched('purchaseOrder'),
    { inMenu: true },
  ),
  'receipt voided': step(
    'pages/funds/receipt-detail',
    '/receipt/void',
    'settlements',
    made('settlements', ofKind('receipt')),
  ),
  'expense voided': step(
    'pages/funds/other-detail',
    '/other-expense/void',
    'others',
    made('others', ofKind('expense')),
    { query: 'kind=expense&' },
  ),
  'transfer voided': step(
    'pages/inventory/transfer-detail',
    '/transfer/void',
    'stockTransfers',
    made('stockTransfers', () => true),
  ),
  'assembly voided': step(
    'pages/inventory/assembly-detail',
    '/assemble/void',
    'assemblies',
    made('assemblies', ({ kind, status }) => kind === 'assembly' && status),
  ),
  'disassembly voided': step(
    'pages/inventory/disassembly-detail',
    '/disassemble/void',
    'assemblies',
    made('assemblies', ({ kind, status }) => kind === 'disassembly' && status),
  ),
  'recipe deleted': step(
    'pages/inventory/bom-detail',
    '/bom/delete',
    'recipes',
    made('recipes', () => true),
    { verb: '删除' },
  ),
  'account transfer deleted': step(
    'pages/funds/transfer-detail',
    '/transfer/delete',
    'accountTransfers',
    made('accountTransfers', () => true),
    { verb: '删除' },
  ),
  'customer disabled': rowStep('pages/customer/mgr', 'customers', '/mgr/status', '停用', { question: false }),
  'goods disabled': rowStep('pages/goods/list', 'goods', '/mgr/status', '停用'),
  'customer deleted': {
    ...rowStep('pages/customer/mgr', 'customers', '/mgr/delete', '删除', { name: '蓝海文具批发部' }),
    // A function can stand here because `prepareShop` calls it with the books when there is no
    // record to find, so the status is set before the phone opens.
    url(books) {
      // Nobody else is without documents, and the list hides who is disabled.
      books.customers.all().find(({ name }) => name === '蓝海文具批发部').status = 1
      return 'pages/customer/mgr'
    },
  },
  'goods deleted': rowStep('pages/goods/list', 'goods', '/mgr/delete', '删除'),
  'sales voided together': {
    form: 'pages/sales/sale-order',
    url: 'pages/sales/sale-order',
    call: '/batch-void',
    isOnce: true,
    isAlone: true,
    button: yes,
    // The order matters: the tab decides which documents are listed, and one must be there before
    // the batch mode is entered and the first is ticked. The last tap only raises the question.
    async fill({ top }) {
      await top.getByRole('tab', { name: '退货' }).click()
      await top.locator('.document small').first().waitFor()
      await top.getByRole('button', { name: '批量' }).click()
      await top.getByRole('menuitem', { name: '批量作废' }).click()
      await top.locator('.document').first().click()
      await top.getByRole('button', { name: /^批量作废/ }).click()
    },
    // Voided returns from before are counted too and drop out in the difference.
    count: (books) => books.trades.all().filter((one) => one.kind === 'saleReturn' && one.isVoid).length,
  },
}
