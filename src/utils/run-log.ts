import { APP_NAME } from '@/config'
import { readDevice } from '@/platform/device'
import { topPage } from '@/platform/pages'
import { readStorage, readStoredJson, writeStorage } from './storage'
import { enqueueTick } from './tick'

/** One entry of the run log. */
export interface LogEntry {
  t: string
  tag: string
  msg: string
  route: string
}

export const LOG_KEYS = {
  current: '__dbg_log_cur',
  previous: '__dbg_log_prev',
  running: '__dbg_running',
  enabled: '__dbg_enabled',
  master: '__dbg_master',
  pending: '__dbg_pending',
  crashPending: '__dbg_crash_pending',
  sent: '__dbg_sent',
} as const

export const MAX_ENTRIES = 300
const FLUSH_PAUSE = 300
const SIGNED_OUT = 'signed out'

let entries: LogEntry[] = []
/** What the stored log still lacks. Other windows write into it, too. */
let unwritten: LogEntry[] = []
let master = true
let enabled = false
let flushScheduled = false
let lastFlush = 0

const digits = (value: number, count = 2) => String(value).padStart(count, '0')

function clockText(date: Date) {
  const { h, m, s } = { h: date.getHours(), m: date.getMinutes(), s: date.getSeconds() }
  return `${digits(h)}:${digits(m)}:${digits(s)}`
}

export const isDebugMaster = (): boolean => master
export const isDebugEnabled = (): boolean => enabled

/** Whether anything is recorded and reported at all. */
export function setDebugMaster(on: boolean) {
  master = on
  writeStorage(LOG_KEYS.master, on ? '1' : '0')
}

/** Whether the settings offer the run-log screen. */
export function setDebugEnabled(on: boolean) {
  enabled = on
  writeStorage(LOG_KEYS.enabled, on ? '1' : '0')
}

export function loadDebugSwitches() {
  enabled = readStorage(LOG_KEYS.enabled) === '1'
  master = readStorage(LOG_KEYS.master) !== '0'
}

export function appendRunLog(tag: string, msg: string) {
  if (!master) return
  addEntry({ tag, msg, route: topPage()?.route ?? '' })
}

function addEntry(facts: Omit<LogEntry, 't'>) {
  const now = new Date()
  const entry = { t: `${clockText(now)}.${digits(now.getMilliseconds(), 3)}`, ...facts }
  entries.push(entry)
  if (entries.length > MAX_ENTRIES) entries = entries.slice(-MAX_ENTRIES)
  unwritten.push(entry)
  scheduleFlush()
}

/** One write serves a burst of entries. */
function scheduleFlush() {
  if (flushScheduled) return
  flushScheduled = true
  enqueueTick(() => {
    flushScheduled = false
    if (Date.now() - lastFlush < FLUSH_PAUSE) scheduleFlush()
    else flushRunLog()
  })
}

/** Writes at once: a run that is about to be ended has no next turn. */
export function flushRunLog() {
  lastFlush = Date.now()
  const all = [...parseEntries(readStorage(LOG_KEYS.current)), ...unwritten]
  unwritten = []
  writeStorage(LOG_KEYS.current, JSON.stringify(all.slice(-MAX_ENTRIES)))
}

const hasEntries = (stored: string) => stored.length > 2

/** Starts this run's log. The previous run's is kept while a report or a crash still needs it. */
export function beginRunLog(previousUnfinished: boolean) {
  if (!master) return
  const isPending = hasEntries(readStorage(LOG_KEYS.pending))
  const stored = readStorage(LOG_KEYS.current)
  const previous = (isPending || previousUnfinished) && hasEntries(stored) ? stored : ''
  writeStorage(LOG_KEYS.previous, previous)
  if (!isPending) {
    // A run that the system ended in the background is no crash.
    const lastLife = parseEntries(previous).findLast(({ tag, msg }) => tag === 'APP' && msg !== SIGNED_OUT)
    writeStorage(LOG_KEYS.crashPending, previous && lastLife?.msg !== 'hide' ? '1' : '0')
  }
  writeStorage(LOG_KEYS.current, '')
  writeStorage(LOG_KEYS.running, '1')
  entries = []
  unwritten = []
  flushScheduled = false
  lastFlush = 0
  if (isPending) appendRunLog('APP', 'launch（上次有异常待补传，本地日志暂不清空）')
  else appendRunLog('APP', previousUnfinished ? 'launch（上次异常退出，已保留一份现场）' : 'launch')
}

