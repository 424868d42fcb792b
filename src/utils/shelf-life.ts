import { startOfDay } from './dates'

export type LifeState = 'expired' | 'soon' | 'normal'

const DAY = 86_400_000
/** Where the goods have no days of warning of their own. */
const SOON = 7

/** From today to the day of that second: below 0 once it is past. */
export const daysUntil = (seconds: number): number =>
  Math.round((startOfDay(new Date(seconds * 1000)).getTime() - startOfDay(new Date()).getTime()) / DAY)

/** How batches are coloured, wherever they are shown. */
export function lifeStateOf(days: number, warnDays = 0): LifeState {
  if (days < 0) return 'expired'
  return days < (warnDays > 0 ? warnDays : SOON) ? 'soon' : 'normal'
}
