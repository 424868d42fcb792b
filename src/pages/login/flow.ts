import { STORAGE_KEYS } from '@/config'
import { clearDraft, loadDraft, saveDraft } from '@/utils/draft'

/** What lets a screen of the SMS flow refill itself within half an hour. Never a password. */
export interface LoginFlowDraft {
  phone: string
  action: string
  loginType: number
  code: string
  companyName: string
}

export const loadFlowDraft = () => loadDraft<LoginFlowDraft>(STORAGE_KEYS.draftLoginFlow)
export const saveFlowDraft = (draft: Partial<LoginFlowDraft>) => saveDraft(STORAGE_KEYS.draftLoginFlow, draft)
export const clearFlowDraft = () => clearDraft(STORAGE_KEYS.draftLoginFlow)

/** Whether a screen of the flow can go on from its draft. Who is in already only has an account to add. */
export function isFlowLeftOpen(isIn: boolean): boolean {
  const { phone, action } = loadFlowDraft() ?? {}
  // Only a link leads there: it must not be needed twice.
  if (action === 'register') return true
  return Boolean(!isIn && phone && action)
}

export const readLoginType = (text: string | undefined): number => (text === '2' ? 2 : 1)
