import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import type { SaleOrder, SaleOrderBody, SaleReturnBody, TransferItem } from '../records'
import { readDocument } from '../documents'
import { fetchSaleOrderList, fetchSaleOrderView, fetchSalePreorderView, fetchSaleReturnList } from '../sales'
import { fetchOwnOfDay, findEqual } from './recognise'

const QUIET = { quiet: true }

/** What the sale order editor saves at one tap. */
export interface SaleOrderData {
  /** Null in an exchange of returned goods alone. Its `bizDate` comes from `stampSecond`. */
  order: SaleOrderBody | null
  /** The returned goods of an exchange; `linkOrderId` is filled in here. */
  exchange?: SaleReturnBody
  /** What the order takes over from a preorder, with each line's `transferredQuantity` as it was read. */
  transfer?: { preorderId: number; items: TransferItem[]; before: number[] }
}

export const saleOrderSave: SaveKind<SaleOrderData> = {
  name: 'sale-order',
  noun: '销售单',
  steps: [
    {
      name: 'order',
      path: ({ order }) => `/tenant/sales/sales/sale-order/${order?.id ? 'edit' : 'add'}`,
      body: ({ order }) => order,
      isRepeatable: ({ order }) => !!order?.id,
      async find({ order }) {
        if (!order || order.id) return null
        const { bizDate, items } = order
        const rows = await fetchOwnOfDay(
          (query: Parameters<typeof fetchSaleOrderList>[0]) => fetchSaleOrderList(query, QUIET),
          bizDate,
        )
        return findEqual(
          rows.filter((row) => row.bizDate === bizDate && isSameParty(row, order)),
          async (id) => {
            const found = readDocument(await fetchSaleOrderView(id, { fresh: true, quiet: true }))
            return found?.items.length === items.length
          },
        )
      },
    },
    {
      name: 'return',
      noun: '退货单',
      path: () => '/tenant/sales/sales/sale-return/add',
      body: ({ exchange }, { order = 0 }) => (exchange ? { ...exchange, linkOrderId: order } : null),
      async find({ exchange }) {
        if (!exchange) return null
        const rows = await fetchOwnOfDay(
          (query: Parameters<typeof fetchSaleReturnList>[0]) => fetchSaleReturnList(query, QUIET),
          exchange.returnDate,
        )
        const isIt = (row: (typeof rows)[0]) =>
          row.returnDate === exchange.returnDate && isSameParty(row, exchange)
        return rows.find(isIt)?.id ?? null
      },
    },
    {
      name: 'transfer',
      afterwards: '销售单已保存，但预订单已转数量回写失败',
      path: () => '/tenant/sales/sales/preorder/status',
      body: ({ transfer }) =>
        transfer?.items.length ? { id: transfer.preorderId, status: 1, transferItems: transfer.items } : null,
      // Quantities are added up: what stands there tells whether they have been.
      async find({ transfer }) {
        if (!transfer) return null
        const { preorderId, items, before } = transfer
        const preorder = readDocument(await fetchSalePreorderView(preorderId, { fresh: true, quiet: true }))
        const isNoted = items.every(({ itemId, quantity }, index) => {
          const line = preorder?.items.find(({ id }) => id === itemId)
          return (line?.transferredQuantity ?? 0) >= (before[index] ?? 0) + quantity
        })
        return isNoted ? preorderId : null
      },
    },
  ],
  pageOf: ({ order, return: returned }) =>
    order
      ? pageUrl('pages/sales/sale-order-detail', { id: order })
      : pageUrl('pages/sales/sale-return-detail', { id: returned }),
}

type PartyIds = Pick<SaleOrder, 'customerId' | 'supplierId'>
const isSameParty = (one: PartyIds, other: PartyIds) =>
  one.customerId === other.customerId && one.supplierId === other.supplierId
