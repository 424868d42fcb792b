import { SERVICE_BASE_URL } from '@/config'
import { httpRequest, type HttpResponse } from '@/platform/http'
import { deviceHeaders } from './device-id'
import { encodeFormBody } from './params'
import { readRefreshToken, saveAccessToken } from './session'
import { enqueueTick } from './tick'

export const REQUEST_TIMEOUT = 15000

/** `replaced`: signed out or in anew meanwhile. `unanswered`: nobody said whether the sign-in is still good. */
export type RefreshOutcome = 'renewed' | 'refused' | 'replaced' | 'unanswered'

let refreshing: Promise<RefreshOutcome> | null = null

/** The sign-in that takes the place of another of the same user; its refresh token, or null when it failed. */
let successor: { of: string; token: Promise<string | null> } | null = null

/** Signs the user in anew, as after a changed password: calls that the old sign-in had sent go on with it. */
export function succeedSignIn(signIn: Promise<boolean>): Promise<boolean> {
  successor = { of: readRefreshToken(), token: signIn.then((isIn) => (isIn ? readRefreshToken() : null)) }
  return signIn
}

export const hasSuccessor = (signIn: string): boolean => successor?.of === signIn

/** Waits for the successor; false when it failed, or somebody else is in by now. */
export const isSuccessorIn = async () => (await successor?.token) === readRefreshToken()

/** One refresh serves every call that was refused meanwhile. It runs beside the request that holds the slot. */
export function refreshAccessToken(): Promise<RefreshOutcome> {
  refreshing ??= new Promise<RefreshOutcome>((resolve) => {
    const refreshToken = readRefreshToken()
    const finish = (response: HttpResponse | null) =>
      enqueueTick(() => {
        // Forgotten only now: a refusal handled before this turn waits for this token too.
        refreshing = null
        resolve(storeRefreshed(refreshToken, response))
      })
    httpRequest({
      url: `${SERVICE_BASE_URL}/tenant/auth/refresh`,
      method: 'POST',
      data: encodeFormBody({ refreshToken }),
      headers: deviceHeaders(true),
      timeout: REQUEST_TIMEOUT,
    }).then(finish, () => finish(null))
  })
  return refreshing
}

function storeRefreshed(refreshToken: string, response: HttpResponse | null): RefreshOutcome {
  // This token belongs to nobody here any more.
  if (readRefreshToken() !== refreshToken) return 'replaced'
  const body = response?.data as {
    code?: number
    data?: { accessToken?: unknown; expiresIn?: unknown }
  } | null
  // A busy service or a gateway's page says nothing of the sign-in.
  if (response?.statusCode !== 200 || typeof body?.code !== 'number') return 'unanswered'
  if (body.code !== 0) return 'refused'
  const { accessToken, expiresIn } = body.data ?? {}
  if (typeof accessToken === 'string' && accessToken) saveAccessToken(accessToken, Number(expiresIn) || 0)
  return 'renewed'
}
