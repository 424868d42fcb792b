/*
 * Drives `usePagedList` with a `load` that answers only when a test says so. Each request is kept
 * in `calls` with the means to answer or fail it, so replies can come late, out of order or not at
 * all. Fake timers stand in for the search delay and the limit of the pull indicator. Rows are
 * plain ids, which makes the expected order easy to read.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { byPlace, usePagedList, type PageReply, type PageRequest } from './paged-list'

interface Call extends PageRequest {
  answer(ids: number[], total: number): Promise<void>
  answerNothing(): Promise<void>
  fail(): Promise<void>
}
let calls: Call[]
/**
 * Moves the clock by nothing, but lets promise callbacks run, so the list has taken in a reply
 * before the test looks.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

function setUp(options: Partial<Parameters<typeof usePagedList<{ id: number }, number>>[0]> = {}) {
  return usePagedList<{ id: number }, number>({
    tag: 'test list',
    load: (request) =>
      new Promise<PageReply<{ id: number }> | null>((resolve, reject) => {
        const then = (settleIt: () => void) => (settleIt(), settle().then(() => {}))
        // A promise's executor runs at once, so `last()` finds the request as soon as `load` was
        // called.
        calls.push({
          ...request,
          answer: (ids, total) => then(() => resolve({ list: ids.map((id) => ({ id })), total })),
          answerNothing: () => then(() => resolve(null)),
          fail: () => then(() => reject(new Error('offline'))),
        })
      }),
    toRow: ({ id }) => id,
    key: (id) => id,
    ...options,
  })
}
/**
 * One full page: `eight(1)` is 1 to 8.
 */
const eight = (from: number) => Array.from({ length: 8 }, (_, at) => from + at)
const last = () => calls[calls.length - 1]!

