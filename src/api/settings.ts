/*
 * Reads and saves three groups of a tenant's basic settings, each with one read and one update
 * under a shared path. A read may come back null, so the caller has to bring its own defaults.
 */
import { get, post } from './call'
import type { PointsSetting, SystemSetting, UserPreference } from './records'

const BASIC = '/tenant/settings/basic'

export const fetchSystemSetting = () => get<SystemSetting | null>(`${BASIC}/system-setting`)

/** Takes the settings of one screen, all of them; those of the other stay. */
export const updateSystemSetting = (body: Partial<SystemSetting>) =>
  post(`${BASIC}/system-setting/update`, body)

export const fetchUserPreference = () => get<UserPreference | null>(`${BASIC}/user-preference`)
/**
 * Takes the whole preference, where the system settings also accept a part.
 */
export const updateUserPreference = (body: UserPreference) => post(`${BASIC}/user-preference/update`, body)

export const fetchPointsSetting = () => get<PointsSetting | null>(`${BASIC}/points-setting`)
export const updatePointsSetting = (body: PointsSetting) => post(`${BASIC}/points-setting/update`, body)
