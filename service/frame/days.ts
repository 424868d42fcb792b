const DAY = 86_400

/** East of Greenwich, in seconds, at a moment in epoch seconds. */
export type ZoneOffset = (time: number) => number

export const chinaTime: ZoneOffset = () => 8 * 3600

/**
 * The time zone of a browser on this machine. One that keeps UTC is a server or a container: the days
 * of the program's users hold there.
 */
export const machineTime: ZoneOffset =
  // Asked once: it takes longer than everything else about a day.
  Intl.DateTimeFormat().resolvedOptions().timeZone === 'UTC'
    ? chinaTime
    : (time) => -new Date(time * 1000).getTimezoneOffset() * 60

const two = (value: number) => String(value).padStart(2, '0')

/** Days as the client's user counts them. Times are epoch seconds, days are texts YYYY-MM-DD. */
export class Days {
  constructor(private readonly offset: ZoneOffset) {}

  /** A number that grows by one each local midnight. */
  index(time: number) {
    return Math.floor((time + this.offset(time)) / DAY)
  }

  /** The local midnight that begins the day of a time, some days later. */
  start(time: number, later = 0) {
    return this.ofIndex(this.index(time) + later)
  }

  private ofIndex(index: number) {
    const utc = index * DAY
    const guess = utc - this.offset(utc)
    return utc - this.offset(guess)
  }

  /** YYYY-MM-DD, or an empty text for 0. */
  text(time: number) {
    return time > 0 ? new Date((time + this.offset(time)) * 1000).toISOString().slice(0, 10) : ''
  }

  textWithTime(time: number) {
    return new Date((time + this.offset(time)) * 1000).toISOString().slice(0, 19).replace('T', ' ')
  }

  /** The local midnight of a day, 0 for an empty or impossible one. */
  parse(day: string) {
    const match = /^(\d{4})-(\d{1,2})-(\d{1,2})/.exec(day.trim())
    if (!match) return 0
    const [year, month, date] = match.slice(1).map(Number)
    const utc = Date.parse(`${year}-${two(month!)}-${two(date!)}T00:00:00Z`)
    return Number.isNaN(utc) ? 0 : this.ofIndex(utc / 1000 / DAY)
  }

  /** Covers the first and last day whole; an end of 0 is open. */
  range(from: number, to: number) {
    const first = from > 0 ? this.index(from) : -Infinity
    const last = to > 0 ? this.index(to) : Infinity
    return (time: number) => {
      const day = this.index(time)
      return day >= first && day <= last
    }
  }
}
