import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { isFigure, tidyReply } from './reply'

test('a reply is what pages count on, however the service words it', () => {
  const sent = {
    list: [
      null,
      { id: '7', qty: '1.50', sn: '0012', phone: '13800138000', spec: '2024', remark: null, isVoid: '1' },
      { skuId: '1234567890123456789', price: '面议', salesmanIds: ['3', null, '4'], storeIds: '5' },
      { sessionId: '0042', values: [{ id: '4', value: '0.50' }] },
    ],
    tierPrices: { 12: '5.10' },
    enableBatch: true,
  }
  expect(tidyReply(sent)).toStrictEqual({
    list: [
      { id: 7, qty: 1.5, sn: '0012', phone: '13800138000', spec: '2024', isVoid: 1 },
      { skuId: '1234567890123456789', price: '面议', salesmanIds: [3, 4], storeIds: '5' },
      { sessionId: '0042', values: [{ id: 4, value: '0.50' }] },
    ],
    tierPrices: { 12: 5.1 },
    enableBatch: 1,
  })
  expect(tidyReply({ list: [{ qty: '3' }, null] }, true)).toStrictEqual({ list: [{ qty: 3 }, null] })
})

test('every figure of the records is known by its name, and no text is taken for one', () => {
  const folder = new URL('../api/records/', import.meta.url)
  const code = readdirSync(folder).map((file) => readFileSync(new URL(file, folder), 'utf8'))
  const fields = code.flatMap((text) => [...text.matchAll(/^ +(\w+)\??: (number|Flag|string)\b(?!\[)/gm)])
  const figures = fields.flatMap(([, name = '', type]) => (type === 'string' ? [] : [name]))
  const texts = fields.map(([, name = '']) => name).filter((name) => !figures.includes(name))
  expect(figures.length).toBeGreaterThan(200)
  expect(figures.filter((name) => !isFigure(name))).toEqual([])
  // Days may be texts: one is never all digits.
  expect(texts.filter((name) => isFigure(name) && !/date$/i.test(name))).toEqual([])
})
