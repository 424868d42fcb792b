/** Facts about the device, as far as the browser tells them. */
export interface DeviceFacts {
  brand: string
  model: string
  platform: string
  osName: string
  osVersion: string
}

export function readDevice(): DeviceFacts {
  const agent = navigator.userAgent
  const android = /Android ([\d.]+)(?:;[^;)]*)*?; ([^;)]+?)(?: Build\/[^)]*)?\)/.exec(agent)
  const apple = /(iPhone|iPad)[^)]*? OS ([\d_]+)/.exec(agent)
  if (apple) {
    const [, model = '', version = ''] = apple
    return { brand: 'Apple', model, platform: 'ios', osName: 'ios', osVersion: version.replaceAll('_', '.') }
  }
  if (android) {
    const [, osVersion = '', model = ''] = android
    // Browsers that hide the model send "K".
    return {
      brand: '',
      model: model === 'K' ? '' : model,
      platform: 'android',
      osName: 'android',
      osVersion,
    }
  }
  const system = /\(([^;)]+)/.exec(agent)?.[1] ?? ''
  const browser = /(Edg|Firefox|Chrome|Safari)\/[\d.]+/.exec(agent)?.[0].replace('/', ' ') ?? ''
  return { brand: '', model: browser, platform: 'web', osName: system, osVersion: '' }
}

export const appVersion = '1.0.0'

export function readNetworkType(): string {
  if (!navigator.onLine) return 'none'
  const { connection } = navigator as { connection?: { type?: string; effectiveType?: string } }
  return connection?.type ?? connection?.effectiveType ?? 'unknown'
}

export const isApple = () => navigator.vendor.startsWith('Apple')

/** An iPhone jumps into every box of small text unless that is forbidden. Its users can zoom all the same. */
export function keepFieldsStill() {
  if (!isApple()) return
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (viewport) viewport.content += ', maximum-scale=1'
}

/** The user has asked to spare the line. */
export function savesData(): boolean {
  const { connection } = navigator as { connection?: { saveData?: boolean } }
  return connection?.saveData ?? false
}

export interface WindowFacts {
  windowWidth: number
  windowHeight: number
  statusBarHeight: number
  safeAreaBottom: number
  pixelRatio: number
}

/** The window is the phone-wide column, also on a wide screen. */
export function readWindow(): WindowFacts {
  const style = getComputedStyle(document.documentElement)
  const inset = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 0
  return {
    windowWidth: document.body.clientWidth,
    windowHeight: window.innerHeight,
    statusBarHeight: inset('--inset-top'),
    safeAreaBottom: inset('--safe-bottom'),
    pixelRatio: window.devicePixelRatio,
  }
}
