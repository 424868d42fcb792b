import { watch } from 'vue'
import { showToast } from '@/platform/feedback'
import { HttpError } from '@/platform/http'
import { hasLine } from '@/platform/line'
import { isSignInRefused, mayBeBooked, sendRequest, ServiceError } from '../request'
import { applyWriteEffects } from '../write-effects'
import { isKnownSaved, isOwnSave, rememberSaved, type KeptSave } from './kept'
import { ChangedSince, type Booked, type Ending, type SaveKind, type SaveStep } from './kinds'

const LOOK_EVERY = 3000
/** Without a line the pauses grow up to this. */
const LONGEST_PAUSE = 15000
/** How long after the first answered look a call may still be on its way, */
const LOOK_FOR = 30000
/** and one whose connection broke: it got there at once or never. */
const LOOK_FOR_BROKEN = 10000
/** What lay on the device for longer isn't sent without asking. */
const GOOD_FOR = 1800000

/** Thrown when the save can't go on for now: it waits on the device for the same user's next sign-in. */
export const WAITING = new Error('the save waits for its user')
class Refused extends Error {}
class Dropped extends Error {}

/** `fails`: how many calls in a row got no answer. A line that comes back ends it. */
const pause = (fails = 0) =>
  new Promise<void>((resolve) => {
    const end = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(end, Math.min(LOOK_EVERY * (1 + fails / 2), LONGEST_PAUSE))
    const stop = watch(hasLine, (isBack) => isBack && end())
  })
const isBroken = (error: unknown) => error instanceof HttpError && !error.errMsg.includes('timeout')
/** The service has answered, and would answer the same again. */
const isRefusal = (error: unknown): error is ServiceError =>
  error instanceof ServiceError && error.code !== undefined && !isSignInRefused(error)

/** What the road needs from those who show and keep the save. */
export interface Traveller {
  save: KeptSave
  kind: SaveKind
  /** Called after every change of the save. */
  keep(): void
  /** Nobody answered: the user is told that it is being looked for. */
  onUnclear(): void
  /** Ends when the page that saved is closed. */
  pageIsGone(): Promise<void>
  /** It was not booked, or has waited long: whether to send it anew. */
  askToSend(): Promise<boolean>
  /** It may be booked, and the record has changed since: the user is told, and may look at it. */
  tellChanged(booked: Booked): Promise<void>
}

function goOn({ save }: Traveller) {
  if (!isOwnSave(save)) throw WAITING
}

/** What goes with a save beside its data belongs to the first step: what follows is another record. */
const companionsOf = ({ booked, read = null, known = [] }: KeptSave) =>
  Object.keys(booked).length ? { read: null, known: [] } : { read, known }

let looks: Promise<unknown> = Promise.resolve()

/** One look at a time: what one save has found, another of equal content must not take for its own. */
function look({ save }: Traveller, step: SaveStep<unknown>): Promise<number | null> {
  const { read, known } = companionsOf(save)
  const isKnown = (other: number) => known.includes(other) || isKnownSaved(save, step.name, other)
  const mine = looks.then(async () => {
    const id = (await step.find?.(save.data, isKnown, read)) ?? null
    if (id) rememberSaved(save, step.name, id)
    return id
  })
  looks = mine.catch(() => {})
  return mine
}

/**
 * Looks for a step until the service has answered, and then for `patience` longer, since the call may still be
 * on its way. Null when it is not there.
 */
async function lookFor(traveller: Traveller, step: SaveStep<unknown>, patience: number) {
  let answered = 0
  let fails = 0
  for (;;) {
    goOn(traveller)
    try {
      const id = await look(traveller, step)
      if (id !== null) return id
      answered ||= Date.now()
      fails = 0
    } catch (error) {
      if (error instanceof ChangedSince) throw error
      console.warn('[save look]', traveller.kind.name, error)
      fails += 1
      // Who may not see the list gets no other answer.
      if (isRefusal(error)) answered ||= Date.now()
    }
    // The phone's clock may be set back meanwhile.
    answered = Math.min(answered, Date.now())
    if (answered && Date.now() - answered >= patience) return null
    await pause(fails)
  }
}

