import { expect, type Locator, type Page } from '@playwright/test'
import { startServer } from '../service/http'
import { test as base } from './day'
import { takeTime } from './taps'

export type Server = Awaited<ReturnType<typeof startServer>>

export const OWNER = { mobile: '13800138000', password: 'abc12345', loginType: 1 }
/** One store, one warehouse, few rights. */
export const CLERK = { mobile: '13600136000', password: 'abc12345', loginType: 2 }

/** From its first page on the browser holds a sign-in, as after an earlier run. */
export async function signIn(page: Page, service: Server['service'], account = OWNER) {
  const { body } = await service.handle({
    method: 'POST',
    path: '/tenant/auth/login',
    values: account,
    headers: { 'mb-client-type': 'app' },
  })
  const { data } = JSON.parse(String(body)) as { data: Record<string, unknown> }
  const { accessToken, refreshToken, expiresIn: _, refreshExpiresIn: __, ...user } = data
  await page.addInitScript(
    ([token, refresh, info]) => {
      // Once: what the program stores later is its own.
      if (sessionStorage.getItem('signed-in')) return
      sessionStorage.setItem('signed-in', '1')
      localStorage.setItem('kivo_token', token!)
      localStorage.setItem('kivo_refresh_token', refresh!)
      localStorage.setItem('kivo_user_info', info!)
      localStorage.setItem('kivo_home_guided', '1')
    },
    [String(accessToken), String(refreshToken), JSON.stringify(user)],
  )
}

/** The program in a phone, on books of its own. */
export class Phone {
  constructor(
    readonly page: Page,
    readonly server: Server,
  ) {}

  get service(): Server['service'] {
    return this.server.service
  }

  /** The page that the user sees; those beneath stay in the document. */
  get top(): Locator {
    return this.page.locator('.page-frame[data-top]')
  }

  get toast(): Locator {
    return this.page.getByRole('alert')
  }

  /** What becomes of a save whose form was left. */
  get notice(): Locator {
    return this.page.locator('.save-notice:not(.save-notice-leave-active)')
  }

  async open(route = '') {
    await this.page.goto(`${this.server.url}/${route && `#/${route}`}`)
  }

  /** Begins with someone signed in, as after an earlier run, at the given page. */
  async openAs(account: typeof OWNER, route = 'pages/index/index') {
    await signIn(this.page, this.service, account)
    await this.open(route)
    await this.expectPage(route)
  }

  /** Opens a page with its query, as a tile of the user's own home grid does. */
  async openWith(url: string) {
    const tile = { name: '直达', rawName: '直达', icon: '', iconImg: '', color: '#fff', enabled: true }
    await this.page.evaluate(
      (grid) => localStorage.setItem('kivo_home_func_cache', grid),
      JSON.stringify([{ ...tile, route: `/${url}` }]),
    )
    await this.page.goto(`${this.server.url}/?${Math.random()}`)
    await this.top.getByRole('button', { name: '直达' }).click()
    await this.expectPage(url.split('?')[0]!)
  }

  async expectPage(route: string) {
    await expect(this.top).toHaveAttribute('data-route', route)
  }

  /** What somebody else sends from another counter meanwhile. */
  async sendElsewhere(path: string, values: Record<string, unknown>) {
    const headers = { 'mb-client-type': 'app' }
    const login = { method: 'POST', path: '/tenant/auth/login', values: OWNER, headers }
    const { data } = JSON.parse(String((await this.service.handle(login)).body)) as {
      data: { accessToken: string }
    }
    const authorization = `Bearer ${data.accessToken}`
    const call = { method: 'POST', path, values, headers: { ...headers, authorization } }
    expect(JSON.parse(String((await this.service.handle(call)).body))).toMatchObject({ code: 0 })
  }

  /** A user needs a moment: one that comes right after a page closed by itself is taken for an accident. */
  async back() {
    await this.page.waitForTimeout(400)
    await this.page.goBack()
    // The program has taken it, and stands where the next can come.
    await this.page.waitForFunction(() => history.state !== 'below')
  }
}

export const test = base.extend<{ phone: Phone; goods: number }>({
  /** At least so many in the catalogue: `test.use({ goods: 2000 })`. */
  goods: [0, { option: true }],
  phone: async ({ page, goods }, use) => {
    const server = await startServer({ port: 0, clientDir: process.env.CLIENT_DIR || 'dist/client', goods })
    await page.addInitScript(takeTime)
    await use(new Phone(page, server))
    // A test may end while replies that it changes are on their way.
    if (!page.isClosed()) await page.unrouteAll({ behavior: 'ignoreErrors' })
    await server.close()
  },
})

export { expect }
