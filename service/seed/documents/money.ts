/*
 * Enters the money that moves apart from orders: settlements, other income and expenses, and
 * transfers between wallets. openByParty gathers the trades with an open balance, and settle turns
 * each party's list into at most one receipt or payment. That part reads the balances in the
 * books, so the orders must be saved and voided before it runs; the other entries do not look at
 * trades.
 */
import type { SettlementRecord, TradeRecord } from '../../books/documents'
import { Input } from '../../frame/input'
import { cents } from '../../frame/numbers'
import { dueOf, standing } from '../../ledgers/money'
import { saveAccountTransfer, saveOther, saveSettlement } from '../../trade/settle'
import { author, moment, walletOf, type Ground } from './ground'

/** Receipts and payments that settle several documents; one pays too much, one in advance. */
export function addSettlements(ground: Ground) {
  const { books, stores, customers, now } = ground
  const made = [...settle(ground, 'receipt'), ...settle(ground, 'payment')]
  // Receipts and payments are counted as one list, receipts first, and positions 6, 17, 28 and so
  // on are marked void on the saved record.
  for (const record of made.filter((_, index) => index % 11 === 6)) record.isVoid = true
  const storeId = stores[0]!.id
  // The advance names no documents, hence the empty items. With fewer than six customers it would
  // carry no customerId.
  const ahead = {
    storeId,
    accountId: walletOf(ground, storeId),
    type: 2,
    amount: 500,
    remark: '预收货款',
    customerId: customers[5]?.id,
    bizDate: books.world.days.start(now, -8),
    items: [],
  }
  saveSettlement(books, 'receipt', new Input(ahead), author(ground, now - 8 * 86400))
}

/** What each party still owes, or gets. */
function openByParty({ books }: Ground, kind: TradeRecord['kind']) {
  // A Map keeps the order in which parties first turn up, and settle chooses its cases by that
  // position. A party enters only with an open trade, so no list is empty; settle relies on this
  // for its first record and its latest date.
  const byParty = new Map<number, TradeRecord[]>()
  for (const record of books.trades.all()) {
    if (record.kind !== kind || record.isVoid || standing(books, record).open <= 0) continue
    byParty.set(record.party.id, [...(byParty.get(record.party.id) ?? []), record])
  }
  return [...byParty.entries()]
}

function settle(ground: Ground, kind: 'receipt' | 'payment'): SettlementRecord[] {
  const { books, random, staff } = ground
  const [side, amountKey, partyKey] =
    kind === 'receipt'
      ? (['sale', 'collectionAmount', 'customerId'] as const)
      : (['purchase', 'paymentAmount', 'supplierId'] as const)
  const bodies = openByParty(ground, `${side}Order`).flatMap(([partyId, records], index) => {
    // Parties at positions 2, 5, 8 and so on are left owing.
    if (index % 3 === 2) return []
    const settled = records.slice(0, 3)
    // Dated by the newest of the settled trades, so that a settlement does not precede what it
    // settles.
    const time = Math.max(...settled.map(({ date }) => date))
    const items = settled.map((record) => {
      const state = standing(books, record)
      // Positions 3, 7, 15 and so on pay half and position 0 pays 20 too much on each trade. An
      // open 80 is thus settled with 40, with 100, or exactly.
      const amount = index % 4 === 3 ? cents(state.open / 2) : state.open + (index === 0 ? 20 : 0)
      return {
        sourceType: 1,
        sourceId: record.id,
        [amountKey]: amount,
        [`${side}Amount`]: dueOf(books, record),
        [`${side}Paid`]: state.paid,
        [`${side}Debt`]: state.open,
      }
    })
    const { storeId } = settled[0]!
    const body = {
      bizDate: books.world.days.start(time),
      storeId,
      accountId: walletOf(ground, storeId),
      type: 1,
      [partyKey]: partyId,
      paymentType: 1 + (index % 4),
      salesmanId: random.pick(staff),
      items,
    }
    return [{ body, time }]
  })
  // Saving starts once all bodies are built, so the paid and open sums in them are those from
  // before this run.
  return bodies.map(({ body, time }) => saveSettlement(books, kind, new Input(body), author(ground, time)))
}

/**
 * Hands back the saved record, which lets addOtherMoney void one.
 */
function addOther(ground: Ground, kind: 'income' | 'expense', type: string, amount: number, daysAgo: number) {
  const { books, random, stores } = ground
  const { id: storeId } = random.pick(stores)
  const accountId = walletOf(ground, storeId)
  const time = moment(ground, daysAgo)
  const bizDate = books.world.days.start(time)
  const body = { bizDate, storeId, [`${kind}Type`]: type, items: [{ accountId, amount }] }
  return saveOther(books, kind, new Input(body), author(ground, time))
}

export function addOtherMoney(ground: Ground) {
  for (let month = 0; month < 2; month++) {
    addOther(ground, 'expense', '房租', 4800, month * 30 + 1)
    addOther(ground, 'expense', '水电费', 612.35 + month * 20, month * 30 + 3)
    addOther(ground, 'expense', '工资', 9600, month * 30 + 5)
  }
  // A step is six days: income falls on 0 to 54 days ago and freight on 1 to 55.
  for (let week = 0; week < 10; week++) {
    addOther(ground, 'income', '废品收入', 18 + week * 3, week * 6)
    addOther(ground, 'expense', '运费', 35 + week, week * 6 + 1)
  }
  addOther(ground, 'income', '租金收入', 800, 12).isVoid = true
}

/** What the till takes in is brought to the bank. */
export function addAccountTransfers(ground: Ground) {
  const { books, stores } = ground
  const storeId = stores[0]!.id
  // Takes the store's first two wallets by their place in the list, so that order decides which
  // one pays and which receives.
  const [cash, bank] = books.wallets.all().filter((wallet) => wallet.storeId === storeId)
  // Every third day from 1 to 52 days ago, with larger sums further back: 400 up to 1250.
  for (let week = 0; week < 18; week++) {
    const time = moment(ground, week * 3 + 1)
    const body = {
      transferDate: books.world.days.start(time),
      fromAccountId: cash?.id,
      toAccountId: bank?.id,
      fromStoreId: storeId,
      toStoreId: storeId,
      amount: 400 + week * 50,
      remark: '存入银行',
    }
    saveAccountTransfer(books, new Input(body), author(ground, time))
  }
}
