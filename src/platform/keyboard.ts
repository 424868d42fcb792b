/** Tells how much of the window the on-screen keyboard covers, whenever that changes. */
export function onKeyboardHeightChange(handler: (height: number) => void) {
  const viewport = window.visualViewport
  if (!viewport) return
  let last = 0
  const read = () => {
    const covered = window.innerHeight - viewport.height * viewport.scale
    // Less than this is a browser's tool bar, not a keyboard.
    const height = covered > 80 ? Math.round(covered) : 0
    if (height !== last) handler((last = height))
  }
  viewport.addEventListener('resize', read)
}
