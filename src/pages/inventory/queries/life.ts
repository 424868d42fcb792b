import { formatDateFromSeconds } from '@/utils/dates'
import { lifeStateOf, type LifeState } from '@/utils/shelf-life'

const DAY = 86400

export interface BatchLife {
  made: string
  expiry: string
  days: number
  /** The part of its life that is left, 0 to 1. */
  left: number
  state: LifeState
}

interface Dated {
  productionDate?: number
  expiryDate?: number
  remainingDays?: number
  expiryWarnDays?: number
}

/** How long a batch still keeps; null when it has no day of expiry. */
export function lifeOf(batch: Dated): BatchLife | null {
  const { productionDate = 0, expiryDate = 0, remainingDays: days = 0, expiryWarnDays } = batch
  if (expiryDate <= 0) return null
  const whole = productionDate > 0 ? (expiryDate - productionDate) / DAY : 0
  return {
    made: formatDateFromSeconds(productionDate),
    expiry: formatDateFromSeconds(expiryDate),
    days,
    left: whole > 0 ? Math.min(1, Math.max(0, days / whole)) : Number(days > 0),
    state: lifeStateOf(days, expiryWarnDays),
  }
}

export const describeDays = ({ days, state }: BatchLife): string =>
  state === 'expired' ? `已过期: ${-days}天` : `剩余: ${days}天`
