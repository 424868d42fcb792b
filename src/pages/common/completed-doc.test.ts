import { expect, test } from 'vitest'
import { findProfile, readCompletedDocument } from './completed-doc'

test.each([
  ['sale_return', { discountAmount: 0, totalAmount: 39.9 }, '0.00'],
  ['sale_return', { discountAmount: 0, totalAmount: 39.9, freight: -6 }, '6.00'],
  ['sale_return', { totalAmount: 39.9 }, '39.90'],
  ['sale_quote', { discountAmount: 0, totalAmount: 1200, freight: 30 }, '1,230.00'],
  ['sale_order_reserve', { discountAmount: 0, totalAmount: 39.9 }, '0.00'],
])('the slip of a %s with %o says %s', (docType, doc, total) => {
  expect(readCompletedDocument(findProfile(docType), doc).totalText).toBe(total)
})
