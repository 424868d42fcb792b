import { showToast } from '@/platform/feedback'
import { failureText, printReceiptToBle } from '@/utils/ble'
import type { ReceiptItem } from '@/utils/receipt-segments'
import type { PrinterOption } from './printers'

/** Whether the phone's own printer can print; if not, this tells why. */
export function isWithinReach({ deviceId, isReady }: PrinterOption): boolean {
  if (!deviceId) showToast('蓝牙打印机信息缺失，请重新配对')
  else if (!isReady) showToast('蓝牙打印机未连接，请到打印设置→蓝牙打印机连接')
  return !!deviceId && isReady
}

/** Prints to the phone's own printer and tells how it went. */
export async function printToOwnPrinter({ deviceId }: PrinterOption, items: ReceiptItem[], copies: number) {
  try {
    await printReceiptToBle(deviceId, items, copies)
    showToast('已发送到蓝牙打印机', { icon: 'success' })
  } catch (error) {
    showToast(failureText(error) || '蓝牙打印失败')
  }
}
