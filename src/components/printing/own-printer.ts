import { showToast } from '@/platform/feedback'
import { failureText, printReceiptToBle } from '@/utils/ble'
import type { ReceiptItem } from '@/utils/receipt-segments'
import type { PrinterOption } from './printers'

/** Prints to the phone's own printer and tells how it went. */
export async function printToOwnPrinter(printer: PrinterOption, items: ReceiptItem[], copies: number) {
  if (!printer.deviceId) return showToast('蓝牙打印机信息缺失，请重新配对')
  if (!printer.isReady) return showToast('蓝牙打印机未连接，请到打印设置→蓝牙打印机连接')
  try {
    await printReceiptToBle(printer.deviceId, items, copies)
    showToast('已发送到蓝牙打印机', { icon: 'success' })
  } catch (error) {
    showToast(failureText(error) || '蓝牙打印失败')
  }
}
