/** Days are local days; the service's instants are epoch seconds, 0 meaning none. */

export const two = (value: number): string => String(value).padStart(2, '0')

/** A local day as "YYYY-MM-DD". */
export const formatDay = (date: Date): string =>
  `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`

export const today = (): string => formatDay(new Date())

/** The day so many days away; months and years carry over. */
export const addDays = (date: Date, days: number): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days)

export const startOfDay = (date: Date): Date => addDays(date, 0)

/** The first day of the week: `firstWeekday` 0 for weeks from Sunday, 1 from Monday. */
export const startOfWeek = (date: Date, firstWeekday: 0 | 1): Date =>
  addDays(date, -((date.getDay() - firstWeekday + 7) % 7))

export const daysInMonth = (year: number, month: number): number => new Date(year, month, 0).getDate()

export const toSeconds = (date: Date): number => Math.floor(date.getTime() / 1000)

/** The last second of a local day. */
export const endOfDaySeconds = (date: Date): number => toSeconds(addDays(date, 1)) - 1

/** The local day that "YYYY-MM-DD" names, or null. */
export function parseDay(text: string): Date | null {
  const [, year = '', month = '', day = ''] = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text.trim()) ?? []
  return year ? new Date(Number(year), Number(month) - 1, Number(day)) : null
}

/** First second of a day text; 0 when it names none. */
export function dayStartSeconds(text: string): number {
  const date = parseDay(text)
  return date ? toSeconds(date) : 0
}

/** Last second of a day text; 0 when it names none. */
export function dayEndSeconds(text: string): number {
  const date = parseDay(text)
  return date ? endOfDaySeconds(date) : 0
}

/** The local day of an instant; the fallback when there is none. */
export const formatDateFromSeconds = (seconds: number | null | undefined, fallback = '--'): string =>
  seconds && seconds > 0 ? formatDay(new Date(seconds * 1000)) : fallback

/** Day and time to the minute. */
export function formatTimeFromSeconds(seconds: number | null | undefined, fallback = '--'): string {
  if (!seconds || seconds <= 0) return fallback
  const date = new Date(seconds * 1000)
  return `${formatDay(date)} ${two(date.getHours())}:${two(date.getMinutes())}`
}
