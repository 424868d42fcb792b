import { sourceTypes } from '@/api/documents'
import type { DocLine, OrderReturn, SaleOrder } from '@/api/records'
import { splitPictures } from '@/components/attachment-strip/pictures'
import { formatDottedTime } from '@/utils/dates'
import { formatMoneyText, roundToCents } from '@/utils/numbers'
import { isOpenAmount, toShownLine, type BarPart, type ShownDocument } from './shown'

type Booked = Pick<
  SaleOrder,
  | 'id'
  | 'isVoid'
  | 'payStatus'
  | 'totalAmount'
  | 'storeId'
  | 'storeName'
  | 'createdByName'
  | 'createTime'
  | 'salesmanId'
  | 'salesmanName'
  | 'remark'
  | 'attachments'
> & { items: DocLine[] }

interface Money {
  due: number
  /** The same with the goods that came back. */
  total?: number
  paid: number
  open: number
  deposit?: number
  /** Let off when it was paid. */
  off?: number
  /** Not refunded for goods that came back. */
  returned?: number
  accountId?: number
  accountName?: string
}

/** How a document calls what is due, what was paid and what is still open. */
type Words = Record<'due' | 'paid' | 'open', string>

/** The service has no call that takes back what an order has taken from its preorder. `taken` names it there. */
export const tellPreorderKept = (
  { sourceType, sourceNo = '' }: Partial<Pick<SaleOrder, 'sourceType' | 'sourceNo'>>,
  taken: string,
): string =>
  sourceType === sourceTypes.preorder ? `预订单 ${sourceNo} 的商品仍算${taken}，余下的订金也留在其中。` : ''

/**
 * What the goods of an order's returns came to, less what was refunded for them. Where the returns tell what is open on
 * them it is no more than that: some are settled with less, such as what had been let off the order.
 */
export const sumUnrefunded = (
  returns: Array<
    Partial<Pick<OrderReturn, 'isVoid' | 'discountAmount' | 'refundAmount'>> & { debtAmount?: number }
  >,
): number =>
  roundToCents(
    returns
      .filter(({ isVoid }) => isVoid !== 1)
      // Freight may have come back with the goods of one: that settles no other.
      .reduce((sum, { discountAmount = 0, refundAmount = 0, debtAmount = Infinity }) => {
        return sum + Math.max(0, Math.min(discountAmount - refundAmount, debtAmount))
      }, 0),
  )

/** What orders and returns tell alike: their goods, and how far their money has gone. */
export function showBooked(
  record: Partial<Booked>,
  { due, total = due, paid, open, deposit = 0, off = 0, returned, accountId = 0, accountName = '' }: Money,
  words: Words,
  warehouseName: (id: number) => string = () => '--',
) {
  const { items = [], storeId = 0, storeName = '', salesmanId = 0, salesmanName = '' } = record
  const isVoid = record.isVoid === 1
  const isOpen = !isVoid && record.payStatus !== 2 && isOpenAmount(open)
  const dueText = formatMoneyText(due)
  // The document's own: what was paid later may have gone into others.
  const account = accountId > 0 ? accountName : '现金'
  const bar: BarPart[] = [
    { kind: 'paid', amount: paid },
    { kind: 'deposit', amount: deposit },
    { kind: 'off', amount: off },
    { kind: 'open', amount: open },
  ]
  return {
    id: record.id ?? 0,
    lead: isOpen
      ? { label: words.open, swatch: 'open', amountText: formatMoneyText(open) }
      : { label: words.due, amountText: dueText },
    bar: isVoid ? undefined : bar,
    legend: [
      { swatch: 'paid', label: words.paid, amountText: formatMoneyText(paid) },
      ...(deposit > 0
        ? [{ swatch: 'deposit', label: '订金抵扣', amountText: formatMoneyText(deposit) }]
        : []),
    ],
    lines: items.map((line) =>
      toShownLine(line, {
        spec: line.goodsSpec || line.skuKey,
        warehouseName: warehouseName(line.warehouseId),
      }),
    ),
    totalText: formatMoneyText(record.totalAmount ?? 0),
    due: [`${words.due}：`, dueText],
    remark: record.remark ?? '',
    pictures: splitPictures(record.attachments),
    about: [
      `${storeName || '--'} · 业务员 ${salesmanName || '--'}${account && ` · 账户 ${account}`}`,
      `${record.createdByName || '--'} 制单于 ${formatDottedTime(record.createTime)}`,
    ],
    isVoid,
    money: {
      ...{ debt: isOpen ? open : 0, returned, paid, deposit, sums: { total, paid, open } },
      ...{ storeId, storeName, accountId, accountName, salesmanId, salesmanName },
    },
  } satisfies Partial<ShownDocument>
}
