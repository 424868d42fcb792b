/*
 * Pins down how readSharedDoc chooses between names, falls back and subtracts, down to an empty
 * object.
 */
import { expect, test } from 'vitest'
import { readSharedDoc } from './shared-doc'

test('a document is read under either of its names, and reckoned with its grouped figures', () => {
  const doc = readSharedDoc({
    title: '采购单',
    billNo: 'CG1',
    totalText: '11,490.00',
    paidText: '8,000.00',
    items: [
      { goodsName: '矿泉水', goodsBarcode: '690', qty: 0, quantity: 3, price: 2.5, amount: 7.5 },
      { name: ' ', qtyText: '1,200箱', unitName: '箱', amountText: '90.00' },
    ],
  })
  expect(doc).toMatchObject({ goodsHeading: '采购商品', number: 'CG1', party: '—', unpaid: '3490.00' })
  // The first line gives 3, as its qty of 0 yields to quantity; the second has only its text,
  // 1,200箱, which counts as 1200.
  expect(doc.quantity).toBe('1203')
  expect(doc.lines).toEqual([
    { name: '矿泉水', sub: '690', image: '', qtyText: '3', unit: '', priceText: '2.5', amountText: '7.5' },
    { name: '商品', sub: '', image: '', qtyText: '1,200箱', unit: '箱', priceText: '0', amountText: '90.00' },
  ])
})

// The blank after 单据清单 keeps the ending from being cut, and 80 less 100.5 stays negative.
test.each([
  [{ docTitle: '销售单', totalAmount: 100 }, '销售商品', '100.00'],
  [{ docTitle: '单据清单 ', totalText: '80', paidText: '100.5' }, '单据清单 商品', '-20.50'],
  [{}, '单据商品', '0.00'],
])('%j', (source, heading, unpaid) => {
  expect(readSharedDoc(source)).toMatchObject({ goodsHeading: heading, unpaid })
})
