import { shallowReactive } from 'vue'

/** What a field of a form chooses from. */
export interface Choices<Item> {
  list: Item[]
  /** Asks for the list unless it is there: with the page, and again by whoever opens the field without it. */
  load(): Promise<void>
}

export function useChoices<Item>(tag: string, fetch: () => Promise<Item[] | undefined>): Choices<Item> {
  let isLoading = false
  const choices = shallowReactive<Choices<Item>>({
    list: [],
    async load() {
      if (isLoading || choices.list.length) return
      isLoading = true
      try {
        choices.list = (await fetch()) ?? []
      } catch (error) {
        console.warn(`[${tag}]`, error)
      }
      isLoading = false
    },
  })
  return choices
}
