import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import type { SaleOrderBody, SaleReturnBody } from '../records'
import { documentStep, transferStep, type Transfer } from './trade-steps'

/** What the sale order editor saves at one tap. */
export interface SaleOrderData {
  /** Null in an exchange of returned goods alone. Its `bizDate` comes from `stampSecond`. */
  order: SaleOrderBody | null
  /** The returned goods of an exchange; `linkOrderId` is filled in here. */
  exchange?: SaleReturnBody
  transfer?: Transfer
}

const SALES = '/tenant/sales/sales'

export const saleOrderSave: SaveKind<SaleOrderData> = {
  name: 'sale-order',
  noun: '销售单',
  steps: [
    documentStep('order', `${SALES}/sale-order`, ({ order }) => order),
    {
      ...documentStep<SaleOrderData>('return', `${SALES}/sale-return`, ({ exchange }) => exchange ?? null),
      noun: '退货单',
      body: ({ exchange }, { order = 0 }) => (exchange ? { ...exchange, linkOrderId: order } : null),
    },
    transferStep(`${SALES}/preorder`, '销售单已保存，但预订单已转数量回写失败'),
  ],
  pageOf: ({ order, return: returned }) =>
    order
      ? pageUrl('pages/sales/sale-order-detail', { id: order })
      : pageUrl('pages/sales/sale-return-detail', { id: returned }),
}
