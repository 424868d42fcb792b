import type { Route } from '@/routes'

export interface DocTypeEntry {
  key: string
  label: string
  url: `/${Route}`
}

/** The sales documents that a new one can still become. */
export const docTypes: readonly DocTypeEntry[] = [
  { key: 'sale', label: '销售单', url: '/pages/sales/sale-order-add' },
  { key: 'preorder', label: '销售预订单', url: '/pages/sales/preorder-add' },
  { key: 'return', label: '销售退货单', url: '/pages/sales/sale-return-add' },
]
