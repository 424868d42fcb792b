import type { Route } from '@/routes'
import { pageUrl, type PageQuery } from '@/utils/navigation'

type DocumentPage = [route: Route, query?: PageQuery]

/** The pages of the documents that move money, by the names that the fund flow has for them. */
const pages = {
  sale_order: ['pages/sales/sale-order-detail'],
  sale_return: ['pages/sales/sale-return-detail'],
  purchase_order: ['pages/purchase/order-detail'],
  purchase_return: ['pages/purchase/purchase-return-detail'],
  preorder: ['pages/sales/preorder-detail'],
  purchase_preorder: ['pages/purchase/purchase-preorder-detail'],
  other_income: ['pages/funds/other-detail', { kind: 'income' }],
  other_expense: ['pages/funds/other-detail', { kind: 'expense' }],
  assembly: ['pages/inventory/assembly-detail'],
  disassembly: ['pages/inventory/disassembly-detail'],
} satisfies Record<string, DocumentPage>
export type DocumentName = keyof typeof pages

const isKnown = (name: string): name is DocumentName => Object.hasOwn(pages, name)

/** Empty for what has no page. */
export function documentUrl(name: string, id: number): string {
  if (id <= 0 || !isKnown(name)) return ''
  const [route, query]: DocumentPage = pages[name]
  return pageUrl(route, { ...query, id })
}
