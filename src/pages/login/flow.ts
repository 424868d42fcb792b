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
  const draft = loadFlowDraft()
  return Boolean(draft?.phone && (isIn ? draft.action === 'register' : draft.action))
}

export const readLoginType = (text: string | undefined): number => (text === '2' ? 2 : 1)
