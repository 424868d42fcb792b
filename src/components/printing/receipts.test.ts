/*
 * Pins down, line for line, what the receipt and label builders give for a fixed document, shop
 * and moment. The receipts are flattened to plain texts, so an expectation shows the printed order
 * without the formatting. The label is parsed back from its JSON, and its vertical places are
 * compared for several sizes.
 */
import { expect, test } from 'vitest'
import {
  buildDocLabelContent,
  buildDocReceiptItems,
  buildSaleReceiptItems,
  type PrintedDoc,
} from './receipts'

const doc: PrintedDoc = {
  docType: 'sale_order',
  docTitle: '销售单',
  orderNo: 'XS1',
  partyName: '张记',
  docDateText: '',
  totalLabel: '合计金额',
  totalText: '1,030.00',
  paidLabel: '本单实收',
  paidText: '30.00',
  remark: '',
  printItems: [
    { name: '矿泉水', spec: '550ml', qty: 1.5, unit: '箱', price: 20, amount: 30 },
    { name: '大米', spec: '', qty: 2, unit: '袋', price: 500, amount: 1000 },
  ],
}
/**
 * The receipt is expected to say 14:05:36, so the expectation holds where times are written eight
 * hours ahead of UTC.
 */
const now = new Date('2026-12-23T06:05:36Z')
const lines = (items: Array<{ type?: string; cont?: string }>) => items.map(({ type, cont }) => cont ?? type)

test('a saved document as a receipt', () => {
  expect(lines(buildDocReceiptItems(doc, { headerPhone: '0571' }, now))).toEqual([
    '销售单',
    'div_line',
    '单据编号：XS1',
    '客户名称：张记',
    'div_line',
    '1. 矿泉水',
    '   规格：550ml',
    '   1.5箱 × 20.00 = 30.00',
    '2. 大米',
    '   2袋 × 500.00 = 1000.00',
    'div_line',
    '本单小计：数量 3.5  金额：1,030.00',
    '合计金额：1,030.00  本单实收：30.00',
    '店铺电话：0571',
    '打单时间：2026-12-23 14:05:36',
    'feed',
    '1',
  ])
  // With no lines the quantity is 0, and without a paid label the total line must end after its
  // amount.
  const purchase = { ...doc, docType: 'purchase_order', paidLabel: '', printItems: [] }
  expect(lines(buildDocReceiptItems(purchase, { name: '店' }, now))).toEqual(
    expect.arrayContaining(['店', '供应商：张记', '本单小计：数量 0  金额：1,030.00', '合计金额：1,030.00']),
  )
})

test('a sale with what is owed, in figures and capitals', () => {
  const money = { receivable: 100000, debt: 99000, paid: 1000, total: 100000, accountName: '现金' }
  const line = { name: '啤酒', spec: '', unit: '箱', price: 80 }
  const items = [
    { ...line, qty: 0.125, amount: 10 },
    { ...line, qty: 0.1, amount: 8 },
    { ...line, qty: 0.2, amount: 16 },
  ]
  const sale = { orderNo: 'XS1', customerName: '散客', dateText: '', remark: '急', ...money, items }
  const receipt = lines(buildSaleReceiptItems(sale, {}, now))
  // Without a shop name six lines come first, the date line among them although its text is empty,
  // so index 7 is the first item's amount.
  expect(receipt[7]).toBe('   0.125箱 × 80.00 = 10.00')
  expect(receipt.slice(13, 18)).toEqual([
    '本单小计：数量 0.425  金额：100000.00',
    '合计：壹拾万元整',
    '本单应收：100000.00  欠款：99000.00',
    '收款账户：现金  本单实收：1000.00',
    '备注：急',
  ])
})

test.each([
  [0, 0, [6, 68, 102, 136, 170, 204]],
  [40, 10, [6]],
  [60, 25, [6, 68, 102, 136]],
])('a label of %d × %d holds the lines at %j', (pwidth, pheight, places) => {
  // A size of 0 falls back to 40 × 30, which is 240 dots high: the sixth line starts at 204 and
  // ends at 238. At 25 high there are 200 dots, and a fifth line would need 204.
  const content = JSON.parse(buildDocLabelContent(doc, {}, { pwidth, pheight })) as {
    SIZE: number[]
    label: Array<{ y: number; cont: string }>
  }
  expect(content.label.map(({ y }) => y)).toEqual(places)
  expect(content.SIZE).toEqual([pwidth || 40, pheight || 30])
  expect(content.label[0]?.cont).toBe('销售单')
})
