/*
 * Handles customers and suppliers with one set of functions, where `kind` picks the table and the
 * categories. `partyCalls` turns a path and a kind into routes, and the customer-only calls for
 * addresses and price levels are added beside them. Debts, advances and trade totals are worked
 * out from the books whenever a party is shown. Writes make their checks before they change a
 * record, so a refused call leaves it as it was.
 */
import type { Books } from '../books/books'
import { categoryTree, priceLevels } from '../books/catalogue'
import type { PartyKind, PartyRecord } from '../books/parties'
import type { Call, Calls } from '../frame/call'
import type { Input } from '../frame/input'
import { every, holds, isOrAny, paged, same } from '../frame/lists'
import { known, refuseIf } from '../frame/refusal'
import { advanceOf, debtOf, entriesOf } from '../ledgers/money'
import { salesFigures, salesOf } from '../ledgers/sales'

const tableOf = (books: Books, kind: PartyKind) => (kind === 'customer' ? books.customers : books.suppliers)

const categoriesOf = (books: Books, kind: PartyKind) =>
  kind === 'customer' ? books.customerCategories : books.supplierCategories

/** What a list tells of a party. */
function partyRow(books: Books, kind: PartyKind, party: PartyRecord) {
  // What is named here stays out of `common`: addresses and the deleted mark are dropped for both
  // kinds, and the rest is put back for customers below. A field added to the record lands in
  // `common` and so in the rows of both kinds.
  const {
    addressList: _,
    taxNo,
    priceLevelId,
    discount,
    salesmanIds,
    initialPoints,
    deleted: __,
    ...common
  } = party
  const row = {
    ...common,
    categoryName: categoriesOf(books, kind).get(party.categoryId)?.name ?? '',
    debtAmount: debtOf(books, { kind, id: party.id }),
  }
  if (kind === 'supplier') return row
  // Salesmen without a name are skipped in the joined text, though their ids stay in
  // `salesmanIds`.
  return {
    ...row,
    taxNo,
    priceLevelId,
    priceLevelName: books.priceLevels.get(priceLevelId)?.name ?? '',
    discount,
    salesmanIds,
    salesmanNames: salesmanIds
      .map((id) => books.personName(id))
      .filter(Boolean)
      .join('、'),
    initialPoints,
    advanceAmount: advanceOf(books, party.id),
  }
}

/** What a customer has bought over all time. */
function tradeSummary(books: Books, customerId: number) {
  // An id counts only together with its kind.
  const isTheirs = ({ kind, id }: { kind: PartyKind; id: number }) => kind === 'customer' && id === customerId
  // Void sales go first, so neither the totals nor the last sale date can come from one.
  const sales = salesOf(books, () => true).filter(({ record }) => isTheirs(record.party) && !record.isVoid)
  const { saleAmount, orderCnt } = salesFigures(sales)
  // Takes the first match here but the last one below, so the dates hold only while `salesOf` runs
  // newest first and `entriesOf` oldest first. Returns do not count as a last sale.
  const lastSale = sales.find(({ record }) => record.kind === 'saleOrder')?.record.date ?? 0
  // Entries of zero or negative money are passed over, as are those without a party.
  const lastPay = entriesOf(books).findLast(({ party, money }) => party && isTheirs(party) && money > 0)
  const { days } = books.world
  return {
    saleAmount,
    orderCnt,
    lastSaleDate: days.text(lastSale),
    lastPayDate: days.text(lastPay?.record.date ?? 0),
  }
}

/** System parties first, since editors look for theirs on page 1; then the newest. */
const inListOrder = (a: PartyRecord, b: PartyRecord) => b.source - a.source || b.id - a.id

