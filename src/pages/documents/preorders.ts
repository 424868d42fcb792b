/*
 * Turns preorder records into what the list and the detail page show. The list takes
 * toPreorderRow; the detail takes showPreorder, which spreads the shared showOffer first and adds
 * the state, deposits and lines of a preorder. Both read their state from preorderState, so the
 * wording can't differ between them. Absent fields fall back to 0, an empty text or a placeholder,
 * since the records are partial.
 */
import type { DocLine, SalePreorder, SaleQuote } from '@/api/records'
import { formatDottedTime } from '@/utils/dates'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import {
  offerDiscountRow,
  roundQuantity,
  toShownLine,
  withUnit,
  type ShownDocument,
  type ShownLine,
} from './detail/shown'
import type { DocumentRow } from './list/kinds'

// Goods that were ordered ahead, by a customer or from a supplier: lists and details tell both alike.

export function preorderState({
  status = 0,
  statusName,
}: Partial<SalePreorder>): Pick<DocumentRow, 'state' | 'stateText'> {
  // A statusName that isn't empty wins over the fixed wording, here and for status 2, but a void
  // preorder ignores it.
  if (status === 1) return { state: 'wait', stateText: statusName || '未转销售' }
  if (status === 2) return { state: 'done', stateText: statusName || '已转销售' }
  return { state: 'off', stateText: '已作废' }
}

export const toPreorderRow = (preorder: Partial<SalePreorder>): DocumentRow => ({
  id: preorder.id ?? 0,
  no: preorder.billNo ?? '',
  name: preorder.customerName ?? '散客',
  storeName: preorder.storeName ?? '',
  dateText: preorder.billDate ?? '--',
  amountText: formatMoneyText(preorder.discountAmount ?? 0),
  moved: [preorder.transferredQuantity ?? 0, preorder.quantity ?? 0],
  depositText: formatMoneyText(preorder.depositPaid ?? 0),
  isVoid: (preorder.status ?? 0) === 0,
  ...preorderState(preorder),
})

/**
 * The spread has to come first: price text, tags and note replace what toShownLine gave. The note
 * is the spec, or the goods code where the spec is empty.
 */
export const showOfferLine = (line: DocLine, price: string): ShownLine => ({
  ...toShownLine(line),
  priceText: `${price}${formatMoneyText(line.price ?? 0)}`,
  specTags: [],
  note: line.goodsSpec || line.goodsCode || '',
})

/** What preorders and quotes tell alike. */
export const showOffer = (offer: Partial<SalePreorder | SaleQuote>, createTime?: number) => ({
  id: offer.id ?? 0,
  no: offer.billNo ?? '',
  name: offer.customerName || '散客',
  facts: [offer.billDate?.replaceAll('-', '.') ?? '--', offer.billNo ?? ''],
  totalText: formatMoneyText(offer.totalAmount ?? 0),
  remark: offer.remark ?? '',
  about: [
    `${offer.storeName || '--'} · 业务员 ${offer.saleUserName || '--'}`,
    `${offer.createdByName || '--'} 制单于 ${formatDottedTime(createTime)}`,
  ],
})

export function showPreorder(preorder: Partial<SalePreorder>): ShownDocument {
  const { status = 0, depositPaid = 0, depositRemain = 0, discountAmount = 0, items = [] } = preorder
  const totalText = formatMoneyText(discountAmount)
  // As in preorderState, whatever is neither 1 nor 2 is void, an absent status included, since it
  // defaults to 0.
  const isVoid = status !== 1 && status !== 2
  // The three parts of the bar add up to discountAmount: of 1000 with a deposit of 300, 100 of it
  // still unused, they are 200 paid, 100 deposit and 700 rest. A void preorder has no bar.
  return {
    ...showOffer(preorder, preorder.createTime),
    state: preorderState(preorder),
    lead: { label: '合计金额', amountText: totalText },
    bar: isVoid
      ? undefined
      : [
          { kind: 'paid', amount: roundToCents(depositPaid - depositRemain) },
          { kind: 'deposit', amount: depositRemain },
          { kind: 'rest', amount: roundToCents(discountAmount - depositPaid) },
        ],
    legend: [
      { swatch: 'paid-deposit', label: '已付订金', amountText: formatMoneyText(depositPaid) },
      { swatch: 'deposit', label: '剩余订金', amountText: formatMoneyText(depositRemain) },
    ],
    lines: items.map((line) => {
      const { quantity = 0, transferredQuantity: gone = 0, unitName } = line
      // Never below zero: with 5 ordered and 7 gone, left is 0 and leftText stays empty.
      const left = Math.max(0, roundQuantity(quantity - gone))
      return {
        ...showOfferLine({ ...line, image: line.goodsImage || line.image }, '¥ '),
        ...{ gone, left, leftText: left > 0 ? withUnit(left, unitName) : '' },
      }
    }),
    sums: [offerDiscountRow(preorder)],
    due: ['合计金额', totalText],
    pictures: [],
    isVoid,
    share: { totalText, partyName: preorder.customerName ?? '' },
  }
}
