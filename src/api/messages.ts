import { get, post } from './call'
import type { BusinessTip, Message, PagedList, Paging } from './records'

/** Without a type all of them. */
export const fetchMessages = (params: Paging & { type?: string }) =>
  get<PagedList<Message> | null>('/tenant/message/list', params)

export const fetchBusinessTips = () => get<{ list: BusinessTip[] } | null>('/tenant/message/business-tips')

export const fetchUnreadCount = () => get<{ unreadCount?: number } | null>('/tenant/message/unread-count')

/** One message is ([its id], false), all of them ([], true). */
export const markMessagesRead = (ids: number[], readAll: boolean) =>
  post('/tenant/message/read', { ids, readAll })
