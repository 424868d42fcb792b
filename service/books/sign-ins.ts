import { randomBytes } from 'node:crypto'
import type { Clock } from '../frame/clock'
import type { Account } from './accounts'

const ACCESS_SECONDS = 2 * 3600
const REFRESH_SECONDS = 30 * 86_400

const token = () => randomBytes(24).toString('hex')

export interface Device {
  clientType: string
  deviceName: string
  ip: string
}

export interface SignIn extends Device {
  sessionId: string
  accountId: number
  refreshToken: string
  loginAt: number
  refreshExpiresAt: number
  ended: boolean
}

/** Who is signed in, on which devices. Ended sign-ins stay known: their tokens are told apart from strange ones. */
export class SignIns {
  private readonly all: SignIn[] = []
  private readonly access = new Map<string, { signIn: SignIn; expiresAt: number }>()

  constructor(private readonly clock: Clock) {}

  begin(account: Account, device: Device) {
    const now = this.clock.seconds
    const signIn: SignIn = {
      ...device,
      sessionId: token().slice(0, 16),
      accountId: account.id,
      refreshToken: token(),
      loginAt: now,
      refreshExpiresAt: now + REFRESH_SECONDS,
      ended: false,
    }
    this.all.push(signIn)
    return { signIn, ...this.issue(signIn), refreshExpiresIn: REFRESH_SECONDS }
  }

  private issue(signIn: SignIn) {
    const accessToken = token()
    this.access.set(accessToken, { signIn, expiresAt: this.clock.seconds + ACCESS_SECONDS })
    return { accessToken, expiresIn: ACCESS_SECONDS }
  }

  private isLive(signIn: SignIn) {
    return !signIn.ended && signIn.refreshExpiresAt > this.clock.seconds
  }

  /** The sign-in of an access token; `expired` when the token has run out, undefined when nobody knows it. */
  find(accessToken: string) {
    const entry = this.access.get(accessToken)
    if (!entry) return undefined
    const { signIn, expiresAt } = entry
    return { signIn, ended: !this.isLive(signIn), expired: expiresAt <= this.clock.seconds }
  }

  refresh(refreshToken: string) {
    const signIn = this.all.find((entry) => entry.refreshToken === refreshToken && this.isLive(entry))
    return signIn && { signIn, ...this.issue(signIn) }
  }

  of(accountId: number) {
    return this.all.filter((entry) => entry.accountId === accountId && this.isLive(entry))
  }

  end(accountId: number, which: (signIn: SignIn) => boolean = () => true) {
    for (const signIn of this.of(accountId)) if (which(signIn)) signIn.ended = true
  }

  /** Every access token runs out now; refresh tokens stay. */
  expireAccess() {
    for (const entry of this.access.values()) entry.expiresAt = 0
  }

  endAll() {
    for (const signIn of this.all) signIn.ended = true
  }

  /** For a service that starts anew under running clients: the tokens they hold. */
  *tokens() {
    for (const [accessToken, { signIn, expiresAt }] of this.access) yield { accessToken, signIn, expiresAt }
  }

  restore(accessToken: string, signIn: SignIn, expiresAt: number) {
    const known = this.all.find((entry) => entry.sessionId === signIn.sessionId) ?? signIn
    if (known === signIn) this.all.push(signIn)
    this.access.set(accessToken, { signIn: known, expiresAt })
  }
}
