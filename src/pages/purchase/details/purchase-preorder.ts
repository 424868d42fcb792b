/*
 * Shows a purchase preorder through the display that sale preorders use, and lets its status alone
 * decide whether it can be voided.
 */
import { fetchPurchasePreorderView } from '@/api/purchase'
import type { PurchasePreorder } from '@/api/records'
import type { DocumentDetailKind } from '@/pages/documents/detail/document'
import type { ShownDocument } from '@/pages/documents/detail/shown'
import { showPreorder } from '@/pages/documents/preorders'
import { formatDateFromSeconds } from '@/utils/dates'
import { asSalePreorder } from '../parts/rows'

export function showPurchasePreorder(preorder: Partial<PurchasePreorder>): ShownDocument {
  const expected = formatDateFromSeconds(preorder.expectedDate, '')
  // Without an expected date the tag is an empty text, not a label with nothing behind it. It
  // comes last to replace any tag from showPreorder.
  return { ...showPreorder(asSalePreorder(preorder)), tag: expected && `预计到货 ${expected}` }
}

export const purchasePreorderDetail: DocumentDetailKind<PurchasePreorder> = {
  type: 'purchasePreorder',
  title: '预订详情',
  noun: '预订',
  tag: 'purchase-preorder detail',
  domains: ['purchase'],
  fetch: fetchPurchasePreorderView,
  show: showPurchasePreorder,
  print: { page: 'pages/purchase/order-print', query: { docType: 'purchase_order_reserve' } },
  editor: 'pages/purchase/purchase-preorder-add',
  voiding: {
    title: '作废预订单',
    content: '作废后该预订单不可恢复，确认作废？',
    call: 'status',
    // Only status 1 can be voided. 2 has its own reason, and any other value, a missing one
    // included, is reported as void already.
    refusal: ({ status }) => {
      if (status === 1) return ''
      return status === 2 ? '已转进货的预订单不能作废' : '单据已作废'
    },
  },
}
