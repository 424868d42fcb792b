/** How soon a second tap counts as one of the same hurried movement. */
const HURRY = 400
/** A thumb doesn't hit the same pixel twice. */
const SAME_SPOT = 30

const CONTROLS = [
  'label, button, a, input, textarea, select',
  ...['button', 'checkbox', 'menuitem', 'option', 'radio', 'switch', 'tab'].map((role) => `[role=${role}]`),
].join()

/** What lies under a finger: the control, and what it says apart from its figures. */
interface Tap {
  at: number
  x: number
  y: number
  control: Element
  words: string
}

let last: Tap | null = null
let isDropped = false

function readTap(event: MouseEvent): Tap {
  const target = event.target as Element
  // A control that is tapped fast on purpose, such as a stepper, marks itself: there every tap counts.
  const fast = target.closest('[data-every-tap]')
  const control = fast ?? target.closest(CONTROLS) ?? target
  const words = fast ? '' : (control.textContent ?? '').replace(/[\d\s]/g, '')
  return { at: event.timeStamp, x: event.clientX, y: event.clientY, control, words }
}

/** The first tap put something else under the finger: the second was not meant for it. */
const isMisled = (first: Tap, second: Tap) =>
  second.at - first.at < HURRY &&
  Math.hypot(second.x - first.x, second.y - first.y) < SAME_SPOT &&
  (second.control !== first.control || second.words !== first.words)

function refuse(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Drops a second tap that lands on what the first has just brought there, for the whole program. */
export function watchTaps() {
  const options = { capture: true }
  window.addEventListener(
    'mousedown',
    (event) => {
      const tap = readTap(event)
      isDropped = last !== null && isMisled(last, tap)
      // Refused here already, a text field doesn't take the focus.
      if (isDropped) refuse(event)
      else last = tap
    },
    options,
  )
  window.addEventListener(
    'click',
    (event) => {
      // A click without a finger, from the keyboard or from code, has no count.
      if (isDropped && event.detail > 0) refuse(event)
    },
    options,
  )
}

/** The tap under way does nothing more: leaving a field has just shown that something is to be put right. */
export const dropTap = () => void (isDropped = true)
