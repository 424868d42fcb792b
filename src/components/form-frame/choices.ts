import { shallowReactive } from 'vue'
import type { Named } from '@/api/records'
import { mayBeBooked } from '@/utils/request'

/** Where choices come from, as the sheets show it while they are missing. */
export interface ChoiceSource {
  isLoading: boolean
  hasFailed: boolean
  /** Asks for the list unless it is there: with the page, and again by whoever needs it and finds it missing. */
  load(): Promise<void>
}

/** What a field of a form chooses from. */
export interface Choices<Item> extends ChoiceSource {
  list: Item[]
  /** It was read, though it may be empty. */
  hasCome: boolean
  /** Asks for what was added to it. The old one stays until then. */
  reload(): Promise<void>
  /** Waits for a list that is on its way. */
  settle(): Promise<void>
}

/** A field that begins with one of them may still fill by itself. */
export const areToCome = ({ hasCome, hasFailed }: Choices<unknown>): boolean => !hasCome && !hasFailed

export function useChoices<Item>(tag: string, fetch: () => Promise<Item[] | undefined>): Choices<Item> {
  let loading: Promise<void> | null = null

  async function ask() {
    choices.isLoading = true
    choices.hasFailed = false
    try {
      choices.list = (await fetch()) ?? []
      choices.hasCome = true
    } catch (error) {
      console.warn(`[${tag}]`, error)
      choices.hasFailed = true
    }
    loading = null
    choices.isLoading = false
  }

  const choices = shallowReactive<Choices<Item>>({
    list: [],
    hasCome: false,
    isLoading: false,
    hasFailed: false,
    load: async () => {
      if (!choices.list.length) await (loading ??= ask())
    },
    reload: () => (loading = ask()),
    settle: async () => void (await loading),
  })
  return choices
}

/**
 * Adds what a list lacks, once: without an answer the list is read again, and tells whether it was stored. Gives its
 * id, or 0 where neither the answer nor the list names it.
 */
export async function addChoice<Item extends Named>(
  source: Choices<Item>,
  name: string,
  add: () => Promise<unknown>,
): Promise<number> {
  const known = new Set(source.list.map(({ id }) => id))
  const findAdded = () => source.list.find((item) => item.name === name && !known.has(item.id))?.id ?? 0
  // The try before may have been stored, too.
  if (source.hasFailed) await source.reload()
  const before = findAdded()
  if (before) return before
  try {
    return ((await add()) as { id?: number } | null)?.id ?? 0
  } catch (error) {
    if (!mayBeBooked(error)) throw error
    await source.reload()
    const stored = findAdded()
    if (!stored) throw error
    return stored
  }
}
