/** The device's key-value store of texts. Every operation may throw: `utils/storage` is the safe way in. */
export const deviceStorage = {
  get: (key: string): unknown => localStorage.getItem(key),
  set: (key: string, value: string) => localStorage.setItem(key, value),
  remove: (key: string) => localStorage.removeItem(key),
  keys: (): string[] => Object.keys(localStorage),
}
