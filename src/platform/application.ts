import { STORAGE_KEYS } from '@/config'
import { isApple, keepFieldsStill } from './device'
import { watchKeys } from './focus'
import { isOpenElsewhere } from './locks'
import { closeTopmost, firePageEvent, pressBack, topPage, type Page } from './pages'
import { watchTaps } from './taps'

/** The events of the application's life, as a phone sends them. */
export interface ApplicationEvents {
  /** Another window may have the program open already. */
  launch(isOpenElsewhere: boolean): void
  show(): void
  hide(): void
  error(error: unknown): void
  rejection(reason: unknown): void
  lastPageBack(): void
  exit(): void
}

/** One entry below the page's own catches the browser's back button. */
const BELOW = 'below'
const HERE = 'here'
/** The same, while a page is open that needs what it was opened with. */
const HERE_WITH_QUERY = 'here with a query'

export async function runApplication(events: ApplicationEvents) {
  keepFieldsStill()
  watchTaps()
  watchKeys(closeTopmost)
  window.addEventListener('error', (event) => {
    if (event.error) events.error(event.error)
  })
  window.addEventListener('unhandledrejection', (event) => events.rejection(event.reason))
  document.addEventListener('visibilitychange', () => {
    const hidden = document.visibilityState === 'hidden'
    firePageEvent(topPage(), hidden ? 'hide' : 'show')
    if (hidden) events.hide()
    else events.show()
  })
  // Also when the page is kept for the forward button: it may be thrown away without another word.
  window.addEventListener('pagehide', () => events.exit())

  // Another window of this browser signed in or out: what is open here belongs to nobody any more.
  window.addEventListener('storage', ({ key }) => {
    if (key === STORAGE_KEYS.refreshToken || key === null) location.reload()
  })

  const back = () => pressBack(() => events.lastPageBack())
  // An iPhone's back button passes over what no tap has entered, and would leave the program.
  if (isApple()) window.addEventListener('click', enterHere, { capture: true, once: true })
  else enterHere()
  window.addEventListener('popstate', (event) => {
    if (event.state === BELOW) {
      // There the entry that a tap has made is kept, and the press counts once it is reached again.
      if (isApple() && !isLeaving) return history.forward()
      enterHere()
      back()
    } else if (event.state !== HERE && event.state !== HERE_WITH_QUERY) {
      // Typed into the address bar: as good as a new launch.
      location.reload()
    } else if (isApple()) back()
  })

  events.launch(await isOpenElsewhere())
  events.show()
}

function enterHere() {
  history.replaceState(BELOW, '')
  history.pushState(HERE, '')
  // The new entry got the address of the one below, and a back that closes a sheet opens no page.
  const top = topPage()
  if (top) showAddress(top)
}

/** The address shows where the user is, and no more: what a page was opened with stays in memory. */
export function showAddress(page: Page) {
  // A blank stays a blank wherever the link is opened.
  const query = page.settings.isPublic
    ? new URLSearchParams(page.query).toString().replaceAll('+', '%20')
    : ''
  const isLost = !query && !page.settings.hasDraft && Object.keys(page.query).length > 0
  const state = isLost ? HERE_WITH_QUERY : HERE
  history.replaceState(state, '', `#/${page.route}${query && `?${query}`}`)
}

/** What the launch is asked to open. After a reload a page without its query would be another: a new form. */
export const readAddress = (): string =>
  history.state === HERE_WITH_QUERY ? '' : location.hash.replace(/^#\/?/, '')

let isLeaving = false

/** Leaves to where the user came from; a browser keeps a window open that it did not open for us. */
export function exitApplication() {
  isLeaving = true
  window.close()
  history.go(-2)
}
