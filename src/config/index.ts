/** The name that the program carries until the service gives its own. */
export const APP_NAME = 'Tolvane进销存'

const env = (import.meta.env ?? {}) as ImportMetaEnv
const ownOrigin = globalThis.location?.origin ?? 'http://localhost'
const address = (value: string | undefined) => (value || ownOrigin).replace(/\/+$/, '')

/** Scheme and host of the service, no slash at the end. */
export const SERVICE_BASE_URL = address(env.SERVICE_BASE_URL)
/** The host of the client's own pictures under "/static/". */
export const OBJECT_STORAGE_BASE_URL = address(env.OBJECT_STORAGE_BASE_URL)
export const SHARE_WECHAT_APP_ID = env.SHARE_WECHAT_APP_ID ?? ''
export const SHARE_MINI_ORIGIN_ID = env.SHARE_MINI_ORIGIN_ID ?? ''

/** What the device keeps between runs. */
export const STORAGE_KEYS = {
  token: 'kivo_token',
  refreshToken: 'kivo_refresh_token',
  tokenExpireAt: 'kivo_token_expire_at',
  refreshExpireAt: 'kivo_refresh_expire_at',
  userInfo: 'kivo_user_info',
  deviceId: 'kivo_device_id',
  loginRemember: 'kivo_login_remember',
  tenantList: 'kivo_tenant_list',
  curStoreId: 'kivo_cur_store_id',
  curStoreName: 'kivo_cur_store_name',
  curStoreTenant: 'kivo_cur_store_tenant',
  homeGuided: 'kivo_home_guided',
  homeFuncCache: 'kivo_home_func_cache',
  recentFuncCache: 'kivo_recent_func_cache',
  draftLoginFlow: 'kivo_draft_login_flow',
  draftChangePwd: 'kivo_draft_change_pwd',
  pairedPrinters: 'kivo_ble_printers',
  defaultPrinters: 'kivo_ble_default_printers',
  keptSave: 'kivo_kept_save',
  savedIds: 'kivo_saved_ids',
  sharePicks: 'goodsShareSelected',
  warningIds: 'goodsBatchWarningIds',
} as const
