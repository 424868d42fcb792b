/*
 * Drives the login pages in a browser against a service that the tests can steer: by password, by
 * SMS code, by the carrier's sign-in and through the demo account, along with registration and
 * password reset. Each test starts from the phone fixture, acts on the page as a user would and
 * then looks at the toast, the page it landed on, the browser's storage or the service's own
 * records. Faults are laid on an address before the click that calls it, so that refusals, delays
 * and lost replies come at a known moment. Waits for a request or response are likewise set up
 * before the action that causes them.
 */
import type { Page } from '@playwright/test'
import { CLERK, expect, OWNER, test, type Phone } from './fixtures'

/**
 * This is a click and not a check, so it flips the box: call it once for each freshly loaded login
 * page. After a reload the tests call it again.
 */
const agree = ({ top }: Phone) => top.getByRole('checkbox', { name: '我已阅读并同意' }).click()

/**
 * Expects the login page to be open. When the password is left out, a default that fits the
 * accounts is typed; a falsy one skips the second box and leaves its content as it was.
 */
async function fill({ top }: Phone, mobile: string, password = 'abc12345') {
  await top.getByPlaceholder('请输入手机号').fill(mobile)
  if (password) await top.getByPlaceholder('请输入密码').fill(password)
}

/** Counts the calls that a page makes to an address. */
function countCalls(page: Page, path: string) {
  // The array is handed out at once and goes on filling while the page lives, across reloads too,
  // so callers keep it and read it at the end. A request with no body still adds an entry, which
  // keeps the length equal to the number of calls.
  const calls: string[] = []
  page.on('request', (request) => request.url().includes(path) && calls.push(request.postData() ?? ''))
  return calls
}

/**
 * Call it only once a sign-in has reached the home page: before that the key may not be there, and
 * parsing undefined throws inside the page.
 */
const readUser = (page: Page) =>
  page.evaluate(() => JSON.parse(localStorage.kivo_user_info) as { tenantId: number; mobile: string })

test('signs in once the terms are agreed to, and remembers the number alone', async ({ phone }) => {
  const { top, page, toast } = phone
  // Listening starts before the page opens, so the total checked near the end covers the whole
  // test.
  const logins = countCalls(page, '/auth/login')
  await phone.open()
  // A space and the first ten digits make eleven characters, as many as a full mobile number has.
  // A check of the bare length would let this pass.
  await fill(phone, ` ${OWNER.mobile.slice(0, 10)}`, '')
  await top.getByRole('button', { name: '登 录' }).click()
  // The number is already wrong here, yet the terms are what the page speaks of: they are checked
  // first, and the number only after the box is ticked.
  await expect(toast).toHaveText(/^请先同意用户协议和隐私/)
  await agree(phone)
  await top.getByRole('button', { name: '登 录' }).click()
  await expect(toast).toHaveText('请输入正确的手机号')

  await fill(phone, OWNER.mobile, 'falsch99')
  await top.getByRole('button', { name: '登 录' }).click()
  await expect(toast).toHaveText('手机号或密码错误')
  // A refused password stays in its box, so that the user can mend it instead of typing it anew.
  await expect(top.getByPlaceholder('请输入密码')).toHaveValue('falsch99')

  // The page has to show the service's own words for a refusal it has no text for. The sign-in
  // further down must succeed with nothing cleared in between, so the test counts on this fault
  // being used up by one call.
  phone.service.faults.add('/auth/login', { refuse: '账号在别处受限', code: 61 })
  await top.getByRole('button', { name: '登 录' }).click()
  await expect(toast).toHaveText('账号在别处受限')

  await fill(phone, OWNER.mobile)
  await top.getByRole('checkbox', { name: '记住账号' }).click()
  const button = top.locator('.submit')
  await button.click()
  await expect(toast).toHaveText('登录成功')
  // With force, Playwright skips its check that the button can be clicked, so this second tap is
  // tried even while the page is leaving. It must not send another sign-in.
  await button.click({ force: true })
  await phone.expectPage('pages/index/index')
  // The three are the wrong password, the refusal by the service and the success. The unticked
  // terms and the short number were stopped in the page, and the second tap added nothing.
  expect(logins).toHaveLength(3)
  // The storage is searched as one string, so a password kept under any key would be found, not
  // just one beside the remembered number.
  const stored = await page.evaluate(() => JSON.stringify(localStorage))
  expect(stored).toContain('kivo_login_remember')
  expect(stored).not.toContain(OWNER.password)

  // The next launch goes straight home; a page typed into the address opens over it.
  await phone.open('pages/mine/help')
  await phone.expectPage('pages/mine/help')
  await phone.back()
  await phone.expectPage('pages/index/index')
})

