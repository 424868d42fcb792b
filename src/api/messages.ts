import { post } from './call'

/** One message is ([its id], false), all of them ([], true). */
export const markMessagesRead = (ids: number[], readAll: boolean) =>
  post('/tenant/message/read', { ids, readAll })
