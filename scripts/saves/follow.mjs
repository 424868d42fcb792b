const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))
const LONGEST = 45_000

export const saveButton = (phone, { button }) =>
  button?.(phone) ?? phone.top.locator('.foot-bar .button').last()

const tap = (button) =>
  button.click({ timeout: 1500 }).then(
    () => true,
    () => false,
  )
const read = (text) => text.catch(() => '')

/** Back in the form: what was typed must be there, and goes out once more. Gives what keeps it from going. */
async function mend(phone, kind, mark) {
  await phone.reach(kind.form)
  const button = saveButton(phone, kind)
  // The record is read again first, which may fail.
  const again = phone.top.getByRole('button', { name: '重新加载' })
  await read(button.or(again).first().waitFor({ timeout: 3000 }))
  if (await again.count()) await tap(again)
  // Whoever closed a sheet before would have to open it anew.
  const isThere = await button.waitFor({ timeout: 3000 }).then(
    () => true,
    () => false,
  )
  if (!isThere) return kind.typed ? 'form lost' : 'dropped'
  const typed = await kind.typed?.(phone)
  if (kind.typed && !typed.includes(mark)) return `typed text lost: ${typed}`
  phone.told.forget()
  await button.click()
  return ''
}

/** Answers what the program asks until nothing is open any more; gives what its user believes then. */
export async function follow(phone, kind, mark, { random }, trail) {
  const { page, told } = phone
  const button = saveButton(phone, kind)
  const notice = page.locator('.save-notice:not(.save-notice-leave-active)')
  const dialog = page.locator('.van-dialog').last()
  const end = Date.now() + LONGEST
  let hasTriedAgain = false
  let isDropped = false
  for (let quiet = 0; quiet < 5;) {
    await pause(60)
    if (Date.now() > end) return 'endless'
    const route = await phone.route()
    if (route === 'pages/login/login') {
      quiet = 0
      // The program begins with this page, too, before it knows who is signed in.
      await pause(400)
      if ((await phone.route()) !== route || (await page.locator('.feedback').count())) continue
      trail.push('signs in')
      await phone.signIn()
      continue
    }
    if (await dialog.count()) {
      quiet = 0
      await tap(dialog.getByRole('button').last())
      await pause(300)
      continue
    }
    const text = (await notice.count()) ? await read(notice.innerText({ timeout: 500 })) : ''
    if (text && !/正在确认|没有网络/.test(text)) {
      quiet = 0
      const choice = notice.getByRole('button').nth(random() < 0.6 ? 1 : 0)
      const chosen = await read(choice.innerText({ timeout: 500 }))
      if (!chosen || !(await tap(choice))) continue
      trail.push(chosen)
      if (!told.isMine(text)) continue
      if (chosen === '放弃') {
        await tap(dialog.getByRole('button', { name: '放弃' }))
        isDropped = true
      }
      if (chosen === '返回修改') {
        const lost = await mend(phone, kind, mark)
        isDropped = lost === 'dropped'
        if (lost && !isDropped) return lost
      }
      continue
    }
    const isKept = () => Object.keys(localStorage).some((key) => key.includes('kept_save'))
    const isForm = route === kind.form && (await button.isVisible().catch(() => false))
    const isBusy = isForm && (await button.isDisabled({ timeout: 300 }).catch(() => false))
    if (text || isBusy || (await page.evaluate(isKept).catch(() => true))) {
      quiet = 0
      continue
    }
    quiet += 1
    // The form is open again after a refusal: half of the users try once more.
    if (quiet < 4 || hasTriedAgain || !isForm || told.believed() !== 'refused') continue
    if (!kind.typed || !(await read(kind.typed(phone))).includes(mark)) continue
    hasTriedAgain = true
    if (random() < 0.5) continue
    trail.push('saves again')
    told.forget()
    isDropped = false
    await tap(button)
    quiet = 0
  }
  const belief = told.believed()
  return isDropped && belief !== 'saved' ? 'dropped' : belief
}
