/*
 * Narrows the system setting record to the keys a screen names and hands it to useLiveRecord,
 * which shows a change at once and saves it behind.
 */
import type { SystemSetting } from '@/api/records'
import { fetchSystemSetting, updateSystemSetting } from '@/api/settings'
import { clearDictionaryCache } from '@/utils/dictionary-cache'
import { useLiveRecord } from './live-record'

/** A switch of the settings. */
export interface SettingSwitchRow<Key extends keyof SystemSetting = keyof SystemSetting> {
  key: Key
  label: string
  sub?: string
}

/** The settings that one screen shows. All of them are sent with each change, in this order. */
export function useSystemSettings<Key extends keyof SystemSetting>(
  keys: readonly Key[],
  clean = (values: Pick<SystemSetting, Key>) => values,
) {
  // A setting that is missing or null counts as 0; clean then runs over the initial values as well
  // as each reading.
  const pick = (from: Partial<SystemSetting>) =>
    clean(Object.fromEntries(keys.map((key) => [key, from[key] ?? 0])) as Pick<SystemSetting, Key>)

  const { shown, change, state, isUnsure, load } = useLiveRecord<Pick<SystemSetting, Key>>({
    tag: 'system-setting',
    initial: pick({}),
    async read() {
      // Runs ahead of each save too, since isShared reads first.
      clearDictionaryCache()
      const setting = await fetchSystemSetting()
      return setting && pick(setting)
    },
    save: updateSystemSetting,
    isShared: true,
  })

  // Whatever isn't 1 becomes 1.
  const flip = (key: Key) => change({ [key]: shown[key] === 1 ? 0 : 1 } as Partial<Pick<SystemSetting, Key>>)

  return { shown, change, flip, state, isUnsure, load }
}