/** What a step has booked. */
interface Done {
  id: number
  reply?: unknown
}

/**
 * What an edit replaces, or a new one could be taken for. Once, and never after it may have got there: it would be
 * among them. False when nobody answered.
 */
async function lookFirst({ save, kind }: Traveller, step: SaveStep<unknown>): Promise<boolean> {
  if (save.sent || Object.keys(save.booked).length) return true
  try {
    // That it says the same already is no reason to keep it back: not all of it can be compared.
    if (save.mustCompare) await step.find?.(save.data, () => false, save.read ?? null)
    save.known ??= await step.readKnown?.(save.data)
    return true
  } catch (error) {
    if (error instanceof ChangedSince) throw error
    console.warn('[save first look]', kind.name, error)
    // Who may not see it has nothing to tell it by.
    return isRefusal(error)
  }
}

/** How a call ended that may have booked it. One that is `stuck` had no line, and is sent again as soon as there is one. */
type Lost = 'stuck' | 'broken' | 'unanswered'
type Outcome =
  | (Done & { state: 'booked' })
  | { state: 'refused'; message: string }
  | { state: 'signedOut' }
  | { state: Lost }

async function send(traveller: Traveller, step: SaveStep<unknown>, body: object): Promise<Outcome> {
  const { save, kind } = traveller
  save.sent = step.name
  save.mustCompare = false
  traveller.keep()
  const hadLine = hasLine.value
  try {
    const reply = await sendRequest<{ id?: number } | null>({
      url: step.path(save.data),
      method: 'POST',
      data: (await step.freshen?.(body)) ?? body,
      auth: true,
      quiet: true,
    })
    return { state: 'booked', id: Number(reply?.id ?? (body as { id?: number }).id) || 0, reply }
  } catch (error) {
    console.warn('[save]', kind.name, step.name, error)
    if (isSignInRefused(error)) return { state: 'signedOut' }
    if (!mayBeBooked(error)) return { state: 'refused', message: (error as Error).message }
    if (!isBroken(error)) return { state: 'unanswered' }
    return { state: hadLine ? 'broken' : 'stuck' }
  }
}

/** Until there is an answer: looks for what may be booked, asks where sending it again could double it, and sends it. */
async function bookStep(traveller: Traveller, step: SaveStep<unknown>, body: object): Promise<Done> {
  const { save } = traveller
  const isRepeatable = step.isRepeatable?.(save.data, companionsOf(save).read) ?? false
  // What belongs to a record that is booked is never asked about: it is sent once it is surely missing.
  const isFollowing = Object.keys(save.booked).length > 0
  const find = async (patience: number): Promise<Done | null> => {
    const id = await lookFor(traveller, step, patience)
    if (id === null) return null
    // Lists that were read since the lost reply may not have it yet.
    applyWriteEffects(step.path(save.data))
    return { id }
  }
  // Nor does an edit that has waited go out over a record that nobody has looked at since.
  const mayBeThere = save.sent === step.name || (isRepeatable && save.wasUnclear && !save.mustCompare)
  let lost: Lost | null = mayBeThere ? 'unanswered' : null
  let fails = 0
  for (;;) {
    const isOld = !isFollowing && Date.now() - save.at > GOOD_FOR
    const isHarmless = isRepeatable || lost === 'stuck'
    if (lost) {
      traveller.onUnclear()
      // Nobody waits for what follows: it takes its time.
      const patience = lost === 'broken' && !isFollowing ? LOOK_FOR_BROKEN : LOOK_FOR
      const found = await find(isHarmless ? 0 : patience)
      if (found) return found
    }
    if (save.isCut) throw new Refused('密码和验证码不会留在手机上，请重新填写')
    if (isOld || (lost && !isHarmless && !isFollowing)) {
      if (!(await traveller.askToSend())) throw new Dropped()
      save.at = Date.now()
      // It may have arrived while the user was thinking.
      const found = lost && (await find(0))
      if (found) return found
    }
    goOn(traveller)
    if (!(await lookFirst(traveller, step))) {
      traveller.onUnclear()
      await pause(fails++)
      continue
    }
    goOn(traveller)
    const outcome = await send(traveller, step, body)
    if (outcome.state === 'booked') return outcome
    if (outcome.state === 'refused') {
      // Refused the second time, because the first had got through.
      const found = lost && (await find(0))
      if (found) return found
      save.sent = ''
      throw new Refused(outcome.message)
    }
    if (outcome.state === 'signedOut') {
      // Not booked. Still signed in means that the renewal of the token got no answer.
      save.sent = ''
      traveller.keep()
      goOn(traveller)
      traveller.onUnclear()
      await pause(fails++)
      if (isRepeatable) lost ??= 'unanswered'
    } else {
      if (lost) await pause(fails++)
      lost = outcome.state
    }
  }
}

