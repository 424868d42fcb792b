// Saves records through the screen, each under one random fault of the service and one random act of the user, and
// compares what the user was told with the books: nothing lost unsaid, nothing doubled unsaid.
//
//   node scripts/saves-under-faults.mjs [saves=1000] [seed]
//
// PHONES=4 is how many run side by side, KIND=sale saves one kind alone.
//
// A new kind of record joins with an entry in `kinds`.
import './build.mjs'
import { chromium } from '@playwright/test'
import { createServer } from 'vite'
import { findChromium } from './browser.mjs'

const [wanted = '1000', seed = String(Date.now() % 1e6)] = process.argv.slice(2)
const PHONES = Number(process.env.PHONES) || 4
/** The clock of the phone runs faster, or waiting for half a minute would take most of the day. */
const SPEED = 10

const typeParty = (label) => async (top, name) => {
  await top.getByLabel(label).fill(name)
  await top.getByLabel('联系人').fill(`${name}的老板`)
}
const typedParty = (top) => top.getByLabel('联系人').inputValue({ timeout: 500 })
const countBy = (table, test) => (books, name) =>
  books[table].all().filter((party) => test(party, name)).length

/**
 * What is saved. `open` brings up the form from its list and may give the name by which notices call the record;
 * `fill` types something that `typed` reads again and `count` finds in the books. `calls` are the ends of the
 * addresses that save, `looks` those that are asked when nobody answered.
 */
const kinds = {
  customer: {
    list: 'pages/customer/mgr',
    form: 'pages/customer/form',
    calls: ['/customer/mgr/add'],
    looks: /\/customer\/mgr\/(list|view)$/,
    open: ({ top }) => top.getByRole('button', { name: '新增' }).first().click(),
    fill: typeParty('客户名称'),
    typed: typedParty,
    count: countBy('customers', (party, name) => party.name === name),
  },
  supplier: {
    list: 'pages/supplier/list',
    form: 'pages/supplier/form',
    calls: ['/supplier/add'],
    looks: /\/supplier\/(list|view)$/,
    open: ({ top }) => top.getByRole('button', { name: '新增' }).first().click(),
    fill: typeParty('供应商名称'),
    typed: typedParty,
    count: countBy('suppliers', (party, name) => party.name === name),
  },
  goods: {
    list: 'pages/goods/list',
    form: 'pages/goods/form',
    calls: ['/goods/mgr/add'],
    looks: /\/goods\/mgr\/(list|view)$/,
    open: ({ top }) => top.getByRole('button', { name: '新增' }).first().click(),
    async fill(top, name) {
      await top.getByLabel('商品名称').fill(name)
      await top.getByLabel('规格', { exact: true }).fill(`${name}的老板`)
      await top.getByRole('button', { name: '单位' }).click()
      await top.page().getByRole('button', { name: '瓶', exact: true }).click()
    },
    typed: (top) => top.getByLabel('规格', { exact: true }).inputValue({ timeout: 500 }),
    count: countBy('goods', (goods, name) => goods.name === name),
  },
  'customer edited': {
    list: 'pages/customer/mgr',
    form: 'pages/customer/form',
    calls: ['/customer/mgr/edit'],
    looks: /\/customer\/mgr\/view$/,
    isEdit: true,
    async open({ top }) {
      const row = top.locator('.party', { hasText: '批发价' }).first()
      const name = await row.locator('b').first().innerText()
      await row.getByRole('button', { name: '的操作' }).click()
      await top.getByRole('button', { name: '编辑' }).click()
      return name
    },
    fill: (top, name) => top.getByLabel('联系人').fill(`${name}的老板`),
    typed: typedParty,
    count: countBy('customers', (party, name) => party.contact === `${name}的老板`),
  },
}

// A sale of two goods to a walk-in customer; all are equal but for their remark.
kinds.sale = {
  list: 'pages/index/index',
  form: 'pages/sales/sale-order-add',
  calls: ['/sale-order/add'],
  looks: /\/sale-order\/(list|view)$/,
  isAlone: true,
  async open({ page }) {
    await page.getByRole('button', { name: '销售开单' }).first().click()
    return '零散客户'
  },
  async fill(top, name) {
    const page = top.page()
    await page.getByRole('button', { name: '选择商品' }).click()
    const plus = page.locator('.goods-picker').getByLabel('增加')
    await plus.nth(0).click()
    await plus.nth(1).click()
    await page.getByRole('button', { name: '选好了' }).click()
    await top.getByPlaceholder('在这里输入备注...').fill(`${name}的老板`)
  },
  typed: (top) => top.getByPlaceholder('在这里输入备注...').inputValue({ timeout: 500 }),
  count: (books, name) => books.trades.all().filter(({ remark }) => remark === `${name}的老板`).length,
}

