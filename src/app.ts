import { exitApplication, type ApplicationEvents } from '@/platform/application'
import { onAppEvent } from '@/platform/events'
import { showToast } from '@/platform/feedback'
import { relaunch, topPage } from '@/platform/pages'
import { loadPerms } from '@/store/perm'
import {
  fetchAppErrorDebug,
  reportUncaughtError,
  uploadCrashReport,
  uploadPendingReport,
} from '@/utils/error-report'
import {
  appendRunLog,
  beginRunLog,
  flushRunLog,
  isDebugMaster,
  loadDebugSwitches,
  LOG_KEYS,
  setDebugEnabled,
  setDebugMaster,
} from '@/utils/run-log'
import { Unwanted } from '@/utils/request-gate'
import { watchDays } from '@/utils/page-return'
import { readSaveKeys } from '@/utils/saves/kept'
import { isLoggedIn, SIGNED_IN } from '@/utils/session'
import { readStorage, writeStorage } from '@/utils/storage'
import { enqueueTick } from '@/utils/tick'

const SECOND_PRESS = 2000

let backPressedAt = 0
let isAfterCrash = false

/** The run before was never ended: a run log that was open then is no place to start. */
export const hasCrashedBefore = () => isAfterCrash

/** Applies what the service says of the run log; the settings do the same each time they are shown. */
export async function applyDebugSwitches() {
  const reply = await fetchAppErrorDebug()
  const logEnabled = reply?.logEnabled ?? true
  setDebugMaster(logEnabled)
  setDebugEnabled((reply?.enabled ?? false) && logEnabled)
}

/** A run log that the phone brings back after a crash is no place to start. */
function leaveRunLogScreen() {
  setTimeout(() => {
    if (topPage()?.route.includes('debug/log')) {
      void relaunch(isLoggedIn() ? '/pages/index/index' : '/pages/login/login')
    }
  }, 300)
}

/** Goes on with the saves that this user has left without an ending, in an earlier run or sign-in. */
async function takeUpSaves() {
  if (!readSaveKeys().length) return
  try {
    const road = await import('@/components/save-notice/road')
    road.takeUpSaves()
  } catch (error) {
    // The next time the program is shown will do.
    console.warn('[saves]', error)
  }
}

export const application: ApplicationEvents = {
  launch(isOpenElsewhere) {
    console.info('App Launch')
    onAppEvent(SIGNED_IN, () => void takeUpSaves())
    watchDays()
    // A run that another window still lives in hasn't ended: this one only joins it.
    const isUnfinished = (isAfterCrash = !isOpenElsewhere && readStorage(LOG_KEYS.running) === '1')
    writeStorage(LOG_KEYS.running, '1')
    loadDebugSwitches()
    if (isOpenElsewhere) appendRunLog('APP', 'launch')
    else beginRunLog(isUnfinished)
    const isIn = isLoggedIn()
    // A turn later, so that the first page's own calls go before it; reports come after both.
    if (isIn) enqueueTick(() => void loadPerms())
    if (!isOpenElsewhere) {
      uploadPendingReport()
      uploadCrashReport()
    }
    if (isIn) {
      enqueueTick(() => {
        applyDebugSwitches().catch((error: unknown) => console.warn('[app-error flag]', error))
      })
    }
    if (isUnfinished) enqueueTick(leaveRunLogScreen)
  },

  show() {
    console.info('App Show')
    // Perhaps back from where it had been left for good.
    writeStorage(LOG_KEYS.running, '1')
    appendRunLog('APP', 'show')
    void takeUpSaves()
  },

  hide() {
    console.info('App Hide')
    appendRunLog('APP', 'hide')
    // The system may end the program before the next turn, and that is no crash.
    if (isDebugMaster()) flushRunLog()
  },

  error: (error) => reportUncaughtError('js', error),
  rejection(reason) {
    if (!(reason instanceof Unwanted)) reportUncaughtError('promise', reason)
  },

  lastPageBack() {
    console.info('App LastPageBackPress')
    const now = Date.now()
    if (backPressedAt && now - backPressedAt < SECOND_PRESS) {
      application.exit()
      return exitApplication()
    }
    backPressedAt = now
    enqueueTick(() => showToast('再按一次退出应用', { position: 'bottom' }))
  },

  exit() {
    console.info('App Exit')
    writeStorage(LOG_KEYS.running, '0')
  },
}
