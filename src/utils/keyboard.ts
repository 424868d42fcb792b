import { onKeyboardHeightChange } from '@/platform/keyboard'
import { enqueueTick } from './tick'

interface KeyboardHeightSubscriber {
  id: number
  cb: (height: number) => void
}

let subscribers: KeyboardHeightSubscriber[] = []
let lastId = 0
let installed = false
let lastHeight = 0

/** Calls back with the keyboard's height whenever it changes, and at once while the keyboard is up. */
export function subscribeKeyboardHeight(cb: (height: number) => void): number {
  const id = ++lastId
  subscribers.push({ id, cb })
  if (!installed) {
    installed = true
    enqueueTick(() => onKeyboardHeightChange(publishKeyboardHeight))
  }
  if (lastHeight > 0) cb(lastHeight)
  return id
}

/** Without an id everyone is removed: a page that closes leaves no follower behind. */
export function unsubscribeKeyboardHeight(id = 0) {
  subscribers = id > 0 ? subscribers.filter((subscriber) => subscriber.id !== id) : []
}

export function publishKeyboardHeight(height: number) {
  lastHeight = Math.max(0, Math.round(height))
  for (const { cb } of [...subscribers]) cb(lastHeight)
}
