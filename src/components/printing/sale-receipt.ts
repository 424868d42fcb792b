/*
 * Fetches a sale order and reshapes it into the record that the sale receipt is built from,
 * filling in whatever the service left out so that the builder can format without checks.
 */
import { readDocument, type ViewOptions } from '@/api/documents'
import { fetchSaleOrderView } from '@/api/sales'
import { formatDateFromSeconds } from '@/utils/dates'
import type { PrintedSale } from './receipts'

/** A sale order as a receipt shows it; null when there is none. */
export async function loadPrintedSale(id: number, options?: ViewOptions): Promise<PrintedSale | null> {
  const order = readDocument(await fetchSaleOrderView(id, options))
  if (!order) return null
  // An empty account name becomes 现金 as well, whereas an empty customer name stays empty: there,
  // the default replaces just a missing one.
  return {
    orderNo: order.orderNo ?? '',
    customerName: order.customerName ?? '散客',
    dateText: formatDateFromSeconds(order.bizDate, ''),
    remark: order.remark ?? '',
    receivable: order.actualAmount ?? 0,
    debt: order.debtAmount ?? 0,
    paid: order.paidAmount ?? 0,
    total: order.totalAmount ?? 0,
    accountName: order.receiveAccountName || '现金',
    items: (order.items ?? []).map(({ goodsName, goodsSpec, quantity, unitName, price, amount }) => ({
      name: goodsName ?? '',
      spec: goodsSpec ?? '',
      qty: quantity ?? 0,
      unit: unitName ?? '',
      price: price ?? 0,
      amount: amount ?? 0,
    })),
  }
}
