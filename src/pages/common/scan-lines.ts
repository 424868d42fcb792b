import { formatNumber, tidyQty } from '@/utils/numbers'
import type { ScanCartLine, ScanTab } from './scan-hand-off'

export const toPriceText = (value: number): string => formatNumber(value, 2)

/** The line with its texts as its figures want them. */
export const refreshLine = (line: ScanCartLine): ScanCartLine => ({
  ...line,
  priceText: toPriceText(line.price),
  qtyText: String(line.qty),
  amountText: toPriceText(line.price * line.qty),
})

export function sumLines(lines: readonly ScanCartLine[]) {
  const sum = (part: (line: ScanCartLine) => number) => lines.reduce((total, line) => total + part(line), 0)
  return {
    count: lines.length,
    quantity: tidyQty(sum(({ qty }) => qty)),
    amountText: toPriceText(sum(({ price, qty }) => price * qty)),
  }
}

/** The editors whose document takes goods one way: the cart has no tabs for them. */
const ONE_WAY = [
  'preorder',
  'sale_return',
  'quote',
  'purchase',
  'purchase_preorder',
  'purchase_return',
  'stocktake',
  'transfer',
  'assembly',
  'disassembly',
  'bom',
]
export const isSingleDocument = (biz: string): boolean => ONE_WAY.includes(biz)

const COMES_IN = ['sale_return', 'purchase', 'purchase_preorder']

/** Whether the goods of the document go into a warehouse or out of one. */
export const isIncoming = (biz: string, tab: ScanTab): boolean => tab === 'return' || COMES_IN.includes(biz)

/**
 * The same for documents that book stock: their serials must be new there, their batches may be. What comes back on
 * a sale order does, whichever editor has scanned last.
 */
export const entersStock = (biz: string, tab: ScanTab): boolean =>
  tab === 'return' || (isIncoming(biz, tab) && biz !== 'purchase_preorder')

/** Says where the last code went. */
export function takenText(biz: string, tab: ScanTab): string {
  if (tab === 'return' || biz === 'sale_return' || biz === 'purchase_return') return '加入退货单'
  return ['', 'sale', 'preorder', 'quote'].includes(biz) ? '加入销售单' : '加入单据'
}
