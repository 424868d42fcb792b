/*
 * Turns a loosely typed document into texts ready to show. Each field is looked up under its
 * possible names in order, with a fallback where none has a value. Lines go through toLine, while
 * the summed quantity and the unpaid amount are worked out here from figures that may arrive as
 * grouped text.
 */
import { pickNumber, pickText, readFigure, readId, type Fields } from '@/utils/fields'
import { formatShortNumber } from '@/utils/numbers'

/** A shared document as this page shows it. Services of different age name the same things differently. */
export interface SharedDoc {
  docType: string
  docId: number
  shopName: string
  shopPhone: string
  shopLogo: string
  title: string
  goodsHeading: string
  party: string
  number: string
  date: string
  totalLabel: string
  total: string
  paidLabel: string
  paid: string
  unpaid: string
  quantity: string
  lines: SharedDocLine[]
}

export interface SharedDocLine {
  name: string
  sub: string
  image: string
  qtyText: string
  unit: string
  priceText: string
  amountText: string
}

/**
 * A zero under one name doesn't end the search: qty 0 with quantity 3 gives 3.
 */
const QUANTITIES = ['qty', 'quantity', 'mainQty']

/**
 * A ready-made text wins over the number beside it, so its grouping and unit stay as sent.
 */
function toLine(item: Fields): SharedDocLine {
  return {
    name: pickText(item, ['name', 'goodsName'], '商品'),
    sub: pickText(item, ['spec', 'goodsSpec', 'barcode', 'goodsBarcode']),
    image: pickText(item, ['image', 'goodsImage']),
    qtyText: pickText(item, ['qtyText'], formatShortNumber(pickNumber(item, QUANTITIES))),
    unit: pickText(item, ['unit', 'unitName']),
    priceText: pickText(item, ['priceText'], formatShortNumber(pickNumber(item, ['price']))),
    amountText: pickText(item, ['amountText'], formatShortNumber(pickNumber(item, ['amount']))),
  }
}

export function readSharedDoc(source: object): SharedDoc {
  const doc = source as Fields
  // Without an array there are no lines, and empty entries are dropped before their fields are
  // read.
  const items = Array.isArray(doc.items) ? (doc.items as Fields[]).filter(Boolean) : []
  // The text comes last, for lines without a numeric quantity. Units are not told apart: 3 and
  // 1,200箱 make 1203. An itemQtyText on the document replaces this sum.
  const quantity = items.reduce((sum, item) => sum + pickNumber(item, [...QUANTITIES, 'qtyText']), 0)
  const title = pickText(doc, ['docTitle', 'title'], '单据')
  // Total and paid stay texts for display and are read back as figures for unpaid: 11,490.00 less
  // 8,000.00 gives 3490.00.
  const total = pickText(doc, ['totalText', 'totalAmount'], '0.00')
  const paid = pickText(doc, ['paidText', 'paidAmount'], '0.00')
  return {
    docType: pickText(doc, ['docType']),
    docId: readId(doc.docId),
    shopName: pickText(doc, ['shopName']),
    shopPhone: pickText(doc, ['shopPhone']),
    shopLogo: pickText(doc, ['shopLogo']),
    title,
    goodsHeading: `${title.replace(/单$/, '')}商品`,
    party: pickText(doc, ['partyName'], '—'),
    number: pickText(doc, ['orderNo', 'billNo'], '—'),
    date: pickText(doc, ['billDateText', 'billDate']),
    totalLabel: pickText(doc, ['totalLabel'], '合计金额'),
    total,
    paidLabel: pickText(doc, ['paidLabel']),
    paid,
    unpaid: (readFigure(total) - readFigure(paid)).toFixed(2),
    quantity: pickText(doc, ['itemQtyText'], formatShortNumber(quantity)),
    lines: items.map(toLine),
  }
}