beforeEach(() => {
  calls = []
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test('ends with the total, a short page or an empty reply', async () => {
  // A full page goes on only if the total promises more: 8 of 9 does, 8 of 8 doesn't. Three rows
  // are a short page and end the list even with a total of 20.
  const cases: Array<[ids: number[], total: number, finished: boolean]> = [
    [eight(1), 9, false],
    [eight(1), 8, true],
    [eight(1), 0, true],
    [[1, 2, 3], 20, true],
  ]
  for (const [ids, total, finished] of cases) {
    const list = setUp()
    void list.reload()
    await last().answer(ids, total)
    expect([list.rows, list.finished]).toEqual([ids, finished])
  }
  const list = setUp()
  void list.reload()
  await last().answerNothing()
  expect([list.rows, list.finished, list.loaded]).toEqual([[], true, true])

  void list.reload()
  await last().answer([1], 1)
  // An empty reply to a renewal keeps the rows; the same reply to a new search clears them.
  void list.renew()
  await last().answerNothing()
  expect(list.rows).toEqual([1])
  list.searchNow('another')
  await last().answerNothing()
  expect(list.rows).toEqual([])
})

test('rows left out on the device still count for the page they came with', async () => {
  // Four of eight rows remain. Counted after filtering, the page would look short and end the list
  // at 8 of 16.
  const list = setUp({ toRow: ({ id }) => (id % 2 ? id : null) })
  void list.reload()
  await last().answer(eight(1), 16)
  expect([list.rows, list.finished]).toEqual([[1, 3, 5, 7], false])
})

test('a row that something new pushed onto the next page is not shown twice', async () => {
  const list = setUp()
  void list.reload()
  await last().answer(eight(1), 17)
  list.loadMore()
  // One new entry moved 8 to the second page. It shows once, so 16 received rows make 15 shown
  // ones.
  await last().answer(eight(8), 18)
  expect([list.rows, list.finished]).toEqual([[...eight(1), ...eight(9).slice(0, 7)], false])
})

test('nor is one without an id, while rows that are truly alike all show', async () => {
  const list = setUp({ key: byPlace })
  void list.reload()
  await last().answer([1, 2, 3, 4, 5, 6, 7, 7], 24)
  list.loadMore()
  // The total grew by two, so the first two 7s are repeats and the third is a row of its own.
  await last().answer([7, 7, 7, 8, 9, 10, 11, 12], 26)
  list.loadMore()
  // One more was added, so this 12 is the one already shown.
  await last().answer([12, 13, 14, 15, 16, 17, 18, 19], 27)
  list.loadMore()
  // The total stayed at 27: nothing moved, and the second 19 is real.
  await last().answer([19, 20, 21], 27)
  expect(list.rows.join()).toBe('1,2,3,4,5,6,7,7,7,8,9,10,11,12,13,14,15,16,17,18,19,19,20,21')
})

test('a failed page is asked for again, not skipped', async () => {
  const list = setUp()
  void list.reload()
  await last().answer(eight(1), 20)
  list.loadMore()
  // Sends nothing, as page 2 is still on its way. After the failure `loadMore` sends nothing
  // either; only `retry` asks for page 2 again.
  list.loadMore()
  await last().fail()
  list.loadMore()
  expect([list.failed, list.rows.length, calls.length]).toEqual([true, 8, 2])
  list.retry()
  await last().answer(eight(9), 20)
  expect(last().page).toBe(2)
  expect([list.failed, list.rows]).toEqual([false, [...eight(1), ...eight(9)]])
})

test('the latest question wins, and its failure does not leave the rows of another', async () => {
  const list = setUp()
  void list.reload()
  await last().answer(eight(1), 20)
  list.search('a')
  await vi.advanceTimersByTimeAsync(299)
  list.search('ab ')
  // 598 ms have passed since the first letter without a request: typing starts the wait of 300 ms
  // anew.
  await vi.advanceTimersByTimeAsync(299)
  expect(calls.length).toBe(1)
  await vi.advanceTimersByTimeAsync(1)
  const typed = last()
  // The blank after `ab` is trimmed, and the old rows count as outdated until the answer comes.
  expect([typed.keyword, typed.page, list.outdated]).toEqual(['ab', 1, true])
  // Asks at once, without the delay, and makes the typed question obsolete: its 99 must not show.
  list.clearSearch()
  const cleared = last()
  await typed.answer([99], 1)
  expect(list.rows).toEqual(eight(1))
  await cleared.fail()
  expect([list.rows, list.failed, list.outdated, list.loading]).toEqual([[], true, false, false])
})

test('reads again in place what is held, and keeps it when that fails', async () => {
  const list = setUp()
  void list.reload()
  await last().answer(eight(1), 20)
  list.loadMore()
  await last().answer(eight(9), 20)

  void list.renew()
  // The new first page goes ahead of what is held: 0 in front of 1 to 16 makes 17 rows, and they
  // stay when page 2 fails.
  await last().answer(eight(0), 20)
  expect(list.rows).toEqual([0, ...eight(1), ...eight(9)])
  await last().fail()
  expect([list.rows.length, list.failed]).toEqual([17, false])

  void list.renew()
  await last().answer(eight(0), 20)
  await last().answer(eight(8), 20)
  // Once both pages are read, they replace the held rows: 16 instead of 17, so page 3 is next.
  expect(list.rows).toEqual(eight(0).concat(eight(8)))
  list.loadMore()
  expect(last().page).toBe(3)
})

test('what was scrolled through is read again in long pages, and goes on where it ends', async () => {
  const list = setUp()
  const rows = (from: number, count: number) => Array.from({ length: count }, (_, at) => from + at)
  void list.reload()
  // Thirteen pages of 8 hold 104 rows, more than one long page of 96 covers.
  for (let page = 0; page < 13; page++) {
    await last().answer(eight(page * 8), 900)
    if (page < 12) list.loadMore()
  }
  // Forgets the first reads, so that only the renewal and what follows are compared below.
  calls = []
  void list.renew()
  await last().answer(rows(0, 96), 900)
  await last().answer(rows(96, 96), 900)
  list.loadMore()
  await last().answer(eight(192), 900)
  // Two long pages bring 192 rows, which is 24 pages of 8. Page 25 therefore goes on without a gap
  // or a repeat.
  expect(calls.map(({ page, pageSize }) => [page, pageSize])).toEqual([
    [1, 96],
    [2, 96],
    [25, 8],
  ])
  expect(list.rows).toEqual(rows(0, 200))
})

test('the pull indicator ends with the reply, after 8 seconds, or at once while a page is on its way', async () => {
  const list = setUp()
  list.refresh()
  expect(list.refreshing).toBe(true)
  await last().answer(eight(1), 20)
  expect(list.refreshing).toBe(false)

  list.refresh()
  // This request is never answered, so only the clock can end the indicator, at 8000 ms and not
  // before.
  await vi.advanceTimersByTimeAsync(7999)
  expect(list.refreshing).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  expect(list.refreshing).toBe(false)

  // The second request is still open: the indicator goes off at once and no third one is sent.
  list.refreshing = true
  list.refresh()
  expect([list.refreshing, calls.length]).toEqual([false, 2])
})
