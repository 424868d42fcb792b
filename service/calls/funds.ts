/*
 * Answers the calls about money: accounts, receipts and payments, other income and expenses,
 * transfers between accounts, the money flow and the statements of customers and suppliers.
 * Writing goes through the save functions of the trade layer or straight into the tables, while
 * balances and debts are never stored here but follow from the ledger's entries. The row functions
 * turn a record into the shape that a client reads, and list and view calls share them. Receipts
 * and payments, like income and expense, run through the same code, with the kind passed along to
 * pick tables, field names and paths.
 */
import type { Books } from '../books/books'
import type { OtherRecord, SettlementRecord, WalletRecord } from '../books/documents'
import type { PartyKind, PartyRecord } from '../books/parties'
import type { Call, Calls } from '../frame/call'
import { every, holds, isOrAny, newestFirst, paged, same } from '../frame/lists'
import { cents, sumCents } from '../frame/numbers'
import { known, refuseIf } from '../frame/refusal'
import { balanceOf, entriesOf, type Entry } from '../ledgers/money'
import { saveAccountTransfer, saveOther, saveSettlement, settlementAmount } from '../trade/settle'
import { authorOf } from './author'

/**
 * The opening amount stays inside, and the client sees the balance worked out from the ledger. The
 * single store is sent as a list, the form in which saveAccount reads it.
 */
const accountRow = (books: Books, { deleted: _, opening: __, storeId, ...account }: WalletRecord) => ({
  ...account,
  balance: balanceOf(books, account.id),
  storeIds: [storeId],
  storeName: books.stores.get(storeId)?.name ?? '',
})

function listAccounts({ books, input }: Call) {
  // An empty list of stores means no restriction.
  const stores = input.ids('storeIds')
  const rows = books.wallets
    .all()
    .filter(
      ({ name, storeId }) =>
        holds(input.text('keyword'), name) && (!stores.length || stores.includes(storeId)),
    )
  return paged(rows, input, (account) => accountRow(books, account))
}

/** What was sent is the balance now: the opening one follows from it. */
function saveAccount({ books, input }: Call, id: number) {
  // Id 0 makes a new account; any other id must belong to one that isn't deleted.
  const old = id ? known(books.wallets.live(id)) : undefined
  refuseIf(!input.text('name').trim(), '请输入账户名称')
  // What documents have added since the opening. With an opening of 100 and a balance of 150 this
  // is 50; if 200 is sent, the new opening is 150, and 150 + 50 gives the 200 asked for.
  const moved = old ? balanceOf(books, old.id) - old.opening : 0
  // The whole record is replaced, so whatever isn't named here would be lost. An edit keeps the
  // old store, whatever storeIds it sends.
  books.wallets.put({
    id: old?.id ?? books.nextId(),
    name: input.text('name').trim(),
    bankName: input.text('bankName'),
    bankCard: input.text('bankCard'),
    opening: cents(input.money('balance') - moved),
    storeId: old?.storeId ?? input.ids('storeIds')[0] ?? 0,
    remark: input.text('remark'),
  })
}

function deleteAccount({ books, input }: Call) {
  const account = known(books.wallets.live(input.whole('id')))
  // The cash account is recognised by its name alone.
  refuseIf(account.name === '现金', '现金账户不能删除')
  // The record stays in the table, so that older documents still find the account's name.
  account.deleted = true
  // The flag is set inside the record without a put, so the change has to be announced separately.
  books.touch()
}

/**
 * The side that doesn't apply is 0, so a filter by customer leaves out records of suppliers, and
 * the other way round.
 */
const partyIds = ({ kind, id }: { kind: PartyKind; id: number }) => ({
  customerId: kind === 'customer' ? id : 0,
  supplierId: kind === 'supplier' ? id : 0,
})

function settlementRow(books: Books, record: SettlementRecord) {
  const { id, number, date, storeId, accountId, discount, type, paymentType, salesmanId, party } = record
  const name = books.party(party)?.name ?? ''
  // An accountId of 0 stands for cash and gets its name here; an id that isn't found gives an
  // empty name.
  const head = {
    id,
    billNo: number,
    bizDate: date,
    storeId,
    storeName: books.stores.get(storeId)?.name ?? '',
    accountId,
    accountName: accountId ? (books.wallets.get(accountId)?.name ?? '') : '现金',
    amount: settlementAmount(record),
    discount,
    type,
    paymentType,
    salesmanId,
    salesmanName: books.personName(salesmanId),
    creatorId: record.createdBy,
    remark: record.remark,
    isVoid: record.isVoid ? 1 : 0,
  }
  if (record.kind === 'receipt')
    return { ...head, customerId: partyIds(party).customerId, customerName: name }
  // A payment can go to a customer too. Then supplierId is 0 and supplierName carries the
  // customer's name, with customerType and customerId added to tell the two cases apart.
  const isCustomer = party.kind === 'customer'
  return {
    ...head,
    supplierId: partyIds(party).supplierId,
    supplierName: name,
    prepaidDeduct: 0,
    ...(isCustomer ? { customerType: 1, customerId: party.id } : {}),
  }
}

