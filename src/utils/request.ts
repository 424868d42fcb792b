import { SERVICE_BASE_URL } from '@/config'
import { feedback, showToast } from '@/platform/feedback'
import { httpRequest, type HttpResponse } from '@/platform/http'
import { deviceHeaders } from './device-id'
import {
  awaitDictionary,
  clearDictionaryCache,
  dictionaryKey,
  dictionaryOnItsWay,
  isDictionaryPath,
  readDictionary,
} from './dictionary-cache'
import { followsWrite } from './page-return'
import { buildQueryUrl, encodeFormBody } from './params'
import { acquireRequestSlot, expectFollowUp, Unwanted, whetherFirst, whetherWanted } from './request-gate'
import { tidyReply } from './reply'
import { appendRunLog } from './run-log'
import {
  expireSession,
  isLoggedIn,
  isRefreshExpired,
  readAccessToken,
  readRefreshToken,
  SESSION_EXPIRED,
} from './session'
import { enqueueTick } from './tick'
import { hasSuccessor, isSuccessorIn, refreshAccessToken, REQUEST_TIMEOUT } from './token-refresh'
import { applyWriteEffects, isWrite } from './write-effects'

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
  /** No toast at all: the caller tells of every failure. */
  quiet?: boolean
  /** A sign-in that has run out is only rejected. */
  noAuthRedirect?: boolean
  /** The rows of the reply count by their place: one that is null stays. */
  keepsRows?: boolean
}

