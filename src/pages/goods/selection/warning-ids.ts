import { parseNumber } from '@/utils/numbers'
import { readStoredJson } from '@/utils/storage'

/** Where the ticked goods wait for their warning levels, also across a reload. */
export const WARNING_IDS = 'goodsBatchWarningIds'

export function readWarningIds(): number[] {
  const stored = readStoredJson<unknown>(WARNING_IDS)
  return Array.isArray(stored) ? stored.map((id) => parseNumber(id as number)).filter((id) => id > 0) : []
}
