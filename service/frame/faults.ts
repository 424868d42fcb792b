/** What happens to a call instead of its ordinary answer. */
export interface Fault {
  /** Turned down in the envelope, nothing booked. */
  refuse?: string
  /** The envelope's code with `refuse`. */
  code?: number
  /** An HTTP status with an empty body, nothing booked. */
  status?: number
  /** The connection breaks before anything is booked. */
  drop?: boolean
  /** The call is booked, then the connection breaks: the client can't tell. */
  loseReply?: boolean
  /** Milliseconds until the call is answered; it combines with the others. */
  delay?: number
  /** Milliseconds until the call arrives: it is booked then, though the client may have given up. */
  late?: number
  /** What happens elsewhere between the booking and the reply; it is given the call. */
  meanwhile?: (call: { path: string; values: Record<string, unknown> }) => unknown
}

export class Faults {
  private planned: { path: string | RegExp; fault: Fault; left: number }[] = []

  /** The next `times` calls of the path (a text: its end) meet the fault. */
  add(path: string | RegExp, fault: Fault, times = 1) {
    this.planned.push({ path, fault, left: times })
  }

  /** The next call of the path is booked, but answered only once the test calls what comes back. */
  hold(path: string | RegExp) {
    let answer = () => {}
    const answered = new Promise<void>((resolve) => (answer = resolve))
    this.add(path, { meanwhile: () => answered })
    return answer
  }

  clear() {
    this.planned = []
  }

  /** The fault that meets this call; takes it off the plan. */
  next(path: string): Fault | undefined {
    const entry = this.planned.find(
      ({ path: wanted, left }) =>
        left > 0 && (typeof wanted === 'string' ? path.endsWith(wanted) : wanted.test(path)),
    )
    if (entry) entry.left -= 1
    return entry?.fault
  }
}
