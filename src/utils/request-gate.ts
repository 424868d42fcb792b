/** How long a request may hold the slot before the next one stops waiting for it. */
const LONGEST_HOLD = 25000

interface Holder {
  since: number
}

let holder: Holder | null = null
const waiting: Array<(release: () => void) => void> = []
let timer: ReturnType<typeof setTimeout> | undefined

/** One request on the wire at a time. `start` runs as soon as the slot is free and gets the way to free it. */
export function acquireRequestSlot(start: (release: () => void) => void) {
  waiting.push(start)
  advance()
}

function advance() {
  clearTimeout(timer)
  if (holder && Date.now() - holder.since > LONGEST_HOLD) holder = null
  if (holder) {
    if (waiting.length) timer = setTimeout(advance, holder.since + LONGEST_HOLD + 1 - Date.now())
    return
  }
  const start = waiting.shift()
  if (!start) return
  const mine = { since: Date.now() }
  holder = mine
  start(() => {
    // One that was given up does not free the slot of its successor.
    if (holder !== mine) return
    holder = null
    advance()
  })
}
