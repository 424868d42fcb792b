/** How soon a second tap counts as one of the same hurried movement. */
const HURRY = 400
/** A thumb doesn't hit the same pixel twice. */
const SAME_SPOT = 30

const CONTROLS = [
  'label, button, a, input, textarea, select',
  ...['button', 'checkbox', 'menuitem', 'option', 'radio', 'switch', 'tab'].map((role) => `[role=${role}]`),
].join()

interface Tap {
  at: number
  x: number
  y: number
  /** What lay there: the control, and what it said apart from its figures. */
  control: Element | null
  words: string
}

let last: Tap | null = null
let isDropped = false
let actedAt = 0

/** When the user last did anything, in epoch milliseconds. */
export const lastActed = () => actedAt

function look(x: number, y: number): Pick<Tap, 'control' | 'words'> {
  const element = document.elementFromPoint(x, y)
  // A control that is tapped fast on purpose, such as a stepper, marks itself: there every tap counts.
  const fast = element?.closest('[data-every-tap]')
  if (fast) return { control: fast, words: '' }
  const control = element?.closest(CONTROLS) ?? element
  return { control, words: (control?.textContent ?? '').replace(/[\d\s]/g, '') }
}

/** The first tap has put something else under the finger: the second was not meant for it. */
function isMisled(first: Tap, { timeStamp, clientX, clientY }: MouseEvent): boolean {
  if (timeStamp - first.at >= HURRY) return false
  if (Math.hypot(clientX - first.x, clientY - first.y) >= SAME_SPOT) return false
  const { control, words } = look(first.x, first.y)
  return control !== first.control || words !== first.words
}

function refuse(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Drops a second tap that lands on what the first has just brought there, for the whole program. */
export function watchTaps() {
  const options = { capture: true }
  for (const type of ['pointerdown', 'keydown', 'popstate']) {
    window.addEventListener(type, () => (actedAt = Date.now()), options)
  }
  window.addEventListener(
    'mousedown',
    (event) => {
      isDropped = last !== null && isMisled(last, event)
      // Refused here already, a text field doesn't take the focus.
      if (isDropped) return refuse(event)
      const { timeStamp: at, clientX: x, clientY: y } = event
      last = { at, x, y, ...look(x, y) }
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
export function dropTap() {
  isDropped = true
  // Nor does the second of a double tap: it finds another control than this one.
  if (last) last.control = null
}