function viewSettlement({ books, input }: Call, kind: SettlementRecord['kind']) {
  const record = books.settlements.live(input.whole('id'))
  // A payment asked for on the receipt path gets the same null as an unknown id.
  if (record?.kind !== kind) return null
  return {
    ...settlementRow(books, record),
    items: record.items.map((item, sort) => {
      // Also finds a deleted document, so that the line can still show its number and date.
      const document = books.trades.get(item.sourceId)
      const common = {
        id: item.id,
        sourceType: item.sourceType,
        sourceId: item.sourceId,
        sourceNo: document?.number ?? '',
        accountId: record.accountId,
        sort,
      }
      // Only sourceType 1 fills saleOrderId or purchaseId; other lines give 0 there and keep their
      // source in sourceId.
      const ownId = item.sourceType === 1 ? item.sourceId : 0
      // Both shapes carry the same figures under different names. The document's amount, paid and
      // debt are those kept in the settlement's line, not worked out anew.
      return kind === 'receipt'
        ? {
            ...common,
            saleOrderId: ownId,
            saleOrderNo: common.sourceNo,
            saleBizDate: document?.date ?? 0,
            saleAmount: item.docAmount,
            salePaid: item.docPaid,
            saleDebt: item.docDebt,
            debt: item.docDebt,
            collectionAmount: item.amount,
          }
        : {
            ...common,
            purchaseId: ownId,
            purchaseNo: common.sourceNo,
            purchaseDate: document?.date ?? 0,
            purchaseAmount: item.docAmount,
            purchasePaid: item.docPaid,
            purchaseDebt: item.docDebt,
            paymentAmount: item.amount,
          }
    }),
  }
}

/**
 * These calls name their period startDate and endDate, while the analytics calls use dateFrom and
 * dateTo.
 */
const rangeOf = ({ world, input }: Call) => world.days.range(input.whole('startDate'), input.whole('endDate'))

function listSettlements(call: Call, kind: SettlementRecord['kind']) {
  const { books, input } = call
  const isInRange = rangeOf(call)
  // A record has to pass all these tests. Void ones stay in the list unless hideVoid is on.
  const rows = books.settlements.all().filter(
    every<SettlementRecord>(
      (record) => record.kind === kind,
      ({ date }) => isInRange(date),
      ({ isVoid }) => !input.on('hideVoid') || !isVoid,
      ({ party }) => isOrAny(input.whole('customerId'), partyIds(party).customerId),
      ({ party }) => isOrAny(input.whole('supplierId'), partyIds(party).supplierId),
      ({ salesmanId }) => isOrAny(input.whole('salesmanId'), salesmanId),
      ({ createdBy }) => isOrAny(input.whole('creatorId'), createdBy),
      ({ type }) => isOrAny(input.whole('type'), type),
      ({ number, party, remark }) => holds(input.text('keyword'), number, books.party(party)?.name, remark),
    ),
  )
  return paged(rows.toSorted(newestFirst), input, (record) => settlementRow(books, record))
}

function otherRow(books: Books, record: OtherRecord) {
  const { party, items, kind, storeId, salesmanId } = record
  // An other income or expense may have no party; both ids are then 0 and both names empty.
  const name = party ? (books.party(party)?.name ?? '') : ''
  // The same rule as for settlements: 0 is cash, an id not found gives an empty name.
  const account = (id: number) => (id ? (books.wallets.get(id)?.name ?? '') : '现金')
  // Each line has its own account. The head shows that of the first line, while its amount is the
  // sum of all lines.
  const rows = items.map((item, sort) => ({ ...item, accountName: account(item.accountId), sort }))
  return {
    id: record.id,
    billNo: record.number,
    bizDate: record.date,
    createTime: record.createTime,
    [`${kind}Type`]: record.typeName,
    ...partyIds(party ?? { kind: 'customer', id: 0 }),
    customerName: party?.kind === 'customer' ? name : '',
    supplierName: party?.kind === 'supplier' ? name : '',
    storeId,
    storeName: books.stores.get(storeId)?.name ?? '',
    accountId: rows[0]?.accountId ?? 0,
    accountName: rows[0]?.accountName ?? '',
    salesmanId,
    salesmanName: books.personName(salesmanId),
    amount: sumCents(items, (item) => item.amount),
    remark: record.remark,
    isVoid: record.isVoid ? 1 : 0,
    items: rows,
  }
}

