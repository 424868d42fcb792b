/** Tells the user why there is no picture. */
export const describeCameraFailure = (error: unknown): string =>
  error instanceof DOMException && error.name === 'NotAllowedError'
    ? '没有相机权限，请在系统设置中允许使用相机'
    : '无法打开相机'
