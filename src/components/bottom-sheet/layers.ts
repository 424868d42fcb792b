const LOWEST = 40
let taken: number[] = []

/** The place of a sheet that opens now: the wanted one, or above every sheet that is open. */
export function takeLayer(wanted: number): { zIndex: number; release(): void } {
  const zIndex = wanted > 0 ? wanted : Math.max(LOWEST - 1, ...taken) + 1
  taken.push(zIndex)
  return { zIndex, release: () => void taken.splice(taken.indexOf(zIndex), 1) }
}
