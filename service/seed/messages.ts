/*
 * Fills one account's message list by cycling through eight fixed texts, with times counted back
 * from `now`.
 */
import type { Message } from '@/api/records'
import type { Books } from '../books/books'

type Text = [type: 'system' | 'business' | 'remind', tag: Message['tag'], title: string, content: string]

const texts: Text[] = [
  ['remind', 'warning', '库存不足提醒', '「天然矿泉水」库存低于安全库存，建议尽快补货。'],
  ['business', 'success', '收款到账', '张记便利店的一笔货款已收齐。'],
  ['system', 'info', '新版本上线', '开单页面更快了，扫码可以连续添加商品。'],
  ['remind', 'danger', '临期商品提醒', '「鲜榨橙汁」有一批将在一周内到期，请优先销售。'],
  ['business', 'info', '员工开单', '王磊在滨江店开具了一张销售单。'],
  ['system', 'warning', '系统维护通知', '本周日凌晨 2:00 至 3:00 进行维护，期间可能短暂无法登录。'],
  ['business', 'warning', '欠款超期', '盛达物流园食堂的欠款已超过 30 天，请注意跟进。'],
  ['remind', 'info', '盘点提醒', '距离上次盘点已有两周，建议安排一次盘点。'],
]

/** Messages of each type, the newest unread. */
export function addMessages(books: Books, accountId: number, now: number, count = 40) {
  // Counts down so that the oldest message is put first; index 0 is the newest.
  for (let index = count - 1; index >= 0; index--) {
    const [type, tag, title, content] = texts[index % texts.length]!
    // Messages lie 26,000 seconds apart, a little over seven hours. The newest is 15 minutes old,
    // and the oldest of 40 almost twelve days.
    const createdAt = now - index * 26_000 - 900
    // Besides the newest three, index 9 stays unread, so an unread message also sits among read
    // ones.
    books.messages.put({
      id: books.nextId(),
      accountId,
      type,
      tag,
      title,
      content,
      isRead: index < 3 || index === 9 ? 0 : 1,
      createdAt,
    })
  }
}
