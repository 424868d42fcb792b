/*
 * Words the print settings and finds the printer in force for a kind of paper. Two sources meet
 * here: the setting passed in, and the Bluetooth printers read from this phone, which win.
 * printerRows and markedPrinter share one numbering of ids, so a change to one must be made in the
 * other.
 */
import type { PrintSetting, PrinterType } from '@/api/records'
import { cloudPrinterName } from '@/components/printing/printers'
import { loadPairedPrinters, readDefaultBlePrinter } from '@/utils/ble'

export const paperTypes: Array<{ type: PrinterType; label: string }> = [
  { type: 'a4', label: 'A4' },
  { type: 'dot_matrix', label: '一/二/三等分' },
  { type: 'receipt', label: '小票(58/80mm)' },
  { type: 'label', label: '标签' },
]

export const UNSET = '未设置'

/** Which printer a kind of paper goes to: the phone's own choice before the tenant's. */
export function describeBinding(setting: Partial<PrintSetting>, type: PrinterType): string {
  const own = readDefaultBlePrinter(type)
  if (own) return `${own.name || '蓝牙打印机'}（本机蓝牙）`
  // A binding of this type with neither a cloud id nor a name is passed over, and a later one may
  // still answer.
  for (const binding of setting.printerSettings ?? []) {
    if (binding.printerType !== type) continue
    if (binding.cloudPrinterId > 0) return binding.cloudPrinterName || '云打印设备'
    if (binding.printerName) return `${binding.printerName}（本机）`
  }
  return UNSET
}

/**
 * Looks at the setting alone, not at the phone's own printer; 0 when no cloud printer is bound.
 */
export const boundCloudPrinter = (setting: Partial<PrintSetting>, type: PrinterType): number =>
  setting.printerSettings?.find(
    ({ printerType, cloudPrinterId }) => printerType === type && cloudPrinterId > 0,
  )?.cloudPrinterId ?? 0

export function describeTemplate(setting: Partial<PrintSetting>, docType: string): string {
  const template = setting.templates?.find((one) => one.docType === docType && one.isDefault)
  // A default template without a name shows its spec; UNSET means that there is no default for
  // this document.
  return template ? template.name || template.spec || '未命名模板' : UNSET
}

/** 0 unbinds, cloud printers have their own ids, the phone's are -1, -2 … */
export const printerRows = (setting: Partial<PrintSetting>) => [
  { id: 0, label: '解除绑定' },
  ...(setting.cloudPrinters ?? []).map((printer) => ({
    id: printer.id,
    label: cloudPrinterName(printer),
    sub: `${printer.devid}${printer.isDefault ? ' · 默认' : ''}`,
  })),
  ...loadPairedPrinters().map(({ name, connected }, place) => ({
    id: -(place + 1),
    label: `蓝牙 · ${name || '未命名设备'}`,
    sub: `本机蓝牙 · ${connected ? '已连接' : '未连接'}`,
  })),
]

export function markedPrinter(setting: Partial<PrintSetting>, type: PrinterType): number {
  const own = readDefaultBlePrinter(type)
  if (!own) return boundCloudPrinter(setting, type)
  // The second paired printer has place 1 and gives -2, as in printerRows. One that is no longer
  // paired gives -1 + 1 = 0, the row that unbinds; adding 0 turns -0 into a plain 0.
  return -(loadPairedPrinters().findIndex(({ deviceId }) => deviceId === own.deviceId) + 1) + 0
}
