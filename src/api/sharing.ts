import { SERVICE_BASE_URL } from '@/config'
import { buildQueryUrl } from '@/utils/request'
import { get, post } from './call'
import type { ShareCode, ShareCodeBody, ShareCodeView } from './records'

export const createShareDoc = (docType: string, docId: number, silent = false, noAuthRedirect = false) =>
  post<{ token: string } | null>(
    '/tenant/share/doc/create',
    { docType, docId, expireDays: 7 },
    { silent, noAuthRedirect },
  )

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

export const buildShareDocImageUrl = (
  docType: string,
  id: number,
  token: string,
  scale: number,
  templateId: number,
): string =>
  buildQueryUrl(`${SERVICE_BASE_URL}/tenant/share/doc/image`, {
    docType,
    id,
    token,
    scale,
    templateId: templateId > 0 ? templateId : null,
  })

export const buildShareCodeCardUrl = (code: string, scale: number): string =>
  buildQueryUrl(`${SERVICE_BASE_URL}/tenant/share/code/card`, { code, scale })
