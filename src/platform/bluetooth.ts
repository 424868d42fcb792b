export interface FoundBleDevice {
  deviceId: string
  name: string
  /** Signal strength; missing where the phone doesn't tell. */
  rssi?: number
}

/** The phone's way to Bluetooth printers. A shell around the program may bring a better one than the browser's. */
export interface Bluetooth {
  /** Ready, or told why not. */
  open(): Promise<unknown>
  /** Reports what was found so far, again and again. */
  scan?(report: (devices: FoundBleDevice[]) => void): Promise<unknown>
  stopScan?(): void
  /** In place of a scan: the browser's own list. Null when the user dismissed it. */
  choose?(): Promise<FoundBleDevice | null>
  /** The device that was connected: another id than asked for when the user had to choose it anew. */
  connect(deviceId: string): Promise<FoundBleDevice | undefined>
  disconnect(deviceId: string): Promise<unknown>
  /** Whether the link still holds, where that is known: a printer falls asleep between two customers. */
  isConnected?(deviceId: string): boolean
  write(deviceId: string, bytes: Uint8Array): Promise<unknown>
}

/** Null in a browser without Bluetooth. */
export function bluetooth(): Bluetooth | null {
  const { phoneShell } = globalThis as { phoneShell?: { bluetooth?: Bluetooth } }
  return phoneShell?.bluetooth ?? (browserApi() ? browserBluetooth : null)
}

// --- The browser's own Bluetooth, as far as printers need it ---

interface Characteristic {
  properties: { write: boolean; writeWithoutResponse: boolean }
  writeValueWithResponse(bytes: Uint8Array): Promise<void>
  writeValueWithoutResponse(bytes: Uint8Array): Promise<void>
}

interface Device {
  id: string
  name?: string
  gatt?: {
    connected: boolean
    connect(): Promise<unknown>
    disconnect(): void
    getPrimaryServices(): Promise<Array<{ getCharacteristics(): Promise<Characteristic[]> }>>
  }
}

interface BrowserApi {
  getAvailability?(): Promise<boolean>
  getDevices?(): Promise<Device[]>
  requestDevice(options: object): Promise<Device>
}

const browserApi = () => (navigator as { bluetooth?: BrowserApi }).bluetooth

/** Under one of these a receipt printer takes its bytes; a browser lets a page at no service it didn't name. */
const PRINTER_SERVICES = [
  0x18f0,
  0xff00,
  0xffe0,
  0xfff0,
  0xae30,
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
]

/** What fits into one packet of the oldest printers. */
const PACKET = 20

const devices = new Map<string, Device>()
const writers = new Map<string, Characteristic>()

async function choose(): Promise<FoundBleDevice | null> {
  try {
    const device = await browserApi()!.requestDevice({
      acceptAllDevices: true,
      optionalServices: PRINTER_SERVICES,
    })
    devices.set(device.id, device)
    return { deviceId: device.id, name: device.name ?? '' }
  } catch (error) {
    if ((error as Error).name === 'NotFoundError') return null
    throw error
  }
}

/** A reload forgets devices; some browsers hand out those that were allowed before. */
async function findDevice(deviceId: string): Promise<Device | undefined> {
  if (!devices.has(deviceId)) {
    const allowed =
      (await browserApi()
        ?.getDevices?.()
        .catch(() => [])) ?? []
    for (const device of allowed) devices.set(device.id, device)
  }
  return devices.get(deviceId)
}

async function findWriter(device: Device): Promise<Characteristic> {
  for (const service of (await device.gatt?.getPrimaryServices()) ?? []) {
    const all = await service.getCharacteristics()
    const found = all.find(({ properties }) => properties.writeWithoutResponse || properties.write)
    if (found) return found
  }
  throw new Error('该设备不是可用的蓝牙打印机')
}

const browserBluetooth: Bluetooth = {
  async open() {
    if ((await browserApi()?.getAvailability?.()) === false) throw new Error('请先打开手机蓝牙')
  },
  choose,
  async connect(deviceId) {
    const chosen = (await findDevice(deviceId)) ? undefined : await choose()
    if (chosen === null) throw new Error('未选择打印机')
    const id = chosen?.deviceId ?? deviceId
    const device = devices.get(id)
    await device?.gatt?.connect()
    if (device) writers.set(id, await findWriter(device))
    return chosen
  },
  async disconnect(deviceId) {
    writers.delete(deviceId)
    devices.get(deviceId)?.gatt?.disconnect()
  },
  isConnected: (deviceId) => devices.get(deviceId)?.gatt?.connected === true,
  async write(deviceId, bytes) {
    const writer = writers.get(deviceId)
    if (!writer || !devices.get(deviceId)?.gatt?.connected) throw new Error('蓝牙打印机已断开，请重新连接')
    for (let at = 0; at < bytes.length; at += PACKET) {
      const packet = bytes.slice(at, at + PACKET)
      // Answered writes can't run over the printer's memory.
      if (writer.properties.write) await writer.writeValueWithResponse(packet)
      else await writer.writeValueWithoutResponse(packet)
    }
  },
}
