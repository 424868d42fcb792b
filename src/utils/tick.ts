/** One queued piece of work. */
interface TickTask {
  run: () => void
}

const TASK_PAUSE = 16
const IDLE_PAUSE = 40

let tasks: TickTask[] = []
let cursor = 0
let busy = 0
let started = false

/** Appends a task to the one queue; it never runs inside this call. */
export function enqueueTick(run: () => void) {
  tasks.push({ run })
}

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Work under way outside the queue: a request, a token refresh, an upload. */
export function beginBusy() {
  busy += 1
  start()
}

export function endBusy() {
  busy = Math.max(0, busy - 1)
}

function turn() {
  const task = tasks[cursor]
  if (task) {
    cursor += 1
    try {
      task.run()
    } catch (error) {
      console.error('[tick] task error:', error)
    }
  } else if (busy === 0) {
    tasks = []
    cursor = 0
  }
  setTimeout(turn, task ? TASK_PAUSE : IDLE_PAUSE)
}

function start() {
  if (started) return
  started = true
  setTimeout(turn, 0)
}

start()