function listParties({ books, input }: Call, kind: PartyKind) {
  // Builds one test for each word, so `name` and `keyword` are matched separately against the same
  // four fields.
  const found = (word: string) => (party: PartyRecord) =>
    holds(word, party.name, party.contact, party.mobile, party.remark)
  // Either `status` or `hideDisabled` narrows the list to status 1. System parties stay in unless
  // `includeSystem` is exactly '0'. Salesman 0 means no filter. `hideNoDebt` drops a debt of
  // exactly 0, so a party with a negative balance is still listed.
  const rows = tableOf(books, kind)
    .all()
    .filter(
      every<PartyRecord>(
        found(input.text('name')),
        found(input.text('keyword')),
        ({ status }) => !(input.on('status') || input.on('hideDisabled')) || status === 1,
        ({ source }) => input.text('includeSystem') !== '0' || source !== 1,
        ({ priceLevelId }) => isOrAny(input.whole('priceLevelId'), priceLevelId),
        ({ categoryId }) => isOrAny(input.whole('categoryId'), categoryId),
        ({ salesmanIds }) => !input.whole('salesmanId') || salesmanIds.includes(input.whole('salesmanId')),
        ({ id }) => !input.on('hideNoDebt') || debtOf(books, { kind, id }) !== 0,
      ),
    )
    .toSorted(inListOrder)
  return paged(rows, input, (party) => partyRow(books, kind, party))
}

function viewParty({ books, input }: Call, kind: PartyKind) {
  const party = tableOf(books, kind).live(input.whole('id'))
  if (!party) return null
  // `partyRow` leaves the addresses out, so the single view has to add them again.
  const view = { ...partyRow(books, kind, party), addressList: party.addressList }
  return kind === 'customer' ? { ...view, trade: tradeSummary(books, party.id) } : view
}

/**
 * Builds the whole list anew, so an address that is not sent is gone after saving. One sent with
 * an id keeps it, and one without gets a fresh id. Without a `sort` its place counts: the third
 * address gets 2.
 */
const readAddresses = (books: Books, input: Input) =>
  input.records('addressList').map((address, index) => ({
    id: address.whole('id') || books.nextId(),
    receiver: address.text('receiver'),
    receiverPhone: address.text('receiverPhone'),
    province: address.text('province'),
    city: address.text('city'),
    district: address.text('district'),
    detailAddress: address.text('detailAddress'),
    isDefault: address.flag('isDefault'),
    sort: address.whole('sort', index),
  }))

/**
 * The list drives both the reading and the typing in `saveParty`: a key added here is read from
 * the input and appears in the type of `texts`.
 */
const TEXTS = [
  'contact',
  'mobile',
  'email',
  'province',
  'city',
  'district',
  'address',
  'taxNo',
  'fax',
  'bankName',
  'bankAccount',
  'birthday',
  'wechat',
  'qq',
  'remark',
] as const

/** Makes a party, or replaces the one with that id. Its opening debt and points stay from then on. */
export function saveParty(books: Books, kind: PartyKind, input: Input, id = 0): PartyRecord {
  // An edit replaces the record in full: fields that are not sent take the input's defaults, not
  // their old values. The id, the source and the opening figures are what carries over.
  const table = tableOf(books, kind)
  // Id 0 makes a new party; another id has to name a live one.
  const old = id ? known(table.live(id)) : undefined
  const name = input.text('name').trim()
  refuseIf(!name, '请输入名称')
  const isSystem = old?.source === 1
  // Other fields of a system party may change. Its trimmed name has to equal the stored one, and a
  // status that is not sent counts as on.
  refuseIf(isSystem && (name !== old.name || !input.flag('status', 1)), '系统自带，不能改名或停用')
  // The lower bound is shut out and the upper one allowed: 0 is refused, 100 passes, and a missing
  // discount counts as 100.
  const discount = input.number('discount', 100)
  refuseIf(discount <= 0 || discount > 100, '折扣须大于0且不超过100')
  const texts = Object.fromEntries(TEXTS.map((key) => [key, input.text(key)])) as Record<
    (typeof TEXTS)[number],
    string
  >
  // `??` matters for the opening figures: a stored debt of 0 is kept, where `||` would let a later
  // `debtAmount` overwrite it. That key is also the name of the current debt in `partyRow`, so
  // sending a row back does not shift the opening debt.
  return table.put({
    ...texts,
    id: old?.id ?? books.nextId(),
    name,
    categoryId: input.whole('categoryId'),
    priceLevelId: input.whole('priceLevelId'),
    discount,
    salesmanIds: input.ids('salesmanIds'),
    source: old?.source ?? 0,
    status: input.flag('status', 1),
    initialDebt: old?.initialDebt ?? input.money('debtAmount'),
    initialPoints: old?.initialPoints ?? input.whole('initialPoints'),
    addressList: readAddresses(books, input),
  })
}