/** What happens to the call. Delays are real time: beyond 1500 the phone has given up. */
const faults = {
  none: {},
  'reply lost': { loseReply: true },
  'reply lost late': { loseReply: true, delay: 700 },
  'connection broken': { drop: true },
  'gateway down': { status: 502 },
  'too busy': { status: 429 },
  refused: { refuse: '名称重复' },
  slow: { delay: 900 },
  'timed out but booked': { delay: 2600 },
  'token expired': { refuse: '登录已过期', code: 401 },
  'token expired, renewal fails': { refuse: '登录已过期', code: 401, renewal: { status: 429 } },
  'sign-in ended': { refuse: '登录已失效，请重新登录', code: 10010 },
}

/** What the user does after the tap. */
const acts = ['waits', 'taps twice', 'goes back', 'reloads', 'saves another', 'looks elsewhere']

let state = Number(seed) || 1
/** The same seed gives the same run, as far as the phones keep step. */
function random() {
  state = (state * 48271) % 2147483647
  return state / 2147483647
}
const pick = (list) => list[Math.floor(random() * list.length)]
const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

const vite = await createServer({
  logLevel: 'error',
  server: { middlewareMode: true, ws: false },
  appType: 'custom',
})
const { startServer } = await vite.ssrLoadModule('/service/http.ts')
const browser = await chromium.launch({ executablePath: findChromium() })
const counts = {}
let faulty = 0
let done = 0
let next = 0

function complain(text) {
  faulty += 1
  console.log(text)
}

/** Runs in the page before the program: a fast clock, and everything that is told reaches this script. */
function prepare([speed, token, refresh, user]) {
  const { setTimeout: later, Date: RealDate } = window
  // One clock for every launch of a phone.
  const start = Number((localStorage.test_start ??= RealDate.now()))
  const now = () => Math.round(start + (RealDate.now() - start) * speed)
  window.setTimeout = (work, ms = 0, ...rest) => later(work, ms / speed, ...rest)
  window.Date = class extends RealDate {
    constructor(...parts) {
      super(...(parts.length ? parts : [now()]))
    }
    static now = now
  }
  if (!localStorage.getItem('test_signed_in')) {
    localStorage.setItem('test_signed_in', '1')
    localStorage.setItem('kivo_token', token)
    localStorage.setItem('kivo_refresh_token', refresh)
    localStorage.setItem('kivo_user_info', user)
    localStorage.setItem('kivo_home_guided', '1')
  }
  let last = ''
  new MutationObserver(() => {
    const texts = [...document.querySelectorAll('[role=alert], .save-notice, .van-dialog')].map(
      (box) => box.textContent,
    )
    // The page that follows a sale says it without a toast.
    if (document.querySelector('[data-top][data-route="pages/common/doc-success"]')) texts.push('新增成功')
    const text = texts.join('\n')
    const boxes = document.querySelectorAll('.page-frame[data-top] :is(input, textarea)')
    const fields = [...boxes].map(({ value }) => value)
    if (text && text !== last) window.tell(text, fields)
    last = text
  }).observe(document, { subtree: true, childList: true, characterData: true })
}

async function openPhone() {
  const server = await startServer({ port: 0, clientDir: process.env.OUT_DIR || 'dist/client' })
  const { body } = await server.service.handle({
    method: 'POST',
    path: '/tenant/auth/login',
    values: { mobile: '13800138000', password: 'abc12345', loginType: 1 },
    headers: { 'mb-client-type': 'app' },
  })
  const { accessToken, refreshToken, expiresIn: _, refreshExpiresIn: __, ...user } = JSON.parse(body).data
  server.service.books.settings.allowNegativeStock = 1
  const context = await browser.newContext({
    viewport: { width: 375, height: 812 },
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
  })
  const told = []
  await context.exposeFunction('tell', (text, fields) => told.push({ text, fields }))
  await context.addInitScript(prepare, [SPEED, accessToken, refreshToken, JSON.stringify(user)])
  const page = await context.newPage()
  page.setDefaultTimeout(20_000)
  return { page, server, told, last: {}, top: page.locator('.page-frame[data-top]'), context }
}

