import type { Books } from '../books/books'
import type { DocumentRecord, TradeRecord } from '../books/documents'
import type { PartyKind, PartyRef } from '../books/parties'
import { cents } from '../frame/numbers'
import { amountDue } from '../trade/amounts'
import { tradeSpecs } from '../trade/kinds'

/** One change of what is owed or held. Everything is told as money that comes in; what goes out is negative. */
export interface Entry {
  record: DocumentRecord
  name: string
  flowType: string
  billTypes: Record<PartyKind, number>
  /** The document that it is about: itself, or the one that a receipt or payment settles. */
  bill: DocumentRecord
  party: PartyRef | null
  due: number
  paid: number
  accountId: number
  money: number
  /** The type of an other income or expense. */
  itemName: string
}

const settlementNames = {
  receipt: { name: '收款单', flowType: 'receipt', billTypes: { customer: 3, supplier: 0 } },
  payment: { name: '付款单', flowType: 'payment', billTypes: { customer: 0, supplier: 5 } },
}
const otherNames = {
  income: { name: '其他收入', flowType: 'other_income', billTypes: { customer: 12, supplier: 12 } },
  expense: { name: '其他支出', flowType: 'other_expense', billTypes: { customer: 13, supplier: 13 } },
}
const noBill = { customer: 0, supplier: 0 }
const transferName = { name: '转账单', flowType: 'transfer', billTypes: noBill }
const assemblyNames = {
  assembly: { name: '组装单', flowType: 'assembly', billTypes: noBill },
  disassembly: { name: '拆分单', flowType: 'disassembly', billTypes: noBill },
}

/** Discounts granted while collecting on a document's own page. */
function collectDiscounts(books: Books) {
  const discounts = new Map<number, number>()
  for (const { isVoid, discount, items } of books.settlements.all()) {
    const [item] = items
    if (isVoid || !discount || items.length !== 1 || !item) continue
    discounts.set(item.sourceId, cents((discounts.get(item.sourceId) ?? 0) + discount))
  }
  return discounts
}

export const collectingDiscount = (books: Books, id: number) => books.derive(collectDiscounts).get(id) ?? 0

/** What a live document comes to, told as a plain figure. */
export const dueOf = (books: Books, record: TradeRecord) =>
  amountDue(record, collectingDiscount(books, record.id))

/** How much of a preorder's deposit live orders have used. */
function usedDeposits(books: Books) {
  const used = new Map<number, number>()
  for (const { isVoid, sourceType, sourceId, depositDeduct } of books.trades.all()) {
    if (isVoid || sourceType !== 2 || !depositDeduct) continue
    used.set(sourceId, cents((used.get(sourceId) ?? 0) + depositDeduct))
  }
  return used
}

export const depositUsed = (books: Books, preorderId: number) =>
  books.derive(usedDeposits).get(preorderId) ?? 0

