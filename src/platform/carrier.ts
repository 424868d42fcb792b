/** What the carrier's pre-sign-in tells; missing values are empty texts. */
export interface CarrierNumber {
  number: string
  slogan: string
  privacyName: string
  privacyLink: string
}

/** Failures carry the carrier's code; 30001 means that the user cancelled. */
export class CarrierError extends Error {
  override name = 'CarrierError'
  constructor(readonly errCode = 0) {
    super(`carrier sign-in failed (${errCode})`)
  }
}

export interface CarrierSignIn {
  isPreLoginValid(): boolean
  preLogin(): Promise<CarrierNumber>
  /** Runs over five elements of the calling page. */
  signIn(elements: {
    number: HTMLElement
    slogan: HTMLElement
    agreement: HTMLElement
    privacy: HTMLElement
    button: HTMLElement
  }): Promise<{ accessToken: string; openId: string }>
}

let provider: CarrierSignIn | null = null

/** The carrier's one-click sign-in, or null on a device without it (every browser). */
export const carrierSignIn = (): CarrierSignIn | null => provider

export function provideCarrierSignIn(value: CarrierSignIn | null) {
  provider = value
}