const reach = ({ page }, route) =>
  page.locator(`.page-frame[data-top][data-route="${route}"]`).waitFor({ timeout: 6000 })

async function openForm(phone, kind) {
  const label = await kind.open(phone)
  await reach(phone, kind.form)
  return label
}

async function launch(phone, kind, withForm = true) {
  await phone.page.goto('about:blank')
  await phone.page.goto(`${phone.server.url}/#/${kind.list}`)
  await reach(phone, kind.list)
  return withForm ? openForm(phone, kind) : undefined
}

async function signIn({ top }) {
  await top.getByPlaceholder('请输入手机号').fill('13800138000')
  await top.getByPlaceholder('请输入密码').fill('abc12345')
  const agreed = top.getByRole('checkbox', { name: '我已阅读并同意' })
  if ((await agreed.getAttribute('aria-checked')) !== 'true') await agreed.click()
  await top.getByRole('button', { name: '登 录' }).click()
}

async function act(phone, kind, deed, name) {
  const { page, top } = phone
  await pause(random() * 250)
  if (deed === 'goes back') await page.goBack()
  if (deed === 'reloads') await page.reload()
  if (deed === 'looks elsewhere') {
    await page.goBack()
    await pause(100)
    await top
      .getByText('我的', { exact: true })
      .last()
      .click({ timeout: 2000 })
      .catch(() => {})
  }
  if (deed === 'saves another') {
    // Its own success must not be read as the one of the first.
    if ((await top.getAttribute('data-route')) === kind.form) await page.goBack()
    await reach(phone, kind.list).catch(() => launch(phone, kind, false))
    await openForm(phone, kind)
    await kind.fill(top, `${name}的邻居`)
    await top.locator('.foot-bar .button').click()
  }
}

/** Follows what the program says until nothing is open any more; answers how it ended for the user. */
async function settle(phone, kind, name, label, trail) {
  const { page, top, told } = phone
  let typedAgain = 0
  const ending = () => {
    // A toast speaks of the form below it, a notice names its record.
    const speaks = ({ text, fields }) =>
      text.includes(`「${label}」`) ||
      ((kind.isAlone || fields.includes(label)) &&
        /(?<!是否)已保存|成功|（429）|没有保存|重复|出错/.test(text))
    const { text = '' } = told.findLast(speaks) ?? {}
    if (/(?<!是否)已保存|新增成功/.test(text)) return 'saved'
    return text ? 'refused' : 'nothing'
  }
  let dropped = false
  for (let quiet = 0, turns = 0; quiet < 4; turns += 1) {
    await pause(60)
    if (turns > 700) return 'never ends'
    const route = await top.getAttribute('data-route', { timeout: 5000 }).catch(() => '')
    if (route === 'pages/login/login') {
      // The program begins with this page, too, before it knows who is signed in.
      await pause(400)
      const isThere = (await top.getAttribute('data-route').catch(() => '')) === route
      if (isThere && !(await page.locator('.feedback').count())) {
        trail.push('signs in')
        await signIn(phone)
        await reach(phone, 'pages/index/index')
      }
      quiet = 0
      continue
    }
    // A dialog tells of a refusal.
    const dialog = page.locator('.van-dialog', { hasText: '保存失败' })
    if (await dialog.count()) {
      told.push({ text: '没有保存', fields: [label] })
      await dialog
        .getByRole('button')
        .last()
        .click({ timeout: 1500 })
        .catch(() => {})
      await pause(300)
      quiet = 0
      continue
    }
    const notice = page.locator('.save-notice')
    const text = (await notice.count()) ? await notice.innerText({ timeout: 500 }).catch(() => '') : ''
    const kept = await page.evaluate(
      () => Object.keys(localStorage).filter((key) => key.includes('kept_save')).length,
    )
    if (text && !text.includes('正在确认')) {
      const isMine = text.includes(`「${label}」`)
      const goes = random() < 0.6
      const button = notice.getByRole('button').nth(goes ? 1 : 0)
      const choice = await button.innerText({ timeout: 500 }).catch(() => '')
      if (
        !choice ||
        !(await button.click({ timeout: 1500 }).then(
          () => true,
          () => false,
        ))
      )
        continue
      trail.push(choice)
      if (choice === '放弃') {
        await page
          .getByRole('button', { name: '放弃' })
          .last()
          .click({ timeout: 700 })
          .catch(() => {})
        if (isMine) dropped = true
      }
      if (choice === '返回修改' && isMine) {
        await reach(phone, kind.form)
        // The record that is edited is read again first.
        await top.locator('.foot-bar .button').waitFor()
        const typed = await kind.typed(top)
        if (typed !== `${name}的老板`) return `typed text lost: ${typed}`
        await top.locator('.foot-bar .button').click()
        dropped = false
      }
      quiet = 0
      continue
    }
    const button = top.locator('.foot-bar .button')
    const isForm = route === kind.form
    const isBusy = isForm && (await button.isDisabled({ timeout: 300 }).catch(() => false))
    if (kept || text || isBusy) {
      quiet = 0
      continue
    }
    // The form is open again after a refusal: half of the users try once more.
    const isFilled = isForm && (await kind.typed(top).catch(() => '')) !== ''
    if (isFilled && !typedAgain++ && ending() !== 'saved' && random() < 0.5) {
      trail.push('saves again')
      told.length = 0
      dropped = false
      await button.click()
      quiet = 0
      continue
    }
    quiet += 1
  }
  return dropped && ending() !== 'saved' ? 'dropped' : ending()
}

