/*
 * Covers the calculations behind the statistics pages: the date ranges and their comparison, the
 * calendar, the percentages, the trend chart and the texts of rows. These are checked as plain
 * functions with a given moment instead of the clock. The last test is different: it drives the
 * loading of figures through a mocked service call whose answers are released by hand, so that
 * late and failed answers can be played through in a chosen order.
 */
import { expect, test, vi } from 'vitest'
import { computed, ref } from 'vue'
import { fetchSalesStatSummary } from '@/api/analytics'
import { rangesOf, useFigures } from './analytics'
import { buildTrendChart, catmullRom, niceAxisMax } from './chart'
import { toChoice } from './goods-choice'
import { toFlowRow } from './ledgers'
import {
  calendarCells,
  changePercent,
  currentPeriodRange,
  formatChangeText,
  hotRange,
  periodLabel,
  periodOfToday,
  pickMonth,
  previousPeriodRange,
  stepMonths,
  type Mode,
  type Period,
} from './period'
import { reportPeriodRange } from './report'
import { breakdowns } from './sales'
import { toSaleRow } from './sales-stat'

// Vitest lifts this above the imports, so the code under test gets the mocked calls as well.
vi.mock('@/api/analytics')

/**
 * A date and time without a zone is read as local time, and `texts` reads local time back, so the
 * expectations don't depend on the zone of the machine.
 */
const at = (text: string) => new Date(text.replace(' ', 'T'))
const texts = (range: number[]) =>
  range.map((seconds) => {
    const date = new Date(seconds * 1000)
    return `${date.getMonth() + 1}/${date.getDate()} ${date.toTimeString().slice(0, 8)}`
  })

test('periods end with today, and are compared with as long a stretch before', () => {
  const cases: Array<[mode: Mode, today: string, label: string, now: string[], before: string[]]> = [
    [0, '2026-03-05', '2026.03.05', ['3/5 00', '3/5 23'], ['3/4 00', '3/4 23']],
    // A Thursday, then a Sunday: weeks begin on it.
    [1, '2026-03-05', '2026.03.01~05', ['3/1 00', '3/5 23'], ['2/22 00', '2/26 23']],
    [1, '2026-03-08', '2026.03.08~08', ['3/8 00', '3/8 23'], ['3/1 00', '3/1 23']],
    [1, '2026-04-02', '2026.03.29~04.02', ['3/29 00', '4/2 23'], ['3/22 00', '3/26 23']],
    [2, '2026-03-05', '2026年03月', ['3/1 00', '3/5 23'], ['2/1 00', '2/5 23']],
  ]
  for (const [mode, today, label, current, before] of cases) {
    const now = at(`${today} 15:30`)
    const period = periodOfToday(mode, now)
    const range = currentPeriodRange(period, now)
    // Keeps the day and the hour: "3/5 23:59:59" becomes "3/5 23".
    const short = (pair: number[]) => texts(pair).map((text) => text.split(':')[0])
    expect([periodLabel(period, now), short(range), short(previousPeriodRange(period, range))]).toEqual([
      label,
      current,
      before,
    ])
  }
  // A whole month runs on into the next when the one before was shorter.
  const march = pickMonth(periodOfToday(2, at('2026-04-10 09:00')), 3)
  const range = currentPeriodRange(march, at('2026-04-10 09:00'))
  expect(texts(range)).toEqual(['3/1 00:00:00', '3/31 23:59:59'])
  // March has 31 days; counted from 1 February, which has 28 days in 2026, they end on 3 March.
  expect(texts(previousPeriodRange(march, range))).toEqual(['2/1 00:00:00', '3/3 23:59:59'])
})

test('the calendar keeps the chosen day as far as the month has it', () => {
  const last = periodOfToday(0, at('2028-01-31 12:00'))
  expect(pickMonth(last, 2)).toMatchObject({ day: 29, pickedMonth: 2, month: 2 })
  // 2028 is a leap year and 2029 is not, so the 29th has to give way to the 28th.
  expect(stepMonths(pickMonth(last, 2), 12)).toMatchObject({ year: 2029, month: 2, day: 28 })
  expect(stepMonths(last, -1)).toMatchObject({ year: 2027, month: 12, day: 31 })

  const marked = (mode: Mode) =>
    calendarCells(periodOfToday(mode, at('2026-05-02 12:00'))).filter(({ isMarked }) => isMarked)
  // 2 May 2026 is a Saturday; the rest of its week lies in April.
  expect(marked(0).map(({ day }) => day)).toEqual([2])
  // That week began on 26 April, but the calendar of May marks just its own two days.
  expect(marked(1).map(({ day }) => day)).toEqual([1, 2])
  // 1 January 2028 is a Saturday, so six cells come before it in a row that starts with Sunday.
  expect(calendarCells(last).findIndex(({ day }) => day === 1)).toBe(6)
})

