import { shallowReactive } from 'vue'

/** What a field of a form chooses from. */
export interface Choices<Item> {
  list: Item[]
  isLoading: boolean
  /** Asks for the list unless it is there: with the page, and again by whoever needs it and finds it missing. */
  load(): Promise<void>
}

export function useChoices<Item>(tag: string, fetch: () => Promise<Item[] | undefined>): Choices<Item> {
  let loading: Promise<void> | null = null

  async function ask() {
    choices.isLoading = true
    try {
      choices.list = (await fetch()) ?? []
    } catch (error) {
      console.warn(`[${tag}]`, error)
    }
    loading = null
    choices.isLoading = false
  }

  const choices = shallowReactive<Choices<Item>>({
    list: [],
    isLoading: false,
    load: async () => {
      if (!choices.list.length) await (loading ??= ask())
    },
  })
  return choices
}