function workOut(books: Books): Entry[] {
  const entries: Entry[] = []
  const none = { party: null, due: 0, paid: 0, accountId: 0, money: 0, itemName: '' }

  for (const record of books.trades.all()) {
    const { money: sign, name, flowType, billTypes, isPreorder } = tradeSpecs[record.kind]
    const entry = { ...none, record, bill: record, name, flowType, billTypes, party: record.party }
    if (isPreorder) {
      // A void preorder keeps what orders have used of its deposit.
      const deposit = sign * (record.isVoid ? depositUsed(books, record.id) : record.paid)
      const { accountId } = record
      if (deposit) entries.push({ ...entry, due: deposit, paid: deposit, accountId, money: deposit })
    } else if (sign && !record.isVoid) {
      const money = sign * record.paid
      entries.push({
        ...entry,
        due: sign * dueOf(books, record),
        paid: cents(money + sign * record.depositDeduct),
        accountId: record.accountId,
        money,
      })
    }
  }

  for (const record of books.settlements.all()) {
    if (record.isVoid) continue
    const sign = record.kind === 'receipt' ? 1 : -1
    const { accountId, party, advance } = record
    const entry = { ...none, ...settlementNames[record.kind], record, party, accountId }
    if (advance) {
      const money = sign * advance
      entries.push({ ...entry, bill: record, due: money, paid: money, money })
    }
    for (const item of record.items) {
      const money = sign * item.amount
      const bill = books.trades.get(item.sourceId) ?? record
      // Whoever the document is from by now has paid it.
      entries.push({ ...entry, bill, party: bill.party, paid: money, money })
    }
  }

  for (const record of books.others.all()) {
    if (record.isVoid) continue
    const sign = record.kind === 'income' ? 1 : -1
    const entry = { ...none, ...otherNames[record.kind], record, bill: record, party: record.party }
    for (const { accountId, amount } of record.items) {
      const money = sign * amount
      entries.push({ ...entry, due: money, paid: money, accountId, money, itemName: record.typeName })
    }
  }

  for (const record of books.accountTransfers.all()) {
    const entry = { ...none, ...transferName, record, bill: record }
    entries.push(
      { ...entry, accountId: record.fromAccountId, money: -record.amount },
      { ...entry, accountId: record.toAccountId, money: record.amount },
    )
  }

  for (const record of books.assemblies.all()) {
    if (record.isVoid || record.status !== 1 || !record.fee) continue
    const entry = { ...none, ...assemblyNames[record.kind], record, bill: record }
    entries.push({ ...entry, accountId: record.accountId, money: -record.fee })
  }

  const day = (time: number) => books.world.days.index(time)
  return entries.toSorted((a, b) => day(a.record.date) - day(b.record.date) || a.record.id - b.record.id)
}

/** The money ledger, oldest first. */
export const entriesOf = (books: Books): Entry[] => books.derive(workOut)

const partyKey = ({ kind, id }: PartyRef) => `${kind}:${id}`

interface Totals {
  /** What is still open, by party. */
  open: Map<string, number>
  accounts: Map<number, number>
  /** Paid about a document, by its id. */
  paid: Map<number, number>
}

function addUp(books: Books): Totals {
  const totals: Totals = { open: new Map(), accounts: new Map(), paid: new Map() }
  const add = <K>(map: Map<K, number>, key: K, value: number) => {
    if (value) map.set(key, cents((map.get(key) ?? 0) + value))
  }
  for (const entry of entriesOf(books)) {
    if (entry.party) add(totals.open, partyKey(entry.party), entry.due - entry.paid)
    if (entry.accountId) add(totals.accounts, entry.accountId, entry.money)
    add(totals.paid, entry.bill.id, entry.paid)
  }
  return totals
}

const totalsOf = (books: Books) => books.derive(addUp)

/** What a customer owes the shop, or the shop a supplier. */
export function debtOf(books: Books, party: PartyRef) {
  const open = totalsOf(books).open.get(partyKey(party)) ?? 0
  const initial = books.party(party)?.initialDebt ?? 0
  return cents(party.kind === 'customer' ? initial + open : initial - open)
}

/** What a customer has paid ahead: deposits not used yet, and advances. */
export function advanceOf(books: Books, customerId: number) {
  let total = 0
  for (const { kind, party, isVoid, id, paid } of books.trades.all()) {
    const isTheirs = party.kind === 'customer' && party.id === customerId
    if (kind === 'salePreorder' && !isVoid && isTheirs) total += paid - depositUsed(books, id)
  }
  for (const { kind, party, isVoid, advance } of books.settlements.all()) {
    const isTheirs = party.kind === 'customer' && party.id === customerId
    if (kind === 'receipt' && !isVoid && isTheirs) total += advance
  }
  return cents(total)
}

export const balanceOf = (books: Books, accountId: number) =>
  cents((books.wallets.get(accountId)?.opening ?? 0) + (totalsOf(books).accounts.get(accountId) ?? 0))

/** Paid and open of an order or return, told as plain figures whichever way the money goes. */
export function standing(books: Books, record: TradeRecord) {
  const sign = tradeSpecs[record.kind].money || 1
  const settled = cents(sign * (totalsOf(books).paid.get(record.id) ?? 0))
  const left = cents(dueOf(books, record) - settled)
  const deducted = record.isVoid ? 0 : record.depositDeduct
  const open = record.isVoid ? 0 : left
  // A void one still tells how far it was paid.
  return { paid: cents(settled - deducted), open, payStatus: left < 0.01 ? 2 : settled > 0 ? 1 : 0 }
}