function listOthers(call: Call, kind: OtherRecord['kind']) {
  const { books, input } = call
  const isInRange = rangeOf(call)
  const rows = books.others
    .all()
    .filter(
      (record) =>
        record.kind === kind &&
        isInRange(record.date) &&
        !(input.on('hideVoid') && record.isVoid) &&
        holds(input.text('keyword'), record.number, record.remark),
    )
  // Sorted before paging, so that page 1 holds the newest documents.
  return paged(rows.toSorted(newestFirst), input, (record) => otherRow(books, record))
}

/**
 * Shared by settlements and other documents. Voiding leaves the record in the lists, marked,
 * unlike deleting, which takes it out of them.
 */
const voidIn = <T extends { kind: string; isVoid: boolean }>(
  books: Books,
  record: T | undefined,
  kind: T['kind'],
) => {
  // A document of the other kind is refused just like a missing one, so the receipt path can't
  // void a payment.
  const found = known(record?.kind === kind ? record : undefined, '单据不存在')
  // A second void is refused instead of passing silently.
  refuseIf(found.isVoid, '单据已作废')
  found.isVoid = true
  books.touch()
}

function listTransfers({ books, input }: Call) {
  const rows = books.accountTransfers
    .all()
    .filter(({ number, remark }) => holds(input.text('keyword'), number, remark))
  return paged(rows.toSorted(newestFirst), input, (record) => transferRow(books, record))
}

function transferRow(books: Books, record: ReturnType<typeof saveAccountTransfer>) {
  // isVoid and deleted are taken out of the answer, and number and date go out under the names
  // billNo and transferDate. The salesman shown is whoever made the transfer.
  const { number, date, createdBy, isVoid: _, deleted: __, ...rest } = record
  return {
    ...rest,
    billNo: number,
    transferDate: date,
    fromAccountName: books.wallets.get(record.fromAccountId)?.name ?? '',
    toAccountName: books.wallets.get(record.toAccountId)?.name ?? '',
    salesmanName: books.personName(createdBy),
    description: '',
  }
}

/** One row for each document and account whose money is not 0. */
function fundFlow(call: Call) {
  const { books, input } = call
  const isInRange = rangeOf(call)
  // A Map keeps the order in which its keys first came, and the reversal below relies on that to
  // put the latest entries on top.
  const rows = new Map<string, Entry>()
  for (const entry of entriesOf(books)) {
    // Entries that name no account are left out of the flow.
    if (!entry.accountId || !isInRange(entry.record.date)) continue
    // One document can touch several accounts, so its id alone wouldn't do as the key.
    const key = `${entry.record.id}:${entry.accountId}`
    const sum = rows.get(key)
    // Copies the entry before adding, so the ledger's own entry stays unchanged. The name and the
    // other fields come from the first entry; 100 and −30 on one account become a single row of
    // 70.
    rows.set(key, sum ? { ...sum, money: cents(sum.money + entry.money) } : entry)
  }
  // Tested after merging: entries of 50 and −50 cancel out, and the document disappears from the
  // flow.
  const found = [...rows.values()]
    .filter(
      ({ money, record, party }) =>
        money !== 0 && holds(input.text('keyword'), record.number, party ? books.party(party)?.name : ''),
    )
    .toReversed()
  // The sign decides the column: −30 gives amountIn 0 and amountOut 30. The summary adds up all
  // rows found, not just the page.
  return {
    ...paged(found, input, ({ record, name, itemName, flowType, party, accountId, money }) => ({
      itemName,
      typeName: name,
      billNo: record.number,
      bizDate: record.date,
      sourceType: flowType,
      sourceId: record.id,
      relatedName: party ? (books.party(party)?.name ?? '') : '',
      accountName: books.wallets.get(accountId)?.name ?? '',
      amountIn: Math.max(money, 0),
      amountOut: Math.max(-money, 0),
    })),
    summary: {
      totalIn: sumCents(found, ({ money }) => Math.max(money, 0)),
      totalOut: sumCents(found, ({ money }) => Math.max(-money, 0)),
    },
  }
}