test('reports and rankings cover the days they name', () => {
  const now = at('2026-03-10 18:00')
  // The second report covers seven days including today, from 3/4 to 3/10, while the second
  // ranking below starts with the calendar week on Sunday 3/8.
  const reports = ['3/10', '3/4', '3/1', '1/1'].map((day) => [`${day} 00:00:00`, '3/10 23:59:59'])
  expect([0, 1, 2, 3].map((period) => texts(reportPeriodRange(period, now)))).toEqual(reports)
  expect([0, 1, 2, 3].map((tab) => texts(hotRange(tab, now))[0])).toEqual(
    ['3/10', '3/8', '3/1', '1/1'].map((day) => `${day} 00:00:00`),
  )
})

test.each([
  [5, 0, '+100%'],
  [0, 0, '0%'],
  [-5, 0, '-100%'],
  [50, -100, '+150%'],
  [150, 200, '-25%'],
  [99.6, 100, '-0%'],
  [101.5, 100, '+2%'],
])('%d after %d is a change of %s', (current, previous, text) => {
  // After zero, a change counts as a full 100% either way. After a loss, the size of the loss is
  // the base: from -100 to 50 is 150 of 100. The sign is taken before rounding, hence "-0%" for
  // -0.4%.
  expect(formatChangeText(changePercent(current, previous))).toBe(text)
})

const days = (profits: number[], month = '03') =>
  profits.map((profit, index) => ({ date: `2026-${month}-${String(index + 1).padStart(2, '0')}`, profit }))

test('the axis has five steps of 1, 2 or 5 times a power of ten', () => {
  // A fifth of 123456 is about 24691, and the next step of the allowed kind is 50000, which makes
  // the top 250000. Rounding to six places removes binary noise from values such as 0.5.
  expect([7, 5, 123456, 0.3].map(niceAxisMax).map((top) => Number(top.toFixed(6)))).toEqual([
    10, 5, 250000, 0.5,
  ])
  const axisOf = (profit: number) => buildTrendChart(days([profit]), days([0], '02')).axis
  expect(axisOf(123456)).toEqual(['25万', '20万', '15万', '10万', '50千', '0'])
  expect(axisOf(1)).toEqual(['1', '0.8', '0.6', '0.4', '0.2', '0'])
})

test('a chart has 48 bars, the marks of the period before and the day of today', () => {
  const now = at('2026-03-03 10:00')
  // The fourth day lies after today and must be left out: the last bar then reaches the full 300
  // for the 100 of the third day, where the 20 would give 60.
  const chart = buildTrendChart(days([0, 50, 100, 20]), days([10, 10, 10], '02'), now)
  expect([chart.bars.length, chart.marks.length, chart.dates.map(({ text }) => text)]).toEqual([
    48,
    48,
    ['1', '2', '3日'],
  ])
  expect(chart.bars[47]).toEqual({ left: 552, top: 0, height: 300, width: 12 })
  expect(chart.marks[0]).toEqual({ left: 0, top: 268, width: 12 })
  expect(chart.todayLeft).toBe(548)

  // A single day has nothing to curve towards, so its bars are all equally high and its date
  // stands in the middle, at half of 552.
  const one = buildTrendChart(days([8, 9, 7]).slice(2), days([3], '02'), now)
  expect(new Set(one.bars.map(({ height }) => height)).size).toBe(1)
  expect([one.dates, one.todayLeft]).toEqual([[{ text: '3日', left: 276 }], 272])

  // Without a profit above zero there is no scale to draw on, so the chart is empty and its axis
  // shows dashes.
  for (const profits of [[], [0, -5]]) {
    const empty = buildTrendChart(days(profits), days([0, 0], '02'), now)
    expect([empty.bars, empty.marks, empty.dates, empty.todayLeft]).toEqual([[], [], [], null])
    expect(empty.axis).toEqual(Array.from({ length: 6 }, () => '--'))
  }
})

test('the curve passes through its days and never falls below the axis', () => {
  // Halfway between the two zeros a plain Catmull-Rom spline would dip to -12.5, so a minimum of
  // exactly 0 shows that the curve is held at the axis.
  const curve = catmullRom([100, 0, 0, 100])
  expect([curve[0], curve[47], Math.min(...curve)]).toEqual([100, 100, 0])
})

