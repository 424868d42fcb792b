import { STORAGE_KEYS } from '@/config'
import { parseNumber } from '@/utils/numbers'
import { readStoredJson } from '@/utils/storage'

/** The ticked goods wait for their warning levels, also across a reload. */
export function readWarningIds(): number[] {
  const stored = readStoredJson<unknown>(STORAGE_KEYS.warningIds)
  return Array.isArray(stored) ? stored.map((id) => parseNumber(id as number)).filter((id) => id > 0) : []
}
