import { inject, onBeforeMount, ref, shallowReactive, watch, type Component, type InjectionKey } from 'vue'
import { savesData } from './device'

/** What the route table says of a page. */
export interface PageSettings {
  route: string
  /** Back on this page asks to leave the application. */
  isQuit?: boolean
  /** Place in the tab bar. */
  tab?: number
  /** Lies over the page that opened it, which stays visible. */
  dialogPage?: boolean
  /** The page scrolls areas of its own. */
  disableScroll?: boolean
  /** Fills itself from a draft when it is opened again without its query. */
  hasDraft?: boolean
  /** Opened from outside: keeps its query in the address and needs no sign-in. */
  isPublic?: boolean
}

type PageEvent = 'ready' | 'show' | 'hide' | 'unload'

/** One open page. It keeps its query and its state for its whole life. */
export interface Page {
  key: number
  route: string
  query: Readonly<Record<string, string>>
  settings: PageSettings
  component: Component
  /** The page's root element, once it is laid out. */
  element?: HTMLElement
  handlers: Record<PageEvent, Array<() => void>>
}

export const pageKey: InjectionKey<Page> = Symbol('page')

/** `stack` is what back walks through; `tabs` are the tab pages opened so far, kept until a relaunch. */
const state = shallowReactive({ stack: [] as Page[], tabs: [] as Page[] })

let findSettings: (route: string) => PageSettings | undefined = () => undefined
let loadComponent: (route: string) => Promise<Component> = () => Promise.reject(new Error('no pages'))
let onFailure: (url: string, error: unknown) => void = () => {}
let onTopChange: (page: Page) => void = () => {}
let lastKey = 0

export function setUpPages(options: {
  findSettings: typeof findSettings
  loadComponent: typeof loadComponent
  onFailure: typeof onFailure
  onTopChange: typeof onTopChange
}) {
  ;({ findSettings, loadComponent, onFailure, onTopChange } = options)
}

/** Every mounted page, in the order in which they lie over each other. */
export const mountedPages = (): Page[] => [
  ...state.tabs.filter((page) => !state.stack.includes(page)),
  ...state.stack,
]
export const pageStack = (): readonly Page[] => state.stack
export const topPage = (): Page | undefined => state.stack[state.stack.length - 1]

/** A dialog page leaves the one below it in sight. */
export function isPageVisible(page: Page): boolean {
  const place = state.stack.indexOf(page)
  return place >= 0 && state.stack.slice(place + 1).every((above) => above.settings.dialogPage)
}

