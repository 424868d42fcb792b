import { readStorage, removeStorageKey, writeStorage } from './storage'

const LIFETIME = 1800000

/** Keeps a half-filled form for half an hour. Callers leave passwords out. */
export function saveDraft(key: string, state: object | null) {
  if (!state) return
  try {
    writeStorage(key, JSON.stringify({ ...state, updatedAt: Date.now() }))
  } catch {
    console.warn('[draft] save fail:', key)
  }
}

export function loadDraft<T extends object>(key: string): (Partial<T> & { updatedAt: number }) | null {
  const text = readStorage(key)
  if (!text) return null
  try {
    const draft = JSON.parse(text) as (Partial<T> & { updatedAt?: number }) | null
    if (!draft) return null
    if (draft.updatedAt && Date.now() - draft.updatedAt <= LIFETIME)
      return { ...draft, updatedAt: draft.updatedAt }
  } catch {
    // Unreadable is as good as none.
  }
  removeStorageKey(key)
  return null
}

export const clearDraft = (key: string) => removeStorageKey(key)