test('a number of two shops asks which one', async ({ phone }) => {
  await phone.open()
  await agree(phone)
  await fill(phone, '13900139000')
  await phone.top.getByRole('button', { name: '登 录' }).click()
  await expect(phone.page.getByText('该手机号关联多个租户，请选择')).toBeVisible()
  // Closing the choice must leave the login page usable: the next click has to bring up the same
  // question again.
  await phone.page.getByRole('button', { name: '取消' }).click()
  await phone.top.getByRole('button', { name: '登 录' }).click()
  await phone.page.getByRole('button', { name: '云杉礼品店' }).click()
  await phone.expectPage('pages/index/index')
  // The tenant is read from what the browser stored and looked up in the service, which shows that
  // the session belongs to the shop that was tapped and not merely that its name was on a button.
  const { tenantId } = await readUser(phone.page)
  expect(phone.service.world.tenants.get(tenantId)?.shop.name).toBe('云杉礼品店')
})

test('of two ways in, the first that succeeds counts', async ({ phone }) => {
  const { top, service, page } = phone
  // The delays fix the order of the answers: the password sign-in comes back after about 500 ms,
  // the demo after about 1500 ms, although the two are clicked one right after the other.
  service.faults.add('/auth/login', { delay: 500 })
  service.faults.add('/trial/login', { delay: 1500 })
  await phone.open()
  await agree(phone)
  await fill(phone, OWNER.mobile)
  // The promise is made before the clicks and awaited much later, once the first token has been
  // read. Made after the click, it could miss the answer.
  const demo = page.waitForResponse('**/trial/login')
  await top.getByRole('button', { name: '登 录' }).click()
  await top.getByRole('button', { name: '免费体验' }).click()
  await phone.expectPage('pages/index/index')
  const readToken = () => page.evaluate(() => localStorage.kivo_refresh_token as string)
  const token = await readToken()
  await demo
  // Nothing signals that a late answer was ignored. The page gets 300 ms to act on it wrongly, and
  // only then does comparing the tokens prove something.
  await page.waitForTimeout(300)
  expect(await readToken()).toBe(token)
})

test('the demo account needs no number; home opens even when no more files come', async ({ phone }) => {
  const { top, toast, page } = phone
  const demo = top.getByRole('button', { name: '免费体验' })
  await phone.open()
  await demo.click()
  await expect(toast).toHaveText(/^请先同意/)
  await agree(phone)
  // The block begins after the login page is up and before the sign-in, so whatever home would
  // still have to fetch from there fails. Home can open only with what the page already holds.
  await page.route('**/assets/*', (route) => route.abort())
  // Half a second keeps the sign-in pending long enough to look at the toast while the indicator
  // is shown.
  phone.service.faults.add('/trial/login', { delay: 500 })
  await demo.click()
  // What was told before doesn't lie over the indicator.
  await expect(toast).toHaveClass(/at-bottom/)
  await expect(toast).toHaveText('已进入体验模式')
  await phone.expectPage('pages/index/index')
})

/**
 * The steps shared by code sign-in, registration and password reset. It begins on the phone number
 * screen and returns only when the code screen is there, so callers can type the code straight
 * away without picking a field.
 */
