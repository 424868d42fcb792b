/**
 * The one road of every save: what is sent is fixed at the tap and kept on the device until its outcome is known
 * and told. Without an answer the service is asked whether it was booked before anybody may send it again.
 *
 * A kind of record describes itself once, in `api/saves`: its calls, and how to recognise it.
 * A page saves through `components/form-frame/saving`:
 *
 *   const { isSaving, restored, save, leave } = useSaving<EditorState>('sale-order save')
 *   let booked = restored?.booked                  // steps that an earlier attempt got through
 *
 *   const saved = await save(
 *     saleOrderSave,
 *     () => ({
 *       data: { order: buildBody(editor), exchange: …, transfer: … },
 *       name: editor.partyName,
 *       draft: snapshot(editor),                   // comes back as `restored.draft` when a refusal is mended
 *       read: opened,                              // an edit's record: nobody else's change of it is undone
 *       booked,
 *     }),
 *     (refusal) => {
 *       booked = refusal.booked                    // an order whose return was refused isn't sent again
 *       void confirm({ title: '保存失败', content: refusal.message, showCancel: false })
 *     },
 *   )
 *   if (saved) leave('', () => replacePage('pages/common/doc-success', { docType: 'sale_order', id: saved.id }), 0)
 *
 * `bizDate` and `returnDate` come from `stampSecond`, by which the document is recognised.
 */
import { shallowReactive } from 'vue'
import { holdAlone } from '@/platform/locks'
import { goBack, openUrl, pageStack, topPage, type Page } from '@/platform/pages'
import type { Route } from '@/routes'
import { pageUrl } from '../navigation'
import { forgetSave, isOwnSave, keepSave, newSaveKey, readSave, readSaveKeys, type KeptSave } from './kept'
import type { Booked, Ending, SaveKind } from './kinds'
import { travel, WAITING } from './road'

export { ChangedSince, type Booked, type Ending, type SaveKind, type SaveStep } from './kinds'

/** What a page hands over at the tap. */
export interface SaveRequest<Data> {
  data: Data
  /** The record's own name, for the notice above the pages: "张记便利店". */
  name: string
  /** What was typed, to fill the form with when the user comes back to it. */
  draft?: unknown
  /** The record that is edited, as it stood when the edit was made: it is sent only over that. */
  read?: object | null
  /** The page has just seen, or merged into the edit, what others changed: it isn't read again for the first sending. */
  isCompared?: boolean
  /** Records of its kind that it can't be taken for, such as the one that it is a copy of. */
  known?: number[] | undefined
  /** After a refusal: the steps that were booked all the same, and are not sent again. */
  booked?: Booked
}

/** What the notice above all pages tells of one save. */
export interface SaveNotice {
  save: KeptSave
  kind: SaveKind
  state: 'checking' | 'missing' | 'changed' | 'saved' | 'refused'
  /** The service's own words of a refusal. */
  message: string
  /** The page that it came from, which may be open still. */
  page?: Page
  choose(choice: SaveChoice): void
}
/** `go`: see the record, return to the form, or send it anew. */
export type SaveChoice = 'go' | 'drop'

/** How long an ordinary success is told to somebody who has left its form. */
const TOLD_FOR = 5000
/** What the page itself tells counts as read after this long: a reload before that tells it again. */
const READ_AFTER = 1000

export const saveNotices = shallowReactive({ list: [] as SaveNotice[] })

/** The saves that this window sees to, each with its way to an ending. */
const live = new Map<string, { save: KeptSave; way: Promise<unknown> } | null>()

let loadKind: (name: string) => Promise<SaveKind | undefined> = () => Promise.resolve(undefined)

export function setUpSaves(load: typeof loadKind) {
  loadKind = load
}

/** The page that saved waits for the ending, as long as it is open. */
interface Waiter {
  page: Page
  settle(ending: Ending): void
}

const newSave = (kind: { name: string }, request: SaveRequest<unknown>, page: Page): KeptSave => {
  const { data, name, draft, read = null, isCompared = false, known, booked = {} } = request
  const save: KeptSave = {
    key: newSaveKey(),
    kind: kind.name,
    at: Date.now(),
    name,
    data,
    read,
    mustCompare: read !== null && !isCompared,
    known,
    isComplete: false,
    form: draft === undefined ? null : { url: pageUrl(page.route as Route, page.query), draft },
    booked,
    sent: '',
    wasUnclear: false,
    ending: null,
    isTold: false,
  }
  // A copy: what is typed after the tap isn't in it.
  return JSON.parse(JSON.stringify(save)) as KeptSave
}

