/** What the carrier's pre-sign-in tells; a missing value counts as an empty text. */
export interface CarrierNumber {
  number?: string | null
  slogan?: string | null
  privacyName?: string | null
  privacyLink?: string | null
}

/** Failures carry the carrier's code as `errCode`; 30001 means that the user cancelled. */
export const CARRIER_CANCELLED = 30001

/** The parts of the calling page over which the carrier's sign-in runs. */
export interface CarrierElements {
  number: HTMLElement
  slogan: HTMLElement
  agreement: HTMLElement
  privacy: HTMLElement
  button: HTMLElement
}

export interface CarrierSignIn {
  isPreLoginValid(): boolean
  preLogin(): Promise<CarrierNumber>
  signIn(elements: CarrierElements): Promise<{ accessToken?: string | null; openId?: string | null }>
}

/** The carrier's one-click sign-in, which only a shell around the program has; null in a browser. */
export const carrierSignIn = (): CarrierSignIn | null =>
  (globalThis as { phoneShell?: { carrierSignIn?: CarrierSignIn } }).phoneShell?.carrierSignIn ?? null

export const carrierErrorCode = (error: unknown): number =>
  (error as { errCode?: number } | null)?.errCode ?? 0
