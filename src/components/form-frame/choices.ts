import { shallowReactive } from 'vue'

/** What a field of a form chooses from. */
export interface Choices<Item> {
  list: Item[]
  /** Asks for the list unless it is there: with the page, and again by whoever needs it and finds it missing. */
  load(): Promise<void>
}

export function useChoices<Item>(tag: string, fetch: () => Promise<Item[] | undefined>): Choices<Item> {
  let loading: Promise<void> | null = null

  async function ask() {
    try {
      choices.list = (await fetch()) ?? []
    } catch (error) {
      console.warn(`[${tag}]`, error)
    }
    loading = null
  }

  const choices = shallowReactive<Choices<Item>>({
    list: [],
    load: async () => {
      if (!choices.list.length) await (loading ??= ask())
    },
  })
  return choices
}
