/*
 * Turns a saved document or a sale into the list of segments that a receipt printer gets, or into
 * the JSON of a small label. Both receipts share the title, the item lines and the foot. They
 * differ in the money: a document brings its amounts as finished texts, while a sale brings
 * numbers that are formatted here. Parts without content are mostly spread in as empty lists, so
 * they leave no blank line. The label has a fixed height, and its content is cut to fit.
 */
import type { ShopInfo } from '@/api/records'
import { formatAmountInCapitals } from '@/utils/capitals'
import { formatDay } from '@/utils/dates'
import { formatShortNumber } from '@/utils/numbers'
import { divider, optional, printingTime, receiptEnd, text, type ReceiptItem } from '@/utils/receipt-segments'
import type { PrinterOption } from './printers'

export interface DocPrintItem {
  name: string
  spec: string
  qty: number
  unit: string
  price: number
  amount: number
}

export type ShopHead = Partial<Pick<ShopInfo, 'name' | 'headerAddress' | 'headerPhone'>>

/** What a saved document prints. Texts of amounts are shown as they come. */
export interface PrintedDoc {
  docType: string
  docTitle: string
  orderNo: string
  partyName: string
  docDateText: string
  totalLabel: string
  totalText: string
  /** Empty for documents on which nothing is paid. */
  paidLabel: string
  /**
   * Printed only together with a paidLabel; without that label it is ignored.
   */
  paidText: string
  remark: string
  printItems: DocPrintItem[]
}

/**
 * Goes by the prefix, so a type such as purchase_return names a supplier too; whatever else comes
 * is taken for a customer.
 */
export const partyLabel = (docType: string): string =>
  docType.startsWith('purchase') ? '供应商' : '客户名称'

/** Without the noise of binary fractions. */
export const sumQuantity = (items: DocPrintItem[], write = formatShortNumber): string =>
  write(Number(items.reduce((sum, { qty }) => sum + qty, 0).toFixed(6)))

/**
 * Gives two segments for an item, or three when it has a spec. `write` affects the quantity alone;
 * price and amount are fixed at two decimals, as in "1.5箱 × 20.00 = 30.00".
 */
const printLines = (items: DocPrintItem[], write = formatShortNumber): ReceiptItem[] =>
  items.flatMap(({ name, spec, qty, unit, price, amount }, at) => [
    text(`${at + 1}. ${name}`),
    ...optional('   规格：', spec),
    text(`   ${write(qty)}${unit} × ${price.toFixed(2)} = ${amount.toFixed(2)}`),
  ])

const title = (shop: ShopHead): ReceiptItem[] => (shop.name ? [{ type: 'title', cont: shop.name }] : [])

const foot = (remark: string, shop: ShopHead, now: Date): ReceiptItem[] => [
  ...optional('备注：', remark),
  ...optional('店铺地址：', shop.headerAddress ?? ''),
  ...optional('店铺电话：', shop.headerPhone ?? ''),
  printingTime(formatDay(now), now),
  ...receiptEnd,
]

export function buildDocReceiptItems(doc: PrintedDoc, shop: ShopHead, now = new Date()): ReceiptItem[] {
  // An empty label makes this an empty text, so it can be appended to the total line without a
  // condition.
  const paid = doc.paidLabel && `  ${doc.paidLabel}：${doc.paidText}`
  return [
    ...title(shop),
    { type: 'text', cont: doc.docTitle || '单据', align: 'center', bold: true },
    divider,
    text(`单据编号：${doc.orderNo}`),
    text(`${partyLabel(doc.docType)}：${doc.partyName}`),
    ...optional('单据日期：', doc.docDateText),
    divider,
    ...printLines(doc.printItems),
    divider,
    text(`本单小计：数量 ${sumQuantity(doc.printItems)}  金额：${doc.totalText}`),
    text(`${doc.totalLabel}：${doc.totalText}${paid}`),
    ...foot(doc.remark, shop, now),
  ]
}

/** A sale order as the print screen knows it: with what is owed and where the money went. */
export interface PrintedSale {
  orderNo: string
  customerName: string
  dateText: string
  remark: string
  receivable: number
  debt: number
  paid: number
  total: number
  accountName: string
  items: DocPrintItem[]
}

export function buildSaleReceiptItems(sale: PrintedSale, shop: ShopHead, now = new Date()): ReceiptItem[] {
  // Rounded once: the capitals below are made from this text turned back into a number, so they
  // can't differ from the figures by a fraction of a cent.
  const total = sale.total.toFixed(2)
  return [
    ...title(shop),
    { type: 'text', cont: '销售单', align: 'center', bold: true },
    divider,
    text(`单据编号：${sale.orderNo}`),
    text(`客户名称：${sale.customerName}`),
    text(`单据日期：${sale.dateText}`),
    divider,
    // 0.125 箱 has to give its amount, so quantities keep all of their decimals here.
    ...printLines(sale.items, String),
    divider,
    text(`本单小计：数量 ${sumQuantity(sale.items, String)}  金额：${total}`),
    text(`合计：${formatAmountInCapitals(Number(total))}`),
    text(`本单应收：${sale.receivable.toFixed(2)}  欠款：${sale.debt.toFixed(2)}`),
    text(`收款账户：${sale.accountName}  本单实收：${sale.paid.toFixed(2)}`),
    ...foot(sale.remark, shop, now),
  ]
}

const DOTS_PER_MM = 8
/**
 * In dots: the left and top edge, and also the gap below each line.
 */
const MARGIN = 6

/** As many lines as the label takes; the first one that doesn't fit ends it. */
export function buildDocLabelContent(
  doc: PrintedDoc,
  shop: ShopHead,
  { pwidth, pheight }: Pick<PrinterOption, 'pwidth' | 'pheight'>,
): string {
  // Width and height fall back separately, so a printer that has just one of them set keeps that
  // one.
  const size = [pwidth > 0 ? pwidth : 40, pheight > 0 ? pheight : 30] as const
  // The order decides what is lost on a small label: the total stands last and is the first to go
  // when there are many items.
  const lines = [
    shop.name || doc.docTitle || '单据',
    doc.orderNo,
    `${partyLabel(doc.docType)}：${doc.partyName}`,
    ...doc.printItems.map(
      ({ name, qty, unit, amount }, at) =>
        `${at + 1}.${name} ${formatShortNumber(qty)}${unit}=${amount.toFixed(2)}`,
    ),
    `${doc.totalLabel}：${doc.totalText}`,
  ]
  const label: object[] = []
  let y = MARGIN
  for (const [at, cont] of lines.entries()) {
    // The heading is printed at double height and takes 28 × 2 + 6 = 62 dots, the others 34 each.
    const h = at ? 1 : 2
    const height = 28 * h + MARGIN
    // The gap below a line counts as part of it. On a label 10 mm high, which is 80 dots, the
    // heading ends at 68 and the next line would end at 102, so the heading stands alone.
    if (y + height > size[1] * DOTS_PER_MM) break
    label.push({ type: 'TEXT', x: MARGIN, y, w: 1, h, cont })
    y += height
  }
  return JSON.stringify({ SIZE: size, label })
}
