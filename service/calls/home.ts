/*
 * Feeds the home page with sales figures, shortcuts, messages and a stock warning. The figures and
 * the warning are worked out from the books on each call, while shortcuts are kept on the account.
 * The message list, the unread count and marking as read all start from `myMessages`, so they
 * agree on which messages belong to the account.
 */
import type { QuickFunction } from '@/api/records'
import type { MessageRecord } from '../books/books'
import type { Call, Calls } from '../frame/call'
import { every, holds, paged } from '../frame/lists'
import { salesFigures, salesOf } from '../ledgers/sales'
import { skuStocks } from '../ledgers/stock'

const QUICK_FUNCTIONS = [
  '销售开单',
  '销售单列表',
  '客户列表',
  '商品列表',
  '价格管理',
  '库存查询',
  '新增进货单',
  '供应商列表',
  '新增收款单',
  '收款列表',
  '新增付款单',
  '付款列表',
  '转账',
  '资金流水',
  '客户对账',
  '供应商对账',
  '库存预警',
  '调拨',
  '盘点',
  '保质期查询',
  '报价管理',
]

function overview({ world, books, input, now }: Call) {
  // Store 0 leaves the sales of all stores in.
  const storeId = input.whole('storeId')
  const figures = salesFigures(
    salesOf(books, world.days.range(now, now)).filter((sale) => !storeId || sale.record.storeId === storeId),
  )
  // The three values carry no keys, so their order tells them apart: amount, orders, profit.
  return {
    list: [{ value: figures.saleAmount }, { value: figures.orderCnt }, { value: figures.profitAmount }],
    updateTime: world.days.textWithTime(now),
  }
}

function saveQuickFunctions({ account, input }: Call) {
  // The sent list replaces the stored one whole. An empty list is not null, so saving one keeps
  // the defaults from coming back.
  account.quickFunctions = input
    .records('items')
    .map((item): QuickFunction & { sort: number } => ({
      name: item.text('name'),
      enabled: item.on('enabled'),
      sort: item.whole('sort'),
    }))
    .toSorted((a, b) => a.sort - b.sort)
}

/**
 * Sorting and filtering make new arrays but keep the same message objects, which lets
 * `readMessages` mark them in place. Of two messages with the same time, the higher id comes
 * first.
 */
const myMessages = ({ books, account }: Call) =>
  books.messages
    .all()
    .filter(({ accountId }) => accountId === account.id)
    .toSorted((a, b) => b.createdAt - a.createdAt || b.id - a.id)

function listMessages(call: Call) {
  const type = call.input.text('type')
  const rows = myMessages(call).filter(every<MessageRecord>((message) => holds(type, message.type)))
  return paged(rows, call.input, ({ accountId: _, type: __, ...message }) => message)
}

function readMessages(call: Call) {
  // Ids of messages that belong to another account match nothing here and are passed over without
  // an error.
  const ids = call.input.ids('ids')
  for (const message of myMessages(call)) {
    if (call.input.on('readAll') || ids.includes(message.id)) message.isRead = 1
  }
}

function businessTips({ books }: Call) {
  // Goods with a status other than 1 are left out, and zero is not negative: quantities of 3, 0
  // and -2 count as one.
  const negative = skuStocks(books).filter(({ place, qty }) => place.goods.status === 1 && qty < 0).length
  const tip = {
    key: 'stock_check',
    level: 'danger',
    title: '库存异常',
    desc: '部分商品库存为负，请及时盘点或补录进货单',
    count: negative,
  }
  return { list: negative ? [tip] : [] }
}

export const homeCalls: Calls = {
  'GET /tenant/dashboard/overview': overview,
  'GET /tenant/dashboard/quick-functions/user': ({ account }) => ({
    list: account.quickFunctions ?? QUICK_FUNCTIONS.map((name) => ({ name, enabled: true })),
  }),
  'POST /tenant/dashboard/quick-functions/save': saveQuickFunctions,
  'GET /tenant/message/list': listMessages,
  'POST /tenant/message/read': readMessages,
  'GET /tenant/message/unread-count': (call) => ({
    unreadCount: myMessages(call).filter(({ isRead }) => !isRead).length,
  }),
  'GET /tenant/message/business-tips': businessTips,
}
