/** Does the work while no other window of this browser holds the name; waits for its turn. */
export const holdAlone = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  globalThis.navigator?.locks ? (navigator.locks.request(name, work) as Promise<T>) : work()

const WINDOW = 'window'

/** Whether another window of this browser has the program open. From now on this one counts, too. */
export async function isOpenElsewhere(): Promise<boolean> {
  if (!navigator.locks) return false
  try {
    // The start doesn't wait long for it.
    const late = new Promise<null>((resolve) => setTimeout(resolve, 300, null))
    const known = await Promise.race([navigator.locks.query(), late])
    beKnown()
    window.addEventListener('pageshow', ({ persisted }) => persisted && beKnown())
    return known?.held?.some(({ name }) => name === WINDOW) ?? false
  } catch {
    return false
  }
}

/** Until the page is left: a browser keeps none for its forward button that holds a lock. */
function beKnown() {
  const left = new Promise((resolve) => window.addEventListener('pagehide', resolve, { once: true }))
  navigator.locks.request(WINDOW, { mode: 'shared' }, () => left).catch(() => {})
}