function setStatus({ books, input }: Call, kind: PartyKind) {
  const party = known(tableOf(books, kind).live(input.whole('id')))
  // Switching a system party on is allowed; only switching it off is refused.
  refuseIf(party.source === 1 && !input.on('status'), '系统自带，不能停用')
  party.status = input.flag('status')
  books.touch()
}

function deleteParty({ books, input }: Call, kind: PartyKind) {
  const party = known(tableOf(books, kind).live(input.whole('id')))
  refuseIf(party.source === 1, '系统自带，不能删除')
  // Records may have no party, and a null reference never matches.
  const names = (ref: { kind: PartyKind; id: number } | null) => ref?.kind === kind && ref.id === party.id
  // Trades, settlements and other entries all count as use, and whether a record is void is not
  // looked at.
  const isUsed = [...books.trades.all(), ...books.settlements.all(), ...books.others.all()].some((record) =>
    names(record.party),
  )
  refuseIf(isUsed, '已有单据往来，不能删除，可停用')
  // The record is marked, not taken out of its table.
  party.deleted = true
  books.touch()
}

function saveAddresses({ books, input }: Call) {
  const customer = known(books.customers.live(input.whole('id')))
  customer.addressList = readAddresses(books, input)
  books.touch()
}

const CUSTOMER = '/tenant/customer/customer'
const SUPPLIER = '/tenant/purchase/purchase/supplier'

/** The calls that customers and suppliers have in common. */
const partyCalls = (path: string, kind: PartyKind): Calls => ({
  [`GET ${path}/list`]: (call) => listParties(call, kind),
  [`GET ${path}/view`]: (call) => viewParty(call, kind),
  [`POST ${path}/add`]: ({ books, input }) => ({ id: saveParty(books, kind, input).id }),
  // `saveParty` reads id 0 as a new party, so a missing id is turned into -1, which is looked up
  // and refused when no live party has it. `void` keeps the saved record out of the reply.
  [`POST ${path}/edit`]: ({ books, input }) => void saveParty(books, kind, input, input.whole('id') || -1),
  [`POST ${path}/status`]: (call) => setStatus(call, kind),
  [`POST ${path}/delete`]: (call) => deleteParty(call, kind),
})

export const customerCalls: Calls = {
  ...partyCalls(`${CUSTOMER}/mgr`, 'customer'),
  [`POST ${CUSTOMER}/mgr/address/save`]: saveAddresses,
  [`GET ${CUSTOMER}/category/list`]: ({ books }) => ({ list: categoryTree(books.customerCategories.all()) }),
  [`GET ${CUSTOMER}/price-level/all`]: ({ books, input }) => paged(priceLevels(books), input, same),
  // Unlike the edit of a party, this call also adds: without an id it makes a new level with
  // source 0. An existing level keeps its source.
  [`POST ${CUSTOMER}/price-level/edit`]: ({ books, input }) => {
    refuseIf(!input.text('name').trim(), '请输入等级名称')
    const id = input.whole('id')
    const old = id ? known(books.priceLevels.live(id)) : undefined
    books.priceLevels.put({
      id: old?.id ?? books.nextId(),
      name: input.text('name').trim(),
      sort: input.whole('sort'),
      status: input.flag('status', 1),
      source: old?.source ?? 0,
    })
  },
}

export const supplierCalls: Calls = {
  ...partyCalls(SUPPLIER, 'supplier'),
  // The suffix joins the last path segment with a hyphen, giving `supplier-category/list`, where
  // customers have `customer/category/list`.
  [`GET ${SUPPLIER}-category/list`]: ({ books }) => ({ list: categoryTree(books.supplierCategories.all()) }),
}
