import type { DocDiscount, DocLine } from '@/api/records'
import { formatMoneyText, roundToCents } from '@/utils/numbers'

/** A stretch of the bar that is made of what is owed. */
export interface BarPart {
  kind: 'paid' | 'deposit' | 'now' | 'off' | 'open' | 'rest'
  amount: number
  /** Which row of a list below the stretch stands for. */
  no?: number
}

export interface ShownLine {
  id: number
  name: string
  image: string
  priceText: string
  quantity: number
  qtyText: string
  amountText: string
  specTags?: string[]
  /** Stands after the tags: a warehouse, or which variant it is. */
  note?: string
  isPackage?: boolean
  /** Of a preorder: how much went into orders already, and how much is left. */
  gone?: number
  left?: number
  leftText?: string
}

/** Money that can still be booked on a document. */
export interface OpenMoney {
  debt: number
  /** So much of the debt is for goods that came back without a refund. */
  returned?: number
  paid: number
  deposit?: number
  /** What the list of its payments begins with. */
  sums: { total: number; paid: number; open: number }
  storeId: number
  storeName: string
  accountId: number
  accountName: string
  salesmanId?: number
  salesmanName?: string
}

/** What every detail page shows of its document, ready to be read. */
export interface ShownDocument {
  id: number
  no: string
  /** With whom. */
  name: string
  /** Day and numbers, those that there are. */
  facts: string[]
  reason?: string
  tag?: string
  state?: { state: 'none' | 'wait' | 'part' | 'done' | 'off'; stateText: string }
  /** The one figure that it is opened for; `swatch` is its stretch in the bar. */
  lead: { label: string; swatch?: string; amountText: string }
  bar?: BarPart[]
  /** Explains the bar's first stretches. */
  legend?: Array<{ swatch: string; label: string; amountText: string }>
  lines: ShownLine[]
  totalText: string
  /** Goods of an order that came back. */
  returned?: { lines: ShownLine[]; totalText: string }
  sums: Array<[label: string, value: string]>
  due: [label: string, value: string]
  remark: string
  pictures: string[]
  /** Who wrote it, where and when. */
  about: string[]
  isVoid: boolean
  /** What customers are told of it. */
  share?: { totalText: string; partyName: string }
  money?: OpenMoney
}

export const splitSpec = (text = ''): string[] =>
  text
    .split('-')
    .map((piece) => piece.trim())
    .filter(Boolean)

/** A quantity with its unit, as people write it: 1.5箱. */
export const withUnit = (quantity: number, unit = ''): string => `${quantity}${unit}`

/** Without the noise of binary fractions. */
export const roundQuantity = (quantity: number): number => Math.round(quantity * 10000) / 10000

export const sumQuantity = (lines: ShownLine[]): string =>
  String(roundToCents(lines.reduce((sum, { quantity }) => sum + quantity, 0)))

export const toShownLine = (
  line: Partial<DocLine>,
  { spec = line.goodsSpec, warehouseName = '' }: { spec?: string; warehouseName?: string } = {},
): ShownLine => {
  const { quantity = 0 } = line
  return {
    id: line.id ?? 0,
    name: line.goodsName ?? '',
    image: line.image || line.goodsImage || '',
    priceText: `¥${(line.price ?? line.unitPrice ?? 0).toFixed(2)}`,
    quantity,
    qtyText: withUnit(quantity, line.unitName ?? line.goodsUnit),
    amountText: formatMoneyText(line.amount ?? 0),
    specTags: splitSpec(spec),
    note: warehouseName,
  }
}

/** What was let off the whole order: a sum, or a part of it in percent. */
export function discountRow(
  { discountType, discountMoney = 0, discount }: Partial<DocDiscount>,
  usual = 0,
): [label: string, value: string] {
  return discountType === 1
    ? ['优惠金额：', `-¥ ${formatMoneyText(discountMoney)}`]
    : ['整单折扣：', `${(discount ?? usual).toFixed(2)}%`]
}

/** What a return itself costs comes off; what its order had paid comes back with it. */
export const returnFreightRow = (freight = 0): [label: string, value: string] =>
  freight < 0 ? ['加 运费：', formatMoneyText(-freight)] : ['减 运费：', formatMoneyText(freight)]

/** For preorders and quotes. */
export function offerDiscountRow(document: Partial<DocDiscount>): [label: string, value: string] {
  return document.discountType === 1
    ? ['整单优惠', `¥ ${formatMoneyText(document.discountMoney ?? 0)}`]
    : ['整单折扣', `${(document.discount ?? 100).toFixed(2)}%`]
}

/** Less than a cent is no debt. */
export const isOpenAmount = (amount: number): boolean => amount > 0.005
