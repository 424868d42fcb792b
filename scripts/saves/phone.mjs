import { Told } from './told.mjs'

/** The clock of the phone runs faster, or waiting for half a minute would take most of the day. */
const SPEED = 10
/** No save meets midnight. */
const START = new Date('2026-03-10T12:00:00+08:00')
const OWNER = { mobile: '13800138000', password: 'abc12345' }

/** Runs in the page before the program: a fast clock, and all that is told reaches this script. */
function prepare({ speed, begin, stored }) {
  const { setTimeout: later, Date: RealDate } = window
  // One clock for every launch of a phone.
  const start = Number((localStorage.test_start ??= RealDate.now()))
  const now = () => Math.round(begin + (RealDate.now() - start) * speed)
  window.setTimeout = (work, ms = 0, ...rest) => later(work, ms / speed, ...rest)
  window.Date = class extends RealDate {
    constructor(...parts) {
      super(...(parts.length ? parts : [now()]))
    }
    static now = now
  }
  if (!localStorage.getItem('test_signed_in')) {
    localStorage.setItem('test_signed_in', '1')
    for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value)
  }
  // A new page has none of what the one before told.
  let last = ''
  const places = { toast: '[role=alert]', notice: '.save-notice', dialog: '.van-dialog' }
  const look = () => {
    const shown = Object.entries(places).flatMap(([place, selector]) =>
      [...document.querySelectorAll(selector)]
        // What slides away has been replaced already.
        .filter((box) => !box.className.includes('leave-active') && box.checkVisibility())
        .map((box) => ({ place, text: box.textContent.trim() })),
    )
    // The page that follows a document says by itself that it is saved.
    if (document.querySelector('[data-top][data-route="pages/common/doc-success"]')) {
      shown.push({ place: 'page', text: '单据已保存' })
    }
    const text = JSON.stringify(shown)
    if (text === last) return
    last = text
    const fields = document.querySelectorAll('[data-top] input')
    window.tell(
      shown,
      [...fields].map(({ value }) => value),
    )
  }
  new MutationObserver(look).observe(document, {
    ...{ subtree: true, childList: true, characterData: true },
    ...{ attributes: true, attributeFilter: ['class', 'data-top'] },
  })
}

/** A shop of its own, and the owner's phone in it. */
export class Phone {
  constructor(parts) {
    Object.assign(this, parts)
    const { page } = parts
    this.top = page.locator('.page-frame[data-top]')
    this.told = new Told()
  }

  /** `url`: the page that a tile of the home tab opens, with its query. */
  static async open(browser, load, prepareShop) {
    const { startServer } = await load('/service/http.ts')
    const { Client } = await load('/service/testing.ts')
    const { takeTime } = await load('/tests/taps.ts')
    const server = await startServer({ now: START })
    const client = new Client(server.service)
    const { accessToken, refreshToken, expiresIn: _, refreshExpiresIn: __, ...user } = await client.signIn()
    server.service.books.settings.allowNegativeStock = 1
    const url = await prepareShop(server.service.books, client)
    const tile = { name: '直达', rawName: '直达', icon: '', iconImg: '', color: '#fff', enabled: true }
    const context = await browser.newContext({
      viewport: { width: 375, height: 812 },
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
    })
    const page = await context.newPage()
    page.setDefaultTimeout(10_000)
    const phone = new Phone({
      server,
      context,
      page,
      client,
      ledger: await load('/service/ledgers/money.ts'),
    })
    await context.exposeFunction('tell', (shown, fields) => phone.told.hear(shown, fields))
    await context.addInitScript(takeTime)
    await context.addInitScript(prepare, {
      speed: SPEED,
      begin: Number(START),
      stored: {
        kivo_token: accessToken,
        kivo_refresh_token: refreshToken,
        kivo_user_info: JSON.stringify(user),
        kivo_home_guided: '1',
        kivo_home_func_cache: JSON.stringify([{ ...tile, route: `/${url}` }]),
      },
    })
    return phone
  }

  get books() {
    return this.server.service.books
  }

  get faults() {
    return this.server.service.faults
  }

  /** What has been paid on a trade document, and what is open. */
  standing(id) {
    return this.ledger.standing(this.books, this.books.trades.get(id))
  }

  route() {
    return this.top.getAttribute('data-route', { timeout: 5000 }).catch(() => '')
  }

  reach(route) {
    return this.page.locator(`.page-frame[data-top][data-route="${route}"]`).waitFor({ timeout: 6000 })
  }

  async launch(route) {
    await this.line
    await this.page.goto('about:blank')
    await this.page.goto(`${this.server.url}/#/${route}`)
    await this.reach(route)
  }

  /** The page that a tap on the home tab opens. */
  async openTile() {
    await this.launch('pages/index/index')
    await this.top.getByRole('button', { name: '直达' }).click()
  }

  async signIn() {
    await this.top.getByPlaceholder('请输入手机号').fill(OWNER.mobile)
    await this.top.getByPlaceholder('请输入密码').fill(OWNER.password)
    const agreed = this.top.getByRole('checkbox', { name: '我已阅读并同意' })
    if ((await agreed.getAttribute('aria-checked')) !== 'true') await agreed.click()
    await this.top.getByRole('button', { name: '登 录' }).click()
    await this.reach('pages/index/index')
  }

  /** The line goes now and comes back by itself. */
  async loseLine(ms) {
    await this.context.setOffline(true)
    this.line = new Promise((resolve) => setTimeout(resolve, ms)).then(() =>
      this.context.setOffline(false).catch(() => {}),
    )
  }

  /** Without a line there would be no program. */
  async reload() {
    await this.line
    // It may go in that very moment.
    await this.page.reload().catch(async () => {
      await this.line
      await this.page.reload()
    })
  }

  async close() {
    await this.context.close()
    await this.server.close()
  }
}
