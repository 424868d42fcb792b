/*
 * Checks how the batches a line holds are laid over those the warehouse offers, and what is handed
 * over in the end. Most quantities are followed through toHeldRows, buildBatchRows and
 * collectPickedBatches in turn; the rest look at the built rows or at findMissing alone. The cases
 * start from one set of rules and change single ones, under a clock that stands still because
 * remaining days are counted from now.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { dayStartSeconds } from '@/utils/dates'
import {
  buildBatchRows,
  collectPickedBatches,
  findMissing,
  newCustomRow,
  toHeldRows,
  type BatchRules,
  type HeldBatch,
} from './batches'

// Noon leaves half a day over: to the start of 2027-01-02 it is 9.5 days, which must come out as
// 9.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 11, 23, 12) }))

const rules: BatchRules = {
  mode: 'batch',
  enableShelfLife: true,
  allowAdd: false,
  defaultFull: false,
  allowNegative: false,
}
const may = dayStartSeconds('2026-05-20')
/**
 * The blank after A must not keep the held A from matching, since keys are trimmed. B lacks a
 * production date and has expired.
 */
const offered = [
  {
    batchNo: 'A ',
    productionDate: may,
    expiryDate: dayStartSeconds('2027-01-02'),
    remainingDays: 0,
    qty: 12,
  },
  { batchNo: 'B', productionDate: 0, expiryDate: dayStartSeconds('2026-12-01'), remainingDays: -22, qty: 5 },
]
/**
 * Both A lines share number and date, so they make one row of 3 although their expiry differs. C
 * isn't offered at all.
 */
const held: HeldBatch[] = [
  { batchNo: 'A', quantity: 2, productionDate: '2026-05-20', expiryDate: '2027-01-02' },
  { batchNo: 'A', quantity: 1, productionDate: '2026-05-20', expiryDate: 0 },
  { batchNo: 'C', quantity: 4, productionDate: '2026-06-01', expiryDate: 0 },
]
const show = (more: Partial<BatchRules>, batches = held) => {
  const rows = buildBatchRows(offered, toHeldRows(batches), { ...rules, ...more })
  const picked = collectPickedBatches(rows, { ...rules, ...more })
  return picked.map(({ batchNo, quantity, stock }) => `${batchNo}×${quantity}/${stock}`).join()
}

test('what the line holds lies over what the warehouse offers', () => {
  expect(show({})).toBe('A×3/12')
  expect(show({ allowAdd: true })).toBe('A×3/12,C×4/0')
  expect(show({ defaultFull: true })).toBe('A×3/12,B×5/5')
  expect(show({ defaultFull: true }, [])).toBe('A×12/12,B×5/5')
  expect(show({}, [])).toBe('')
  // A negative quantity counts as taken only where the rules allow it.
  expect(show({ allowNegative: true }, [{ ...held[0]!, quantity: -2 }])).toBe('A×-2/12')
  expect(show({}, [{ ...held[0]!, quantity: -2 }])).toBe('')
  // The document's own 2 + 1 go back onto the 12 in stock.
  expect(show({ ownBatches: held })).toBe('A×3/15')
  const weighed = [0.1, 0.2].map((quantity) => ({ ...held[0]!, quantity }))
  expect(show({ ownBatches: weighed }, weighed)).toBe('A×0.3/12.3')

  const [first, second] = buildBatchRows(offered, [], rules)
  expect(first).toMatchObject({ productionDate: '2026-05-20', remainDays: 9 })
  expect(second).toMatchObject({ productionDate: '', remainDays: 0 })
})

test('where goods are bought, only batches with number and date are offered, or what the line holds', () => {
  const nameless = { productionDate: may, qty: 3 }
  const list = (more: Partial<BatchRules>, batches: HeldBatch[] = []) =>
    buildBatchRows([...offered, nameless], toHeldRows(batches), { ...rules, allowAdd: true, ...more }).map(
      ({ batchNo, selectQty }) => `${batchNo.trim()}×${selectQty}`,
    )
  expect(list({})).toEqual(['A×0', 'B×0', '×0'])
  expect(list({ namedOnly: true })).toEqual(['A×0'])
  // Without shelf life B needs no date, while the nameless batch still lacks its number; in shelf
  // mode it is the other way round.
  expect(list({ namedOnly: true, enableShelfLife: false })).toEqual(['A×0', 'B×0'])
  expect(list({ namedOnly: true, mode: 'shelf' })).toEqual(['A×0', '×0'])
  expect(list({ namedOnly: true }, [{ ...held[0]!, batchNo: '' }])).toEqual(['A×0', '×2'])
})

test('a batch made by hand needs its number and date, unless nothing is taken of it', () => {
  const custom = newCustomRow()
  const numbered = { ...custom, batchNo: ' N1 ' }
  const dated = { ...numbered, productionDate: '2026-12-01' }
  // The row with quantity 0 is passed over, so the message comes from the second one.
  expect(findMissing([{ ...custom, selectQty: 0 }, custom], rules)).toBe('请输入批次号')
  expect(findMissing([{ ...custom, selectQty: 0 }, numbered], rules)).toBe('请选择生产日期')
  expect(findMissing([numbered], { ...rules, enableShelfLife: false })).toBe('')
  expect(findMissing([{ ...custom, productionDate: '2026-12-01' }], { ...rules, mode: 'shelf' })).toBe('')
  // One that is typed twice is one batch.
  expect(collectPickedBatches([custom, numbered, dated, dated], rules)).toEqual([
    { batchNo: 'N1', quantity: 2, productionDate: '2026-12-01', expiryDate: 0, stock: 0 },
  ])
})
