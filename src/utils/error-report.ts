import { appVersion, readDevice, readNetworkType, readWindow } from '@/platform/device'
import { topPage } from '@/platform/pages'
import { clearDictionaryCache } from './dictionary-cache'
import { sendRequest } from './request'
import {
  appendRunLog,
  buildRunLogExport,
  describeError,
  formatRecentRunLog,
  isDebugMaster,
  LOG_KEYS,
  MAX_ENTRIES,
  readLogList,
  readPreviousRunLog,
  restartRunLog,
  sinceSignOut,
  snapshotRunLog,
} from './run-log'
import { readStorage, readStoredJson, writeStorage } from './storage'
import { enqueueTick } from './tick'

/** The body of every error report. */
export interface AppErrorReport {
  errorType: 'js' | 'promise' | 'crash' | 'manual'
  errorMessage: string
  errorDetail: string
  contextLog: string
  pageRoute: string
  appVersion: string
  deviceBrand: string
  deviceModel: string
  osName: string
  osVersion: string
  screen: string
  netType: string
  deviceInfo: string
}

/** The fingerprint of a report that the service accepted. */
interface SentReport {
  fp?: string
  at?: number
}

const WEEK = 604800000
const MOST_SENT = 200

let lastFingerprint = ''

function buildReport(
  facts: Pick<AppErrorReport, 'errorType' | 'errorMessage' | 'errorDetail' | 'contextLog'>,
  withRatio = false,
): AppErrorReport {
  const device = readDevice()
  const view = readWindow()
  const ratio = withRatio && view.pixelRatio > 0 ? `@${view.pixelRatio}` : ''
  return {
    ...facts,
    pageRoute: topPage()?.route ?? '',
    appVersion,
    deviceBrand: device.brand,
    deviceModel: device.model,
    osName: device.osName,
    osVersion: device.osVersion,
    screen: `${view.windowWidth}x${view.windowHeight}${ratio}`,
    netType: readNetworkType(),
    deviceInfo: JSON.stringify({ ...device, ...view }),
  }
}

export async function reportAppError(report: Partial<AppErrorReport>) {
  await sendRequest({ url: '/tenant/app-error/report', method: 'POST', data: report, auth: true })
  // What is held may be what went wrong.
  clearDictionaryCache()
}

/** Whether the run-log screen is offered, and whether anything is recorded. */
export const fetchAppErrorDebug = () =>
  sendRequest<{ enabled?: boolean; logEnabled?: boolean } | null>({
    url: '/tenant/app-error/debug',
    method: 'GET',
    data: {},
    auth: true,
  })

export const reportFingerprint = (type: string, report: Partial<AppErrorReport>): string =>
  `${type}|${report.pageRoute ?? ''}|${(report.errorMessage ?? '').slice(0, 120)}`

export const wasReportSent = (fingerprint: string): boolean =>
  readLogList<SentReport | null>(LOG_KEYS.sent).some(
    (sent) => (sent?.fp ?? '') === fingerprint && Date.now() - (sent?.at ?? 0) < WEEK,
  )

export function recordSentReport(fingerprint: string) {
  const kept = readLogList<SentReport | null>(LOG_KEYS.sent).filter(
    (sent) => sent && (sent.fp ?? '') !== fingerprint && Date.now() - (sent.at ?? 0) <= WEEK,
  )
  const sent = [...kept, { fp: fingerprint, at: Date.now() }].slice(-MOST_SENT)
  writeStorage(LOG_KEYS.sent, JSON.stringify(sent))
}

/** An accepted report empties the pending slot only while that still holds it. */
export function clearRunLogAfterReport(acceptedText: string) {
  enqueueTick(() => {
    if (readStorage(LOG_KEYS.pending) === acceptedText) writeStorage(LOG_KEYS.pending, '')
    restartRunLog({ tag: 'RPT', msg: '异常已上报，本地日志已按策略清空' })
  })
}

/** An uncaught error or rejection: reported once, kept until the service has it. */
export function reportUncaughtError(type: 'js' | 'promise', error: unknown) {
  if (!isDebugMaster()) return
  const errorDetail = describeError(error)
  const errorMessage = (errorDetail.split('\n')[0] ?? '').slice(0, 200)
  const contextLog = formatRecentRunLog(MAX_ENTRIES)
  const report = buildReport({ errorType: type, errorMessage, errorDetail, contextLog }, true)
  const fingerprint = reportFingerprint(type, report)
  if (fingerprint === lastFingerprint || wasReportSent(fingerprint)) return
  lastFingerprint = fingerprint
  const text = JSON.stringify(report)
  writeStorage(LOG_KEYS.pending, text)
  appendRunLog(type, errorDetail)
  enqueueTick(() => {
    reportAppError(report).then(
      () => {
        recordSentReport(fingerprint)
        clearRunLogAfterReport(text)
      },
      (failure: unknown) => {
        appendRunLog('RPT-FAIL', describeError(failure))
        console.warn('[app-error report]', failure)
      },
    )
  })
}

/** Sends what an earlier run could not. */
export function uploadPendingReport() {
  if (!isDebugMaster() || !readStorage(LOG_KEYS.pending)) return
  enqueueTick(() => {
    const text = readStorage(LOG_KEYS.pending)
    const report = readStoredJson<Partial<AppErrorReport>>(LOG_KEYS.pending)
    if (!report) return writeStorage(LOG_KEYS.pending, '')
    const fingerprint = reportFingerprint(report.errorType ?? 'js', report)
    reportAppError(report).then(
      () => {
        recordSentReport(fingerprint)
        clearRunLogAfterReport(text)
      },
      (failure: unknown) => console.warn('[app-error pending]', failure),
    )
  })
}

/** Reports that the run before ended in a crash, with its log. */
export function uploadCrashReport() {
  const previous = readStorage(LOG_KEYS.previous)
  if (!isDebugMaster() || readStorage(LOG_KEYS.crashPending) !== '1' || previous.length <= 2) return
  enqueueTick(() => {
    const errorMessage = '应用异常退出（上次启动未正常结束）'
    const log = JSON.stringify(sinceSignOut(readPreviousRunLog()))
    const facts = { errorMessage, errorDetail: log, contextLog: log }
    reportAppError(buildReport({ errorType: 'crash', ...facts })).then(
      () => {
        writeStorage(LOG_KEYS.crashPending, '0')
        console.info('[app-crash upload] ok')
      },
      (failure: unknown) => console.warn('[app-crash upload] fail', failure),
    )
  })
}

/** Both runs' logs, sent by the user. */
export function uploadRunLog() {
  const errorDetail = buildRunLogExport()
  const counts = `本次 ${snapshotRunLog().length} 条 / 上次 ${readPreviousRunLog().length} 条`
  const errorMessage = `手动上传运行日志（${counts}）`
  const report = buildReport({ errorType: 'manual', errorMessage, errorDetail, contextLog: errorDetail })
  return reportAppError({ ...report, pageRoute: '/pages/debug/log' })
}
