/** Days are local days; the service's instants are epoch seconds, 0 meaning none. */

export const two = (value: number): string => String(value).padStart(2, '0')

/** A local day as "YYYY-MM-DD". */
export const formatDay = (date: Date): string =>
  `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`

export const today = (): string => formatDay(new Date())

/** The day so many days away; months and years carry over. */
export const addDays = (date: Date, days: number): Date =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days)

/** The same day of the month before; a day that it lacks carries over. */
export const monthBefore = (date: Date): Date =>
  new Date(date.getFullYear(), date.getMonth() - 1, date.getDate())

export const startOfDay = (date: Date): Date => addDays(date, 0)

/** The first day of the week: `firstWeekday` 0 for weeks from Sunday, 1 from Monday. */
export const startOfWeek = (date: Date, firstWeekday: 0 | 1): Date =>
  addDays(date, -((date.getDay() - firstWeekday + 7) % 7))

export const daysInMonth = (year: number, month: number): number => new Date(year, month, 0).getDate()

export const toSeconds = (date: Date): number => Math.floor(date.getTime() / 1000)

/** The last second of a local day. */
export const endOfDaySeconds = (date: Date): number => toSeconds(addDays(date, 1)) - 1

/** The local day that "YYYY-MM-DD" names, or null: there is no 31 February. */
export function parseDay(text: string): Date | null {
  const [year = 0, month = 0, day = 0] = text.split('-').map(Number)
  const date = new Date(year, month - 1, day)
  return formatDay(date) === text.trim() ? date : null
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

type Instant = number | null | undefined

const formatInstant = (seconds: Instant, fallback: string, format: (date: Date) => string): string =>
  seconds && seconds > 0 ? format(new Date(seconds * 1000)) : fallback

const minutes = (date: Date) => `${two(date.getHours())}:${two(date.getMinutes())}`
const dotted = (date: Date) => formatDay(date).replaceAll('-', '.')

// Each takes epoch seconds, and gives the fallback when there is no instant.

/** 2024-03-05 */
export const formatDateFromSeconds = (seconds: Instant, fallback = '--'): string =>
  formatInstant(seconds, fallback, formatDay)

/** 2024-03-05 09:30 */
export const formatTimeFromSeconds = (seconds: Instant, fallback = '--'): string =>
  formatInstant(seconds, fallback, (date) => `${formatDay(date)} ${minutes(date)}`)

/** 2024.03.05 */
export const formatDottedDate = (seconds: Instant, fallback = '--'): string =>
  formatInstant(seconds, fallback, dotted)

/** 2024.03.05 09:30:05 */
export const formatDottedTime = (seconds: Instant, fallback = '--'): string =>
  formatInstant(seconds, fallback, (date) => `${dotted(date)} ${minutes(date)}:${two(date.getSeconds())}`)

/** 2024.03.05 星期二, above the rows of one day. */
export const formatDayHeading = (seconds: Instant, fallback = ''): string =>
  formatInstant(seconds, fallback, (date) => `${dotted(date)} 星期${'日一二三四五六'[date.getDay()]}`)
