/*
 * Turns a submitted form, or money entered on one trade document, into settlements, other income
 * or expenses, and account transfers. Each save function runs its refusals before it draws a
 * document number and puts the record in its table, so a refused input uses up no number. Where a
 * save can replace an older record, the id, number, creation time and creator carry over, while
 * the rest comes from the new input. `settlementAmount` reads a stored settlement back as one sum.
 */
import type { Books } from '../books/books'
import type { OtherRecord, SettlementRecord, TradeRecord } from '../books/documents'
import type { PartyRef } from '../books/parties'
import type { Input } from '../frame/input'
import { cents, sumCents } from '../frame/numbers'
import { known, refuseIf } from '../frame/refusal'
import { dueOf, standing } from '../ledgers/money'
import { nextNumber, type Author } from './save'

/** Makes a receipt or payment over several documents, or replaces the one with that id. */
export function saveSettlement(
  books: Books,
  kind: SettlementRecord['kind'],
  input: Input,
  author: Author,
  id = 0,
): SettlementRecord {
  // Id 0 means a new record: `old` stays undefined, and the `??` fallbacks further down then
  // supply a fresh id, number, creation time and creator.
  const old = id ? known(books.settlements.live(id), '单据不存在') : undefined
  refuseIf(old !== undefined && (old.isVoid || old.kind !== kind), '单据已作废，不能修改')
  // The form names its money fields by kind: a receipt reads `collectionAmount`, `saleAmount`,
  // `salePaid` and `saleDebt`, any other kind `paymentAmount`, `purchaseAmount` and so on.
  const [amountKey, prefix] = kind === 'receipt' ? ['collection', 'sale'] : ['payment', 'purchase']
  const items = input.records('items').map((item) => ({
    id: item.whole('id') || books.nextId(),
    sourceType: item.whole('sourceType', 1),
    sourceId: item.whole('sourceId') || item.whole(kind === 'receipt' ? 'saleOrderId' : 'purchaseId'),
    amount: item.money(`${amountKey}Amount`),
    docAmount: item.money(`${prefix}Amount`),
    docPaid: item.money(`${prefix}Paid`),
    docDebt: item.money(`${prefix}Debt`),
  }))
  const settled = items.map((item) => known(books.trades.live(item.sourceId), '单据不存在'))
  // A payment to a customer names him under `supplierId`: the documents know which kind he is.
  const side = kind === 'receipt' ? 'customer' : 'supplier'
  // The first document decides the party, kind included. The chosen id makes the party only when
  // there are no items, as with an advance.
  const chosen = input.whole(`${side}Id`)
  const party: PartyRef = settled[0]?.party ?? { kind: side, id: chosen }
  for (const bill of settled) {
    // Documents that the old settlement already held skip the two checks below, so it can still be
    // edited after one of them was voided.
    if (old?.items.some(({ sourceId }) => sourceId === bill.id)) continue
    refuseIf(bill.isVoid, `单据${bill.number}已作废，不能结算`)
    // With nothing chosen (0), the first document's party is the measure. If that is party 7, a
    // newly added document of party 9 is refused.
    const isTheirs = bill.party.id === (chosen || party.id)
    refuseIf(!isTheirs, `单据${bill.number}不属于所选往来单位`)
  }
  refuseIf(!books.party(party), kind === 'receipt' ? '请选择客户' : '请选择供应商')
  const date = input.whole('bizDate') || author.now
  // With items, `advance` is 0 and the money lies in the items; without items, the whole `amount`
  // becomes the advance.
  return books.settlements.put({
    id: old?.id ?? books.nextId(),
    kind,
    number: old?.number ?? nextNumber(books, kind === 'receipt' ? 'SK' : 'FK', date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
    party,
    storeId: input.whole('storeId'),
    accountId: input.whole('accountId'),
    discount: input.money('discount'),
    type: input.whole('type', 1),
    paymentType: input.whole('paymentType', 1),
    salesmanId: input.whole('salesmanId'),
    advance: items.length ? 0 : input.money('amount'),
    items,
  })
}

/** Money taken or paid on a document's own page. */
export function settleOne(
  books: Books,
  document: TradeRecord,
  money: { amount: number; discount: number; accountId: number; salesmanId: number; remark: string },
  author: Author,
) {
  refuseIf(document.isVoid, '单据已作废')
  // A discount alone is enough: amount 0 with discount 5 passes, 0 with 0 is refused.
  refuseIf(money.amount <= 0 && money.discount <= 0, '请输入金额')
  // Money comes in for a sale order or a purchase return and goes out for the other kinds, so a
  // sale return makes a payment.
  const isIn = document.kind === 'saleOrder' || document.kind === 'purchaseReturn'
  // Read before the new settlement is put, so `docPaid` and `docDebt` tell how the document stood
  // without this money.
  const { paid, open } = standing(books, document)
  const sourceTypes: Partial<Record<TradeRecord['kind'], number>> = { saleReturn: 2, purchaseReturn: 3 }
  return books.settlements.put({
    id: books.nextId(),
    kind: isIn ? 'receipt' : 'payment',
    number: nextNumber(books, isIn ? 'SK' : 'FK', author.now),
    date: author.now,
    createTime: author.now,
    createdBy: author.id,
    remark: money.remark,
    isVoid: false,
    party: document.party,
    storeId: document.storeId,
    accountId: money.accountId,
    discount: money.discount,
    type: 1,
    paymentType: 1,
    salesmanId: money.salesmanId,
    advance: 0,
    items: [
      {
        id: books.nextId(),
        sourceType: sourceTypes[document.kind] ?? 1,
        sourceId: document.id,
        amount: money.amount,
        docAmount: dueOf(books, document),
        docPaid: paid,
        docDebt: open,
      },
    ],
  })
}

/**
 * Items of 30 and 20.5 with advance 0 give 50.5; an advance of 100 without items gives 100. The
 * discount is not part of the sum.
 */
export const settlementAmount = ({ advance, items }: SettlementRecord) =>
  cents(advance + sumCents(items, (item) => item.amount))

/** Makes an other income or expense, or replaces the one with that id. */
export function saveOther(
  books: Books,
  kind: OtherRecord['kind'],
  input: Input,
  author: Author,
  id = 0,
): OtherRecord {
  const old = id ? known(books.others.live(id), '单据不存在') : undefined
  refuseIf(old !== undefined && (old.isVoid || old.kind !== kind), '单据已作废，不能修改')
  const [customerId, supplierId] = [input.whole('customerId'), input.whole('supplierId')]
  // If both ids are sent, the customer wins. Neither is fine too: the party is then null.
  const party: PartyRef | null = customerId
    ? { kind: 'customer', id: customerId }
    : supplierId
      ? { kind: 'supplier', id: supplierId }
      : null
  const items = input
    .records('items')
    .map((item) => ({ accountId: item.whole('accountId'), amount: item.money('amount') }))
  refuseIf(!items.length, '请填写金额')
  const date = input.whole('bizDate') || author.now
  return books.others.put({
    id: old?.id ?? books.nextId(),
    kind,
    number: old?.number ?? nextNumber(books, kind === 'income' ? 'QS' : 'QZ', date),
    date,
    createTime: old?.createTime ?? author.now,
    createdBy: old?.createdBy ?? author.id,
    remark: input.text('remark'),
    isVoid: false,
    typeName: input.text(`${kind}Type`),
    party,
    storeId: input.whole('storeId'),
    salesmanId: input.whole('salesmanId'),
    items,
  })
}

export function saveAccountTransfer(books: Books, input: Input, author: Author) {
  const amount = input.money('amount')
  const [fromAccountId, toAccountId] = [input.whole('fromAccountId'), input.whole('toAccountId')]
  // Comes before the comparison below, so that two equal ids of an unknown account are told as a
  // missing account.
  refuseIf(!books.wallets.live(fromAccountId) || !books.wallets.live(toAccountId), '请选择账户')
  refuseIf(fromAccountId === toAccountId, '转出和转入账户不能相同')
  refuseIf(amount <= 0, '请输入金额')
  // The transfer may carry another date than today; `createTime` still tells when it was entered.
  const date = input.whole('transferDate') || author.now
  return books.accountTransfers.put({
    id: books.nextId(),
    number: nextNumber(books, 'ZZ', date),
    date,
    createTime: author.now,
    createdBy: author.id,
    remark: input.text('remark'),
    isVoid: false,
    fromStoreId: input.whole('fromStoreId'),
    toStoreId: input.whole('toStoreId'),
    fromAccountId,
    toAccountId,
    amount,
  })
}