/** Sends what the page hands over. The ending reaches the page when it is on top, or on top again. */
export function beginSave<Data>(
  kind: SaveKind<Data>,
  request: SaveRequest<Data>,
  page: Page,
): Promise<Ending> {
  const save = newSave(kind, request, page)
  keepSave(save, kind.isSecret)
  restIsSent.get(page)?.()
  live.set(save.key, null)
  return new Promise((settle) => {
    void holdAlone(save.key, () => seeTo(save, kind as SaveKind, { page, settle }))
  })
}

/**
 * Keeps what was typed while its page still asks for what the save needs. Should the program end meanwhile, the next
 * run leads back to it. Gives what lets go of it; when nothing was sent and the page `isGone`, the notice leads back.
 */
export function holdTyped(
  kind: { name: string },
  page: Page,
  name: string,
  draft: unknown,
  read: object | null = null,
  data: unknown = null,
) {
  const save = newSave(kind, { data, name, draft, read }, page)
  save.ending = { state: 'refused', message: '保存被中断，还没有发出', step: '', booked: {} }
  keepSave(save)
  live.set(save.key, null)
  let letGo = () => {}
  const isLetGo = new Promise<void>((resolve) => (letGo = resolve))
  void holdAlone(save.key, () => isLetGo)
  return (isGone = false) => {
    if (!isGone) forgetSave(save)
    live.delete(save.key)
    letGo()
    if (isGone) takeUpSaves()
  }
}

/** Goes on with what an earlier run, or an earlier sign-in of this user, left without an ending. */
export function takeUpSaves() {
  for (const key of readSaveKeys()) {
    if (live.has(key)) continue
    live.set(key, null)
    // A window that still sees to it lets go when it is closed.
    void holdAlone(key, async () => {
      const save = readSave(key)
      const kind = save && (await loadKind(save.kind).catch(() => undefined))
      if (!kind) return void live.delete(key)
      // Whoever comes back wants to know how it ended.
      save.wasUnclear = true
      await seeTo(save, kind)
    })
  }
}

/**
 * Reads a record for its form. A change of it that is still on its way is waited for: the form would show the
 * record without it, and undo it when it is saved.
 */
export const readForEdit =
  <Data, T>(kind: SaveKind<Data>, read: (id: number) => Promise<T>) =>
  (id: number): Promise<T> => {
    const isSame = (save: KeptSave) => {
      const body = save.kind === kind.name ? kind.steps[0]?.body(save.data as Data, {}) : null
      return (body as { id?: number } | null)?.id === id
    }
    const ways = [...live.values()].flatMap((entry) => (entry && isSame(entry.save) ? [entry.way] : []))
    // At once where it can be: what the form chooses from is asked for after the record.
    return ways.length ? Promise.allSettled(ways).then(() => read(id)) : read(id)
  }

async function seeTo(save: KeptSave, kind: SaveKind, waiter?: Waiter) {
  const keep = () => keepSave(save, kind.isSecret)
  const page = waiter?.page
  const traveller = {
    save,
    kind,
    keep,
    onUnclear() {
      save.wasUnclear = true
      keep()
      // What follows a record that is booked is nobody's worry.
      if (!save.ending) show({ save, kind, state: 'checking' })
    },
    pageIsGone: () =>
      new Promise<void>((resolve) => {
        if (!page || !pageStack().includes(page)) return resolve()
        // The page is still in place while it is told.
        page.handlers.unload.push(() => setTimeout(resolve))
      }),
    askToSend: async () => (await ask({ save, kind, state: 'missing', page })) === 'go',
    async tellChanged(booked: Booked) {
      const notice = { save, kind, state: 'changed', page } as const
      while ((await ask(notice)) === 'go' && !(await openUrl(kind.pageOf?.(booked) ?? '')));
    },
  }
  try {
    if (!save.ending) {
      const way = travel(traveller)
      live.set(save.key, { save, way })
      save.ending = await way.catch((error: unknown) => {
        if (error === WAITING) throw error
        reportError(error)
        const { booked } = save
        return { state: 'refused', message: '保存时出错，请重试', step: '', booked } as const
      })
      live.set(save.key, null)
      keep()
    }
    const isSaved = save.ending.state === 'saved'
    if (isSaved) markRetyped(save, kind)
    // What follows an order that is booked happens, though its return was refused; then only that is left to send.
    if (!isSaved && Object.keys(save.booked).length) await travel(traveller, true)
    hide(save)
    const telling = tell(save, kind, waiter).then(() => {
      save.isTold = true
      keep()
    })
    if (isSaved) await travel(traveller, true)
    await telling
    forgetSave(save)
  } catch (error) {
    if (error !== WAITING) reportError(error)
  } finally {
    hide(save)
    live.delete(save.key)
  }
}

/** What is sent, but for the second that each save has of its own. */
const contentOf = ({ kind, data }: KeptSave) =>
  JSON.stringify([kind, data], (key, value: unknown) =>
    /^((biz|return|transfer)Date|readAt)$/.test(key) ? undefined : value,
  )

