/** Does the work while no other window of this browser holds the name; waits for its turn. */
export function holdAlone<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (globalThis.navigator?.locks) return navigator.locks.request(name, work) as Promise<T>
  return globalThis.indexedDB ? holdDatabase(name, work) : work()
}

/**
 * Browsers give locks to secure addresses alone. Elsewhere a database stands in for one: it gets a new version only
 * once nobody else has it open, and a window that ends closes it, however it ends.
 */
async function holdDatabase<T>(name: string, work: () => Promise<T>): Promise<T> {
  const database = await openAlone(name).catch(() => null)
  try {
    return await work()
  } finally {
    database?.close()
    if (database) indexedDB.deleteDatabase(name)
  }
}

const openAlone = (name: string, version = 1): Promise<IDBDatabase> =>
  new Promise((resolve, reject) => {
    const request = indexedDB.open(name, version)
    const openNext = () => resolve(openAlone(name, version + 1))
    let isAlone = false
    request.onupgradeneeded = () => (isAlone = true)
    request.onsuccess = () => {
      if (isAlone) return resolve(request.result)
      request.result.close()
      openNext()
    }
    request.onerror = () => (request.error?.name === 'VersionError' ? openNext() : reject(request.error))
  })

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
