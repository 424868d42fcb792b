import { STORAGE_KEYS } from '@/config'
import { deviceStorage } from '@/platform/storage'
import { readUserInfo } from '../session'
import { readStorage, readStoredJson, removeStorageKey, writeStorage } from '../storage'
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
  /** A password or code in it was not kept: who takes it up can look for it, but not send it. */
  isCut?: boolean
  /** The record that is edited, as its form read it. Saves of an earlier version lack it. */
  read?: object | null
  /** Nobody has looked yet whether somebody else has changed it since: it is done before the first sending. */
  mustCompare?: boolean
  /** Records that can't be the new one: what its form was filled from, or its like that was there before. */
  known?: number[] | undefined
  isComplete: boolean
  /** The page that it came from, and what was typed there. */
  form: { url: string; draft: unknown } | null
  booked: Booked
  /** The step that may have gone out. */
  sent: string
  /** The user has typed and saved the same anew since: sent again, it would be there twice. */
  isRetyped?: boolean
  /** Nobody answered at some time: the user has been told of a doubt and hears how it ended. */
  wasUnclear: boolean
  ending: Ending | null
  isTold: boolean
}

/** More than one user makes of a kind in a day: equal documents of a day may be told apart by this alone. */
const MOST_KNOWN = 300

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

const SECRETS = ['password', 'code']

function withoutSecrets(save: KeptSave): KeptSave {
  const data = { ...(save.data as Record<string, unknown>) }
  const held = SECRETS.filter((name) => data[name])
  for (const name of held) data[name] = ''
  return { ...save, data, isCut: save.isCut || held.length > 0 }
}

/** What is saved matters more than the half-typed form, if there is no room for both. */
export function keepSave(whole: KeptSave, isSecret = false) {
  const save = isSecret ? withoutSecrets(whole) : whole
  const write = (text: string) => {
    writeStorage(save.key, text)
    return readStorage(save.key) === text
  }
  if (!write(JSON.stringify(save))) write(JSON.stringify({ ...save, form: null }))
}
export const forgetSave = ({ key }: KeptSave) => removeStorageKey(key)
export const readSave = (key: string) => readStoredJson<KeptSave>(key)

export function readSaveKeys(): string[] {
  const scope = readScope()
  const start = `${STORAGE_KEYS.keptSave}:${scope}`
  return scope ? deviceStorage.keys().filter((key) => key.startsWith(start)) : []
}

/** Beside the saves of the same user, by kind and step. */
const knownKey = ({ key, kind }: KeptSave, step: string) =>
  `${key.slice(0, key.lastIndexOf(':') + 1).replace(STORAGE_KEYS.keptSave, STORAGE_KEYS.savedIds)}${kind}:${step}`

const readKnown = (key: string) => readStoredJson<number[]>(key) ?? []

/** Whether this device knows the record as one that it saved: an equal one must be another. */
export const isKnownSaved = (save: KeptSave, step: string, id: number): boolean =>
  readKnown(knownKey(save, step)).includes(id)

export function rememberSaved(save: KeptSave, step: string, id: number) {
  const key = knownKey(save, step)
  const known = readKnown(key)
  if (id > 0 && !known.includes(id)) writeStorage(key, JSON.stringify([...known, id].slice(-MOST_KNOWN)))
}
