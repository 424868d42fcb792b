const PAUSE = 16

const tasks: Array<() => void> = []
let isRunning = false

/** Appends a task to the one queue; it never runs inside this call. Nothing wakes the phone while there is none. */
export function enqueueTick(task: () => void) {
  tasks.push(task)
  if (!isRunning) setTimeout(turn)
  isRunning = true
}

function turn() {
  const task = tasks.shift()
  isRunning = task !== undefined
  if (!task) return
  try {
    task()
  } catch (error) {
    console.error('[tick] task error:', error)
  }
  setTimeout(turn, PAUSE)
}

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