/** Who didn't wait for an answer may have typed it all anew: the one that got none is no longer missing. */
function markRetyped(save: KeptSave, { isSecret }: SaveKind) {
  for (const { save: other } of [...live.values()].filter((entry) => entry !== null)) {
    if (contentOf(other) !== contentOf(save)) continue
    other.isRetyped = true
    keepSave(other, isSecret)
    saveNotices.list = saveNotices.list.map((shown) => (shown.save === other ? { ...shown } : shown))
  }
}

async function tell(save: KeptSave, kind: SaveKind, waiter?: Waiter) {
  const { ending } = save
  if (!ending || save.isTold) return
  const isHalf = ending.state === 'refused' && Object.keys(ending.booked).length > 0
  if (waiter && pageStack().includes(waiter.page)) {
    const isOnTop = topPage() === waiter.page
    whenShown(waiter.page, () => {
      waiter.settle(ending)
      // The page tells it from now on; who leaves it with half of it is told again.
      saveNotices.list.find((notice) => notice.save === save)?.choose(isHalf ? 'go' : 'drop')
    })
    if (isOnTop) {
      const isDone = isHalf ? savesAgain(waiter.page) : true
      await new Promise((resolve) => setTimeout(resolve, READ_AFTER))
      if (await isDone) return
    }
  }
  if (ending.state === 'dropped') return
  const { state } = ending
  const message = state === 'refused' ? ending.message : ''
  const open = async () => {
    if (state !== 'refused') return openUrl(kind.pageOf?.(ending.booked) ?? '')
    // Who comes back and leaves once more without sending the rest is told again.
    return (await returnToForm(save, waiter?.page)) && (!isHalf || savesAgain(topPage()!))
  }
  const isPassing = state === 'saved' && !save.wasUnclear
  const notice = { save, kind, state, message, page: waiter?.page }
  while ((await ask(notice, isPassing ? TOLD_FOR : 0)) === 'go' && !(await open()));
}

/** Called when the page sends the rest of what was booked in part. */
const restIsSent = new WeakMap<Page, () => void>()

/** False when it is left without: then the notice leads back to it. */
const savesAgain = (page: Page) =>
  new Promise<boolean>((resolve) => {
    if (!pageStack().includes(page)) return resolve(false)
    restIsSent.set(page, () => resolve(true))
    page.handlers.unload.push(() => resolve(false))
  })

/** At once on the page in front, on another when somebody comes back to it: never when it is closed first. */
function whenShown(page: Page, act: () => void) {
  if (topPage() === page) return act()
  const wait = () => {
    page.handlers.show = page.handlers.show.filter((handler) => handler !== wait)
    act()
  }
  page.handlers.show.push(wait)
}

// --- Back to the form ---

interface Restored<Draft> {
  draft: Draft
  /** The record that it is an edit of. */
  read: object | null
  booked: Booked
}
let restoring: (Restored<unknown> & { route: string }) | null = null

async function returnToForm(save: KeptSave, page?: Page): Promise<boolean> {
  const place = page ? pageStack().indexOf(page) : -1
  if (place >= 0) return goBack(pageStack().length - 1 - place)
  if (!save.form) return true
  const { url, draft } = save.form
  restoring = {
    route: url.replace(/^\//, '').split('?')[0] ?? '',
    draft,
    read: save.read ?? null,
    booked: save.booked,
  }
  if (await openUrl(url)) return true
  restoring = null
  return false
}

/** What was typed into this form before its save was refused: for the page that is opened to mend it. */
export function takeRestored<Draft>(page: Page): Restored<Draft> | null {
  if (restoring?.route !== page.route) return null
  const taken = restoring
  restoring = null
  return taken as Restored<Draft> | null
}

// --- The notice above all pages ---

function hide(save: KeptSave) {
  saveNotices.list = saveNotices.list.filter((notice) => notice.save !== save)
}

function show(notice: Omit<SaveNotice, 'choose' | 'message'> & Partial<SaveNotice>) {
  const shown = { message: '', choose: () => {}, ...notice }
  const others = saveNotices.list.filter(({ save }) => save !== notice.save)
  saveNotices.list = [...others, shown]
}

/** Waits for the user's choice; `ms` above 0 takes the notice away by itself. */
function ask(notice: Parameters<typeof show>[0], ms = 0): Promise<SaveChoice> {
  return new Promise((resolve) => {
    const choose = (choice: SaveChoice) => {
      clearTimeout(timer)
      hide(notice.save)
      resolve(choice)
    }
    const timer = ms ? setTimeout(choose, ms, 'drop') : undefined
    show({ ...notice, choose })
  })
}

/** The notices of who is signed in. */
export const ownNotices = () => saveNotices.list.filter(({ save }) => isOwnSave(save))