async function askForCode(phone: Phone, mobile: string) {
  await phone.expectPage('pages/login/verify-phone')
  await phone.top.getByPlaceholder('请输入手机号').fill(mobile)
  await phone.top.getByRole('button', { name: '获取验证码' }).click()
  await phone.expectPage('pages/login/verify-code')
}

test('five wrong codes send the user back; the right one signs in', async ({ phone }) => {
  const { page, top } = phone
  await phone.open()
  await agree(phone)
  await top.getByRole('button', { name: '验证码登录' }).click()
  await askForCode(phone, OWNER.mobile)
  // Four of the five wrong tries happen here, leaving 4, 3, 2 and 1; the fifth follows the loop
  // and ends the code. Each round types a space and a hyphen among the digits, and it still counts
  // as the six digits 123456. Waiting for the new remainder keeps the next round from typing into
  // a try that is still being checked.
  for (const left of [4, 3, 2, 1]) {
    await page.keyboard.type('1 2-3456')
    await expect(top).toContainText(`还可尝试 ${left} 次`)
    await expect(top).toContainText('验证码错误，请重新输入')
  }
  await page.keyboard.type('123456')
  await expect(page.getByText('尝试次数过多')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await phone.expectPage('pages/login/verify-phone')
  await top.getByRole('button', { name: '获取验证码' }).click()
  // Being sent back doesn't lift the wait between two codes: asking again at once is refused with
  // the seconds that remain.
  await expect(top.locator('.problem')).toContainText('秒后再试')

  // Neither the number nor the code stands in the address or the log.
  await page.clock.install({ time: Date.now() + 61_000 })
  // The page's clock now stands 61 seconds ahead, so the wait that was refused a moment ago is
  // over without the test sitting through it.
  await top.getByRole('button', { name: '获取验证码' }).click()
  // With the clock installed, timers in the page are moved on by hand. Running it forward fires
  // those that fall due, among them any that the change of page hangs on.
  await page.clock.runFor(500)
  await phone.expectPage('pages/login/verify-code')
  // The pattern ends right after the page's path, so a number or code appended as a query would
  // fail it.
  expect(page.url()).toMatch(/#\/pages\/login\/verify-code$/)
  await top.getByRole('button', { name: '测试模式' }).click()
  await page.clock.runFor(2000)
  await phone.expectPage('pages/index/index')
  const log = await page.evaluate(() => localStorage.getItem('__dbg_log_cur'))
  expect(log).not.toContain(phone.service.world.smsCode)
})

test('a link leads a newcomer to a company of their own', async ({ phone }) => {
  const { page, top, toast, service } = phone
  await phone.open('pages/login/verify-phone?action=register')
  await expect(top.getByRole('heading')).toHaveText('注册账号')
  // Typed with the country code and spaces, as a pasted number may be. Further down the stored
  // number must be the bare 13312345678.
  await askForCode(phone, '+86 133 1234 5678')
  await page.keyboard.type(service.world.smsCode)
  await phone.expectPage('pages/login/set-password')
  await top.getByPlaceholder('公司名称').fill('蓝海文具')
  await top.getByPlaceholder('请输入密码').fill('neuesWort77')
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toHaveText('注册成功')
  await phone.expectPage('pages/index/index')
  const { tenantId, mobile } = await readUser(page)
  expect(mobile).toBe('13312345678')
  expect(service.world.tenants.get(tenantId)?.shop.name).toBe('蓝海文具')

  // What he tries first says what comes before it.
  await page.getByRole('button', { name: '知道了' }).click()
  await top.getByRole('button', { name: '销售开单' }).click()
  await top.getByRole('button', { name: '选择商品' }).click()
  await expect(top).toContainText('还没有商品，请先到「商品」里新增')
})

test('a tab that the phone reloads while the SMS is read goes on where it was', async ({ phone }) => {
  const { page, top, toast, service } = phone
  // A reload wipes what the page holds in memory. Each of the three screens is reloaded in turn,
  // so the purpose, the number, the running wait and the company's name must all have been put
  // where a reload doesn't reach.
  await phone.open('pages/login/verify-phone?action=register')
  await phone.expectPage('pages/login/verify-phone')
  await page.reload()
  await expect(top.getByRole('heading')).toHaveText('注册账号')
  await askForCode(phone, '13312345678')
  await page.reload()
  await phone.expectPage('pages/login/verify-code')
  // The number is shown with its first three and last two digits: 13312345678 becomes 133****78.
  await expect(top).toContainText('+86 133****78')
  await expect(top).toContainText('秒后可重新发送')
  // Typed on a keyboard that was left in full width.
  await page.keyboard.insertText(
    service.world.smsCode.replace(/\d/g, (digit) => '０１２３４５６７８９'[+digit]!),
  )
  await phone.expectPage('pages/login/set-password')
  await top.getByPlaceholder('公司名称').fill('蓝海文具')
  await page.reload()
  await phone.expectPage('pages/login/set-password')
  // The name is kept over the reload. The password is typed afterwards, and the test doesn't ask
  // for it to be remembered.
  await expect(top.getByPlaceholder('公司名称')).toHaveValue('蓝海文具')
  await top.getByPlaceholder('请输入密码').fill('neuesWort77')
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toHaveText('注册成功')
  await phone.expectPage('pages/index/index')

  // Whoever is in already gets his further company by the same link.
  await phone.open('pages/login/verify-phone?action=register')
  // Although somebody is signed in, the link must open the registration and not be turned away to
  // home.
  await expect(top.getByRole('heading')).toHaveText('注册账号')
})

test('a reloaded code sign-in of a clerk stays one, also after a try to reset the password', async ({
  phone,
}) => {
  const { page, top } = phone
  await phone.open()
  // The clerk's mode is chosen first, then a password reset is begun with the owner's number and
  // left again by two steps back. What the reset noted down must not colour the code sign-in that
  // follows.
  await top.getByText('员工登录').click()
  await top.getByText('忘记密码').click()
  await askForCode(phone, OWNER.mobile)
  await phone.back()
  await phone.back()
  await phone.expectPage('pages/login/login')
  await agree(phone)
  await top.getByRole('button', { name: '验证码登录' }).click()
  // This heading tells the purposes apart: a reset would read 找回密码 here. It is checked before and
  // after the reload, since the screen may take its purpose from different places in the two
  // cases.
  await expect(top.getByRole('heading')).toHaveText('验证手机号')
  await page.reload()
  await expect(top.getByRole('heading')).toHaveText('验证手机号')
  await askForCode(phone, CLERK.mobile)
  // Landing on home is the proof. Had the purpose of the reset lingered, the right code would lead
  // to the screen for a new password.
  await page.keyboard.type('246810')
  await phone.expectPage('pages/index/index')
})

test('a registration whose reply got lost makes one company, also on the second try', async ({ phone }) => {
  const { page, top, toast, service } = phone
  await phone.open('pages/login/verify-phone?action=register')
  await askForCode(phone, '13312345678')
  // A failure leaves a way on.
  service.faults.add('/sms/verify', { status: 502 })
  await page.keyboard.type(service.world.smsCode)
  // After the failed check the code needn't be typed again; the button sends the one already
  // entered.
  await top.getByRole('button', { name: '继 续' }).click()
  await phone.expectPage('pages/login/set-password')
  await top.getByPlaceholder('公司名称').fill('蓝海文具')
  await top.getByPlaceholder('请输入密码').fill('neuesWort77')
  // The two faults work together. The registration is carried out but its reply never arrives, and
  // a sign-in that could reveal this is dropped as well, so the first press can only end in the
  // network message.
  service.faults.add('/auth/register', { loseReply: true })
  service.faults.add('/auth/login', { drop: true })
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toContainText('网络异常')
  // By now the company exists. The same press must find its way into it instead of founding
  // another, and still report success.
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toHaveText('注册成功')
  await phone.expectPage('pages/index/index')
  // Counted by name in the service's own records, since the browser would look the same with one
  // company or two. The stored tenant must then be that single one.
  const companies = [...service.world.tenants.values()].filter(({ shop }) => shop.name === '蓝海文具')
  expect(companies).toHaveLength(1)
  expect((await readUser(page)).tenantId).toBe(companies[0]!.tenantId)
})

test('a short wait for the next code counts down, for its own number alone', async ({ phone }) => {
  const { page, top } = phone
  // Installed before the page opens, so that its timers run on this clock from the start and the
  // test can move them.
  await page.clock.install()
  await phone.open('pages/login/verify-phone?action=register')
  await page.clock.runFor(1000)
  await askForCode(phone, '13312345678')
  await page.clock.runFor(1000)
  await phone.expectPage('pages/login/verify-code')
  await phone.back()
  await phone.expectPage('pages/login/verify-phone')
  await top.getByRole('button', { name: '获取验证码' }).click()
  const problem = top.locator('.problem')
  // The last digit is left open, as a moment more or less may have passed. Fifteen seconds later
  // the forties are expected: from 58, say, 43 remain. A text that stood still would fail there.
  await expect(problem).toHaveText(/^发送太频繁，请5\d秒后再试$/)
  await page.clock.runFor(15_000)
  await expect(problem).toHaveText(/^发送太频繁，请4\d秒后再试$/)
  await top.getByPlaceholder('请输入手机号').fill('13312345679')
  // The wait belongs to the number that was sent a code. Changing its last digit takes the message
  // away at once, without another press of the button.
  await expect(problem).toHaveCount(0)
})

test('a late answer waits until the agreements are read', async ({ phone }) => {
  const { top, page, service } = phone
  await phone.open()
  await agree(phone)
  await top.getByPlaceholder('请输入手机号').fill('13900139000')
  await top.getByPlaceholder('请输入密码').fill('abc12345')
  // The answer has to arrive while the agreement is open: 600 ms is enough to get there, and the
  // full second waited below is longer than the delay. Without that margin the check for no dialog
  // would pass merely because nothing had come yet.
  service.faults.add('/auth/login', { delay: 600 })
  await top.getByRole('button', { name: '登 录' }).click()
  await top.getByText('《隐私').click()
  await phone.expectPage('pages/login/agreement')
  const choice = page.getByText('该手机号关联多个租户，请选择')
  await page.waitForTimeout(1000)
  await expect(choice).toHaveCount(0)
  await phone.back()
  // The answer was held back and not thrown away: it is shown as soon as the login page is in
  // front again.
  await expect(choice).toBeVisible()
})

test('a forgotten password is set anew', async ({ phone }) => {
  const { page, top, toast, service } = phone
  await phone.open()
  await top.getByText('忘记密码').click()
  await expect(top.getByRole('heading')).toHaveText('找回密码')
  await askForCode(phone, OWNER.mobile)
  await page.keyboard.type(service.world.smsCode)
  await phone.expectPage('pages/login/set-password')
  // Opened again, the screen still knows what it was for.
  const again = await page.context().newPage()
  // A new tab of the same context shares the local storage but starts with an empty session
  // storage. The purpose must therefore come from the address or from what tabs share.
  await again.goto(page.url())
  await expect(again.getByRole('heading', { name: '重置密码' })).toBeVisible()
  await again.close()
  // Reloaded so late that its code has run out: it leads back to where codes are.
  await page.reload()
  await phone.expectPage('pages/login/set-password')
  await top.getByPlaceholder('请输入密码').fill('neuesWort77')
  // An expired code can't be mended on the password screen, so this refusal has to lead back to
  // the code screen and not end in a message alone.
  service.faults.add('/password/reset', { refuse: '验证码已过期' })
  await top.getByRole('button', { name: '确 认' }).click()
  await phone.expectPage('pages/login/verify-code')
  await page.keyboard.type(service.world.smsCode)
  await phone.expectPage('pages/login/set-password')
  // This one has 20 characters, two over the limit of 18. The next has ten, which is within the
  // range, but no digit, so each rule is met on its own.
  await top.getByPlaceholder('请输入密码').fill('neuesWort77neuesWort')
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toHaveText('密码长度应为8-18位')
  await top.getByPlaceholder('请输入密码').fill('abcdefghij')
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toHaveText('密码必须包含数字和字母')
  await top.getByPlaceholder('请输入密码').fill('neuesWort77')
  service.faults.add('/password/reset', { loseReply: true })
  await top.getByRole('button', { name: '确 认' }).click()
  // When the reply is lost, the page can't know whether the service took the password, and it says
  // so. Pressing again is harmless, since it sets the same password, and this time it brings the
  // confirmation.
  await expect(page.getByRole('dialog')).toContainText('新密码可能已经生效')
  await page.getByRole('button', { name: '知道了' }).click()
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(toast).toHaveText('密码重置成功，请重新登录')
  // Back at once finds nothing to do on the code screen.
  await phone.back()
  await phone.expectPage('pages/login/login')
  await agree(phone)
  // Signing in with the new password shows that the service really changed it.
  await fill(phone, OWNER.mobile, 'neuesWort77')
  await top.getByRole('button', { name: '登 录' }).click()
  await phone.expectPage('pages/index/index')
})

test('the carrier’s sign-in: without it an SMS code, with it two taps', async ({ phone }) => {
  const { page, top } = phone
  await phone.open()
  await agree(phone)
  await top.getByRole('button', { name: '一键登录' }).click()
  await phone.expectPage('pages/login/verify-phone')

  // The listener hangs on the page and not on the document, so it outlives the reload below.
  const signIns = countCalls(page, '/app/phone/login')
  // An init script takes effect from the next document on, which is why the page is reloaded after
  // it. Until then there is no carrier, and the button leads to the SMS code.
  await page.addInitScript(() => {
    // False after each load, and true once the number has been fetched, so the page meets both
    // states: the first tap has to fetch, the second finds a number that is still valid.
    let isValid = false
    const carrierSignIn = {
      isPreLoginValid: () => isValid,
      preLogin: async () => {
        isValid = true
        // The link is a javascript address on purpose: the terms may open as a panel, but no frame
        // may be made for it.
        return {
          number: '138****8000',
          slogan: '认证服务由运营商提供',
          privacyName: '认证条款',
          privacyLink: 'javascript:alert(1)',
        }
      },
      // The token is the number that belongs to two shops, so this sign-in too has to ask which
      // one is meant.
      signIn: async () => ({ accessToken: '13900139000', openId: 'open-1' }),
    }
    Object.assign(window, { phoneShell: { carrierSignIn } })
  })
  await page.reload()
  await phone.expectPage('pages/login/login')
  await agree(phone)
  await top.getByRole('button', { name: '一键登录' }).click()
  await phone.expectPage('pages/login/oneclick-auth')
  await expect(top).toContainText('138****8000')
  await top.getByText('《认证条款》').click()
  await expect(top.locator('iframe')).toHaveCount(0)
  await top.locator('.terms').getByRole('button', { name: '关闭' }).click()
  await top.getByRole('button', { name: '一键登录' }).click()
  // The carrier's page has its own box. Agreeing on the login page doesn't count for the carrier's
  // terms.
  await expect(phone.toast).toHaveText('请先勾选协议')
  await phone.back()
  await phone.expectPage('pages/login/login')

  await top.getByRole('button', { name: '一键登录' }).click()
  await phone.expectPage('pages/login/oneclick-auth')
  await top.getByRole('checkbox').click()
  await top.getByRole('button', { name: '一键登录' }).click()
  await page.getByRole('button', { name: '云杉礼品店' }).click()
  await phone.expectPage('pages/index/index')
  // The dialog that was closed before has left no second pair of ears.
  expect(signIns).toHaveLength(2)
  // The first call was answered with the choice of shops. The second repeats the token and adds
  // the tenant that was picked.
  expect(signIns[1]).toMatch(/access_token=13900139000.*tenantId=\d+/)
})

test('a carrier that leaves out names and encodes addresses is understood', async ({ phone }) => {
  const { page, top } = phone
  // Answered inside the test, so the frame loads without reaching for a network.
  await page.route('https://carrier.test/**', (route) => route.fulfill({ body: 'terms' }))
  await page.addInitScript(() => {
    // The link arrives as https%3A%2F%2Fcarrier.test%2Fterms%3Fa%3D1 and must be decoded before it
    // is judged or shown; the frame below expects the plain address, its query included.
    const privacyLink = encodeURIComponent('https://carrier.test/terms?a=1')
    const preLogin = async () => ({ number: '138****8000', slogan: null, privacyName: null, privacyLink })
    Object.assign(window, { phoneShell: { carrierSignIn: { isPreLoginValid: () => false, preLogin } } })
  })
  await phone.open()
  await agree(phone)
  await top.getByRole('button', { name: '一键登录' }).click()
  await phone.expectPage('pages/login/oneclick-auth')
  // The missing slogan and name must not be printed as the word null. For the terms a general name
  // steps in, which is the one clicked next.
  await expect(top).not.toContainText('null')
  await top.getByText('《运营商认证服务条款》').click()
  await expect(top.locator('iframe')).toHaveAttribute('src', 'https://carrier.test/terms?a=1')
})

test('a sign-in that ends elsewhere returns to the login page with the reason', async ({ phone }) => {
  await phone.openAs(OWNER)
  // Here only the access ends, and the user must not notice: the next page still loads with his
  // name. Once everything is ended below, nothing is left to renew it with, and the login page
  // appears.
  phone.service.world.signIns.expireAccess()
  await phone.top.getByRole('button', { name: '我的' }).click()
  await expect(phone.top.getByRole('heading', { name: '陈静' })).toBeVisible()
  phone.service.world.signIns.endAll()
  await phone.top.getByRole('button', { name: '首页' }).click()
  await expect(phone.toast).toHaveText('登录已失效，请重新登录')
  await phone.expectPage('pages/login/login')
})

test('an agreement is shown as text and pictures, never run', async ({ phone }) => {
  const { page, top } = phone
  // Each way of running code sets the same global with its own number, so one look at the window
  // covers the broken picture, the script and the link. The capital IMG checks that tags are known
  // in either case, and the fixed, padded text tries to lie over the program's own buttons.
  const content = `<p>第一条</p><img src="/static/none.png" onerror="evil = 1"><IMG src="/static/logo.webp">
    <script>evil = 2</script><a href="javascript:evil = 3">链接</a><form action="/x"><input></form><map><area href="/x"></map>
    <b style="position: fixed; top: 0; left: 0; z-index: 9999; padding: 20px 90px">登录已失效</b>`
  await page.route('**/auth/agreement?*', (route) =>
    route.fulfill({ json: { code: 0, data: { title: '隐私政策', content } } }),
  )
  await phone.open()
  await top.getByText('《隐私').click()
  await phone.expectPage('pages/login/agreement')
  await expect(top.getByText('第一条')).toBeVisible()
  await top.getByText('链接').click()
  // No picture uses the map, so its area has no place on the screen to click. The event is sent to
  // it directly; had its address survived, the page would leave and the checks below would fail.
  await top.locator('area').dispatchEvent('click')
  await expect(top.locator('.rich-text img')).toHaveCount(2)
  await expect(top.locator('.rich-text img').last()).toHaveCSS('max-width', '100%')
  await expect(top.locator('.rich-text').locator('script, form, input, [onerror]')).toHaveCount(0)
  expect(await page.evaluate(() => 'evil' in window)).toBe(false)
  // Nor does it cover what belongs to the program.
  await top.getByRole('button', { name: '返回' }).click()
  await phone.expectPage('pages/login/login')
})
