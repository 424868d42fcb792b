import '@/platform/older-phones'
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp, type Component } from 'vue'
import { application, hasCrashedBefore } from '@/app'
import App from '@/App.vue'
import { readAddress, runApplication, showAddress } from '@/platform/application'
import { dismissQuestions } from '@/platform/feedback'
import { HttpError } from '@/platform/http'
import { explainMissingPart } from '@/platform/parts'
import { openUrl, parseUrl, relaunch, setUpPages, switchTab, type Page } from '@/platform/pages'
import Home from '@/pages/index/index.vue'
import { isFlowLeftOpen } from '@/pages/login/flow'
import Login from '@/pages/login/login.vue'
import { ENTRY_PAGE, HOME, routes, type Route } from '@/routes'
import { ServiceError } from '@/utils/request'
import { isLoggedIn } from '@/utils/session'

/** Where runs begin. All other pages come with their first use. */
const firstPages: Partial<Record<string, Component>> = { [ENTRY_PAGE]: Login, [HOME]: Home }

async function loadComponent(route: string) {
  return firstPages[route] ?? (await (await import('@/page-files')).pageFiles[`./${route}.vue`]!()).default
}

/** What the address asked for waits until the page below it stands. */
let asked = ''
let below: Route = HOME

function onTopChange(page: Page) {
  showAddress(page)
  dismissQuestions(page)
  // Whoever taps next finds the list there; if it doesn't come now, that tap asks for it again.
  import('@/page-files').catch(() => {})
  if (!asked || page.route !== below) return
  const url = asked
  asked = ''
  void (routes.get(parseUrl(url).route)?.tab === undefined ? openUrl(url) : switchTab(url))
}

setUpPages({
  findSettings: (route) => routes.get(route),
  loadComponent,
  onFailure(url, error) {
    console.error('[page] open fail', parseUrl(url).route, error)
    void explainMissingPart('页面')
  },
  onTopChange,
})

const app = createApp(App)
app.config.errorHandler = (error) => {
  // A failed call that a handler forgot to catch is a rejection, not a fault of the code.
  if (error instanceof ServiceError || error instanceof HttpError) application.rejection(error)
  else reportError(error)
}
app.mount('#app')

const address = readAddress()
void runApplication(application).then(openFirstPage)

function openFirstPage() {
  const { route, query } = parseUrl(address)
  const target = routes.get(route)
  if (target?.isPublic) return void relaunch(`/${address}`)
  const isRunLog = target?.route === 'pages/debug/log'
  const isWanted = target && target.route !== ENTRY_PAGE && !target.dialogPage && isLoggedIn()
  if (target?.hasDraft) {
    // The link by which a newcomer gets an account, or a step on the way in: phones reload a tab while the
    // SMS is read elsewhere.
    if (query.action === 'register') asked = `/${target.route}?action=register`
    else if (isFlowLeftOpen(isLoggedIn())) asked = `/${target.route}`
    if (!isLoggedIn()) below = ENTRY_PAGE
  } else if (isWanted && !(isRunLog && hasCrashedBefore())) asked = `/${target.route}`
  // The sign-in page would only pass on whoever is in.
  void relaunch(`/${isLoggedIn() ? HOME : ENTRY_PAGE}`)
}
