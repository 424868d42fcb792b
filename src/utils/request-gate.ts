/** How long a request may hold the slot before the next one stops waiting for it. */
const LONGEST_HOLD = 25000
/** Longer than a reply takes to be handled, and the next call to be made. */
const FOLLOW_UP = 100

interface Turn {
  /** Runs as soon as the slot is free, and gets the way to free it. */
  start: (release: () => void) => void
  /** Somebody waits for a save, or for what it needs: they go before the reads that still wait. */
  isSave: boolean
  /** What it brings may lead to the next call, or make reads needless: until then none takes the slot. */
  isFollowed?: boolean
  isWanted: () => boolean
  /** Told in place of `start` to a read that nobody waits for any more. */
  leave: () => void
}

let holder: { since: number; isFollowed?: boolean } | null = null
let waiting: Turn[] = []
/** Runs while reads leave the slot to what may follow. */
let rest: ReturnType<typeof setTimeout> | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** One request on the wire at a time. Saves keep their order, and so do reads. */
export function acquireRequestSlot(turn: Turn) {
  waiting.push(turn)
  advance()
}

/** A save waits for what is on the wire, whoever asked for it. */
export function expectFollowUp() {
  if (holder) holder.isFollowed = true
}

function takeNext(): Turn | undefined {
  const unwanted = waiting.filter((turn) => !turn.isSave && !turn.isWanted())
  waiting = waiting.filter((turn) => !unwanted.includes(turn))
  for (const turn of unwanted) turn.leave()
  const next = waiting.find((turn) => turn.isSave) ?? waiting[0]
  waiting = waiting.filter((turn) => turn !== next)
  return next
}

function advance() {
  clearTimeout(timer)
  if (holder && Date.now() - holder.since > LONGEST_HOLD) holder = null
  if (holder) {
    if (waiting.length) timer = setTimeout(advance, holder.since + LONGEST_HOLD + 1 - Date.now())
    return
  }
  if (rest && !waiting.some((turn) => turn.isSave)) return
  endRest()
  const next = takeNext()
  if (!next) return
  const mine = { since: Date.now(), isFollowed: next.isFollowed }
  holder = mine
  next.start(() => {
    // One that was given up does not free the slot of its successor.
    if (holder !== mine) return
    holder = null
    if (mine.isFollowed) rest = setTimeout(() => (endRest(), advance()), FOLLOW_UP)
    advance()
  })
}

function endRest() {
  clearTimeout(rest)
  rest = undefined
}

let isWantedNow = () => true

/** How a read ends that left the queue. Nothing failed: who asked with `askWhile` drops it like a late reply. */
export class Unwanted extends Error {
  override name = 'Unwanted'
}

/**
 * Asks the service for something that `isWanted` may turn down while it still waits for its turn: there was
 * a later choice, or the page was left. Such a read is never sent.
 */
export function askWhile<T>(isWanted: () => boolean, ask: () => T): T {
  const before = isWantedNow
  isWantedNow = isWanted
  try {
    return ask()
  } finally {
    isWantedNow = before
  }
}

let isFirstNow = false

/** Asks for something that no save of the page can do without: it goes before other reads, as the save does. */
export function askFirst<T>(ask: () => T): T {
  isFirstNow = true
  try {
    return ask()
  } finally {
    isFirstNow = false
  }
}

/** For the call that begins at this moment. */
export const whetherWanted = () => isWantedNow
export const whetherFirst = () => isFirstNow
