import { startOfDay, toSeconds } from '../dates'

let last = 0

/**
 * The day of a document with the time of the tap, in epoch seconds: a save is recognised by it. No two saves of this
 * device get the same.
 */
export function stampSecond(day = toSeconds(new Date())): number {
  last = Math.max(toSeconds(new Date()), last + 1)
  const midnight = (seconds: number) => toSeconds(startOfDay(new Date(seconds * 1000)))
  return midnight(day) + last - midnight(last)
}
