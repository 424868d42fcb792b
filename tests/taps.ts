/**
 * Runs in the page: a test taps faster than any finger, and the program drops hurried taps that land on
 * something new. So each tap comes a second after the one before, whatever the clock of the test says; only
 * the second of a `dblclick` is hurried.
 */
export function takeTime() {
  let time = 0
  addEventListener(
    'mousedown',
    (event) => {
      time += event.detail < 2 ? 1000 : 100
      Object.defineProperty(event, 'timeStamp', { value: time })
    },
    true,
  )
}
