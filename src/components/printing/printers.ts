import type { CloudPrinter, PrintSetting } from '@/api/records'
import { loadPairedPrinters, readDefaultBlePrinter } from '@/utils/ble'

/** A printer to choose: one of the tenant's on the service, or one of the phone's own. */
export interface PrinterOption {
  /** A cloud printer's id; -1, -2 … for the phone's printers, as addresses and events name them. */
  id: number
  kind: 'cloud' | 'ble'
  /** Names it for good: places in a list change when a printer is unpaired. */
  key: string
  deviceId: string
  name: string
  isReady: boolean
  statusText: string
  deviceStatusText: string
  ptypeText: string
  classify: number
  classifyText: string
  /** 2 prints labels. */
  effectPtype: number
  pwidth: number
  pheight: number
  isDefault: boolean
}

export const cloudPrinterName = ({ name, devName, devid }: Partial<CloudPrinter>): string =>
  name || devName || devid || ''

const fromCloud = (printer: Partial<CloudPrinter>): PrinterOption => {
  const isReady = printer.onlineState === 'online'
  return {
    id: printer.id ?? 0,
    kind: 'cloud',
    key: `cloud:${printer.id}`,
    deviceId: '',
    name: cloudPrinterName(printer),
    isReady,
    statusText: isReady ? '在线' : '离线',
    deviceStatusText: printer.deviceStatusText ?? '',
    ptypeText: printer.ptypeText ?? '未设置',
    classify: printer.classify ?? 0,
    classifyText: printer.classifyText ?? '',
    effectPtype: printer.effectPtype ?? 0,
    pwidth: printer.pwidth ?? 0,
    pheight: printer.pheight ?? 0,
    isDefault: !!printer.isDefault,
  }
}

/** The tenant's printers, then the phone's own. */
export const buildPrinterOptions = (reply: Partial<PrintSetting> | null): PrinterOption[] => [
  ...(reply?.cloudPrinters ?? []).map(fromCloud),
  ...loadPairedPrinters().map(({ deviceId, name, connected }, place): PrinterOption => ({
    id: -(place + 1),
    kind: 'ble',
    key: `ble:${deviceId}`,
    deviceId,
    name: name || '蓝牙打印机',
    isReady: connected,
    statusText: connected ? '已连接' : '未连接',
    deviceStatusText: '',
    ptypeText: '小票 58mm',
    classify: 0,
    classifyText: '本机蓝牙打印机',
    effectPtype: 1,
    pwidth: 58,
    pheight: 0,
    isDefault: false,
  })),
]

/** The phone's printer for receipts, if it is still paired. */
export function findOwnPrinter(printers: PrinterOption[]): PrinterOption | undefined {
  const own = readDefaultBlePrinter('receipt')
  return own ? printers.find(({ deviceId }) => deviceId === own.deviceId) : undefined
}
