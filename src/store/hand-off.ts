/** What one page leaves for another, in memory: taken once, then the slot is empty. */
export interface HandOff<T> {
  put(value: T): void
  take(): T | null
}

export function handOff<T>(): HandOff<T> {
  let slot: T | null = null
  return {
    put: (value) => void (slot = value),
    take() {
      const taken = slot
      slot = null
      return taken
    },
  }
}
