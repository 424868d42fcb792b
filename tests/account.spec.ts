/*
 * Drives the account pages of the phone app in a browser: signing out, changing the password,
 * signing other devices out and handling the run log. The tests open a page through the phone
 * fixture, act on it by its visible labels, then check the toast, the route or the service's own
 * records. Faults are registered before the tap whose request they should meet, so that they are
 * in place when it goes out.
 */
import { CLERK, expect, OWNER, test } from './fixtures'

test('the mine tab shows who is signed in, and signs out even without the service', async ({ phone }) => {
  const { top, page, service } = phone
  await phone.openAs(CLERK, 'pages/mine/mine')
  await expect(top.getByRole('heading', { name: '周小雨' })).toBeVisible()
  await expect(top).toContainText('员工')
  await expect(top.getByRole('button', { name: '门店管理' })).toHaveCount(0)
  // The sign-out request gets no answer, so reaching the login page and losing the token must both
  // be the phone's own doing.
  service.faults.add('/auth/logout', { drop: true })
  await top.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await phone.expectPage('pages/login/login')
  // A missing key read as a property of localStorage gives undefined, where getItem would give
  // null.
  expect(await page.evaluate(() => localStorage.kivo_token as unknown)).toBeUndefined()
})

test('a new password signs this phone in again, and the others out', async ({ phone }) => {
  const { top, toast, service } = phone
  await phone.openAs(OWNER, 'pages/mine/change-password')
  await top.getByPlaceholder('请输入原密码').fill('falsch99')
  await top.getByPlaceholder('请输入新密码').fill('neuesWort77')
  // The unfinished repeat differs from the new password, and the hint has to show before anything
  // is submitted.
  await top.getByPlaceholder('请再次输入新密码').fill('neues')
  await expect(top).toContainText('两次输入的密码不一致')
  await top.getByPlaceholder('请再次输入新密码').fill('neuesWort77')
  await top.getByRole('button', { name: '确认修改' }).click()
  await expect(toast).toHaveText('原密码错误')
  await expect(top.getByPlaceholder('请输入新密码')).toHaveValue('neuesWort77')

  await top.getByRole('tab', { name: '短信验证' }).click()
  await top.getByRole('button', { name: '获取验证码' }).click()
  // Once a code has been asked for, the label becomes digits and an S, such as 59S.
  await expect(top.getByRole('button', { name: /^\d+S$/ })).toBeVisible()
  await top.getByPlaceholder('请输入验证码').fill(service.world.smsCode)
  await top.getByRole('button', { name: '确认修改' }).click()
  await phone.expectPage('pages/index/index')
  const owner = service.books.accounts.find(({ mobile }) => mobile === OWNER.mobile)
  // One sign-in is left for the owner, the one this phone has just made. A second entry would mean
  // that another device had stayed signed in.
  expect(service.world.signIns.of(owner!.id)).toHaveLength(1)
})

test('a form begun while the new password signs in again stays, and works', async ({ phone }) => {
  const { top, toast, page, service } = phone
  await phone.openAs(OWNER, 'pages/mine/mine')
  await phone.open('pages/mine/change-password')
  await phone.expectPage('pages/mine/change-password')
  await top.getByPlaceholder('请输入原密码').fill(OWNER.password)
  await top.getByPlaceholder('请输入新密码').fill('neuesWort77')
  await top.getByPlaceholder('请再次输入新密码').fill('neuesWort77')
  // The tab to which the way back leads is filled.
  const home = page.locator('[data-route="pages/index/index"]')
  await expect(home.getByText('客户', { exact: true })).toBeAttached()
  service.faults.add('/password/change', { delay: 500 })
  // The sign-in stays unanswered until the returned function is called, which leaves time to go
  // back and begin the customer form.
  const answerSignIn = service.faults.hold('/auth/login')
  await top.getByRole('button', { name: '确认修改' }).click()
  await top.getByRole('button', { name: '返回' }).click()
  await phone.expectPage('pages/index/index')
  await top.getByText('客户', { exact: true }).click()
  await phone.expectPage('pages/customer/mgr')
  await top.getByRole('button', { name: '新增' }).click()
  await phone.expectPage('pages/customer/form')
  await top.getByLabel('客户名称').fill('改密码时的客户')
  answerSignIn()
  await expect(toast).toHaveText('已自动重新登录')
  // A late jump to another page could follow the toast, so a second passes before the route is
  // checked again.
  await page.waitForTimeout(1000)
  await phone.expectPage('pages/customer/form')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(toast).toHaveText('新增成功')
})

test('other devices are seen and signed out', async ({ phone }) => {
  const { top, page } = phone
  await phone.openAs(OWNER, 'pages/mine/devices')
  // Without exact, the button for all other devices would be counted too, as its label contains
  // the same word.
  await expect(top.getByRole('button', { name: '下线', exact: true })).toHaveCount(2)
  await expect(top.locator('.card', { hasText: '本机' }).getByRole('button')).toHaveCount(0)
  await top.locator('.card', { hasText: 'iPhone 15 · ios' }).getByRole('button', { name: '下线' }).click()
  await expect(page.getByText('确定下线「iPhone 15 · ios」吗？')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('button', { name: '下线', exact: true })).toHaveCount(1)
  await top.getByRole('button', { name: '下线其他全部设备' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('button', { name: /下线/ })).toHaveCount(0)
})

test('the run log is read, handed on, sent and cleared', async ({ phone }) => {
  const { top, page, toast, service } = phone
  await phone.openAs(OWNER, 'pages/debug/log')
  await expect(top.locator('li').first()).toContainText('运行日志')
  await top.getByRole('button', { name: '上传' }).click()
  await expect(toast).toHaveText('已上传，可在超管后台查看')
  // An array given to toMatchObject must match in length as well, so this also proves that one
  // report was sent and no more.
  expect(service.world.reports).toMatchObject([{ errorType: 'manual', pageRoute: '/pages/debug/log' }])
  // The wait for the download starts together with the tap, as an event fired before anyone
  // listens would be missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    top.getByRole('button', { name: '分享' }).click(),
  ])
  expect(download.suggestedFilename()).toMatch(/^quillo-log-\d{8}-\d{6}\.txt$/)
  await top.getByRole('button', { name: '清空' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('tab', { name: '本次会话 0' })).toBeVisible()
})