/** A call on its way, with what was known when it was made. */
interface Call extends RequestOptions {
  isWanted: () => boolean
  isFirst: boolean
  isFollowUp: boolean
  onSent?: () => void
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

/** The service doesn't take this sign-in, or ends the one there is. */
export const isSignInRefused = (error: unknown): error is ServiceError =>
  error instanceof ServiceError && [401, 10010, 61].includes(error.code ?? 0)

const NO_REPLY = '网络异常，请检查网络后重试'

/** Makes a call and gives the envelope's data. */
export async function sendRequest<T = unknown>(call: RequestOptions): Promise<T> {
  // What stood there at the tap is what is sent, however long the call waits for its turn.
  const options: Call = {
    ...call,
    data: copy(call.data),
    isWanted: whetherWanted(),
    isFirst: whetherFirst(),
    isFollowUp: isFollowUp(call),
  }
  appendRunLog('REQ', `${options.method} ${options.url}`)
  if (isWrite(options)) return (await write(options)) as T
  if (!isDictionaryPath(options.url)) return (await perform(options)) as T
  const key = dictionaryKey(readAccessToken(), options.url, options.data)
  const coming = dictionaryOnItsWay(key)
  if (coming) {
    if (options.quiet) expectFollowUp()
    await coming
  }
  const held = readDictionary(key)
  if (held !== null) return held as T
  const reading = perform({ ...options, onSent: () => awaitDictionary(key, reading) })
  return (await reading) as T
}

function copy(data: unknown): unknown {
  try {
    return data == null ? data : JSON.parse(JSON.stringify(data))
  } catch {
    return data
  }
}

async function write(options: Call): Promise<unknown> {
  // Who asks from now on waits behind the write and learns what it changes.
  clearDictionaryCache()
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

/** Whose call this is: a reply may come after somebody else has signed in. */
interface Sender {
  signIn: string
  token: string
}

function perform(options: Call, isRetry = false): Promise<unknown> {
  const { method, data, auth, form = false } = options
  const url = options.url.startsWith('http') ? options.url : SERVICE_BASE_URL + options.url
  const headers: Record<string, string> = deviceHeaders(form)
  const address = method === 'GET' ? buildQueryUrl(url, data as object | null) : url
  const body = form ? encodeFormBody(data as object | null) : data
  const sender: Sender = { signIn: readRefreshToken(), token: auth ? readAccessToken() : '' }
  console.info('[request]', method, url, describeBody(data))
  /** A read whose user has left: the next one neither waits for it nor gets to see what it brings. */
  const isLeftOver = () =>
    !isWrite(options) &&
    sender.token !== '' &&
    readRefreshToken() !== sender.signIn &&
    !hasSuccessor(sender.signIn)

  return new Promise((resolve, reject) => {
    /** Replies are handled one at a time, in the order in which they came. */
    const settle = (handle: () => Promise<unknown> | unknown) =>
      enqueueTick(() => {
        if (isLeftOver()) return reject(new Unwanted(options.url))
        try {
          Promise.resolve(handle()).then(resolve, reject)
        } catch (error) {
          reject(error as Error)
        }
      })
    enqueueTick(() => {
      const start = (release: () => void) => {
        // The token may have been renewed while this call waited for its turn.
        if (sender.token && readRefreshToken() === sender.signIn) sender.token = readAccessToken()
        if (sender.token) headers.Authorization = `Bearer ${sender.token}`
        options.onSent?.()
        httpRequest({ url: address, method, data: body, headers, timeout: REQUEST_TIMEOUT }).then(
          (response) => {
            release()
            settle(() => handleReply(options, response, isRetry, sender))
          },
          (error: unknown) => {
            release()
            settle(() => handleNoReply(options, url, error))
          },
        )
      }
      const leave = () => reject(new Unwanted(options.url))
      // What a save has to read on its way is waited for like the save itself.
      const isFollowed = isWrite(options) || options.quiet === true
      const isSave = isFollowed || options.isFirst
      const isWanted = () => options.isWanted() && !isLeftOver()
      acquireRequestSlot({ start, isSave, isFollowed, isWanted, leave })
    })
  })
}

/**
 * After "收款成功" a failure would be taken for that of the payment: what is read again because of it says in its own
 * place that it could not be read.
 */
const isFollowUp = (call: RequestOptions) => !isWrite(call) && followsWrite()
/** Nor does a reading that the user has asked for since take the success away before it is read. */
const coversSuccess = (call: Call) => !isWrite(call) && feedback.toast?.icon === 'success'
const tell = (call: Call, text: string) =>
  void (call.quiet || call.isFollowUp || isFollowUp(call) || coversSuccess(call) || showToast(text))

function handleNoReply(options: Call, url: string, error: unknown): never {
  const text = (error as { errMsg?: string } | null)?.errMsg ?? ''
  appendRunLog('ERR', `${url} ${text}`)
  console.warn('[request] fail', url, text)
  tell(options, NO_REPLY)
  throw error
}

function handleReply(options: Call, response: HttpResponse, isRetry: boolean, sender: Sender) {
  const { statusCode } = response
  appendRunLog('RES', `${options.url} status=${statusCode}`)
  if (statusCode !== 200) refuse(options, `请求失败（${statusCode}）`, statusCode)
  const body = response.data as ApiResponse | null
  if (body === null || typeof body !== 'object') refuse(options, '返回数据异常')
  if (body.code === 0) {
    if (isWrite(options)) applyWriteEffects(options.url)
    return tidyReply(body.data, options.keepsRows) ?? null
  }
  const message = body.message || '操作失败'
  appendRunLog('BIZ', `${options.url} code=${body.code} ${message}`)
  const error = new ServiceError(message, body.code)
  const endsSignIn = options.auth && !options.noAuthRedirect
  const isRefused = isSignInRefused(error)
  if (isRefused && endsSignIn && !isRetry && hasSuccessor(sender.signIn)) return goOn(options, error)
  if (body.code === 401) {
    if (endsSignIn) return renewSignIn(options, error, isRetry, sender)
  } else if (isRefused) {
    // A refusal of the sign-in before must not end the one that took its place.
    if (endsSignIn && readRefreshToken() === sender.signIn) expireSession(message)
  } else if (!options.silent) tell(options, message)
  throw error
}

function refuse(options: Call, message: string, statusCode?: number): never {
  tell(options, message)
  throw new ServiceError(message, undefined, statusCode)
}

/** The same user is signing in anew: nothing was booked, so the call is made again as soon as he is in. */
async function goOn(options: Call, error: ServiceError) {
  if (await isSuccessorIn()) return perform(options, true)
  throw error
}

/** The access token was refused: nothing was booked, so the call can be made again with a new one. */
async function renewSignIn(options: Call, error: ServiceError, isRetry: boolean, sender: Sender) {
  if (!readAccessToken() || readRefreshToken() !== sender.signIn) throw error
  // Renewed already, while this call was on its way.
  if (!isRetry && readAccessToken() !== sender.token) return perform(options, true)
  const canRefresh = isLoggedIn() && !isRetry && readRefreshToken() && !isRefreshExpired()
  const outcome = canRefresh ? await refreshAccessToken() : 'refused'
  if (outcome === 'renewed') return perform(options, true)
  if (outcome === 'refused') expireSession(SESSION_EXPIRED)
  // Without an answer the sign-in may well be good: what is open, and typed there, stays.
  if (outcome === 'unanswered') tell(options, NO_REPLY)
  throw error
}