/** A party's debt before a period, what the period added, and its entries there. */
function statement(call: Call, kind: PartyKind, party: PartyRecord) {
  const { books, world, input } = call
  // Supplier entries count the other way round, so they are turned: a positive debt is what a
  // customer owes the shop, or what the shop owes a supplier.
  const sign = kind === 'customer' ? 1 : -1
  // Without a start date no entry lies before the period, and the opening debt is just the party's
  // initial one.
  const first = input.whole('startDate') > 0 ? world.days.index(input.whole('startDate')) : -Infinity
  const isInRange = rangeOf(call)
  // Kind and id are compared together, since an entry may have no party or one of the other kind.
  const entries = entriesOf(books).filter(
    (entry) => entry.party?.kind === kind && entry.party.id === party.id,
  )
  // An entry adds what became due and takes off what was paid, so one that is paid in full leaves
  // the debt unchanged.
  const open = (rows: Entry[]) => sumCents(rows, ({ due, paid }) => sign * (due - paid))
  const within = entries.filter(({ record }) => isInRange(record.date))
  // Example: orders of 100 on 8 March, 20 on the 9th and 3 on the 10th, asked from the 9th to the
  // 10th, give 100 before, 23 within and 123 in total, if the party began with no debt.
  const openDebt = cents(
    party.initialDebt + open(entries.filter(({ record }) => world.days.index(record.date) < first)),
  )
  const periodDebt = open(within)
  return { openDebt, periodDebt, totalDebt: cents(openDebt + periodDebt), within, sign }
}

const partiesOf = (books: Books, kind: PartyKind) => (kind === 'customer' ? books.customers : books.suppliers)

function listStatements(call: Call, kind: PartyKind) {
  const { books, input } = call
  // No categories sent means parties of every category.
  const categories = input.ids('categoryIds')
  // hideZero can be applied only after the sums are made, because the debt isn't stored. It looks
  // at the total alone: 50 before and −50 within the period hide the party.
  const rows = partiesOf(books, kind)
    .all()
    .filter(
      ({ name, categoryId }) =>
        holds(input.text('keyword'), name) && (!categories.length || categories.includes(categoryId)),
    )
    .map((party) => {
      const { openDebt, periodDebt, totalDebt } = statement(call, kind, party)
      return { id: party.id, [`${kind}Name`]: party.name, openDebt, periodDebt, totalDebt }
    })
    .filter(({ totalDebt }) => !input.on('hideZero') || totalDebt !== 0)
  return paged(rows, input, same)
}

function viewStatement(call: Call, kind: PartyKind) {
  // Unlike the list, this also opens the statement of a deleted party.
  const party = partiesOf(call.books, kind).get(call.input.whole(`${kind}Id`))
  if (!party) return null
  const { openDebt, periodDebt, totalDebt, within, sign } = statement(call, kind, party)
  // These words become the field names of every row, such as saleOrderNo and receivableAmount,
  // even where the row is a payment or another kind of document.
  const [document, dueKey] = kind === 'customer' ? ['saleOrder', 'receivable'] : ['purchaseOrder', 'payable']
  const dateKey = kind === 'customer' ? 'saleBizDate' : 'purchaseBizDate'
  // The opening debt leads the items as a row of its own, and is left out when it is 0.
  const opening = openDebt ? [{ billType: 4, billTypeName: '期初欠款', openDebt }] : []
  // The number shown is the bill's and the id the record's; keep them apart, as the ledger hands
  // over both. Amounts are turned by the sign, so supplier rows read like customer rows.
  return {
    [`${kind}Name`]: party.name,
    openDebt,
    periodTotal: periodDebt,
    grandTotal: totalDebt,
    items: [
      ...opening,
      ...within.map(({ record, bill, name, billTypes, due, paid }) => ({
        billType: billTypes[kind],
        billTypeName: name,
        [`${document}No`]: bill.number,
        [`${document}Id`]: record.id,
        [dateKey]: record.date,
        [`${dueKey}Amount`]: cents(sign * due),
        paidAmount: cents(sign * paid),
      })),
    ],
  }
}

const ACCOUNT = '/tenant/funds/account'
const INCOME = '/tenant/funds/income'
const RECON = '/tenant/funds/reconciliation'

/**
 * Builds one set of routes for each kind, with the kind in the path, so the two sets don't
 * overwrite each other when they are spread together.
 */
const settlementCalls = (kind: SettlementRecord['kind']): Calls => ({
  [`GET ${INCOME}/${kind}/list`]: (call) => listSettlements(call, kind),
  [`GET ${INCOME}/${kind}/view`]: (call) => viewSettlement(call, kind),
  // An edit comes the same way, with an id.
  [`POST ${INCOME}/${kind}/add`]: (call) => ({
    id: saveSettlement(call.books, kind, call.input, authorOf(call), call.input.whole('id')).id,
  }),
  [`POST ${INCOME}/${kind}/void`]: ({ books, input }) =>
    voidIn(books, books.settlements.live(input.whole('id')), kind),
})

