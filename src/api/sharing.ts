import { SERVICE_BASE_URL } from '@/config'
import { buildQueryUrl } from '@/utils/request'
import { get, post } from './call'
import type {
  PagedList,
  ShareCode,
  ShareCodeBody,
  ShareCodeView,
  ShareRecord,
  SharePricing,
  ShareRecordQuery,
  ShareViews,
} from './records'

type ShareDoc = { token: string } | null
const onTheirWay = new Map<string, Promise<ShareDoc>>()

/** Asked for once more before the answer is there, it is the same share. */
export function createShareDoc(docType: string, docId: number, silent = false, noAuthRedirect = false) {
  const key = `${docType} ${docId}`
  const body = { docType, docId, expireDays: 7 }
  const share =
    onTheirWay.get(key) ??
    post<ShareDoc>('/tenant/share/doc/create', body, { silent, noAuthRedirect }).finally(() =>
      onTheirWay.delete(key),
    )
  onTheirWay.set(key, share)
  return share
}

export const createShareCode = (
  bizType: ShareCodeBody['bizType'],
  docType: string,
  id: number,
  ids: string,
  extra: string,
  expireDays: number,
) => post<ShareCode | null>('/tenant/share/code/create', { bizType, docType, id, ids, extra, expireDays })

/** Open without sign-in; code 10011 marks a share that is closed. */
export const fetchShareCodeView = (code: string, noTrack: number) =>
  get<ShareCodeView | null>('/tenant/share/code/view', { code, noTrack }, { auth: false, silent: true })

// Addresses for pictures and files, opened without a sign-in: the token or code in them is the key.

const shareUrl = (path: string, query: Record<string, string | number>, templateId = 0): string =>
  buildQueryUrl(`${SERVICE_BASE_URL}/tenant/share/${path}`, {
    ...query,
    templateId: templateId > 0 ? templateId : null,
  })

export const buildShareDocImageUrl = (
  docType: string,
  id: number,
  token: string,
  scale: number,
  templateId: number,
): string => shareUrl('doc/image', { docType, id, token, scale }, templateId)

export const buildShareDocPdfUrl = (
  docType: string,
  id: number,
  token: string,
  scale: number,
  templateId: number,
): string => shareUrl('doc/pdf', { docType, id, token, scale }, templateId)

export const buildShareCodeImageUrl = (code: string, scale: number, templateId = 0): string =>
  shareUrl('code/image', { code, scale }, templateId)

export const buildShareCodeCardUrl = (code: string, scale: number): string =>
  shareUrl('code/card', { code, scale })

/** Small enough for a chat's card; `turn` gets past caches. */
export const buildShareCoverUrl = (code: string, turn: number): string =>
  shareUrl('code/card', { code, w: 1500, maxBytes: 120000, fmt: 'png', _r: turn })

/** For the log: whoever has a share's address can open it. */
export const hideShareKey = (url: string): string => url.replace(/\b(token|code)=[^&]*/g, '$1=***')

// --- Shares that were made ---

export const fetchShareRecords = (query: ShareRecordQuery) =>
  get<PagedList<ShareRecord> | null>('/tenant/share/doc/list', query)

export const cancelShare = (id: number) => post('/tenant/share/doc/cancel', { ids: String(id) })

export const deleteShare = (id: number) => post('/tenant/share/doc/delete', { ids: String(id) })

export const fetchShareViews = (id: number) =>
  get<ShareViews | null>('/tenant/share/doc/view-log', { id, page: 1, pageSize: 50 })

/** What goods cost at a price level (0: as the customer paid last); the service works it out. */
export const fetchSharePricing = (ids: number[], levelId: number, customerId: number) =>
  post<SharePricing | null>('/tenant/share/pricing', { ids: ids.join(','), levelId, customerId })
