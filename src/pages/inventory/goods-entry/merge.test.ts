/*
 * Checks the merge of one document that was changed in two places. Each row gives the state here,
 * the one stored meanwhile and what must come of both, all against the same opened count; null
 * means that they can't be joined.
 */
import { expect, test } from 'vitest'
import { mergeDocuments } from './merge'

const line = (skuId: number, actualStock: number, more = {}) => ({ skuId, actualStock, sort: 0, ...more })
const count = (warehouseId: number, items: Array<ReturnType<typeof line>>, remark = '') => ({
  ...{ warehouseId, remark },
  items: items.map((entry, sort) => ({ ...entry, sort })),
})
/**
 * SKU 2 stands here twice, so its lines are told apart by their turn: the 5 that becomes 6 below
 * is the second.
 */
const opened = count(1, [line(1, 10), line(2, 20), line(2, 5), line(3, 30)])

// Expected lines stand in the order of the merge: those held here first, then those added there.
test.each([
  ['nothing', opened, opened, opened],
  [
    'lines that each has added, counted and taken out',
    count(1, [line(1, 11), line(2, 20), line(2, 5), line(3, 30), line(4, 4)]),
    count(1, [line(1, 10), line(2, 20), line(2, 6), line(5, 5)], '仓管已复核'),
    count(1, [line(1, 11), line(2, 20), line(2, 6), line(4, 4), line(5, 5)], '仓管已复核'),
  ],
  [
    'the same line, whose code is told anew',
    count(1, [line(1, 12), ...opened.items.slice(1).map((entry) => ({ ...entry, goodsCode: 'A' }))]),
    count(1, [line(1, 13), ...opened.items.slice(1)]),
    count(1, [line(1, 12), ...opened.items.slice(1).map((entry) => ({ ...entry, goodsCode: 'A' }))]),
  ],
  ['the warehouse here', count(2, [line(1, 1)]), opened, count(2, [line(1, 1)])],
  ['the warehouse there', count(1, [line(1, 1)]), count(2, opened.items), null],
  ['the warehouse here, lines there', count(2, [line(1, 1)]), count(1, [line(1, 9)]), null],
])('changed at two counters: %s', (_, mine, present, merged) => {
  expect(mergeDocuments(opened, mine, present)).toEqual(merged)
})
