import { STORAGE_KEYS } from '@/config'
import { deviceStorage } from '@/platform/storage'
import { readUserInfo } from '../session'
import { readStoredJson, removeStorageKey, writeStorage } from '../storage'
import type { Booked, Ending } from './kinds'

/** A save on the device, from the tap until its outcome is known and told. */
export interface KeptSave {
  /** Names the tenant and the user too. */
  key: string
  kind: string
  at: number
  /** The record's own name, for the notice. */
  name: string
  data: unknown
  isComplete: boolean
  /** The page that it came from, and what was typed there. */
  form: { url: string; draft: unknown } | null
  booked: Booked
  /** The step that may have gone out. */
  sent: string
  /** Nobody answered at some time: the user has been told of a doubt and hears how it ended. */
  wasUnclear: boolean
  ending: Ending | null
  isTold: boolean
}

const MOST_KNOWN = 50

function readScope(): string {
  const user = readUserInfo()
  return user ? `${user.tenantId ?? 0}:${user.userId ?? 0}:` : ''
}

let lastNumber = 0

export const newSaveKey = (): string =>
  `${STORAGE_KEYS.keptSave}:${readScope()}${Date.now().toString(36)}${(++lastNumber).toString(36)}`

/** Whether the save belongs to who is signed in. */
export const isOwnSave = ({ key }: KeptSave): boolean => {
  const scope = readScope()
  return scope !== '' && key.startsWith(`${STORAGE_KEYS.keptSave}:${scope}`)
}

export const keepSave = (save: KeptSave) => writeStorage(save.key, JSON.stringify(save))
export const forgetSave = ({ key }: KeptSave) => removeStorageKey(key)
export const readSave = (key: string) => readStoredJson<KeptSave>(key)

export function readSaveKeys(): string[] {
  const scope = readScope()
  const start = `${STORAGE_KEYS.keptSave}:${scope}`
  return scope ? deviceStorage.keys().filter((key) => key.startsWith(start)) : []
}

const knownKey = (kind: string) => `${STORAGE_KEYS.savedIds}:${readScope()}${kind}`

const readKnown = (kind: string) => readStoredJson<number[]>(knownKey(kind)) ?? []

/** Whether this device knows the record as one that it saved: an equal one must be another. */
export const isKnownSaved = (kind: string, id: number): boolean => readKnown(kind).includes(id)

export function rememberSaved(kind: string, id: number) {
  if (id > 0 && !isKnownSaved(kind, id)) {
    writeStorage(knownKey(kind), JSON.stringify([...readKnown(kind), id].slice(-MOST_KNOWN)))
  }
}