function parseEntries(text: string): LogEntry[] {
  try {
    const list = JSON.parse(text || '[]') as unknown
    if (!Array.isArray(list)) return []
    return (list as Array<Partial<LogEntry> | null>)
      .filter((entry) => entry !== null)
      .map(({ t = '', tag = '', msg = '', route = '' }) => ({ t, tag, msg, route }))
  } catch {
    return []
  }
}

/** Stands where somebody's sign-in ended: reports under the next one's name hold nothing of what he did. */
export function markSignOut() {
  appendRunLog('APP', SIGNED_OUT)
  const waiting = readStoredJson<object>(LOG_KEYS.pending)
  if (waiting) writeStorage(LOG_KEYS.pending, JSON.stringify({ ...waiting, contextLog: '' }))
}

export const sinceSignOut = (list: readonly LogEntry[]): LogEntry[] =>
  list.slice(list.findLastIndex(({ tag, msg }) => tag === 'APP' && msg === SIGNED_OUT) + 1)

export const snapshotRunLog = (): LogEntry[] => [...entries]
export const readPreviousRunLog = (): LogEntry[] => parseEntries(readStorage(LOG_KEYS.previous))

export const formatRunLog = (list: readonly LogEntry[]): string =>
  list.map(({ t, tag, msg, route }) => `${t} [${tag}] ${route && `(${route}) `}${msg}\n`).join('')
export const formatRunLogReversed = (list: readonly LogEntry[]): string => formatRunLog(list.toReversed())
export const formatRecentRunLog = (count: number): string => formatRunLog(sinceSignOut(entries).slice(-count))

/** An error's own text and, when it has one, its stack. */
export function describeError(error: unknown): string {
  if (error === null || error === undefined) return 'null'
  let text: string
  try {
    text = String(error)
  } catch {
    return 'unknown error'
  }
  const stack = (error as { stack?: unknown }).stack
  return typeof stack === 'string' && stack ? `${text}\n${stack}` : text
}

export function readDeviceText(): string {
  try {
    const { brand, model, osName, osVersion } = readDevice()
    return `${brand} ${model} · ${osName} ${osVersion}`
  } catch {
    return ''
  }
}

/** Both runs as the text file that a user hands on. */
export function buildRunLogExport(): string {
  const now = new Date()
  const day = `${now.getFullYear()}-${digits(now.getMonth() + 1)}-${digits(now.getDate())}`
  const previous = readPreviousRunLog()
  const device = readDeviceText()
  return [
    `==== ${APP_NAME} 运行日志 ====\n`,
    `导出时间：${day} ${clockText(now)}\n`,
    device && `设备：${device}\n`,
    `本次会话：${entries.length} 条 / 上次会话：${previous.length} 条\n`,
    '\n==== 本次会话（最新在上）====\n',
    formatRunLogReversed(entries),
    '\n==== 上次会话（上一次进程，可能是崩溃前）（最新在上）====\n',
    formatRunLogReversed(previous),
  ].join('')
}

export function buildRunLogFileName(): string {
  const now = new Date()
  const day = `${now.getFullYear()}${digits(now.getMonth() + 1)}${digits(now.getDate())}`
  return `quillo-log-${day}-${clockText(now).replaceAll(':', '')}.txt`
}

/** The user's clear; reports that still wait stay. */
export function clearRunLog() {
  entries = []
  unwritten = []
  writeStorage(LOG_KEYS.current, '')
  writeStorage(LOG_KEYS.previous, '')
}

/** After an accepted report the logs have served; one entry says so, whatever the switches. */
export function restartRunLog(entry: Omit<LogEntry, 't' | 'route'>) {
  clearRunLog()
  addEntry({ ...entry, route: '' })
}

export const readLogList = <T>(key: string): T[] => {
  const list = readStoredJson<unknown>(key)
  return Array.isArray(list) ? (list as T[]) : []
}
