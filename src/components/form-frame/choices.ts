import { shallowReactive } from 'vue'

/** Where choices come from, as the sheets show it while they are missing. */
export interface ChoiceSource {
  isLoading: boolean
  hasFailed: boolean
  /** Asks for the list unless it is there: with the page, and again by whoever needs it and finds it missing. */
  load(): Promise<void>
  /** Asks for what was added to it. The old one stays until then. */
  reload(): Promise<void>
  /** Waits for a list that is on its way. */
  settle(): Promise<void>
}

/** What a field of a form chooses from. */
export interface Choices<Item> extends ChoiceSource {
  list: Item[]
}

export function useChoices<Item>(tag: string, fetch: () => Promise<Item[] | undefined>): Choices<Item> {
  let loading: Promise<void> | null = null

  async function ask() {
    choices.isLoading = true
    choices.hasFailed = false
    try {
      choices.list = (await fetch()) ?? []
    } catch (error) {
      console.warn(`[${tag}]`, error)
      choices.hasFailed = true
    }
    loading = null
    choices.isLoading = false
  }

  const choices = shallowReactive<Choices<Item>>({
    list: [],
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