/** Nobody waits for it: without a line it goes on when there is one. */
async function settle(traveller: Traveller, step: SaveStep<unknown>) {
  const { save, kind } = traveller
  await traveller.pageIsGone()
  for (let fails = 0; ; fails += 1) {
    goOn(traveller)
    try {
      const settled = await step.settle?.(save.data)
      // Whoever signed out meanwhile has answered nothing.
      goOn(traveller)
      save.data = settled ?? save.data
      return traveller.keep()
    } catch (error) {
      if (error === WAITING) throw error
      console.warn('[save settle]', kind.name, step.name, error)
      if (isRefusal(error)) throw new Refused(error.message)
      await pause(fails)
    }
  }
}

/** Adds what the save lacks; without a line as soon as there is one. A text refuses it. */
async function complete(traveller: Traveller): Promise<unknown> {
  const { save, kind } = traveller
  for (let fails = 0; ; fails += 1) {
    goOn(traveller)
    try {
      return (await kind.complete?.(save.data)) ?? save.data
    } catch (error) {
      console.warn('[save complete]', kind.name, error)
      if (hasLine.value) return '网络异常，没有保存，请重试'
      traveller.onUnclear()
      await pause(fails)
    }
  }
}

/** Takes the steps that are not ticked off: those that the page waits for, or those after them. */
export async function travel(traveller: Traveller, afterwards = false): Promise<Ending> {
  const { save, kind } = traveller
  const { booked } = save
  if (!save.isComplete) {
    const completed = await complete(traveller)
    if (typeof completed === 'string') return { state: 'refused', message: completed, step: '', booked }
    save.data = completed
  }
  save.isComplete = true
  let reply: unknown
  for (const step of kind.steps) {
    if (step.name in booked || (step.afterwards !== undefined) !== afterwards) continue
    let body = step.body(save.data, booked)
    if (!body) continue
    try {
      if (step.settle && save.sent !== step.name) {
        await settle(traveller, step)
        body = step.body(save.data, booked)
        if (!body) continue
      }
      const done = await bookStep(traveller, step, body)
      booked[step.name] = done.id
      if (step === kind.steps[0]) reply = done.reply
    } catch (error) {
      if (step.afterwards && error instanceof Refused) {
        showToast(step.afterwards, { duration: 3000 })
        continue
      }
      if (error instanceof ChangedSince) {
        // Lists and details may hold it as it was.
        applyWriteEffects(step.path(save.data))
        if (save.mustCompare) {
          const message = `该${kind.noun}已有变动，没有保存，请返回后重新打开`
          return { state: 'refused', message, step: step.name, booked }
        }
        await traveller.tellChanged({ [step.name]: error.id })
        return { state: 'dropped' }
      }
      if (error instanceof Dropped) return { state: 'dropped' }
      if (error instanceof Refused) {
        return { state: 'refused', message: error.message, step: step.name, booked }
      }
      throw error
    }
    if (step.find) rememberSaved(save, step.name, booked[step.name] ?? 0)
    save.sent = ''
    traveller.keep()
    if (step.success) showToast(step.success(save.data))
  }
  const first = kind.steps[0]?.name ?? ''
  return { state: 'saved', id: booked[first] ?? 0, booked, reply }
}
