const STOPS = ['button:enabled', 'input:enabled', 'textarea:enabled', 'a[href]', '[tabindex="0"]'].join()

/** What lies over a page and is answered before it. */
const LAYERS = '[role=dialog], [role=menu]'

const findOpenLayer = (): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(LAYERS)].findLast(
    (layer) => !layer.closest('[inert]') && layer.getClientRects().length,
  )

/** A sheet or a question has the focus. */
export const isFocusTaken = (): boolean => !!document.activeElement?.closest('[role=dialog]')

/**
 * Moves the focus into what has opened over the page. What is returned brings it back, but for a text field: that
 * would bring up the keyboard of a phone.
 */
export function takeFocus(dialog?: HTMLElement | null): () => void {
  const before = document.activeElement
  if (!dialog || dialog.contains(before)) return () => {}
  dialog.focus({ preventScroll: true })
  return () => {
    if (!dialog.contains(document.activeElement)) return
    if (before instanceof HTMLElement && !before.matches('input, textarea')) {
      before.focus({ preventScroll: true })
    }
  }
}

/** Escape closes what lies on top; Tab doesn't leave it, and leads into it from beneath. */
export function watchKeys(closeTopmost: () => void) {
  window.addEventListener('keydown', (event) => {
    if (event.isComposing) return
    if (event.key === 'Escape') closeTopmost()
    if (event.key !== 'Tab') return
    const here = document.activeElement
    const layer = here?.closest(LAYERS) ?? findOpenLayer()
    if (!layer) return
    const stops = [...layer.querySelectorAll<HTMLElement>(STOPS)].filter(
      (stop) => stop.getClientRects().length,
    )
    const [first, last] = [stops[0], stops.at(-1)]
    const isAtEnd = event.shiftKey ? here === first || here === layer : here === last
    if (!isAtEnd && first && layer.contains(here)) return
    event.preventDefault()
    ;(event.shiftKey ? last : first)?.focus()
  })
}
