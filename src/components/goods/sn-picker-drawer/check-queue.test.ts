/*
 * Runs the queue against a hand-worked service: every question it asks lands in `asked`, and the
 * test settles it with an answer or a failure when it likes. Accepted serials come back through
 * `add` into `serials`, so both the order of questions and the outcome can be compared. Replies
 * must be given one by one, because the next question appears only after the one before is
 * settled.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { useCheckQueue } from './check-queue'
import type { KnownSerial } from './serials'

interface Question {
  serial: string
  answer(known?: KnownSerial[]): Promise<void>
  fail(): Promise<void>
}
let asked: Question[]
const settle = () => new Promise<void>((resolve) => setTimeout(resolve))

function setUp({ excluded = [] as string[], ownSns = [] as string[], snMode = 'out' } = {}) {
  const serials = ref<string[]>([])
  // Handed back to the tests, so that one can change the goods under a queue that is already
  // running.
  const line = { snMode, goodsId: 1, skuId: 11, ownSns }
  const queue = useCheckQueue({
    line,
    serials,
    excluded: ref(new Set(excluded)),
    ask: (serial) =>
      new Promise((resolve, reject) => {
        // Ends the question first, then waits a timer turn, so that after an await `last()` is the
        // queue's next question.
        const then = (end: () => void) => (end(), settle())
        asked.push({
          serial,
          answer: (known = []) => then(() => resolve(known)),
          fail: () => then(() => reject(new Error('offline'))),
        })
      }),
    add: (serial) => void serials.value.push(serial),
  })
  return { queue, serials, line }
}
const last = () => asked[asked.length - 1]!
const names = () => asked.map(({ serial }) => serial)

beforeEach(() => {
  asked = []
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test('serials given while others are checked wait for their turn, and are told of with them', async () => {
  const { queue, serials } = setUp()
  const first = queue.check(['A1'])
  const second = queue.check(['B2', 'A1'])
  // The serial being checked counts too: A1, B2 and the second A1 make 3.
  expect([names(), queue.left.value]).toEqual([['A1'], 3])
  await last().answer()
  expect([names(), queue.left.value, serials.value]).toEqual([['A1', 'B2'], 2, ['A1']])
  await last().answer()
  // The first call reports for both and the second gets null. The repeated A1 is refused without a
  // question, as two answers are enough to finish.
  expect(await first).toEqual({ added: ['A1', 'B2'], refused: ['A1'], problem: '该序列号已选择' })
  expect([await second, await queue.check([]), queue.left.value]).toEqual([null, null, 0])
})

test.each(['answer', 'fail'] as const)(
  'what comes too late for a closed drawer, or for the line before, changes nothing (%s)',
  async (end) => {
    const { queue, serials, line } = setUp()
    const closed = queue.check(['GONE'])
    queue.drop()
    await last()[end]()
    expect([await closed, serials.value]).toEqual([null, []])

    asked = []
    const left = queue.check(['OLD', 'OLD-2'])
    // Kept by hand, because `last()` will mean NEW by the time this reply comes.
    const late = last()
    queue.drop()
    expect(queue.left.value).toBe(0)
    line.goodsId = 2
    const next = queue.check(['NEW', 'NEW-2'])
    await late[end]()
    // The late reply neither adds OLD nor asks about OLD-2, and the 2 still left are the new
    // line's.
    expect([await left, serials.value, queue.left.value, names()]).toEqual([null, [], 2, ['OLD', 'NEW']])
    await last().answer([{ sn: 'NEW', goodsId: 2, skuId: 11 }])
    await last().answer()
    expect(await next).toEqual({ added: ['NEW', 'NEW-2'], refused: [], problem: '' })
    expect(serials.value).toEqual(['NEW', 'NEW-2'])
  },
)

test('a failed check gives back all that waited, and the next one begins anew', async () => {
  const { queue, serials } = setUp({ excluded: ['USED'] })
  const failed = queue.check(['USED', 'A1', 'B2', 'C3'])
  // USED is refused without a question; the pause lets the queue get past it to A1.
  await settle()
  await last().answer()
  await last().fail()
  // C3 was never asked about, yet it comes back with B2. The failure is the problem told, though
  // USED was refused earlier.
  expect(await failed).toEqual({ added: ['A1'], refused: ['USED', 'B2', 'C3'], problem: '序列号校验失败' })
  expect([names(), queue.left.value]).toEqual([['A1', 'B2'], 0])
  const again = queue.check(['B2'])
  await last().answer()
  expect([(await again)?.added, serials.value]).toEqual([['B2'], ['A1', 'B2']])
})

test('what is refused keeps nothing else out; the first reason is told', async () => {
  const { queue, serials } = setUp({ excluded: ['USED'], ownSns: ['MINE'], snMode: 'in' })
  const inStock = (sn: string) => [{ sn, goodsId: 1, skuId: 11, status: 0 }]
  const checked = queue.check(['HELD', 'MINE', 'USED', 'FREE'])
  await last().answer(inStock('HELD'))
  // The same reply that refuses HELD lets MINE in, since the line already owns it.
  await last().answer(inStock('MINE'))
  await last().answer()
  expect(await checked).toEqual({
    added: ['MINE', 'FREE'],
    refused: ['HELD', 'USED'],
    problem: '序列号 HELD 已在库中，不能重复入库',
  })
  expect([names(), serials.value]).toEqual([
    ['HELD', 'MINE', 'FREE'],
    ['MINE', 'FREE'],
  ])
})