const otherCalls = (kind: OtherRecord['kind']): Calls => {
  const path = `${INCOME}/other-${kind}`
  // A function and not a table, because the books differ from call to call.
  const types = (books: Books) => (kind === 'income' ? books.incomeTypes : books.expenseTypes)
  const saveType = ({ books, input }: Call, id: number) => {
    refuseIf(!input.text('name').trim(), '请输入类型名称')
    // An id of 0 skips this test and gets a fresh id below; an edit has to name a type that isn't
    // deleted.
    if (id) known(types(books).live(id))
    types(books).put({ id: id || books.nextId(), name: input.text('name').trim(), sort: input.whole('sort') })
  }
  return {
    [`GET ${path}/list`]: (call) => listOthers(call, kind),
    [`GET ${path}/view`]: ({ books, input }) => {
      const record = books.others.live(input.whole('id'))
      // A record of the other kind counts as not found.
      return record?.kind === kind ? otherRow(books, record) : null
    },
    [`POST ${path}/add`]: (call) => ({ id: saveOther(call.books, kind, call.input, authorOf(call)).id }),
    // Hands on −1 when no id was sent, so that the save can tell an edit without an id from an
    // add, which passes none. The answer has no content.
    [`POST ${path}/edit`]: (call) =>
      void saveOther(call.books, kind, call.input, authorOf(call), call.input.whole('id') || -1),
    [`POST ${path}/void`]: ({ books, input }) => voidIn(books, books.others.live(input.whole('id')), kind),
    [`GET ${INCOME}/${kind}-type/list`]: ({ books }) => ({
      list: types(books)
        .all()
        .toSorted((a, b) => a.sort - b.sort),
    }),
    [`POST ${INCOME}/${kind}-type/add`]: (call) => saveType(call, 0),
    // Ids are never negative, so a missing one becomes −1, finds nothing and is refused; as 0 it
    // would quietly make a new type.
    [`POST ${INCOME}/${kind}-type/edit`]: (call) => saveType(call, call.input.whole('id') || -1),
    [`POST ${INCOME}/${kind}-type/delete`]: ({ books, input }) => {
      // Only marks the type; it leaves the list but keeps its record.
      known(types(books).live(input.whole('id'))).deleted = true
      books.touch()
    },
  }
}

export const fundsCalls: Calls = {
  [`GET ${ACCOUNT}/account-overview/list`]: listAccounts,
  [`GET ${ACCOUNT}/account-overview/view`]: ({ books, input }) => {
    const account = books.wallets.live(input.whole('id'))
    return account ? accountRow(books, account) : null
  },
  [`POST ${ACCOUNT}/account-overview/add`]: (call) => saveAccount(call, 0),
  // As with types, −1 keeps an edit without an id from adding an account.
  [`POST ${ACCOUNT}/account-overview/edit`]: (call) => saveAccount(call, call.input.whole('id') || -1),
  [`POST ${ACCOUNT}/account-overview/delete`]: deleteAccount,
  [`GET ${ACCOUNT}/transfer/list`]: listTransfers,
  [`GET ${ACCOUNT}/transfer/view`]: ({ books, input }) => {
    const record = books.accountTransfers.live(input.whole('id'))
    return record ? transferRow(books, record) : null
  },
  [`POST ${ACCOUNT}/transfer/add`]: (call) => ({
    id: saveAccountTransfer(call.books, call.input, authorOf(call)).id,
  }),
  [`POST ${ACCOUNT}/transfer/delete`]: ({ books, input }) => {
    // A transfer is deleted and not voided, so it disappears from both the list and the view.
    known(books.accountTransfers.live(input.whole('id'))).deleted = true
    books.touch()
  },
  ...settlementCalls('receipt'),
  ...settlementCalls('payment'),
  ...otherCalls('income'),
  ...otherCalls('expense'),
  [`GET ${RECON}/flow/list`]: fundFlow,
  [`GET ${RECON}/customer-recon/list`]: (call) => listStatements(call, 'customer'),
  [`GET ${RECON}/supplier-recon/list`]: (call) => listStatements(call, 'supplier'),
  [`GET ${RECON}/customer-recon/flow`]: (call) => viewStatement(call, 'customer'),
  [`GET ${RECON}/supplier-recon/flow`]: (call) => viewStatement(call, 'supplier'),
}