export function parseUrl(url: string): { route: string; query: Record<string, string> } {
  const [path = '', ...rest] = url.replace(/^\//, '').split('?')
  const query: Record<string, string> = {}
  for (const pair of rest.join('?').split('&')) {
    const at = pair.indexOf('=')
    if (at > 0) query[decode(pair.slice(0, at))] = decode(pair.slice(at + 1))
  }
  return { route: path, query }
}

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

export function firePageEvent(page: Page | undefined, event: PageEvent) {
  for (const handler of page?.handlers[event] ?? []) {
    try {
      handler()
    } catch (error) {
      // One page's fault must not keep the stack from moving on.
      reportError(error)
    }
  }
}

/** A page was asked for and has not come yet. */
export const isPageComing = ref(false)

async function createPage(url: string): Promise<Page> {
  const { route, query } = parseUrl(url)
  const settings = findSettings(route)
  if (!settings) throw new Error(`no page ${route}`)
  isPageComing.value = true
  const component = await loadComponent(route).finally(() => (isPageComing.value = false))
  const handlers: Page['handlers'] = { ready: [], show: [], hide: [], unload: [] }
  return { key: ++lastKey, route, query, settings, component, handlers }
}

interface Move {
  kind: 'open' | 'replace' | 'relaunch' | 'tab' | 'back'
  url: string
  /** The user has gone elsewhere while the page was on its way: it must not come up over that. */
  isOvertaken: boolean
}

/** Moves run one after the other: a page that is still being fetched is in place before the next opens. */
let moves = Promise.resolve(true)
let waiting: Move | null = null

function move(kind: Move['kind'], url: string, work: (mine: Move) => Promise<void> | void): Promise<boolean> {
  // A second tap while the page is on its way would open it twice: it waits for the same one.
  if (waiting?.kind === kind && waiting.url === url && kind !== 'back') return moves
  if (waiting?.kind === 'open' && (kind === 'open' || kind === 'tab')) waiting.isOvertaken = true
  const mine = { kind, url, isOvertaken: false }
  waiting = mine
  const done = moves.then(async () => {
    if (mine.isOvertaken) return false
    try {
      await work(mine)
      const top = topPage()
      if (top) onTopChange(top)
      return !mine.isOvertaken
    } catch (error) {
      if (!mine.isOvertaken) onFailure(url, error)
      return false
    } finally {
      if (waiting === mine) waiting = null
    }
  })
  moves = done
  return done
}

function close(pages: Page[]) {
  for (const page of [...pages].toReversed()) firePageEvent(page, 'unload')
}

/**
 * Fetches pages that will likely be opened, one after the other, so that they open at the first tap. A phone
 * that saves data fetches what is opened.
 */
export async function preparePages(urls: string[]) {
  if (savesData()) return
  for (const url of urls) await loadComponent(parseUrl(url).route).catch(() => {})
}

/** Opens a page over the present one. */
export function openUrl(url: string): Promise<boolean> {
  return move('open', url, async (mine) => {
    const page = await createPage(url)
    if (page.settings.tab !== undefined) throw new Error(`${page.route} is a tab page`)
    if (mine.isOvertaken) return
    if (!page.settings.dialogPage) firePageEvent(topPage(), 'hide')
    state.stack = [...state.stack, page]
  })
}

/** Opens a page in place of the present one. */
export function replaceUrl(url: string): Promise<boolean> {
  return move('replace', url, async () => {
    const page = await createPage(url)
    const top = topPage()
    if (top) close([top])
    state.tabs = state.tabs.filter((tab) => tab !== top)
    state.stack = [...state.stack.slice(0, -1), page]
    if (page.settings.tab !== undefined) state.tabs = [...state.tabs, page]
  })
}

/** Closes everything, tab pages included, and starts with this page. */
export function relaunch(url: string): Promise<boolean> {
  return move('relaunch', url, async () => {
    const page = await createPage(url)
    close(mountedPages())
    state.tabs = page.settings.tab === undefined ? [] : [page]
    state.stack = [page]
  })
}

/** Shows a tab page, as it was left when it was open before, and closes all that lay over the tabs. */
export function switchTab(url: string): Promise<boolean> {
  return move('tab', url, async () => {
    const { route } = parseUrl(url)
    const known = state.tabs.find((tab) => tab.route === route)
    const page = known ?? (await createPage(url))
    if (page.settings.tab === undefined) throw new Error(`${route} is no tab page`)
    const top = topPage()
    if (top === page) return
    close(state.stack.filter((open) => !state.tabs.includes(open)))
    if (top && state.tabs.includes(top)) firePageEvent(top, 'hide')
    if (!known) state.tabs = [...state.tabs, page]
    state.stack = [page]
    if (known) firePageEvent(page, 'show')
  })
}

function closeTop(count: number) {
  const left = Math.max(1, state.stack.length - count)
  const closing = state.stack.slice(left)
  if (!closing.length) return
  close(closing)
  state.stack = state.stack.slice(0, left)
  if (!closing.every((page) => page.settings.dialogPage)) firePageEvent(topPage(), 'show')
}

/** Goes back by that many pages; the first page stays. */
export const goBack = (count = 1): Promise<boolean> => move('back', '', () => closeTop(count))

let closedItselfAt = -Infinity

/** Closes this very page if it is still on top when its turn comes (a reply that comes late must not close another). */
export async function closePage(page: Page): Promise<boolean> {
  if (topPage() === page) closedItselfAt = Date.now()
  let isOnTop = false
  await move('back', '', () => {
    isOnTop = topPage() === page
    closedItselfAt = isOnTop ? Date.now() : -Infinity
    if (isOnTop) closeTop(1)
  })
  return isOnTop
}

/** Pages that are still on their way have come. */
async function settled() {
  for (let last; last !== moves;) await (last = moves)
}

/** A page has closed by itself just before the finger came down: its back was not meant for the one below. */
export const isBackTooLate = (): boolean => Math.abs(Date.now() - closedItselfAt) < 400

/**
 * For a reply that opens something: waits while another page lies over this one, or is about to, so that
 * nothing comes up there. False when the page was closed meanwhile, and with it what the user wanted.
 */
export async function whenOnTop(page: Page): Promise<boolean> {
  for (;;) {
    await settled()
    if (topPage() === page) return true
    if (!mountedPages().includes(page)) return false
    await new Promise<void>((resolve) => watch(mountedPages, () => resolve(), { once: true }))
  }
}

// --- What a page asks of the stack, called in its setup ---

/** The page that this component belongs to. */
export function usePage(): Page {
  const page = inject(pageKey)
  if (!page) throw new Error('not inside a page')
  return page
}

/** Runs before the first rendering, with the page's own query. */
export function onPageLoad(handler: (query: Readonly<Record<string, string>>) => void) {
  const page = usePage()
  onBeforeMount(() => handler(page.query))
}

const register = (event: PageEvent) => (handler: () => void) => void usePage().handlers[event].push(handler)

/** The page has been laid out for the first time. */
export const onPageReady = register('ready')
/** The page is on top: opened, returned to, or the application came to the front. */
export const onPageShow = register('show')
export const onPageHide = register('hide')
export const onPageUnload = register('unload')

// --- Back ---

let backGuards: Array<{ onBack: () => void; page?: Page }> = []

/**
 * While something lies over the page (a sheet, a dialog), a back press closes that first. What belongs to
 * one page waits while another lies on top.
 */
export function holdBack(onBack: () => void, page?: Page): () => void {
  const guard = { onBack, page }
  backGuards.push(guard)
  return () => void (backGuards = backGuards.filter((held) => held !== guard))
}

/** Closes what lies on top of the page; false when nothing does. */
export function closeTopmost(): boolean {
  const guard = backGuards.findLast((held) => !held.page || held.page === topPage())
  guard?.onBack()
  return guard !== undefined
}

/** The phone's back key or the browser's back button. `onLast` runs when there is nothing to go back to. */
export function pressBack(onLast: () => void) {
  if (isBackTooLate()) return
  // Back while a page is on its way means that one.
  if (waiting?.kind === 'open') return void (waiting.isOvertaken = true)
  if (closeTopmost()) return
  if (state.stack.length < 2 || topPage()?.settings.isQuit) return onLast()
  void goBack()
}
