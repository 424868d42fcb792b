/*
 * Takes one picker through three lots, a change of warehouse and no warehouse at all, with replies
 * that wait until the test frees them. The steps build on each other, since figures and request
 * counts carry over.
 */
import { expect, it, vi } from 'vitest'
import { fetchSkuStocks } from '@/api/inventory'
import { usePickerStocks } from './stocks'

vi.mock('@/api/inventory', () => ({ fetchSkuStocks: vi.fn() }))

it('asks for 200 at a time, drops what comes for the warehouse before, and tells of complete figures only', async () => {
  let warehouseId = 1
  const waiting: Array<() => void> = []
  // Only the first id of a lot gets rows: 4 + 6 = 10 in warehouse 1, 20 in warehouse 2. The others
  // must come out as 0.
  const read = vi.mocked(fetchSkuStocks).mockImplementation(
    (place, [skuId]) =>
      new Promise((resolve) => {
        // In two rows, as it may be.
        const rows = [place * 4, place * 6].map((stock) => ({ skuId, stock }))
        waiting.push(() => resolve({ list: rows, total: 2 } as never))
      }),
  )
  const onChange = vi.fn()
  const picker = usePickerStocks({ tag: 'test', warehouseId: () => warehouseId, onChange })
  // Frees the oldest reply, then waits for a timer turn so that the next lot has been asked for by
  // the next call.
  const answer = () => {
    waiting.shift()!()
    return new Promise((resolve) => setTimeout(resolve))
  }

  const ids = Array.from({ length: 450 }, (_, at) => at + 1)
  void picker.ask([...ids, 0, 1])
  await answer()
  expect(onChange).not.toHaveBeenCalled()
  await answer()
  await answer()
  expect(read.mock.calls.map(([, lot]) => lot.length)).toEqual([200, 200, 50])
  expect(onChange).toHaveBeenCalledOnce()
  expect(picker.stocks.value).toMatchObject({ 1: 10, 2: 0, 201: 10, 450: 0 })

  void picker.ask([7])
  warehouseId = 2
  void picker.askAnew([7, 8])
  expect(picker.stocks.value).toEqual({})
  await answer()
  expect(picker.stocks.value).toEqual({})
  await answer()
  expect(picker.stocks.value).toEqual({ 7: 20, 8: 0 })

  // Without a warehouse nothing is sent, so the count stays at 3 + 1 + 1 = 5.
  warehouseId = 0
  await picker.askAnew([7])
  expect(picker.stocks.value).toEqual({})
  expect(read).toHaveBeenCalledTimes(5)
})
