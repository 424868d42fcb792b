/*
 * Gives the device a lasting random id and a readable name, and puts both into the request
 * headers.
 */
import { STORAGE_KEYS } from '@/config'
import { readDevice } from '@/platform/device'
import { readStorage, writeStorage } from './storage'

/** 32 hexadecimal characters, made once on this device. */
export function getDeviceId(): string {
  const stored = readStorage(STORAGE_KEYS.deviceId)
  if (stored) return stored
  // Each byte yields one digit by its remainder, 171 giving "b"; as 256 is a multiple of 16, all
  // sixteen digits are equally likely.
  const id = Array.from(crypto.getRandomValues(new Uint8Array(32)), (byte) => (byte % 16).toString(16)).join(
    '',
  )
  writeStorage(STORAGE_KEYS.deviceId, id)
  return id
}

export function getDeviceName(): string {
  const { model, platform } = readDevice()
  return `${model || 'Android'} · ${platform || 'app'}`
}

/** What every call says of the device it comes from. */
export const deviceHeaders = (form: boolean) => ({
  'Content-Type': form ? 'application/x-www-form-urlencoded' : 'application/json',
  'Mb-Client-Type': 'app',
  'Mb-Device-Id': getDeviceId(),
  'Mb-Device-Name': encodeURIComponent(getDeviceName()),
})
