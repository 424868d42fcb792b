import { two } from './dates'
import { parseNumber, toText } from './numbers'

/** One line of a receipt, as the screens describe it and cloud printers take it. */
export interface ReceiptItem {
  type?: string
  cont?: string
  align?: string
  bold?: boolean
  /** Lines to feed. */
  n?: number
}

/** "hex" are command bytes as pairs of digits, "text" is what is printed. */
export interface PrintSegment {
  kind: 'hex' | 'text'
  value: string
}

/** Columns of 58 mm paper. */
export const RECEIPT_WIDTH = 32

const RESET = '1b40'
const ALIGN: Record<string, string> = { center: '1b6101', right: '1b6102' }
const LEFT = '1b6100'
const LARGE = '1d2111'
const NORMAL = '1d2100'
const BOLD = '1b4501'
const PLAIN = '1b4500'
const FEED = '1b64'
const CUT = '1d564200'

const hex = (value: string): PrintSegment => ({ kind: 'hex', value })
const line = (value: string): PrintSegment => ({ kind: 'text', value: `${value}\n` })

const toHexByte = (value: number) =>
  Math.min(255, Math.max(0, Math.round(value)))
    .toString(16)
    .padStart(2, '0')

function feedLines(n: unknown): number {
  const lines = Math.round(parseNumber(toText(n)))
  return lines > 24 ? 3 : Math.max(1, lines)
}

function toSegments({ type, cont, align, bold, n }: ReceiptItem, width: number): PrintSegment[] {
  const text = toText(cont)
  if (type === 'title') {
    return [hex(ALIGN.center + LARGE + BOLD), line(text), hex(NORMAL + PLAIN + LEFT)]
  }
  if (type === 'text') {
    const isBold = ['true', '1'].includes(toText(bold))
    const before = (align && align !== 'left' ? (ALIGN[align] ?? LEFT) : '') + (isBold ? BOLD : '')
    return before ? [hex(before), line(text), hex(PLAIN + LEFT)] : [line(text)]
  }
  if (type === 'div_line') return [line('-'.repeat(width))]
  if (type === 'feed') return [hex(FEED + toHexByte(feedLines(n)))]
  if (type === 'cut') return [hex(`${FEED}03`), hex(CUT)]
  return text ? [line(text)] : []
}

/** The receipt as the printer takes it, in the order of writing. */
export function buildReceiptSegments(items: ReceiptItem[], width: number): PrintSegment[] {
  const columns = width > 0 ? width : RECEIPT_WIDTH
  return [hex(RESET), ...items.flatMap((item) => toSegments(item, columns))]
}

export const text = (cont: string): ReceiptItem => ({ type: 'text', cont })
/** Only if there is something to say. */
export const optional = (label: string, cont: string): ReceiptItem[] => (cont ? [text(label + cont)] : [])
export const divider: ReceiptItem = { type: 'div_line' }
export const receiptEnd: ReceiptItem[] = [
  { type: 'feed', n: 24 },
  { type: 'cut', cont: '1' },
]

const clock = (now: Date) => [now.getHours(), now.getMinutes(), now.getSeconds()].map(two).join(':')

export function buildTestReceipt(printerName: string, now = new Date()): ReceiptItem[] {
  return [
    { type: 'title', cont: '蓝牙打印测试' },
    text(`打印机：${printerName}`),
    text(`时间：${clock(now)}`),
    divider,
    text('中文：进销存 蓝牙打印机 OK'),
    text('数字：0123456789  ￥128.50'),
    text('符号：#*&@()[]{}<>/\\'),
    divider,
    { type: 'text', cont: '如能看清以上内容，说明连接与编码正常', align: 'center' },
    ...receiptEnd,
  ]
}

/** 2026-12-23 14:05:36 */
export const printingTime = (day: string, now: Date): ReceiptItem => text(`打单时间：${day} ${clock(now)}`)
