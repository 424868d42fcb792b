import { reactive, ref } from 'vue'
import { onPageShow } from '@/platform/pages'
import { useLatest } from '@/utils/latest'
import { mayBeBooked } from '@/utils/request'
import { requireLogin } from '@/utils/session'

export interface LiveRecordOptions<Values extends object> {
  /** Names it in the log. */
  tag: string
  /** Shown until the record has arrived. */
  initial: Values
  read(): Promise<Values | null>
  save(values: Values): Promise<unknown>
  /** Others change it, too: it is read again before each change, which is then laid over what they have chosen. */
  isShared?: boolean
  /** After each reading that counts. */
  onRead?(): void
}

/**
 * A record without a save button: each change shows at once and is sent behind it, one after the other. A refused
 * one is taken back, and nothing else with it. Nothing is changed before the record has been read, and a reply from
 * before a change doesn't undo it.
 */
export function useLiveRecord<Values extends object>(options: LiveRecordOptions<Values>) {
  const { tag, read, save, isShared, onRead } = options
  const shown = reactive({ ...options.initial }) as Values
  /** What is shown before "ready" is nobody's choice. */
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  /** A change may have been saved, and the record could not be read since: what is shown may not be what holds. */
  const isUnsure = ref(false)
  const latest = useLatest()

  interface Change {
    patch: Partial<Values>
    complete?: () => Promise<Partial<Values>>
  }
  /** As the service has it. */
  let known = { ...options.initial }
  const changes: Change[] = []
  /** Nobody answered a change. */
  let isLost = false

  async function load() {
    const isLatest = latest()
    if (state.value === 'failed') state.value = 'loading'
    try {
      const values = await read()
      if (!isLatest()) return
      if (!values) return fail()
      hold(values)
      state.value = 'ready'
      onRead?.()
    } catch (error) {
      console.warn(`[${tag}]`, error)
      if (isLatest()) fail()
    }
  }

  /** As the service has it, but for what is being changed here. */
  function hold(values: Values) {
    known = values
    Object.assign(shown, values, ...changes.map(({ patch }) => patch))
    isLost = isUnsure.value = false
  }

  /** What was read before stays. */
  function fail() {
    if (state.value === 'loading') state.value = 'failed'
    isUnsure.value = isLost
  }

  /** `complete` finds out what else changes with it; all of it is sent at once. */
  function change(patch: Partial<Values>, complete?: Change['complete']) {
    if (state.value !== 'ready') return
    latest.drop()
    Object.assign(shown, patch)
    changes.push({ patch, complete })
    if (changes.length === 1) void send()
  }

  /** What can't hold any more shows as what does, and goes out with the next change. */
  function correct(patch: Partial<Values>) {
    Object.assign(known, patch)
    Object.assign(shown, patch)
  }

  function takeBack({ patch }: Change) {
    const later = changes.slice(1)
    for (const key of Object.keys(patch) as Array<keyof Values>) {
      if (!later.some((change) => key in change.patch)) shown[key] = known[key]
    }
  }

  async function send() {
    let hasFailed = false
    for (let change = changes[0]; change; change = changes[0]) {
      try {
        const more = await change.complete?.()
        if (more) {
          change.patch = { ...change.patch, ...more }
          Object.assign(shown, more)
        }
        if (isShared) {
          const now = await read()
          if (!now) throw new Error('the record is missing')
          hold(now)
        }
        await save({ ...known, ...change.patch }).catch((error: unknown) => {
          isLost ||= mayBeBooked(error)
          throw error
        })
        // Over what was corrected meanwhile.
        known = { ...known, ...change.patch }
      } catch (error) {
        console.warn(`[${tag} update]`, error)
        takeBack(change)
        hasFailed = true
      }
      changes.shift()
    }
    // Without an answer it may have been saved all the same.
    if (hasFailed) await load()
  }

  onPageShow(() => void (requireLogin() && !changes.length && load()))

  return { shown, state, isUnsure, load, change, correct }
}
