/**
 * Runs in the page: a test taps faster than any finger, and the program drops hurried taps that land on
 * something new. So each tap comes a second after the one before; only the second of a `dblclick` is hurried.
 */
export function takeTime() {
  let taps = 0
  addEventListener(
    'mousedown',
    (event) => {
      if (event.detail < 2) taps += 1
      Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + taps * 1000 })
    },
    true,
  )
}
