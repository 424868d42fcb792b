/*
 * Defines the saves of returns, preorders and quotes, and of purchase orders, out of the steps in
 * `trade-steps`. All but the purchase order take one call, with the data sent as it is. The
 * purchase order takes two, since it may also have to note on a preorder what it took over. The id
 * booked under a step's name then leads to the detail page.
 */
import type { Route } from '@/routes'
import { pageUrl } from '@/utils/navigation'
import type { SaveKind } from '@/utils/saves/saves'
import type {
  PurchaseOrderBody,
  PurchasePreorderBody,
  PurchaseReturnBody,
  SalePreorderBody,
  SaleQuoteBody,
  SaleReturnBody,
} from '../records'
import { documentStep, transferStep, type SentTrade, type Transfer } from './trade-steps'

const SALES = '/tenant/sales/sales'
const PURCHASE = '/tenant/purchase/purchase'

/** A document that is saved with one call. */
const single = <Body extends SentTrade>(
  name: string,
  noun: string,
  path: string,
  page: Route,
): SaveKind<Body> => ({
  name,
  noun,
  steps: [documentStep<Body>('document', path, (body) => body)],
  // `document` is the name of the step above, under which its id is booked: rename both together.
  pageOf: ({ document }) => pageUrl(page, { id: document }),
})

export const saleReturnSave = single<SaleReturnBody>(
  'sale-return',
  '退货单',
  `${SALES}/sale-return`,
  'pages/sales/sale-return-detail',
)
export const salePreorderSave = single<SalePreorderBody>(
  'sale-preorder',
  '预订单',
  `${SALES}/preorder`,
  'pages/sales/preorder-detail',
)
export const saleQuoteSave = single<SaleQuoteBody>(
  'sale-quote',
  '报价单',
  `${SALES}/quote`,
  'pages/sales/sale-quote-detail',
)
export const purchaseReturnSave = single<PurchaseReturnBody>(
  'purchase-return',
  '进货退货单',
  `${PURCHASE}/return`,
  'pages/purchase/purchase-return-detail',
)
export const purchasePreorderSave = single<PurchasePreorderBody>(
  'purchase-preorder',
  '进货预订单',
  `${PURCHASE}/preorder`,
  'pages/purchase/purchase-preorder-detail',
)

/**
 * The order goes first, as the transfer's message says that it is already saved. Without a
 * `transfer`, or with no items in it, the second step has a null body.
 */
export const purchaseOrderSave: SaveKind<{ order: PurchaseOrderBody; transfer?: Transfer }> = {
  name: 'purchase-order',
  noun: '进货单',
  steps: [
    documentStep('order', `${PURCHASE}/purchase`, ({ order }) => order),
    transferStep(`${PURCHASE}/preorder`, '进货单已保存，但预订单已转数量回写失败'),
  ],
  pageOf: ({ order }) => pageUrl('pages/purchase/order-detail', { id: order }),
}
