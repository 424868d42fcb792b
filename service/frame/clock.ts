/** The service's time. It runs on from the moment that a test sets. */
export class Clock {
  private shift = 0

  constructor(start?: number | Date) {
    if (start !== undefined) this.set(start)
  }

  get milliseconds() {
    return Date.now() + this.shift
  }

  get seconds() {
    return Math.floor(this.milliseconds / 1000)
  }

  set(moment: number | Date) {
    this.shift = Number(moment) - Date.now()
  }

  advance(milliseconds: number) {
    this.shift += milliseconds
  }
}
