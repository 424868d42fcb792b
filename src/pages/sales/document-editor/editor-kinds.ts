import type { ScanEditor } from '@/pages/common/scan-hand-off'

/** In what the document editors differ, side by side. */
export interface EditorKind {
  /** Names the editor wherever scans come back to it. */
  key: ScanEditor
  /** What goes out to customers, or comes in from suppliers: prices, party and costs follow it. */
  side: 'sale' | 'purchase'
  /** Orders and returns move stock; preorders and quotes only offer. */
  role: 'order' | 'return' | 'preorder' | 'quote'
  /** Names the document on the completion page. */
  docType: string
  /** Names its lines in the log. */
  tag: string
  noun: string
  title: string
  /** Places in which the document type can still be changed. */
  canSwitchType?: boolean
  texts: { noLines: string; noParty: string }
}

export const saleOrder: EditorKind = {
  key: 'sale',
  side: 'sale',
  role: 'order',
  docType: 'sale_order',
  tag: 'sale-add',
  noun: '销售单',
  title: '销售开单',
  canSwitchType: true,
  texts: { noLines: '请先扫码添加商品', noParty: '请选择客户' },
}

export const movesStock = ({ role }: EditorKind): boolean => role === 'order' || role === 'return'

/** What leaves the shop must be there: sales, and purchases that go back. */
export const takesStock = ({ side, role }: EditorKind): boolean =>
  side === 'sale' ? role === 'order' : role === 'return'