test('rows say what the service leaves out', () => {
  const settled = (row: object) => toSaleRow(row).settlement.text
  expect([{ payStatus: 2 }, { payStatus: 1, docType: 'return' as const }, {}].map(settled)).toEqual([
    '已结清',
    '未结清',
    '未收款',
  ])
  expect(toSaleRow({ docType: 'return', profitAmount: -12.5, profitRate: 12.345 })).toMatchObject({
    settlement: { text: '未退款' },
    customerName: '散客',
    dateText: '--',
    profitText: '-12.50',
    isLoss: true,
    rateText: '12.3',
  })

  const [customer, goods, staff] = breakdowns.map(({ toRow }) => toRow)
  // A missing name becomes 散客, but a name that is present and empty stays as it is.
  expect([customer!({}).name, customer!({ customerName: '' }).name]).toEqual(['散客', ''])
  expect(goods!({ goodsSpec: '', skuKey: '红色', saleQty: 2, unitName: '件' }).subText).toBe(
    '红色 · 销量 2件',
  )
  // The staff rate comes as a fraction and is multiplied by 100, while the sale row above has its
  // rate in percent already: 12.345 gives the same 12.3.
  expect(staff!({ grossProfitRate: 0.1234 }).rateText).toBe('12.3')

  // The quantity arrives unsigned; the type of the change decides the sign.
  expect(toFlowRow({ changeType: 2, quantity: 5 })).toMatchObject({ changeText: '减少', qtyText: '-5' })
  expect(toFlowRow({ changeType: 0, quantity: 5, changeText: '盘点' })).toMatchObject({
    changeText: '盘点',
    qtyText: '+5',
    kind: 'other',
  })
  const units = [{ unitName: '件' }] as never
  expect(toChoice({ enableBatch: 1, enableSerial: 1, units, skuKey: '', spec: '大' })).toMatchObject({
    tagText: '批次/序列号 · 件',
    spec: '',
  })
})

test('figures are those of the latest choice, and never stand under another period', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Holds the requests in the order in which they were made, so the test can settle them in
  // another.
  const calls: Array<{ answer(profit: number): Promise<void>; fail(): Promise<void> }> = []
  vi.mocked(fetchSalesStatSummary).mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        // A timer runs after the pending promise callbacks, so whatever follows from an answer,
        // including the next request, has happened before the expectations.
        const settled = () => new Promise<void>((done) => setTimeout(done))
        calls.push({
          answer: (profitAmount) => (resolve({ summary: { profitAmount } } as never), settled()),
          fail: () => (reject(new Error('offline')), settled()),
        })
      }),
  )
  const [day, month] = [0, 2].map((mode) => periodOfToday(mode as Mode, at('2026-03-10 09:00'))) as [
    Period,
    Period,
  ]
  const period = ref(day)
  const { figures, changes, outdated, state, load } = useFigures(computed(() => rangesOf(period.value)))
  void load()
  period.value = month
  void load()
  await calls[1]!.answer(150)
  await calls[0]!.answer(7)
  // The month's own figures were call 1, and their arrival started call 2 for the period before.
  // The late answer for the day started nothing, or there would be four.
  expect(calls.length).toBe(3)
  await calls[2]!.answer(200)
  expect([figures.profit, changes.profit]).toEqual(['150.00', { text: '-25%', arrow: '↓' }])

  // The same period again: what can't be renewed stays.
  void load()
  await calls[3]!.fail()
  expect([figures.profit, changes.profit.text, state.hasFailed]).toEqual(['150.00', '-25%', false])

  period.value = day
  // Both still belong to the month at this point. The figures are renewed by the first answer, the
  // changes have to wait for the second.
  expect(outdated.value).toEqual({ figures: true, changes: true })
  void load()
  await calls[4]!.answer(5)
  expect(outdated.value).toEqual({ figures: false, changes: true })
  await calls[5]!.fail()
  // The -25% belonged to the month, so after the failed comparison it is cleared and not shown
  // beside the figures of the day.
  expect([figures.profit, changes.profit.text]).toEqual(['5.00', '--'])

  period.value = month
  void load()
  await calls[6]!.fail()
  // Unlike the failure before, nothing of this period is on screen that could stay, so this one is
  // reported.
  expect([figures.profit, changes.profit.text, state.hasFailed]).toEqual(['--', '--', true])

  // What stayed the same has not fallen.
  void load()
  await calls[7]!.answer(5)
  await calls[8]!.answer(5)
  expect(changes.profit).toEqual({ text: '0%', arrow: '↑' })
})
