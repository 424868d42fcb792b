/** Does the work while no other window of this browser holds the name; waits for its turn. */
export const holdAlone = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  globalThis.navigator?.locks ? (navigator.locks.request(name, work) as Promise<T>) : work()