async function save(phone, number, trail) {
  const { server, told, top } = phone
  const kindName = process.env.KIND || pick(Object.keys(kinds))
  const kind = kinds[kindName]
  const faultName = pick(Object.keys(faults))
  const isAlone = kind.isEdit || kind.isAlone || faultName === 'sign-in ended'
  const deed = pick(isAlone ? acts.filter((act) => act !== 'saves another') : acts)
  const { books } = server.service
  // Some records are truly equal to one that is there already.
  const last = phone.last[kindName]
  const name = last && !isAlone && random() < 0.15 ? last : `第${number}号`
  const before = kind.count(books, name)
  const { renewal, ...fault } = faults[faultName]
  trail.push(kindName, faultName, deed, ...(before ? ['an equal one'] : []))

  server.service.faults.clear()
  const label = (await launch(phone, kind)) ?? name
  await kind.fill(top, name)
  for (const call of kind.calls) server.service.faults.add(call, fault)
  if (renewal) server.service.faults.add('/auth/refresh', renewal)
  // Looks fail too, now and then.
  if (random() < 0.3) server.service.faults.add(kind.looks, { status: 503 }, 2)
  // A tap on what has only just come under the finger counts for nothing.
  await pause(450)
  told.length = 0
  const button = top.locator('.foot-bar .button')
  await (deed === 'taps twice' ? button.dblclick() : button.click())
  await act(phone, kind, deed, name)
  const ending = await settle(phone, kind, name, label, trail)

  const booked = kind.count(books, name) - before
  if (booked) phone.last[kindName] = name
  const should = ending === 'saved' ? 1 : 0
  let verdict = 'right'
  if (!['saved', 'refused', 'dropped'].includes(ending))
    verdict = ending === 'nothing' ? 'nothing said' : ending
  else if (booked > should) verdict = booked > 1 ? 'doubled' : 'booked, but told otherwise'
  else if (booked < should) verdict = 'lost, but told otherwise'
  const neighbours = kind.count(books, `${name}的邻居`)
  if (deed === 'saves another' && !neighbours) verdict = `the other one: ${neighbours}`
  counts[verdict] = (counts[verdict] ?? 0) + 1
  if (verdict !== 'right') {
    complain(
      `${name} ${verdict} (${ending}, booked ${booked}): ${trail.join(', ')} | ${told.map(({ text }) => text).join(' / ')}`,
    )
  }
}

async function work() {
  let phone = await openPhone()
  while (next < Number(wanted)) {
    const number = ++next
    const trail = []
    try {
      await save(phone, number, trail)
    } catch (error) {
      counts.broken = (counts.broken ?? 0) + 1
      complain(`第${number}号 ${trail.join(', ')} ${String(error).split('\n').slice(0, 3).join(' ')}`)
      await phone.context.close()
      await phone.server.close()
      phone = await openPhone()
    }
    if (++done % 50 === 0) console.log(`${done} saves`, JSON.stringify(counts))
  }
  await phone.context.close()
  await phone.server.close()
}

console.log(`${wanted} saves, seed ${seed}`)
await Promise.all(Array.from({ length: PHONES }, work))
await browser.close()
await vite.close()
console.log(JSON.stringify(counts))
process.exit(faulty ? 1 : 0)
