/** An 11-digit mobile number: 1, then 3 to 9, then nine digits. */
export const isValidMobile = (text: string | null): boolean => text !== null && /^1[3-9]\d{9}$/.test(text)

/** For a field of digits: a pasted "+86 138 0013 8000" or "１３８" is the number that it means. */
export function typeDigits(event: Event, most: number): string {
  const field = event.target as HTMLInputElement
  const all = field.value.normalize('NFKC').replace(/\D/g, '')
  const digits = all.replace(/^86(?=1\d{10}$)/, '').slice(0, most)
  if (field.value !== digits) field.value = digits
  return digits
}

/** First three characters, "****" and the last two. */
export function maskMobile(text: string | null): string {
  if (text === null) return ''
  return text.length < 7 ? text : `${text.slice(0, 3)}****${text.slice(-2)}`
}

/** What the sign-in takes. A box for a new one takes as much: what is too long is refused, not cut unseen. */
export const LONGEST_PASSWORD = 20

/** What a new password must be: 8 to 18 letters and digits, at least one of each. */
export const isValidPassword = (text: string | null): boolean =>
  text !== null && /^(?=.*[A-Za-z])(?=.*\d)[A-Za-z\d]{8,18}$/.test(text)

export const isSameNonEmpty = (first: string, second: string): boolean => first !== '' && first === second

export type SmsScene = 'login' | 'register' | 'reset' | 'change'

/** The scene that the service expects for a code of this flow. */
export function toSmsScene(action: string): SmsScene {
  if (action === 'register') return 'register'
  return action === 'forgot' ? 'reset' : 'login'
}
