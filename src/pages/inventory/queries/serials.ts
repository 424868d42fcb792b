/*
 * Serial rows and the steps of their history are turned into display text here. Both go through
 * the same reading of the status, so a list row and a history step name a state alike. Missing
 * fields become empty text or 0.
 */
import type { SerialRecord, SerialRow } from '@/api/records'
import { formatDateFromSeconds } from '@/utils/dates'
import { formatOneLine } from '@/utils/text'

/** The service's records say 1 for gone out; its filter asks for it with 2. */
const GONE = 1
export const SERIAL_FILTERS = [
  { value: 0, label: '全部' },
  { value: 1, label: '在库' },
  { value: 2, label: '已出库' },
]

/**
 * Anything but 1 reads as in stock, also a status that is missing.
 */
export const serialState = (status = 0): string => (status === GONE ? '已出库' : '在库')

export const toSerialRow = (row: Partial<SerialRow>) => ({
  id: row.id ?? 0,
  sn: row.sn ?? '',
  name: formatOneLine(row.name),
  image: row.image ?? '',
  specText: row.spec || (row.skuKey ?? ''),
  warehouseName: row.warehouseName ?? '',
  isOut: row.status === GONE,
  statusText: serialState(row.status),
  timeText: formatDateFromSeconds(row.createTime),
})
export type ShownSerial = ReturnType<typeof toSerialRow>

const orders: Record<number, string> = {
  0: '无',
  1: '商品添加',
  2: '销售单',
  3: '销售退货',
  4: '进货',
  5: '进货退货',
  6: '盘点',
  7: '调拨',
}
const changes: Record<number, string> = { 1: '新增入池', 2: '核销出库', 3: '回收', 5: '调拨' }
/**
 * Change types that take a serial out, a transfer (5) among them. Every other number, also an
 * unknown one, is shown as incoming.
 */
const outgoing = [2, 5]

/** One stop on the road of a serial. */
export const toSerialStop = (row: Partial<SerialRecord>) => {
  // A number without a name stays visible: order type 9 reads "类型9". A missing one becomes 0,
  // which is named for orders but reads "变更0" for changes.
  const { orderType = 0, changeType = 0 } = row
  return {
    order: orders[orderType] ?? `类型${orderType}`,
    change: changes[changeType] ?? `变更${changeType}`,
    isIn: !outgoing.includes(changeType),
    before: serialState(row.beforeStatus),
    after: serialState(row.afterStatus),
    isAway: row.afterStatus === GONE,
    remark: row.remark ?? '',
    operator: row.operatorName || String(row.createdBy ?? 0),
    date: formatDateFromSeconds(row.createTime),
  }
}
export type SerialStop = ReturnType<typeof toSerialStop>
