/// <reference types="vite/client" />

interface ImportMetaEnv {
  /**
   * These may be unset: the two addresses then fall back to the page's own origin, the two ids to
   * an empty text.
   */
  readonly SERVICE_BASE_URL?: string
  readonly OBJECT_STORAGE_BASE_URL?: string
  readonly SHARE_WECHAT_APP_ID?: string
  readonly SHARE_MINI_ORIGIN_ID?: string
}

/**
 * Gives imports under this prefix the type of a Vue component with these optional props.
 */
declare module '~icons/*' {
  import type { FunctionalComponent } from 'vue'
  const icon: FunctionalComponent<{
    color?: string
    size?: number | string
    stroke?: number | string
    title?: string
  }>
  export default icon
}
