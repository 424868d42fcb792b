import { get, post } from './call'
import type { SystemSetting, UserPreference } from './records'

const BASIC = '/tenant/settings/basic'

export const fetchSystemSetting = () => get<SystemSetting | null>(`${BASIC}/system-setting`)

/** Takes the settings that a screen shows; the others stay. */
export const updateSystemSetting = (body: Partial<SystemSetting>) =>
  post(`${BASIC}/system-setting/update`, body)

export const fetchUserPreference = () => get<UserPreference | null>(`${BASIC}/user-preference`)
