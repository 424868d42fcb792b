/*
 * Plays one planned save on a phone and compares what its user was told with what the books hold.
 * `prepareShop` runs first and puts the id of the record into `subject`, which the functions of
 * the kind read later. `play` then fills the form, sets up the fault, taps, acts as the user would
 * and lets `follow` find out what the user believes. The difference between two counts says how
 * often the save was booked, and `judge` weighs it against that belief.
 */
import { actElsewhere, forgetSeconds } from './elsewhere.mjs'
import { follow, saveButton } from './follow.mjs'
import { faults, mayFail } from './plan.mjs'

/**
 * The two marks must differ, so that the neighbouring save is counted apart from the planned one.
 */
const MARK = '甲字号'
const NEXT = '丙字号'
/** Readings, whoever asks for them. */
const READING = /\/(view|list|all|[a-z]+-list)$/
/**
 * Real time: with the phone's clock ten times as fast, 100 here is a second there.
 */
const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

/** Finds the record that the form is opened with, and tells the address of the first page. */
export function prepareShop(books, { url, form, query = '', edited, copied, source }, subject) {
  // `edited` goes before `copied`, and `copied` before `source`, which brings its own parameter
  // name.
  const [key, find] = edited ? ['id', edited] : copied ? ['copyId', copied] : (source ?? [])
  if (!find) return typeof url === 'function' ? url(books) : url
  const record = find(books)
  subject.id = record.id
  if (copied) {
    // The same user has made it today, on another phone.
    Object.assign(record, { remark: MARK, createdBy: books.accounts[0].id })
    const { days, now } = books.world
    if ('date' in record) record.date = days.parse(days.text(now))
    books.touch()
  }
  // A `query` has to end in '&', as in `kind=expense&`, which gives `?kind=expense&id=7`.
  return `${form}?${query}${key}=${record.id}`
}

async function openFilled(phone, { url, tap, form, fill }, mark) {
  await phone.openTile()
  // With a `tap` the tile opens a list and the button there opens the form; otherwise the tile
  // opens the form itself.
  if (tap) {
    await phone.reach(url)
    await phone.top.getByRole('button', { name: tap }).last().click()
  }
  await phone.reach(form)
  await fill(phone, mark)
}

const acts = {
  waits() {},
  'taps twice'() {},
  'goes back': ({ page }) => page.goBack(),
  reloads: (phone) => phone.reload(),
  async 'looks elsewhere'({ page, top }) {
    await page.goBack()
    await pause(100)
    const tab = top.getByText('我的', { exact: true }).last()
    // A tab that cannot be tapped within two seconds is no failure of the save.
    await tab.click({ timeout: 2000 }).catch(() => {})
  },
  async 'saves another'(phone, kind) {
    await openFilled(phone, kind, NEXT)
    await saveButton(phone, kind).click()
  },
}

/** Saves once as planned, and gives what is wrong afterwards: nothing, as a rule. */
export async function play(phone, plan, subject, luck, trail) {
  const { kind, counter, failingReads, offlineFor } = plan
  const { books, faults: service, told } = phone
  // The rest goes to the service with the call, while the renewal and the lost line are arranged
  // here.
  const { renewal, offline, ...fault } = faults[plan.fault]
  const count = (mark) => kind.count(books, mark, subject)
  if (plan.isEqual) {
    await openFilled(phone, kind, MARK)
    await saveButton(phone, kind).click()
    // The earlier save is followed to its end before any fault is set, and its outcome is not
    // judged. `before` is read afterwards and so includes it.
    await follow(phone, kind, MARK, luck, [])
  }
  await openFilled(phone, kind, MARK)
  const before = count(MARK)

  let stands = () => true
  // Set only once the form is filled, so the readings that open it still succeed.
  const failReadings = () => failingReads && service.add(READING, { status: 503 }, failingReads)
  service.add(kind.call, {
    ...fault,
    async meanwhile(call) {
      if (plan.knowsDaysAlone) forgetSeconds(books)
      failReadings()
      if (counter === 'meanwhile') stands = await actElsewhere(phone, plan, subject, call)
      if (offline === 'reply') await phone.loseLine(offlineFor)
    },
  })
  if (renewal) service.add('/auth/refresh', renewal)
  if (counter === 'before the tap') {
    stands = await kind.elsewhere(phone, subject)
    failReadings()
  }

  // Forgets what was told while filling, so that the belief rests on what comes after the tap.
  told.forget()
  if (offline === 'tap') await phone.loseLine(offlineFor)
  const button = saveButton(phone, kind)
  await (plan.act === 'taps twice' ? button.dblclick() : button.click())
  await pause(plan.actsAfter)
  await acts[plan.act](phone, kind)
  const belief = await follow(phone, kind, MARK, luck, trail)

  // Counted only after `follow` is done, as a save that is sent again may be booked late.
  const booked = count(MARK) - before
  const wrong = [judge(belief, booked, plan)]
  if (!(await stands())) wrong.push('undone: what the second counter did')
  if (kind.follows && !kind.follows(books, MARK)) wrong.push('torn: what belongs to it is not booked once')
  if (plan.act === 'saves another' && count(NEXT) !== 1) wrong.push(`next: booked ${count(NEXT)} times`)
  // Who was refused reads anew with the next attempt.
  const isOpen = booked && (await phone.route()) === kind.form
  const figures = isOpen && (await kind.shown?.(phone, subject))
  if (figures) wrong.push(`old figures: ${figures}`)
  return wrong.filter(Boolean)
}

/**
 * A double booking is wrong whatever the user believes, so it is checked first. After that the
 * belief decides: 'refused' with 1 booked is wrong, and with 0 booked it passes only if `mayFail`
 * finds a cause in the plan.
 */
function judge(belief, booked, plan) {
  if (booked > 1) return `doubled: booked ${booked} times, told as ${belief}`
  if (belief === 'cut short') return 'told wrongly: a failure takes the place of the success'
  if (belief === 'saved') return booked ? '' : 'lost: told as saved, but not booked'
  if (belief === 'nothing') return `unsaid: ${booked ? '' : 'not '}booked`
  if (belief === 'refused' || belief === 'dropped') {
    if (booked) return `told wrongly: booked, but told as ${belief}`
    return mayFail(plan) ? '' : `not saved: ${belief}, though nothing stood in the way`
  }
  // Only what somebody else has changed may leave a doubt.
  return belief === 'unsure' && plan.counter ? '' : belief
}
