import { SERVICE_BASE_URL } from '@/config'
import { showToast } from '@/platform/feedback'
import { httpRequest, type HttpResponse } from '@/platform/http'
import { getDeviceId, getDeviceName } from './device-id'
import { dictionaryKey, isDictionaryPath, readDictionary, storeDictionary } from './dictionary-cache'
import { encodeFormBody } from './params'
import { acquireRequestSlot } from './request-gate'
import { appendRunLog } from './run-log'
import {
  expireSession,
  isLoggedIn,
  isRefreshExpired,
  readAccessToken,
  readRefreshToken,
  saveAccessToken,
  SESSION_EXPIRED,
} from './session'
import { beginBusy, endBusy, enqueueTick } from './tick'
import { applyWriteEffects } from './write-effects'

export { getDeviceId, getDeviceName } from './device-id'
export { buildQueryUrl, encodeFormBody } from './params'

/** One call of the service. */
export interface RequestOptions {
  url: string
  method: 'GET' | 'POST'
  /** The query of a GET, the body of a POST. */
  data?: unknown
  /** Sends the token and handles a sign-in that has run out. */
  auth: boolean
  form?: boolean
  /** No toast for a refusal. */
  silent?: boolean
  /** A sign-in that has run out is only rejected. */
  noAuthRedirect?: boolean
}

/** The envelope of every reply. */
export interface ApiResponse {
  code?: number
  message?: string
  data?: unknown
}

/** A refused or failed call. The user has been told already, where that is due. */
export class ServiceError extends Error {
  override name = 'ServiceError'
  constructor(
    message: string,
    /** The envelope's code; undefined when there was no envelope. */
    readonly code?: number,
    readonly statusCode = 200,
  ) {
    super(message)
  }
}

/** Whether a failed write may have been booked all the same: nobody answered that it was not. */
export const mayBeBooked = (error: unknown): boolean =>
  !(error instanceof ServiceError) ||
  (error.code === undefined && (error.statusCode === 200 || error.statusCode >= 500))

const TIMEOUT = 15000

/** Makes a call and gives the envelope's data. */
export async function sendRequest<T = unknown>(options: RequestOptions): Promise<T> {
  appendRunLog('REQ', `${options.method} ${options.url}`)
  if (options.method !== 'GET') return (await write(options)) as T
  if (!isDictionaryPath(options.url)) return (await perform(options)) as T
  const key = dictionaryKey(readAccessToken(), options.url, options.data)
  const held = readDictionary(key)
  if (held !== null) return held as T
  const data = await perform(options)
  storeDictionary(key, data)
  return data as T
}

async function write(options: RequestOptions): Promise<unknown> {
  try {
    return await perform(options)
  } catch (error) {
    // Lists are read again, so that nobody enters a second time what is there already.
    if (mayBeBooked(error)) applyWriteEffects(options.url)
    throw error
  }
}

const SECRETS = new Set([
  'password',
  'oldPassword',
  'newPassword',
  'confirmPassword',
  'code',
  'ticket',
  'access_token',
])

function describeBody(data: unknown): string {
  try {
    if (data == null) return ''
    return JSON.stringify(data, (key, value: unknown) =>
      typeof value === 'string' && SECRETS.has(key) ? '***' : value,
    )
  } catch {
    return ''
  }
}

const deviceHeaders = (form: boolean) => ({
  'Content-Type': form ? 'application/x-www-form-urlencoded' : 'application/json',
  'Mb-Client-Type': 'app',
  'Mb-Device-Id': getDeviceId(),
  'Mb-Device-Name': encodeURIComponent(getDeviceName()),
})

function perform(options: RequestOptions, isRetry = false): Promise<unknown> {
  const { method, data, auth, form = false } = options
  const url = options.url.startsWith('http') ? options.url : SERVICE_BASE_URL + options.url
  const headers: Record<string, string> = deviceHeaders(form)
  const token = auth ? readAccessToken() : ''
  if (token) headers.Authorization = `Bearer ${token}`
  const body = form ? encodeFormBody(data as object | null) : data
  // Whose call this is: a reply may come after somebody else has signed in.
  const signIn = readRefreshToken()
  console.info('[request]', method, url, describeBody(data))

  return new Promise((resolve, reject) => {
    /** Replies are handled one at a time, in the order in which they came. */
    const settle = (handle: () => Promise<unknown> | unknown) =>
      enqueueTick(() => {
        try {
          Promise.resolve(handle()).then(resolve, reject)
        } catch (error) {
          reject(error as Error)
        }
      })
    enqueueTick(() => {
      beginBusy()
      acquireRequestSlot((release) => {
        const free = () => {
          release()
          endBusy()
        }
        httpRequest({ url, method, data: body, headers, timeout: TIMEOUT }).then(
          (response) => {
            free()
            settle(() => handleReply(options, response, isRetry, signIn))
          },
          (error: unknown) => {
            free()
            settle(() => handleNoReply(url, error))
          },
        )
      })
    })
  })
}

