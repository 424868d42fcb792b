import { readStoredJson, writeStorage } from './storage'

const LAST_SEND = 'kivo_sms_last_send'
const SEND_TIMES = 'kivo_sms_send_times'
const PAUSE = 60
const HOUR = 3600000
const MOST_PER_HOUR = 5

export interface SmsSendCheck {
  allowed: boolean
  waitSeconds: number
  /** What to tell the user; empty when allowed. */
  reason: string
}

const readRecord = <T>(key: string): Record<string, T> => {
  const record = readStoredJson<Record<string, T>>(key)
  return record && typeof record === 'object' ? record : {}
}

/** Sends of the last hour. After the clock was set back, those that lie ahead count as none. */
const recentSends = (mobile: string, now: number): number[] => {
  const times = readRecord<number[]>(SEND_TIMES)[mobile]
  return Array.isArray(times) ? times.filter((time) => time <= now && now - time < HOUR) : []
}

/** Seconds until another code may be asked for; 0 when it may. */
export function getSmsCooldownSeconds(mobile: string): number {
  const last = readRecord<number>(LAST_SEND)[mobile]
  const elapsed = Math.floor((Date.now() - (last ?? 0)) / 1000)
  return last === undefined || elapsed < 0 ? 0 : Math.max(0, PAUSE - elapsed)
}

export const waitText = (seconds: number) => `发送太频繁，请${seconds}秒后再试`

/** One code a minute, five an hour, for each number. */
export function checkSmsSendAllowed(mobile: string): SmsSendCheck {
  const wait = getSmsCooldownSeconds(mobile)
  if (wait) return { allowed: false, waitSeconds: wait, reason: waitText(wait) }
  const now = Date.now()
  const sends = recentSends(mobile, now)
  if (sends.length < MOST_PER_HOUR) return { allowed: true, waitSeconds: 0, reason: '' }
  return {
    allowed: false,
    waitSeconds: Math.ceil((HOUR - (now - Math.min(...sends))) / 1000),
    reason: '获取次数已达上限（5次/小时），请稍后再试',
  }
}

/** Called once the service has accepted a send. */
export function recordSmsSend(mobile: string) {
  const now = Date.now()
  writeStorage(LAST_SEND, JSON.stringify({ ...readRecord<number>(LAST_SEND), [mobile]: now }))
  const times = [...recentSends(mobile, now), now]
  writeStorage(SEND_TIMES, JSON.stringify({ ...readRecord<number[]>(SEND_TIMES), [mobile]: times }))
}