function handleNoReply(url: string, error: unknown): never {
  const text = (error as { errMsg?: string } | null)?.errMsg ?? ''
  appendRunLog('ERR', `${url} ${text}`)
  console.warn('[request] fail', url, text)
  showToast('网络异常，请检查网络后重试')
  throw error
}

function handleReply(options: RequestOptions, response: HttpResponse, isRetry: boolean, signIn: string) {
  const { statusCode } = response
  appendRunLog('RES', `${options.url} status=${statusCode}`)
  if (statusCode !== 200) refuse(`请求失败（${statusCode}）`, undefined, statusCode)
  const body = response.data as ApiResponse | null
  if (body === null || typeof body !== 'object') refuse('返回数据异常')
  if (body.code === 0) {
    if (options.method !== 'GET') applyWriteEffects(options.url)
    return dropNulls(body.data) ?? null
  }
  const message = body.message || '操作失败'
  appendRunLog('BIZ', `${options.url} code=${body.code} ${message}`)
  const error = new ServiceError(message, body.code)
  const endsSignIn = options.auth && !options.noAuthRedirect
  if (body.code === 401) {
    if (endsSignIn) return renewSignIn(options, error, isRetry, signIn)
  } else if (body.code === 10010 || body.code === 61) {
    // A refusal of the sign-in before must not end the one that took its place.
    if (endsSignIn && readRefreshToken() === signIn) expireSession(message)
  } else if (!options.silent) showToast(message)
  throw error
}

/** A field sent as null counts as left out: the same defaults hold for both. */
function dropNulls<T>(value: T): T {
  if (Array.isArray(value)) value.forEach(dropNulls)
  else if (value && typeof value === 'object') {
    for (const [key, field] of Object.entries(value)) {
      if (field === null) delete (value as Record<string, unknown>)[key]
      else dropNulls(field)
    }
  }
  return value
}

function refuse(message: string, code?: number, statusCode?: number): never {
  showToast(message)
  throw new ServiceError(message, code, statusCode)
}

/** The access token was refused: nothing was booked, so the call can be made again with a new one. */
async function renewSignIn(options: RequestOptions, error: ServiceError, isRetry: boolean, signIn: string) {
  if (!readAccessToken() || readRefreshToken() !== signIn) throw error
  const canRefresh = isLoggedIn() && !isRetry && readRefreshToken() && !isRefreshExpired()
  const outcome = canRefresh ? await refreshAccessToken() : 'refused'
  if (outcome === 'renewed') return perform(options, true)
  if (outcome === 'refused') expireSession(SESSION_EXPIRED)
  throw error
}

type RefreshOutcome = 'renewed' | 'refused' | 'replaced'

let refreshing: Promise<RefreshOutcome> | null = null

/** One refresh serves every call that was refused meanwhile. */
function refreshAccessToken(): Promise<RefreshOutcome> {
  refreshing ??= new Promise<RefreshOutcome>((resolve) => {
    const refreshToken = readRefreshToken()
    const finish = (response: HttpResponse | null) => {
      refreshing = null
      endBusy()
      enqueueTick(() => resolve(storeRefreshed(refreshToken, response)))
    }
    beginBusy()
    httpRequest({
      url: `${SERVICE_BASE_URL}/tenant/auth/refresh`,
      method: 'POST',
      data: encodeFormBody({ refreshToken }),
      headers: deviceHeaders(true),
      timeout: TIMEOUT,
    }).then(finish, () => finish(null))
  })
  return refreshing
}

function storeRefreshed(refreshToken: string, response: HttpResponse | null): RefreshOutcome {
  // Signed out or in anew meanwhile: this token belongs to nobody here.
  if (readRefreshToken() !== refreshToken) return 'replaced'
  const body = response?.statusCode === 200 ? (response.data as ApiResponse | null) : null
  if (body?.code !== 0) return 'refused'
  const data = body.data as { accessToken?: unknown; expiresIn?: unknown } | null
  if (typeof data?.accessToken === 'string' && data.accessToken) {
    saveAccessToken(data.accessToken, Number(data.expiresIn) || 0)
  }
  return 'renewed'
}
